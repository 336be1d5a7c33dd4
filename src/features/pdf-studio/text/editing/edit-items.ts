/** Retyping selected page text through a dialog. */

import { cutOut } from '#engines/pdf/text-runs';
import { inStandardFace } from '#platform/fonts/standard-face';
import { dialog } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { here } from '../../annotations/page-records';
import { addAnn, refresh, replaceAnn } from '../../annotations/store';
import type { TextAnn } from '../../annotations/types';
import { pushAnnState } from '../../document/history';
import { st } from '../../document/status';
import { lookClosely } from '../letters/close-up';
import { samplePdfTextColors } from '../letters/colours';
import { pageText, spanOf } from '../page/page-text';
import { itemsSelected } from '../page/readable';
import type { TextItem } from '../page/runs';
import { offsetIn } from '../page/spans';
import { clearTextSelection, SELECT_TEXT_FIRST, selInfo } from '../selection/selection';
import { changesIn, faceFields, fontFields, lineOf, textOfLine, withChanges } from './lettering-fields';
import {
  coversOf,
  fits,
  fitted,
  IN_PLACE_STEP,
  letteringOf,
  NEEDS_TEXT,
  newGroupId,
  placeOnBaseline,
  refusalToEdit,
  reportEdit,
  textOnRun,
} from './replacement';

const MAX_ROWS = 6;

/** What stands before and behind stays the page's own text. */
const cutFrom = (item: TextItem, start: number, end = item.str.length): TextItem =>
  cutOut(item, start, end, inStandardFace);

/**
 * One line for each run; the last run takes all the lines that are left. Where lines were taken out, their runs become
 * empty; nothing is answered when the others have changed too, as a value could then land in its neighbour's place.
 */
function linesFor(items: readonly TextItem[], text: string): string[] | undefined {
  const lines = text.split('\n');
  const last = items.length - 1;
  if (lines.length > last) return [...lines.slice(0, last), lines.slice(last).join(' ')];
  const texts = items.map(() => '');
  let next = 0;
  for (const line of lines.filter(Boolean)) {
    const at = items.findIndex((item, i) => i >= next && lineOf(item) === line);
    if (at < 0) return undefined;
    texts[at] = line;
    next = at + 1;
  }
  return texts;
}

function askForText(items: readonly TextItem[], part: string | undefined, text?: string) {
  const lettering = letteringOf(items[0]);
  const wholeLabel = items.length > 1 ? 'Edit the text (one line for each piece of text):' : 'Edit the text:';
  return dialog(
    part ? 'Replace Selected PDF Text' : 'Edit PDF Text In-Place',
    [
      {
        id: 'v',
        type: 'textarea',
        label: part ? 'Replace the selected text with:' : wholeLabel,
        rows: Math.min(MAX_ROWS, items.length + 1),
        selected: items.length === 1,
        value: text ?? part ?? items.map(lineOf).join('\n'),
      },
      ...fontFields(lettering, 'Text colour (Preserves PDF colour unless changed)'),
      { id: 'flat', type: 'checkbox', label: 'Flatten page to raster image (removes underlying text layer)' },
      ...faceFields(lettering),
    ],
    'Apply',
  );
}

async function askForLines(items: readonly TextItem[], part: string | undefined) {
  let answer = await askForText(items, part);
  while (answer && !part && !linesFor(items, answer.v)) {
    showToast('Keep a line for each piece of text: an empty one deletes it.');
    answer = await askForText(items, part, answer.v);
  }
  return answer;
}

const lookAt = (items: readonly TextItem[]) =>
  Promise.all(items.filter(({ placed }) => !placed).map((item) => lookClosely(item).ready));

/** `sub` is a part of a single run to replace alone: its first occurrence from character `from` on. */
export async function editItems(chosen: readonly TextItem[], sub?: string | null, from = 0): Promise<void> {
  if (pageText().titems.length === 0) return st(NEEDS_TEXT);
  if (chosen.length === 0) return st('Click directly on a piece of text, or select it first.');
  const [first] = chosen;
  const part = sub && chosen.length === 1 && first.str.includes(sub, from) ? sub : undefined;
  const partStart = part ? first.str.indexOf(part, from) : 0;
  const partEnd = partStart + (part?.length ?? 0);
  const wordStart = first.placed ? 0 : first.str.slice(0, partStart).search(/\S*$/);
  const wordEnd = first.placed ? first.str.length : partEnd + first.str.slice(partEnd).search(/\s|$/);
  let items = part ? [cutFrom(first, wordStart, wordEnd)] : chosen;
  const rest = cutFrom(first, wordStart);
  const place = here();
  // Colours are read off the screen, so before anything else can come onto it.
  const papers = items.map((item) => samplePdfTextColors(item).bg);
  await whileBusy(() => lookAt(items));
  const refusal = refusalToEdit(items);
  if (refusal) return st(refusal);
  // Only a longer text moves what follows, so that is looked at while the user types.
  const restSeen = part ? lookAt([rest]) : undefined;
  const answer = await askForLines(items, part);
  if (!answer) return;
  // What is selected from now on is meant for the next edit.
  clearTextSelection();

  const changes = changesIn(answer);
  let texts = (linesFor(items, answer.v) ?? []).map(textOfLine);
  if (part) {
    await whileBusy(() => restSeen);
    const word = first.str.slice(wordStart, partStart) + answer.v + first.str.slice(partEnd, wordEnd);
    // A longer one moves on what follows, if all of that can be set anew.
    const mayMove = !first.placed && !refusalToEdit([rest]);
    const isTooLong = mayMove && !fits(word, items[0], withChanges(letteringOf(items[0]), changes));
    if (isTooLong) items = [rest];
    texts = [isTooLong ? word + first.str.slice(wordEnd) : word];
  }
  const isForAll = answer.flat || Object.values(changes).some((change) => change !== undefined);
  const edited = items.filter((item, i) => isForAll || texts[i] !== item.str);
  if (edited.length === 0) return;
  pushAnnState(IN_PLACE_STEP, place.document);
  const placed: TextAnn[] = [];
  for (const [i, item] of items.entries()) {
    if (!edited.includes(item)) continue;
    const lettering = withChanges(letteringOf(item), changes);
    if (item.placed) {
      const flat = answer.flat || item.placed.flat;
      const text = { ...item.placed, ...lettering, text: texts[i], ...placeOnBaseline(item, lettering.size), flat };
      replaceAnn(item.placed, text, place);
      placed.push(text);
      continue;
    }
    const g = newGroupId();
    for (const cover of coversOf(item, papers[i], g)) addAnn({ ...cover, flat: answer.flat }, true, place);
    if (!texts[i]) continue;
    const text = fitted(textOnRun(item, texts[i], lettering, g), item, place);
    addAnn(text, true, place);
    placed.push(text);
  }
  refresh();
  reportEdit(placed, 'Text updated. Press Ctrl+Z to undo or Save to keep.');
}

export async function editFromSelection(): Promise<void> {
  const selected = selInfo();
  if (!selected) return st(SELECT_TEXT_FIRST);
  const items = itemsSelected(selected.r);
  const { startContainer, startOffset } = selected.r;
  const span = items.length > 0 ? spanOf(items[0]) : undefined;
  const from = span?.contains(startContainer)
    ? offsetIn(span, startContainer, startOffset) - span.textContent.indexOf(items[0].str)
    : 0;
  await editItems(items, selected.txt.trim(), from);
}
