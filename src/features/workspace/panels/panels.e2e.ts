/*
 * Tests the Visibility panel and the checklist's filter bar on one pair of drawings. The first
 * test changes values now in the ribbon, now in the panel, and expects the other to follow. The
 * second combines the text and severity filters.
 */
import { expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { drawing } from '../../compare/fixtures/drawings';

test.beforeEach(async ({ app }) => {
  // The square sits at (60, 50) in one revision and at (200, 120) in the other, which yields two
  // defects, one of them an addition.
  const revA = await drawing('a.pdf', [{ squares: [{ x: 60, y: 50 }] }]);
  const revB = await drawing('b.pdf', [{ squares: [{ x: 200, y: 120 }] }]);
  await openPair(app, revA, revB);
});

test('the Visibility panel shows the live state and changes it', async ({ app, page }) => {
  await page.locator('[data-t=vis]').click();
  await app.press('#rib-grid-toggle');
  await expect(page.locator('#alg-chk-grid')).toBeChecked();
  await page.locator('#alg-chk-grid').uncheck();
  expect(await page.evaluate(() => window.QV_MEASURE.gridEnabled)).toBe(false);

  await (await app.reach('#qv-noise-thresh')).fill('9');
  await expect(page.locator('#alg-minpx-txt')).toHaveText('9px');
  const tolerance = page.locator('#alg-tol-rng');
  await tolerance.fill('90');
  await expect(page.locator('#qv-tol-val')).toHaveText('90');

  await page.locator('#odock-vis-palette').selectOption('cam');
  await expect(page.locator('#alg-col-a')).toHaveValue('#facc15');
  await page.locator('#alg-eye-b').click();
  await expect(page.locator('#alg-eye-b')).toHaveAttribute('aria-pressed', 'false');

  // The code y-01 stands for a step of −0.1 along Y, so the readout goes from 0 to -0.1.
  await page.locator('[data-algnudge=y-01]').click();
  await expect(page.locator('#alg-dy-lbl')).toHaveText('-0.1');
  await page.locator('#alg-btn-reset').click();
  await expect(page.locator('#alg-dy-lbl')).toHaveText('0');
  await settled(app);
});

test('the filter bar narrows the checklist, also after it is drawn again', async ({ app, page }) => {
  const cards = page.locator('#defect-checklist-body .defect-item');
  await expect(cards).toHaveCount(2);
  // Surrounding spaces and capitals must not matter, and typing key by key shows that redrawing
  // does not disturb the field.
  await page.locator('#odock-defect-search').pressSequentially(' ADDED ');
  await expect(cards).toHaveCount(1);
  await page.locator('#odock-triage-btn').click();
  await expect(app.toast).toHaveText('Auto-Triaged 0 cosmetic noise item(s).');
  await expect(cards).toHaveCount(1);
  await page.locator('[data-sev=MINOR]').click();
  // Both filters apply together: the added square is not minor, so nothing is left until the
  // critical pill brings it back.
  await expect(cards).toHaveCount(0);
  await page.locator('[data-sev=CRITICAL]').click();
  await expect(cards).toHaveCount(1);
});
