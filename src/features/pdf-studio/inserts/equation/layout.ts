/**
 * Sets a formula once into glyphs and strokes. The pen starts at 0 on the baseline, y runs down,
 * and every length is a ratio of the font size `fs` of the list being set.
 */
import type { Point } from '#core/geometry';
import type { BigOperator, MathNode, Script } from './parse';
import { type MathTextRun, tokenizeMathTextRuns } from './symbols';

/**
 * Each run carries its own size, because one box mixes runs from nested lists set smaller.
 */
export interface SizedRun extends MathTextRun {
  size: number;
}

/**
 * Either text starting at a baseline point or an open line with its stroke width. Code tells them
 * apart by the presence of "run".
 */
export type Mark = { run: SizedRun; at: Point } | { line: Point[]; width: number };

/**
 * Ascent and descent are both distances from the baseline, positive even though y runs down, and
 * the marks are relative to the box's own starting point.
 */
export interface MathBox {
  width: number;
  ascent: number;
  descent: number;
  marks: Mark[];
}

/** One node's box. The pen moves on by its width, unless it says otherwise. */
interface Piece extends MathBox {
  advance?: number;
}

type MeasureRun = (run: SizedRun) => number;

/**
 * Takes no room and draws nothing, so an absent limit needs no special case.
 */
const NO_LIMIT: MathBox = { width: 0, ascent: 0, descent: 0, marks: [] };

const heightOf = (box: MathBox): number => box.ascent + box.descent;

/**
 * Returns moved copies and leaves the box as it was.
 */
function placed({ marks }: MathBox, x: number, y: number): Mark[] {
  const shift = (point: Point): Point => ({ x: point.x + x, y: point.y + y });
  return marks.map((mark) =>
    'run' in mark ? { ...mark, at: shift(mark.at) } : { ...mark, line: mark.line.map(shift) },
  );
}

const centred = (box: MathBox, width: number, y: number): Mark[] => placed(box, (width - box.width) / 2, y);

/**
 * Height is left at 0 because layOutMath already reserves the ordinary ascent and descent of a
 * line of text.
 */
function glyphs(run: SizedRun, measure: MeasureRun): Piece {
  return { width: measure(run), ascent: 0, descent: 0, marks: [{ run, at: { x: 0, y: 0 } }] };
}

function fraction(num: MathBox, den: MathBox, fs: number): Piece {
  const width = Math.max(num.width, den.width) + 0.42 * fs;
  // The bar's height above the baseline. At size 100 it lies at −32, and a numerator set at 78 has
  // its baseline at −32 − 24.96 − 10 ≈ −67.
  const y = -0.32 * fs;
  const bar = [0.07 * fs, width - 0.07 * fs].map((x) => ({ x, y }));
  return {
    width: width + 0.14 * fs,
    ascent: heightOf(num) + 0.46 * fs,
    descent: heightOf(den) + 0.46 * fs,
    marks: [
      ...centred(num, width, y - num.descent - 0.1 * fs),
      { line: bar, width: Math.max(0.8, 0.068 * fs) },
      ...centred(den, width, y + den.ascent + 0.12 * fs),
    ],
  };
}

function radical(body: MathBox, fs: number): Piece {
  const signWidth = 0.56 * fs;
  // The roof follows the body's height, so a tall fraction under the root pushes it up.
  const top = -body.ascent - 0.13 * fs;
  const sign = [
    { x: 0.03 * fs, y: -0.24 * fs },
    { x: 0.22 * signWidth, y: -0.32 * fs },
    { x: 0.46 * signWidth, y: 0.48 * body.descent },
    { x: signWidth, y: top },
    { x: signWidth + body.width + 0.15 * fs, y: top },
  ];
  return {
    width: signWidth + body.width + 0.22 * fs,
    ascent: body.ascent + 0.3 * fs,
    descent: body.descent + 0.14 * fs,
    marks: [{ line: sign, width: Math.max(0.9, 0.072 * fs) }, ...placed(body, signWidth + 0.06 * fs, 0)],
  };
}

function bigOperator({ sym, sub, sup }: BigOperator, fs: number, measure: MeasureRun): Piece {
  // Limits are complete formulas in their own right, set at 0.64 of the size.
  const [lower, upper] = [sub, sup].map((limit) => (limit ? layOutMath(limit, 0.64 * fs, measure) : NO_LIMIT));
  const symbol = glyphs({ text: sym, italic: false, size: 1.48 * fs }, measure);
  // The widest of the three sets the column in which sign and limits are centred.
  const width = Math.max(symbol.width, lower.width, upper.width);
  // Room kept for the sign above and below the baseline; the limits start beyond it. At size 100
  // an upper limit has its baseline at −106 − 20.48 ≈ −126.
  const [top, bottom] = [1.06 * fs, 0.56 * fs];
  return {
    width: width + 0.32 * fs,
    advance: width + 0.22 * fs,
    ascent: top + heightOf(upper),
    descent: bottom + heightOf(lower),
    marks: [
      ...centred(symbol, width, 0.12 * fs),
      ...centred(upper, width, -top - upper.descent),
      ...centred(lower, width, bottom + lower.ascent),
    ],
  };
}

/**
 * A script extends the box in one direction only; the 0 on the other side gives way to the line's
 * own height in layOutMath.
 */
function script(type: Script['type'], body: MathBox, fs: number): Piece {
  const raised = type === 'sup';
  return {
    width: body.width + 0.08 * fs,
    ascent: raised ? 0.56 * fs + body.ascent : 0,
    descent: raised ? 0 : 0.36 * fs + body.descent,
    marks: placed(body, 0.02 * fs, raised ? -0.42 * fs : 0.28 * fs),
  };
}

function piecesOf(node: MathNode, fs: number, measure: MeasureRun): Piece[] {
  // Ratios multiply with depth: a fraction inside a fraction is set at 0.78 × 0.78 ≈ 0.61 of the
  // outer size.
  const inner = (nodes: readonly MathNode[], ratio: number) => layOutMath(nodes, ratio * fs, measure);
  switch (node.type) {
    case 'text':
      return tokenizeMathTextRuns(node.text).map((run) => glyphs({ ...run, size: fs }, measure));
    case 'frac':
      return [fraction(inner(node.num, 0.78), inner(node.den, 0.78), fs)];
    case 'sqrt':
      return [radical(inner(node.body, 0.92), fs)];
    case 'bigop':
      return [bigOperator(node, fs, measure)];
    case 'sup':
    case 'sub':
      return [script(node.type, inner(node.body, 0.68), fs)];
  }
}

export function layOutMath(nodes: readonly MathNode[], fs: number, measure: MeasureRun): MathBox {
  // Starts with the height of a plain line, so even an empty list has a box.
  const box: MathBox = { width: 0, ascent: 0.86 * fs, descent: 0.32 * fs, marks: [] };
  let pen = 0;
  for (const piece of nodes.flatMap((node) => piecesOf(node, fs, measure))) {
    // Pushed one at a time, since spreading a very long list into push could exceed the engine's
    // argument limit.
    for (const mark of placed(piece, pen, 0)) box.marks.push(mark);
    // After a big operator the pen moves 0.1 fs less than the piece's width, drawing the operand
    // closer, while the box still counts the full width.
    pen += piece.advance ?? piece.width;
    box.width += piece.width;
    box.ascent = Math.max(box.ascent, piece.ascent);
    box.descent = Math.max(box.descent, piece.descent);
  }
  // The least width keeps an empty numerator or root visible.
  return { ...box, width: Math.max(box.width, 0.65 * fs) };
}
