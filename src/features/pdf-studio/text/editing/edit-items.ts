/** Retyping selected page text through a dialog. */
import { dialog } from '#ui/dialog/dialog';
import { here } from '../../annotations/page-records';
import { addAnn } from '../../annotations/store';
import { pushAnnState } from '../../document/history';
import { st } from '../../document/status';
import { lookClosely } from '../page/close-up';
import { samplePdfTextColors } from '../page/colours';
import { inStandardFace } from '../page/measure';
import { itemsSelected, pageText } from '../page/page-text';
import { isUpright, partOfRun, type TextItem } from '../page/runs';
import { clearTextSelection, SELECT_TEXT_FIRST, selInfo } from '../page/selection';
import { changesIn, faceFields, fontFields, withChanges } from './lettering-fields';
import { coversOf, IN_PLACE_STEP, letteringOf, NEEDS_UPRIGHT_TEXT, newGroupId, textOnBaseline } from './replacement';

const MAX_ROWS = 6;

/** What a run reads from `x` on. */
interface Retyped {
  readonly x: number;
  readonly text: string;
}

/** What stands before the part stays the page's own text; what follows it is typed again. */
function retypePart(item: TextItem, part: string, start: number, text: string): Retyped {
  const { x } = partOfRun(item, start, part.length, 0, inStandardFace);
  return { x, text: text + item.str.slice(start + part.length) };
}

/** One line for each run; the last run takes all the lines that are left. */
function retypeRuns(items: readonly TextItem[], text: string): Retyped[] {
  const lines = text.split('\n');
  return items.map(({ x }, i) => ({ x, text: i < items.length - 1 ? (lines[i] ?? '') : lines.slice(i).join(' ') }));
}

function askForText(items: readonly TextItem[], part: string | undefined) {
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
        value: part ?? items.map(({ str }) => str).join('\n'),
      },
      ...fontFields(lettering, 'Text colour (Preserves PDF colour unless changed)'),
      { id: 'flat', type: 'checkbox', label: 'Flatten page to raster image (removes underlying text layer)' },
      ...faceFields(lettering),
    ],
    'Apply',
  );
}

/** `sub` is a part of a single run to replace alone: its first occurrence from character `from` on. */
export async function editItems(items: readonly TextItem[], sub?: string | null, from = 0): Promise<void> {
  if (pageText().titems.length === 0 || !items.every(isUpright)) return st(NEEDS_UPRIGHT_TEXT);
  if (items.length === 0) return st('Click directly on a piece of text, or select it first.');
  const place = here();
  // Colours are read off the screen, so before anything else can come onto it.
  const letterings = items.map(letteringOf);
  const papers = items.map((item) => samplePdfTextColors(item).bg);
  const closeUps = items.map(lookClosely);
  const [first] = items;
  const part = sub && items.length === 1 && first.str.includes(sub, from) ? sub : undefined;
  const answer = await askForText(items, part);
  if (!answer) return;
  await Promise.all(closeUps.map(({ ready }) => ready));

  const retyped = part
    ? [retypePart(first, part, first.str.indexOf(part, from), answer.v)]
    : retypeRuns(items, answer.v);
  const g = newGroupId();
  pushAnnState(IN_PLACE_STEP, place.document);
  for (const [i, item] of items.entries()) {
    const { x, text } = retyped[i];
    const lettering = withChanges(letterings[i], changesIn(answer));
    for (const cover of coversOf(item, item.str, papers[i], g, x)) addAnn({ ...cover, flat: answer.flat }, true, place);
    if (text) addAnn(textOnBaseline({ x, base: item.base }, text, lettering, g), true, place);
  }
  clearTextSelection();
  st('Text updated. Press Ctrl+Z to undo or Save to keep.');
}

export async function editFromSelection(): Promise<void> {
  const selected = selInfo();
  if (!selected) return st(SELECT_TEXT_FIRST);
  const items = itemsSelected(selected.r);
  const { startContainer, startOffset } = selected.r;
  const startsInRun = startContainer instanceof Text && startContainer.data === items[0]?.str;
  await editItems(items, selected.txt.trim(), startsInRun ? startOffset : 0);
}
