/*
 * Gathers the comparison's state, actions and helpers into one object under the names that scripts
 * use. Most entries are the functions themselves, so a script runs the same code as the rest of
 * the feature. Two things are adapted: the parameters pass through a proxy that speaks in pixels
 * of the page on screen, and the names for updating single controls all lead to one event.
 */
import { asBytes } from '#core/bytes';
import { isCamName } from '#core/file-kinds';
import { MODES } from '#engines/raster';
import { imageBytesToPDF } from '#platform/image-pdf';
import {
  BoundedLruCache,
  globalMemoryBudget,
  MemoryBudgetManager,
  qvTileManager,
  secureZeroSlice,
} from '#platform/memory';
import { yieldToEventLoop } from '#platform/scheduling';
import { shownNudge, shownParams } from './alignment/shown-placement';
import { rotateCompareSlot, setCompareSlotRotation, toggleCompareSlotMirror } from './alignment/transforms';
import { comparisonSettled } from './analysis/activity';
import { clearRenderCache } from './analysis/cache';
import { getComparePerfBounds } from './analysis/raster-ceiling';
import { previewSingleSlot, refresh, show } from './analysis/show';
import { renderList } from './differences/listing';
import { drawingFit } from './drawing-fit';
import { compareChanged } from './events';
import { CompareHistory } from './history/history';
import { compareParams } from './params';
import { applyPerformanceMode, setCompareColors } from './settings';
import { updateCurtainClip } from './sheet/curtain';
import { setEnhanced } from './sheet/filters';
import { drawMarkersToSheetCanvas, markers } from './sheet/markers';
import { getCurtainPct, isCurtainActive, setCompareMode, setCurtainMode } from './sheet/mode';
import { drawOverlayToSheetCanvas, qvRedrawOverlay } from './sheet/overlay';
import { paint } from './sheet/paint';
import { qvAfterPan, qvCancelSharpen, qvSharpen } from './sheet/sharp-layer';
import { applyView, fit } from './sheet/viewport';
import { start } from './slots/install';
import { compareLoadBytes, compareLoadNativeDXF } from './slots/load';
import { CMP, getSlotCardinalDeg, getSlotMirror } from './state';

/** Every control renders from the state, so bringing any of them in step is the same thing. */
const syncControls = (): void => compareChanged.emit();

/** To scripts the shift of Rev B is in pixels of the page on screen. */
const scriptParams = new Proxy(compareParams, {
  // Ignores the target and asks afresh at each read, so a script that keeps the proxy gets the
  // values for the page shown at that moment. Listing the keys has no trap and still goes to
  // `compareParams`.
  get: (_, name) => Reflect.get(shownParams(), name),
  set: (params, name, value) => {
    // Both shifts are first rewritten for the shown page, because a script sets them one at a
    // time. If only `dx` were written, `dy` could remain in pixels of another resolution. The
    // assignment goes to the target itself and so does not enter this trap again.
    if (name === 'dx' || name === 'dy') Object.assign(params, shownNudge());
    return Reflect.set(params, name, value);
  },
});

/**
 * `S` and `CMP` are the same object, so a change through either is seen through both.
 * `CompareHistory.push` is handed over detached, and is therefore not called with `CompareHistory`
 * as its `this`.
 */
export const compareAutomation = {
  CMP,
  S: CMP,
  CompareHistory,
  CompareParams: scriptParams,
  MODES,
  QVMemoryBudget: globalMemoryBudget,
  WorkerEngine: { BoundedLruCache, MemoryBudgetManager, globalMemoryBudget, secureZeroSlice },
  applyPerformanceMode,
  applyView,
  b2u: asBytes,
  clearRenderCache,
  compareLoadBytes,
  compareLoadNativeDXF,
  comparisonSettled,
  drawingFit,
  drawMarkersToSheetCanvas,
  drawOverlayToSheetCanvas,
  fit,
  getComparePerfBounds,
  getCurtainPct,
  getSlotCardinalDeg,
  getSlotMirror,
  imageBytesToPDF,
  isCAMExt: isCamName,
  isCurtainActive,
  markers,
  paint,
  previewSingleSlot,
  qvAfterPan,
  qvCancelSharpen,
  qvFastTick: yieldToEventLoop,
  qvPushCompareHistory: CompareHistory.push,
  qvRedrawOverlay,
  qvSharpen,
  qvTileManager,
  refresh,
  renderList,
  rotateCompareSlot,
  setCompareColors,
  setCompareMode,
  setCompareSlotRotation,
  setCurtainMode,
  setEnhanced,
  show,
  start,
  syncCompareColorUI: syncControls,
  syncCompareHud: syncControls,
  syncCompareRotationUI: syncControls,
  toggleCompareSlotMirror,
  updateCurtainClip,
  updateSummaryOnly: syncControls,
};
