/** What the on-page editor holds, and the records that it comes to. */
import type { Point } from '#core/geometry';
import type { Ann, TextAnn } from '../../annotations/types';
import { styleFields, type TextStyle, textFields } from '../../tools/state';
import { styleOfText } from '../../tools/styling';
import { samplePdfTextColors } from '../letters/colours';
import type { TextItem } from '../page/runs';
import { coversOf, fitted, letteringInPlace, letteringOf, newGroupId } from './replacement';

type Subject =
  | { readonly mode: 'new'; readonly ann: null; readonly pdfItem: null }
  | { readonly mode: 'editAnn'; readonly ann: TextAnn; readonly pdfItem: null }
  | { readonly mode: 'pdfItem'; readonly ann: null; readonly pdfItem: TextItem };

/** The point is the text's top left corner. */
export type InlineText = Subject & Point & TextStyle & Pick<TextAnn, 'angle'>;

export interface EditorOptions extends Partial<Point> {
  mode?: InlineText['mode'];
  ann?: TextAnn;
  item?: TextItem;
  text?: string;
  initialText?: string;
}

const DEFAULT_POSITION = 50;
const SAME_SIZE_WITHIN = 0.05;

const textOf = (typed: string): string => typed.replaceAll('\r\n', '\n').trimEnd();

export function startingState({ mode, ann, item, ...at }: EditorOptions): InlineText {
  const { bgColor } = styleFields;
  if (mode === 'editAnn' && ann) {
    const { x, y, angle } = ann;
    return { mode, ann, pdfItem: null, x, y, angle, ...styleOfText(ann), bgColor: ann.bgColor ?? '#fffbeb' };
  }
  if (mode === 'pdfItem' && item) {
    const { stretch, ...lettering } = letteringInPlace(item);
    // The box or the strike-through of a note that was typed before is not meant for a value of the drawing.
    const style = styleOfText({ t: 'text', text: item.str, ...lettering });
    return { mode, ann: null, pdfItem: item, bgColor, ...style, ...lettering };
  }
  const { x = DEFAULT_POSITION, y = DEFAULT_POSITION } = at;
  return { mode: 'new', ann: null, pdfItem: null, x, y, ...textFields, bgColor };
}

export const styleOf = ({ mode, ann, pdfItem, x, y, angle, ...style }: InlineText): TextStyle => style;

/** Whether a text of the page or a placed one was left as it was found. */
export function isAsFound(found: InlineText, state: InlineText, typed: string): boolean {
  const text = found.ann?.text ?? found.pdfItem?.str;
  if (text === undefined || textOf(text) !== textOf(typed) || Math.abs(state.size - found.size) > SAME_SIZE_WITHIN)
    return false;
  const [before, after] = [found, state].map((each) => JSON.stringify({ ...each, ann: 0, pdfItem: 0, size: 0 }));
  return before.toLowerCase() === after.toLowerCase();
}

/** The records that the edit puts on the page; an edited record gives way to them. */
export function recordsOf(state: InlineText, typed: string): Ann[] {
  const text = textOf(typed);
  const { ann, x, y, angle } = state;
  const texts: TextAnn[] = text ? [{ ...ann, t: 'text', x, y, ...(angle && { angle }), text, ...styleOf(state) }] : [];
  if (state.mode !== 'pdfItem') return texts;
  const g = newGroupId();
  const own = letteringOf(state.pdfItem);
  const stretch = state.fam === own.fam ? own.stretch : undefined;
  const covers = coversOf(state.pdfItem, samplePdfTextColors(state.pdfItem).bg, g);
  return [...covers, ...texts.map((record) => fitted({ ...record, stretch, g, op: 1 }, state.pdfItem))];
}
