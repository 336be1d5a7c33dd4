import { dashLengths } from '#core/dash';
import { boxOfPoints, boxToRect, type Point, type Rect, rectToBox } from '#core/geometry';
import { type Matrix, rotation, sequence, transformBox, translation } from '#core/matrix';
import { cssFam } from '#platform/fonts/catalog';
import { widestLine } from '#platform/fonts/metrics';
import {
  type Ann,
  type AnnOf,
  type AnnStyle,
  BASE,
  DEFAULT_CALLOUT,
  DEFAULT_FONT_SIZE,
  DEFAULT_LINE_HEIGHT,
  DEFAULT_STROKE,
  type PathShape,
  type SegmentShape,
  type Shape,
  type TextAnn,
  type Vertex,
} from './types';

export const toPoint = ([x, y]: Vertex): Point => ({ x, y });
export const toVertex = ({ x, y }: Point): Vertex => [x, y];
export const pointsOf = (shape: PathShape): Point[] => shape.pts.map(toPoint);
export const startOf = (segment: SegmentShape): Point => ({ x: segment.x1, y: segment.y1 });
export const endOf = (segment: SegmentShape): Point => ({ x: segment.x2, y: segment.y2 });
export const centreOf = ({ x, y, w, h }: Rect): Point => ({ x: x + w / 2, y: y + h / 2 });

export const centredOn = ({ x, y }: Point, w: number, h: number): Rect => ({ x: x - w / 2, y: y - h / 2, w, h });

export const grown = ({ x, y, w, h }: Rect, margin: number): Rect => ({
  x: x - margin,
  y: y - margin,
  w: w + 2 * margin,
  h: h + 2 * margin,
});

/** A side under its minimum grows to the right or downwards. */
export const atLeast = ({ x, y, w, h }: Rect, side: number): Rect => ({
  x,
  y,
  w: Math.max(side, w),
  h: Math.max(side, h),
});

const spanOf = (points: readonly Point[]): Rect => boxToRect(boxOfPoints(points));

export const strokeOf = (style: AnnStyle): number => style.size || DEFAULT_STROKE;

/** Dash and gap in points; empty for a solid line. */
export const dashPattern = (style: AnnStyle): number[] => dashLengths(style.dash, strokeOf(style));

const BARB_TURN = 2.7;

/** Where the two barbs of an arrow end. */
export function arrowHead(arrow: SegmentShape & AnnStyle): Point[] {
  const direction = Math.atan2(arrow.y2 - arrow.y1, arrow.x2 - arrow.x1);
  const length = Math.max(8, 4 * strokeOf(arrow));
  return [direction + BARB_TURN, direction - BARB_TURN].map((angle) => ({
    x: arrow.x2 + length * Math.cos(angle),
    y: arrow.y2 + length * Math.sin(angle),
  }));
}

export const fontSizeOf = (text: TextAnn): number => text.size || DEFAULT_FONT_SIZE;
export const lineHeightOf = (text: TextAnn): number => text.lineHeight || DEFAULT_LINE_HEIGHT;

export const fontOf = (text: TextAnn): string =>
  `${text.italic ? 'italic ' : ''}${text.bold ? 'bold ' : ''}${fontSizeOf(text)}px ${cssFam(text.fam)}`;

/** Letters that are narrower cannot be read well. */
const LEAST_SQUEEZE = 0.6;

/** How wide the letters are drawn, as a multiple of the font's. */
export function stretchOf(text: TextAnn): number {
  const { stretch = 1, room = Infinity } = text;
  const width = stretch * widestLine(fontOf(text), text.text.split('\n'));
  return width > room ? stretch * Math.max(room / width, LEAST_SQUEEZE) : stretch;
}

export function measureTextBox(text: TextAnn): { width: number; height: number; lines: string[] } {
  const lines = text.text.split('\n');
  return {
    // The page's own texts are close around one that an edit has placed among them.
    width: Math.max(text.g ? 0 : 12, stretchOf(text) * widestLine(fontOf(text), lines)),
    height: fontSizeOf(text) * Math.max(1.2, lines.length * lineHeightOf(text)),
    lines,
  };
}

export const lastBaselineOf = (text: TextAnn): number =>
  text.y + fontSizeOf(text) * (BASE + (text.text.split('\n').length - 1) * lineHeightOf(text));

/** From the plane in which a text reads from left to right to the page. */
export const turnOfText = ({ x, y, angle = 0 }: TextAnn): Matrix =>
  sequence(translation(-x, -y), rotation(angle), translation(x, y));

/** In the text's own plane. */
export function textBox(text: TextAnn): Rect {
  const { x, y } = text;
  const { width, height } = measureTextBox(text);
  return text.bgBox ? { x: x - 5, y: y - 2.5, w: width + 10, h: height + 5 } : { x, y, w: width, h: height };
}

const DEFAULT_PIN_WIDTH = 24;
export const PIN_HEAD_RADIUS = 0.44;
/** Of the head's centre below the pin's top. Both are shares of the pin's width. */
export const PIN_HEAD_LEVEL = 0.45;

export const pinHeightFor = (width: number): number => Math.round(1.25 * width);

export function pinBox(pin: AnnOf<'pin'>): Rect {
  const w = pin.w || pin.size || DEFAULT_PIN_WIDTH;
  return { x: pin.x, y: pin.y, w, h: pin.h || pinHeightFor(w) };
}

export const calloutLines = (leader: AnnOf<'leader'>): string[] => (leader.text || DEFAULT_CALLOUT).split('\n');

function calloutBox(leader: AnnOf<'leader'>): Rect {
  const lines = calloutLines(leader);
  const width = Math.max(24, widestLine('12px sans-serif', lines)) + 14;
  const halfHeight = (lines.length * 16 + 14) / 2;
  const farEdge = leader.x2 + (leader.x2 > leader.x1 ? width : -width);
  return spanOf([
    { x: leader.x2, y: leader.y2 - halfHeight },
    { x: farEdge, y: leader.y2 + halfHeight },
  ]);
}

function leaderBox(leader: AnnOf<'leader'>): Rect {
  const { x, y, w, h } = calloutBox(leader);
  return atLeast(spanOf([startOf(leader), { x, y }, { x: x + w, y: y + h }]), 20);
}

/** The point that a distance's label is reckoned from: just above the middle of the line. */
export const distanceLabelAnchor = (line: SegmentShape): Point => ({
  x: (line.x1 + line.x2) / 2,
  y: (line.y1 + line.y2) / 2 - 8,
});

function distanceBox(line: SegmentShape): Rect {
  const { x, y } = distanceLabelAnchor(line);
  return atLeast(spanOf([startOf(line), endOf(line), { x: x - 68, y: y - 15 }, { x: x + 68, y: y + 8 }]), 20);
}

/** Point lists never change, and a pen stroke has hundreds of points. */
const pathSpans = new WeakMap<readonly Vertex[], Rect>();

function pathSpan(path: PathShape): Rect {
  const span = pathSpans.get(path.pts) ?? spanOf(pointsOf(path));
  pathSpans.set(path.pts, span);
  return span;
}

/** The box that frames a record when it is selected. Labels may reach beyond it; see `paintBounds`. */
export function bbox(shape: Shape): Rect {
  if (shape.t === 'text') {
    return shape.angle ? boxToRect(transformBox(turnOfText(shape), rectToBox(textBox(shape)))) : textBox(shape);
  }
  if (shape.t === 'pin') return pinBox(shape);
  if (shape.t === 'leader') return leaderBox(shape);
  if (shape.t === 'meas') return distanceBox(shape);
  if ('x1' in shape) return atLeast(spanOf([startOf(shape), endOf(shape)]), 12);
  if ('pts' in shape) return atLeast(pathSpan(shape), 10);
  return { x: shape.x, y: shape.y, w: shape.w, h: shape.h };
}

/** The longer side of what a shape's defining points span: tells a drag from a slip of the hand. */
export function extentOf(shape: Shape): number {
  if ('x1' in shape) return Math.max(Math.abs(shape.x2 - shape.x1), Math.abs(shape.y2 - shape.y1));
  const { w, h } = 'pts' in shape ? pathSpan(shape) : bbox(shape);
  return Math.max(w, h);
}

/** A moved copy. */
export function moveAnn(ann: Ann, dx: number, dy: number): Ann {
  if ('x1' in ann) return { ...ann, x1: ann.x1 + dx, y1: ann.y1 + dy, x2: ann.x2 + dx, y2: ann.y2 + dy };
  if ('pts' in ann) return { ...ann, pts: ann.pts.map(([x, y]) => [x + dx, y + dy]) };
  return { ...ann, x: ann.x + dx, y: ann.y + dy };
}

/** The part of a record's box in which something is drawn: beside a callout's line the paper is free. */
export const drawnBox = (ann: Ann): Rect => (ann.t === 'leader' ? calloutBox(ann) : bbox(ann));
