import { clearDXFCaches } from './caches';
import { clipSegmentAgainstPool } from './compare/clip';
import { compareDXFEntities } from './compare/compare';
import { describeDXFEntity } from './compare/describe';
import { segmentExtractor } from './compare/segments';
import { computeStandaloneEntityBBox } from './compare/standalone-box';
import { computeSteppedDiffBoxes } from './compare/stepped-boxes';
import { exportPDFToDXF } from './from-pdf/export';
import { computeExactArcBBox, tessellateBulgeArc, tessellateBulgeSegment } from './geometry/arcs';
import { computeSplinePoints } from './geometry/spline';
import { aciToHex, contrastAdjustHex, hexToNearestACI, hexToTrueColor, trueColorToHex } from './model/colors';
import { DXFParser } from './model/drawing';
import { ACI, ACI_PALETTE_DARK, ACI_PALETTE_LIGHT } from './model/palettes';
import { syncEntityRenderGeometry } from './model/sync-geometry';
import { INSUNITS_CODE_MAP, PRESETS, UNITS } from './model/units';
import { decodeDXFBytes } from './read/decode';
import { renderNativeDXFComparison } from './render/comparison-canvas';
import { dxfBytesToPDF } from './render/dxf-to-pdf';
import { generateSampleMechanicalDXF } from './sample';
import { cleanDXFText } from './text/clean';
import { sanitizeAsciiDXFText } from './text/escape';
import { MULTILINGUAL_FONT_STACK } from './text/fonts';
import { renderMultilingualTextSprite } from './text/sprite';
import { DXFWriter } from './write/builder';

/** The engine as automation scripts know it. Product code imports what it needs by name. */
export const DXFEngine = {
  MULTILINGUAL_FONT_STACK,
  UNITS,
  INSUNITS_CODE_MAP,
  PRESETS,
  ACI,
  ACI_PALETTE_DARK,
  ACI_PALETTE_LIGHT,
  aciToHex,
  trueColorToHex,
  hexToTrueColor,
  hexToNearestACI,
  contrastAdjustHex,
  tessellateBulgeSegment,
  tessellateBulgeArc,
  computeExactArcBBox,
  computeSplinePoints,
  syncEntityRenderGeometry,
  decodeDXFBytes,
  cleanDXFText,
  sanitizeAsciiDXFText,
  renderMultilingualTextSprite,
  DXFWriter,
  DXFParser,
  exportPDFToDXF,
  compareDXFEntities,
  extractEntityPrimitiveSegments: segmentExtractor(tessellateBulgeArc),
  clipSegmentAgainstPool,
  computeSteppedDiffBoxes,
  clearDXFCaches,
  describeDXFEntity,
  computeStandaloneEntityBBox,
  getDXFEntityBBox: computeStandaloneEntityBBox,
  renderNativeDXFComparison,
  generateSampleMechanicalDXF,
  dxfBytesToPDF,
};
