import { createPool } from '#core/pool';
import { SLOTS, type Slot } from '#core/slots';
import { takeMemory } from '#platform/pixel-diff';
import { lazy } from '#ui/mount';
import type { CompareSlotDocument } from '../../slots/document';
import type { SheetLayout } from '../sheet-layout';
import { Painter } from './painter';
import type { PaintedPage } from './protocol';

export type { PaintedPage };

/** A page pair that is being drawn and compared keeps about three cores busy. */
const CORES_PER_PAGE = 3;

/** How many pages the processor can draw at once, faster than one after the other. */
export const mostPagesAtOnce = (): number => (navigator.hardwareConcurrency >= 2 * CORES_PER_PAGE ? 2 : 1);

/** Those of each side, so that both are drawn at once while the page stays free for input. */
const painters = lazy(() => {
  const sideOf = () => {
    const all = Array.from({ length: mostPagesAtOnce() }, () => new Painter());
    return { all, lend: createPool(all) };
  };
  return { A: sideOf(), B: sideOf() };
});

/** The pages on which a painter has failed; mostly they need a filter or a clip that a worker cannot give. */
const failedPages = new WeakMap<CompareSlotDocument, number[]>();

/** They take about as long to start as the first file takes to open. Others start when they are first needed. */
export function startPainters(): void {
  for (const slot of SLOTS) painters()[slot].all.at(-1)?.start();
}

/** Without any PDF to draw the painters end, which gives all their memory back. */
export function closeOtherPdfs(wanted: readonly (CompareSlotDocument | null)[]): void {
  const hasWork = wanted.some((document) => document && !document.isNativeDXF);
  for (const painter of SLOTS.flatMap((slot) => painters()[slot].all)) {
    if (hasWork) painter.keepOnly(wanted);
    else painter.stop();
  }
}

export const paintersCanDraw = (n: number, layout: SheetLayout): boolean =>
  SLOTS.map((slot) => layout[slot]).every(
    (placed) => !placed || (placed.page.source && !failedPages.get(placed.document)?.includes(n)),
  );

export async function paintSide(slot: Slot, n: number, layout: SheetLayout, signal: AbortSignal): Promise<PaintedPage> {
  const { dpi, W, H, [slot]: placed } = layout;
  const source = placed?.page.source;
  if (!placed || !source) throw new Error(`Rev ${slot} has no such page`);
  const { document, size, toSheet, hasExactImages, layers } = placed;
  try {
    const job = {
      n: source.n,
      place: { size, toSheet, hasExactImages, layers },
      ground: { background: document.background },
      raster: { dpi, W, H },
    };
    const file = { source: document, bytes: await source.read() };
    return await painters()[slot].lend((painter) =>
      painter.paint(file, { ...job, memory: takeMemory(4 * W * H) }, signal),
    );
  } catch (error) {
    if (!signal.aborted) failedPages.set(document, [...(failedPages.get(document) ?? []), n]);
    throw error;
  }
}
