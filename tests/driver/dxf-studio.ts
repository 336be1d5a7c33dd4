import { expect, type Locator } from '@playwright/test';
import type { NamedBytes } from '#bridge/native';
import type { Point } from '#core/geometry';
import type { Slot } from '#core/slots';
import type { DXFEntity } from '#engines/dxf';
import type { App } from './app';

export const dxfFileOf = (name: string, text: string): NamedBytes => ({ name, bytes: new TextEncoder().encode(text) });

/** DXF Studio, in the user's terms. Positions are world points; side by side, `half` says in which half. */
export class DxfStudio {
  readonly canvas: Locator;

  constructor(readonly app: App) {
    this.canvas = app.page.locator('#dxf-canvas');
  }

  /** Drops one drawing, or a pair, on the editor and waits until it is shown. */
  async open(...files: NamedBytes[]): Promise<void> {
    await this.app.showView('dxf');
    await this.app.drop(files, '#view-dxf');
    await expect(this.app.toast).toContainText(`Loaded ${files[0].name}`, { timeout: 60_000 });
    await this.nextFrame();
  }

  async nextFrame(): Promise<void> {
    await this.app.page.evaluate(() => new Promise(requestAnimationFrame));
  }

  /** Where a world point lies in the window. */
  toWindow(point: Point, half: Slot = 'A'): Promise<Point> {
    return this.canvas.evaluate(
      (canvas, { x, y, isRightHalf }) => {
        const { left, top, width } = canvas.getBoundingClientRect();
        const shown = window.DXFStudio.worldToScreen(x, y);
        return { x: left + shown.x + (isRightHalf ? Math.floor(width / 2) : 0), y: top + shown.y };
      },
      { ...point, isRightHalf: half === 'B' },
    );
  }

  async click(point: Point, options: { button?: 'left' | 'right'; clickCount?: number; half?: Slot } = {}) {
    const { half, ...press } = options;
    const { x, y } = await this.toWindow(point, half);
    await this.app.page.mouse.click(x, y, press);
  }

  async hover(point: Point, half?: Slot): Promise<void> {
    const { x, y } = await this.toWindow(point, half);
    await this.app.page.mouse.move(x, y);
    await this.nextFrame();
  }

  async drag(...path: Point[]): Promise<void> {
    await this.app.drag(await Promise.all(path.map((point) => this.toWindow(point))));
  }

  /** Of the active drawing, unless a slot is named. */
  entities(slot?: Slot): Promise<DXFEntity[]> {
    return this.app.page.evaluate(
      (named) => window.DXFState[`parsed${named ?? window.DXFStudio.StudioState.activeSlot}`]?.entities ?? [],
      slot,
    );
  }

  lastLogLine(): Promise<string | undefined> {
    return this.app.page.evaluate(() => window.DXFStudio.StudioState.cmdHistory.at(-1));
  }
}
