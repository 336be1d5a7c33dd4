/** The words of comments, stamps and form fields, which the renderer leaves out when it is asked for a page's text. */
import { IDENTITY, type Matrix, multiply, translation } from '#core/matrix';
import { OPS, piecesOf, translate } from './operator-adapter';
import { type LayerStates, matrixOf, numbersOf, type OperatorList } from './source-page';

/** In thousandths of the font size. Letters further apart are words. */
const WORD_GAP = 200;

interface State {
  matrix: Matrix;
  size: number;
  leading: number;
  charSpacing: number;
  wordSpacing: number;
  stretch: number;
  rise: number;
}

const START: State = {
  matrix: IDENTITY,
  size: 1,
  leading: 0,
  charSpacing: 0,
  wordSpacing: 0,
  stretch: 1,
  rise: 0,
};

/** What is shown, and how far it goes in the text's own space. */
function readGlyphs(glyphs: readonly unknown[], state: State): { str: string; advance: number } {
  let [str, advance] = ['', 0];
  for (const glyph of glyphs) {
    if (typeof glyph === 'number') {
      advance -= (glyph / 1000) * state.size;
      if (glyph < -WORD_GAP) str += ' ';
    } else if (typeof glyph === 'object' && glyph && 'unicode' in glyph && 'width' in glyph) {
      str += String(glyph.unicode);
      advance += (Number(glyph.width) / 1000) * state.size + state.charSpacing;
      if (glyph.unicode === ' ') advance += state.wordSpacing;
    }
  }
  return { str, advance: advance * state.stretch };
}

/** In the form in which the renderer gives the page's own text. */
export function* annotationText(
  list: OperatorList,
  layers?: LayerStates,
): Generator<{ str: string; transform: Matrix; width: number }> {
  const saved: State[] = [];
  let state = START;
  let line = IDENTITY;
  let place = IDENTITY;
  let isInside = false;
  const startLine = (matrix: Matrix): void => {
    line = matrix;
    place = matrix;
  };
  const set = (change: Partial<State>): void => {
    state = { ...state, ...change };
  };

  for (const { code, operands, isHidden } of piecesOf(list, layers)) {
    if (code === OPS.annotationBegin) isInside = true;
    if (!isInside) continue;
    if (code === OPS.annotationEnd) isInside = false;
    const values: readonly unknown[] = Array.isArray(operands) ? operands : [];
    const [first = 0, second = 0] = values.map(Number);
    switch (code) {
      case OPS.beginText:
        startLine(IDENTITY);
        break;
      case OPS.setTextMatrix:
        startLine(matrixOf(values[0]) ?? matrixOf(numbersOf(operands)) ?? IDENTITY);
        break;
      case OPS.setLeadingMoveText:
        set({ leading: -second });
        startLine(multiply(line, translation(first, second)));
        break;
      case OPS.moveText:
        startLine(multiply(line, translation(first, second)));
        break;
      case OPS.nextLine:
        startLine(multiply(line, translation(0, -state.leading)));
        break;
      case OPS.setFont:
        set({ size: second });
        break;
      case OPS.setLeading:
        set({ leading: first });
        break;
      case OPS.setCharSpacing:
        set({ charSpacing: first });
        break;
      case OPS.setWordSpacing:
        set({ wordSpacing: first });
        break;
      case OPS.setHScale:
        set({ stretch: first / 100 });
        break;
      case OPS.setTextRise:
        set({ rise: first });
        break;
      case OPS.showText: {
        const { str, advance } = readGlyphs(Array.isArray(values[0]) ? values[0] : [], state);
        const { size, stretch, rise } = state;
        const transform = multiply(multiply(state.matrix, place), [size * stretch, 0, 0, size, 0, rise]);
        const width = (advance / (size * stretch)) * Math.hypot(transform[0], transform[1]);
        if (!isHidden) yield { str, transform, width };
        place = multiply(place, translation(advance, 0));
        break;
      }
      default:
        for (const operator of translate(code, operands)) {
          if (operator.op === 'save') saved.push(state);
          else if (operator.op === 'restore') state = saved.pop() ?? state;
          else if (operator.op === 'pageSpace') set({ ...START });
          else if (operator.op === 'transform') set({ matrix: multiply(state.matrix, operator.matrix) });
        }
    }
  }
}
