import { type Browser, chromium } from '@playwright/test';
import { App } from './app';
import { LAUNCH_OPTIONS } from './browser';

/** Runs the program in a browser of its own, for tools that work outside the test runner. */
export async function withApp<T>(url: string, use: (app: App, browser: Browser) => Promise<T>): Promise<T> {
  const browser = await chromium.launch(LAUNCH_OPTIONS);
  try {
    const page = await browser.newPage({ viewport: { width: 1500, height: 920 } });
    // The TypeScript loader wraps named functions in this call, also those that are sent to the page.
    await page.addInitScript('globalThis.__name = (target) => target;');
    const app = new App(page);
    await app.start(url);
    return await use(app, browser);
  } finally {
    await browser.close();
  }
}
