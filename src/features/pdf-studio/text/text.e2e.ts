/*
 * Drives the studio in a browser to check its work on text: typing, editing, ordered picking,
 * finding, selecting, and the menus. Each test opens its own document and acts through real clicks
 * and keys, or through `window.QE` where timing or setup calls for it. Results are read from the
 * status line, the records, the selection and the saved file. Points given to `at` count y
 * downwards, whereas `drawText` counts it upwards.
 */
import { PDFName, PDFString, StandardFonts } from '@cantoo/pdf-lib';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../fixtures/documents';
import { checkPdf, textOfPage } from '../fixtures/readers';
import { at, near, openDrawing, records, textArrived } from '../fixtures/text-drawing';

// The whole test lives in the gap between a page being shown and its text being known. Input in
// that gap is either refused with a message or kept and carried out later.
test('on a page whose text has not arrived no text is begun over it, and a drag selects it later', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  const [start, end] = await Promise.all([at(90, 295), at(300, 295)].map((point) => studio.toWindow(point)));
  // The page turn and the pointer events run in one `evaluate`, without a wait between them.
  // Separate driver calls would give the text time to arrive, and the gap under test would be
  // gone.
  const turnAnd = (button: string, ...events: [type: string, place: typeof start][]) =>
    page.evaluate(
      ([turn, pointers]) => {
        document.querySelector<HTMLElement>(turn)?.click();
        for (const [type, { x, y }] of pointers) {
          const pointer = { clientX: x, clientY: y, bubbles: true, cancelable: true };
          document.querySelector('#eov')?.dispatchEvent(new PointerEvent(type, pointer));
        }
      },
      [button, events] as const,
    );
  // A double click would begin a text on free paper. Whether the paper is free is not known yet,
  // so the studio must refuse and open no editor.
  await turnAnd('#eNext', ['dblclick', start]);
  await expect(studio.status).toHaveText('The page is still being drawn. Click again in a moment.');
  await expect(page.locator('#qv-inline-textarea')).toHaveCount(0);
  await textArrived(page);
  // Unlike the double click, the drag is not lost: its ends are kept, and the selection appears
  // once the text has been read.
  await turnAnd('#ePrev', ['pointerdown', start], ['pointermove', end], ['pointerup', end]);
  await expect(studio.status).toHaveText('The text of the page is still being read, and is selected in a moment.');
  await expect(page.locator('#selbar')).toBeVisible();
  // Without a selection this yields undefined instead of throwing, so it can also be polled.
  const selected = () => page.evaluate(() => window.QE.selInfo()?.txt);
  expect(await selected()).toBe('one two three');

  await test.step('also when the page is read anew in the midst of the drag, as a comment has been added', async () => {
    await page.evaluate(
      async ([from, to]) => {
        const send = (type: string, { x, y }: typeof from) =>
          document
            .querySelector('#eov')
            ?.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, bubbles: true, cancelable: true }));
        send('pointerdown', from);
        // Stops halfway, so that the page is read anew while the button is still down.
        send('pointermove', { ...from, x: (from.x + to.x) / 2 });
        // Not awaited, because the drag has to go on while the comment is still being added.
        void window.QE.addMarkup(0, 'Highlight', { x: 100, y: 180, w: 80, h: 20 }, '', '#ffe600');
        // An empty `titems` shows that the old text is gone and the new one has not come. The
        // timeout in each round lets the page's own work proceed; a bare loop would block it for
        // ever.
        while (window.QE.E.titems.length > 0) await new Promise((resolve) => setTimeout(resolve));
        send('pointermove', to);
        send('pointerup', to);
      },
      [start, end] as const,
    );
    // Polled, since the selection follows only when the text is back, some time after the pointer
    // was released.
    await expect.poll(selected).toBe('one two three');
  });

  await test.step('a click on a value waits for it then, and so does what is typed', async () => {
    await studio.chooseTool('edittext');
    await page.evaluate(async ({ x, y }) => {
      void window.QE.addMarkup(0, 'Highlight', { x: 100, y: 180, w: 80, h: 20 }, '', '#ffe600');
      // Waits for the same gap as in the drag above, so that the click meets a page without text.
      while (window.QE.E.titems.length > 0) await new Promise((resolve) => setTimeout(resolve));
      const press = { clientX: x, clientY: y, bubbles: true, cancelable: true };
      document.querySelector('#eov')?.dispatchEvent(new PointerEvent('pointerdown', press));
    }, start);
    // The keys are sent without waiting for the editor. The field must hold exactly `four`: no
    // letter lost, and nothing left of the value that was clicked.
    await page.keyboard.type('four');
    await expect(page.locator('#qv-inline-textarea')).toHaveValue('four');
  });
});

// Follows one text from typing to the saved file, by way of a list, a heading style, a symbol, a
// second edit and an undo.
test('text is typed, formatted, edited again and saved as real text', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  await studio.chooseTool('text');
  await studio.click(at(100, 500));
  await page.keyboard.type('deburr\nanodise');
  await app.press('#eListOl');
  await app.press('[data-wstyle=h2]');
  await app.press('[data-sym="±"]');
  // Goes on from the caret behind the inserted symbol, giving `anodise±1`. The space typed last is
  // missing from the record expected below.
  await page.keyboard.type('1 ');
  // Saving in the background must not end the typing: the editor keeps the focus, and the tab
  // still shows its dot for unsaved work.
  await page.evaluate(() => window.autosave());
  await expect(page.locator('#qv-inline-textarea')).toBeFocused();
  await expect(studio.tabs).toContainText('•');
  // Turning to another page ends the typing. The text must land on the page where it was begun,
  // and the page turned to must stay empty.
  await page.locator('#thumbs .th').nth(1).click();
  // The numbers come from the list button, while size 16 and bold come from the `h2` style.
  const typed = { text: '1. deburr\n2. anodise±1', x: near(100), y: near(500), size: 16, bold: true };
  expect(await records(page)).toMatchObject([typed]);
  expect(await records(page, 1)).toEqual([]);

  await page.locator('#thumbs .th').first().click();
  await studio.chooseTool('select');
  await studio.click(at(120, 508), { clickCount: 2 });
  // One step up takes the size from 16 to 18. What is typed next replaces the whole text, so the
  // record reads `ABC` alone.
  await app.press('#eFontInc');
  await page.keyboard.type('ABC');
  await page.keyboard.press('Control+Enter');
  expect(await records(page)).toMatchObject([{ text: 'ABC', size: 18 }]);
  // A single undo brings back both the wording and the size, as one visit to the editor is one
  // step of the history.
  await app.press('#eUndo');
  await expect(studio.status).toHaveText('Undone: Edit text annotation');
  expect(await records(page)).toMatchObject([typed]);

  const { path } = await studio.saveAs();
  checkPdf(path);
  // Looks for the text in the written file itself, so a mark that is merely painted on screen
  // would not pass. Pages count from 1 here, but from 0 in `records`.
  expect(textOfPage(path, 1)).toContain('2. anodise±1');
});

// Picks may be typed texts or words of the page. Each takes one line in the editing dialog, so a
// break within an entry is written as ↵ there.
test('an ordered selection keeps the order of picking, line for entry', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  await page.evaluate(() => window.QE.addAnn({ t: 'text', x: 100, y: 500, text: 'first\nsecond' }));
  await studio.chooseTool('multisel');
  // Picks the typed text, then `three`, `two` and `one`. The second click on `two` takes it out
  // again, which leaves text, three, one.
  for (const point of [at(110, 508), at(220, 292), at(160, 292), at(110, 292), at(160, 292)]) await studio.click(point);
  // Moves `one` ahead of `three`, which gives the order expected below.
  await page.locator('#osb-chips [title="Move earlier"]').last().click();
  expect(await page.evaluate(() => window.QE.getOrderedSelectionText('|'))).toBe('first\nsecond|one|three');

  await test.step('the head of the page can be scrolled out from under the bar', async () => {
    await page.locator('#eview').evaluate((view) => view.scrollTo(0, 0));
    // The gap between the lower edge of the bar and the upper edge of the sheet; it is negative
    // while the bar covers the head of the page.
    const clearance = async () => {
      const [bar, sheet] = await Promise.all(
        ['#qv-ordered-sel-bar', '#ecv'].map((id) => page.locator(id).boundingBox()),
      );
      return bar && sheet && sheet.y - (bar.y + bar.height);
    };
    await expect.poll(clearance).toBeGreaterThan(0);
  });

  await app.press('#osb-edit');
  // Three lines for three entries: the first holds a break, the second becomes `1`, and the third
  // is left empty.
  await app.answer({ v: 'first↵second\n1\n' });
  await expect(studio.status).toHaveText('Updated 3 items in exact 1→3 order.');
  await app.press('#osb-edit');
  // A second round over entries already edited must change their records and not add more. The
  // emptied third entry yields no text record, so two remain.
  await app.answer({ v: 'first↵2nd\nI\n' });
  await expect
    .poll(async () => (await records(page)).flatMap((ann) => (ann.t === 'text' ? [ann.text] : [])))
    .toEqual(['first\n2nd', 'I']);

  await studio.click(at(392, 350));
  await app.press('#osb-del');
  // The patch reaches from x 382 to 401, so it covers the word clicked at 392.
  const erased = { t: 'whiteout', x: near(382), y: near(339.5), w: near(19) };
  expect(await records(page)).toContainEqual(expect.objectContaining(erased));
  await page.evaluate(() => window.QE.commit());
  await expect(page.locator('#qv-ordered-sel-bar')).toBeHidden();
});

// Covers the search and its keys first, then selecting on a page whose text runs down the sheet.
test('find steps through the pages, and text of a turned page can be copied and highlighted', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  await app.press('#eFind');
  // A text is begun while the search still waits for the next letter.
  await page.evaluate(async () => {
    const field = document.querySelector<HTMLInputElement>('#fq');
    if (field) field.value = 'Sheet 3';
    field?.dispatchEvent(new Event('input'));
    window.QE.openInlineTextEditor({ x: 100, y: 500 });
    // Long enough for the delayed search to run while the editor is open. Only after that does the
    // check of the focus show that the search has not taken it away.
    await new Promise((resolve) => setTimeout(resolve, 400));
  });
  await expect(page.locator('#qv-inline-textarea')).toBeFocused();
  await page.keyboard.press('Escape');
  await page.locator('#thumbs .th').nth(1).click();
  await app.press('#eFind');
  await page.keyboard.type('SHEET');
  // The search ignores case and starts from the page shown. Each of the three pages has one hit,
  // so page 2 gives the second.
  await expect(page.locator('#fc')).toHaveText('2 of 3');
  await page.keyboard.press('F3');
  await expect(page.locator('#fc')).toHaveText('3 of 3');
  await (await app.reach('#ePg')).focus();
  await page.keyboard.press('Shift+F3');
  await expect(page.locator('#fc'), 'also from a field of the ribbon').toHaveText('2 of 3');
  await page.locator('#fq').focus();
  // From the second hit, two steps lead to the third and then round to the first, hence page 1.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 1 / 3');
  // The first of its three hits is on page 3, so the view has to turn there from page 1.
  await page.locator('#fq').fill('aa');
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 3 / 3');
  await expect(page.locator('#fc')).toHaveText('1 of 3');
  await page.keyboard.press('Escape');
  expect(await page.evaluate(() => window.QE.F.hits)).toEqual([]);

  await textArrived(page);
  // The text is turned, so the drag changes y alone, and the box must extend along y, from 100 to
  // 127.
  await studio.drag(at(500, 100), at(500, 128));
  expect(await page.evaluate(() => window.QE.selBoxes())).toMatchObject([{ y0: near(100), y1: near(127) }]);
  await studio.click(at(300, 300), { button: 'right' });
  await page.getByRole('menuitem', { name: 'Copy text' }).click();
  await expect(studio.status).toHaveText('Copied 2 characters');
  await studio.drag(at(500, 128), at(500, 155));
  await app.press('#sbHl');
  await app.answer();
  await expect(studio.status).toHaveText('Highlight added');
});

// Checks that a menu belongs to the item or page under the pointer and not to whatever was
// selected before.
test('the context menus act on what was clicked', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  const choose = async (name: string) => {
    // Always the same point: the first call places the stamp there, and the later ones open the
    // menu of that stamp.
    await studio.click(at(200, 600), { button: 'right' });
    await page.getByRole('menuitem', { name }).click();
  };
  await choose('Stamp: APPROVED');
  await choose('Edit text / formatting...');
  await app.answer({ text: 'RELEASED' });
  await expect.poll(() => records(page)).toMatchObject([{ text: 'RELEASED', x: near(200), y: near(600) }]);
  await choose('Delete item');
  expect(await records(page)).toEqual([]);

  const cards = page.locator('#thumbs .th');
  // Shift adds the second card to the first, so the menu opened on either speaks of two pages.
  await cards.nth(1).click({ modifiers: ['Shift'] });
  await cards.nth(1).click({ button: 'right' });
  await expect(page.locator('#ctxmenu')).toContainText('Delete 2 pages');
  await page.keyboard.press('Escape');
  // This card is outside the selection, so the menu is for page 3 alone and the view turns to it.
  await cards.nth(2).click({ button: 'right' });
  await expect(page.locator('#ctxmenu .menu-heading')).toHaveText('Page 3');
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 3 / 3');
});

// The bar floats over the page and may hide lines of text. A click on it is for its buttons, but a
// drag from it has to reach the text below.
test('a drag that begins on the selection’s bar selects the text beneath it', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('lines.pdf', 1, (document) => {
      // The last line is drawn at 600 - 16 × 11 = 424 from the bottom, which the drags below aim
      // at with y 364 from the top.
      for (let i = 0; i < 12; i++)
        document.getPage(0).drawText(`line ${i} of the notes`, { x: 100, y: 600 - 16 * i, size: 12 });
      // The tolerance begins before its size ends.
      document.getPage(0).drawText('12.50', { x: 400, y: 600, size: 12 });
      document.getPage(0).drawText('-0.02', { x: 428, y: 600, size: 6 });
      document.getPage(0).drawText('25.40', { x: 470, y: 600, size: 12 });
      // Two tolerances at the same x, 6.5 points apart in height, so only the height tells them
      // apart.
      document.getPage(0).drawText('+0.05', { x: 502, y: 605, size: 6 });
      document.getPage(0).drawText('-0.03', { x: 502, y: 598.5, size: 6 });
    }),
  );
  await textArrived(page);
  const selected = () => page.evaluate(() => window.QE.selInfo()?.txt ?? '');
  await studio.drag(at(101, 364), at(240, 364));
  expect(await selected()).toContain('line 11');
  // Ends at 442, within the tolerance that starts at 428. Both values are taken, with a space
  // between them though their boxes overlap.
  await studio.drag(at(401, 188), at(410, 188), at(442, 190));
  expect(await selected()).toBe('12.50 -0.02');
  await studio.drag(at(500, 184), at(508, 184), at(520, 184));
  expect(await selected(), 'one of two tolerances').toBe('+0.05');
  await studio.drag(at(101, 364), at(240, 364));
  const bar = await page.locator('#selbar').boundingBox();
  if (!bar) throw new Error('The bar is not shown.');
  const y = bar.y + bar.height / 2;
  const { x } = await studio.toWindow(at(101, 0));
  // Starts at the middle of the bar's height, level with the text it covers.
  await app.drag([
    { x, y },
    { x: x + 30, y },
  ]);
  expect(await selected()).toMatch(/^line [^1]/);
});

// Builds a drawing with metric and inch values at one spot, of which the viewer shows only the
// metric one.
test('of two values in one place, the one on a layer that is off is neither selected nor read', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('units.pdf', 1, (document) => {
      const { catalog, context } = document;
      const { node } = document.getPage(0);
      const [metric, inch] = ['mm', 'inch'].map((Name) =>
        context.register(context.obj({ Type: 'OCG', Name: PDFString.of(Name) })),
      );
      // Both layers are listed, but the default configuration turns `inch` off.
      catalog.set(PDFName.of('OCProperties'), context.obj({ OCGs: [metric, inch], D: { OFF: [inch] } }));
      // Gives the layers the names by which the `BDC` operators in the content refer to them.
      node.normalizedEntries().Resources.set(PDFName.of('Properties'), context.obj({ metric, inch }));
      // A form that is on a layer by itself has no mark among the texts.
      const form = context.stream('', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 9, 9], OC: inch });
      const font = node.newFontDictionary('F', document.embedStandardFont(StandardFonts.Helvetica).ref);
      // Each call yields the same position, so the two values lie exactly on top of each other.
      const text = (value: string) => `BT ${font} 12 Tf 100 592 Td (${value}) Tj ET`;
      const content = `${node.newXObject('Form', context.register(form))} Do
        /OC /metric BDC ${text('25.40')} EMC /OC /inch BDC ${text('1.000')} EMC`;
      node.addContentStream(context.register(context.stream(content)));
    }),
  );
  await textArrived(page);
  await studio.drag(at(101, 196), at(128, 196));
  expect(await page.evaluate(() => window.QE.selInfo()?.txt)).toBe('25.40');
  // The hidden value must be missing from the exported text too, hence the blank line straight
  // after `25.40`. The search below must not find it either.
  expect((await app.saved(() => app.press('[data-op=text]'))).text).toContain('Sheet 1\n25.40\n\n');
  await app.press('#eFind');
  await page.keyboard.type('1.000');
  await expect(page.locator('#fc')).toHaveText('No matches');
});
