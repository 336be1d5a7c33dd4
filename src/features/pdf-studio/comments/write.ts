/** Changes to the comments of a document in the writer. Positions are points of the page as shown. */
import {
  PDFBool,
  type PDFDict,
  type PDFDocument,
  PDFHexString,
  PDFName,
  type PDFObject,
  type PDFRef,
  PDFString,
} from '@cantoo/pdf-lib';
import { boxOfPoints, type Point, type Rect, rectToBox } from '#core/geometry';
import { IDENTITY, transformBox, transformPoint } from '#core/matrix';
import {
  appendToList,
  boxNumbers,
  numbersAt,
  removeFromList,
  removeKeys,
  setEntries,
  textAt,
  valueAt,
} from '#engines/pdf/objects';
import { v2u } from '#engines/pdf/page-frame';
import { channelsOf, markupAppearance, NOTE_SIDE, noteAppearance } from './appearance';
import { pdfDate } from './dates';
import { tellDecisions, timeOf } from './decisions';
import { CT, type MarkupSubtype, NOTE_YELLOW } from './kinds';
import { cornersOf, type TextBox } from './marked-text';
import { annotationsOf, type FoundAnnot, findAnnot, HIDDEN_FLAG } from './read';
import { redrawTextBox } from './text-box';
import { threadFrom } from './threads';

const PRINT_FLAG = 4;
const PLACE_OF_STRAY_REPLY = [20, 20];

interface Remark {
  author: string;
  text: string;
  color: string;
}

const now = (): PDFString => PDFString.of(pdfDate());

const newId = (): string => `qk-${Date.now().toString(36)}${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`;

function baseAnnot(
  writer: PDFDocument,
  page: number,
  Subtype: string,
  Rect: number[],
  remark: Remark,
  appearance?: PDFRef,
): { dict: PDFDict; key: string } {
  const dict = writer.context.obj({
    Type: 'Annot',
    Subtype,
    Rect,
    F: PRINT_FLAG,
    C: channelsOf(remark.color),
    NM: PDFString.of(newId()),
    T: PDFHexString.fromText(remark.author),
    Contents: PDFHexString.fromText(remark.text),
    M: now(),
    CreationDate: now(),
    AP: appearance && { N: appearance },
  });
  const ref = writer.context.register(dict);
  appendToList(writer.getPage(page).node, 'Annots', [ref]);
  return { dict, key: ref.toString() };
}

export const formOf = (
  { context }: PDFDocument,
  content: string,
  BBox: number[],
  Resources = {},
  Matrix: readonly number[] = IDENTITY,
): PDFRef =>
  context.register(context.stream(content, { Type: 'XObject', Subtype: 'Form', BBox, Matrix: [...Matrix], Resources }));

export const noteForm = (writer: PDFDocument, color: string): PDFRef =>
  formOf(writer, noteAppearance(color), [0, 0, NOTE_SIDE, NOTE_SIDE]);

/** From its top left corner in user space. */
export function noteRect(writer: PDFDocument, page: number, x: number, y: number): number[] {
  const side = NOTE_SIDE / v2u(writer.getPage(page)).userUnit;
  return [x, y - side, x + side, y];
}

/** Answers the note's key. */
export function writeNote(writer: PDFDocument, page: number, at: Point, remark: Remark): string {
  const rect = noteRect(writer, page, ...v2u(writer.getPage(page)).f(at.x, at.y));
  const { dict, key } = baseAnnot(writer, page, 'Text', rect, remark, noteForm(writer, remark.color));
  setEntries(dict, { Name: PDFName.of('Comment') });
  return key;
}

/** Answers the comment's key. */
export function writeMarkup(
  writer: PDFDocument,
  page: number,
  subtype: MarkupSubtype,
  boxes: readonly TextBox[],
  remark: Remark,
): string {
  const frame = v2u(writer.getPage(page));
  const points = boxes.flatMap(cornersOf).map((corner) => transformPoint(frame.toUser, corner));
  const rect = boxNumbers(boxOfPoints(points));
  const resources = { ExtGState: { GS: { Type: 'ExtGState', BM: 'Multiply' } } };
  const appearance = formOf(writer, markupAppearance(subtype, boxes, remark.color, frame), rect, resources);
  const { dict, key } = baseAnnot(writer, page, subtype, rect, remark, appearance);
  setEntries(dict, { QuadPoints: points.flatMap(({ x, y }) => [x, y]) });
  return key;
}

/** A note on something that the page itself shows, and so without an icon of its own. `place` is as shown. */
export function writePlaceNote(writer: PDFDocument, page: number, place: Rect, remark: Remark): void {
  const rect = boxNumbers(transformBox(v2u(writer.getPage(page)).toUser, rectToBox(place)));
  const { dict } = baseAnnot(writer, page, 'Square', rect, remark, formOf(writer, '', rect));
  setEntries(dict, { Border: [0, 0, 0] });
}

const commentGone = (): Error => new Error('This comment is no longer in the document.');

function existing(writer: PDFDocument, key: string): FoundAnnot {
  const found = findAnnot(writer, key);
  if (!found) throw commentGone();
  return found;
}

/** It reads in the thread. Other viewers would lay its icon over what the thread is about. */
function writeHiddenAnswer(writer: PDFDocument, parent: FoundAnnot, author: string, text: string): PDFDict {
  const corners = numbersAt(parent.dict, 'Rect');
  const [x, y] = corners.length === 4 ? corners : PLACE_OF_STRAY_REPLY;
  const side = NOTE_SIDE / v2u(writer.getPage(parent.page)).userUnit;
  const rect = [x, y, x + side, y + side];
  const { dict } = baseAnnot(writer, parent.page, 'Text', rect, { author, text, color: NOTE_YELLOW });
  setEntries(dict, { IRT: parent.ref, RT: PDFName.of('R'), F: PRINT_FLAG | HIDDEN_FLAG });
  return dict;
}

export function writeReply(writer: PDFDocument, key: string, author: string, text: string): void {
  writeHiddenAnswer(writer, existing(writer, key), author, text);
}

export async function writeText(writer: PDFDocument, key: string, text: string): Promise<void> {
  const { dict, page } = existing(writer, key);
  setEntries(dict, { Contents: PDFHexString.fromText(text), M: now(), RC: undefined });
  if (textAt(dict, 'Subtype') === 'FreeText') await redrawTextBox(writer.getPage(page), dict);
  // The appearance of a captioned line holds the old words too; viewers can draw a line without one.
  else if (valueAt(dict, 'Cap') === PDFBool.True) removeKeys(dict, ['AP']);
}

/** By the standard, a reviewer's decision answers the one that the same reviewer made before. */
export function writeState(writer: PDFDocument, key: string, author: string, state: string): void {
  const comment = existing(writer, key);
  const { decisions } = tellDecisions(annotationsOf(writer));
  const before = decisions.findLast(({ irt, dict }) => irt === key && textAt(dict, 'T') === author);
  const latest = decisions.findLast(({ irt }) => irt === key);
  const decision = writeHiddenAnswer(writer, before ?? comment, author, `${state} set by ${author}`);
  setEntries(decision, { State: PDFString.of(state), StateModel: PDFString.of('Review') });
  // A colleague's clock may be ahead. Of two decisions with one time the second in the list counts.
  if (latest && timeOf(latest) > Date.now()) setEntries(decision, { M: valueAt(latest.dict, 'M') });
  removeKeys(comment.dict, ['State', 'StateModel']);
}

export function writePlace(writer: PDFDocument, key: string, box: Rect): void {
  const { dict, page } = existing(writer, key);
  const { toUser } = v2u(writer.getPage(page));
  setEntries(dict, { Rect: boxNumbers(transformBox(toUser, rectToBox(box))), M: now() });
}

/** The objects go too, and their pop-ups: a tag or a pop-up that names a comment would keep it in the file. */
function removeAnnotations(writer: PDFDocument, isGone: (key: string, dict: PDFDict) => boolean): void {
  const all = annotationsOf(writer);
  const comments = all.filter(({ key, dict }) => isGone(key, dict)).map(({ dict }) => dict);
  const gone = new Set<PDFObject | undefined>([...comments, ...comments.map((dict) => valueAt(dict, 'Popup'))]);
  for (const { dict } of all) {
    const parent = valueAt(dict, 'Parent');
    if (parent && gone.has(parent)) gone.add(dict);
  }
  for (const { node } of writer.getPages()) removeFromList(node, 'Annots', (dict) => gone.has(dict));
  for (const { dict, ref } of all) if (gone.has(dict)) writer.context.delete(ref);
}

/** Removes a comment with all that answers it, and what answers that. */
export function removeThread(writer: PDFDocument, key: string): void {
  const thread = threadFrom(existing(writer, key), annotationsOf(writer));
  const keys = new Set(thread.map((annot) => annot.key));
  removeAnnotations(writer, (candidate) => keys.has(candidate));
}

export const removeAllComments = (writer: PDFDocument): void =>
  removeAnnotations(writer, (_, dict) => CT.has(textAt(dict, 'Subtype')));
