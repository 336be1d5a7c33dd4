export { beginAligningSources } from './alignment/auto-align';
export { nudgeAt, slotPose } from './alignment/pose';
export { describeScannedPage, isScannedPage, moveScannedPage } from './alignment/scanned-pages';
export { shownNudge, shownSkew } from './alignment/shown-placement';
export { type ComparisonOutcome, comparisonSettled, tracked } from './analysis/activity';
export { withPageAnalysis } from './analysis/cache';
export { wholeSheetRegion } from './analysis/finders/rows';
export { startPainters } from './analysis/painters';
export {
  pageLabelProviders,
  pageProblemProviders,
  pageTitle,
  type RegionProvider,
  type RegionRequest,
  regionProviders,
} from './analysis/providers';
export { rasterCeiling } from './analysis/raster-ceiling';
export type { PageAnalysis, PageResult, SlotPreview } from './analysis/results';
export type { SheetLayout } from './analysis/sheet-layout';
export { refresh, refreshPage, show } from './analysis/show';
export { bringUpToDate } from './analysis/up-to-date';
export { compareAutomation } from './automation';
export type { NudgeStep } from './commands';
export { addDifferenceList } from './differences/list-pane';
export { reviewedCount } from './differences/listing';
export { focusRegion, provideDifferenceNavigator, stepDifference, stepToOtherPage } from './differences/navigation';
export {
  type Anchored,
  AnchorSchema,
  drawingFit,
  drawingFitProviders,
  FitSchema,
  onPresentFit,
  onSwappedSheet,
  onTurnedSheet,
  pagesSharingWith,
  swapMotion,
} from './drawing-fit';
export * from './events';
export { singleDrawingReports } from './exports/comparison-report';
export {
  describeAlignment,
  describeCoarseness,
  describeComparedFiles,
  describePageCounts,
  describeSessionSettings,
} from './exports/conditions';
export { describeExclusions, exclusionProviders, providedExclusions } from './exports/exclusions';
export {
  compareEveryPage,
  lowestDpi,
  markedPageTests,
  quotesRedacted,
  REDACTED,
  redactedAreaProviders,
} from './exports/findings';
export { verdictSources } from './exports/report/gather';
export { sheetImage } from './exports/sheet-image';
export { CompareHistory } from './history/history';
export { type HistoryStep, historyParticipants } from './history/snapshot';
export { setIgnoreMode, setIgnoreZones } from './ignore/editing';
export { zonesOnPresentFit, zonesOnSwappedSheet, zonesOnTurnedSheet } from './ignore/zones';
export { initCompare } from './init';
export { JobWatch, jobSettings, SETTING_OWNERS } from './new-job';
export { compareParams } from './params';
export { type Ink, opacityField, tintField } from './ribbon/fields';
export { addToCompareRibbon, describeCompareGroup, showCompareTab } from './ribbon/layout';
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
export { screenFilter, screenFilterChanged, screenFilterCss } from './sheet/filters';
export { pageOffsets, sheetToRaster } from './sheet/halves';
export { kindColor, markers } from './sheet/markers';
export { compareMode, getCurtainPct, isCurtainActive, MODE_LABELS, setCompareMode } from './sheet/mode';
export { type OverlayFrame, overlayPainters, qvRedrawOverlay } from './sheet/overlay';
export { isOnSheet } from './sheet/pointer';
export {
  centreOn,
  cornerOverlays,
  fit,
  sheetPointOf,
  viewportPointOf,
  viewportSize,
  viewportToSheet,
  visibleSheetBox,
} from './sheet/viewport';
export { visibleParts } from './sheet/visible-part';
export {
  calibrationFactor,
  describeCalibration,
  formatBoxFromPx,
  formatRegionBox,
  getEffectiveDpi,
  noteOfRegion,
  regionInches,
  sheetScaleProviders,
} from './sheet-scale';
export {
  type CompareSlotDocument,
  editableContent,
  type PageGround,
  type PageInks,
  type SlotPage,
  type SlotRenderRequest,
  type SlotRenderTask,
  type SlotTextItem,
  type SlotViewport,
  userToPage,
} from './slots/document';
export { drawnDocument } from './slots/drawn-document';
export { setDropHandler } from './slots/drop';
export { slotGuards } from './slots/guards';
export { fillSlots, type SlotContent, type SlotContents } from './slots/install';
export { canOpenPair, compareLoadBytes, compareLoadPair, freeSlot, loadDrawings, loadSlots } from './slots/load';
export { renumbered, renumberPages } from './slots/renumber';
export { type FileRoute, fileRoutes, type OpenRequest } from './slots/routes';
export { sheetSessions } from './slots/sessions';
export { describeUnsavedSources, nameSourceFile, unsavedSourceTests } from './slots/unsaved-sources';
export {
  areTurnedAlike,
  CMP,
  hasDocument,
  hasNativeDXF,
  hasPair,
  pageCount,
  regionReviewSources,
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
