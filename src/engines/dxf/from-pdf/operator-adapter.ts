/*
 * Turns the renderer's parallel lists of codes and operands into path operators for tracing and
 * into runs of text. Both readers go through `piecesOf`, which marks each entry as hidden or not
 * from the marked-content brackets around it. For paths, `translate` then expands an entry into
 * any number of simple operators, unpacking batched and packed paths on the way. Everything is a
 * lazy generator, and order matters: transforms, saves and the current point build on what came
 * before.
 */
import type { Point, Rect } from '#core/geometry';
import { IDENTITY, type Matrix, multiply } from '#core/matrix';
import { type LayerStates, matrixOf, numbersOf, type OperatorList } from './source-page';

/** Reads the operator list of the PDF renderer. Only `annotation-text.ts` knows its codes too. */

/** The operators of a content stream that shape geometry, with their operands in user space. */
export type PathOperator =
  | { op: 'save' | 'restore' | 'close' | 'paint' | 'discard' | 'pageSpace' }
  | { op: 'transform'; matrix: Matrix }
  | { op: 'move' | 'line'; to: Point }
  /** Without `first`, the current point is the first control point. */
  | { op: 'curve'; first?: Point; second: Point; to: Point }
  | { op: 'rectangle'; rect: Rect };

/** PDF.js's operator codes. */
export const OPS = {
  save: 10,
  restore: 11,
  transform: 12,
  moveTo: 13,
  lineTo: 14,
  curveTo: 15,
  curveFromCurrent: 16,
  curveToEnd: 17,
  closePath: 18,
  rectangle: 19,
  endPath: 28,
  beginText: 31,
  setCharSpacing: 33,
  setWordSpacing: 34,
  setHScale: 35,
  setLeading: 36,
  setFont: 37,
  setTextRise: 39,
  moveText: 40,
  setLeadingMoveText: 41,
  setTextMatrix: 42,
  nextLine: 43,
  showText: 44,
  beginMarkedContent: 69,
  beginMarkedContentProps: 70,
  endMarkedContent: 71,
  formBegin: 74,
  formEnd: 75,
  annotationBegin: 80,
  annotationEnd: 81,
  constructPath: 91,
};
const PAINTING = new Set([20, 22, 23, 24, 25]);
const CLOSING_AND_PAINTING = new Set([21, 26, 27]);

/**
 * How far to move on in a list of numbers after each code. A code that is missing here, such as
 * closePath, takes none.
 */
const OPERAND_COUNTS = new Map([
  [OPS.moveTo, 2],
  [OPS.lineTo, 2],
  [OPS.curveTo, 6],
  [OPS.curveFromCurrent, 4],
  [OPS.curveToEnd, 4],
  [OPS.rectangle, 4],
]);

/** A packed path holds its own codes in line with the coordinates. */
const PACKED = { moveTo: 0, lineTo: 1, curveTo: 2, closePath: 4 };
/**
 * Packed codes are mapped to the ordinary ones so that `construction` and the operand counts serve
 * both forms.
 */
const PACKED_OPERATORS = new Map([
  [PACKED.moveTo, OPS.moveTo],
  [PACKED.lineTo, OPS.lineTo],
  [PACKED.curveTo, OPS.curveTo],
  [PACKED.closePath, OPS.closePath],
]);
const PACKED_RECTANGLE_LENGTH = 13;

/**
 * Points are counted in pairs from `start`, so a rectangle finds its width and height in the
 * second pair. `curveToEnd` has no second control point of its own and uses the end point for it.
 * Other codes yield nothing.
 */
function* construction(code: number, numbers: ArrayLike<number>, start: number): Generator<PathOperator> {
  const point = (index: number): Point => ({ x: numbers[start + 2 * index], y: numbers[start + 2 * index + 1] });
  if (code === OPS.moveTo) yield { op: 'move', to: point(0) };
  else if (code === OPS.lineTo) yield { op: 'line', to: point(0) };
  else if (code === OPS.curveTo) yield { op: 'curve', first: point(0), second: point(1), to: point(2) };
  else if (code === OPS.curveFromCurrent) yield { op: 'curve', second: point(0), to: point(1) };
  else if (code === OPS.curveToEnd) yield { op: 'curve', first: point(0), second: point(1), to: point(1) };
  else if (code === OPS.closePath) yield { op: 'close' };
  else if (code === OPS.rectangle) yield { op: 'rectangle', rect: { ...point(0), w: point(1).x, h: point(1).y } };
}

/**
 * The close has to come before the paint, because painting empties the path and would leave
 * nothing to close.
 */
function* ending(code: number): Generator<PathOperator> {
  if (CLOSING_AND_PAINTING.has(code)) yield { op: 'close' };
  if (CLOSING_AND_PAINTING.has(code) || PAINTING.has(code)) yield { op: 'paint' };
  else if (code === OPS.endPath) yield { op: 'discard' };
}

/** A packed path has no rectangle code: `re` arrives as a move, three lines starting along x, and a close. */
function packedRectangle(path: ArrayLike<number>, start: number): Rect | undefined {
  // A move and three lines take three numbers each and the close takes one, which makes 13. Near
  // the end of the path the last read is undefined, so the test fails without a length check.
  if (path[start] !== PACKED.moveTo || path[start + PACKED_RECTANGLE_LENGTH - 1] !== PACKED.closePath) return undefined;
  if ([3, 6, 9].some((offset) => path[start + offset] !== PACKED.lineTo)) return undefined;
  const [a, b, c, d] = [1, 4, 7, 10].map((offset) => ({ x: path[start + offset], y: path[start + offset + 1] }));
  // The numbers 0,10,20, 1,50,20, 1,50,60, 1,10,60, 4 give x 10, y 20, w 40, h 40. Width and
  // height come out negative when the corners run the other way.
  const isRectangle = a.y === b.y && b.x === c.x && c.y === d.y && d.x === a.x;
  return isRectangle ? { ...a, w: c.x - a.x, h: c.y - a.y } : undefined;
}

function* packedPath(path: ArrayLike<number>): Generator<PathOperator> {
  for (let at = 0; at < path.length; ) {
    const rect = packedRectangle(path, at);
    if (rect) {
      yield { op: 'rectangle', rect };
      at += PACKED_RECTANGLE_LENGTH;
      continue;
    }
    const code = PACKED_OPERATORS.get(path[at]);
    // The length of an unknown code is not known either, so the rest of the path cannot be read in
    // step and is dropped.
    if (code === undefined) return;
    yield* construction(code, path, at + 1);
    at += 1 + (OPERAND_COUNTS.get(code) ?? 0);
  }
}

/** Either `[painting operator, [packed path], box]` or `[operator codes, their operands in one list]`. */
function* batch([head, body]: readonly unknown[]): Generator<PathOperator> {
  if (typeof head === 'number') {
    if (Array.isArray(body)) yield* packedPath(numbersOf(body[0]));
    yield* ending(head);
    return;
  }
  // All codes of the batch share this one list, so `at` must advance by exactly what each code
  // uses or the later points shift.
  const operands = numbersOf(body);
  let at = 0;
  for (const code of Array.from(numbersOf(head))) {
    yield* construction(code, operands, at);
    at += OPERAND_COUNTS.get(code) ?? 0;
  }
}

/**
 * Whatever yields a save here has an end code that yields a restore, which keeps the matrix stack
 * of the reader balanced.
 */
export function* translate(code: number, operands: unknown): Generator<PathOperator> {
  const list: readonly unknown[] = Array.isArray(operands) ? operands : [];
  const matrixAt = (index: number): Matrix => matrixOf(list[index]) ?? IDENTITY;
  switch (code) {
    case OPS.save:
      return yield { op: 'save' };
    case OPS.restore:
    case OPS.formEnd:
    case OPS.annotationEnd:
      return yield { op: 'restore' };
    case OPS.transform:
      return yield { op: 'transform', matrix: matrixOf(operands) ?? IDENTITY };
    case OPS.formBegin:
      yield { op: 'save' };
      return yield { op: 'transform', matrix: matrixAt(0) };
    case OPS.annotationBegin:
      yield { op: 'save' };
      // An annotation is placed relative to the page, so the matrix that the content left behind
      // is dropped first. The save before it lets the end of the annotation bring that matrix
      // back.
      yield { op: 'pageSpace' };
      return yield { op: 'transform', matrix: multiply(matrixAt(2), matrixAt(3)) };
    case OPS.constructPath:
      return yield* batch(list);
    default:
      // Both generators yield nothing for codes they do not know, so text and style operators drop
      // out here.
      yield* construction(code, numbersOf(operands), 0);
      yield* ending(code);
  }
}

interface Piece {
  code: number;
  operands: unknown;
  /** It lies on a layer that is off. */
  isHidden: boolean;
}

/**
 * Content counts as hidden only on an explicit false. Without layer states everything is shown.
 */
const isOff = (operands: unknown, layers: LayerStates | undefined): boolean =>
  Array.isArray(operands) && operands[0] === 'OC' && layers?.isVisible(operands[1]) === false;

/**
 * Each opening bracket stores the state around it and each closing one brings it back. Inside a
 * hidden bracket nothing becomes visible again: with an off layer around an on layer, the state
 * runs false, true, true, then true and false as the two close. A closing bracket without a
 * partner resets to visible.
 */
export function* piecesOf({ fnArray, argsArray }: OperatorList, layers: LayerStates | undefined): Generator<Piece> {
  const outer: boolean[] = [];
  let isHidden = false;
  for (let i = 0; i < fnArray.length; i++) {
    const [code, operands] = [fnArray[i], argsArray[i]];
    if (code === OPS.beginMarkedContent || code === OPS.beginMarkedContentProps) {
      outer.push(isHidden);
      isHidden ||= isOff(operands, layers);
    } else if (code === OPS.endMarkedContent) isHidden = outer.pop() ?? false;
    yield { code, operands, isHidden };
  }
}

export function* pathOperators(list: OperatorList, layers?: LayerStates): Generator<PathOperator> {
  for (const { code, operands, isHidden } of piecesOf(list, layers)) {
    for (const operator of translate(code, operands)) {
      // Hidden content still has to move the matrix and the current point, or visible content
      // after it would land in the wrong place. So only its output is held back: a paint becomes a
      // discard, and a rectangle is dropped because the tracer emits it at once, without waiting
      // for a paint.
      if (!isHidden) yield operator;
      else if (operator.op === 'paint') yield { op: 'discard' };
      else if (operator.op !== 'rectangle') yield operator;
    }
  }
}

/** The runs of text in content order. */
export function* textOperators(
  list: OperatorList,
  layers?: LayerStates,
): Generator<{ text: string; isHidden: boolean }> {
  for (const { code, operands, isHidden } of piecesOf(list, layers)) {
    const glyphs: unknown = code === OPS.showText && Array.isArray(operands) ? operands[0] : undefined;
    if (!Array.isArray(glyphs)) continue;
    // Entries without a unicode string, such as spacing numbers between glyphs, add nothing to the
    // text.
    const unicodeOf = (glyph: unknown): string =>
      typeof glyph === 'object' && glyph && 'unicode' in glyph && typeof glyph.unicode === 'string'
        ? glyph.unicode
        : '';
    yield { text: glyphs.map(unicodeOf).join(''), isHidden };
  }
}
