/** Who opens a pair again finds what was decided about it, whether a revision was closed by mistake or both were. */
import { fnv1a } from '#core/hash';
import { SLOTS, type Slot } from '#core/slots';
import { boardText } from '#features/cam-workbench';
import { CMP } from '#features/compare';
import { DXFState } from '#features/dxf-workbench';
import { checksumOf } from '../session/checksum';
import { clearAllPages, restoreRecords } from './listing';
import { type DefectRecord, holdsReview } from './record';
import { DefectState, everyRecord, recordsEverOn } from './state';

/** By the content of both files, then by page. */
const decided = new Map<string, Map<number, DefectRecord[]>>();
let shownPair: string | undefined;

function contentOf(slot: Slot): number | undefined {
  const text = CMP[slot]?.isNativeDXF ? DXFState[`raw${slot}`] : boardText(slot);
  return text ? fnv1a(text) : checksumOf(slot);
}

export function noteShownPair(): void {
  const contents = SLOTS.map(contentOf);
  shownPair = contents.includes(undefined) ? undefined : contents.join();
}

/** Puts the list of the last pair away, and brings back that of the present one. */
export function followNewPair(): void {
  if (shownPair && everyRecord().some(holdsReview)) {
    decided.set(shownPair, new Map([...DefectState.byPage.keys()].map((page) => [page, recordsEverOn(page)])));
  }
  clearAllPages();
  noteShownPair();
  for (const [page, records] of decided.get(shownPair ?? '') ?? []) restoreRecords(page, [], records);
}
