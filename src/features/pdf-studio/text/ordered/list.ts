/** Words and markups picked one by one. The list keeps the order of picking and is never sorted. */
import type { Point } from '#core/geometry';
import { counted } from '#core/text';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { recordAt } from '../../annotations/page-records';
import { refresh } from '../../annotations/store';
import { perDocument } from '../../document/state';
import { st } from '../../document/status';
import { lookClosely } from '../letters/close-up';
import { itemAt, itemsSelected, wordAt } from '../page/readable';
import { isUpright } from '../page/runs';
import { joinBoxes, rectOfLine } from '../selection/lines';
import { clearTextSelection, copyToClipboard, selBoxes, selInfo } from '../selection/selection';
import { type EntrySource, normalizeOrderedEntry, type OrderedSelectionEntry, WORD_BASELINE } from './entries';

/** The joiner that sets each text on a numbered line. */
export const NUMBERED = 'numbered';
/**
 * Limits the message only; the clipboard gets the whole text.
 */
const PREVIEW_LENGTH = 64;
/**
 * The least box of a phrase picked from selected text, so that a very thin selection still makes
 * an entry of some size.
 */
const MIN_PHRASE = { w: 8, h: 10 };

/**
 * A change of the list puts a new array in place of `multiSel`, and the editing dialog compares
 * arrays to learn whether the list changed while it was open. The entries themselves are shared
 * between old and new arrays and are changed in place.
 */
interface OrderedState {
  multiSel: readonly OrderedSelectionEntry[];
  multiSelJoiner: string;
}

export const orderedState = perDocument<OrderedState>(() => ({ multiSel: [], multiSelJoiner: ' ' }));

export const orderedEntries = (): readonly OrderedSelectionEntry[] => orderedState().multiSel;

/**
 * All changes of the list go through here, so that `order` is the index plus 1, without gaps,
 * before anything is drawn again.
 */
function setEntries(entries: readonly OrderedSelectionEntry[]): void {
  for (const [i, entry] of entries.entries()) entry.order = i + 1;
  orderedState().multiSel = entries;
  refresh();
}

/** Until then only the screen tells the words' letters from all else. Input waits meanwhile. */
export async function wordsSeenClosely(): Promise<void> {
  // Markups need no look, as their boxes come from their own records.
  const looks = orderedEntries().flatMap((entry) => (entry.kind === 'word' ? lookClosely(entry.run) : []));
  // When each look has its sight already, the busy state is skipped altogether; otherwise all of
  // them are awaited, not just the missing ones.
  if (looks.some(({ sight }) => !sight)) await whileBusy(() => Promise.all(looks.map(({ ready }) => ready)));
}

export const clearOrderedSelection = (): void => setEntries([]);

/**
 * A number is taken as an index from 0, not as the `order` on the chip, and a string as an id.
 * With no match the list stays as it is, and nothing is refreshed.
 */
export function removeOrderedSelectionItem(indexOrId: number | string): boolean {
  const kept = orderedEntries().filter(({ id }, i) => id !== indexOrId && i !== indexOrId);
  if (kept.length === orderedEntries().length) return false;
  setEntries(kept);
  return true;
}

export function moveOrderedSelectionItem(from: number, to: number): boolean {
  const entries = orderedEntries();
  // `in` asks whether the index exists, so -1 or an index past the end is turned down, as it may
  // be once the list has become shorter.
  if (from === to || !(from in entries && to in entries)) return false;
  // `to` is the place in the finished list: moving 0 to 2 in A, B, C first leaves B, C and then
  // gives B, C, A. `toSpliced` copies, so `entries[from]` still reads the moved entry.
  setEntries(entries.toSpliced(from, 1).toSpliced(to, 0, entries[from]));
  return true;
}

/** Answers the entry as it is listed now; nothing when the pick took it off the list. */
export function addOrderedSelectionItem(source: EntrySource, toggleIfPresent = true): OrderedSelectionEntry | null {
  const entry = normalizeOrderedEntry(source);
  if (!entry) return null;
  // Each pick makes a new entry object, so the same thing is recognised by its id. The listed
  // object is the one to keep, as it may carry the text of an earlier edit.
  const listed = orderedEntries().find(({ id }) => id === entry.id);
  if (listed && !toggleIfPresent) return listed;
  if (listed) {
    removeOrderedSelectionItem(listed.id);
    st(`Removed item from Ordered Selection (${counted(orderedEntries().length, 'item')} remaining in exact order).`);
    return null;
  }
  // The new entry has order 0 until it is numbered here; the message below reads the number
  // afterwards.
  setEntries([...orderedEntries(), entry]);
  const chain = orderedEntries().map(({ order, str }) => `#${order} ${str}`);
  st(`Selected #${entry.order}: "${entry.str}" — Order locked (${chain.join(' → ')})`);
  return entry;
}

/** Toggles the markup at a point, or else the word. */
export function pickInOrder(at: Point): void {
  // Where no single word is found, the whole text item at the point is taken.
  const text = wordAt(at.x, at.y) ?? itemAt(at.x, at.y);
  // A markup wins over the page text under it, and text that an edit has placed is picked as its
  // markup.
  const ann = recordAt(at) ?? text?.placed;
  const source = ann ? ({ kind: 'ann', ann } as const) : text;
  if (source) addOrderedSelectionItem(source);
  else st('Ordered Multi-Select: Click directly on any word or markup to select #1, #2, #3, #4 in exact order.');
}

/** Adds the selected page text as one entry. What an edit has placed is a markup, and one of its own, and so is turned text. */
export function addSelectedTextInOrder(): void {
  const selected = selInfo();
  const boxes = selBoxes();
  if (!selected || boxes.length === 0) {
    st('Select a word or phrase first.');
    return;
  }
  const items = itemsSelected(selected.r);
  // One such item is enough to have the whole selection added item by item. `false` keeps those
  // already listed, which a toggle would take off.
  if (items.some((item) => item.placed || !isUpright(item))) {
    for (const item of items) {
      addOrderedSelectionItem(item.placed ? { kind: 'ann', ann: item.placed } : item, false);
    }
    clearTextSelection();
    return;
  }
  const { x, y, w, h } = rectOfLine(boxes.reduce(joinBoxes));
  // A selection 3 wide and 6 high gets a box of 8 by 10, while its baseline is still reckoned from
  // the real height, at y + 5.1.
  const size = { w: Math.max(MIN_PHRASE.w, w), h: Math.max(MIN_PHRASE.h, h) };
  addOrderedSelectionItem({ str: selected.txt, x, y, base: y + WORD_BASELINE * h, ...size }, false);
  clearTextSelection();
}

/**
 * Null or no joiner means the chosen one, but an empty string counts as a joiner and sets the
 * texts without a gap. Numbered texts "a" and "b" give "1. a" and "2. b" on two lines.
 */
export function getOrderedSelectionText(joiner?: string | null): string {
  const between = joiner ?? orderedState().multiSelJoiner;
  const texts = orderedEntries().map(({ str }) => str);
  return between === NUMBERED ? texts.map((text, i) => `${i + 1}. ${text}`).join('\n') : texts.join(between);
}

export async function copyOrderedSelection(joiner?: string | null): Promise<string> {
  const text = getOrderedSelectionText(joiner);
  // Counted before the wait below, so that the message tells what was copied even if the list
  // changes meanwhile.
  const count = orderedEntries().length;
  if (!text) {
    st('Select words in order (1, 2, 3, 4...) first.');
    return '';
  }
  await copyToClipboard(text);
  const preview = text.length > PREVIEW_LENGTH ? `${text.slice(0, PREVIEW_LENGTH)}...` : text;
  const message = `Copied ${count} items in exact 1→${count} order: "${preview}"`;
  st(message);
  showToast(message);
  return text;
}
