/*
 * Draws review marks on the sheet by calling a DXFWriter. Plain shapes are passed on as they come,
 * while callouts, badges and pins are put together from a line or circle plus a label that goes
 * through `text`. Layer and colour come from the ink of the call, except for a pin, which brings
 * its own. No state is kept besides the writer, so entities reach it in call order.
 */
import type { Point, Rect } from '#core/geometry';
import { ACI } from '../model/palettes';
import type { DXFWriter } from '../write/builder';

export interface Ink {
  layer: string;
  color?: number;
}

export const markupInk = (color: number): Ink => ({ layer: 'TAVRICK_MARKUPS', color });
export const MEASUREMENT_INK: Ink = { layer: 'TAVRICK_MEASUREMENTS', color: ACI.GREEN };

/** Sizes and distances of labels, in points. */
export const LABEL_HEIGHT = 9;
export const LABEL_GAP = 4;
export const CALLOUT_HEIGHT = 10;
const PIN_RADIUS = 6;
const BADGE_LABEL_GAP = 2;
const BADGE_LABEL_DROP = 3;

/** The shapes that review marks are made of, on the sheet: points, y up. */
export class MarkWriter {
  constructor(private readonly writer: DXFWriter) {}

  polyline(points: readonly Point[], closed: boolean, { layer, color }: Ink): void {
    this.writer.addPolyline(
      points.map(({ x, y }) => [x, y]),
      closed,
      layer,
      color,
    );
  }

  rectangle({ x, y, w, h }: Rect, { layer, color }: Ink): void {
    this.writer.addRect(x, y, w, h, layer, color);
  }

  circle({ x, y }: Point, radius: number, { layer, color }: Ink): void {
    this.writer.addCircle(x, y, radius, layer, color);
  }

  cloud({ x, y, w, h }: Rect, label: string, { layer, color }: Ink): void {
    this.writer.addRevisionCloud(x, y, w, h, label, layer, color);
  }

  /**
   * An empty or undefined text writes nothing, so a callout without text is just its line.
   */
  text(text: string | undefined, { x, y }: Point, height: number, { layer, color }: Ink, rotation = 0): void {
    if (text) this.writer.addText(text, x, y, height, rotation, layer, color);
  }

  callout(from: Point, to: Point, text: string | undefined, ink: Ink): void {
    this.writer.addLine(from.x, from.y, to.x, to.y, ink.layer, ink.color);
    this.text(text, { x: to.x + LABEL_GAP, y: to.y }, CALLOUT_HEIGHT, ink);
  }

  badge(centre: Point, radius: number, label: string, ink: Ink): void {
    this.circle(centre, radius, ink);
    this.text(label, { x: centre.x + radius + BADGE_LABEL_GAP, y: centre.y - BADGE_LABEL_DROP }, LABEL_HEIGHT, ink);
  }

  /**
   * A number of 0 is kept, but an empty label becomes PIN. A pin at (100, 200) gets a circle of
   * radius 6 and its label at (108, 197).
   */
  pin(centre: Point, pinNumber: number | undefined, label: string | undefined): void {
    this.badge(centre, PIN_RADIUS, `#${pinNumber ?? 1} ${label || 'PIN'}`, markupInk(ACI.ORANGE));
  }
}
