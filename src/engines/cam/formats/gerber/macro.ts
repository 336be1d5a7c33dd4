/*
 * Turns the text of an aperture macro and the values of its call into primitives and the size of
 * their picture. The text is read once from front to back: an assignment changes the variables for
 * the statements after it, and any other statement goes to the reader for its leading code.
 * Readers fill in left-out trailing modifiers with defaults. The primitives keep the order of the
 * text, which matters because one with exposure off cuts only into those before it.
 */
import { type Point, toRadians } from '#core/geometry';
import { parseWhole } from '#core/numbers';
import { sideCount } from '../../geometry/aperture-shape';
import { macroShape } from '../../geometry/macro-shape';
import { zeroIfAbsurd } from '../fixed-number';
import { evaluateExpression } from './macro-expression';
import type { MacroPrimitive } from './types';

export interface EvaluatedMacro {
  primitives: MacroPrimitive[];
  /** The size of the picture; 0 when there is none. */
  maxW: number;
  maxH: number;
}

const ASSIGNMENT = /^\$(\d+)\s*=(.*)$/s;
const MAX_VARIABLES = 64;
const MAX_MOIRE_RINGS = 32;

type PrimitiveReader = (modifiers: number[]) => MacroPrimitive[];

const placed = (exposure: number, degrees: number) => ({ exposure: exposure !== 0, rot: toRadians(degrees) });

const circle: PrimitiveReader = ([on = 1, diameter = 0, cx = 0, cy = 0, degrees = 0]) => [
  { code: 1, r: Math.abs(diameter) / 2, cx, cy, ...placed(on, degrees) },
];

const vectorLine: PrimitiveReader = ([on = 1, width = 0, x1 = 0, y1 = 0, x2 = 0, y2 = 0, degrees = 0]) => [
  { code: 20, w: Math.abs(width), x1, y1, x2, y2, ...placed(on, degrees) },
];

const centredRectangle: PrimitiveReader = ([on = 1, width = 0, height = 0, cx = 0, cy = 0, degrees = 0]) => [
  { code: 21, w: Math.abs(width), h: Math.abs(height), cx, cy, ...placed(on, degrees) },
];

const corneredRectangle: PrimitiveReader = ([on = 1, width = 0, height = 0, left = 0, bottom = 0, degrees = 0]) =>
  centredRectangle([on, width, height, left + Math.abs(width) / 2, bottom + Math.abs(height) / 2, degrees]);

/**
 * With 3 vertices, 8 coordinates follow for 4 points, and the rotation comes right after them at
 * index 8. A list that is cut short gives the whole pairs it has, and fewer than three points give
 * no primitive.
 */
const outline: PrimitiveReader = ([on = 1, vertices = 0, ...rest]) => {
  // The count leaves out the closing point, which repeats the first.
  const coordinates = 2 * (Math.max(0, Math.trunc(vertices)) + 1);
  const pts: Point[] = [];
  for (let at = 0; at < coordinates && at + 1 < rest.length; at += 2) pts.push({ x: rest[at], y: rest[at + 1] });
  return pts.length < 3 ? [] : [{ code: 4, pts, ...placed(on, rest[coordinates] ?? 0) }];
};

const regularPolygon: PrimitiveReader = ([on = 1, sides = 0, cx = 0, cy = 0, diameter = 0, degrees = 0]) => [
  { code: 5, nSides: sideCount(sides), cx, cy, r: Math.abs(diameter) / 2, ...placed(on, degrees) },
];

const thermal: PrimitiveReader = ([cx = 0, cy = 0, outer = 0, inner = 0, gap = 0, degrees = 0]) => {
  const sizes = { outerR: Math.abs(outer) / 2, innerR: Math.abs(inner) / 2, gap: Math.abs(gap) };
  return [{ code: 7, cx, cy, ...sizes, ...placed(1, degrees) }];
};

/** The registration target of older plots, spelt out as rings and a cross. */
const moire: PrimitiveReader = (modifiers) => {
  const [cx = 0, cy = 0, outer = 0, thickness = 0, gap = 0, rings = 0, hair = 0, length = 0, degrees = 0] = modifiers;
  const primitives: MacroPrimitive[] = [];
  for (let ring = 0; ring < Math.min(rings, MAX_MOIRE_RINGS); ring++) {
    const diameter = Math.max(0, outer - 2 * ring * (thickness + gap));
    const inside = Math.max(0, diameter - 2 * thickness);
    // Each cut-out follows its own disc and comes before the next smaller one, so it does not wipe
    // out the inner rings. With outer 1, thickness 0.1 and gap 0.1 the discs are 1, 0.6 and 0.2
    // wide, and the cut-outs 0.8, 0.4 and 0.
    primitives.push(...circle([1, diameter, cx, cy, degrees]), ...circle([0, inside, cx, cy, degrees]));
  }
  const bar = (width: number, height: number) => centredRectangle([1, width, height, cx, cy, degrees]);
  // The bars come last, so that no ring's cut-out breaks the cross.
  return [...primitives, ...bar(length, hair), ...bar(hair, length)];
};

const READERS = new Map<number | undefined, PrimitiveReader>([
  [1, circle],
  [2, vectorLine],
  [4, outline],
  [5, regularPolygon],
  [6, moire],
  [7, thermal],
  [20, vectorLine],
  [21, centredRectangle],
  [22, corneredRectangle],
]);

/** The macro's name and its comments (code 0) have no reader, and so give nothing. */
function readPrimitive(statement: string, variables: readonly number[]): MacroPrimitive[] {
  const [code, ...modifiers] = statement.split(',');
  const read = READERS.get(parseWhole(code));
  return read?.(modifiers.map((modifier) => zeroIfAbsurd(evaluateExpression(modifier, variables)))) ?? [];
}

export function evaluateMacro(macroText: string, callValues: readonly number[] = []): EvaluatedMacro {
  // Copied, because assignments write into it and the caller's list must stay as it is.
  const variables = [...callValues];
  const primitives: MacroPrimitive[] = [];
  for (const piece of macroText.split('*')) {
    // Writers wrap long statements wherever the line is full, also inside a number.
    const statement = piece.replace(/[\r\n]/g, '').trim();
    const assignment = ASSIGNMENT.exec(statement);
    if (!assignment) {
      primitives.push(...readPrimitive(statement, variables));
      continue;
    }
    // Called with 0.25, `$3=$1x2` stores 0.5 at index 2, and the skipped `$2` reads as 0. The
    // upper limit keeps a huge variable number from stretching the list.
    const variable = Number(assignment[1]);
    if (variable >= 1 && variable <= MAX_VARIABLES)
      variables[variable - 1] = evaluateExpression(assignment[2], variables);
  }
  const { box } = macroShape(primitives);
  return { primitives, maxW: box.maxX - box.minX, maxH: box.maxY - box.minY };
}
