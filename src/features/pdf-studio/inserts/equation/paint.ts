/*
 * Turns a formula into a drawing: the text is parsed into nodes, laid out into marks around a
 * baseline, and the marks are painted as runs of text and stroked lines. Layouts are kept in one
 * map for the whole module, keyed by size and formula, so drawing the same formula again needs no
 * new parsing or measuring. Colour is not in the key, as it matters only when painting.
 * forgetFormulas must run when fonts change, or old widths stay in use.
 */
import type { Context2D } from '#core/context-2d';
import { positiveOr } from '#core/numbers';
import { setFont, textWidth } from '#platform/fonts/metrics';
import { strokePolylines } from '../../paint/primitives';
import { DEFAULT_INK, type Drawing, type Rendering, renderDrawing } from '../drawing';
import { layOutMath, type Mark, type MathBox, type SizedRun } from './layout';
import { parseMathTokens } from './parse';

const MATH_SERIF_STACK = '"Cambria Math", "STIX Two Math", "Latin Modern Math", "Times New Roman", Georgia, serif';

export const DEFAULT_FORMULA_SIZE = 18;
const STAND_IN_FORMULA = 'E = m c^2';
/** In points. */
const MARGIN = { x: 10, y: 8 };
const MAX_REMEMBERED = 500;

const fontOf = ({ italic, size }: SizedRun): string => `${italic ? 'italic ' : ''}500 ${size}px ${MATH_SERIF_STACK}`;

/** Every formula of the page is painted again with each frame of the overlay. */
const layouts = new Map<string, MathBox>();

/** A newly loaded font changes what a formula measures. */
export const forgetFormulas = (): void => layouts.clear();

function layoutOf(formula: string, size: number): MathBox {
  const key = `${size} ${formula}`;
  const known = layouts.get(key);
  if (known) return known;
  const box = layOutMath(parseMathTokens(formula), size, (run) => textWidth(fontOf(run), run.text));
  // Emptying the map outright at 500 entries keeps it bounded; a formula still in view is simply
  // laid out again when it is next drawn.
  if (layouts.size >= MAX_REMEMBERED) layouts.clear();
  layouts.set(key, box);
  return box;
}

function paintMark(context: Context2D, mark: Mark): void {
  if ('run' in mark) {
    setFont(context, fontOf(mark.run));
    context.fillText(mark.run.text, mark.at.x, mark.at.y);
  } else {
    context.lineWidth = mark.width;
    strokePolylines(context, mark.line);
  }
}

export function formulaDrawing(formula: string, size?: number, color?: string): Drawing {
  const { width, ascent, descent, marks } = layoutOf(
    formula || STAND_IN_FORMULA,
    positiveOr(size, DEFAULT_FORMULA_SIZE),
  );
  // Rounded up to whole points: a layout 50.2 wide gives 50.2 + 20 = 70.2, so w is 71.
  return {
    w: Math.ceil(width + 2 * MARGIN.x),
    h: Math.ceil(ascent + descent + 2 * MARGIN.y),
    paint(context) {
      context.save();
      context.translate(MARGIN.x, MARGIN.y + ascent);
      context.fillStyle = color || DEFAULT_INK;
      // Read back rather than set from color, so that stroked lines get the very ink the text has.
      context.strokeStyle = context.fillStyle;
      context.textAlign = 'left';
      context.textBaseline = 'alphabetic';
      context.lineCap = 'round';
      context.lineJoin = 'round';
      for (const mark of marks) paintMark(context, mark);
      context.restore();
    },
  };
}

export const renderMathFormulaToCanvas = (formula: string, size?: number, color?: string, scale = 6): Rendering =>
  renderDrawing(formulaDrawing(formula, size, color), scale);
