import { expect, type Locator } from '@playwright/test';
import type { NamedBytes } from '#bridge/native';
import type { Point } from '#core/geometry';
import type { App } from './app';

/** PDF Studio, in the user's terms. Positions are points of the page as shown. */
export class PdfStudio {
  readonly status: Locator;
  readonly tabs: Locator;

  constructor(readonly app: App) {
    this.status = app.page.locator('#est');
    this.tabs = app.page.locator('#etabs .tab');
  }

  /** Picks a file in the open dialog, without waiting for the outcome. */
  async pick(file: NamedBytes): Promise<void> {
    await this.app.showView('edit');
    await this.app.choose([file], () => this.app.press('#eOpen'));
  }

  /** Opens a file and waits until its first page is on screen. */
  async open(file: NamedBytes): Promise<void> {
    await this.pick(file);
    await expect(this.status).toHaveText(`Opened ${file.name.replace(/\.(?!pdf$)\w+$/i, '.pdf')}`, { timeout: 60_000 });
    await this.app.idle();
  }

  async chooseTool(tool: string): Promise<void> {
    await this.app.press(`[data-t=${tool}]`);
  }

  /** Where a page point lies in the window, once the page that was turned to is in sight. */
  async toWindow(point: Point): Promise<Point> {
    await this.app.page.locator('#ewrap').waitFor();
    return this.app.page.locator('#ecv').evaluate((canvas, { x, y }) => {
      const { left, top, width } = canvas.getBoundingClientRect();
      const scale = width / (window.QE.E.vp?.width ?? width);
      return { x: left + x * scale, y: top + y * scale };
    }, point);
  }

  async click(point: Point, options: { button?: 'left' | 'right'; clickCount?: number } = {}): Promise<void> {
    const { x, y } = await this.toWindow(point);
    await this.app.page.mouse.click(x, y, options);
  }

  async hover(point: Point): Promise<void> {
    const { x, y } = await this.toWindow(point);
    await this.app.page.mouse.move(x, y);
  }

  async drag(...path: Point[]): Promise<void> {
    await this.app.drag(await Promise.all(path.map((point) => this.toWindow(point))));
  }

  /** Save As; answers the file written, once the document shows it. */
  async saveAs(): ReturnType<App['saved']> {
    const file = await this.app.saved(() => this.app.press('#eSaveAs'));
    await this.app.idle();
    return file;
  }
}
