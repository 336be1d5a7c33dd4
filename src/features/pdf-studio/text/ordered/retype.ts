/** Replacing the texts of the ordered selection, line 1 for entry 1 and so on. */
import { dialog } from '#ui/dialog/dialog';
import { currentVersionOf, type Place } from '../../annotations/page-records';
import { append, refresh, replaceAnn } from '../../annotations/store';
import { pushAnnState } from '../../document/history';
import { currentDocument } from '../../document/state';
import { st } from '../../document/status';
import {
  changesIn,
  faceFields,
  fontFields,
  type LetteringChanges,
  lineOf,
  textOfLine,
  withChanges,
} from '../editing/lettering-fields';
import {
  coversOf,
  fitted,
  letteringOf,
  newGroupId,
  placeOnBaseline,
  refusalToEdit,
  reportEdit,
  textOnRun,
} from '../editing/replacement';
import { asDrawn } from '../letters/close-up';
import { WHITE } from '../page/ink';
import type { OrderedSelectionEntry, RecordEntry, WordEntry } from './entries';
import { orderedEntries, wordsSeenClosely } from './list';

/**
 * The text area has one row more than there are entries, up to this: 3 entries give 4 rows, 7 or
 * more give 8.
 */
const MAX_ROWS = 8;

const placeOf = ({ page }: OrderedSelectionEntry): Place => ({ document: currentDocument(), page });

/** Answers whether the markup is still there. Its text changes only with the line: a label may stand in for it. */
function retypeRecord(entry: RecordEntry, text: string, { fam, sz, col }: LetteringChanges): boolean {
  // The entry holds the markup as it was when picked; it may have been edited or deleted since.
  const ann = currentVersionOf(entry.ann, placeOf(entry));
  if (!ann) return false;
  // For a markup without text of its own, `entry.str` is a label such as its type in capitals.
  // Writing an unchanged label back would turn it into content.
  const retyped = 'text' in ann && text !== entry.str;
  // Family and size apply to text markups alone; for others this is `false`, which spreads to
  // nothing.
  const font = ann.t === 'text' && { ...(fam && { fam }), ...(sz && { size: Number(sz) }) };
  replaceAnn(ann, { ...ann, ...(retyped && { text }), ...(col && { color: col }), ...font }, placeOf(entry));
  if (retyped) entry.str = text;
  if (col) entry.pdfColor = col;
  return true;
}

/**
 * The first edit covers the page's word and sets a new text over it. Later edits find that text
 * through `_replacedAnn` and change it in place, so the covers are not laid twice.
 */
function retypeWord(entry: WordEntry, text: string, changes: LetteringChanges): void {
  const place = placeOf(entry);
  const lettering = withChanges(letteringOf(entry, entry.run), changes);
  const earlier = entry._replacedAnn && currentVersionOf(entry._replacedAnn, place);
  if (earlier?.t === 'text') {
    // The place is reckoned again from the word's baseline, because the size may have changed.
    const onBaseline = placeOnBaseline(asDrawn(entry.run), lettering.size);
    replaceAnn(earlier, fitted({ ...earlier, ...lettering, text, ...onBaseline }, entry.run, place), place);
  } else {
    const g = newGroupId();
    // The covers are appended before the text and share its group id.
    for (const cover of coversOf(entry.run, entry.pdfBgColor ?? WHITE, g)) append(cover, place);
    // An empty text leaves the word covered with nothing in its place, and the entry keeps its old
    // `str`.
    if (!text) return;
    entry._replacedAnn = fitted(textOnRun(entry.run, text, lettering, g), entry.run, place);
    append(entry._replacedAnn, place);
  }
  entry.str = text;
  entry.pdfColor = lettering.color;
}

/**
 * Only words have page text to cover, so only they can be refused. One refusal stops the whole
 * edit, and its reason goes to the status line.
 */
function isRefused(entries: readonly OrderedSelectionEntry[]): boolean {
  const words = entries.filter((entry) => entry.kind === 'word');
  const refusal = refusalToEdit(words.map(({ run }) => run));
  if (refusal) st(refusal);
  return refusal !== undefined;
}

/** An entry without a new text is typed again as it reads. Answers how many entries were served. */
export function applyOrderedWordsReplacements(
  newStrings?: readonly string[] | null,
  changes: LetteringChanges = {},
): number {
  const entries = orderedEntries();
  // Asked here as well as before the dialog, since this can be called without it, and before the
  // undo state is saved, so that a refusal changes nothing.
  if (entries.length === 0 || isRefused(entries)) return 0;
  pushAnnState(`Edit ${entries.length} selected items in order`);
  let served = entries.length;
  for (const [i, entry] of entries.entries()) {
    // A missing line differs from an empty one: with two strings for three entries the third keeps
    // its text, while '' is taken as the new text.
    const text = newStrings?.[i] ?? entry.str;
    if (entry.kind === 'word') retypeWord(entry, text, changes);
    else if (!retypeRecord(entry, text, changes)) served--;
  }
  refresh();
  return served;
}

function askForLines(entries: readonly OrderedSelectionEntry[]) {
  const count = entries.length;
  // The fields can show one lettering only, so they start from that of the first entry. What the
  // user leaves alone should not spread to the others, hence `changesIn` on the answer.
  const lettering = letteringOf(entries[0]);
  const preview = entries.map((entry) => `#${entry.order}: ${lineOf(entry)}`).join('  →  ');
  return dialog(
    `Edit ${count} Selected Items in Exact Order (1 → ${count})`,
    [
      { type: 'note', text: `Strict Selection Order Locked (${count} items): ${preview}` },
      {
        id: 'v',
        type: 'textarea',
        label: `Edit Selected Words in Exact 1 → ${count} Order (Line 1 = #1, Line 2 = #2, etc.):`,
        rows: Math.min(MAX_ROWS, count + 1),
        value: entries.map(lineOf).join('\n'),
      },
      ...fontFields(lettering, 'Text Colour (Preserves PDF Colour unless changed)'),
      ...faceFields(lettering),
    ],
    'Apply in Order',
  );
}

/**
 * Checks for a refusal, asks for the lines, waits for the close looks and then applies the answer
 * to the list it was asked for.
 */
export async function editOrderedSelectionInOrder(): Promise<void> {
  const entries = orderedEntries();
  if (entries.length === 0) return st('Click words 1, 2, 3, 4 in order first.');
  if (isRefused(entries)) return;
  const answer = await askForLines(entries);
  if (answer) await wordsSeenClosely();
  // Dialog and wait both leave time for the list to be replaced or another document to come up.
  // The lines would then go to the wrong entries, so the answer is dropped.
  if (!answer || entries !== orderedEntries()) return;
  // Line and entry are matched by index alone, so each entry has to fill exactly one line of the
  // text area.
  const texts = answer.v.split('\n').map(textOfLine);
  const updated = applyOrderedWordsReplacements(texts, changesIn(answer));
  // Gathers the texts now standing in for words, in their current version, as a repeated edit
  // replaces the record that `_replacedAnn` points to.
  const placed = entries.flatMap((entry) => {
    const text = entry.kind === 'word' && entry._replacedAnn;
    return (text && currentVersionOf(text, placeOf(entry))) || [];
  });
  if (updated > 0) reportEdit(placed, `Updated ${updated} items in exact 1→${entries.length} order.`);
}
