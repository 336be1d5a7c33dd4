/** The font fields of the dialogs that retype page text. */
import { getFontOptionsList } from '../../fonts/custom-fonts';
import type { Lettering } from './replacement';

/** What the user changed; whatever is absent stays each piece's own. */
export interface LetteringChanges {
  readonly fam?: string | null;
  readonly sz?: number | null;
  readonly col?: string | null;
  readonly bold?: boolean | null;
  readonly italic?: boolean | null;
}

const SIZE_RANGE = { min: 4, max: 140 };
/** Stands for a line break within one text, since the dialogs have one line for each. */
const BREAK_MARK = '↵';

export const lineOf = ({ str }: { str: string }): string => str.replaceAll('\n', BREAK_MARK);
export const textOfLine = (line: string): string => line.replaceAll(BREAK_MARK, '\n');

/** The range gives way to a size outside it, or such text could not be edited without resizing it. */
export const fontFields = ({ fam, size, color }: Lettering, colourLabel: string) =>
  [
    { type: 'symbols' },
    { id: 'fam', type: 'select', label: 'Font Family', width: 'half', value: fam, options: getFontOptionsList() },
    {
      id: 'sz',
      type: 'number',
      label: 'Font Size (pt)',
      width: 'half',
      value: size,
      min: Math.min(SIZE_RANGE.min, size),
      max: Math.max(SIZE_RANGE.max, size),
    },
    { id: 'col', type: 'color', label: colourLabel, value: color },
  ] as const;

export const faceFields = ({ bold, italic }: Lettering) =>
  [
    { id: 'bold', type: 'checkbox', label: 'Bold', width: 'third', value: bold },
    { id: 'italic', type: 'checkbox', label: 'Italic', width: 'third', value: italic },
  ] as const;

export function changesIn(answer: LetteringChanges & { _modified: Record<string, boolean> }): LetteringChanges {
  const changed = <Id extends keyof LetteringChanges>(id: Id) => (answer._modified[id] ? answer[id] : undefined);
  return {
    fam: changed('fam'),
    sz: changed('sz'),
    col: changed('col'),
    bold: changed('bold'),
    italic: changed('italic'),
  };
}

export const withChanges = (own: Lettering, { fam, sz, col, bold, italic }: LetteringChanges): Lettering => ({
  fam: fam || own.fam,
  size: Number(sz) || own.size,
  color: col || own.color,
  bold: bold ?? own.bold,
  italic: italic ?? own.italic,
  stretch: fam ? undefined : own.stretch,
});
