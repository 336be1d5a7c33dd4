/*
 * Repaints underlines, strikeouts and highlights where a text cover hides them. It compares each
 * line of such a comment with the page's covers and leaves alone the lines that none of them
 * touches.
 */
import { boxesOverlap, rectToBox } from '#core/geometry';
import { commentsOnPage, markedLines } from '../annotations/notes';
import { here, listAt } from '../annotations/page-records';
import { isTextCover } from '../annotations/types';
import { ruleOf } from '../comments/kinds';
import type { OverlayView } from './overlay-marks';
import { strokePolylines } from './primitives';

/** The page's picture holds the marks on its text. A pending edit covers them there, so they are painted over it again. */
export function paintCoveredMarks({ context }: OverlayView): void {
  const covers = listAt(here(), 'ann').filter(isTextCover);
  if (covers.length === 0) return;
  for (const comment of commentsOnPage()) {
    const { sub } = comment;
    if (sub !== 'Underline' && sub !== 'StrikeOut' && sub !== 'Highlight') continue;
    for (const line of markedLines(comment)) {
      const over = covers.filter((cover) => boxesOverlap(rectToBox(cover), rectToBox(line)));
      if (over.length === 0) continue;
      // The clip and the blend mode below would otherwise stay in force for the lines that follow.
      context.save();
      if (sub !== 'Highlight') {
        const rule = ruleOf(sub, line.h);
        const y = line.y + rule.y;
        context.strokeStyle = comment.color;
        context.lineWidth = rule.width;
        // The rule is drawn along the whole line, even if a cover hides only part of it.
        strokePolylines(context, [
          { x: line.x, y },
          { x: line.x + line.w, y },
        ]);
      } else {
        context.beginPath();
        // A highlight is translucent in effect, so painting it beyond the covers would darken it
        // twice. All covers form one clip and the line is filled once, so overlapping covers do
        // not deepen the colour either.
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
