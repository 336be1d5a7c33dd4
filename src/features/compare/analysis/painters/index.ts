import { lazy } from '#core/lazy';
import { SLOTS, type Slot } from '#core/slots';
import type { CompareSlotDocument } from '../../slots/document';
import type { SheetLayout } from '../sheet-layout';
import { Painter } from './painter';
import type { PaintedPage } from './protocol';

export type { PaintedPage };

/** One for each side, so that both are drawn at once while the page stays free for input. */
const painters = lazy((): Record<Slot, Painter> => ({ A: new Painter(), B: new Painter() }));

/** The pages on which a painter has failed; mostly they need a filter or a clip that a worker cannot give. */
const failedPages = new WeakMap<CompareSlotDocument, number[]>();

/** They take about as long to start as the first file takes to open. */
export function startPainters(): void {
  for (const slot of SLOTS) painters()[slot].start();
}

/** Without any PDF to draw the painters end, which gives all their memory back. */
export function closeOtherPdfs(wanted: readonly (CompareSlotDocument | null)[]): void {
  const hasWork = wanted.some((document) => document && !document.isNativeDXF);
  for (const painter of Object.values(painters())) {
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
    return await painters()[slot].paint({ source: document, bytes: await source.read() }, job, signal);
  } catch (error) {
    if (!signal.aborted) failedPages.set(document, [...(failedPages.get(document) ?? []), n]);
    throw error;
  }
}
