import { type Box, emptyBox } from '#core/geometry';
import type { BlockTransform } from '../compare/segments';
import { measureDrawing } from '../geometry/bounds';
import { blockBox, cachedEntityBox } from '../geometry/entity-box';
import { type DXFSource, decodeDXFBytes } from '../read/decode';
import { DimensionStyles } from '../read/dimension-styles';
import { readDrawing } from '../read/drawing';
import { type CanvasRenderOptions, renderToCanvas } from '../render/canvas';
import type { DrawingCanvas } from '../render/canvas-surface';
import { entityStrokeScale } from '../render/style';
import { toVectorPDFBytes, type VectorPDFOptions } from '../render/vector-pdf';
import { writeDocument } from '../write/document';
import { resolveColor } from './colors';
import { countByType, countPrimitives } from './counts';
import type { DXFEntity, EntityStyle } from './entities';
import { growByArc, growByBlock, growByPoint, type PointMapping } from './grow-bounds';
import {
  addLayer,
  createLayer,
  deleteLayer,
  isNonPlottingLayer,
  type LayerDeletion,
  type LayerDeletionMode,
  type LayerPatch,
  type LayerSummary,
  type NewLayer,
  patchLayer,
  purgeUnusedLayers,
  renameLayer,
  summarizeLayer,
} from './layers';
import { nothingLeftOut } from './left-out';
import { NameMap } from './name-map';
import {
  type BlockSource,
  type DXFBlock,
  type DXFLayer,
  type DXFLinetype,
  type DXFTextStyle,
  findBlock,
  isDefpointsLayer,
} from './tables';
import { declaredUnitCode, UNITS, type UnitKey } from './units';

/**
 * One drawing in memory: `new DXFParser(textOrBytes).parse()`. Its records are edited in place; whoever changes them
 * calls `recomputeBoundsAndCounts` afterwards, which also makes every cache stale.
 */
export class DXFParser implements BlockSource {
  /** The DXF text, until it has been read. */
  content: string;
  /** The records of the one space that is shown, in drawing order. */
  entities: DXFEntity[] = [];
  /** Header variables by upper-case name; a point keeps only its x. */
  header = new NameMap<string>();
  layers = new NameMap<DXFLayer>();
  styles = new NameMap<DXFTextStyle>();
  /** By upper-case name. */
  linetypes = new Map<string, DXFLinetype>();
  dimensionStyles = new DimensionStyles();
  /** Each block stands under its name and under that name in upper case; see `addBlock` and `blockDefinitions`. */
  blocks = new NameMap<DXFBlock>();
  leftOut = nothingLeftOut();
  /** Millimetres are a guess until the header or `setUnit` declares a unit. */
  insunitsCode = UNITS.mm.code;
  unitName: UnitKey = 'mm';
  /** Rises with every change. Caches remember the value they were made at. */
  _mutationRev = 1;
  _primCountCache = 0;
  bounds: Box = emptyBox();
  _parsed?: boolean;
  _primCountRev?: number;
  _cachedPdfKey?: string;
  _cachedPdfBytes?: Uint8Array;

  constructor(source?: DXFSource) {
    this.content = decodeDXFBytes(source);
  }

  /** Reads the text once and lets go of it. Throws when it is not ASCII DXF, or its blocks multiply beyond all measure. */
  parse(): this {
    if (this._parsed) return this;
    readDrawing(this.content, this);
    this.recomputeBoundsAndCounts();
    this.content = '';
    this._parsed = true;
    return this;
  }

  /** Runs the bounds pass, and so counts as a change: serialise when the text is needed, not after every edit. */
  toDXFString(layers: ReadonlyMap<string, DXFLayer> = this.layers): string {
    const bounds = this.recomputeBoundsAndCounts();
    const { styles, linetypes, blocks, entities, header } = this;
    const unitCode = declaredUnitCode(this);
    const isImperialByGuess = unitCode === 0 && this.unitName === 'in';
    return writeDocument({ header, unitCode, isImperialByGuess, bounds, layers, styles, linetypes, blocks, entities });
  }

  /** Declares the unit the numbers are in. Nothing is rescaled. */
  setUnit(unit: UnitKey): void {
    this.unitName = unit;
    this.insunitsCode = UNITS[unit].code;
    this.header.set('$INSUNITS', String(this.insunitsCode));
  }

  _getBlock(name: string | undefined): DXFBlock | null {
    return findBlock(this.blocks, name);
  }

  addBlock(block: DXFBlock): void {
    this.blocks.set(block.name, block).set(block.name.toUpperCase(), block);
  }

  /** Every block once. */
  blockDefinitions(): Set<DXFBlock> {
    return new Set(this.blocks.values());
  }

  getEntityBBox(entity: DXFEntity): Box {
    return cachedEntityBox(entity, this);
  }

  _getBlockLocalBBox(name: string | undefined): Box | null {
    return blockBox(name, this);
  }

  /** `keepBoxes` is for callers that have run `syncEntityRenderGeometry` on every entity they changed. */
  recomputeBoundsAndCounts({ keepBoxes = false } = {}): Box {
    this._mutationRev++;
    this._cachedPdfKey = undefined;
    this.bounds = measureDrawing(this, keepBoxes);
    return this.bounds;
  }

  _updateBounds(x: number, y: number): void {
    growByPoint(this, x, y);
  }

  _updateArcBounds(cx: number, cy: number, r: number, startAngle = 0, endAngle = 360, mapping?: PointMapping): void {
    growByArc(this, { cx, cy, r, startAngle, endAngle }, mapping);
  }

  _expandBlockBounds(blockName: string, transform?: BlockTransform | null): void {
    growByBlock(this, blockName, transform);
  }

  getTotalPrimitiveCount(): number {
    if (this._primCountRev !== this._mutationRev) {
      this._primCountCache = Math.max(1, countPrimitives(this.entities, this));
      this._primCountRev = this._mutationRev;
    }
    return this._primCountCache;
  }

  getEntitySummary(): Record<string, number> {
    return countByType(this.entities);
  }

  _resolveColor(entity: EntityStyle, isLightBg = false): string {
    return resolveColor(entity, this.layers.get(entity.layer), isLightBg);
  }

  /** The settings apply only when the layer has to be made. */
  _ensureLayer(...[layerName, ...settings]: Parameters<typeof createLayer>): DXFLayer {
    const name = layerName || '0';
    const layer = this.layers.get(name);
    if (layer) return layer;
    const created = createLayer(name, ...settings);
    this.layers.set(name, created);
    return created;
  }

  /** Entities on such a layer do not count for the bounds. */
  _isNonPlottingLayer(layerName: string): boolean {
    return isNonPlottingLayer(this.layers, layerName);
  }

  getLayerSummary(): LayerSummary[] {
    return [...this.layers.values()].map(summarizeLayer);
  }

  /** Makes the layer when it is missing. The bounds are left as they are. */
  setLayerState(layerName: string, patch: LayerPatch = {}): DXFLayer | null {
    if (!layerName) return null;
    const layer = this._ensureLayer(layerName);
    patchLayer(layer, patch);
    this._mutationRev++;
    this._cachedPdfKey = undefined;
    this._cachedPdfBytes = undefined;
    return layer;
  }

  addLayer(layerName = '', props: NewLayer = {}): DXFLayer {
    return addLayer(this, layerName, props);
  }

  /** Renaming onto an existing layer merges the two. */
  renameLayer(oldName: string, newName: string): boolean {
    return renameLayer(this, oldName, newName);
  }

  deleteLayer(layerName: string, mode: LayerDeletionMode = 'delete_entities', force = false): LayerDeletion {
    return deleteLayer(this, layerName, mode, force);
  }

  /** Answers the names of the removed layers. */
  purgeUnusedLayers(): string[] {
    return purgeUnusedLayers(this);
  }

  isolateLayer(layerName: string): void {
    for (const [name, layer] of this.layers) layer.visible = name === layerName;
    this._cachedPdfKey = undefined;
  }

  unisolateAllLayers(): void {
    for (const layer of this.layers.values()) {
      if (!isDefpointsLayer(layer.name)) patchLayer(layer, { visible: true, frozen: false });
    }
    this._cachedPdfKey = undefined;
  }

  /** `linetype` is the one in effect, in upper case. */
  _getEntityStrokeScale(entity: DXFEntity, layer?: DXFLayer | null, linetype?: string): number {
    return entityStrokeScale(entity, layer, linetype);
  }

  renderToCanvas(canvas: DrawingCanvas, options?: CanvasRenderOptions): void {
    renderToCanvas(this, canvas, options);
  }

  toVectorPDFBytes(options?: VectorPDFOptions): Promise<Uint8Array> {
    return toVectorPDFBytes(this, options);
  }
}
