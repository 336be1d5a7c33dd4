import { positiveOr } from '#core/numbers';
import type { DXFParser } from '../model/drawing';
import type { DXFEntity, EntityStyle } from '../model/entities';
import { CONTINUOUS, DEFAULT_LINEWEIGHT, type DXFLayer } from '../model/tables';
import type { DashKind, Pen } from './surface';
import type { PlacedEntity } from './walk';

const ANNOTATION_LAYER = /DIM|CENTER|HATCH|GRID|AXIS|HIDDEN|PHANTOM|GUIDE|ANNOT|TEXT/i;
const STROKE_SCALES = { hatch: 0.55, annotation: 0.72, patterned: 0.76, fine: 0.68, heavy: 1.25 };
/** Hundredths of a millimetre. */
const FINE_LINEWEIGHT = 13;
const HEAVY_LINEWEIGHT = 50;

export const isLightBackground = (color: string): boolean => /^#?(fff|[ef][0-9a-f]{5})/i.test(color.trim());

export function entityStrokeScale(entity: DXFEntity, layer: DXFLayer | null | undefined, linetype = ''): number {
  if (entity.type === 'HATCH') return STROKE_SCALES.hatch;
  if (ANNOTATION_LAYER.test(entity.layer)) return STROKE_SCALES.annotation;
  if (linetype !== '' && linetype !== CONTINUOUS && !linetype.includes('BYLAYER')) return STROKE_SCALES.patterned;
  const lineweight = entity.lineweight ?? layer?.lineweight ?? DEFAULT_LINEWEIGHT;
  if (lineweight >= 0 && lineweight <= FINE_LINEWEIGHT) return STROKE_SCALES.fine;
  return lineweight >= HEAVY_LINEWEIGHT ? STROKE_SCALES.heavy : 1;
}

export function effectiveLinetype(style: EntityStyle, layer: DXFLayer | undefined): string {
  const own = style.linetype?.toUpperCase();
  return own && own !== 'BYLAYER' ? own : layer?.linetype.toUpperCase() || CONTINUOUS;
}

/** Dashes follow from the linetype's name and keep their size at every zoom. */
function dashOf(linetype: string): DashKind {
  if (linetype === CONTINUOUS) return 'solid';
  if (/DASH|HIDDEN/.test(linetype)) return 'dashed';
  if (linetype.includes('CENTER')) return 'centre';
  return /DOT|PHANTOM/.test(linetype) ? 'dotted' : 'solid';
}

/** Hundredths of a millimetre. */
const USUAL_LINEWEIGHT = 25;

/** In millimetres, as it is plotted. */
export const plottedWidth = (style: EntityStyle, layer: DXFLayer | undefined): number =>
  positiveOr(style.lineweight ?? undefined, positiveOr(layer?.lineweight, USUAL_LINEWEIGHT)) / 100;

export interface PenSet {
  isLightBackground: boolean;
  baseWidth: number;
  /** The width of everything in a dimension, in base widths. */
  dimensionScale: number;
}

/** All of a pen but its width. */
export function strokeFor(
  drawing: DXFParser,
  { entity, style }: PlacedEntity,
  isLightBackground: boolean,
): Omit<Pen, 'width'> {
  const linetype = effectiveLinetype(style, drawing.layers.get(style.layer));
  const dash = entity.type === 'HATCH' ? 'solid' : dashOf(linetype);
  return { color: drawing._resolveColor(style, isLightBackground), dash, opacity: 1 };
}

/** `color` stands in for the entity's own. */
export function penFor(drawing: DXFParser, placed: PlacedEntity, pens: PenSet, color?: string): Pen {
  const { entity, style, inDimension } = placed;
  const layer = drawing.layers.get(style.layer);
  const scale = inDimension ? pens.dimensionScale : entityStrokeScale(entity, layer, effectiveLinetype(style, layer));
  const stroke = strokeFor(drawing, placed, pens.isLightBackground);
  return { ...stroke, color: color ?? stroke.color, width: pens.baseWidth * scale };
}

export function isLayerOn(drawing: DXFParser, name: string): boolean {
  const layer = drawing.layers.get(name);
  return !layer || (layer.visible && !layer.frozen);
}
