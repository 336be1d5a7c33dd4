import { SLOTS, type Slot } from '#core/slots';
import { takeMemory } from '#platform/pixel-diff';
import { type PaintedPage, paintersCanDraw, paintSide } from './painters';
import { rasterisePage } from './render-page';
import type { PageAnalysis } from './results';
import type { PlacedPage, SheetLayout } from './sheet-layout';

/** A side that lacks the page has no picture. */
export type Pictures = Record<Slot, PaintedPage | null>;

type DrawSide = (slot: Slot, placed: PlacedPage) => Promise<PaintedPage>;

/** A copy of the picture that an earlier analysis has of this side, when it would be drawn just the same. */
function reusedPicture(slot: Slot, layout: SheetLayout, earlier: PageAnalysis | null): PaintedPage | null {
  const [now, then] = [layout[slot], earlier?.layout[slot]];
  if (!earlier || !now || !then || now.document !== then.document) return null;
  if (now.page.look !== then.page.look || now.hasExactImages !== then.hasExactImages) return null;
  const samePlace = now.toSheet.every((value, i) => value === then.toSheet[i]);
  if (!samePlace || earlier.W !== layout.W || earlier.H !== layout.H) return null;
  const image = { width: earlier.W, height: earlier.H, data: earlier[slot].data.slice() };
  const { omissions, hiddenLayers, imageAreas } = earlier;
  return { image, imageAreas: imageAreas[slot], omission: omissions[slot], hiddenLayers: hiddenLayers[slot] };
}

async function drawEach(layout: SheetLayout, earlier: PageAnalysis | null, draw: DrawSide): Promise<Pictures> {
  const pictureOf = async (slot: Slot): Promise<PaintedPage | null> => {
    const placed = layout[slot];
    const reused = reusedPicture(slot, layout, earlier);
    if (!placed || reused) return reused;
    const picture = await draw(slot, placed);
    return { ...picture, omission: (await placed.page.omission?.()) ?? picture.omission };
  };
  const [A, B] = await Promise.all(SLOTS.map(pictureOf));
  return { A, B };
}

/**
 * Draws page n of each side, by the painters where they can. Both sides always go the same way, since a system may
 * smooth text differently in a worker. `earlier` is an analysis of the same page whose pictures may be taken over.
 */
export async function drawSides(
  n: number,
  layout: SheetLayout,
  earlier: PageAnalysis | null,
  signal: AbortSignal,
): Promise<Pictures> {
  const onPageThread: DrawSide = async (_, placed) => ({
    ...(await rasterisePage(placed, layout, signal, takeMemory(4 * layout.W * layout.H))),
    omission: null,
    hiddenLayers: placed.page.hiddenLayers?.(),
  });
  try {
    if (!paintersCanDraw(n, layout)) return await drawEach(layout, earlier, onPageThread);
    return await drawEach(layout, earlier, (slot) => paintSide(slot, n, layout, signal)).catch(() => {
      signal.throwIfAborted();
      return drawEach(layout, null, onPageThread);
    });
  } finally {
    for (const slot of SLOTS) layout[slot]?.page.cleanup();
  }
}
