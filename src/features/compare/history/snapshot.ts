import { createRegistry } from '#core/events';
import { roundTo } from '#core/numbers';
import type { IgnoreZone, InkColors } from '#engines/raster';
import { refresh } from '../analysis/show';
import { renderList } from '../differences/listing';
import { zonesOnPresentFit } from '../ignore/zones';
import { compareParams, type LayerVisibility } from '../params';
import { applyColors } from '../sheet/colors';
import { markers } from '../sheet/markers';
import { qvRedrawOverlay } from '../sheet/overlay';
import { inkStyle } from '../sheet/paint';
import { compareSwapped, exchangeSlots } from '../slots/exchange';
import { CMP, type SlotTransforms } from '../state';

export interface HistoryStep {
  label: string;
  /** The page whose review marks and statuses the step changes. No other step's undo may touch them. */
  reviewedPage?: number;
}

/**
 * Takes part in every snapshot: notes its own state and answers the function that puts it back, or nothing when the
 * step is none of its business.
 */
export type HistoryParticipant = (step: HistoryStep) => (() => void) | undefined;

export const historyParticipants = createRegistry<HistoryParticipant>();

export interface CompareSnapshot extends HistoryStep, SlotTransforms, InkColors, LayerVisibility {
  /** The nudge, in pixels at `dpi`. */
  dx: number;
  dy: number;
  dpi: number;
  swapped: boolean;
  ignore: IgnoreZone[];
  /** The marks of `reviewedPage`. */
  done: Record<string, boolean>;
  restorers: (() => void)[];
}

function transformsOf(source: SlotTransforms): SlotTransforms {
  const { degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB } = source;
  return { degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB };
}

const colorsOf = ({ tintA, tintB, tintC, opA, opB, opC }: InkColors): InkColors => ({
  tintA,
  tintB,
  tintC,
  opA,
  opB,
  opC,
});

const layersOf = ({ lA, lB, lC, lM }: LayerVisibility): LayerVisibility => ({ lA, lB, lC, lM });

const marksWhere = (wanted: (key: string) => boolean): Record<string, boolean> =>
  Object.fromEntries(Object.entries(CMP.done).filter(([key]) => wanted(key)));

const isOnPage = (key: string, page: number | undefined): boolean => page !== undefined && key.startsWith(`${page}:`);

export function captureSnapshot({ label, reviewedPage }: HistoryStep): CompareSnapshot {
  const { dx, dy, dpi } = compareParams;
  return {
    label,
    reviewedPage,
    dx,
    dy,
    dpi,
    swapped: CMP.swapped,
    ...transformsOf(CMP),
    ...colorsOf(CMP),
    ...layersOf(compareParams),
    ignore: structuredClone(CMP.ignore),
    done: marksWhere((key) => isOnPage(key, reviewedPage)),
    restorers: historyParticipants.all().flatMap((participant) => participant({ label, reviewedPage }) ?? []),
  };
}

/** Equal for two states that give the same differences. */
const comparedState = (): string => JSON.stringify([compareParams.dx, compareParams.dy, transformsOf(CMP), CMP.ignore]);

export function restoreSnapshot(snapshot: CompareSnapshot): void {
  const before = comparedState();
  const looksBefore = JSON.stringify(inkStyle());
  const swapsBack = snapshot.swapped !== CMP.swapped;
  if (swapsBack) exchangeSlots();

  const atPresentDpi = (pixels: number) =>
    snapshot.dpi === compareParams.dpi ? pixels : roundTo((pixels * compareParams.dpi) / snapshot.dpi, 1);
  Object.assign(compareParams, layersOf(snapshot), { dx: atPresentDpi(snapshot.dx), dy: atPresentDpi(snapshot.dy) });
  Object.assign(CMP, transformsOf(snapshot), colorsOf(snapshot));
  CMP.ignore = zonesOnPresentFit(structuredClone(snapshot.ignore));
  CMP.done = { ...marksWhere((key) => !isOnPage(key, snapshot.reviewedPage)), ...snapshot.done };
  for (const restore of snapshot.restorers) restore();

  if (JSON.stringify(inkStyle()) !== looksBefore) applyColors(snapshot);
  markers();
  qvRedrawOverlay();
  renderList();
  if (swapsBack) void compareSwapped();
  else if (comparedState() !== before) void refresh();
}
