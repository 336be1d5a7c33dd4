export { clearDXFCaches } from './caches';
export { commonShift } from './compare/common-shift';
export { compareDXFEntities, type DXFEntityDiff, ownsMarks } from './compare/compare';
export { DXFCompareCore } from './compare/core';
export { describeDXFEntity } from './compare/describe';
export { findEntityShift } from './compare/entity-shift';
export { entityFingerprints, fingerprintOfAll } from './compare/fingerprint';
export type { DXFLayerDiffStat } from './compare/layer-stats';
export { findUnseenChanges, type UnseenChange } from './compare/left-out';
export { DEFAULT_TOLERANCE, type DXFCompareOptions, optionsKey } from './compare/options';
export type { DXFModifiedPair } from './compare/pairing';
export { computeStandaloneEntityBBox } from './compare/standalone-box';
export { computeSteppedDiffBoxes, DEFAULT_BOX_MILS, type SteppedDiffBox } from './compare/stepped-boxes';
export { DXFEngine } from './engine';
export { exportPDFToDXF, type PDFExportOptions } from './from-pdf/export';
export type { ExportedDefect, ExportedMarkup } from './from-pdf/review-records';
export type { SourcePage } from './from-pdf/source-page';
export { arcSweep, bulgeArc, computeExactArcBBox, tessellateBulgeArc } from './geometry/arcs';
export { ellipsePoints } from './geometry/ellipse';
export { insertMatrix, insertPlacements } from './geometry/insert';
export { DXF_PAGE, fitToPage, marginFor, type PageFit } from './geometry/page-fit';
export { aciToHex, contrastAdjustHex, hexToNearestACI, hexToTrueColor, trueColorToHex } from './model/colors';
export { DXFParser } from './model/drawing';
export * from './model/entities';
export { layersAsRead, plottedLayers } from './model/file-layers';
export type { LayerDeletion, LayerDeletionMode, LayerPatch, LayerSummary } from './model/layers';
export { describeLeftOut, describeNotSaved, INVISIBLE_ATTRIBUTE } from './model/left-out';
export { NameMap } from './model/name-map';
export { ACI } from './model/palettes';
export { type EntityDraft, syncEntityRenderGeometry } from './model/sync-geometry';
export { type DXFBlock, type DXFLayer, isDefpointsLayer } from './model/tables';
export {
  comparisonUnit,
  decimalsFor,
  fromMillimetres,
  isUnitKey,
  mayBeInInches,
  PRESETS,
  UNITS,
  type UnitKey,
  unitRatio,
} from './model/units';
export { decodeDXFBytes } from './read/decode';
export { type CanvasRenderOptions, renderInSteps } from './render/canvas';
export { dxfBytesToPDF } from './render/dxf-to-pdf';
export { pageGrid } from './render/grid';
export { entityOutlines } from './render/outlines';
export { isLightBackground } from './render/style';
export { drawnPointsPerInch } from './render/vector-pdf';
export { BlockWalker, isChangedPart, type LeafEntity, type PlacedEntity } from './render/walk';
export { generateSampleMechanicalDXF } from './sample';
export { DXFWriter } from './write/builder';
