/** What the CAM pages in the Compare slots show, and where a point of the board lies on them. */

import type { Box } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import { boardToRaster, type CAMLayerPair, fitBoard } from '#engines/cam';
import { layersIn } from '../state/layers';
import { describePassedOver } from '../state/passed-over';
import type { Reading } from '../state/reading';
import { type CAMLayerCompareStat, type CAMStackPageLabel, CAMState, camChanged } from '../state/state';
import { type PageContent, type SheetPage, shareALayer } from './page-order';

export interface Offset {
  dxIn: number;
  dyIn: number;
}

export const NO_OFFSET: Readonly<Offset> = { dxIn: 0, dyIn: 0 };

export interface Framing {
  bounds: Box;
  mirrorX: boolean;
  mirrorBottom: boolean;
  /** The ids of the layers that are seen from below. */
  bottomLayers: ReadonlySet<string>;
  offsets: Record<Slot, Offset>;
}

export interface Sheets {
  /** A page for each layer pair, all pairs on one page, or the layers that were opened by themselves. */
  layout: 'pairs' | 'composite' | 'loose';
  framing: Framing;
  pages: SheetPage[];
  stats: CAMLayerCompareStat[];
  /** Compares the features of all layers. Nothing for layers that Auto-Align does not move. */
  boardsLieApart?: () => boolean;
  /** The features of all layers have been compared, so the stats are at hand. */
  isCounted?: boolean;
  /** Taken before the first file was read, so that a later change of a setting shows. */
  reading: Reading;
  /** Pages that were shown before and are left out now. They are numbered on from the last, and keep their review. */
  absent?: PageContent[];
  /** The ids of the stacks that the pages were chosen from, ticked or not. */
  stacks?: Record<Slot, string>;
}

let shown: Sheets | null = null;
let version = 0;

export const shownSheets = (): Sheets | null => (CAMState._isActiveCAMSession ? shown : null);

/** Changes whenever the sheets or their results do. */
export const sheetsVersion = (): number => version;

function labelsOf({ layout, stats }: Sheets): CAMStackPageLabel[] {
  const count = stats.length;
  if (layout === 'loose') return [];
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
  return sheets.layout === 'pairs' ? sheets.stats.slice(n - 1, n) : sheets.stats;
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

/** Whether these sheets are of the very files that are on screen, whichever of them are ticked. */
export function areOfShownFiles({ pages, stacks }: Sheets): boolean {
  const shownStacks = shownSheets()?.stacks;
  return areShown(pages) || (stacks !== undefined && SLOTS.every((slot) => stacks[slot] === shownStacks?.[slot]));
}

/** The revisions that these sheets share a layer with, as when only the other one has been replaced. */
export function boardsShownAlready({ pages }: Sheets): Slot[] {
  const idsIn = (list: readonly SheetPage[], slot: Slot) => list.flatMap((page) => page[slot].map(({ id }) => id));
  return SLOTS.filter((slot) => {
    const shownIds = new Set(idsIn(shownSheets()?.pages ?? [], slot));
    return idsIn(pages, slot).some((id) => shownIds.has(id));
  });
}

/** In the order of their numbers, the absent ones too. */
export const everyPageOf = (sheets: Sheets | null): PageContent[] => [
  ...(sheets?.pages.map((page) => ({ ...page, isComposite: sheets.layout === 'composite' })) ?? []),
  ...(sheets?.absent ?? []),
];

export function pagesSharingLayersWith(n: number): number[] {
  const pages = everyPageOf(shownSheets());
  const own = pages.at(n - 1);
  return pages.flatMap((page, index) => (own && page !== own && shareALayer(own, page) ? index + 1 : []));
}

/** Both files of a pair lie as the pair does, also one that does not say on which side it is. */
export const bottomLayersOf = (pairs: readonly CAMLayerPair[]): ReadonlySet<string> =>
  new Set(
    pairs
      .filter(({ side }) => side === 'bottom')
      .flatMap((pair) => SLOTS.flatMap((slot) => layersIn(pair, slot).map(({ id }) => id))),
  );

/** From a layer's inches to the pixels of its page at `dpi`, as the page is drawn. */
export function layerToPage(framing: Framing, dpi: number, offset: Offset, isBottom: boolean): Matrix {
  const mirrored = framing.mirrorX || (framing.mirrorBottom && isBottom);
  return boardToRaster(fitBoard(framing.bounds), dpi, { mirrored, offsetInches: offset });
}
