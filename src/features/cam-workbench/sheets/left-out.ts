/** What of the two releases no page shows. What is the same in both raises nothing. */
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import type { CAMLayerEntry } from '#engines/cam';
import { withoutRevision } from '../intake/revisions';
import { type SetAsideFile, setAside, stackOf } from '../state/layers';
import { shownSheets } from './sheets';

const MOST_NAMES = 3;

/** Comments, and what a layer's file says of its own making. An attribute counts in a comment too. */
const REMARKS = /^(;(?! ?#@!)|C {2}).*$|^G0?4(?! ?#@!)[^*\n]*|TF\.(CreationDate|GenerationSoftware|ProjectId)[^*\n]*/gm;

const contentOf = ({ text }: CAMLayerEntry): string => text.replace(REMARKS, '');

function layersOffTheSheets(slot: Slot): CAMLayerEntry[] {
  const drawn = new Set(shownSheets()?.pages.flatMap((page) => page[slot].map(({ id }) => id)));
  return drawn.size > 0 ? stackOf(slot).filter(({ id }) => !drawn.has(id)) : [];
}

/** Names the layers that are on no page, be it unticked or not the active pair, and that the other revision has not alike. */
export function describeChangesLeftOut(): string[] {
  const changed = SLOTS.flatMap((slot) => {
    const leftOut = layersOffTheSheets(slot);
    const known = new Set(leftOut.length > 0 ? stackOf(otherSlot(slot)).map(contentOf) : []);
    return leftOut.flatMap((layer) => (known.has(contentOf(layer)) ? [] : layer.name));
  });
  const names = [...new Set(changed)];
  const more = names.length > MOST_NAMES ? ` and ${names.length - MOST_NAMES} more` : '';
  return names.length > 0 ? [`Left out, though they differ: ${names.slice(0, MOST_NAMES).join(', ')}${more}.`] : [];
}

interface ChangedFile {
  name: string;
  /** The same for this very change, whichever way it is shown. */
  fingerprint: string;
}

/** The files beside the layers that the other revision has not alike, and those of them that it has under their name. */
function changedFilesOf(slot: Slot): { file: SetAsideFile; earlier?: SetAsideFile }[] {
  const others = setAside[otherSlot(slot)].filter(({ checksum }) => checksum !== undefined);
  const known = new Set(others.map(({ checksum }) => checksum));
  return setAside[slot]
    .filter(({ checksum }) => checksum !== undefined && !known.has(checksum))
    .map((file) => ({
      file,
      earlier: others.find(({ name }) => withoutRevision(name) === withoutRevision(file.name)),
    }));
}

/** Fabrication notes, bills of materials and the like, which both revisions have and which say different things. */
export function changedFiles(): ChangedFile[] {
  if (!shownSheets()) return [];
  return changedFilesOf('B').flatMap(({ file, earlier }) =>
    earlier
      ? {
          name: file.name,
          fingerprint: [withoutRevision(file.name), ...[file.checksum, earlier.checksum].sort()].join(),
        }
      : [],
  );
}

const listed = (what: string, names: readonly string[]): string[] =>
  names.length > 0 ? [`${what} (${names.length}): ${names.join(', ')}`] : [];

/** Names the layers that no page shows, and the files beside them that only one revision has. */
export function describeLeftOut(): string[] {
  if (!shownSheets()) return [];
  return SLOTS.flatMap((slot) => {
    const takenOut = setAside[slot].filter(({ checksum }) => checksum === undefined);
    const alone = changedFilesOf(slot).flatMap(({ file, earlier }) => (earlier ? [] : file.name));
    return [
      ...listed(
        `CAM layers of Rev ${slot} not on the sheets`,
        [...layersOffTheSheets(slot), ...takenOut].map(({ name }) => name),
      ),
      ...listed(`Files of Rev ${slot} that are no CAM layers and have no equal in Rev ${otherSlot(slot)}`, alone),
    ];
  });
}
