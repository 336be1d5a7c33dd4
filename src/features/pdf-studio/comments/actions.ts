/** What the user does to comments. Each change is one undo step and leaves the pending markups editable. */
import type { PDFDocument } from '@cantoo/pdf-lib';
import type { Rect } from '#core/geometry';
import { confirmDialog, dialog } from '#ui/dialog/dialog';
import { hasGoneOn } from '#ui/held-input';
import { whileBusy } from '#ui/progress';
import { isResolved } from '../annotations/notes';
import { refresh } from '../annotations/store';
import type { AnnOf } from '../annotations/types';
import { mutate } from '../document/changes';
import { type PdfComment, RESOLVED, UNDECIDED } from '../document/comment';
import { currentDocument, perDocument, type StudioDocument } from '../document/state';
import { st } from '../document/status';
import { CRIMSON } from '../tools/catalog';
import { activeTool, noteAddedComment, styleFields } from '../tools/state';
import { setTab } from '../ui/side-panel';
import { CT, type MarkupSubtype, NOTE_YELLOW } from './kinds';
import { boxOfArea, type TextBox, textBoxesIn } from './marked-text';
import { ensureAuthor } from './reviewer';

/** In points: a lower drag goes along a line of text, and marks that. */
const MIN_SIDE = 3;

const SUBTYPE_OF_TOOL = { chl: 'Highlight', cul: 'Underline', cst: 'StrikeOut' } as const;

const loadWriting = () => import('./write');

type CommentChange = (
  writing: Awaited<ReturnType<typeof loadWriting>>,
  writer: PDFDocument,
  document: StudioDocument,
) => unknown;

const changeComments = (change: CommentChange, message: string): Promise<boolean> =>
  mutate(async (writer, document) => change(await loadWriting(), writer, document), message);

/** `write` answers the key of the new comment, and so does this once it is in the file. */
async function writeComment(
  write: (...file: Parameters<CommentChange>) => string | Promise<string>,
  message: string,
): Promise<string | undefined> {
  let key: string | undefined;
  const isWritten = await changeComments(async (...file) => {
    key = await write(...file);
  }, message);
  return isWritten ? key : undefined;
}

async function askForText(title: string, okLabel: string, rows = 3, value = ''): Promise<string | undefined> {
  return (await dialog(title, [{ id: 'text', type: 'textarea', rows, value }], okLabel))?.text;
}

/** The ribbon's starting colour is the pens' red, which is not meant for notes. */
const noteColor = (): string =>
  activeTool() === 'cnote' && styleFields.color.toLowerCase() !== CRIMSON ? styleFields.color : NOTE_YELLOW;

/** Answers the note's key. */
export async function addNote(page: number, x: number, y: number, text = ''): Promise<string | undefined> {
  const remark = { author: ensureAuthor(), text, color: noteColor() };
  const key = await writeComment(
    (writing, writer) => writing.writeNote(writer, page, { x, y }, remark),
    'Note added — move cursor near note icon to view content',
  );
  setTab('c');
  return key;
}

/**
 * Adds a comment and selects it, so that Backspace is meant for it and not for a markup drawn before. `add` answers its
 * key, as others may still be going or coming back. Answers the comment, or nothing when the user has gone on meanwhile.
 */
export async function selectAdded(
  page: number,
  add: () => Promise<string | undefined>,
): Promise<PdfComment | undefined> {
  const document = currentDocument();
  const askedAt = performance.now();
  const written = add().then((newKey) => document.comments.find(({ key }) => key === newKey));
  noteAddedComment(document, page, written);
  const added = await written;
  if (!added || document !== currentDocument() || hasGoneOn(askedAt)) return undefined;
  Object.assign(document, { sel: null, selC: added.key });
  refresh();
  return added;
}

/** On a turned page the area itself is marked. */
async function boxesUnder({ doc }: StudioDocument, index: number, rect: Rect): Promise<TextBox[]> {
  const area = boxOfArea(rect);
  const page = await doc?.getPage(index + 1);
  const boxes = page?.rotate === 0 ? await textBoxesIn(page, area) : [];
  return boxes.length > 0 ? boxes : [area];
}

/** Marks `boxes` when there are any, else the text in `rect`, else `rect` itself. */
export async function addMarkup(
  page: number,
  subtype: MarkupSubtype,
  rect: Rect | null | undefined,
  text: string,
  color: string,
  boxes?: readonly TextBox[] | null,
): Promise<void> {
  const given = boxes ?? [];
  if (given.length === 0 && !rect) return;
  const remark = { author: ensureAuthor(), text: text ?? '', color };
  await selectAdded(page, () =>
    writeComment(
      async (writing, writer, document) => {
        const marked = given.length === 0 && rect ? await boxesUnder(document, page, rect) : given;
        return writing.writeMarkup(writer, page, subtype, marked, remark);
      },
      `${CT.get(subtype)} added`,
    ),
  );
  setTab('c');
}

export async function finishMarkup(area: AnnOf<'crect'>): Promise<void> {
  const { cur, doc } = currentDocument();
  const isLine = Math.min(area.w, area.h) <= MIN_SIDE;
  const along =
    isLine && doc && (await whileBusy(async () => textBoxesIn(await doc.getPage(cur + 1), boxOfArea(area))));
  if (along && along.length === 0) {
    return st('There is no text along this line. Drag a box around what you want to mark.');
  }
  const text = await askForText('Comment (optional)', 'Add');
  if (text !== undefined)
    await addMarkup(cur, SUBTYPE_OF_TOOL[area.kind], area, text, area.color ?? NOTE_YELLOW, along || null);
}

export const moveNote = (note: PdfComment, box: Rect): Promise<boolean> =>
  changeComments((writing, writer) => writing.writePlace(writer, note.key, box), 'Moved note');

export async function replyTo({ key }: PdfComment, given?: string): Promise<void> {
  const author = ensureAuthor();
  const text = given || (await askForText('Reply', 'Reply'));
  if (text) await changeComments((writing, writer) => writing.writeReply(writer, key, author, text), 'Reply added');
}

export async function editC({ key, contents }: PdfComment): Promise<void> {
  const text = await askForText('Edit comment', 'Save', 4, contents);
  if (text !== undefined)
    await changeComments((writing, writer) => writing.writeText(writer, key, text), 'Comment updated');
}

export async function toggleRes(comment: PdfComment): Promise<void> {
  const author = ensureAuthor();
  const [state, message] = isResolved(comment) ? [UNDECIDED, 'Reopened'] : [RESOLVED, 'Marked resolved'];
  await changeComments((writing, writer) => writing.writeState(writer, comment.key, author, state), message);
}

/** Asked to be deleted, and still in the file. */
const leaving = perDocument(() => new Set<string>());

export const isLeaving = ({ key }: PdfComment): boolean => leaving().has(key);

export async function delC({ key }: PdfComment): Promise<void> {
  const keys = leaving();
  keys.add(key);
  await changeComments((writing, writer) => writing.removeThread(writer, key), 'Comment deleted');
  keys.delete(key);
}

export async function clearComments(skipAsk = false): Promise<void> {
  const warning =
    'This removes every note, highlight, underline, strikeout and reply from the PDF. You can undo it right after.';
  if (!skipAsk && !(await confirmDialog('Remove all comments', warning, 'Remove all'))) return;
  await changeComments((writing, writer) => writing.removeAllComments(writer), 'All comments removed');
}
