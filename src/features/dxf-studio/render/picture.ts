import type { Context2D } from '#core/context-2d';
import { boxToRect } from '#core/geometry';
import { contextOf, createCanvas } from '#platform/canvas';
import { StudioState } from '../document/state';
import { canvasSize } from '../view/canvas';
import { paneOf, shownViewMode } from '../view/viewport';

type Position = Pick<typeof StudioState, 'zoom' | 'panX' | 'panY'>;

/** In plain entities. A cheaper picture is painted again within a frame. */
const COSTLY = 3000;

const isCurrent = ({ zoom, panX, panY }: Position): boolean =>
  zoom === StudioState.zoom && panX === StudioState.panX && panY === StudioState.panY;

/** One transparent layer of the frame, kept until what it shows changes. */
export class Picture {
  private readonly canvas = createCanvas(1, 1);
  private subject: readonly unknown[] = [];
  private position: Position = { zoom: 0, panX: 0, panY: 0 };
  private cost = 0;

  /**
   * `subject` lists all that the picture depends on but pan and zoom; `paint` answers what it has cost. While the view
   * `isMoving`, a costly picture is only shifted and stretched. False when it was.
   */
  show(ctx: Context2D, subject: readonly unknown[], isMoving: boolean, paint: (ctx: Context2D) => number): boolean {
    const isSameSubject =
      subject.length === this.subject.length && subject.every((item, i) => item === this.subject[i]);
    if (isSameSubject && !isCurrent(this.position) && isMoving && this.cost > COSTLY) {
      this.showStretched(ctx);
      return false;
    }
    if (!isSameSubject || !isCurrent(this.position)) this.repaint(subject, paint);
    if (this.cost > 0) ctx.drawImage(this.canvas, 0, 0);
    return true;
  }

  private repaint(subject: readonly unknown[], paint: (ctx: Context2D) => number): void {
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
      ctx.beginPath();
      ctx.rect(x, y, w, h);
      ctx.clip();
      ctx.drawImage(this.canvas, x, y, w, h, left, top, w * stretch, h * stretch);
      ctx.restore();
    }
  }
}
