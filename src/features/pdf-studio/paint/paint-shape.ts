/*
 * Looks up the painter for a record's kind and runs it in a context prepared with scale, colour,
 * opacity and stroke width. Measuring goes through the same table: the record's own box is widened
 * by whatever its painter reports as overhang, then padded. A painter that draws outside the
 * record's box therefore has to report it, or the bounds rely on the margin alone.
 */
import type { Context2D } from '#core/context-2d';
import { type Box, boxToRect, includeBox, padBox, type Rect, rectToBox } from '#core/geometry';
import { bbox } from '../annotations/geometry';
import { type AnnOf, DEFAULT_FONT_SIZE, DEFAULT_STROKE, type Shape, type ShapeKind } from '../annotations/types';
import { balloonPainter, checkPainter, crossPainter, pinPainter } from './badges';
import { cloudPainter, leaderPainter } from './callouts';
import {
  anglePainter,
  areaPainter,
  calibrationPainter,
  distancePainter,
  threePointCirclePainter,
} from './measurements';
import type { Painter, Surroundings } from './painter';
import { picturePainter } from './pictures';
import {
  arrowPainter,
  circlePainter,
  commentAreaPainter,
  highlightPainter,
  linePainter,
  penPainter,
  polygonPainter,
  rectPainter,
  redactionPainter,
  whiteoutPainter,
} from './shapes';
import { stampPainter, textPainter } from './text';

/**
 * The mapped type demands an entry for every ShapeKind, and one whose painter accepts that kind,
 * so a new kind does not compile until it has a painter here.
 */
const PAINTERS: { readonly [K in ShapeKind]: Painter<K> } = {
  text: textPainter,
  rect: rectPainter,
  circle: circlePainter,
  cloud: cloudPainter,
  highlight: highlightPainter,
  whiteout: whiteoutPainter,
  redact: redactionPainter,
  line: linePainter,
  arrow: arrowPainter,
  leader: leaderPainter,
  draw: penPainter,
  poly: polygonPainter,
  checkmk: checkPainter,
  crossmk: crossPainter,
  pin: pinPainter,
  fai: balloonPainter,
  stamp: stampPainter,
  image: picturePainter,
  meas: distancePainter,
  area: areaPainter,
  angle: anglePainter,
  rad3: threePointCirclePainter,
  crect: commentAreaPainter,
  cal: calibrationPainter,
};

const painterOf = <K extends ShapeKind>(shape: AnnOf<K>): Painter<K> => PAINTERS[shape.t];

/** The one drawing of a record, on screen and in the saved file. `zoom` is target pixels per point. */
export function paintShape(context: Context2D, shape: Shape, zoom: number, surroundings: Surroundings): void {
  context.save();
  context.scale(zoom, zoom);
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.globalAlpha = shape.op ?? 1;
  // An empty colour becomes black and a size of 0 becomes the default stroke, whereas an opacity
  // of 0 is kept, because `??` replaces only null and undefined.
  context.strokeStyle = shape.color || '#000000';
  context.fillStyle = context.strokeStyle;
  context.lineWidth = shape.size || DEFAULT_STROKE;
  context.textRendering = 'geometricPrecision';
  context.setLineDash([]);
  // At a zoom of 2, `pixel` is 0.5 points, which lets a painter set minimum sizes in target
  // pixels.
  painterOf<ShapeKind>(shape).paint(context, shape, { ...surroundings, pixel: 1 / zoom });
  context.restore();
}

/** The record's own box, with its labels and tags. */
export function paintedBox(shape: Shape, surroundings: Surroundings): Box {
  // The box starts as the record's own and is widened in place; a painter without `overhang`
  // leaves it as it is.
  const box = rectToBox(bbox(shape));
  const overhang = painterOf<ShapeKind>(shape).overhang?.(shape, surroundings) ?? [];
  for (const rect of overhang) includeBox(box, rectToBox(rect));
  return box;
}

/** Holds everything that `paintShape` draws, with a margin for strokes, slanted glyphs and accents. */
export const paintBounds = (shape: Shape, surroundings: Surroundings): Rect =>
  boxToRect(padBox(paintedBox(shape, surroundings), Math.max(12, 0.8 * (shape.size || DEFAULT_FONT_SIZE))));
