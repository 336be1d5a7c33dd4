import { expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { drawing } from '../../compare/fixtures/drawings';

test('Enter and Escape finish a note, and the next key is a shortcut again', async ({ app, page }) => {
  const squares = [60, 160].map((x) => ({ x, y: 60 }));
  await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares }]));
  for (const [position, key] of ['Enter', 'Escape'].entries()) {
    const row = page.locator(`.defect-item[data-idx="${position}"]`);
    await row.locator('.badge').click();
    await row.locator('input').click();
    for (const typed of ['o', 'k', key, 'n']) await page.keyboard.press(typed);
  }
  expect(await page.evaluate(() => window.DefectState.defects.map(({ note }) => note))).toEqual(['ok', 'ok']);
});

test('a note and a status stay with their difference when a new list arrives', async ({ app, page }) => {
  const { keyboard } = page;
  const [speck, ...squares] = [60, 160, 260].map((x) => ({ x, y: 60 }));
  const review = () => page.evaluate(() => window.DefectState.defects.map(({ status, note }) => `${status} ${note}`));
  const note = (position: number) => page.locator(`.defect-item[data-idx="${position}"] input`);
  const noise = await app.reach('#qv-noise-thresh');
  // The speck has 8 pixels. The focus stays where it is.
  const setNoise = (value: string) =>
    noise.evaluate((slider: HTMLInputElement, text) => {
      slider.value = text;
      for (const type of ['input', 'change']) slider.dispatchEvent(new Event(type, { bubbles: true }));
    }, value);
  await setNoise('15');
  await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares, specks: [speck] }]));

  await page.locator('.defect-item[data-idx="1"] .badge').click();
  await note(1).click();
  await keyboard.type('WRONG');
  const status = await page.locator('.defect-item[data-idx="1"] select').elementHandle();
  await setNoise('1');
  await keyboard.type(' HOLE');
  await settled(app);
  await keyboard.type(' SIZE');
  await status?.selectOption('Flagged');
  expect(await review()).toEqual(['Open ', 'Open ', 'Flagged WRONG HOLE SIZE']);

  await page.locator('.defect-item[data-idx="0"] .badge').click();
  await note(0).click();
  await keyboard.type('ASK');
  await setNoise('15');
  await settled(app);
  await keyboard.down('Shift');
  for (const key of 'x DESIGN') await keyboard.press(key);
  await keyboard.up('Shift');
  expect(await review()).toEqual(['Open ', 'Flagged WRONG HOLE SIZE']);
  expect(await page.evaluate(() => [window.CMP.swapped, window.CMP.mode])).toEqual([false, 'paper']);
});
