/** The page's own text is never rewritten: it is covered in the colour of its paper, and the new text set on top. */

import { clamp } from '#core/geometry';
import { roundTo } from '#core/numbers';
import { type AnnOf, BASE, type TextAnn } from '../../annotations/types';
import { lookClosely } from '../page/close-up';
import { samplePdfTextColors } from '../page/colours';
import { letterAreas } from '../page/letter-areas';
import { inStandardFace } from '../page/measure';
import { type Band, boundsOfRun, famOf, intoRun, type Run, sizeOfRun, type TextItem } from '../page/runs';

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
  readonly stretch?: number;
}

const STRETCH_RANGE = { min: 0.4, max: 2.5 };
/** Faces that differ by less look the same. */
const SAME_WIDTH_WITHIN = 0.03;

/** How much wider the run's letters are than those of the standard face that stands in for its own. */
function stretchOf(item: TextItem): number | undefined {
  const { w, h, str } = item.parentItem ?? item;
  const stretch = w / (h * inStandardFace(item, str));
  // Two cells of a table may come as one run, and then the gap between them makes it wide.
  const isUncertain = stretch > 1 && /\S\s+\S/.test(str);
  if (isUncertain || !Number.isFinite(stretch) || Math.abs(stretch - 1) < SAME_WIDTH_WITHIN) return undefined;
  return roundTo(clamp(stretch, STRETCH_RANGE.min, STRETCH_RANGE.max), 3);
}

/** Ties the records of one edit together. */
export const newGroupId = (): string => `g${Date.now()}`;

export const letteringOf = (item: TextItem): Lettering => ({
  fam: famOf(item),
  size: sizeOfRun(item),
  color: samplePdfTextColors(item).fg,
  bold: item.bold ?? false,
  italic: item.italic ?? false,
  stretch: stretchOf(item),
});

/** Where the letters are taken to be on a page that cannot be looked at. */
const LETTERS: Band = { above: 0.78, below: 0.22 };

/** It begins on the run's own baseline, between its ends. */
function isPartOf(run: Run, word: Run): boolean {
  const { x, y } = intoRun(run, { x: word.x, y: word.base });
  return x >= -0.1 * run.h && x < run.w && Math.abs(y) < 0.1 * run.h;
}

/** Covers the letters of a run from `left` to its end, and nothing else: on a drawing, lines and other texts are close. */
export function coversOf(run: Run, str: string, colour: string, g: string, left = run.x): AnnOf<'whiteout'>[] {
  const part = { ...run, x: left, w: run.x + run.w - left };
  const { patch, words } = lookClosely(run);
  const others = words.filter((word) => !isPartOf(part, word));
  const count = Math.round((str.replace(/\s/g, '').length * part.w) / run.w);
  const found = patch && letterAreas(patch, part, others, count);
  const { areas, paper } =
    found && found.areas.length > 0 ? found : { areas: [boundsOfRun(part, LETTERS)], paper: colour };
  return areas.map((area) => ({ t: 'whiteout', ...area, color: paper, size: 1, op: 1, g }));
}

export const topForBaseline = (base: number, size: number): number => base - BASE * size;

export const textOnBaseline = (
  { x, base }: Pick<Run, 'x' | 'base'>,
  text: string,
  lettering: Lettering,
  g: string,
): TextAnn => ({ t: 'text', x, y: topForBaseline(base, lettering.size), text, ...lettering, op: 1, g });
