/** The page's own text is never rewritten: it is covered in the colour of its paper, and the new text set on top. */

import { boxCorners, boxOfPoints, boxToRect, clamp } from '#core/geometry';
import { roundTo } from '#core/numbers';
import {
  famOf,
  hasUnnamedLetters,
  intoRun,
  type Lettered,
  pointOnRun,
  type Run,
  type TextPart,
} from '#engines/pdf/text-runs';
import { cssFam } from '#platform/fonts/catalog';
import { inkOf } from '#platform/fonts/metrics';
import { inStandardFace } from '#platform/fonts/standard-face';
import { measureTextBox } from '../../annotations/geometry';
import { here } from '../../annotations/page-records';
import { type Ann, type AnnOf, BASE, type TextAnn } from '../../annotations/types';
import { reportFailure, st } from '../../document/status';
import { styleOfText } from '../../tools/styling';
import { asDrawn, sightOf } from '../letters/close-up';
import { samplePdfTextColors } from '../letters/colours';
import { letterAreas } from '../letters/covers';
import { roomAround } from '../letters/room';
import { asWritten } from '../page/page-text';
import { type Band, boundsOfRun, sizeOfRun, type TextItem } from '../page/runs';

export const NEEDS_TEXT = 'Editing text needs an upright page that has real text (not a scan).';

const MIRRORED_TEXT = 'Mirrored text cannot be edited: cover it with Whiteout and type it anew.';

const UNNAMED_LETTERS =
  'The font does not tell all letters of this text, so it cannot be edited: cover it with Whiteout and type it anew.';

const UNTOLD_LETTERS =
  'The letters here cannot be told for certain, so they cannot be edited: cover them with Whiteout, and write over them with Type Text (T).';

/** Why the letters of some texts cannot be covered, if that is so. It is known only after a close look. */
export const refusalToCover = (runs: readonly Run[]): string | undefined =>
  runs.some((run) => sightOf(run).isUnclear) ? UNTOLD_LETTERS : undefined;

/** Why one of the page's texts cannot be set anew, if that is so. */
export function refusalToEdit(items: readonly (Lettered & Pick<TextItem, 'placed'>)[]): string | undefined {
  if (items.some(({ mirrored }) => mirrored)) return MIRRORED_TEXT;
  const own = items.filter(({ placed }) => !placed);
  if (own.some(({ str }) => hasUnnamedLetters(str))) return UNNAMED_LETTERS;
  return refusalToCover(own);
}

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
/** Faces that differ by less look the same, unless a long text ends elsewhere. */
const SAME_WIDTH_WITHIN = 0.03;
/** In letter sizes. Right behind a text there may be a decimal point that is set in another font. */
const SAME_END_WITHIN = 0.1;
/** In letter sizes. Words of one text are closer. */
const CELL_GAP = 0.55;

/**
 * How much wider the run's letters are than those of the standard face that stands in for its own. `words` leave out the
 * gaps between them.
 */
function stretchOf(item: TextItem, gap = Infinity, words?: readonly TextPart[]): number | undefined {
  const { h, str, spacing = 0 } = item;
  const parts = words ?? [{ start: 0, end: str.length, w: item.w }];
  const w = parts.reduce((sum, part) => sum + part.w, 0);
  const usual = parts.reduce((sum, { start, end }) => sum + inStandardFace(item, str.slice(start, end)), 0);
  const stretch = w / (h * usual);
  // Two cells of a table may come as one run, and then the gap between them makes it wide.
  const mayBeCells = !words && /\S\s+\S/.test(str) && gap - (2 * spacing) / h > CELL_GAP * stretch;
  const looksSame = Math.abs(stretch - 1) < SAME_WIDTH_WITHIN && Math.abs(stretch - 1) * usual < SAME_END_WITHIN;
  if ((mayBeCells && stretch > 1) || !Number.isFinite(stretch) || looksSame) return undefined;
  return roundTo(clamp(stretch, STRETCH_RANGE.min, STRETCH_RANGE.max), 3);
}

let groupCount = 0;

/** Ties together what replaces one run: deleting a value must not bring back others that were edited with it. */
export const newGroupId = (): string => `g${Date.now()}_${groupCount++}`;

/** The font of a hidden text is not that of the letters drawn under it, which have none. */
const DRAWN_FAMILY = 'sans-serif';

/** What new text in place of a run looks like. `run` is what was looked at closely, if it is not the item itself. */
export function letteringOf(item: TextItem, run: Lettered = item): Lettering {
  if (item.placed) return { ...styleOfText(item.placed), stretch: item.placed.stretch };
  const { ink, drawn, gap } = sightOf(run);
  const whole = item.parentItem ?? item;
  const widened = drawn
    ? stretchOf({ ...item, str: run.str, ...drawn, fam: DRAWN_FAMILY }, gap)
    : stretchOf(whole, sightOf(whole).gap, item.parentItem && whole.parts);
  // A plotter sets its letters far apart, and a "1" is a single stroke: their widths tell nothing of the face.
  const stretch = whole.written ? undefined : widened;
  return {
    fam: famOf(drawn ? { fam: DRAWN_FAMILY } : item),
    size: sizeOfRun(drawn ?? item),
    color: ink ?? samplePdfTextColors(item).fg,
    bold: item.bold ?? false,
    italic: item.italic ?? false,
    stretch,
  };
}

/** The corner and the direction of a text that stands on the baseline of a run, in letters of any size. */
export function placeOnBaseline(run: Run, size: number): Pick<TextAnn, 'x' | 'y' | 'angle'> {
  const { angle } = run;
  return { ...pointOnRun(run, 0, -BASE * size), ...(angle && { angle }) };
}

/** So that its letters stand where the old ones do. These may stand higher or lower than what was recognised in them. */
export function letteringInPlace(item: TextItem): Lettering & Pick<TextAnn, 'x' | 'y' | 'angle'> {
  const lettering = letteringOf(item);
  return { ...lettering, ...placeOnBaseline(asDrawn(item), lettering.size) };
}

/** Takes over what a closer look has shown, except for what the user has changed. */
export function corrected<T extends object>(current: T, before: object, after: Lettering): T {
  const isUntouched = ([key]: [string, unknown]): boolean => Reflect.get(current, key) === Reflect.get(before, key);
  return { ...current, ...Object.fromEntries(Object.entries(after).filter(isUntouched)) };
}

/** Where the letters are taken to be on a page that cannot be looked at. */
const LETTERS: Band = { above: 0.78, below: 0.22 };

/**
 * Covers the letters of a run, and nothing else: on a drawing, lines and other texts are close. Letters that may be a
 * neighbour's stay.
 */
export function coversOf(run: Lettered, colour: string, g: string): AnnOf<'whiteout'>[] {
  const { patch, letters = [], isUnclear, lines = [] } = sightOf(run);
  if (isUnclear) return [];
  const found = letters.flatMap(({ marks, paper }) =>
    patch ? letterAreas(patch, marks, run.h).map((area) => ({ ...area, color: paper })) : [],
  );
  const unseen = { ...boundsOfRun(run, LETTERS), color: letters.at(0)?.paper ?? colour };
  const { x, base, w, h, angle, mirrored } = asWritten(run);
  const over = { x, base, w, h, angle, mirrored };
  const covers = (found.length > 0 ? found : [unseen]).map((area) => ({ ...area, over }));
  // Other programs move a line to whole pixels, and so under a cover beside it. A wire, or the bar of a negated signal, is
  // drawn again.
  const redrawn = lines.map(({ box, colour: ink }) => ({ ...boxToRect(box), color: ink, over: undefined }));
  return [...covers, ...redrawn].map((area) => ({ t: 'whiteout', ...area, size: 1, op: 1, g }));
}

/** Whether a new text in place of the run ends before the next one begins, as any does that is no longer. */
export const fits = (text: string, run: Lettered, lettering: Lettering): boolean =>
  measureTextBox(textOnRun(run, text, lettering)).width <= Math.max(run.w, roomAround(run, here()).to);

/**
 * How far a new text stands above the old baseline. The underscore is the only sign that lies wholly below its own, and in
 * some faces lower than in others, so it could disappear in the line that the text stands on.
 */
function liftOffLine({ text, fam, size }: TextAnn, run: Run): number {
  if (!text.includes('_')) return 0;
  const foot = inkOf(cssFam(fam), '_').bottom * (size ?? run.h);
  const lines = (sightOf(run).lines ?? []).map(({ box }) =>
    boxOfPoints(boxCorners(box).map((corner) => intoRun(asDrawn(run), corner))),
  );
  return Math.max(0, ...lines.filter(({ maxY }) => maxY > 0).map(({ minY }) => foot - minY));
}

/**
 * A text that is longer than the old one must not run over what is next. It takes the room before it, if that is meant for
 * it, and then its letters become narrower.
 */
export function fitted(typed: TextAnn, run: Lettered, place = here()): TextAnn {
  const text = { ...typed, room: undefined };
  const { from, to } = roomAround(run, place);
  const { x: start, y: below } = intoRun(asDrawn(run), text);
  const along = clamp(to - measureTextBox(text).width, Math.min(from, start), start);
  const room = Number.isFinite(to) ? to - along : undefined;
  const lift = liftOffLine(text, run);
  const isMoved = along < start || lift > 0;
  return { ...text, ...(isMoved && pointOnRun(asDrawn(run), along, below - lift)), room };
}

const TOO_LONG =
  'The new text is too long for its place and runs over what stands beside it. Check it, or press Ctrl+Z to undo.';
/** In points. */
const SEEN_FROM = 0.1;

/**
 * Says that new texts are in place, or that their letters would have to be too narrow to be read. Whoever goes on from value
 * to value has the prompt of the next one in the status line.
 */
export function reportEdit(records: readonly Ann[], done: string): void {
  const isTooLong = records.some(
    (ann) => ann.t === 'text' && measureTextBox(ann).width > (ann.room ?? Infinity) + SEEN_FROM,
  );
  if (isTooLong) reportFailure(TOO_LONG);
  else st(done);
}

/** What stands in place of a run, once it is fitted. */
export const textOnRun = (run: Run, text: string, lettering: Lettering, g?: string): TextAnn => ({
  t: 'text',
  ...placeOnBaseline(asDrawn(run), lettering.size),
  text,
  ...lettering,
  op: 1,
  g,
});
