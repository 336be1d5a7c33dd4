/*
 * Drives the running page through real keys and pointer presses to check dialogs, number entry,
 * menus and right-click editing. A dialog's promise settles only when it is answered, so the tests
 * start `window.dialog` without awaiting it, act on the page, and await the answer last. Number
 * entry is tried both in dialogs, which refuse a bad value and stay open, and in ribbon fields,
 * which put the former value back.
 */
import { expect, test } from '#tests/driver';

test('dialogs queue, refuse a number out of bounds, and answer by field kind', async ({ app, page }) => {
  // Both dialogs are requested at once, so the second has to wait until the first is answered.
  const answers = page.evaluate(() =>
    Promise.all([
      window.dialog('First', [
        { type: 'number', id: 'count', label: 'Count', value: 1, min: 1, max: 9, step: 1 },
        { type: 'select', id: 'size', label: 'Size', options: ['A4', { label: 'Large', value: 'A0' }] },
        { type: 'checkbox', id: 'all', label: 'All pages', value: true },
        { type: 'textarea', id: 'note', label: 'Note', value: '5 ' },
        { type: 'symbols' },
      ]),
      window.dialog('Second', [{ id: 'name', label: 'Name' }]),
    ]),
  );
  // 10 is above the maximum of 9, so "First" must still be showing afterwards.
  await app.answer({ count: 10 });
  await expect(app.dialog).toContainText('First');
  await app.dialog.getByRole('button', { name: 'Ω' }).click();
  // 2.5 is accepted although the step is 1: the bounds refuse a number, the step does not.
  await app.answer({ count: 2.5, size: 'A0' });
  await expect(app.dialog).toContainText('Second');
  await page.keyboard.press('Escape');

  // A select answers with the option's value, not its label. `_modified` is false only for the
  // untouched check box; the symbol button turned the note from "5 " into "5 Ω". Escape answers
  // undefined.
  expect(await answers).toEqual([
    { count: 2.5, size: 'A0', all: true, note: '5 Ω', _modified: { count: true, size: true, all: false, note: true } },
    undefined,
  ]);
});

test('a dialog is confirmed by Enter on a closed list, and by Ctrl+Enter in a long text', async ({ app, page }) => {
  const answer = page.evaluate(() => window.dialog('List', [{ type: 'select', id: 'size', options: ['A4', 'A3'] }]));
  await expect(app.dialog.locator('select')).toBeFocused();
  await page.keyboard.press('Space');
  await expect(app.dialog.locator('select:open')).toBeVisible();
  // This Enter only picks A3 and closes the list; the next one, on the closed list, confirms the
  // dialog.
  await app.pressKeys('ArrowDown', 'Enter');
  await expect(app.dialog.locator('select')).toHaveValue('A3');
  await page.keyboard.press('Enter');
  expect(await answer).toMatchObject({ size: 'A3' });

  const text = page.evaluate(() => window.dialog('Text', [{ type: 'textarea', id: 'text' }]));
  await expect(app.dialog.locator('textarea')).toBeFocused();
  await app.pressKeys('1', 'Enter', '2', 'Control+Enter');
  expect(await text).toMatchObject({ text: '1\n2' });
});

test('a number field reads the marks of a typed or pasted number, in either notation', async ({ app, page }) => {
  // The braces and `void` keep the dialog's promise from being returned, as `evaluate` would wait
  // for an answer that this test never gives.
  await page.evaluate(() => {
    void window.dialog('Length', [{ type: 'number', id: 'length', label: 'Length', value: 7 }]);
  });
  const field = app.dialog.getByLabel('Length');
  // Where two different marks occur, the last is the decimal one, so "1.234,5" is 1234.5. A comma
  // that repeats before groups of three marks thousands, while a trailing or doubled point costs
  // nothing.
  const entries = {
    '12,5': 12.5,
    '1.234,5': 1234.5,
    '1,234.5': 1234.5,
    '1,234,567': 1234567,
    '1.234.567,8': 1234567.8,
    "1'234 567,5": 1234567.5,
    '1.250.': 1.25,
    '12..5': 12.5,
    '１２，５': 12.5,
    '–3': -3,
  };
  const inputMethod = await page.context().newCDPSession(page);
  // Leaves the text as an unfinished composition first, then commits it, as an input method does.
  const compose = async (text: string): Promise<void> => {
    await inputMethod.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    await page.keyboard.insertText(text);
  };
  for (const [entry, value] of Object.entries(entries)) {
    // Typing passes through half-written numbers such as "12,", while `insertText` delivers the
    // whole entry in one input event without key presses.
    const ways = {
      typed: () => page.keyboard.type(entry),
      pasted: () => page.keyboard.insertText(entry),
      composed: () => compose(entry),
    };
    for (const [way, enter] of Object.entries(ways)) {
      await field.selectText();
      await enter();
      expect(await field.evaluate((input: HTMLInputElement) => input.valueAsNumber), `${way} ${entry}`).toBe(value);
    }
  }
});

test('a dialog refuses a number whose comma may mark thousands or decimals', async ({ app, page }) => {
  const answer = page.evaluate(() => window.dialog('Length', [{ type: 'number', id: 'length', label: 'Length' }]));
  const field = app.dialog.getByLabel('Length');
  const refusal = () => field.evaluate((input: HTMLInputElement) => input.validationMessage);
  for (const enter of ['type', 'insertText'] as const) {
    await field.selectText();
    // No thousands group starts with a lone 0, so "0,125" has one reading, whereas "1,234" may be
    // 1234 or 1.234. On the second round this also shows that an earlier refusal is lifted.
    await page.keyboard[enter]('0,125');
    expect(await refusal()).toBe('');
    await field.selectText();
    await page.keyboard[enter]('1,234');
    expect(await refusal()).toBe('1,234 can be read in two ways: write 1234 or 1.234.');
    for (const entry of ['1/2', "5' 6", '12 7', '0.80 1.10', '12,5,3', '1.2.3', '1,234,56', '1.234,5,6']) {
      await field.selectText();
      await page.keyboard[enter](entry);
      expect(await refusal()).toBe(`${entry} is not a number.`);
    }
  }
  // The last refused entry is still in the field, so Enter must not close the dialog.
  await page.keyboard.press('Enter');
  await expect(field).toBeFocused();
  await field.selectText();
  await page.keyboard.type('1.234');
  await page.keyboard.press('Enter');
  expect(await answer).toMatchObject({ length: 1.234 });
});

test('a dialog refuses a fraction where a number is counted, and an emptied field that it cannot do without', async ({
  app,
  page,
}) => {
  const answer = page.evaluate(() =>
    window.dialog('Numbers', [{ type: 'number', id: 'start', label: 'Start', value: 1, whole: true, required: true }]),
  );
  const field = app.dialog.getByLabel('Start');
  // The empty entry types nothing, so Enter meets the field just as `fill` cleared it. That also
  // leaves it empty for the "12" typed after the loop.
  for (const entry of ['12,5', '']) {
    await field.fill('');
    await page.keyboard.type(entry);
    await page.keyboard.press('Enter');
    await expect(field).toBeFocused();
  }
  await page.keyboard.type('12');
  await page.keyboard.press('Enter');
  expect(await answer).toMatchObject({ start: 12 });
});

test('a field of a ribbon keeps its value where it would misread what is typed', async ({ app, page }) => {
  await app.showView('dxf');
  const field = await app.reach('#dxf-st-offset-val');
  const value = await field.inputValue();
  await field.selectText();
  await page.keyboard.type('1/2');
  await page.keyboard.press('Enter');
  await expect(app.toast).toHaveText('1/2 is not a number.');
  await expect(field).toHaveValue(value);
  await field.selectText();
  await page.keyboard.type('0,5');
  await page.keyboard.press('Enter');
  await expect(field).toHaveValue('0.5');

  await app.showView('edit');
  const pageNumber = await app.reach('#ePg');
  await pageNumber.selectText();
  // "2,5" is a readable number, so it is refused for its fraction and not for its notation.
  await page.keyboard.type('2,5');
  await page.keyboard.press('Enter');
  await expect(app.toast, 'a page has no fractions').toContainText('valid value');
  await expect(pageNumber).toHaveValue('1');

  await app.showView('compare');
  const opacity = await app.reach('#rib-mk-op');
  await opacity.selectText();
  await page.keyboard.type('1/2');
  await page.keyboard.press('Enter');
  await expect(opacity, 'also where it acts on every letter').toHaveValue('100');
  // The field could show 100 again while the setting had kept a partial reading such as 1 or 2, so
  // the setting is checked too.
  expect(await page.evaluate(() => window.QV_MEASURE.opacity)).toBe(1);
});

test('the context menu stays in the window, shows labels as text and runs by keyboard', async ({ app, page }) => {
  await page.evaluate(() =>
    window.showCtx(5000, 5000, [
      { l: 'Off', dis: true },
      { l: '<img src=x>', sub: [{ l: 'Inner', a: () => window.showToast('chosen') }] },
    ]),
  );
  await expect(page.locator('#ctxmenu')).toBeInViewport({ ratio: 1 });
  await expect(page.locator('#ctxmenu')).toContainText('<img src=x>');
  // The arrow skips the disabled "Off" and lands on the second item; the next key opens its
  // submenu and focuses "Inner", which Enter then presses.
  for (const key of ['ArrowDown', 'ArrowRight', 'Enter']) await page.keyboard.press(key);
  await expect(app.toast).toHaveText('chosen');
  await expect(page.locator('.menu')).toHaveCount(0);
});

test('a right-click in a text field offers the editing entries, and leaves it the focus', async ({ app, page }) => {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await app.pressKeys('Control+k');
  const field = page.locator('#qv-cmd-pal-input');
  await field.pressSequentially('triage');
  // Each step needs the one before: Cut takes the selected text, Paste brings it back from the
  // clipboard, and Undo reverts the paste.
  for (const [name, text] of [
    ['Select All', 'triage'],
    ['Cut', ''],
    ['Paste', 'triage'],
    ['Undo', ''],
  ]) {
    await field.click({ button: 'right', position: { x: 20, y: 10 } });
    const item = page.getByRole('menuitem', { name });
    // Hovering would move the focus to the item in an ordinary menu; here the field must keep it,
    // and its selection with it.
    await item.hover();
    await expect(field).toBeFocused();
    await item.click();
    await expect(field).toHaveValue(text);
  }
});
