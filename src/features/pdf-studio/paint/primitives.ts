/*
 * Small drawing steps that the painters share. The path helpers begin a new path and leave it
 * current, so the caller can fill it, stroke it or do both; the fill and stroke helpers finish the
 * job. Tags work in two stages: laying one out measures its text without needing a context, and
 * drawing uses the stored box, so the same layout can also serve for bounds.
 */
import type { Context2D } from '#core/context-2d';
import { type Point, type Rect, TAU } from '#core/geometry';
import { setFont, textWidth } from '#platform/fonts/metrics';

export function roundRectPath(context: Context2D, { x, y, w, h }: Rect, radius: number): void {
  context.beginPath();
  // `roundRect` throws a RangeError for a negative radius, hence the floor of 0.
  context.roundRect(x, y, w, h, Math.max(0, radius));
}

export function fillRoundRect(context: Context2D, rect: Rect, radius: number): void {
  roundRectPath(context, rect, radius);
  context.fill();
}

export function strokeRoundRect(context: Context2D, rect: Rect, radius: number): void {
  roundRectPath(context, rect, radius);
  context.stroke();
}

export function polylinePath(context: Context2D, points: readonly Point[], closed = false): void {
  context.beginPath();
  // On an empty path the first `lineTo` acts as a `moveTo`, so the first point needs no special
  // case, and an empty list just leaves an empty path.
  for (const { x, y } of points) context.lineTo(x, y);
  if (closed) context.closePath();
}

/** One stroke for them all, so that half-transparent lines do not darken where they meet. */
export function strokePolylines(context: Context2D, ...lines: (readonly Point[])[]): void {
  context.beginPath();
  // Each line needs at least one point, because `first` is read without a check.
  for (const [first, ...rest] of lines) {
    context.moveTo(first.x, first.y);
    for (const { x, y } of rest) context.lineTo(x, y);
  }
  context.stroke();
}

export function circlePath(context: Context2D, { x, y }: Point, radius: number): void {
  context.beginPath();
  context.arc(x, y, radius, 0, TAU);
}

export interface Finish {
  readonly fill: string;
  readonly outline: string;
  readonly width: number;
}

/**
 * Needs a current path. The outline is stroked after the fill, so its inner half stays visible;
 * the styles remain set on the context afterwards.
 */
export function fillAndOutline(context: Context2D, { fill, outline, width }: Finish): void {
  context.fillStyle = fill;
  context.strokeStyle = outline;
  context.lineWidth = width;
  context.fill();
  context.stroke();
}

export function fillCentredText(context: Context2D, text: string, at: Point, font: string, colour: string): void {
  setFont(context, font);
  context.fillStyle = colour;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(text, at.x, at.y);
}

export interface TagLook extends Finish {
  readonly font: string;
  readonly ink: string;
  /** Added to the width of the text. */
  readonly padding: number;
  /** Of one line. */
  readonly height: number;
  readonly corner: number;
}

/** Text in a rounded box. */
export interface Tag {
  readonly lines: readonly string[];
  readonly box: Rect;
  readonly look: TagLook;
}

/** `at` is the middle of the tag, or the middle of its left edge. */
export function layOutTag(text: string, at: Point, anchor: 'centre' | 'left', look: TagLook): Tag {
  // With a text width of 30 and a padding of 8, the box is 38 wide; centred on x = 100 it starts
  // at 81.
  const w = textWidth(look.font, text) + look.padding;
  const x = anchor === 'left' ? at.x : at.x - w / 2;
  return { lines: [text], look, box: { x, y: at.y - look.height / 2, w, h: look.height } };
}

export function drawTag(context: Context2D, { lines, box, look }: Tag): void {
  context.setLineDash([]);
  roundRectPath(context, box, look.corner);
  fillAndOutline(context, look);
  for (const [index, line] of lines.entries()) {
    // With a line height of 12 and a box that starts at y = 100, the lines are centred on 106 and
    // 118.
    const middle = { x: box.x + box.w / 2, y: box.y + (index + 0.5) * look.height };
    fillCentredText(context, line, middle, look.font, look.ink);
  }
}

/**
 * Returns a list so that a painter can use it directly as its overhang, with nothing in it when
 * there is no tag.
 */
export const boxOfTag = (tag: Tag | undefined): Rect[] => (tag ? [tag.box] : []);
