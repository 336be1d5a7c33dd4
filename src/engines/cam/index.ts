/*
 * Gathers the parts of the CAM engine behind one entrance: parsers, layer recognition, comparison,
 * drawing, PDF output and rule sets. Beyond passing names on, it only builds two plain objects,
 * which hold references and no state. CAMJobStack follows the way of a file: createLayerEntry
 * inspects the header and makes an entry without a parse, parseLayerEntry fills that in, and the
 * sorting, pairing and bounds work on lists of entries. CAMEngine holds CAMJobStack as a member,
 * so CAMJobStack must stay declared before it, since a const cannot be read before its own line
 * has run.
 */
import { CAMCompare } from './diff/cam-compare';
import { PCBRenderer } from './draw/canvas';
import { layersToVectorPDFBytes } from './draw/pdf-cache';
import { ExcellonParser } from './formats/excellon/parser';
import { GerberParser } from './formats/gerber/parser';
import { IPCD356Parser } from './formats/netlist/parser';
import { IPC_DFM_RULES } from './rule-presets';
import { computeUnifiedBoundsInches, createLayerEntry, parseLayerEntry, sortLayers } from './stack/entries';
import { isCAMFileName, normalizeBaseName, sharedName } from './stack/file-names';
import { inspectHeaderMetadata } from './stack/header';
import { detectLayerType } from './stack/layer-type';
import { pairLayerStacks } from './stack/pairing';
import { generateSampleMultiLayerStack } from './stack/sample-stack';
import { PCB_THEMES } from './themes';
import { UnitConverter } from './units';

export { alertCount, type DFMCategory, type DFMViolation } from './dfm/violations';
export { joinHoles } from './diff/hole-and-node-features';
export type { CAMPrimitive, ChangedPrimitive, PrimitiveDiff } from './diff/primitives';
export { findBoardShift, findShift } from './diff/registration';
export type { RenderMode } from './draw/outlines';
export { type BoardFit, boardToRaster, CAM_PAGE, fitBoard, type Placement } from './draw/page-fit';
export { layerPages } from './draw/pdf-cache';
export { LEAST_NODE_REACH } from './draw/pdf-layers';
export type { CAMLayerSlide, CAMPdfOptions } from './draw/pdf-request';
export type { ToolTableRow } from './formats/excellon/parser';
export type { ApertureTableRow } from './formats/gerber/apertures';
export type { NetTableRow } from './formats/netlist/parser';
export type { IPCTestRecord } from './formats/netlist/records';
export { type CAMParseOptions, CONTRADICTORY_UNITS, type CoordType, type ZeroMode } from './formats/parse-options';
export { indexBoxes } from './geometry/box-index';
export { type DFMRuleSet, IPC_CLASSES, type IPCClass } from './rule-presets';
export type { CAMFile, CAMLayerEntry } from './stack/entries';
export { contentBounds } from './stack/entries';
export { isGeneric, type LayerCategory, type LayerMeta } from './stack/layer-meta';
export { isCAMText } from './stack/layer-type';
export { outlineBounds } from './stack/outline';
export type { CAMLayerPair } from './stack/pairing';
export { type StatedChange, statedChanges } from './stack/statements';
export { backdropOf, type PCBThemeName, themeNamed } from './themes';
export { MM_PER_MIL } from './units';
/**
 * These are imported first and exported here, because `export … from` makes no local name and
 * CAMEngine below needs them as values. All but sharedName are also members of CAMEngine.
 * PCBRenderer goes the other way: it leaves this module only as a member of CAMEngine, just as the
 * functions in CAMJobStack leave it only through that object.
 */
export {
  CAMCompare,
  detectLayerType,
  ExcellonParser,
  GerberParser,
  IPC_DFM_RULES,
  IPCD356Parser,
  isCAMFileName,
  layersToVectorPDFBytes,
  PCB_THEMES,
  sharedName,
  UnitConverter,
};

/** Turns the files of a revision into a stack of layers, and lines up two stacks. */
export const CAMJobStack = {
  normalizeBaseName,
  inspectHeaderMetadata,
  createLayerEntry,
  sortLayers,
  parseLayerEntry,
  pairLayerStacks,
  computeUnifiedBoundsInches,
  generateSampleMultiLayerStack,
};

/** The engine as automation scripts see it. */
export const CAMEngine = {
  GerberParser,
  ExcellonParser,
  IPCD356Parser,
  PCBRenderer,
  CAMCompare,
  CAMJobStack,
  layersToVectorPDFBytes,
  isCAMFileName,
  PCB_THEMES,
  IPC_DFM_RULES,
  UnitConverter,
  detectLayerType,
};
