/** Where the notes of the page shown are: its PDF comments, and the records that carry a text. */
import type { PageViewport } from 'pdfjs-dist';
import { clamp, distance, type Point, type Rect, rectBetween } from '#core/geometry';
import { type PdfComment, RESOLVED } from '../document/comment';
import { currentDocument } from '../document/state';
import { pointerState } from '../tools/state';
import { atLeast, bbox } from './geometry';
import { here, isOnShownLayer, listAt, screenPixels } from './page-records';
import type { Ann, AnnOf } from './types';

export type NoteAnn = AnnOf<'pin' | 'leader' | 'cloud' | 'fai'>;
export type BoxTuple = readonly [x: number, y: number, w: number, h: number];

export type Note = { box: BoxTuple } & ({ kind: 'comment'; item: PdfComment } | { kind: 'ann'; item: NoteAnn });

const toTuple = ({ x, y, w, h }: Rect): BoxTuple => [x, y, w, h];

export const isSticky = (comment: PdfComment): boolean => comment.sub === 'Text';
export const isResolved = (comment: PdfComment): boolean => comment.state === RESOLVED;
export const statusOf = (comment: PdfComment): string => (isResolved(comment) ? 'Resolved' : comment.state || 'Open');

export const carriesNote = (ann: Ann): ann is NoteAnn =>
  ann.t === 'pin' || ann.t === 'leader' || ann.t === 'cloud' || ann.t === 'fai';

/** Replies have no place of their own on the page. */
export function commentsOnPage(): PdfComment[] {
  const { comments, cur } = currentDocument();
  return comments.filter((comment) => comment.page === cur && !comment.irt);
}

function asShown(vp: PageViewport, [x1, y1, x2, y2]: readonly number[]): Rect {
  const [from, to] = [vp.convertToViewportPoint(x1, y1), vp.convertToViewportPoint(x2, y2)];
  return rectBetween({ x: from[0], y: from[1] }, { x: to[0], y: to[1] });
}

/** The lines of text that a comment marks, as shown. */
export function markedLines({ quads }: PdfComment): Rect[] {
  const { vp } = currentDocument();
  if (!vp) return [];
  return Array.from({ length: Math.floor(quads.length / 8) }, (_, i) => {
    const corners = quads.slice(8 * i, 8 * i + 8);
    const [xs, ys] = [0, 1].map((axis) => corners.filter((_, j) => j % 2 === axis));
    return asShown(vp, [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)]);
  });
}

/** Where a comment of the page shown is seen, also while it is being dragged. */
export function commentBox(comment: PdfComment): Rect | undefined {
  const { vp } = currentDocument();
  if (!vp || comment.rect.length < 4) return undefined;
  const box = atLeast(asShown(vp, comment.rect), isSticky(comment) ? 20 : 12);
  const { draggedNote } = pointerState;
  return draggedNote?.note === comment ? { ...box, x: box.x + draggedNote.dx, y: box.y + draggedNote.dy } : box;
}

export function commentBBox(comment: PdfComment | null | undefined): BoxTuple | null {
  const box = comment && commentBox(comment);
  return box ? toTuple(box) : null;
}

const distanceToBox = (at: Point, [x, y, w, h]: BoxTuple): number =>
  distance(at, { x: clamp(at.x, x, x + w), y: clamp(at.y, y, y + h) });

/** In screen pixels. Small markers answer from further off, and win over the wide notes they sit on. */
function pullOf(note: Note): { reach: number; handicap: number } {
  const isMarker = note.kind === 'comment' ? isSticky(note.item) : note.item.t === 'pin' || note.item.t === 'fai';
  return isMarker ? { reach: 28, handicap: 0 } : { reach: 14, handicap: note.kind === 'comment' ? 4 : 3 };
}

export function noteOfComment(item: PdfComment): Note | undefined {
  const box = commentBBox(item);
  return box ? { kind: 'comment', item, box } : undefined;
}

export const noteOfRecord = (item: NoteAnn): Note => ({ kind: 'ann', item, box: toTuple(bbox(item)) });

export function findNoteNearPoint(x: number, y: number): (Note & { distance: number; score: number }) | null {
  const comments = commentsOnPage().flatMap((comment) => noteOfComment(comment) ?? []);
  const records = listAt(here(), 'ann').filter(isOnShownLayer).filter(carriesNote).map(noteOfRecord);
  const near = [...comments.reverse(), ...records.reverse()].flatMap((note) => {
    const { reach, handicap } = pullOf(note);
    const distance = distanceToBox({ x, y }, note.box);
    return distance <= screenPixels(reach) ? [{ ...note, distance, score: distance + screenPixels(handicap) }] : [];
  });
  return near.sort((a, b) => a.score - b.score)[0] ?? null;
}
