/** The text that the user has selected on the page. */
import { clamp } from '#core/geometry';
import { native } from '#platform/native';
import { dialog } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { here } from '../../annotations/page-records';
import { addMarkup } from '../../comments/actions';
import type { MarkupSubtype } from '../../comments/kinds';
import type { TextBox } from '../../comments/marked-text';
import { currentDocument } from '../../document/state';
import { st } from '../../document/status';
import { pagePointOf, textLayer } from '../../view/page-layers';
import { asDrawn, lookClosely } from './close-up';
import { joinBoxes, mergeIntoLines, rectOfLine, type SelectionBox } from './lines';
import { pageText } from './page-text';
import { isUpright, runsIn, type TextItem } from './runs';

export const SELECT_TEXT_FIRST = 'Select some text first.';

export const MARK_COLOURS: Readonly<Record<MarkupSubtype, string>> = {
  Highlight: '#ffe600',
  Underline: '#e11d48',
  StrikeOut: '#e11d48',
};

/** A rectangle this large, as a share of the page, is the layer's own and no line of text. */
const WHOLE_LAYER = { width: 0.98, height: 0.5 };
/** How far letters reach below their baseline, as a share of their size. */
const DESCENT = 0.2;
const VERTICAL_WITHIN_DEGREES = 5;
/** On a heavy sheet each look takes a moment, and a mark over many lines would wait too long. */
const MOST_LOOKS = 8;

export function selInfo(): { r: Range; txt: string } | null {
  const selection = getSelection();
  if (!selection || selection.isCollapsed || selection.rangeCount === 0) return null;
  const r = selection.getRangeAt(0);
  const txt = selection.toString();
  return textLayer().contains(r.commonAncestorContainer) && txt.trim() ? { r, txt } : null;
}

export const clearTextSelection = (): void => getSelection()?.removeAllRanges();

function onPage({ left, top, right, bottom }: DOMRect): SelectionBox {
  const from = pagePointOf({ clientX: left, clientY: top });
  const to = pagePointOf({ clientX: right, clientY: bottom });
  return { x0: from.x, y0: from.y, x1: to.x, y1: to.y };
}

export function selBoxes(): SelectionBox[] {
  const { vp } = currentDocument();
  const range = selInfo()?.r;
  if (!vp || !range) return [];
  const isText = ({ x0, y0, x1, y1 }: SelectionBox): boolean =>
    x1 - x0 < WHOLE_LAYER.width * vp.width || y1 - y0 < WHOLE_LAYER.height * vp.height;
  const visible = [...range.getClientRects()].filter(({ width, height }) => width > 1 && height > 1);
  return mergeIntoLines(visible.map(onPage).filter(isText));
}

interface Line {
  readonly box: TextBox;
  /** The first and the last text on it. */
  readonly ends: readonly TextItem[];
}

function readingOf({ angle = 0, mirrored }: TextItem): TextBox['reads'] {
  const isVertical = Math.abs(Math.abs(angle) - 90) < VERTICAL_WITHIN_DEGREES && !mirrored;
  return isVertical ? (angle < 0 ? 'up' : 'down') : undefined;
}

/** The browser rounds a line's ends to whole pixels, and an underline would run through the feet of small letters. */
function lineOf(box: SelectionBox): Line {
  const runs = runsIn(pageText().titems.filter(isUpright), [rectOfLine(box)]);
  if (runs.length === 0) {
    const turned = runsIn(pageText().titems, [rectOfLine(box)]).at(0);
    return { box: { ...box, reads: turned && readingOf(turned) }, ends: [] };
  }
  const y1 = Math.max(...runs.map(({ base, h }) => base + DESCENT * h));
  return { box: { ...box, y1 }, ends: [runs[0], runs[runs.length - 1]] };
}

async function lookAtEnds(lines: readonly Line[]): Promise<void> {
  const runs = [...new Set(lines.flatMap(({ ends }) => ends))].filter(({ placed, written }) => !placed && !written);
  if (runs.length <= MOST_LOOKS) await Promise.all(runs.map((run) => lookClosely(run).ready));
}

function onLetters(x: number, run: TextItem): number {
  const letters = asDrawn(run);
  return letters === run ? x : letters.x + clamp((x - run.x) / run.w, 0, 1) * letters.w;
}

const overLetters = ({ box, ends: [first, last] }: Line): TextBox =>
  first ? { ...box, x0: onLetters(box.x0, first), x1: onLetters(box.x1, last) } : box;

export async function copyToClipboard(text: string): Promise<void> {
  try {
    await native.copyText(text);
  } catch {
    document.execCommand('copy');
  }
}

export async function copySel(): Promise<void> {
  const text = selInfo()?.txt.trim();
  if (!text) return;
  await copyToClipboard(text);
  st(`Copied ${text.length} characters`);
}

/** Writes a comment over the selected text into the PDF. */
export async function markFromSelection(sub: MarkupSubtype, color = MARK_COLOURS[sub]): Promise<void> {
  const lines = selBoxes().map(lineOf);
  if (lines.length === 0) return st(SELECT_TEXT_FIRST);
  const { document, page } = here();
  const looked = lookAtEnds(lines);
  const answer = await dialog('Comment (optional)', [{ id: 'text', type: 'textarea', rows: 3 }], 'Add');
  if (!answer || document !== currentDocument()) return;
  clearTextSelection();
  await whileBusy(() => looked);
  const boxes = lines.map(overLetters);
  await addMarkup(page, sub, rectOfLine(boxes.reduce(joinBoxes)), answer.text, color, boxes);
}
