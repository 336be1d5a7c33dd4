/*
 * Plays the checklist through real keys and clicks in the running application. Before each test an
 * empty sheet is opened against one with three squares, which is why the first two tests can count
 * on three differences. The last test opens its own pair, because it needs lettering that the
 * comparison itself puts into words.
 */
import { expect, test } from '#tests/driver';
import { clickSheet, openPair } from '#tests/driver/compare';
import { drawing } from '../../compare/fixtures/drawings';

test.beforeEach(async ({ app }) => {
  const squares = [60, 160, 260].map((x) => ({ x, y: 60 }));
  await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares }]));
});

test('letters are shortcuts again right after a difference was chosen or its note written', async ({ app, page }) => {
  // The box is clicked in sheet pixels: at 300 to the inch, x 160 of 72 to the inch becomes about
  // 667 and y 60 becomes 250. The 20 added moves the click off the corner.
  const roads = {
    'the Next button': () => page.locator('#nextD').click(),
    'a click on its row': () => page.locator('.defect-item').nth(1).click(),
    'a click on its box': () => clickSheet(app, { x: (160 * 300) / 72 + 20, y: (60 * 300) / 72 + 20 }),
    'Enter in its note': async () => {
      await page.locator('#qv-sdn-note-input').click();
      // The newline is typed as Enter, which is the key under test here.
      await page.keyboard.type('drill\n');
    },
  };
  for (const [road, choose] of Object.entries(roads)) {
    await choose();
    // Pressed twice, so that the curtain is off again when the next road begins.
    for (const curtain of [true, false]) {
      await page.keyboard.press('c');
      expect(await page.evaluate(() => window.CMP.curtain.active), road).toBe(curtain);
    }
  }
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
  // The Enter in the loop above came too soon after other keys and left the dialog open. Only
  // after this pause is Enter taken as an answer, and the empty `done` below shows that this
  // answer approves nothing.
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
  await note.click();
  await page.keyboard.type('WRONG\n');
  await note.click();
  // Typed without selecting anything, so it has to land behind the words that are already there.
  await page.keyboard.type(', ASK\n');
  await expect(note).toHaveValue('WRONG, ASK');
  const { text } = await app.saved(() => app.press('#rib-export-csv'));
  expect(text).toContain('→ ""830"" | WRONG, ASK"');
});
