/*
 * Draws the comments of the shown page on the overlay: a badge for each sticky note that has a
 * box, and a frame for another comment while it is selected or hovered. `paintCommentMarkers`
 * walks the comments and `paintMarker` decides what each one gets. Selection and hover are read
 * afresh for each marker, while reply counts are kept per comment list.
 */
import type { Point, Rect } from '#core/geometry';
import { grown } from '../annotations/geometry';
import { commentBox, commentsOnPage, isResolved, isSticky } from '../annotations/notes';
import type { PdfComment } from '../document/comment';
import { currentDocument } from '../document/state';
import { CRIMSON } from '../tools/catalog';
import { pointerState } from '../tools/state';
import type { OverlayView } from './overlay-marks';
import {
  circlePath,
  fillAndOutline,
  fillCentredText,
  polylinePath,
  roundRectPath,
  strokePolylines,
} from './primitives';

const SELECTED = { fill: 'rgba(37, 99, 235, 0.22)', outline: '#2563eb' };
const HOVERED = { fill: 'rgba(245, 158, 11, 0.26)', outline: '#d97706' };
const OPEN_NOTE = { body: '#fbbf24', flap: '#d97706', outline: '#92400e', lines: '#451a03' };
const RESOLVED_NOTE = { body: '#10b981', flap: '#059669', outline: '#065f46', lines: '#ffffff' };

/** The lines of pretend writing: how far down each lies and how far across it reaches, as shares of the note. */
const WRITING = [
  { down: 0.36, across: 0.78 },
  { down: 0.56, across: 0.78 },
  { down: 0.75, across: 0.56 },
];

function drawStickyNoteBadge({ context, px }: OverlayView, comment: PdfComment, { x, y, w, h }: Rect): void {
  const look = isResolved(comment) ? RESOLVED_NOTE : OPEN_NOTE;
  // Only an open note takes its comment's colour. `CRIMSON` counts as no choice and leaves the
  // body amber, and a resolved note stays green whatever its colour.
  const body = look === OPEN_NOTE && comment.color && comment.color !== CRIMSON ? comment.color : look.body;
  // Taking the shorter side keeps the fold inside a narrow note: 20 by 30 gives 5.2.
  const fold = 0.26 * Math.min(w, h);
  const foldTop = { x: x + w - fold, y };
  const foldEnd = { x: x + w, y: y + fold };
  const at = (across: number, down: number): Point => ({ x: x + across * w, y: y + down * h });

  // The shadow has to come first, since the body is painted over all but its lower right edge.
  context.fillStyle = 'rgba(15, 23, 42, 0.28)';
  context.fillRect(x + 1.5, y + 2, w, h);
  // The body leaves out the corner between `foldTop` and `foldEnd`; the flap below is the triangle
  // on the inner side of that cut.
  polylinePath(context, [at(0, 0), foldTop, foldEnd, at(1, 1), at(0, 1)], true);
  fillAndOutline(context, { fill: body, outline: look.outline, width: 1.3 * px });
  polylinePath(context, [foldTop, { x: foldTop.x, y: foldEnd.y }, foldEnd], true);
  fillAndOutline(context, { fill: look.flap, outline: look.outline, width: 1.3 * px });

  context.strokeStyle = look.lines;
  context.lineWidth = 1.25 * px;
  context.lineCap = 'round';
  strokePolylines(context, ...WRITING.map(({ down, across }) => [at(0.2, down), at(across, down)]));
}

function drawReplyCount({ context, px }: OverlayView, count: number, at: Point): void {
  // The disc and its number keep their size in page points, while the outline keeps its width on
  // screen.
  circlePath(context, at, 6.5);
  fillAndOutline(context, { fill: '#2563eb', outline: '#ffffff', width: 1.2 * px });
  fillCentredText(context, String(count), at, 'bold 8.5px Consolas, sans-serif', '#ffffff');
}

/** By comment list, which every reload makes anew. */
const replyCounts = new WeakMap<readonly PdfComment[], Map<string | null, number>>();

/**
 * Counts direct replies by the key of the comment they answer; comments with a null `irt` are
 * counted together under null. The result is kept for as long as the list lives, so a list changed
 * in place would go on giving its old counts.
 */
function countReplies(comments: readonly PdfComment[]): Map<string | null, number> {
  const known = replyCounts.get(comments);
  if (known) return known;
  const counts = new Map<string | null, number>();
  for (const { irt } of comments) counts.set(irt, (counts.get(irt) ?? 0) + 1);
  replyCounts.set(comments, counts);
  return counts;
}

/** A sticky note always has its badge; any other comment is part of the page, and framed only when it is meant. */
function paintMarker(view: OverlayView, comment: PdfComment, box: Rect): void {
  const { context, px } = view;
  const { selC, comments } = currentDocument();
  // Selection wins over hover when a comment is both.
  const halo = comment.key === selC ? SELECTED : comment.key === pointerState.hoveredNote ? HOVERED : undefined;
  // Set for every comment, because the dashes of one marker would otherwise carry over to the
  // sticky note after it.
  context.setLineDash(isSticky(comment) ? [] : [5 * px, 3 * px]);
  if (!isSticky(comment)) {
    if (!halo) return;
    roundRectPath(context, grown(box, 3), 0);
    fillAndOutline(context, { fill: 'transparent', outline: halo.outline, width: 1.8 * px });
    return;
  }
  // The halo is filled, so it goes under the badge.
  if (halo) {
    roundRectPath(context, grown(box, 4), 5);
    fillAndOutline(context, { ...halo, width: 2 * px });
  }
  drawStickyNoteBadge(view, comment, box);
  // Counted over the document's whole list, not just this page. A note without replies yields
  // undefined and gets no count.
  const replies = countReplies(comments).get(comment.key);
  if (replies) drawReplyCount(view, replies, { x: box.x + box.w, y: box.y });
}

export function paintCommentMarkers(view: OverlayView): void {
  for (const comment of commentsOnPage()) {
    const box = commentBox(comment);
    if (box) paintMarker(view, comment, box);
  }
}
