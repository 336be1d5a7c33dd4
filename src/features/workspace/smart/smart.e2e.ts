import { expect, test } from '#tests/driver';
import { openPair } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { drawing } from '../../compare/fixtures/drawings';

test('the palette is searched and run from the keyboard', async ({ app, page }) => {
  const rows = page.locator('.qv-cmd-pal-row');
  const highlighted = page.locator('.qv-cmd-pal-row.on');
  await page.keyboard.press('Control+k');
  await expect(rows).toHaveCount(10);
  await page.keyboard.press('ArrowUp');
  await expect(highlighted).toContainText('Netlist Workbench');
  await expect(highlighted).toBeInViewport();
  await expect(highlighted.locator('kbd')).toHaveText('Ctrl+Shift+W');
  await expect(rows.filter({ hasText: 'DFM Check' }).locator('kbd')).toHaveCount(0);

  await page.keyboard.type('zzz');
  await page.keyboard.press('Enter');
  await expect(page.locator('#qv-cmd-pal-list')).toHaveText('No matching commands found.');

  await page.locator('#qv-cmd-pal-input').fill('smart');
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) await page.keyboard.press(key);
  await expect(app.toast).toHaveText('Saved Workspace Checkpoint #1');
  await expect(page.locator('#qv-command-palette-modal')).toHaveCount(0);

  const keptIds = await page.evaluate(() => {
    for (let count = 0; count < 12; count++) window.SmartManager.createCheckpoint('More');
    return window.SmartManager.checkpoints.map(({ id }) => id);
  });
  expect(keptIds).toEqual([2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13]);
});

test('the purge keeps the page on screen, and the triage counts only what it dismissed', async ({ app, page }) => {
  const revised = { squares: [{ x: 60, y: 60 }], specks: [{ x: 200, y: 150 }] };
  await openPair(app, await drawing('a.pdf', [{}, {}, {}]), await drawing('b.pdf', [revised, revised, {}]));
  const pill = page.locator('#qv-mem-pill');
  const before = await pill.innerText();
  await pill.click();
  await expect(app.toast).toHaveText(
    /^Smart Memory Purge: Evicted 2 unpinned page\(s\), freed [1-9][\d.]+ KB \(Active page #1 pinned\)\.$/,
  );
  await expect(pill).not.toHaveText(before);
  expect(await page.evaluate(() => window.CMP.cur?.A.data.some(Boolean))).toBe(true);

  for (const dismissed of [1, 0]) {
    await app.pressKeys('Control+Shift+T');
    if (dismissed > 0) await app.answer();
    await expect(app.toast).toHaveText(`Auto-Triage: Dismissed ${dismissed} cosmetic noise defect(s).`);
  }
  const statuses = await page.evaluate(() => window.DefectState.defects.map(({ status }) => status));
  expect(statuses.toSorted()).toEqual(['Ignored', 'Open']);
});

test('the purge that comes with a load is silent without an effect, and leaves a notice on screen alone', async ({
  app,
  page,
}) => {
  await page.evaluate(() => window.clearRenderCache());
  expect(await app.toast.count()).toBe(0);
  await page.evaluate(() => {
    window.qvToast('One layer could not be read.');
    window.clearRenderCache();
  });
  await expect(app.toast).toHaveText('One layer could not be read.');
});

test('the purge leaves the undo steps of DXF Studio alone while they fit the memory budget', async ({ app, page }) => {
  const studio = new DxfStudio(app);
  const steps = () =>
    page.evaluate(() => [window.DXFStudio.StudioState.undoStack.length, window.DXFStudio.StudioState.redoStack.length]);
  await app.showView('dxf');
  await page.evaluate(() => window.DXFStudio.createNewBlankDXF('mm'));
  await app.press('[data-dxf-tool=point]');
  for (let index = 0; index < 9; index++) await studio.click({ x: 20 + 15 * index, y: 60 });
  await app.press('#dxf-st-undo');
  await app.press('#dxf-st-undo');
  expect(await steps()).toEqual([7, 2]);
  await page.locator('#qv-mem-pill').click();
  await app.showView('compare');
  await page.evaluate(() => window.clearRenderCache());
  expect(await steps()).toEqual([7, 2]);
});
