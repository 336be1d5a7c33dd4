/*
 * Gathers the commands of the compare view into one table and hands that table to the shared
 * command registry. Most entries only pass the call on to the alignment, sheet, slot or navigation
 * modules; those that flip a switch read `CMP` or `compareParams` at the moment of the call, so
 * they act on the present state. The type of the table is merged into the registry's `Commands`
 * interface, which keeps names and arguments in step with the entries. Nothing is registered until
 * `registerCompareCommands` is called.
 */
import { MODES } from '#engines/raster';
import { registerCommands } from '#ui/commands';
import { closeMenu } from '#ui/menu';
import { showToast } from '#ui/toast';
import { autoAlign } from './alignment/auto-align';
import {
  nudgeB,
  resetAlignment,
  rotateCompareSlot,
  toggleCompareSlotMirror,
  transformTarget,
} from './alignment/transforms';
import { scanAllPages } from './analysis/scan';
import { askForPage, goToPage, selectRegion, stepDifference, stepPage } from './differences/navigation';
import { regionReviewed } from './events';
import { CompareHistory } from './history/history';
import { clearIgnoreZones, setIgnoreMode, toggleIgnoreModeWithNotice } from './ignore/editing';
import { compareParams, type LayerVisibility } from './params';
import { showCompareTabAt } from './ribbon/layout';
import { choosePerformanceMode, setLayerVisibility } from './settings';
import { type ScreenFilter, setEnhanced } from './sheet/filters';
import { flipRevision, setCompareMode, setCurtainMode } from './sheet/mode';
import { qvSharpen } from './sheet/sharp-layer';
import { fit, ZOOM_STEP, zoomBy } from './sheet/viewport';
import { swapSlots } from './slots/install';
import { promptOpen } from './slots/open';
import { CMP, pageCount, reviewedOn } from './state';
import { activePointerTool, toolSession, turnOffPointerTools, turnToolOff } from './tool-session';
import { compareSidePanel } from './view/side-panel';

/** Each step's way to the right and down, in raster pixels. */
const NUDGES = {
  'x-1': [-1, 0],
  'x-01': [-0.1, 0],
  x01: [0.1, 0],
  x1: [1, 0],
  'y-1': [0, -1],
  'y-01': [0, -0.1],
  y01: [0, 0.1],
  y1: [0, 1],
} as const;

export type NudgeStep = keyof typeof NUDGES;

/**
 * The toast appears before the sharpening has ended; a caller that needs the sharp result has to
 * await the returned promise.
 */
function fitAndSharpen(): Promise<void> {
  fit();
  showToast('Fitted sheet to viewport & sharpened vector paths.');
  return qvSharpen();
}

/** Unlike Off, this commits nothing. */
function leaveToolOrSelection(): void {
  closeMenu();
  // A tool in hand goes first and the selection survives that call. Only a call that finds no tool
  // clears the selection.
  if (!activePointerTool()) {
    selectRegion(-1);
    return;
  }
  turnOffPointerTools();
  showToast('Exited active tool.');
}

const toggleLayer = (layer: keyof LayerVisibility): void => setLayerVisibility({ [layer]: !compareParams[layer] });

const commands = {
  openA: () => promptOpen('A'),
  openB: () => promptOpen('B'),
  swap: swapSlots,
  // While a tool session is running, undo first takes back its last point. History is touched only
  // if there is no session or `takeBackPoint` returns something falsy.
  cUndo: () => toolSession()?.takeBackPoint() || CompareHistory.undo(),
  cRedo: CompareHistory.redo,
  cEscape: leaveToolOrSelection,
  // Without a running session this and the next two do nothing.
  cToolDone: () => toolSession()?.done(),
  cToolRewind: () => toolSession()?.rewind(),
  cToolCancel: () => toolSession()?.cancel(),
  cToolOff: turnToolOff,

  /** By index into `MODES`. */
  cMode: (index: number) => setCompareMode(MODES[index]),
  toggleCurtain: () => setCurtainMode(!CMP.curtain.active),
  // Leaving blink leads to paper, whichever mode was on before it.
  toggleBlink: () => setCompareMode(CMP.mode === 'blink' ? 'paper' : 'blink'),
  cFlipRevision: flipRevision,
  toggleMarkers: () => toggleLayer('lM'),
  toggleCompareLayer: toggleLayer,
  cEnhance: (filter: ScreenFilter) => setEnhanced(filter),
  cPerformance: choosePerformanceMode,
  cZoomIn: () => zoomBy(ZOOM_STEP),
  // The reciprocal of the factor of `cZoomIn`, so one step in and one step out multiply to 1.
  cZoomOut: () => zoomBy(1 / ZOOM_STEP),
  cFit: fit,
  cFitSharp: fitAndSharpen,
  /** Collapses or expands the side panel; flips when not told which. */
  cSidePanel: (collapsed?: boolean) => compareSidePanel().toggle(collapsed),
  /** By position, from 0. */
  cRibbonTab: showCompareTabAt,

  cPage: stepPage,
  cFirst: () => goToPage(1),
  cLast: () => goToPage(pageCount()),
  cGoto: goToPage,
  cGotoDialog: askForPage,
  rescan: () => scanAllPages({ retries: true }),
  nextDiff: () => stepDifference(1),
  prevDiff: () => stepDifference(-1),
  toggleReviewed() {
    // Announces the wanted mark and leaves the change itself to the listeners of `regionReviewed`.
    if (CMP.cur) regionReviewed.emit({ index: CMP.sel, reviewed: !reviewedOn(CMP.cur.n).has(CMP.sel) });
  },

  align: autoAlign,
  // For example, `x-01` becomes `nudgeB(-0.1, 0)`, a tenth of a pixel to the left.
  cNudge: (step: NudgeStep) => nudgeB(NUDGES[step][0], NUDGES[step][1]),
  cResetAlign: resetAlignment,
  /** These two act on the revision chosen in the ribbon. */
  cRotate: (degrees: number) => rotateCompareSlot(transformTarget(), degrees),
  cMirror: (axis: 'x' | 'y') => toggleCompareSlotMirror(transformTarget(), axis),

  ignore: () => setIgnoreMode(!CMP.ignMode),
  ignoreWithNotice: toggleIgnoreModeWithNotice,
  clearIgnore: clearIgnoreZones,
};

type CompareCommands = typeof commands;

/**
 * Interface merging: an entry added to the table is typed in the registry without a second list to
 * maintain.
 */
declare module '#ui/commands' {
  interface Commands extends CompareCommands {}
}

export function registerCompareCommands(): void {
  registerCommands(commands);
}
