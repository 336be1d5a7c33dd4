import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../../features/pdf-studio/fixtures/documents';

test("the frame's keys work on a PDF, and leave a field its own", async ({ app, page }) => {
  const { keyboard } = page;
  const pageCount = () => page.evaluate(() => window.QE.E.n);
  const tool = () => page.evaluate(() => window.QE.E.tool);
  await new PdfStudio(app).open(await numberedPdf('sheets.pdf', 3));

  await keyboard.press('x');
  expect(await tool()).toBe('redact');
  await keyboard.press('Escape');
  expect(await tool()).toBe('select');

  await app.pressKeys('Control+d');
  await expect.poll(pageCount).toBe(4);
  await app.pressKeys('Control+z');
  await expect.poll(pageCount).toBe(3);

  await app.pressKeys('Control+f');
  await keyboard.type('six words');
  for (const key of ['Control+Home', 'Control+Delete']) await keyboard.press(key);
  await expect(page.locator('#fq')).toHaveValue(/^ ?words$/);
  expect([await pageCount(), await tool()]).toEqual([3, 'select']);

  await keyboard.press('Control+Alt+w');
  await expect(app.dialog).toContainText('Watermark');
  await keyboard.press('Escape');

  await page.evaluate(() => window.ShortcutManager.setCustomKey('ed_watermark', 'f9'));
  await keyboard.press('Control+Alt+w');
  await keyboard.press('Control+k');
  await expect(page.locator('.qv-modal')).toHaveCount(1);
  await expect(app.dialog).toBeHidden();
});

test('a menu shows a key only while it runs that item', async ({ app, page }) => {
  const undoItem = page.getByRole('menuitem', { name: /^Undo/ });
  await app.press('[data-menu-key=Edit]');
  await expect(undoItem).toContainText('Ctrl+Z');
  await page.keyboard.press('Escape');

  await page.evaluate(() => window.ShortcutManager.setCustomKey('cmp_net_tracer', 'ctrl+z'));
  await app.press('[data-menu-key=Edit]');
  await expect(undoItem).toHaveText('Undo');
});

test('behind the busy veil keys start nothing, but typing, a question and Escape still work', async ({ app, page }) => {
  const { keyboard } = page;
  const state = () => page.evaluate(() => [window.QE.E.n, window.QE.E.tool, document.body.dataset.view]);
  await new PdfStudio(app).open(await numberedPdf('sheets.pdf', 3));
  await app.press('[data-op=dup]');
  await expect.poll(state).toEqual([4, 'select', 'edit']);
  await app.idle();
  await page.evaluate(() => window.busy(true));

  // Space would press the button that has the focus again.
  for (const key of ['Space', 'Control+d', 'x', 'Control+1', 'Control+k']) await keyboard.press(key);
  await expect(page.locator('.qv-modal')).toHaveCount(0);

  await page.evaluate(() => window.ACT.find());
  await keyboard.type('sheet');
  await expect(page.locator('#fc')).toContainText('of 4');
  const firstHit = await page.locator('#fc').innerText();
  for (const key of ['Control+d', 'Enter']) await keyboard.press(key);
  await expect(page.locator('#fc')).not.toHaveText(firstHit);
  await keyboard.press('Escape');
  await expect(page.locator('#fbar')).toBeHidden();

  const answer = page.evaluate(() => window.dialog('Locked', [{ type: 'password', id: 'word', label: 'Password' }]));
  await app.dialog.waitFor();
  await keyboard.type('secret\n');
  expect(await answer).toMatchObject({ word: 'secret' });

  await page.evaluate(() => window.busy(false));
  await app.pressKeys('x');
  await app.idle();
  expect(await state()).toEqual([4, 'redact', 'edit']);
});
