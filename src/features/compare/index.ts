export { autoAlign } from './alignment/auto-align';
export { type ComparisonOutcome, comparisonSettled, tracked } from './analysis/activity';
export { clearRenderCache, withPageAnalysis } from './analysis/cache';
export { slotPose } from './analysis/job';
export {
  pageLabel,
  pageLabelProviders,
  pageProblemProviders,
  pageTitle,
  type RegionProvider,
  type RegionRequest,
  regionProviders,
} from './analysis/providers';
export { rasterCeiling } from './analysis/raster-ceiling';
export type { PageAnalysis, PageResult, SlotPreview } from './analysis/results';
export { scanAllPages } from './analysis/scan';
export type { SheetLayout } from './analysis/sheet-layout';
export { refresh, requestRefresh, show } from './analysis/show';
export { compareAutomation } from './automation';
export type { NudgeStep } from './commands';
export { KIND_TONES, replaceDifferenceList } from './differences/list-pane';
export { renderList } from './differences/listing';
export {
  focusRegion,
  provideDifferenceNavigator,
  selectRegion,
  stepDifference,
  stepToOtherPage,
} from './differences/navigation';
export * from './events';
export { singleDrawingReports } from './exports/comparison-report';
export { describeExclusions, exclusionProviders } from './exports/exclusions';
export { compareEveryPage, exportedNote, redactedAreaProviders } from './exports/findings';
export { sheetImage } from './exports/sheet-image';
export { CompareHistory } from './history/history';
export { type HistoryStep, historyParticipants } from './history/snapshot';
export { setIgnoreMode, setIgnoreZones } from './ignore/editing';
export { initCompare } from './init';
export { compareParams } from './params';
export { type Ink, opacityField, tintField } from './ribbon/fields';
export { addToCompareRibbon, type CompareTab, describeCompareGroup, showCompareTab } from './ribbon/layout';
export {
  applyPalette,
  applyPerformanceMode,
  setAnalysisSettings,
  setCompareColors,
  setLayerVisibility,
  storeAnalysisSettings,
} from './settings';
export { currentPalette, PALETTES } from './sheet/colors';
export { resizeCanvas, sheetElements } from './sheet/elements';
export { screenFilter, screenFilterChanged, screenFilterCss, setEnhanced } from './sheet/filters';
export { pageOffsets, sheetToRaster } from './sheet/halves';
export { drawMarkersToSheetCanvas, kindColor, markers } from './sheet/markers';
export { compareMode, getCurtainPct, isCurtainActive, MODE_LABELS, setCompareMode, setCurtainMode } from './sheet/mode';
export {
  drawOverlay,
  drawOverlayToSheetCanvas,
  type OverlayFrame,
  overlayPainters,
  qvRedrawOverlay,
} from './sheet/overlay';
export { inkStyle, paint } from './sheet/paint';
export { isOnSheet } from './sheet/pointer';
export { qvSharpen } from './sheet/sharp-layer';
export {
  applyView,
  centreOn,
  fit,
  sheetPointOf,
  viewportPointOf,
  viewportSize,
  viewportToSheet,
  visibleSheetBox,
  zoomOnto,
} from './sheet/viewport';
export { formatBoxFromPx, formatRegionBox, getEffectiveDpi, sheetScaleProviders } from './sheet-scale';
export type {
  CompareSlotDocument,
  SlotPage,
  SlotRenderRequest,
  SlotRenderTask,
  SlotTextItem,
  SlotViewport,
} from './slots/document';
export { setDropHandler } from './slots/drop';
export { mayReplaceSlots, slotGuards } from './slots/guards';
export { emptySlot, type LoadOptions } from './slots/install';
export { compareLoadBytes, compareLoadNativeDXF, compareLoadPair } from './slots/load';
export { openInCompare } from './slots/open';
export { type FileRoute, fileRoutes, type OpenRequest } from './slots/routes';
export { sheetSessions } from './slots/sessions';
export {
  CMP,
  DEFAULT_COLORS,
  getSlotCardinalDeg,
  getSlotMirror,
  hasDocument,
  hasNativeDXF,
  hasPair,
  isReviewed,
  markKey,
  pageCount,
  SLOTS,
  shownPage,
} from './state';
export { setCompareStatus } from './status';
export {
  activePointerTool,
  type PointerTool,
  pointerTools,
  provideToolSession,
  type ToolSession,
  turnOffPointerTools,
} from './tool-session';
export { compareLayout } from './view/compare-view';
export { contextMenuSources } from './view/context-menu';
export { enableFloatingBar, floatingBarButtons, isFloatingBarEnabled } from './view/floating-bar';
export { addLaunchCard, type LaunchCard } from './view/launchpad';
export { providePositionText } from './view/position-readout';
export {
  activateComparePane,
  addComparePane,
  type ComparePaneId,
  comparePane,
  compareSidePanel,
  paneWanted,
} from './view/side-panel';
