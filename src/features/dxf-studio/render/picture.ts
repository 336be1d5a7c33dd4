import type { Context2D } from '#core/context-2d';
import { type Box, boxIntersection, boxToRect, isEmptyBox } from '#core/geometry';
import { contextOf, createCanvas } from '#platform/canvas';
import { StudioState } from '../document/state';
import { canvasSize } from '../view/canvas';
import { paneOf, shownViewMode } from '../view/viewport';
import { clipTo } from './marks';

type Position = Pick<typeof StudioState, 'zoom' | 'panX' | 'panY'>;

/** All that a picture depends on but pan and zoom, compared item by item. */
export type Subject = readonly unknown[];

/** Answers what it has cost, in plain entities. */
type Painter = (ctx: Context2D) => number;

/** A cheaper picture is painted again within a frame. */
export const COSTLY = 3000;

export const isSameSubject = (a: Subject, b: Subject): boolean =>
  a.length === b.length && a.every((item, i) => item === b[i]);

/** One transparent layer of the frame, kept until what it shows changes. */
export class Picture {
  private readonly canvas = createCanvas(1, 1);
  private subject: Subject = [];
  private position: Position = { zoom: 0, panX: 0, panY: 0 };
  private cost = 0;

  /** In a hurried frame a costly picture follows a pan or zoom by being shifted and stretched. False when it was. */
  show(ctx: Context2D, subject: Subject, isHurried: boolean, paint: Painter): boolean {
    const isOfSubject = isSameSubject(subject, this.subject);
    if (isOfSubject && !this.isInPlace() && isHurried && this.cost > COSTLY) {
      this.showStretched(ctx);
      return false;
    }
    if (!isOfSubject || !this.isInPlace()) this.repaint(subject, paint);
    if (this.cost > 0) ctx.drawImage(this.canvas, 0, 0);
    return true;
  }

  /** Whether it was painted at the present pan and zoom. */
  isInPlace(): boolean {
    const { zoom, panX, panY } = this.position;
    return zoom === StudioState.zoom && panX === StudioState.panX && panY === StudioState.panY;
  }

  /** Wipes an area and paints it afresh. */
  paintOver(area: Box, paint: Painter): void {
    const { width, height } = this.canvas;
    const shown = boxIntersection(area, { minX: 0, minY: 0, maxX: width, maxY: height });
    if (isEmptyBox(shown)) return;
    const ctx = contextOf(this.canvas);
    ctx.save();
    clipTo(ctx, shown);
    ctx.clearRect(0, 0, width, height);
    paint(ctx);
    ctx.restore();
  }

  /** Declares that the picture, as it is, shows this subject. */
  standFor(subject: Subject): void {
    this.subject = subject;
  }

  private repaint(subject: Subject, paint: Painter): void {
    const { canvas } = this;
    const { width, height } = canvasSize();
    const { zoom, panX, panY } = StudioState;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    const ctx = contextOf(canvas);
    ctx.reset();
    this.cost = paint(ctx);
    this.subject = subject;
    this.position = { zoom, panX, panY };
  }

  private showStretched(ctx: Context2D): void {
    const { zoom, panX, panY } = this.position;
    const stretch = StudioState.zoom / zoom;
    for (const pane of shownViewMode() === 'side' ? [paneOf('A'), paneOf('B')] : [paneOf('A')]) {
      const { x, y, w, h } = boxToRect(pane);
      const left = x + StudioState.panX - panX * stretch;
      const top = h - StudioState.panY - (h - panY) * stretch;
      ctx.save();
      clipTo(ctx, pane);
      ctx.drawImage(this.canvas, x, y, w, h, left, top, w * stretch, h * stretch);
      ctx.restore();
    }
  }
}
