/** Whatever lies on the sheets goes with the page of Rev A when that is turned or mirrored. A slight skew leaves it. */
import type { Size } from '#core/geometry';
import { IDENTITY, invert, type Matrix, sequence } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { SLOTS, type Slot } from '#core/slots';
import { pageToSheet, type SlotPose } from '#engines/raster';
import { whileBusy } from '#ui/progress';
import { tracked } from '../analysis/activity';
import { sheetsTurned } from '../events';
import type { CompareSlotDocument } from '../slots/document';
import { CMP } from '../state';
import { slotPose } from './pose';

/** Page by page. Nothing lies on one that does not open. */
const pageSizes = new WeakMap<CompareSlotDocument, (Size | undefined)[]>();

async function measurePages(document: CompareSlotDocument): Promise<void> {
  const measure = async (_: unknown, index: number): Promise<Size> =>
    (await document.getPage(index + 1)).getViewport({ scale: 1 });
  const sizes = await Promise.allSettled(Array.from({ length: document.numPages }, measure));
  pageSizes.set(
    document,
    sizes.map((size) => (size.status === 'fulfilled' ? size.value : undefined)),
  );
}

/** To be awaited before a turn, for pages of other sizes turn about other centres. */
export async function measureSheets(): Promise<void> {
  const unmeasured = SLOTS.flatMap((slot) => CMP[slot] ?? []).filter((document) => !pageSizes.has(document));
  if (unmeasured.length === 0) return;
  await tracked(whileBusy(() => Promise.all(unmeasured.map(measurePages))));
  // Another drawing may have come meanwhile.
  await measureSheets();
}

/** The page that the marks of page n go with: Rev B's where Rev A has none. */
function pageUnder(n: number): { slot: Slot; size: Size } | undefined {
  for (const slot of SLOTS) {
    const size = CMP[slot] && pageSizes.get(CMP[slot])?.[n - 1];
    if (size) return { slot, size };
  }
  return undefined;
}

const turnsOf = (slot: Slot): SlotPose => ({ ...slotPose(slot), rot: 0, dx: 0, dy: 0 });

/** Runs what turns or mirrors the revisions, and lets the marks of all pages follow. */
export function turnWithMarks(turn: () => void): void {
  const before = { A: turnsOf('A'), B: turnsOf('B') };
  turn();
  const now = { A: turnsOf('A'), B: turnsOf('B') };
  if (JSON.stringify(before) === JSON.stringify(now)) return;
  sheetsTurned.emit((n): Matrix => {
    // What waits for a page that is left out at present goes as on the first.
    const { slot, size } = pageUnder(n) ?? pageUnder(1) ?? {};
    if (!slot || !size) return IDENTITY;
    const toSheet = (pose: SlotPose): Matrix => pageToSheet(size, pose, { W: 0, H: 0, dpi: POINTS_PER_INCH });
    return sequence(invert(toSheet(before[slot])), toSheet(now[slot]));
  });
}
