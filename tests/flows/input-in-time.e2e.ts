/*
 * Sends keys, clicks and files while the page is busy, and checks that each takes effect later on
 * what it was meant for, or is refused with a message. Most tests raise a veil with
 * `window.busy(true)`, send the input and lower the veil; the input then runs in its turn, so
 * results are polled. Other delays come from an operation that stays unfinished until an event
 * arrives, and from files that open by themselves. Results are read from the page's own state or
 * from saved files, and later parts of a test build on what earlier parts left.
 */
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import { expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { drawing } from '../../src/features/compare/fixtures/drawings';
import { numberedPdf } from '../../src/features/pdf-studio/fixtures/documents';
import { textOfPage } from '../../src/features/pdf-studio/fixtures/readers';

/** Holds up whatever is asked for meanwhile, as a comment in a large file does. */
async function whileCommentIsWritten(page: Page, act: () => Promise<unknown>): Promise<void> {
  // The operation handed to `mutate` ends only when the `written` event arrives. Its promise must
  // not be returned: the call would wait for an event that is sent later, and the test would hang.
  await page.evaluate(() => {
    const written = new Promise((resolve) => addEventListener('written', resolve, { once: true }));
    void window.QE.mutate(() => written);
  });
  await act();
  // Lets the operation end, but does not wait for what was queued behind it. Callers have to poll
  // or wait for a status.
  await page.evaluate(() => dispatchEvent(new Event('written')));
}

/** As when it is opened in the file manager meanwhile. */
async function openFromOutside(page: Page, name: string): Promise<void> {
  const { bytes } = await numberedPdf(name);
  const file = { name, path: '', b64: Buffer.from(bytes).toString('base64') };
  // Not awaited, since the opening may be put off until the user has finished, and the test still
  // has to do that part.
  await page.evaluate((request) => void window.openExternal(request), file);
}

test('keys pressed behind the busy veil run afterwards, if they still mean the same', async ({ app, page }) => {
  const { keyboard } = page;
  // The number of pages, the current page counted from 0, and the tool.
  const state = () => page.evaluate(() => [window.QE.E.n, window.QE.E.cur, window.QE.E.tool]);
  await new PdfStudio(app).open(await numberedPdf('sheets.pdf', 5));
  // Each duplicate is awaited before the next key, so the 5 pages become 7 in two separate undo
  // steps. The two undos further down rely on that.
  for (const pages of [6, 7]) {
    await app.pressKeys('Control+d');
    await expect.poll(async () => (await state())[0]).toBe(pages);
  }

  await page.evaluate(() => window.busy(true));
  // The order matters: Ctrl+2 is the last of the three and leaves PDF Studio in view, so PageDown
  // turns its page, from index 0 to 1.
  for (const key of ['Control+1', 'Control+3', 'Control+2', 'PageDown']) await keyboard.press(key);
  await page.evaluate(() => window.busy(false));
  await expect.poll(state).toEqual([7, 1, 'select']);
  await expect(page.locator('#view-edit')).toBeVisible();
  await app.pressKeys('PageUp');

  await app.pressKeys('Control+f');

  await page.evaluate(() => window.busy(true));
  // The search field already has the focus, so its text arrives at once, veil or not. Only the
  // keys after it have to wait.
  await keyboard.type('bolt');
  await expect(page.locator('#fq')).toHaveValue('bolt');
  // Played in order, the two undos bring 7 pages back to 5, the deletion leaves 4, and `x` chooses
  // the redaction tool.
  for (const key of ['Escape', 'Control+z', 'Control+z', 'PageDown', 'PageDown', 'Control+Delete', 'x']) {
    await keyboard.press(key);
  }
  // Nothing may have run yet. Without this check the test would also pass if the veil held nothing
  // back.
  expect(await state()).toEqual([7, 0, 'select']);
  await page.evaluate(() => window.busy(false));
  // The page that is deleted is the one that the keys before have turned to.
  await expect.poll(state).toEqual([4, 1, 'redact']);
});

test('keys behind the veil act on what those before them bring up, and on nothing else', async ({ app, page }) => {
  test.slow();
  const studio = new PdfStudio(app);
  // `meanwhile` runs after the keys are pressed and before any of them has its turn. That is the
  // moment in which their target can change.
  const pressBehindVeil = async (keys: readonly string[], meanwhile?: () => Promise<unknown>) => {
    await page.evaluate(() => window.busy(true));
    for (const key of keys) await page.keyboard.press(key);
    await meanwhile?.();
    await page.evaluate(() => window.busy(false));
  };
  // One number for each open document, in the order of the tabs: how many annotations it has on
  // all its pages.
  const texts = () => page.evaluate(() => window.TABS.list.map(({ ann }) => Object.values(ann).flat().length));
  await studio.open(await numberedPdf('other.pdf'));
  // Gives the first document a second page that also reads "Sheet 1". The saved file is recognised
  // by this further down.
  await app.pressKeys('Control+d');
  await expect(studio.status).toHaveText('Duplicated page(s)');
  await studio.open(await numberedPdf('sheets.pdf', 3));
  await studio.chooseTool('text');
  await studio.click({ x: 100, y: 300 });
  await page.keyboard.type('12.5');
  // Ctrl+Enter finishes the text and `v` goes back to selecting, so that the next letters are keys
  // again and not text.
  await app.pressKeys('Control+Enter', 'v');

  // Both rotations are taken back, and the text from before stays.
  await pressBehindVeil(['PageDown', 'Control+r', 'PageDown', 'Control+r', 'Control+z', 'Control+z']);
  // Six operations take their time on a busy machine.
  await expect(studio.status).toHaveText('Undone page operation', { timeout: 60_000 });
  await app.idle();
  await expect.poll(texts).toEqual([0, 1]);
  // Ctrl+S must save the document that Ctrl+Tab brings up. Two pages reading "Sheet 1" prove that
  // it was `other.pdf`; the document shown before would give "Sheet 1" and "Sheet 2".
  const { path } = await app.saved(() => pressBehindVeil(['Control+Tab', 'Control+s']));
  expect([1, 2].map((number) => textOfPage(path, number))).toEqual(['Sheet 1', 'Sheet 1']);

  await app.pressKeys('Control+Tab');
  await expect(page).toHaveTitle('sheets.pdf * - Orvane Pro');
  const third = await numberedPdf('third.pdf', 2);
  // The keys are pressed over `sheets.pdf`, and `third.pdf` opens before their turn. They must be
  // reported and dropped, so the new document keeps its 2 pages. Its bytes cross into the page as
  // a plain list of numbers.
  await pressBehindVeil(['Control+Delete', 'Control+z'], () =>
    page.evaluate((bytes) => window.QE.openBytes(new Uint8Array(bytes), 'third.pdf'), [...third.bytes]),
  );
  await expect(app.toast).toContainText('Not carried out: Ctrl+Del, Ctrl+Z');
  expect(await page.evaluate(() => window.QE.E.n)).toBe(2);
  expect(await texts()).toEqual([0, 1, 0]);

  // Nor is a file added to another document than the one it was dropped on.
  await pressBehindVeil([], async () => {
    // The drop is made over `third.pdf`, then `fourth.pdf` opens with the same bytes. A count of 2
    // shows that the dropped page was not added to the newcomer.
    await app.drop([await numberedPdf('drop.pdf')], '#busy');
    await page.evaluate((bytes) => window.QE.openBytes(new Uint8Array(bytes), 'fourth.pdf'), [...third.bytes]);
  });
  await expect(app.toast).toContainText('drop the files again');
  expect(await page.evaluate(() => window.QE.E.n)).toBe(2);
});

test('a key belongs to the dialog that it was pressed in, whatever changes behind it', async ({ app, page }) => {
  await openPair(app, await drawing('a.pdf', [{}, {}]), await drawing('b.pdf', [{}, {}]));
  await app.pressKeys('F1');
  const dialog = page.locator('.qv-modal');
  await expect(dialog).toBeVisible();
  await page.evaluate(() => window.busy(true));
  await page.keyboard.press('Escape');
  // The page behind the dialog changes after Escape was pressed. The dialog itself is still the
  // same, so the key keeps its meaning and closes it.
  await page.evaluate(() => window.ACT.cPage(1));
  await page.evaluate(() => window.busy(false));
  await expect(dialog).toBeHidden();
});

test('no key approves a page that was not on screen when it was pressed', async ({ app, page }) => {
  const changed = { squares: [{ x: 60, y: 60 }] };
  await openPair(app, await drawing('a.pdf', [{}, {}]), await drawing('b.pdf', [changed, changed]));
  await settled(app);
  await page.evaluate(() => window.busy(true));
  // Shift+Space is pressed while page 1 is still on screen, but its turn comes when page 2 is. The
  // program therefore asks first, and the question names the page.
  for (const key of ['PageDown', 'Shift+Space']) await page.keyboard.press(key);
  await page.evaluate(() => window.busy(false));
  await expect(app.dialog).toContainText('on page 2?');
  // Enter takes the answer that has the focus. The status stays open, so that answer is not the
  // approval.
  await page.keyboard.press('Enter');
  const statuses = () => page.evaluate(() => window.DefectState.defects.map(({ status }) => status));
  expect(await statuses()).toEqual(['Open']);

  // Nor does one that the browser keeps while the page is turned.
  await page.keyboard.press('PageUp');
  await settled(app);
  // Both presses are sent without waiting for the first to be dealt with, so the second can reach
  // the browser while the page is still turning. No veil is involved this time.
  await Promise.all(['PageDown', 'Shift+Space'].map((key) => page.keyboard.press(key)));
  await expect.poll(() => page.evaluate(() => window.CMP.n)).toBe(2);
  await expect(app.dialog).toContainText('on page 2?');
  await page.keyboard.press('Enter');
  expect(await statuses()).toEqual(['Open']);
});

test('a press on the page behind the veil is made in its turn, and what is typed after it arrives', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('sheet.pdf'));
  await app.pressKeys('Control+d');
  await expect(studio.status).toHaveText('Duplicated page(s)');
  await page.evaluate(() => window.busy(true));
  // With no text tool chosen, this click changes nothing. The undo after it must still find the
  // duplicated page as the last step.
  await studio.click({ x: 100, y: 300 });
  await page.evaluate(() => window.busy(false));
  await page.keyboard.press('Control+z');
  await expect(studio.status).toHaveText('Undone page operation');
  await studio.chooseTool('text');
  await page.evaluate(() => window.busy(true));
  await studio.click({ x: 100, y: 300 });
  await page.keyboard.type('REV C');
  await page.keyboard.press('Control+Enter');
  await studio.click({ x: 100, y: 400 });
  await page.keyboard.type('12.5');
  await page.keyboard.press('Control+Enter');
  await page.keyboard.press('v');
  // Lies 10 and 5 points from where the second text was placed, so the double click opens that
  // one. The field showing "12.5" proves that click, text and tool change all ran in order.
  await studio.click({ x: 110, y: 405 }, { clickCount: 2 });
  await page.evaluate(() => window.busy(false));
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('12.5');
  await page.keyboard.press('Escape');
  // `toMatchObject` also compares the length of a list, so there are exactly two texts, in the
  // order in which they were typed.
  expect(await page.evaluate(() => window.QE.E.ann[0])).toMatchObject([{ text: 'REV C' }, { text: '12.5' }]);

  // Not on a page that looks otherwise by then.
  await studio.chooseTool('text');
  await page.evaluate(() => window.busy(true));
  // The rotation has its turn before the click, so the point clicked no longer shows what the user
  // saw. The letters fall with the click: run as shortcuts, `v` would have left the text tool.
  await page.keyboard.press('Control+r');
  await studio.click({ x: 100, y: 300 });
  await page.keyboard.type('vr');
  await page.evaluate(() => window.busy(false));
  await expect(app.toast).toContainText('What is on screen has changed meanwhile. Not carried out: V, R');
  expect(await page.evaluate(() => [window.QE.E.tool, window.QE.E.ann])).toEqual(['text', {}]);
});

test('what is typed while earlier input has its turn belongs to the field that is still to open', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('sheet.pdf'));
  await studio.chooseTool('text');
  await page.evaluate(() => window.busy(true));
  await studio.click({ x: 100, y: 300 });
  await page.keyboard.type('REV C');
  await page.keyboard.press('Control+Enter');
  await studio.click({ x: 100, y: 400 });
  await page.keyboard.type('12');
  // Each Enter that is played back raises the veil again, so the queue stops right after the first
  // text is finished. The listener has to be in place before the veil is lowered, as that starts
  // the playback.
  await page.evaluate(() => {
    addEventListener('keydown', ({ key }) => key === 'Enter' && window.busy(true), { capture: true });
    window.busy(false);
  });
  // Only the first text exists at this point. The second click and its "12" are still waiting.
  await expect.poll(() => page.evaluate(() => window.QE.E.ann[0])).toMatchObject([{ text: 'REV C' }]);
  // Typed while "12" is still in the queue. It has to line up behind it, so that the field ends up
  // with "12.5" and not with the parts swapped or lost.
  await page.keyboard.type('.5');
  await page.evaluate(() => window.busy(false));
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('12.5');
});

test('a slip in a text that no field has taken does not delete the text before', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('sheet.pdf'));
  await studio.chooseTool('text');
  await studio.click({ x: 100, y: 300 });
  await page.keyboard.type('10.5');
  await page.keyboard.press('Control+Enter');
  // Close to the first text, so the click meets that text and opens no field for a new one.
  await studio.click({ x: 105, y: 305 });
  await page.keyboard.type('11.65');
  // Two presses, one for each of the last two characters. They correct what was typed and must not
  // reach the "10.5" that the click has hit.
  for (const _ of '65') await page.keyboard.press('Backspace');
  expect(await page.evaluate(() => window.QE.E.ann[0])).toMatchObject([{ text: '10.5' }]);
  // The line break is sent as Enter, which would finish a text. With no field open, the user has
  // to be told so.
  await page.keyboard.type('11.65\n');
  await expect(app.toast, 'and not that it is saved').toHaveText(/^No text field is open/);
  // Shortcuts may follow one another as closely as letters.
  await page.keyboard.type('qv');
  expect(await page.evaluate(() => window.QE.E.tool)).toBe('select');
  await studio.chooseTool('text');
  await studio.click({ x: 105, y: 305 });
  // The counterpart: with nothing typed since the click, the same key does delete the text, and
  // the list is empty.
  await page.keyboard.press('Backspace');
  expect(await page.evaluate(() => window.QE.E.ann[0])).toEqual([]);

  // It asks for no text.
  await studio.chooseTool('cloud');
  await studio.drag({ x: 300, y: 300 }, { x: 400, y: 350 });
  await page.keyboard.type('A1');
  // Again a correction of what was just typed, so the cloud stays.
  await page.keyboard.press('Backspace');
  expect(await page.evaluate(() => window.QE.E.ann[0])).toMatchObject([{ t: 'cloud' }]);
});

test('pages are duplicated as often as was asked for, and a menu deletes none that was not shown', async ({
  app,
  page,
}) => {
  const count = () => page.evaluate(() => window.QE.E.n);
  // The menu is opened before the veil goes up and the item is chosen behind it, so the choice
  // refers to the page as it was when the menu appeared.
  const chooseBehindVeil = async (item: string, meanwhile: () => Promise<unknown>) => {
    await page.mouse.click(700, 500, { button: 'right' });
    await page.evaluate(() => window.busy(true));
    await page.getByRole('menuitem', { name: item }).click();
    await meanwhile();
    await page.evaluate(() => window.busy(false));
  };
  await new PdfStudio(app).open(await numberedPdf('sheets.pdf', 5));
  await page.evaluate(() => window.busy(true));
  // Two equal keys in the queue must not be merged into one: 5 pages become 7.
  for (const key of ['Control+d', 'Control+d']) await page.keyboard.press(key);
  await page.evaluate(() => window.busy(false));
  await expect.poll(count).toBe(7);
  await app.idle();
  await chooseBehindVeil('Duplicate page', async () => expect(await count()).toBe(7));
  await expect.poll(count).toBe(8);
  await app.idle();
  // The direct command deletes a page first, which takes 8 pages to 7. The menu's own deletion was
  // meant for a page that is no longer shown; had it run as well, 6 would be left.
  await chooseBehindVeil('Delete page', () => page.evaluate(() => window.ACT.op('del')));
  await expect(app.toast).toContainText('Please choose again');
  expect(await count()).toBe(7);
});

test('a drop behind the veil waits, and holds up no export', async ({ app, page }) => {
  await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares: [{ x: 60, y: 60 }] }]));
  await page.evaluate(() => window.busy(true));
  await app.drop([await drawing('c.pdf', [{}])], '.page-bar [data-drop-slot=B]');
  // Has to return although the drop is still waiting. If a waiting drop counted as unfinished
  // work, this line would hang behind the veil, and with it whatever else waits for the
  // comparison.
  await settled(app);
  // The slot still holds the old file, which shows that the drop has not slipped through.
  expect(await page.evaluate(() => window.CMP.names.B)).toBe('b.pdf');
  await page.evaluate(() => window.busy(false));
  await expect.poll(() => page.evaluate(() => window.CMP.names.B)).toBe('c.pdf');
});

test('a question or a file that comes up by itself waits for a pause in the typing', async ({ app, page }) => {
  const { keyboard } = page;
  const text = page.locator('#qv-inline-textarea');
  await new PdfStudio(app).open(await numberedPdf('plan.pdf', 2));
  await keyboard.press('t');
  await page.mouse.click(700, 400);
  await expect(text).toBeFocused();
  // A path makes the document look like a file on disk, and the replaced call reports 1000, 2000
  // and so on, so that each look finds a newer one. The counter sits on the page's body, where the
  // test can read it.
  await page.evaluate(() => {
    Object.assign(window.QE.E, { path: '/plans/plan.pdf' });
    // The file is newer each time somebody looks.
    window.native.mtime = async () => {
      document.body.dataset.looks = `${Number(document.body.dataset.looks ?? 0) + 1}`;
      return Number(document.body.dataset.looks) * 1000;
    };
  });
  const looks = () => page.evaluate(() => Number(document.body.dataset.looks ?? 0));
  let typed = '';
  // Types until the file has been looked at twice, so the program surely had a reason to ask while
  // keys were still coming in.
  while ((await looks()) < 2) {
    for (const key of ['h', 'o', 'l', 'e', 'Space']) await keyboard.press(key);
    typed += 'hole ';
  }
  await expect(app.dialog).toContainText('was changed by another program');
  await expect(page.locator('#dC')).toBeFocused();
  await keyboard.press('Escape');
  // The text holds every letter typed, so none of them went to the dialog, and Escape closed the
  // dialog without ending the text.
  await expect(text).toHaveValue(typed);

  await text.focus();
  // Puts the cursor behind the last word, because the final check expects the new words at the
  // end.
  await keyboard.press('End');
  // The file no longer looks newer, so the question does not come up again in the second half.
  await page.evaluate(() => {
    window.native.mtime = async () => 0;
  });
  await openFromOutside(page, 'next.pdf');
  await app.typeSteadily('and its ');
  // A pause in the middle of a text does not end it.
  await expect(app.toast).toContainText('next.pdf opens as soon as the text or shape in hand is finished');
  // The text goes on after the message has appeared. Only Ctrl+Enter finishes it, and only then
  // may `next.pdf` take over the window.
  await app.typeSteadily('chamfer');
  await keyboard.press('Control+Enter');
  await expect(page).toHaveTitle('next.pdf - Orvane Pro');
  expect(await page.evaluate(() => window.TABS.list[0].ann[0])).toMatchObject([{ text: `${typed}and its chamfer` }]);
});

test('a file that comes up by itself waits until an open form is answered', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('cnote');
  await studio.click({ x: 200, y: 200 });
  await page.keyboard.type('Check the pitch');
  // Asked for while the form is open. The wait after it matters: a file that held back only for a
  // short pause in the typing would open over the form, and the note would be lost.
  await openFromOutside(page, 'next.pdf');
  // Long enough to look like a pause in the work.
  await pause(1200);
  await app.answer();
  await expect(page).toHaveTitle('next.pdf - Orvane Pro');
  expect(await page.evaluate(() => window.TABS.list[0].comments.map(({ contents }) => contents))).toEqual([
    'Check the pitch',
  ]);
});

test('a file that comes up by itself waits until a shape is finished', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('poly');
  // Two corners only, at (100, 100) and (200, 200), so the shape is still unfinished when the file
  // arrives. The third corner and Enter complete it below.
  for (const corner of [100, 200]) await studio.click({ x: corner, y: corner });
  await openFromOutside(page, 'next.pdf');
  await expect(app.toast).toContainText('next.pdf opens as soon as the text or shape in hand is finished');
  await studio.click({ x: 100, y: 200 });
  await page.keyboard.press('Enter');
  await expect(page).toHaveTitle('next.pdf - Orvane Pro');
  // The shape has to be in the first document, where it was begun, and not in the one that opened
  // afterwards.
  expect(await page.evaluate(() => window.TABS.list[0].ann[0])).toMatchObject([{ t: 'poly' }]);
});

test('what is asked for while a comment is being written concerns what was on screen then', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  const { keyboard } = page;
  await studio.open(await numberedPdf('sheets.pdf', 5));
  await app.pressKeys('PageDown', 't');
  await whileCommentIsWritten(page, async () => {
    // An operation that has not finished yet already counts as unsaved work.
    expect(await page.evaluate(() => window.isDirty())).toBe(true);
    // Pressed with page 2 on screen, so it is page 2 that goes, although PageDown follows before
    // the deletion can run. The saved file shows this: "Sheet 2" is missing and "Sheet 3" is still
    // there.
    await keyboard.press('Control+Delete');
    await keyboard.press('PageDown');
  });
  await expect(studio.status).toHaveText('Deleted 1 page(s)');

  const { path } = await app.saved(() =>
    whileCommentIsWritten(page, async () => {
      await keyboard.press('Control+s');
      // Work goes on after Ctrl+S while the save is still waiting. The save must come through all
      // the same, with the four remaining pages.
      await studio.click({ x: 100, y: 300 });
      await keyboard.type('12.5');
    }),
  );
  expect([1, 2, 3, 4].map((number) => textOfPage(path, number))).toEqual(['Sheet 1', 'Sheet 3', 'Sheet 4', 'Sheet 5']);
});

test('a note that is written late leaves the selection and the last undo step to what was done since', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  // The texts of all comments joined together, and the number of shapes on the first page.
  const left = () =>
    page.evaluate(() => [window.QE.E.comments.map(({ contents }) => contents).join(), window.QE.E.ann[0]?.length]);
  await studio.open(await numberedPdf('sheet.pdf'));
  await studio.chooseTool('cnote');
  await studio.click({ x: 400, y: 200 });
  await page.keyboard.type('Check');
  // The note is confirmed first but held up, and two rectangles are drawn before it is written. It
  // therefore arrives last, although it was asked for first.
  await whileCommentIsWritten(page, async () => {
    await app.answer();
    await studio.chooseTool('rect');
    await studio.drag({ x: 100, y: 300 }, { x: 200, y: 350 });
    await studio.drag({ x: 100, y: 400 }, { x: 200, y: 450 });
  });
  await expect.poll(left).toEqual(['Check', 2]);
  // Removes the second rectangle, which was drawn last and is still selected. Had the late note
  // taken the selection, the comment would be gone instead.
  await app.pressKeys('Delete');
  await expect.poll(left).toEqual(['Check', 1]);
  // The first undo brings the deleted rectangle back, the second takes back the drawing of it: 1,
  // 2, 1. The note keeps its place in both, so its late arrival did not become the last step.
  await app.pressKeys('Control+z', 'Control+z');
  await expect(studio.status).toHaveText('Undone: Add rect');
  expect(await left()).toEqual(['Check', 1]);
});
