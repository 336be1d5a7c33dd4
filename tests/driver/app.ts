import { readFile } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, type Locator, type Page } from '@playwright/test';
import type { NamedBytes } from '#bridge/native';
import type { Point } from '#core/geometry';
import type { ViewName } from '#ui/views';
import type { Automation } from '../../src/app/automation';

declare global {
  interface Window extends Automation {}
}

/** The program as a user meets it: everything here goes through real pointer and key input. */
export class App {
  readonly toast: Locator;
  readonly dialog: Locator;

  constructor(readonly page: Page) {
    this.toast = page.locator('#qv-toast');
    this.dialog = page.locator('#dlg');
  }

  /** Starts the program, or starts it again with its stored settings. */
  async start(url = process.env.ORVANE_TEST_URL ?? ''): Promise<void> {
    await this.page.goto(url);
    await this.page.locator('body[data-ready]').waitFor();
  }

  async showView(view: ViewName): Promise<void> {
    await this.page.locator(`#modes [data-v=${view}]`).click();
  }

  /** Clicks a control, first bringing forward the ribbon tab that holds it. */
  async press(selector: string): Promise<void> {
    await (await this.reach(selector)).click();
  }

  /** Brings forward the ribbon tab that holds a control of the view on screen, and answers the control. */
  async reach(selector: string): Promise<Locator> {
    const inView = this.page.locator('.view:visible').locator(selector);
    const control = ((await inView.count()) > 0 ? inView : this.page.locator(selector)).first();
    const tabIndex = await control.evaluate((target) => {
      const panel = target.closest('.qv-ribbon-panel:not(.active)');
      return panel?.parentElement ? [...panel.parentElement.children].indexOf(panel) : -1;
    });
    if (tabIndex >= 0) await this.page.locator('.view:visible .qv-tab-btn').nth(tabIndex).click();
    return control;
  }

  /** Answers the open dialog that `action` brings up. */
  async choose(files: readonly NamedBytes[], action: () => Promise<unknown>): Promise<void> {
    const [chooser] = await Promise.all([this.page.waitForEvent('filechooser'), action()]);
    await chooser.setFiles(
      files.map(({ name, bytes }) => ({ name, mimeType: 'application/octet-stream', buffer: Buffer.from(bytes) })),
    );
  }

  /** Drops files on an element. */
  async drop(files: readonly NamedBytes[], selector: string): Promise<void> {
    const encoded = files.map(({ name, bytes }) => ({ name, base64: Buffer.from(bytes).toString('base64') }));
    const dataTransfer = await this.page.evaluateHandle((dropped) => {
      const transfer = new DataTransfer();
      for (const { name, base64 } of dropped) {
        transfer.items.add(new File([Uint8Array.from(atob(base64), (unit) => unit.charCodeAt(0))], name));
      }
      return transfer;
    }, encoded);
    await this.page.dispatchEvent(selector, 'drop', { dataTransfer });
  }

  /** The file that `action` saves; `path` is a copy on disk for independent readers. */
  async saved(action: () => Promise<unknown>): Promise<NamedBytes & { path: string; text: string }> {
    const [download] = await Promise.all([this.page.waitForEvent('download', { timeout: 60_000 }), action()]);
    const path = await download.path();
    const bytes = await readFile(path);
    return { name: download.suggestedFilename(), bytes: new Uint8Array(bytes), path, text: bytes.toString('utf8') };
  }

  /** Makes every save from now on fail as on a full disk. */
  async failWrites(reason = 'No space left on device'): Promise<void> {
    await this.page.evaluate((message) => {
      for (const request of ['saveFile', 'writeFile', 'saveMany']) {
        Object.assign(window.native, { [request]: () => Promise.reject(new Error(message)) });
      }
    }, reason);
  }

  /** Fills in the form dialog by field id and confirms it. */
  async answer(values: Record<string, string | number | boolean> = {}): Promise<void> {
    for (const [id, value] of Object.entries(values)) {
      const field = this.dialog.locator(`[name="${id}"]`);
      if (typeof value === 'boolean') await field.setChecked(value);
      else if (await field.evaluate((input) => input.tagName === 'SELECT')) await field.selectOption(String(value));
      else await field.fill(String(value));
    }
    await this.dialog.locator('#dOk').click();
  }

  /** Presses at the first point of the window, moves through the others and releases. */
  async drag([from, ...path]: readonly Point[]): Promise<void> {
    await this.page.mouse.move(from.x, from.y);
    await this.page.mouse.down();
    for (const { x, y } of path) await this.page.mouse.move(x, y, { steps: 4 });
    await this.page.mouse.up();
  }

  /** Presses each key once the busy veil is down, as a click waits for it. */
  async pressKeys(...keys: string[]): Promise<void> {
    for (const key of keys) {
      await this.idle();
      await this.page.keyboard.press(key);
    }
  }

  /** Types on at an even pace, as fingers do, also while the page is too busy to take the keys. */
  async typeSteadily(text: string): Promise<void> {
    const typed: Promise<void>[] = [];
    for (const letter of text) {
      typed.push(this.page.keyboard.type(letter));
      await pause(50);
    }
    await Promise.all(typed);
  }

  /** Waits until the busy veil is down. */
  async idle(): Promise<void> {
    await expect(this.page.locator('#busy')).toBeHidden({ timeout: 60_000 });
  }
}
