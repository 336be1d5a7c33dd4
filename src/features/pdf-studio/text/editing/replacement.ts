/** The page's own text is never rewritten: it is covered in the colour of its paper, and the new text set on top. */
import { type AnnOf, BASE, type TextAnn } from '../../annotations/types';
import { samplePdfTextColors } from '../page/colours';
import { famOf, type Run, sizeOfRun, type TextItem } from '../page/runs';

export const NEEDS_UPRIGHT_TEXT = 'Editing text needs an upright page that has real text (not a scan).';
export const IN_PLACE_STEP = 'In-place PDF text edit';

/** Ascenders reach this many letter sizes above the baseline. */
export const ASCENT = 0.88;

export interface Lettering {
  readonly fam: string;
  readonly size: number;
  readonly color: string;
  readonly bold: boolean;
  readonly italic: boolean;
}

/** Ties the records of one edit together. */
export const newGroupId = (): string => `g${Date.now()}`;

export const letteringOf = (item: TextItem): Lettering => ({
  fam: famOf(item),
  size: sizeOfRun(item),
  color: samplePdfTextColors(item).fg,
  bold: item.bold ?? false,
  italic: item.italic ?? false,
});

/** Covers a run from `left` to its end. */
export const coverOf = (item: TextItem, g: string, left = item.x): AnnOf<'whiteout'> => ({
  t: 'whiteout',
  x: left - 1.5,
  y: item.base - ASCENT * item.h,
  w: item.x + item.w - left + 4,
  h: 1.2 * item.h + 2,
  color: samplePdfTextColors(item).bg,
  size: 1,
  op: 1,
  g,
});

export const topForBaseline = (base: number, size: number): number => base - BASE * size;

export const textOnBaseline = (
  { x, base }: Pick<Run, 'x' | 'base'>,
  text: string,
  lettering: Lettering,
  g: string,
): TextAnn => ({ t: 'text', x, y: topForBaseline(base, lettering.size), text, ...lettering, op: 1, g });
