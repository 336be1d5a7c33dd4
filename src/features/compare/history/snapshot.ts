import { createRegistry } from '#core/events';
import type { IgnoreZone, InkColors } from '#engines/raster';
import { turnWithMarks } from '../alignment/turned-marks';
import { refresh } from '../analysis/show';
import { renderList } from '../differences/listing';
import { zonesOnPresentFit } from '../ignore/zones';
import { compareParams, type Nudge, type Thresholds } from '../params';
import { applyColors } from '../sheet/colors';
import { markers } from '../sheet/markers';
import { qvRedrawOverlay } from '../sheet/overlay';
import { compareDrawnAnew, exchangeSlots } from '../slots/exchange';
import { CMP, type CompareState, type SlotTransforms } from '../state';

export interface HistoryStep {
  label: string;
  /** Given for a step of the review: it changes marks, statuses and notes of these pages, and nothing else. */
  reviewedPages?: readonly number[];
  /** The step changes the colours. No other step's undo may touch them. */
  recolors?: boolean;
  /** The step also sets how coarsely is compared. No other step's undo may touch that. */
  setsThresholds?: boolean;
  /** Given when a workbench lays its drawings otherwise on each other: notes how they lie. */
  noteSources?: HistoryParticipant;
  /** One click does it again, so it is no work that could be lost. */
  isAutomatic?: boolean;
  /** Steps in a row that share a run are one. */
  run?: unknown;
}

/**
 * Takes part in every snapshot: notes its own state and answers the function that puts it back, or nothing when the
 * step is none of its business.
 */
export type HistoryParticipant = (step: HistoryStep) => (() => void) | undefined;

export const historyParticipants = createRegistry<HistoryParticipant>();

export interface CompareSnapshot extends HistoryStep, SlotTransforms, InkColors, Nudge, Thresholds {
  swapped: boolean;
  ignore: IgnoreZone[];
  ownPlaces: CompareState['ownPlaces'];
  restorers: (() => void)[];
}

function transformsOf(source: SlotTransforms): SlotTransforms {
  const { degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB } = source;
  return { degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB };
}

const nudgeOf = ({ dx, dy, nudgeDpi }: Nudge): Nudge => ({ dx, dy, nudgeDpi });

const thresholdsOf = ({ tol, minpx, edge }: Thresholds): Thresholds => ({ tol, minpx, edge });

const colorsOf = ({ tintA, tintB, tintC, opA, opB, opC }: InkColors): InkColors => ({
  tintA,
  tintB,
  tintC,
  opA,
  opB,
  opC,
});

export function captureSnapshot(step: HistoryStep): CompareSnapshot {
  return {
    ...step,
    ...nudgeOf(compareParams),
    ...thresholdsOf(compareParams),
    swapped: CMP.swapped,
    ...transformsOf(CMP),
    ...colorsOf(CMP),
    ignore: structuredClone(CMP.ignore),
    ownPlaces: CMP.ownPlaces,
    restorers: [...historyParticipants.all(), step.noteSources].flatMap((participant) => participant?.(step) ?? []),
  };
}

/** Equal for two states that give the same differences. */
const comparedState = (): string => {
  const nudge = nudgeOf(compareParams);
  return JSON.stringify([
    (nudge.dx !== 0 || nudge.dy !== 0) && nudge,
    transformsOf(CMP),
    CMP.ignore,
    CMP.ownPlaces,
    thresholdsOf(compareParams),
  ]);
};

function restoreReview(snapshot: CompareSnapshot): void {
  for (const restore of snapshot.restorers) restore();
  markers();
  renderList();
}

function restoreSheet(snapshot: CompareSnapshot): void {
  const before = comparedState();
  const swapsBack = snapshot.swapped !== CMP.swapped;
  if (swapsBack) exchangeSlots();

  Object.assign(compareParams, nudgeOf(snapshot), snapshot.setsThresholds && thresholdsOf(snapshot));
  turnWithMarks(() => Object.assign(CMP, transformsOf(snapshot)));
  CMP.ignore = zonesOnPresentFit(structuredClone(snapshot.ignore));
  CMP.ownPlaces = snapshot.ownPlaces;
  for (const restore of snapshot.restorers) restore();

  if (snapshot.recolors) applyColors(colorsOf(snapshot));
  markers();
  qvRedrawOverlay();
  renderList();
  if (swapsBack || snapshot.noteSources) void compareDrawnAnew();
  else if (comparedState() !== before) void refresh();
}

export function restoreSnapshot(snapshot: CompareSnapshot): void {
  if (snapshot.reviewedPages) restoreReview(snapshot);
  else restoreSheet(snapshot);
}
