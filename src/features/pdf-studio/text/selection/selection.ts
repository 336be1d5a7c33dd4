/** The text that the user has selected on the page. */
import { native } from '#platform/native';
import { dialog } from '#ui/dialog/dialog';
import { here } from '../../annotations/page-records';
import { addMarkup } from '../../comments/actions';
import type { MarkupSubtype } from '../../comments/kinds';
import type { TextBox } from '../../comments/marked-text';
import { currentDocument } from '../../document/state';
import { st } from '../../document/status';
import { pagePointOf, textLayer } from '../../view/page-layers';
import { pageText } from '../page/page-text';
import { isUpright, runsIn, type TextItem } from '../page/runs';
import { joinBoxes, mergeIntoLines, rectOfLine, type SelectionBox } from './lines';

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

/**
 * Gives null when nothing is selected, when the selection reaches outside the text layer, as in an
 * input field, and when it holds only blanks. The text is not trimmed.
 */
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
  // A box is dropped only if it is both that wide and that high. On a page of 600 by 800, one of
  // 590 by 500 goes, while a line of 590 by 12 stays.
  const isText = ({ x0, y0, x1, y1 }: SelectionBox): boolean =>
    x1 - x0 < WHOLE_LAYER.width * vp.width || y1 - y0 < WHOLE_LAYER.height * vp.height;
  // Slivers are sorted out in window pixels, before the boxes are turned into places on the page.
  const visible = [...range.getClientRects()].filter(({ width, height }) => width > 1 && height > 1);
  return mergeIntoLines(visible.map(onPage).filter(isText));
}

function readingOf({ angle = 0, mirrored }: TextItem): TextBox['reads'] {
  // An angle of -88 reads up and one of 93 reads down, as both are within 5 degrees of vertical.
  // Level, slanted and mirrored text gets no direction.
  const isVertical = Math.abs(Math.abs(angle) - 90) < VERTICAL_WITHIN_DEGREES && !mirrored;
  return isVertical ? (angle < 0 ? 'up' : 'down') : undefined;
}

/** An underline would run through the feet of small letters. */
function markedBox(box: SelectionBox): TextBox {
  const runs = runsIn(pageText().titems, [rectOfLine(box)]);
  const upright = runs.filter(isUpright);
  // Without upright text there is no baseline to go by, so the box stays as it is, and the first
  // run found in it tells the direction.
  if (upright.length === 0) return { ...box, reads: runs.length > 0 ? readingOf(runs[0]) : undefined };
  // The lowest foot counts: runs of size 10 on 100 and size 20 on 101 reach down to 102 and 105,
  // so the box ends at 105.
  return { ...box, y1: Math.max(...upright.map(({ base, h }) => base + DESCENT * h)) };
}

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
  // Read before the dialog opens, since the selection may be lost while the user types there.
  const boxes = selBoxes().map(markedBox);
  if (boxes.length === 0) return st(SELECT_TEXT_FIRST);
  // The page is kept from before the dialog too, so the comment lands where the text was selected
  // even if another page is shown by then.
  const { document, page } = here();
  const answer = await dialog('Comment (optional)', [{ id: 'text', type: 'textarea', rows: 3 }], 'Add');
  // Nothing is written if the dialog was dismissed, or if another document has become the current
  // one meanwhile.
  if (!answer || document !== currentDocument()) return;
  clearTextSelection();
  // The comment gets one rectangle around all the lines, and the box of each line besides. Joining
  // needs at least one box, which the check above ensures.
  await addMarkup(page, sub, rectOfLine(boxes.reduce(joinBoxes)), answer.text, color, boxes);
}
