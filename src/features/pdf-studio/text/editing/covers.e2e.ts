/*
 * End-to-end tests of replacing text that is already printed on a page, where a whiteout record
 * covers the old letters and a text record carries the new ones. Each test draws a small PDF,
 * waits for its text to arrive, edits it as a user would, and then checks the records or the
 * pixels of the saved file. PDF drawing counts y from the bottom of a page 792 points high, while
 * clicks and records count from the top, so a baseline drawn at 592 is at 200 in the checks.
 */
import {
  beginText,
  concatTransformationMatrix,
  drawObject,
  endText,
  moveText,
  rgb,
  StandardFonts,
  setFillingRgbColor,
  setFontAndSize,
  setLineWidth,
  setStrokingRgbColor,
  setTextMatrix,
  setTextRenderingMode,
  showText,
  TextRenderingMode,
} from '@cantoo/pdf-lib';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../../fixtures/documents';
import { colourAt, renderPage } from '../../fixtures/readers';
import { at, records, textArrived } from '../../fixtures/text-drawing';

test('a word picked in order is retyped in its own colour, however quick the answer', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('nets.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      // The grey of 0.4 is 102 of 255, hence `#666666` below. The green line covers y 590 to 592
      // and touches the baseline, so a colour sampled from the wrong place would show.
      sheet.drawText('GPIO27', { x: 100, y: 592, size: 5, color: rgb(0.4, 0.4, 0.4) });
      sheet.drawLine({ start: { x: 90, y: 591 }, end: { x: 160, y: 591 }, thickness: 2, color: rgb(0, 0.5, 0) });
    }),
  );
  await textArrived(page);
  await page.evaluate(async () => {
    const { QE } = window;
    QE.addOrderedSelectionItem(QE.wordAt(105, 198) ?? {});
    // Not awaited, because the dialog that it opens has to be answered first, further down.
    void QE.editOrderedSelectionInOrder();
    // Awaiting a resolved promise yields only to microtasks, so the answer comes before any timer
    // or frame gets a turn. The limit of 100 turns ends the wait if no dialog appears.
    for (let turn = 0; turn < 100 && !document.querySelector('#dlg [name=v]'); turn++) await Promise.resolve();
    const field = document.querySelector<HTMLTextAreaElement>('#dlg [name=v]');
    if (field) field.value = 'GPIO20';
    document.querySelector<HTMLElement>('#dlg #dOk')?.click();
  });
  await expect
    .poll(async () => (await records(page)).filter(({ t }) => t === 'text'))
    .toMatchObject([{ text: 'GPIO20', color: '#666666' }]);
});

test('a label and the value that is written on its blank line are edited by themselves', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('torque.pdf', 1, (document) => {
      document.getPage(0).drawText('TORQUE ______ Nm', { x: 100, y: 592, size: 12 });
      // The small value sits on the underscores of the first text, so the two overlap and must
      // still be told apart.
      document.getPage(0).drawText('32.5', { x: 162, y: 592, size: 6 });
    }),
  );
  await textArrived(page);
  const covers = async () => (await records(page)).flatMap((ann) => (ann.t === 'whiteout' ? [ann] : []));
  await studio.chooseTool('edittext');
  await studio.click(at(168, 198));
  await page.keyboard.type('35.5\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '35.5' });
  // The baseline is at 200, so the covers may reach less than 1.5 points below it, where the
  // underscores are.
  expect(Math.max(...(await covers()).map(({ y, h }) => y + h)), 'the blank line').toBeLessThan(201.5);
  // A single undo has to take back both the new text and its covers.
  await page.keyboard.press('Control+z');
  await expect.poll(() => records(page)).toEqual([]);

  await studio.click(at(110, 196));
  await page.keyboard.type('MOMENT:\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: 'MOMENT:' });
  // Without covers, `Math.max` of nothing is -Infinity and the next check would pass for no
  // reason.
  expect((await covers()).length).toBeGreaterThan(0);
  // In Helvetica at size 12, "TORQUE" and its space are about 54.7 wide, so the underscores begin
  // near 154.7.
  expect(Math.max(...(await covers()).map(({ x, w }) => x + w)), 'the blank line').toBeLessThan(155);
});

test('a cell of a narrow table is edited by itself, in the colour of its letters, and the lines stay', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('drills.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      // Two cells in one string, parted by two spaces. The first ends near 143.3 and the second
      // begins near 150, which is where the limit of 149 comes from.
      sheet.drawText('0.30mm  +/-0.08', { x: 100, y: 592, size: 12, color: rgb(0, 0.5, 0.5) });
      sheet.drawLine({ start: { x: 90, y: 591 }, end: { x: 260, y: 591 }, thickness: 2, color: rgb(0.5, 0, 0) });
      sheet.drawText('7 µm', { x: 300, y: 592, size: 60 });
      // These matrices stay in force for what is drawn later and multiply: "WIDE" is stretched by
      // 1.4, and "DIMENSION" by 1.4 * 0.7 = 0.98. Their left edges move to 140 and 98.
      sheet.pushOperators(concatTransformationMatrix(1.4, 0, 0, 1, 0, 0));
      sheet.drawText('WIDE 7.62', { x: 100, y: 492, size: 12 });
      sheet.pushOperators(concatTransformationMatrix(0.7, 0, 0, 1, 0, 0));
      sheet.drawText('DIMENSION 25', { x: 100, y: 442, size: 12 });
      // A plotter's hidden text may end just where that of the next cell begins.
      const font = document.embedStandardFont(StandardFonts.Helvetica);
      sheet.pushOperators(
        beginText(),
        setFontAndSize(sheet.node.newFontDictionary('Hidden', font.ref), 12),
        setTextRenderingMode(TextRenderingMode.Invisible),
        moveText(100, 392),
        showText(font.encodeText('CHANGE')),
        moveText(51.4, 0),
        showText(font.encodeText('REV BY')),
        endText(),
      );
    }),
  );
  await textArrived(page);
  // The string must arrive on its own, not joined to "REV BY", which starts less than 0.1 after
  // it.
  expect(await page.evaluate(() => window.QE.E.titems.map(({ str }) => str))).toContain('CHANGE');
  await studio.chooseTool('edittext');
  await studio.click(at(120, 196));
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('0.30mm');
  await page.keyboard.type('0.35mm\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '0.35mm', color: '#008080' });
  const covers = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' ? [ann] : []));
  // The loop below would check nothing if there were no covers.
  expect(covers.length).toBeGreaterThan(0);
  for (const { x, y, w, h } of covers) {
    expect(x + w, 'the next cell').toBeLessThan(149);
    // The line is 2 thick around 591, so its upper edge is at 200 from the top.
    expect(y + h, 'the line').toBeLessThan(200.5);
  }
  await studio.click(at(120, 196));
  // At its natural width this value would be about 70.7 long and end near 170.7, well inside the
  // next cell, so it has to be fitted into the room of the first.
  await page.keyboard.type('0.35-0.45mm\n');
  await studio.chooseTool('select');
  await studio.drag(at(101, 196), at(140, 196));
  const [{ x1 }] = await page.evaluate(() => window.QE.selBoxes());
  expect(x1, 'a longer value ends before the next cell, however often it is edited').toBeLessThan(149);
  await studio.chooseTool('edittext');

  await studio.click(at(160, 296));
  await page.keyboard.type('WIDE 7.65\n');
  await expect
    .poll(async () => (await records(page)).at(-1))
    .toMatchObject({ text: 'WIDE 7.65', stretch: expect.closeTo(1.4, 1) });
  await studio.click(at(120, 346));
  await page.keyboard.type('DIMENSION 28\n');
  await expect
    .poll(async () => (await records(page)).at(-1))
    .toMatchObject({ text: 'DIMENSION 28', stretch: expect.closeTo(0.98, 2) });

  await studio.click(at(315, 180));
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('7 µm');
  await page.keyboard.type('2 µm\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '2 µm' });
  // Only the covers of the large text lie to the right of 290.
  const tops = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' && ann.x > 290 ? [ann.y] : []));
  // Helvetica digits are about 0.7 of the font size high: at size 60 they rise some 42 above the
  // baseline at 200, to about 158.
  expect(Math.min(...tops), 'large letters are covered up to their tops').toBeLessThan(157);

  // This point is on the drawn line and to the right of both cells, so there is no text to edit.
  await studio.click(at(250, 201));
  await expect(studio.status).toHaveText(/^What is drawn here is not text that can be edited/);
});

test('bold letters are told from their ground in a transparent group and beside blend modes', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('layered.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      const font = document.embedStandardFont(StandardFonts.HelveticaBold);
      const { context } = document;
      // Filled and outlined in the same teal, which makes the letters look bold. They are drawn
      // inside a form object with its own transparency group.
      const letters = [
        setLineWidth(1),
        setStrokingRgbColor(0, 0.5, 0.5),
        setFillingRgbColor(0, 0.5, 0.5),
        beginText(),
        setFontAndSize('F', 12),
        setTextRenderingMode(TextRenderingMode.FillAndOutline),
        moveText(0, 492),
        showText(font.encodeText('36')),
        endText(),
      ];
      const group = context.formXObject(letters, {
        BBox: context.obj([-10, 400, 200, 600]),
        Group: { S: 'Transparency' },
        Resources: { Font: { F: font.ref } },
      });
      // The blend mode is only listed among the page's resources; no operator here applies it.
      sheet.node.newExtGState('Blend', context.obj({ BM: 'Multiply' }));
      sheet.pushOperators(
        concatTransformationMatrix(1, 0, 0, 1, 100, 0),
        drawObject(sheet.node.newXObject('Group', context.register(group))),
      );
      sheet.drawText('II', { x: 100, y: 392, size: 24 });
      // In Helvetica, an "I" is a rectangle. Its outline reaches 0.8 beyond it.
      for (const x of [102.2, 108.9]) {
        // With half of the 1.6 border outside, the first outline begins at 101.4, which is 201.4
        // once the content is moved. The letter itself starts near 202.2, so the limit of 201.8 is
        // met only by a cover that includes the outline.
        sheet.drawRectangle({ x, y: 392, width: 2.3, height: 17.2, borderWidth: 1.6, borderColor: rgb(0, 0, 0) });
      }
    }),
  );
  await textArrived(page);
  // A double click opens the editor without choosing the edit tool first.
  await studio.click(at(106, 296), { clickCount: 2 });
  await page.keyboard.type('39\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '39', color: '#008080' });
  await expect.poll(() => records(page)).toContainEqual(expect.objectContaining({ t: 'whiteout', color: '#ffffff' }));

  // The sheet's content is moved by 100.
  await studio.click(at(206, 392), { clickCount: 2 });
  await page.keyboard.type('IV\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: 'IV' });
  // The baseline of "II" is at 400 and that of "36" at 300, so this keeps only the covers of the
  // second edit.
  const covers = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' && ann.y > 350 ? [ann] : []));
  expect(Math.min(...covers.map(({ x }) => x)), 'the outlines').toBeLessThan(201.8);
});

test('a text that was set upside down, with a negative size, is replaced up to its last letter', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('flipped.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      const font = document.embedStandardFont(StandardFonts.Helvetica);
      // The negative size and the negated matrix cancel out: the letters stand upright and run to
      // the right from x = 100, though both values read alone suggest the opposite.
      sheet.pushOperators(
        beginText(),
        setFontAndSize(sheet.node.newFontDictionary('Flipped', font.ref), -12),
        setTextMatrix(-1, 0, 0, -1, 100, 592),
        showText(font.encodeText('MAX R 5.5')),
        endText(),
      );
    }),
  );
  await textArrived(page);
  await studio.chooseTool('edittext');
  await studio.click(at(110, 196));
  await page.keyboard.type('MAX R 5.8\n');
  const covers = async () => (await records(page)).flatMap((ann) => (ann.t === 'whiteout' ? [ann.x + ann.w] : []));
  // In Helvetica, the last digit reaches from 151.3 to 158.
  await expect.poll(async () => Math.max(...(await covers()))).toBeGreaterThan(156);
});

test('a negated signal keeps its bar when it is renamed, also where lines are moved to whole pixels', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('signals.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      // Rows 20.3 apart put each bar at a different fraction of a point, so that rounding to whole
      // pixels is tried in several positions.
      for (let row = 0; row < 4; row++) {
        const y = 592.2 - 20.3 * row;
        sheet.drawText('RESET', { x: 100, y, size: 5 });
        // The bar is 0.4 thick and runs 4.15 above the baseline, just over capitals that are about
        // 3.6 high at size 5.
        sheet.drawLine({ start: { x: 100, y: y + 4.15 }, end: { x: 117, y: y + 4.15 }, thickness: 0.4 });
      }
    }),
  );
  await textArrived(page);
  await studio.chooseTool('edittext');
  for (let row = 0; row < 4; row++) {
    await studio.click(at(108, 198 + 20.3 * row));
    await page.keyboard.type('READY\n');
    await expect.poll(async () => (await records(page)).filter(({ t }) => t === 'text')).toHaveLength(row + 1);
  }
  // 1056 pixels for 792 points is 4/3 of a pixel per point, the 96 / 72 used below.
  const picture = renderPage((await studio.saveAs()).path, 1, 1056);
  const isDark = (x: number, y: number) => colourAt(picture, x, y)[1] < 160;
  const bars = [0, 1, 2, 3].map((row) => {
    const top = Math.round((194 + 20.3 * row) * (96 / 72));
    // One of three neighbouring pixel rows must be dark at all four places, which lie between
    // 103.5 and 115 points, within the bar. In the first row the search starts at pixel 259 and
    // the bar is near 260.9.
    return [0, 1, 2].some((y) => [138, 143, 148, 153].every((x) => isDark(x, top + y)));
  });
  expect(bars).toEqual([true, true, true, true]);
});

test('a wire stays whole when the label on it loses its underscore, which leaves nothing behind', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const rows = [0, 1, 2, 3].map((row) => 200 + 20.3 * row);
  await studio.open(
    await numberedPdf('wires.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      for (const [row, base] of rows.entries()) {
        // The wire runs 0.7 to 1.3 below the baseline, a little lower in each row, and so crosses
        // the underscore at varying heights.
        const y = 792 - base - 0.7 - 0.2 * row;
        sheet.drawLine({ start: { x: 80, y }, end: { x: 200, y }, thickness: 0.7, color: rgb(0, 0.5, 0) });
        sheet.drawText('NET_A', { x: 100, y: 792 - base, size: 10, color: rgb(0, 0, 1) });
      }
    }),
  );
  await textArrived(page);
  await studio.chooseTool('edittext');
  for (const [row, base] of rows.entries()) {
    await studio.click(at(108, base - 3));
    await page.keyboard.type('NETA\n');
    await expect.poll(async () => (await records(page)).filter(({ t }) => t === 'text')).toHaveLength(row + 1);
  }
  const picture = renderPage((await studio.saveAs()).path, 1);
  // For each wire, one of three pixel rows has to be green over all 100 pixels from x = 90. A gap
  // left by a cover or a blue remnant of the underscore would break it.
  const wires = rows.map((base) =>
    [0, 1, 2].some((below) =>
      Array.from({ length: 100 }, (_, x) => colourAt(picture, 90 + x, Math.floor(base) + below)).every(
        ([red, green, blue]) => green > red + 60 && green > blue + 60,
      ),
    ),
  );
  expect(wires).toEqual([true, true, true, true]);
});

test('the underscore of a new name stands clear of the wire under it', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  // One name already has an underscore and the other gains one, so both ways to a new underscore
  // are tried.
  const names = [
    { before: 'NET_A', after: 'NET_B' },
    { before: 'NETA', after: 'NET_B' },
  ];
  await studio.open(
    await numberedPdf('labels.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      for (const [row, { before }] of names.entries()) {
        const y = 592 - 40 * row;
        // This wire covers 0.9 to 2.3 below the baseline. An underscore at size 14 normally lies
        // at about 1.05 to 1.75 and would vanish in it.
        sheet.drawLine({ start: { x: 80, y: y - 1.6 }, end: { x: 200, y: y - 1.6 }, thickness: 1.4 });
        sheet.drawText(before, { x: 100, y, size: 14, color: rgb(0, 0, 1) });
      }
    }),
  );
  await textArrived(page);
  await studio.chooseTool('edittext');
  for (const [row, { after }] of names.entries()) {
    await studio.click(at(108, 196 + 40 * row));
    await page.keyboard.type(`${after}\n`);
    await expect.poll(async () => (await records(page)).filter(({ t }) => t === 'text')).toHaveLength(row + 1);
  }
  // 3168 pixels for 792 points makes 4 pixels per point.
  const picture = renderPage((await studio.saveAs()).path, 1, 3168);
  const seen = names.map((_, row) => {
    // Between the letters, from the baseline to the wire.
    const column = Array.from({ length: 8 }, (_, y) => colourAt(picture, 4 * 132, 4 * (198.5 + 40 * row) + y));
    // The column is at x = 132, within the underscore that runs from about 128 to 136. Its 8
    // pixels go from 198.5 to 200.5, which ends above the wire at 200.9, so blue found here is the
    // raised underscore.
    return column.some(([red, , blue]) => blue > red + 60);
  });
  expect(seen).toEqual([true, true]);
});
