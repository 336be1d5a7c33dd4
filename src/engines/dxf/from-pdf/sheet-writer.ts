/*
 * Writes page content and review marks to a DXFWriter while holding back what redactions cover.
 * Polylines are cut at the boxes, and a text run is dropped when its extent overlaps one. Labels
 * of callouts, badges and pins go through `text`, which estimates their extent and hands them to
 * `textRun`, so they meet the same test. The boxes are fixed at construction and must be on the
 * sheet, like the shapes.
 */
import { type Box, boxesOverlap, type Point, type Rect } from '#core/geometry';
import { ACI } from '../model/palettes';
import { letteringWidth } from '../text/lettering';
import type { DXFWriter } from '../write/builder';
import type { TextRun } from './page-text';
import { outsideRedactions } from './redaction';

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

/** Writes shapes given on the sheet (points, y up). No text and no traced line gets past a redaction. */
export class SheetWriter {
  constructor(
    private readonly writer: DXFWriter,
    private readonly redacted: readonly Box[],
  ) {}

  /**
   * One call may write several polylines, or none if the boxes cover it all. A closed outline that
   * is cut comes out as open parts.
   */
  polyline(points: Point[], closed: boolean, { layer, color }: Ink): void {
    for (const part of outsideRedactions({ points, closed }, this.redacted)) {
      this.writer.addPolyline(
        part.points.map(({ x, y }) => [x, y]),
        part.closed,
        layer,
        color,
      );
    }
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

  /** Where each glyph of a run stands is not known, so a run that a redaction touches is left out whole. */
  textRun({ text, origin, height, rotation, extent }: TextRun, { layer, color }: Ink): void {
    if (this.redacted.some((box) => boxesOverlap(box, extent))) return;
    this.writer.addText(text, origin.x, origin.y, height, rotation, layer, color);
  }

  text(text: string | undefined, origin: Point, height: number, ink: Ink): void {
    if (!text) return;
    const { x, y } = origin;
    // The width is an estimate from the lettering: a `letteringWidth` of 4 at height 9 reserves 36
    // points to the right of the origin.
    const extent = { minX: x, minY: y, maxX: x + letteringWidth(text) * height, maxY: y + height };
    this.textRun({ text, origin, height, rotation: 0, extent }, ink);
  }

  /**
   * The line is written even when the label is empty or redacted.
   */
  callout(from: Point, to: Point, text: string | undefined, ink: Ink): void {
    this.writer.addLine(from.x, from.y, to.x, to.y, ink.layer, ink.color);
    this.text(text, { x: to.x + LABEL_GAP, y: to.y }, CALLOUT_HEIGHT, ink);
  }

  badge(centre: Point, radius: number, label: string, ink: Ink): void {
    this.circle(centre, radius, ink);
    this.text(label, { x: centre.x + radius + BADGE_LABEL_GAP, y: centre.y - BADGE_LABEL_DROP }, LABEL_HEIGHT, ink);
  }

  /**
   * Only a missing number falls back to 1, while an empty label also becomes PIN. Number 3 without
   * a label reads "#3 PIN".
   */
  pin(centre: Point, pinNumber: number | undefined, label: string | undefined): void {
    this.badge(centre, PIN_RADIUS, `#${pinNumber ?? 1} ${label || 'PIN'}`, markupInk(ACI.ORANGE));
  }
}
