/** What of the two releases no page shows. What is the same in both raises nothing. */
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import { compareNatural } from '#core/text';
import type { CAMLayerEntry } from '#engines/cam';
import { type SetAsideFile, setAside, stackOf } from '../state/layers';
import { shownSheets } from './sheets';

const MOST_NAMES = 3;

/** Comments, and what a layer's file says of its own making. An attribute counts in a comment too. */
const REMARKS = /^(;(?! ?#@!)|C {2}).*$|^G0?4(?! ?#@!)[^*\n]*|TF\.(CreationDate|GenerationSoftware|ProjectId)[^*\n]*/gm;

export const contentOf = ({ text }: CAMLayerEntry): string => text.replace(REMARKS, '');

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

/** What neither pixels nor features show. */
export interface StatedDifference {
  note: string;
  fingerprint: string;
}

/** Those of the revision's files beside the layers that the other one does not hold, under whichever name. */
const unequalFiles = (slot: Slot): SetAsideFile[] =>
  setAside[slot].filter(({ crc32 }) => !setAside[otherSlot(slot)].some((other) => other.crc32 === crc32));

/** Bills of materials, fabrication notes and the like, where the revisions do not hold the same. */
export function changesBeside(): StatedDifference[] {
  const sides = shownSheets() ? SLOTS.map(unequalFiles) : [];
  const names = [...new Set(sides.flat().map(({ name }) => name))].sort(compareNatural);
  const checksums = sides.map((files) => files.map(({ crc32 }) => crc32).toSorted());
  const note = `Not compared, and not the same: ${names.join(', ')}`;
  return names.length > 0 ? [{ note, fingerprint: checksums.map(String).sort().join('|') }] : [];
}

/** Names the layers that no page shows. */
export function describeLeftOut(): string[] {
  if (!shownSheets()) return [];
  return SLOTS.flatMap((slot) => {
    const takenOut = setAside[slot].filter(({ wasLayer }) => wasLayer);
    const names = [...layersOffTheSheets(slot), ...takenOut].map(({ name }) => name);
    return names.length > 0 ? `CAM layers of Rev ${slot} not on the sheets (${names.length}): ${names.join(', ')}` : [];
  });
}
