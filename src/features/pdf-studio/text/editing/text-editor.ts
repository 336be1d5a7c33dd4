/** Typing on the page: a new text, a text placed earlier, or a run of the PDF's own text. */
import type { Point } from '#core/geometry';
import { pressOnceReady } from '#ui/held-input';
import { showToast } from '#ui/toast';
import { sameRecord, setEditedRecord } from '../../annotations/identity';
import { currentVersionOf, here, listAt, type Place, recordUnder, screenPixels } from '../../annotations/page-records';
import { addAnn, refresh, removeWhere, replaceAnn, select } from '../../annotations/store';
import type { Ann, TextAnn } from '../../annotations/types';
import { studioChanged } from '../../document/events';
import { pushAnnState } from '../../document/history';
import { commitInlineEditor, editsFinished, finishLater, setInlineEditor } from '../../document/inline-editor';
import { currentDocument, type PendingRecords } from '../../document/state';
import { st } from '../../document/status';
import { whileChanging } from '../../document/unfinished-work';
import type { TextStyle } from '../../tools/state';
import { showTextStyle } from '../../tools/styling';
import { isPageInSight } from '../../view/page-renderer';
import { lookClosely } from '../letters/close-up';
import { isDrawnNear } from '../letters/colours';
import { isTextOnItsWay, pageTextRead } from '../page/page-text';
import { placedText } from '../page/placed-text';
import { editableAt } from '../page/readable';
import { CAPITALS, distanceToRun, ITEM_REACH, type TextItem } from '../page/runs';
import { clearTextSelection } from '../selection/selection';
import { type EditorOptions, type InlineText, isAsFound, recordsOf, startingState, styleOf } from './draft';
import { type EditorBox, showEditorBox } from './editor-box';
import { corrected, IN_PLACE_STEP, letteringInPlace, refusalToEdit, reportEdit } from './replacement';

const NOT_TEXT = 'What is drawn here is not text that can be edited. To write over it, choose Type Text (T).';
const NEW_TEXT_PROMPT =
  'Typing directly on PDF — use Font bar above to change font/size/style, press Ctrl+Enter or click ✓ Done when finished.';
const PAGE_ON_ITS_WAY = 'The page is still being drawn. Click again in a moment.';

/** In letter sizes. Recognised text may end before its last letter. */
const BESIDE = 0.3;
const ON_LETTERS_PX = 2;
/** A dimension line or the border of a cell is often recognised as a dash or a bracket. */
const NAMES_LETTERS = /[\p{L}\p{N}±°%]/u;

interface TextEditor extends EditorBox {
  readonly state: InlineText;
  /** As it was opened. */
  readonly found: InlineText;
  /** The text lands here, whatever is on screen by then. */
  readonly place: Place;
}

let editor: TextEditor | null = null;

export const textEditor = (): TextEditor | null => editor;

function close(): void {
  const closed = editor;
  editor = null;
  closed?.remove();
  setInlineEditor(null);
  setEditedRecord(null);
}

function applyToRecord(ann: TextAnn, edited: Ann | undefined, place: Place): boolean {
  if (!currentVersionOf(ann, place)) return edited !== undefined && placeNewText(edited, place);
  pushAnnState(edited ? 'Edit text annotation' : 'Delete empty text annotation', place.document);
  if (edited) {
    replaceAnn(ann, edited, place);
    select(edited);
    reportEdit([edited], 'Updated text annotation on page.');
  } else {
    removeWhere((other) => sameRecord(other, ann), place);
  }
  return true;
}

/** What was taken from the screen may be the colour of a line beside the letters, or the font of a hidden text. */
function adoptLettering({ state, found }: TextEditor, item: TextItem): void {
  const { stretch, ...lettering } = letteringInPlace(item);
  Object.assign(state, corrected(state, found, lettering));
  Object.assign(found, lettering);
}

function replacePageText(edit: TextEditor, item: TextItem): void {
  const { state, textarea, place } = edit;
  const refusal = refusalToEdit([item]);
  if (refusal) {
    st(refusal);
    showToast(refusal);
    return;
  }
  adoptLettering(edit, item);
  const records = recordsOf(state, textarea.value);
  pushAnnState(IN_PLACE_STEP, place.document);
  for (const record of records) addAnn(record, true, place);
  // The next text is open by then, and the ribbon's font controls are its own.
  if (editor) select(null);
  reportEdit(records, 'PDF text updated in-place. Press Ctrl+Z to undo or Save to keep.');
}

let editsUnderWay = 0;

/** On a heavy sheet an edit may be over before its letters have been looked at closely. The next ones wait for it. */
function replaceOnceSeen(edit: TextEditor, item: TextItem): boolean {
  const { sight, ready } = lookClosely(item);
  if (sight && editsUnderWay === 0) {
    replacePageText(edit, item);
    return true;
  }
  const earlier = editsFinished();
  editsUnderWay++;
  const replace = async (): Promise<void> => {
    await Promise.all([earlier, ready]);
    editsUnderWay--;
    replacePageText(edit, item);
  };
  finishLater(whileChanging(edit.place.document, replace));
  return true;
}

function placeNewText(text: Ann, place: Place): boolean {
  addAnn(text, false, place);
  st('Placed text on PDF page — click another spot to type more, or switch to Select (V) to move/resize.');
  return true;
}

function apply(edit: TextEditor): boolean {
  const { state, found, textarea, place } = edit;
  if (isAsFound(found, state, textarea.value)) return false;
  if (state.mode === 'pdfItem') return replaceOnceSeen(edit, state.pdfItem);
  const [text] = recordsOf(state, textarea.value);
  if (state.mode === 'editAnn') return applyToRecord(state.ann, text, place);
  return text !== undefined && placeNewText(text, place);
}

/** Answers whether anything was placed, changed or deleted. */
export function commitInlineTextEditor(): boolean {
  const committed = editor;
  if (!committed) return false;
  close();
  const changed = apply(committed);
  refresh();
  return changed;
}

export function cancelInlineTextEditor(): void {
  if (!editor) return;
  close();
  refresh();
  st('Cancelled text edit.');
}

function draftOf({ state, found, textarea, place }: TextEditor): PendingRecords | null {
  if (isAsFound(found, state, textarea.value)) return null;
  const records = recordsOf(state, textarea.value);
  if (records.length === 0 && !state.ann) return null;
  const { ann, meas } = place.document;
  const others = listAt(place, 'ann').filter((record) => !sameRecord(record, state.ann));
  return { ann: { ...ann, [place.page]: [...others, ...records] }, meas };
}

/** Letters that cannot be covered are known as such before anything has been typed, as a rule. */
function lookAgain(opened: TextEditor, item: TextItem): void {
  if (editor !== opened) return;
  const refusal = refusalToEdit([item]);
  if (refusal) {
    cancelInlineTextEditor();
    st(refusal);
    showToast(refusal);
    return;
  }
  adoptLettering(opened, item);
  opened.restyle();
  showTextStyle(styleOf(opened.state));
}

const PROMPTS: Readonly<Record<InlineText['mode'] | 'recognised', string>> = {
  pdfItem:
    'Editing PDF text inline — type replacement text and press Enter or click ✓ Done (use Font bar above to change font/size/color).',
  recognised:
    'Editing the text of a scan, which may be misread: check all its letters and signs, then press Enter or click ✓ Done.',
  new: NEW_TEXT_PROMPT,
  editAnn: NEW_TEXT_PROMPT,
};

export function openInlineTextEditor(options: EditorOptions = {}): InlineText | null {
  commitInlineEditor();
  if (!currentDocument().doc) return null;
  const item = options.mode === 'pdfItem' ? options.item : undefined;
  const closeUp = item && lookClosely(item);
  const refusal = item && refusalToEdit([item]);
  if (refusal) {
    st(refusal);
    return null;
  }
  const state = startingState(options);
  const text = state.ann?.text ?? state.pdfItem?.str ?? options.text ?? options.initialText ?? '';
  const actions = { commit: commitInlineTextEditor, cancel: cancelInlineTextEditor };
  const edited = state.ann ? placedText(state.ann) : state.pdfItem;
  const isNextAt = (at: Point): boolean => {
    const nearest = itemMeantAt(at);
    const distanceTo = (run: TextItem): number => distanceToRun(run, at, CAPITALS);
    const reach = edited ? Math.min(distanceTo(edited), screenPixels(ON_LETTERS_PX)) : Infinity;
    return nearest !== null && distanceTo(nearest) < reach;
  };
  clearTextSelection();
  const opened = { ...showEditorBox(state, text, { ...actions, isNextAt }), state, found: { ...state }, place: here() };
  editor = opened;
  setInlineEditor({ kind: 'text', ...actions, place: opened.restyle, draft: () => draftOf(opened) });
  if (item) void closeUp?.ready.then(() => lookAgain(opened, item));
  // The first letter makes the document unsaved.
  opened.textarea.addEventListener('input', () => studioChanged.emit(), { once: true });
  setEditedRecord(state.ann);
  showTextStyle(styleOf(state));
  refresh();
  st(PROMPTS[state.pdfItem?.isRecognised ? 'recognised' : state.mode]);
  return state;
}

export const editTextRecord = (ann: TextAnn) => openInlineTextEditor({ mode: 'editAnn', ann });

/** What is drawn under the pointer is no part of a text beside it, or of the next row, though these are nearest. */
function itemMeantAt(at: Point): TextItem | null {
  const isDrawn = isDrawnNear(at);
  return editableAt(at, (run) => {
    if (!run.isRecognised) return !isDrawn || distanceToRun(run, at, ITEM_REACH.band) === 0;
    return NAMES_LETTERS.test(run.str) && (!isDrawn || distanceToRun(run, at) < BESIDE * run.h);
  });
}

async function editOnceRead(at: Point, hasFinished?: boolean): Promise<void> {
  const { document, page } = here();
  await pressOnceReady(pageTextRead, () => {
    if (here().document === document && here().page === page) editPageTextAt(at, hasFinished);
  });
}

/** Edits the page's own text at a point, or begins a new text on free paper, unless the press has finished another. */
export function editPageTextAt(at: Point, hasFinished = false): void {
  if (isTextOnItsWay()) {
    // A new text might lie over the value that was meant.
    if (isPageInSight()) void editOnceRead(at, hasFinished);
    else st(PAGE_ON_ITS_WAY);
    return;
  }
  const item = itemMeantAt(at);
  if (item?.placed) {
    select(item.placed);
    editTextRecord(item.placed);
  } else if (item) {
    openInlineTextEditor({ mode: 'pdfItem', item });
  } else if (hasFinished) {
    return;
  } else if (isDrawnNear(at) && !recordUnder(at, ({ t }) => t === 'whiteout')) {
    // Drawings often have their letters as lines, and scans have only a picture of them. A new value would lie over the old.
    st(NOT_TEXT);
  } else {
    openInlineTextEditor(at);
  }
}

export function restyleTextEditor(style: Partial<TextStyle>): void {
  if (!editor) return;
  Object.assign(editor.state, style);
  editor.restyle();
}
