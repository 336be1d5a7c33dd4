/*
 * Drives the PDF studio in a browser through retyping page text, by the dialog and by the field on
 * the page, and by typing new text. A test opens a drawing made in memory, waits with textArrived
 * where it goes on with the page's text, then acts through PdfStudio and reads back the records,
 * the status line or the saved file. Drawings count heights up from the bottom of a sheet 792
 * high, clicks down from its top, so a baseline at 592 is 200 for the mouse. Records are polled
 * after many edits, as an edit may be placed some time after the key that ended it.
 */
import { writeFile } from 'node:fs/promises';
import {
  clip,
  degrees,
  endPath,
  popGraphicsState,
  pushGraphicsState,
  rectangle,
  rgb,
  StandardFonts,
} from '@cantoo/pdf-lib';
import type { Download } from '@playwright/test';
import { boxOfPoints, toRadians } from '#core/geometry';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../../fixtures/documents';
import { renderPage, textOfPage } from '../../fixtures/readers';
import { at, near, openDrawing, records, textArrived } from '../../fixtures/text-drawing';

test('the page’s own text is replaced in its own colour and along its own direction', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  // The run reads "10 x 10" and holds the value twice. The drag begins at the second one, and
  // editFromSelection hands that offset on, so the search for "10" answers 5 and not 0. Without
  // the offset, the new value would land on the first one, at the left end of the run.
  await studio.drag(at(153, 192), at(170, 192), at(260, 192));
  await app.press('#sbEd');
  await expect(page.locator('#dlg textarea')).toHaveValue('10');
  await page.keyboard.type('12');
  await app.answer();
  await expect(studio.status).toHaveText('Text updated. Press Ctrl+Z to undo or Save to keep.');
  // An array given to toMatchObject must agree in length too, so these are the sole records: the
  // cover first, then the text that lies over it.
  expect(await records(page)).toMatchObject([
    { t: 'whiteout', x: near(153), color: '#ffffff' },
    { text: '12', x: near(152), y: 179.6, size: 24, color: '#ff0000' },
  ]);

  await studio.click(at(120, 292), { clickCount: 2 });
  // Enter on a text that was not touched ends the edit by way of isAsFound, so the two records of
  // the dialog edit are still the whole list.
  await page.keyboard.press('Enter');
  expect(await records(page)).toHaveLength(2);
  await studio.click(at(120, 292), { clickCount: 2 });
  await page.keyboard.type('four\n');
  await expect(studio.status).toHaveText('PDF text updated in-place. Press Ctrl+Z to undo or Save to keep.');
  await page.keyboard.press('Control+z');
  await expect(studio.status).toHaveText('Undone: In-place PDF text edit');

  await studio.chooseTool('edittext');
  await studio.click(at(392, 350));
  await page.keyboard.type('25.80\n');
  // The angle has to come from the run itself: -90 is text that reads up the sheet.
  await expect
    .poll(async () => (await records(page)).at(-1))
    .toMatchObject({ text: '25.80', angle: -90, y: near(400) });
  await page.keyboard.press('Control+z');
  expect(await records(page)).toHaveLength(2);

  await studio.chooseTool('select');
  await studio.click(at(165, 192), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('12');
  await page.keyboard.press('Enter');
  await expect(page.locator('#qv-inline-textarea')).toHaveCount(0);
  // One undo must take back the dialog edit, cover and text together, because editItems pushes its
  // state once before it adds them. Had the Enter on the unchanged "12" pushed a step, this undo
  // would be spent on it and two records would be left.
  await app.press('#eUndo');
  expect(await records(page), 'a look at the text took no step').toEqual([]);
});

test('values are changed one after the other, each with a click and without a pause', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('plate.pdf', 1, (document) => {
      // Baselines stand at 592 - 40 * i, which is 200 + 40 * i from the top. The clicks at 196 +
      // 40 * i therefore hit the digits 4 above the baseline; for i = 4 that is 356.
      for (const i of [1, 2, 3, 4])
        document.getPage(0).drawText(`${i}0.5`, { x: 100, y: 592 - 40 * i, size: 12, color: rgb(0.6, 0.6, 0.6) });
    }),
  );
  await textArrived(page);
  const texts = async () => (await records(page)).flatMap((ann) => (ann.t === 'text' ? [ann.text] : []));
  await studio.chooseTool('edittext');
  for (const i of [1, 2, 3, 4]) {
    await studio.click(at(110, 196 + 40 * i));
    await page.keyboard.type(`${i}0.75`);
  }
  // Tab ends the last edit, so the letters typed next must not reach "40.75". They must not work
  // as shortcuts either: v would choose the select tool, and the check after the loop wants
  // edittext still on.
  await page.keyboard.press('Tab');
  await page.keyboard.type('vrm');
  await expect.poll(texts).toEqual(['10.75', '20.75', '30.75', '40.75']);
  // Whoever saves goes on as soon as the file is there, or before.
  for (const i of [1, 2, 3]) {
    // The wait for the download is set up before the keys are pressed, as the event could
    // otherwise pass unheard. The first round does not wait at all, so its next click may come
    // while the save is still running.
    if (i > 1) await Promise.all([page.waitForEvent('download'), page.keyboard.press('Control+Shift+s')]);
    else await page.keyboard.press('Control+s');
    await studio.click(at(110, 196 + 40 * i));
    await page.keyboard.type(`${i}1.5`);
    await studio.click(at(110, 356));
    await page.keyboard.type(`4${i}.5\n`);
    // Exactly two texts, so the values typed before the save are no longer records. With i = 2
    // that leaves "21.5" and "42.5".
    await expect.poll(texts).toEqual([`${i}1.5`, `4${i}.5`]);
  }
  await expect(page.locator('[data-t=edittext].on'), 'letters are no shortcuts then').not.toHaveCount(0);
  const saved: Download[] = [];
  page.on('download', (download) => saved.push(download));
  for (const i of [1, 2, 3, 4]) {
    await studio.click(at(110, 196 + 40 * i));
    await page.keyboard.type(`${i}2.25`);
    if (i % 2 === 0) await page.keyboard.press('Control+s');
  }
  await page.locator('#eSaveAs').click();
  // Saves follow the second and the fourth value, and the button makes the third. The last file
  // has to hold the four values, also those typed before an earlier save.
  await expect.poll(() => saved.length).toBe(3);
  expect(textOfPage(await saved[2].path(), 1).split(/\s+/)).toEqual(
    expect.arrayContaining(['12.25', '22.25', '32.25', '42.25']),
  );
});

test('new text takes the style that the ribbon shows, and the click that finishes it begins no other', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  const last = async () => (await records(page)).at(-1);
  const editor = page.locator('#qv-inline-textarea');
  await studio.chooseTool('edittext');
  await studio.click(at(110, 190));
  await page.keyboard.type('12 x 12');
  // With this tool a click on an empty place would open an empty field. Here an edit is still
  // open, so the click is used up in ending it.
  await studio.click(at(300, 600));
  await expect(editor, 'beside a value').toHaveCount(0);
  await expect(page.locator('#eFontSizePreset')).toHaveValue('24');

  await studio.chooseTool('text');
  await studio.click(at(300, 400));
  await page.keyboard.type('RED');
  await studio.click(at(300, 600));
  await expect(editor).toHaveCount(0);
  // The ribbon took over size and colour from the value edited before, and startingState gives a
  // new text the ribbon's fields.
  expect(await last(), 'as the value that was edited').toMatchObject({ text: 'RED', size: 24, color: '#ff0000' });
  await app.pressKeys('Control+z', 'Escape');

  await page.locator('[data-wstyle=callout]').first().click();
  await studio.click(at(300, 400));
  await page.keyboard.type('NOTE');
  await studio.click(at(300, 600));
  expect(await last()).toMatchObject({ text: 'NOTE', size: 12, bold: true, color: '#92400e', bgBox: true });
  await app.pressKeys('v');
  await expect(page.locator('[data-t=select].on'), 'a letter is a shortcut again').not.toHaveCount(0);

  // The note before this had a box. For text of the page, startingState lays the run's own
  // lettering over the style, so the box must not pass on to "four".
  await studio.chooseTool('edittext');
  await studio.click(at(110, 290));
  await page.keyboard.type('four');
  await studio.click(at(110, 190));
  await expect(editor, 'the next value opens at once').toHaveValue('12 x 12');
  expect((await records(page)).find((ann) => ann.t === 'text' && ann.text === 'four')).toMatchObject({ bgBox: false });
});

test('typing goes on after the view was changed with a button or a tab', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  await studio.chooseTool('edittext');
  await studio.click(at(392, 350));
  // One v is typed after each control, so four controls must give "vvvv". A control that kept the
  // focus would leave a letter out, or let it work as the shortcut for the select tool.
  for (const control of ['#eHudZi', '#eThumbBtn', '.view:visible .qv-tab-btn >> nth=1', '#est']) {
    await page.locator(control).click();
    await page.keyboard.type('v');
  }
  // Escape is meant for the list alone. The text typed so far has to outlive it, and the keys
  // after it must reach the field again.
  const closeZoomList = async () => {
    await page.locator('#eZoomPreset').click();
    await page.keyboard.press('Escape');
  };
  await closeZoomList();
  await page.keyboard.type('1.5');
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('vvvv1.5');
  // Enter comes straight after the list was closed, so it must end the edit and not open the list
  // once more.
  await closeZoomList();
  await page.keyboard.press('Enter');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: 'vvvv1.5' });
});

test('neither the bar nor the enlarged text of an edit takes the click on the next value', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  const pins = [103, 104, 105, 106, 107, 108];
  await studio.open(
    await numberedPdf('pins.pdf', 1, (document) => {
      // Six numbers stand 8 apart at size 5. The baseline of number i is 292 - 8 * i from the top,
      // and the click at 290 - 8 * i lies 2 above it, so a bar or a field reaching over the next
      // row would catch it.
      for (const [i, pin] of pins.entries())
        document.getPage(0).drawText(String(pin), { x: 100, y: 500 + 8 * i, size: 5 });
      // Ordinates, whose letters almost touch.
      for (const x of [307, 314, 321])
        document.getPage(0).drawText(String(x), { x, y: 500, size: 9.2, rotate: degrees(90) });
    }),
  );
  await textArrived(page);
  await studio.chooseTool('edittext');
  // Turned by 90 degrees, these read upwards and their letters stand to the left of x, hence the
  // click at x - 3. They start at 292, so 284 is a little way into the text.
  for (const x of [307, 314, 321]) {
    await studio.click(at(x - 3, 284));
    await expect(page.locator('#qv-inline-textarea')).toHaveValue(String(x));
    await page.keyboard.type(String(x + 1));
  }
  for (const [i, pin] of pins.entries()) {
    await studio.click(at(104, 290 - 8 * i));
    await page.keyboard.type(String(pin + 100));
  }
  const field = page.locator('#qv-inline-textarea');
  const bar = page.locator('.qv-inline-drag-lbl');
  // No page lies under the bar here, so that the click only ends the edit.
  await bar.click();
  await expect(field).toHaveCount(0);
  const texts = async () => (await records(page)).flatMap((ann) => (ann.t === 'text' ? [ann.text] : []));
  // The records keep the order of the edits: the three ordinates, then the pins from 203 to 208. A
  // click that went to the bar or to the old field would leave one of them out.
  await expect.poll(texts).toEqual(['308', '315', '322', ...pins.map((pin) => String(pin + 100))]);
  // A click that misses the value opens an empty field, which lies over it.
  await studio.click(at(98, 233));
  await expect(field).toHaveValue('');
  // The last pin has its baseline at 292 - 40 = 252, so this point is on its digits. The empty
  // field opened just before lies over them, yet the click has to reach the value beneath.
  await studio.click(at(104, 248.5));
  await expect(field).toHaveValue('208');
  const places = async () => Promise.all([field, bar].map(async (part) => (await part.boundingBox())?.x ?? 0));
  const [fieldBefore, barBefore] = await places();
  await bar.dragTo(page.locator('#ewrap'), { targetPosition: { x: 300, y: 500 } });
  const [fieldAfter, barAfter] = await places();
  // The bar can be pulled out of the way, but the field belongs to a value of the page and must
  // keep the very same x.
  expect([fieldAfter === fieldBefore, barAfter === barBefore], 'the value stays').toEqual([true, false]);
});

test('slanted text on a turned page is edited where it stands, on screen and in the saved file', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const drawing = await numberedPdf('slanted.pdf', 1, (document) => {
    const sheet = document.getPage(0);
    // The sheet is turned 90 degrees clockwise and the text 120 the other way, which leaves a rise
    // of 30 degrees on the screen. Text and sheet are thus turned by different amounts, and mixing
    // them up would show.
    sheet.setRotation(degrees(90));
    sheet.drawText('NHNHNH', { x: 300, y: 300, size: 20, rotate: degrees(120) });
  });
  const path = test.info().outputPath('slanted.pdf');
  await writeFile(path, drawing.bytes);
  await studio.open(drawing);
  await textArrived(page);
  const { x, base, angle = 0 } = await page.evaluate(() => window.QE.E.titems[1]);
  // Goes 40 along the writing direction, near the middle of six capitals at size 20, and 5 up from
  // the baseline to meet the letters.
  const middle = at(x + 40 * Math.cos(toRadians(angle)), base + 40 * Math.sin(toRadians(angle)) - 5);
  await studio.chooseTool('edittext');
  await studio.click(middle);
  // N and H are equally wide in Helvetica, and both texts have three of each. The new text should
  // thus fill the same box with about the same amount of ink, which is what the two pictures are
  // compared for.
  await page.keyboard.type('HNHNHN\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: 'HNHNHN', angle });
  /** Around all that is drawn in the middle of the sheet. */
  const inkOf = (file: string) => {
    // There are three bytes for a pixel, so pixel i starts at 3 * i. Its red value under 128
    // counts as ink, and the first 150 columns and rows are left out to keep other marks of the
    // sheet from widening the box.
    const { width, rgb: channels } = renderPage(file, 1);
    const dark = Array.from({ length: channels.length / 3 }, (_, i) => ({ x: i % width, y: Math.floor(i / width) }))
      .filter(({ x: column, y }, i) => channels[3 * i] < 128 && column > 150 && y > 150)
      .map(({ x: column, y }) => ({ x: column, y }));
    return { ...boxOfPoints(dark), count: dark.length };
  };
  const [before, after] = [inkOf(path), inkOf((await studio.saveAs()).path)];
  // toBeCloseTo allows half of ten to the power of minus the precision. With -0.7 that is about
  // 2.5 pixels for a side of the box, and with 0.8 below about 8 percent for the amount of ink.
  for (const side of ['minX', 'minY', 'maxX', 'maxY'] as const) expect(after[side] - before[side]).toBeCloseTo(0, -0.7);
  expect(after.count / before.count).toBeCloseTo(1, 0.8);
});

test('what is seen is edited, and not the name for searching that lies hidden over it', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('parts.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.drawText('C3', { x: 100, y: 592, size: 10 });
      const font = sheet.node.newFontDictionary('Hidden', document.embedStandardFont(StandardFonts.Helvetica).ref);
      // Mode 3 of Tr draws neither fill nor outline, so both names can be found but not seen. The
      // first starts at 96 and lies over the visible "C3"; Td counts from the start of the line
      // before, which puts the second at 196.
      const names = `BT 3 Tr ${font} 12 Tf 96 591 Td (COC3) Tj 100 0 Td (PAC301) Tj ET`;
      sheet.node.addContentStream(document.context.register(document.context.stream(names)));
    }),
  );
  await textArrived(page);
  await studio.chooseTool('edittext');
  await studio.click(at(106, 196));
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('C3');
  await page.keyboard.type('C4\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: 'C4' });
  // Nothing but the hidden "PAC301" stands here, so the click must count as one on an empty place.
  await studio.click(at(210, 196));
  await expect(page.locator('#qv-inline-textarea'), 'a pad').toHaveValue('');
});

test('an edit that ends before its letters have been looked at is placed all the same, and undo waits for it', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  const isVeiled = await page.evaluate(async () => {
    const { QE } = window;
    // Both edits are opened and ended in one go, with no pause in which their letters could be
    // looked at.
    for (const text of ['10 x 10', 'one two three']) {
      QE.openInlineTextEditor({ mode: 'pdfItem', item: QE.E.titems.find(({ str }) => str === text) });
      const field = document.querySelector<HTMLTextAreaElement>('#qv-inline-textarea');
      if (field) field.value = '12';
      QE.commitInlineTextEditor();
    }
    // Undo is asked for while the edits may still be on their way. It has to wait for them and
    // take back the second alone; acting at once, it would find no step, and both edits would be
    // placed after it.
    document.querySelector<HTMLElement>('#eUndo')?.click();
    // Two frames give a busy veil the time to be drawn, so that a hidden one is a real answer.
    for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
    return document.querySelector('#busy')?.checkVisibility();
  });
  expect(isVeiled, 'the next value can be clicked meanwhile').toBe(false);
  await expect(studio.status).toHaveText('Undone: In-place PDF text edit');
  expect(await records(page)).toMatchObject([{ t: 'whiteout' }, { text: '12', color: '#ff0000' }]);
});

test('an edited text reads as the page shows it, before and after it is saved', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('bores.pdf', 1, (document) => {
      document.getPage(0).drawText('REV C', { x: 100, y: 592, size: 16 });
      document.getPage(0).drawText('10.5 H7 THRU', { x: 170, y: 592, size: 16 });
    }),
  );
  await textArrived(page);
  const select = async () => {
    await studio.chooseTool('select');
    await studio.drag(at(90, 194), at(150, 194), at(290, 194));
    return page.evaluate(() => window.QE.selInfo()?.txt.trim());
  };
  // Covers the sheet from 165 to 195 and so lies over the start of the second text at 170. It is
  // added before the edit, yet the whiteouts must come ahead of it in the records.
  await page.evaluate(() => window.QE.addAnn({ t: 'rect', x: 165, y: 170, w: 30, h: 30 }));
  expect(await select()).toBe('REV C 10.5 H7 THRU');
  await app.press('#sbEd');
  // One line for two runs is matched by its wording in linesFor. No run reads "12.5 H7" yet, so
  // nothing is answered and the dialog comes back.
  await app.answer({ v: '12.5 H7' });
  await expect(app.dialog, 'of which of the two texts is the line?').toContainText('Edit PDF Text In-Place');
  await app.answer({ v: 'REV D\n12.5 H7' });
  const kinds = (await records(page)).map(({ t }) => t).join();
  expect(kinds, 'nothing that was added is covered').toMatch(/^(whiteout,)+rect,text,text$/);
  expect(await select()).toBe('REV D 12.5 H7');
  await studio.chooseTool('fai');
  await studio.click(at(232, 194));
  await expect(app.dialog.locator('[name=req]')).toHaveValue('12.5 H7');
  await page.keyboard.press('Escape');
  await studio.chooseTool('select');
  await studio.click(at(110, 196));
  await page.keyboard.press('Delete');
  expect((await records(page)).at(-1), 'the other value stays as edited').toMatchObject({ text: '12.5 H7' });

  await studio.open(await studio.saveAs());
  await textArrived(page);
  // Deleting "REV D" gave its place back to the page's own "REV C", while the other edit went into
  // the file.
  expect(await select()).toBe('REV C 12.5 H7');
  await app.press('#sbEd');
  // The same single line now matches the second run. linesFor gives an empty text for the first
  // and "12.5 H7" for the second, so just the first is edited and covered.
  await app.answer({ v: '12.5 H7' });
  const covers = (await records(page)).map((ann) => ann.t === 'whiteout' && ann.x < 160);
  expect(new Set(covers), 'a line that is taken out moves no other').toEqual(new Set([true]));
  await app.pressKeys('Control+z');
  await studio.click(at(190, 196), { clickCount: 2 });
  await page.keyboard.type('12.5 H7 BLIND\n');
  const rooms = (await records(page)).flatMap((ann) => (ann.t === 'text' ? [ann.room] : []));
  // Counted from the start at 170, this reaches to about 607. If the covered "THRU" were still a
  // neighbour, the room would end near 230.
  expect(rooms, 'a covered word takes no room, so it ends with the sheet').toEqual([expect.closeTo(437, 0)]);
  await app.pressKeys('Control+z');
  expect(await select()).toBe('REV C 12.5 H7');
  await app.press('#sbEd');
  await app.answer({ v: 'REV Ω\n12.5 H7' });
  const texts = (await records(page)).flatMap((ann) => (ann.t === 'text' ? [ann.text] : []));
  // Two lines for two runs are taken in order. The second equals its run and no style was changed,
  // so editItems passes over it.
  expect(texts, 'what was not changed is left alone').toEqual(['REV Ω']);
  await app.press('#eFind');
  await page.keyboard.type('10.5');
  await expect(page.locator('#fc')).toHaveText('No matches');
  const extracted = (await app.saved(() => app.press('[data-op=text]'))).text;
  expect(extracted).not.toContain('10.5');
  expect(extracted, 'each stands in its place on the line, whichever was drawn last').toMatch(/REV Ω\s+12\.5 H7/);

  // None of the PDF's own faces has the sign, so it makes the text a picture.
  const pictured = await studio.saveAs();
  expect(textOfPage(pictured.path, 1)).toMatch(/REV\s+Ω/);
  await studio.open(pictured);
  await textArrived(page);
  expect(await select()).toBe('REV Ω 12.5 H7');
  await studio.chooseTool('edittext');
  await studio.click(at(110, 196));
  await page.keyboard.press('Delete');
  await page.keyboard.press('Enter');
  const { width, rgb } = renderPage((await studio.saveAs()).path, 1);
  // Cuts out rows 183 to 202 and columns 98 to 159, where the text stood with its baseline at 200.
  // One dark pixel left of a letter would pull the minimum below 200.
  const letters = Array.from({ length: 20 }, (_, y) =>
    rgb.subarray(3 * (width * (183 + y) + 98), 3 * (width * (183 + y) + 160)),
  );
  expect(Math.min(...letters.flatMap((row) => [...row])), 'the picture is covered').toBeGreaterThan(200);
});

test('an edited value in a close table is selected and edited as itself, never its neighbour', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('items.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.setRotation(degrees(90));
      for (const [i, item] of ['4', '17', '6'].entries()) {
        // The turned sheet swaps the axes: a text at x = 210, y = 100 appears at 100 across and
        // 210 down. The three values read upright in rows 10 apart at size 9, and a click at 207
        // means "17".
        sheet.drawText(item, { x: 200 + 10 * i, y: 100, size: 9, rotate: degrees(90) });
      }
    }),
  );
  await textArrived(page);
  const selected = () => page.evaluate(() => window.QE.selInfo()?.txt.trim());
  await studio.chooseTool('edittext');
  await studio.click(at(102, 207));
  await page.keyboard.type('90\n');
  await studio.chooseTool('select');
  await studio.drag(at(95, 207), at(115, 207));
  expect(await selected()).toBe('90');
  await studio.drag(at(101, 207), at(115, 207));
  expect(await selected(), 'the drag began on the value').toBe('90');
  const [{ x0, y0, x1, y1 }] = await page.evaluate(() => window.QE.selBoxes());
  // Two digits at size 9 are about 10 wide, so the box runs from 100 to 110 and is centred on the
  // value's own row.
  expect([x0, x1, (y0 + y1) / 2]).toEqual([near(100), near(110), near(207)]);

  await app.press('#sbEd');
  await expect(page.locator('#dlg textarea')).toHaveValue('90');
  // The value is a placed record by now, so editItems replaces that record. Covering it and adding
  // another would leave two texts.
  await app.answer({ v: '70' });
  const texts = async () => (await records(page)).flatMap((ann) => (ann.t === 'text' ? [ann.text] : []));
  expect(await texts()).toEqual(['70']);
  await studio.drag(at(95, 207), at(115, 207));
  await app.press('#sbEd');
  await app.answer({ v: '' });
  await studio.drag(at(95, 207), at(115, 207));
  expect(await selected(), 'there is no text any more').toBeUndefined();
  await studio.chooseTool('edittext');
  await studio.click(at(103, 207));
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('');
  await page.keyboard.press('Escape');
  await studio.chooseTool('select');
  // The steps so far are "90", "70" and the empty text; looking into the field took none. This
  // undo brings back "70", which is then selected, and the next one puts "90" in its place, so the
  // selection has nothing left to stand on.
  await app.pressKeys('Control+z');
  await studio.drag(at(95, 207), at(115, 207));
  await app.pressKeys('Control+z');
  expect(await selected(), 'the selected text is no longer there').toBeUndefined();
  expect(await texts()).toEqual(['90']);

  await app.press('#eFind');
  await page.keyboard.type('90');
  await expect(page.locator('#fc')).toHaveText('1 of 1');
  await page.locator('#fq').fill('17');
  await expect(page.locator('#fc')).toHaveText('No matches');
  // Takes back the first edit as well. The page's own "17" is uncovered, and F3 has to search
  // afresh and not repeat the old answer.
  await app.press('#eUndo');
  await page.keyboard.press('F3');
  await expect(page.locator('#fc')).toHaveText('1 of 1');
});

test('a highlighted value is covered in the colour of the paper, which stays when the highlight goes', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('size.pdf', 1, (document) => document.getPage(0).drawText('25.40', { x: 100, y: 592, size: 12 })),
  );
  await textArrived(page);
  await studio.drag(at(101, 196), at(129, 196));
  await app.press('#sbHl');
  await app.answer();
  await expect(studio.status).toHaveText('Highlight added');
  await textArrived(page);
  await studio.chooseTool('edittext');
  await studio.click(at(115, 196));
  await page.keyboard.type('25.80\n');
  // The whole list is compared, so the highlight must be gone along with the text it marked. The
  // cover is white although the value stood on the highlight's colour when it was clicked.
  await expect
    .poll(async () => (await records(page)).map(({ t, color }) => [t, color]))
    .toEqual([
      ['whiteout', '#ffffff'],
      ['text', '#000000'],
    ]);
});

test('a saved edit is edited again in the colours of the sheet', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('label.pdf', 1, (document) => {
      document.getPage(0).drawText('RESET', { x: 100, y: 592, size: 12 });
    }),
  );
  const retype = async (text: string) => {
    await textArrived(page);
    await studio.click(at(118, 196), { clickCount: 2 });
    await page.keyboard.type(`${text}\n`);
    await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text, color: '#000000' });
  };
  await retype('WEBER');
  // Opening the saved file makes the edit part of the page, so the second round reads its colours
  // from the sheet and not from a record.
  await studio.open(await studio.saveAs());
  await retype('RESET');
  const papers = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' ? ann.color : []));
  expect([...new Set(papers)]).toEqual(['#ffffff']);
});

test('a longer value stays within its cell, also on the side it is set to, or is said to be too long', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('quantities.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      for (const x of [100, 150, 200]) sheet.drawLine({ start: { x, y: 585 }, end: { x, y: 605 } });
      // Set to the right of its cell, and to the left.
      sheet.drawText('6', { x: 140.4, y: 592, size: 10 });
      sheet.drawText('M3', { x: 154, y: 592, size: 10 });
      // A wire runs through both, and the next value may be far off.
      sheet.drawLine({ start: { x: 140, y: 545 }, end: { x: 230, y: 545 }, thickness: 0.5 });
      for (const [text, x] of Object.entries({ M4: 154, C7: 200 })) sheet.drawText(text, { x, y: 542, size: 10 });
      // Three values in boxes that all but touch them.
      for (const x of [100, 130, 160]) {
        sheet.drawText('8', { x, y: 442, size: 9 });
        sheet.drawRectangle({
          x: x - 0.6,
          y: 440,
          width: 6.2,
          height: 10,
          borderWidth: 0.5,
          borderColor: rgb(0, 0, 0),
        });
      }
      for (const [text, x] of Object.entries({ M5: 154, C8: 330 })) sheet.drawText(text, { x, y: 492, size: 10 });
    }),
  );
  await textArrived(page);
  await studio.chooseTool('edittext');
  const placed = async () => {
    // A text without room ends at Infinity, so each upper limit below fails when no room was
    // worked out.
    const [{ x: start, room }] = (await records(page)).flatMap((ann) => (ann.t === 'text' ? [ann] : [])).slice(-1);
    return { start, end: start + (room ?? Infinity) };
  };
  const retype = async (x: number, text: string, y = 197) => {
    await studio.click(at(x, y));
    await page.keyboard.type(`${text}\n`);
    await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text });
    return placed();
  };
  const quantity = await retype(143, '1000');
  // "1000" is about 22 wide at size 10. Kept at its right edge near 146, it starts near 124;
  // growing from 140.4 to the right, it would run across the line at 150.
  expect(quantity.start).toBeLessThan(128);
  expect(quantity.end).toBeLessThan(149);
  const thread = await retype(158, 'M12 x 1.75');
  expect(thread.start).toBeCloseTo(154, 0);
  expect(thread.end).toBeLessThan(199);
  // This row has no upright line, so "C7" at 200 sets the limit.
  expect((await retype(158, 'M12 x 1.75', 247)).end).toBeLessThan(200);
  expect((await retype(158, 'M12 x 1.75 LEFT HAND, FINE', 297)).end).toBeLessThan(330);
  await expect(studio.status).toHaveText(/^PDF text updated in-place/);
  // About 136 wide at size 10, the text had space before "C8" at 330. Here the line at 200 leaves
  // 46 from 154, too little for it.
  await retype(158, 'M12 x 1.75 LEFT HAND, FINE');
  await expect(studio.status).toHaveText(/^The new text is too long for its place/);
  await expect(page.locator('#qv-toast')).toHaveText(/^The new text is too long for its place/);
  for (const x of [100, 130, 160]) {
    // Two digits at size 9 need about 10, but the box ends at x - 0.6 + 6.2 = x + 5.6. The limit
    // of x + 6.5 lets the value pass the border by less than 1.
    await retype(x + 2.5, '85', 346);
    // On the small picture of the screen, the box and its value are one.
    await expect.poll(async () => (await placed()).end).toBeLessThan(x + 6.5);
  }
});

test('a value that its cell cuts off is edited whole, up to what stands beside it', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('cut-off.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      // The clip shows the value from 98 to 141, though it is nearly 58 wide. It takes hold with
      // endPath, and the state is restored afterwards so that "NEXT" is drawn in full.
      sheet.pushOperators(pushGraphicsState(), rectangle(98, 587, 43, 25), clip(), endPath());
      sheet.drawText('63.5000', { x: 100, y: 592, size: 16 });
      sheet.pushOperators(popGraphicsState());
      sheet.drawText('NEXT', { x: 150, y: 592, size: 16 });
    }),
  );
  await textArrived(page);
  await studio.chooseTool('edittext');
  await studio.click(at(110, 195));
  await page.keyboard.type('63.5025\n');
  // The room ends at 146.5: past the clip at 141, and short of "NEXT" at 150.
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '63.5025', room: near(46.5) });
});
