import { type App, expect, test } from '#tests/driver';
import { clickSheet, openPair } from '#tests/driver/compare';
import { drawing } from '../../compare/fixtures/drawings';

/** What only a command changes. */
const state = ({ page }: App) =>
  page.evaluate(() => {
    const { CMP, DefectState, QV_MEASURE, CompareParams } = window;
    const { names, mode, phase, curtain, sel } = CMP;
    const { activeTool, osnapEnabled } = QV_MEASURE;
    const { dx, dy } = CompareParams;
    return JSON.stringify([
      { names, mode, phase, curtain: curtain.active, sel, activeTool, osnapEnabled, dx, dy },
      DefectState.defects.map(({ status, note }) => [status, note]),
    ]);
  });

test.beforeEach(async ({ app }) => {
  const squares = [60, 160, 260].map((x) => ({ x, y: 60 }));
  await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares }]));
});

test('what is typed after choosing a difference approves nothing and runs no command', async ({ app, page }) => {
  const { keyboard } = page;
  const roads = {
    'the Next button': () => page.locator('#nextD').click(),
    'a click on its row': () => page.locator('.defect-item').nth(1).click(),
    'a click on its box': () => clickSheet(app, { x: (160 * 300) / 72 + 20, y: (60 * 300) / 72 + 20 }),
    'Enter in its note': async () => {
      await page.locator('#qv-sdn-note-input').click();
      await keyboard.press('Enter');
    },
  };
  for (const [road, choose] of Object.entries(roads)) {
    await choose();
    const before = await state(app);
    for (const text of ['hole size ask design', 'sap 3', 'HOLE SIZE']) {
      for (const letter of text) {
        await keyboard.press(letter === ' ' && text === 'HOLE SIZE' ? 'Shift+Space' : letter);
      }
      // At rest too.
      await page.waitForTimeout(1000);
    }
    expect(await state(app), road).toBe(before);
    await expect(app.toast).toContainText('To write a note, click its field');
  }
  const selected = () => page.evaluate(() => window.CMP.sel);
  await keyboard.press('n');
  expect(await selected()).toBe(2);
  for (const _ of '12') await keyboard.press('p');
  expect(await selected()).toBe(0);
  const names = () => page.evaluate(() => window.CMP.names);
  const before = await names();
  // The note may begin with a letter that steps on.
  await page.waitForTimeout(1000);
  await keyboard.press('s');
  expect(await names()).toEqual(before);
  await keyboard.press('Escape');
  await keyboard.press('d');
  expect(await page.evaluate(() => window.QV_MEASURE.activeTool)).toBe('dist');
});

test('a slip on Shift+Space asks before it approves, and goes on asking while somebody types', async ({
  app,
  page,
}) => {
  await page.keyboard.press('Shift+Space');
  await expect(app.dialog).toContainText('Approve 3 differences on page 1?');
  await expect(app.dialog.locator('#dC')).toBeFocused();
  for (const key of ['A', 'S', 'K', 'Shift+Space', 'Enter']) await page.keyboard.press(key);
  await expect(app.dialog).toBeVisible();
  await page.waitForTimeout(700);
  await page.keyboard.press('Enter');
  await expect(app.dialog).toBeHidden();
  expect(await page.evaluate(() => Object.keys(window.CMP.done))).toEqual([]);
});

test("the reviewer's words stand behind those of the comparison", async ({ app, page }) => {
  const lettered = (name: string, text: string) => drawing(name, [{ texts: [{ x: 60, y: 150, text }] }]);
  await openPair(app, await lettered('a.pdf', 'SIZE 330'), await lettered('b.pdf', 'SIZE 830'));
  await page.locator('.defect-item').first().click();
  const note = page.locator('#qv-sdn-note-input');
  const own = await note.inputValue();
  expect(own).toContain('830');
  await note.click({ position: { x: 30, y: 8 } });
  await page.keyboard.type(' WRONG');
  await expect(note).toHaveValue(`${own} WRONG`);
});
