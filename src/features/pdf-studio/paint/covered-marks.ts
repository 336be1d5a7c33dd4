import { boxesOverlap, type Rect, rectBetween, rectToBox } from '#core/geometry';
import { toPoint } from '../annotations/geometry';
import { commentsOnPage } from '../annotations/notes';
import { here, listAt } from '../annotations/page-records';
import { isTextCover } from '../annotations/types';
import { RULE } from '../comments/kinds';
import type { PdfComment } from '../document/comment';
import { currentDocument } from '../document/state';
import type { OverlayView } from './overlay-marks';
import { strokePolylines } from './primitives';

const RULE_AT: Readonly<Record<string, (box: Rect) => number>> = {
  Underline: ({ y, h }) => y + h - RULE.raise,
  StrikeOut: ({ y, h }) => y + h / 2,
};

/** The lines of text that a comment marks, as shown. */
function markedLines({ quads }: PdfComment): Rect[] {
  const { vp } = currentDocument();
  if (!vp) return [];
  return Array.from({ length: Math.floor(quads.length / 8) }, (_, i) => {
    const corners = quads.slice(8 * i, 8 * i + 8);
    const [xs, ys] = [0, 1].map((axis) => corners.filter((_, j) => j % 2 === axis));
    const [x1, y1, x2, y2] = vp.convertToViewportRectangle([
      Math.min(...xs),
      Math.min(...ys),
      Math.max(...xs),
      Math.max(...ys),
    ]);
    return rectBetween(toPoint([x1, y1]), toPoint([x2, y2]));
  });
}

/** The page's picture holds the marks on its text. A pending edit covers them there, so they are painted over it again. */
export function paintCoveredMarks({ context }: OverlayView): void {
  const covers = listAt(here(), 'ann').filter(isTextCover);
  if (covers.length === 0) return;
  for (const comment of commentsOnPage()) {
    const ruleAt = RULE_AT[comment.sub];
    if (!ruleAt && comment.sub !== 'Highlight') continue;
    for (const line of markedLines(comment)) {
      const over = covers.filter((cover) => boxesOverlap(rectToBox(cover), rectToBox(line)));
      if (over.length === 0) continue;
      context.save();
      if (ruleAt) {
        context.strokeStyle = comment.color;
        context.lineWidth = RULE.width;
        const y = ruleAt(line);
        strokePolylines(context, [
          { x: line.x, y },
          { x: line.x + line.w, y },
        ]);
      } else {
        context.beginPath();
        for (const { x, y, w, h } of over) context.rect(x, y, w, h);
        context.clip();
        context.globalCompositeOperation = 'multiply';
        context.fillStyle = comment.color;
        context.fillRect(line.x, line.y, line.w, line.h);
      }
      context.restore();
    }
  }
}
