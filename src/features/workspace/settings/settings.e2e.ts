/*
 * Drives the settings page in a browser and checks what a change there does outside the page: in
 * local storage, on the document element, in the live comparison and after a restart. `showTab`
 * opens the page when needed and `enter` commits a text field; the results are then read through
 * `storedPrefs`, `storedText` or the `window` globals. Steps within a test build on the ones
 * before, so their order matters.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '#tests/driver';
import { openPair } from '#tests/driver/compare';
import { drawing } from '../../compare/fixtures/drawings';
import type { SettingsTab } from './page';

const PAGE = '#qv-settings-page-modal';

async function showTab(page: Page, tab: SettingsTab): Promise<void> {
  // `count()` answers at once instead of waiting for an element, which suits a page that may be
  // absent.
  if ((await page.locator(PAGE).count()) === 0) await page.locator('#top-settings-btn').click();
  await page.locator(`[data-settings-tab=${tab}]`).click();
}

async function enter(page: Page, selector: string, text: string): Promise<void> {
  await page.locator(selector).fill(text);
  // `fill` raises an input event but leaves the focus in the field; leaving it with Tab is what
  // makes the browser fire the change event.
  await page.keyboard.press('Tab');
}

const storedText = (page: Page, key: string) => page.evaluate((name) => localStorage.getItem(name), key);
/**
 * With no stored entry this gives an empty object, so a comparison fails on the missing fields and
 * not in `JSON.parse`.
 */
const storedPrefs = async (page: Page): Promise<unknown> => JSON.parse((await storedText(page, 'prefs')) ?? '{}');

test('engine settings are clamped, reach the live comparison, and are taken back by the factory reset', async ({
  app,
  page,
}) => {
  await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares: [{ x: 60, y: 60 }] }]));
  // Differs from the 1 expected later, so that check shows that saving `minpx` reached the live
  // threshold.
  await (await app.reach('#qv-noise-thresh')).fill('15');
  await showTab(page, 'engine');
  await enter(page, '#set-page-tol', '200');
  await expect(app.toast).toHaveText('Saved Compare Engine preference.');
  // An empty field is expected to be saved as 1, and the 0 on the next line as 50, while the 200
  // above is cut to 150.
  await enter(page, '#set-page-minpx', '');
  await enter(page, '#set-page-scanmax', '0');
  await page.locator('#set-page-dpi').selectOption('150');
  expect(await storedPrefs(page)).toMatchObject({ tol: 150, minpx: 1, scanMax: 50, dpi: 150 });
  await expect(page.locator('#qv-tol-val')).toHaveText('150');
  expect(await page.evaluate(() => window.DefectState.noiseThreshold)).toBe(1);
  await page.waitForFunction(() => window.CMP.cur?.dpi === 150);

  await showTab(page, 'language');
  await page.locator('[data-lang=de]').click();
  await page.locator('#set-page-unit-sel').selectOption('metric');
  await showTab(page, 'appearance');
  await page.locator('[data-value=light]').click();
  await showTab(page, 'layout');
  await page.locator('[data-value=dock-quad]').click();
  await page.locator('.set-panel-vis[data-panel=text]').uncheck();
  await expect(page.locator(PAGE)).toContainText('Currently in: HIDDEN');
  await expect(page.locator('#odock-dock-left')).toBeVisible();
  await showTab(page, 'workstation');
  await enter(page, '#set-page-author', ' "Jane" <QA> ');
  await expect(page.locator('html')).toHaveAttribute('lang', 'de');

  await page.locator('#set-page-factory-reset').click();
  await expect(app.toast).toHaveText('All Workstation Settings restored to Factory Defaults.');
  expect(await storedPrefs(page)).toMatchObject({ tol: 40, minpx: 2, dpi: 300, confirmSave: false });
  await expect(page.locator('#tol')).toHaveValue('40');
  await page.waitForFunction(() => window.CMP.cur?.dpi === 300);
  await expect(page.locator('html[lang=en][data-theme=dark][data-cad-palette=orvane]')).toBeAttached();
  await expect(page.locator('#odock-dock-left')).toBeHidden();
  expect(await storedText(page, 'qv_unit_system')).toBe('english');
  // The reviewer name survives the reset, trimmed of its outer spaces but with its quotes and
  // angle brackets intact.
  await expect(page.locator('#set-page-author')).toHaveValue('"Jane" <QA>');
});

test('the scale, object snap and start view are in force after a restart', async ({ app, page }) => {
  const topBarHeight = async () => (await page.locator('#top').boundingBox())?.height ?? 0;
  const standardHeight = await topBarHeight();
  await showTab(page, 'appearance');
  await page.locator('#set-page-ui-scale').selectOption('106');
  await showTab(page, 'workstation');
  await page.locator('#set-page-osnap-chk').uncheck();
  await page.locator('#set-page-startview').selectOption('dxf');

  await app.start();
  await expect(page.locator('#view-dxf')).toBeVisible();
  // Zero digits of precision lets the height differ by less than half a pixel from 1.06 times the
  // standard.
  expect(await topBarHeight()).toBeCloseTo(standardHeight * 1.06, 0);
  expect(await page.evaluate(() => window.QV_MEASURE.osnapEnabled)).toBe(false);
});

test('a key is rebound on the page, and a recording ends with its tab', async ({ app, page }) => {
  await showTab(page, 'shortcuts');
  await page.locator('[data-sc-id=cmp_net_tracer]').click();
  await page.keyboard.press('Control+Alt+n');
  await expect(app.toast).toContainText('Bound');
  await expect(page.locator(PAGE)).toContainText('(1 Custom)');

  // Starts a second recording and leaves it open, so the name typed below would be taken as a key
  // if changing the tab did not end it.
  await page.locator('[data-sc-id=cmp_net_tracer]').click();
  await showTab(page, 'workstation');
  await page.locator('#set-page-author').pressSequentially('Jane');
  await expect(page.locator('#set-page-author')).toHaveValue('Jane');
  await page.locator('#set-page-factory-reset').click();
  // The binding is expected to outlast both the abandoned recording and the factory reset.
  expect(await storedText(page, 'qv_custom_shortcuts')).toBe('{"cmp_net_tracer":"ctrl+alt+n"}');
});

test('the page stays beneath the palette, and closes on its backdrop but not on its card', async ({ app, page }) => {
  await app.showView('edit');
  await page.keyboard.press('Control+,');
  await page.keyboard.press('Control+k');
  // Playwright waits until nothing else would receive the click, so this step shows that the
  // palette lies above the page.
  await page.locator('#qv-cmd-pal-input').click();
  await page.keyboard.press('Escape');
  await expect(page.locator('#qv-command-palette-modal')).toHaveCount(0);
  await page.getByText('Quick Language Switch:').click();
  await expect(page.locator(PAGE)).toBeVisible();
  // Four pixels from the left edge of the window, where the backdrop is hit and not the card.
  await page.mouse.click(4, 400);
  await expect(page.locator(PAGE)).toHaveCount(0);
});
