import { clamp } from '#core/geometry';
import { SLOTS, type Slot } from '#core/slots';
import { contextOf } from '#platform/canvas';
import { qvTileManager } from '#platform/memory';
import { paintSheet } from '#platform/pixel-diff';
import type { PageAnalysis, SlotPreview } from '../analysis/results';
import { CMP, shownPage } from '../state';
import { resizeCanvas, sheetElements } from './elements';
import { inkStyle } from './paint';
import { type Crop, compareCrops, renderCrop, visibleCrop } from './sharp-crop';
import { viewportSize, viewportToSheet } from './viewport';

/** Up to this many device pixels per sheet pixel the sheet itself is sharp. */
const SHARP_ENOUGH = 1.02;
const ZOOM_SLACK = 0.005;
const DELAY_MS = { least: 40, usual: 65, afterPan: 55 };

interface SharpLayer {
  page: PageAnalysis | SlotPreview;
  crop: Crop;
  sideBySide: boolean;
}

/** What the layer shows. Its two crops lie in the tile cache under the slot letters, and go when that is purged. */
let shown: SharpLayer | null = null;
let rendering: AbortController | undefined;
let timer: number | undefined;

/** The page that the renderer keeps parsed for further crops. */
let keptPage: PageAnalysis | SlotPreview | null = null;

const magnification = (): number => CMP.view.k * devicePixelRatio;

function stopRendering(): void {
  clearTimeout(timer);
  rendering?.abort();
}

function hide(): void {
  shown = null;
  sheetElements().hq.hidden = true;
}

export function qvCancelSharpen(): void {
  stopRendering();
  hide();
}

/** The sheet x from which Rev B is shown, in the modes that show the revisions as they are; nothing for an overlay. */
function revBFrom(analysis: PageAnalysis): number | null {
  if (CMP.curtain.active) return viewportToSheet({ x: (viewportSize().width * CMP.curtain.percent) / 100, y: 0 }).x;
  if (CMP.mode === 'side') return analysis.W;
  if (CMP.mode === 'blink') return CMP.phase === 0 ? Infinity : -Infinity;
  if (CMP.mode === 'A') return Infinity;
  return CMP.mode === 'B' ? -Infinity : null;
}

/** Puts the layer together from its crops. Answers false when they are gone. */
function compose({ page, crop }: SharpLayer): boolean {
  const { hq } = sheetElements();
  const [a, b] = SLOTS.map((slot) => qvTileManager.get('slot' in page ? page.slot : slot));
  if (!a || !b) return false;
  resizeCanvas(hq, crop.width, crop.height);
  hq.style.transform = `translate(${crop.x}px, ${crop.y}px) scale(${1 / crop.scale})`;
  const context = contextOf(hq);
  const from = 'slot' in page ? Infinity : revBFrom(page);
  if (from !== null) {
    const split = clamp(Math.round((from - crop.x) * crop.scale), 0, crop.width);
    const rest = crop.width - split;
    context.drawImage(a, 0, 0);
    if (rest > 0) context.drawImage(b, split, 0, rest, crop.height, split, 0, rest, crop.height);
  } else if (!('slot' in page)) {
    paintSheet(context, compareCrops(page, crop, a, b), CMP.mode, inkStyle());
  }
  hq.hidden = false;
  return true;
}

function keepParsed(page: PageAnalysis | SlotPreview | null): void {
  if (page !== keptPage) for (const slot of SLOTS) keptPage?.layout[slot]?.page.cleanup();
  keptPage = page;
}

/** Draws the visible part of the sheet afresh at screen resolution. */
export async function qvSharpen(): Promise<void> {
  stopRendering();
  const page = shownPage();
  const crop = magnification() > SHARP_ENOUGH ? visibleCrop() : null;
  if (!page || !crop) return hide();
  keepParsed(page);
  rendering = new AbortController();
  const { signal } = rendering;
  const layer = { page, crop, sideBySide: CMP.mode === 'side' };
  const slots: readonly Slot[] = 'slot' in page ? [page.slot] : SLOTS;
  // When a crop fails the sheet underneath still shows everything, only less sharply.
  const crops = await Promise.all(slots.map((slot) => renderCrop(page, slot, crop, signal))).catch(() => null);
  if (!crops || signal.aborted) return;
  for (const [i, slot] of slots.entries()) qvTileManager.set(slot, crops[i]);
  shown = layer;
  if (!compose(layer)) hide();
}

/** Schedules the sharp layer for the present view. */
export function kick(delayMs = DELAY_MS.usual, hideNow = false): void {
  stopRendering();
  const zoomChanged = shown !== null && Math.abs(magnification() / shown.crop.scale - 1) > ZOOM_SLACK;
  if (hideNow || zoomChanged || magnification() <= SHARP_ENOUGH) hide();
  if (magnification() <= SHARP_ENOUGH || sheetElements().vp.classList.contains('drag')) return;
  timer = window.setTimeout(qvSharpen, Math.max(DELAY_MS.least, delayMs));
}

export const qvAfterPan = (): void => kick(DELAY_MS.afterPan);

/** After a paint: other colours or another phase need no new crops; another page or layout does. */
export function followPaint(): void {
  const page = shownPage();
  if (shown?.page === page && shown.sideBySide === (CMP.mode === 'side') && compose(shown)) return;
  // Blinking repaints more often than a heavy page can be drawn, and must not restart its crops for ever.
  if (CMP.mode === 'blink' && page === keptPage && shown === null && rendering?.signal.aborted === false) return;
  if (page !== keptPage) keepParsed(null);
  kick(DELAY_MS.usual, true);
}

export function composeSharpCurtain(): void {
  if (shown && !compose(shown)) hide();
}
