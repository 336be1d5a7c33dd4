import { test as base, expect } from '@playwright/test';
import { App } from './driver/app';

export type { App };
export { expect };

/** Gives each test a freshly started program, and fails the test on any error the page did not catch. */
export const test = base.extend<{ app: App }>({
  app: async ({ page }, use) => {
    const uncaught: string[] = [];
    page.on('pageerror', (error) => uncaught.push(error.stack ?? error.message));
    const app = new App(page);
    await app.start();
    await use(app);
    expect(uncaught, 'uncaught errors of the page').toEqual([]);
  },
});
