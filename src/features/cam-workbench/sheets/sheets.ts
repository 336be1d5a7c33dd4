/** What the CAM pages in the Compare slots show, and where a point of the board lies on them. */

import type { Box } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import { boardToRaster, type CAMLayerEntry, fitBoard, type LayerMeta } from '#engines/cam';
import { describePassedOver } from '../state/passed-over';
import { type CAMLayerCompareStat, type CAMStackPageLabel, CAMState, camChanged } from '../state/state';

export interface Offset {
  dxIn: number;
  dyIn: number;
}

export const NO_OFFSET: Readonly<Offset> = { dxIn: 0, dyIn: 0 };

export interface Framing {
  bounds: Box;
  mirrorX: boolean;
  mirrorBottom: boolean;
  offsets: Record<Slot, Offset>;
}

/** The layers that each revision has on one page. */
export type SheetPage = Record<Slot, CAMLayerEntry[]>;

export interface Sheets {
  /** A page for each layer pair, all pairs on one page, or the layers that were opened by themselves. */
  layout: 'pairs' | 'composite' | 'loose';
  framing: Framing;
  pages: SheetPage[];
  stats: CAMLayerCompareStat[];
}

let shown: Sheets | null = null;
let version = 0;

export const shownSheets = (): Sheets | null => (CAMState._isActiveCAMSession ? shown : null);

/** Changes whenever the sheets or their results do. */
export const sheetsVersion = (): number => version;

function labelsOf({ layout, stats }: Sheets): CAMStackPageLabel[] {
  const count = stats.length;
  if (layout === 'composite')
    return [{ short: `Stack (${count}L)`, full: `Composite Stackup (${count} layers merged)` }];
  return stats.map(({ code, label, nameA, nameB }, index) => ({
    short: count > 1 ? `L${index + 1}:${code}` : '1',
    full: `Layer ${index + 1} (${label}): ${nameA} vs ${nameB}`,
  }));
}

export function setShownSheets(sheets: Sheets | null): void {
  shown = sheets;
  version++;
  CAMState._isActiveCAMSession = sheets !== null;
  CAMState.activeSharedBoundsInches = sheets?.framing.bounds ?? null;
  CAMState.perLayerCompareStats = sheets?.stats ?? [];
  CAMState.activeStackPageLabels = sheets ? labelsOf(sheets) : [];
  camChanged.emit();
}

/** The results of the layer pairs that page n shows. */
export function statsOfPage(n: number): CAMLayerCompareStat[] {
  const sheets = shownSheets();
  if (!sheets) return [];
  return sheets.layout === 'composite' ? sheets.stats : sheets.stats.slice(n - 1, n);
}

/** Names the layers on the sheets that may be cut off or are not drawn as their files ask, if any. */
export const inexactLayers = (): string | null =>
  describePassedOver(shownSheets()?.pages.flatMap(({ A, B }) => [...A, ...B]) ?? []);

/** Whether these pages hold the very layers that are on screen, however they are drawn. */
export function areShown(pages: readonly SheetPage[]): boolean {
  const contents = (list: readonly SheetPage[] = []) =>
    JSON.stringify(list.map((page) => SLOTS.map((slot) => page[slot].map(({ id }) => id))));
  return contents(pages) === contents(shownSheets()?.pages);
}

const isMirrored = (framing: Framing, side?: LayerMeta['side']): boolean =>
  framing.mirrorX || (framing.mirrorBottom && side === 'bottom');

/** Whether page n shows the board from below. A composite page goes by its top layers. */
export function isPageMirrored(n: number): boolean {
  const sheets = shownSheets();
  const page = sheets?.pages.at(n - 1);
  if (!sheets || !page) return false;
  const [layer] = sheets.layout === 'composite' ? [] : [...page.A, ...page.B];
  return isMirrored(sheets.framing, layer?.layerMeta.side);
}

/** From a layer's inches to the pixels of its page at `dpi`, as the page is drawn. */
export function layerToPage(framing: Framing, dpi: number, offset: Offset, side?: LayerMeta['side']): Matrix {
  const mirrored = isMirrored(framing, side);
  return boardToRaster(fitBoard(framing.bounds), dpi, { mirrored, offsetInches: offset });
}
