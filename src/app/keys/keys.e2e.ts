/*
 * Drives the running app to check the frame's keys from end to end: which of them act on a PDF,
 * which are left to a text field, and what a rebinding does to both the key and the hint in the
 * menu. The steps of each test build on one another, since page count, tool and bindings carry
 * over from step to step.
 */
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

  await keyboard.press('Control+d');
  await expect.poll(pageCount).toBe(4);
  await page.locator('.view:visible select:visible').first().focus();
  // The focus is on a select, which is no text field, so Ctrl+Z still undoes the duplicate: 4
  // pages go back to 3.
  await keyboard.press('Control+z');
  await expect.poll(pageCount).toBe(3);

  await app.pressKeys('Control+f');
  await keyboard.type('six words');
  // In the field, Ctrl+Home moves the caret to the start and Ctrl+Delete takes out "six". Whether
  // the space goes with it varies, hence the optional space in the pattern.
  for (const key of ['Control+Home', 'Control+Delete']) await keyboard.press(key);
  await expect(page.locator('#fq')).toHaveValue(/^ ?words$/);
  // Typing "six words" pressed x, the key for redact, and Ctrl+Delete would delete a page. Three
  // pages and the select tool show that neither reached the document.
  expect([await pageCount(), await tool()]).toEqual([3, 'select']);

  await keyboard.press('Control+Alt+w');
  await expect(app.dialog).toContainText('Watermark');
  await keyboard.press('Escape');

  await page.evaluate(() => window.ShortcutManager.setCustomKey('ed_watermark', 'f9'));
  await keyboard.press('Control+Alt+w');
  // That nothing opened cannot be waited for, so the palette is opened next: one modal in all
  // means the vacated key brought up no dialog.
  await keyboard.press('Control+k');
  await expect(page.locator('.qv-modal')).toHaveCount(1);
  await expect(app.dialog).toBeHidden();
});

test('a menu shows a key only while it runs that item', async ({ app, page }) => {
  const undoItem = page.getByRole('menuitem', { name: /^Undo/ });
  await app.press('[data-menu-key=Edit]');
  await expect(undoItem).toContainText('Ctrl+Z');
  await page.keyboard.press('Escape');

  // The rebindable table is asked before the frame's keys, so Ctrl+Z now leads to another command
  // and keyHint finds no key for Undo.
  await page.evaluate(() => window.ShortcutManager.setCustomKey('cmp_net_tracer', 'ctrl+z'));
  await app.press('[data-menu-key=Edit]');
  await expect(undoItem).toHaveText('Undo');
});
