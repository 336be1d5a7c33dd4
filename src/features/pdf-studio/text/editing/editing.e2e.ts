import { readFile } from 'node:fs/promises';
import {
  beginText,
  concatTransformationMatrix,
  degrees,
  drawObject,
  endText,
  moveText,
  type PDFDocument,
  PDFHexString,
  type PDFRef,
  rgb,
  StandardFonts,
  setFillingRgbColor,
  setFontAndSize,
  setLineWidth,
  setStrokingRgbColor,
  setTextMatrix,
  setTextRenderingMode,
  setWordSpacing,
  showText,
  TextRenderingMode,
} from '@cantoo/pdf-lib';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../../fixtures/documents';
import { colourAt, renderPage, textOfPage } from '../../fixtures/readers';
import { at, NOT_UPRIGHT, near, openDrawing, records, textArrived } from '../../fixtures/text-drawing';

/** Its letters are drawings: a blank for "0", a stroke for "1", and two in one at 21 whose name says nothing. */
function drawnFont({ context }: PDFDocument): PDFRef {
  const glyph = (drawing: string) => context.register(context.stream(drawing));
  const font = context.obj({
    Type: 'Font',
    Subtype: 'Type3',
    FontBBox: [0, 0, 500, 700],
    FontMatrix: [0.001, 0, 0, 0.001, 0, 0],
    CharProcs: {
      space: glyph('300 0 d0'),
      one: glyph('500 0 100 0 400 700 d1 100 0 300 700 re f'),
      a21: glyph('500 0 50 0 450 700 d1 50 0 100 700 re 350 0 100 700 re f'),
    },
    Encoding: { Type: 'Encoding', Differences: [21, 'a21', 48, 'space', 'one'] },
    FirstChar: 21,
    LastChar: 49,
    Widths: Array.from({ length: 29 }, (_, i) => (i === 27 ? 300 : 500)),
    Resources: {},
  });
  return context.register(font);
}

test('the page’s own text is replaced in its own colour, and turned text is left alone', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  await studio.drag(at(153, 192), at(170, 192), at(260, 192));
  await app.press('#sbEd');
  await expect(page.locator('#dlg textarea')).toHaveValue('10');
  await page.keyboard.type('12');
  await app.answer();
  await expect(studio.status).toHaveText('Text updated. Press Ctrl+Z to undo or Save to keep.');
  expect(await records(page)).toMatchObject([
    { t: 'whiteout', x: near(153), color: '#ffffff' },
    { text: '12', x: near(152), y: 179.6, size: 24, color: '#ff0000' },
  ]);

  await studio.click(at(120, 292), { clickCount: 2 });
  await page.keyboard.press('Enter');
  expect(await records(page)).toHaveLength(2);
  await studio.click(at(120, 292), { clickCount: 2 });
  await page.keyboard.type('four\n');
  await expect(studio.status).toHaveText('PDF text updated in-place. Press Ctrl+Z to undo or Save to keep.');
  await page.keyboard.press('Control+z');
  await expect(studio.status).toHaveText('Undone: In-place PDF text edit');

  await studio.chooseTool('edittext');
  await studio.click(at(392, 350));
  await expect(studio.status).toHaveText(NOT_UPRIGHT);
  expect(await records(page)).toHaveLength(2);

  await studio.chooseTool('select');
  await studio.click(at(165, 192), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('12');
  await page.keyboard.press('Enter');
  await expect(page.locator('#qv-inline-textarea')).toHaveCount(0);
  await app.press('#eUndo');
  expect(await records(page), 'a look at the text took no step').toEqual([]);
});

test('undo leaves an earlier edit as a closer look at its letters has set it', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  const cover = async () => (await records(page))[0];
  // Both are edited before the look has ended.
  const rough = await page.evaluate(() => {
    const { QE } = window;
    for (const text of ['10 x 10', 'one two three']) {
      QE.openInlineTextEditor({ mode: 'pdfItem', item: QE.E.titems.find(({ str }) => str === text) });
      const field = document.querySelector<HTMLTextAreaElement>('#qv-inline-textarea');
      if (field) field.value = '12';
      QE.commitInlineTextEditor();
    }
    return QE.E.ann[0][0];
  });
  await expect.poll(cover).not.toEqual(rough);
  const sharp = await cover();
  await app.pressKeys('Control+z');
  await expect(studio.status).toHaveText('Undone: In-place PDF text edit');
  expect(await cover()).toEqual(sharp);
});

test('a word in a long run is picked where its letters are, and retyped without harm to its neighbours', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const note = '3. Drill all holes, fillet all inside edges to 0.5 mm MAX UNLESS SHOWN';
  await studio.open(
    await numberedPdf('notes.pdf', 1, (document) => document.getPage(0).drawText(note, { x: 72, y: 500, size: 12 })),
  );
  await textArrived(page);
  // In Helvetica, "0.5" reaches from 284.1 to 300.8.
  await studio.chooseTool('multisel');
  await studio.click(at(292, 288));
  expect(await page.evaluate(() => window.QE.getOrderedSelectionText())).toBe('0.5');
  await app.press('#osb-edit');
  await app.answer({ v: '0.8' });
  await expect
    .poll(() => records(page))
    .toMatchObject([
      { t: 'whiteout', x: near(284.5), w: near(16) },
      { text: '0.8', x: expect.closeTo(284.1, 0) },
    ]);
  await app.press('#eFind');
  await page.keyboard.type('edges to 0.8 mm');
  await expect(page.locator('#fc')).toHaveText(/^1 of/);
  expect((await app.saved(() => app.press('[data-op=text]'))).text).toContain('edges to 0.8 mm MAX');
});

test('a word is found by its place on the page, however wide the blanks and letters before it are', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('justified.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.pushOperators(setWordSpacing(3.5));
      sheet.drawText('1 2 3 4 5 6 7 8 9 0.25 UNDIMENSIONED RADII', { x: 72, y: 500, size: 12 });
    }),
  );
  await textArrived(page);
  // The value reaches from 193.6 to 216.9.
  await studio.chooseTool('multisel');
  await studio.click(at(205, 288));
  expect(await page.evaluate(() => window.QE.getOrderedSelectionText())).toBe('0.25');
  await app.press('#osb-edit');
  await app.answer({ v: '0.35' });
  await expect
    .poll(() => records(page))
    .toMatchObject([
      { t: 'whiteout', x: near(194), w: near(22.5) },
      { text: '0.35', x: expect.closeTo(193.6, 0) },
    ]);
});

test('a word picked in order is retyped in its own colour, however quick the answer', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('nets.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.drawText('GPIO27', { x: 100, y: 592, size: 5, color: rgb(0.4, 0.4, 0.4) });
      sheet.drawLine({ start: { x: 90, y: 591 }, end: { x: 160, y: 591 }, thickness: 2, color: rgb(0, 0.5, 0) });
    }),
  );
  await textArrived(page);
  await page.evaluate(async () => {
    const { QE } = window;
    QE.addOrderedSelectionItem(QE.wordAt(105, 198) ?? {});
    void QE.editOrderedSelectionInOrder();
    for (let turn = 0; turn < 100 && !document.querySelector('#dlg [name=v]'); turn++) await Promise.resolve();
    const field = document.querySelector<HTMLTextAreaElement>('#dlg [name=v]');
    if (field) field.value = 'GPIO20';
    document.querySelector<HTMLElement>('#dlg #dOk')?.click();
  });
  await expect
    .poll(async () => (await records(page)).filter(({ t }) => t === 'text'))
    .toMatchObject([{ text: 'GPIO20', color: '#666666' }]);
});

test('values in a line that is set in a font of its own are edited one after another, and all else stays', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const [before, between, after] = ['nnnnnnnnnnnnnnnnnnnn ', ' WWW MMM ', ' WWWWWW'];
  const places: number[] = [];
  const file = await readFile(new URL(import.meta.resolve('pdfjs-dist/standard_fonts/LiberationSans-Bold.ttf')));
  await studio.open(
    await numberedPdf('notes.pdf', 1, (document) => {
      const { context } = document;
      const widths = document.embedStandardFont(StandardFonts.HelveticaBold);
      const font = context.obj({
        Type: 'Font',
        Subtype: 'TrueType',
        BaseFont: 'ABCDEF+Own',
        Encoding: 'WinAnsiEncoding',
        FirstChar: 32,
        LastChar: 122,
        Widths: Array.from({ length: 91 }, (_, i) => widths.widthOfTextAtSize(String.fromCharCode(32 + i), 1000)),
        FontDescriptor: context.register(
          context.obj({
            Type: 'FontDescriptor',
            FontName: 'ABCDEF+Own',
            Flags: 32,
            FontFile2: context.register(context.flateStream(file)),
          }),
        ),
      });
      const sheet = document.getPage(0);
      sheet.pushOperators(
        beginText(),
        setFontAndSize(sheet.node.newFontDictionary('Own', context.register(font)), 12),
        moveText(72, 500),
        showText(widths.encodeText(`${before}0.25${between}0.75${after}`)),
        endText(),
      );
      // Letter by letter, as the text is set without kerning.
      const widthOf = (text: string) =>
        [...text].reduce((sum, letter) => sum + widths.widthOfTextAtSize(letter, 12), 0);
      const value = widthOf('0.25');
      const first = 72 + widthOf(before);
      const second = first + value + widthOf(between);
      places.push(first, first + value, second, second + value);
    }),
  );
  await textArrived(page);
  const [first, firstEnd, second, secondEnd] = places;
  for (const [from, to, old, text] of [
    [first, firstEnd, '0.25', '0.35'],
    [second, secondEnd, '0.75', '0.85'],
  ] as const) {
    await studio.drag(at(from + 1, 288), at(to - 1, 288));
    await app.press('#sbEd');
    await expect(app.dialog.locator('textarea')).toHaveValue(old);
    await app.answer({ v: text });
    await expect(app.dialog).toBeHidden();
  }
  const placed = (await records(page)).filter(({ t }) => t === 'text');
  expect(placed).toMatchObject([
    { text: '0.35', x: expect.closeTo(first, 0) },
    { text: '0.85', x: expect.closeTo(second, 0) },
  ]);
});

test('a word is edited whose letters the font draws stroke by stroke, beside a sign that is drawn by itself', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('chart.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.pushOperators(
        beginText(),
        setFontAndSize(sheet.node.newFontDictionary('Drawn', drawnFont(document)), 12),
        moveText(100, 500),
        showText(PDFHexString.of('31313130313130313131')),
        endText(),
      );
      sheet.drawRectangle({ x: 157, y: 504, width: 6, height: 1 });
    }),
  );
  await textArrived(page);
  // The middle word reaches from 121.6 to 133.6.
  await studio.chooseTool('multisel');
  await studio.click(at(127.6, 288));
  await app.press('#osb-edit');
  await app.answer({ v: '7' });
  await expect(studio.status).toHaveText('Updated 1 items in exact 1→1 order.');
  const covers = (await records(page)).filter(({ t }) => t === 'whiteout');
  expect(covers.length).toBeGreaterThan(0);
  for (const cover of covers) expect(cover).toMatchObject({ x: expect.closeTo(125, -1) });
});

test('a word with a letter that its font does not name stays as it is, and the rest of its line is edited', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('notes.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.pushOperators(
        beginText(),
        setFontAndSize(sheet.node.newFontDictionary('Drawn', drawnFont(document)), 12),
        moveText(100, 500),
        showText(PDFHexString.of('313130313130311531303131')),
        endText(),
      );
    }),
  );
  await textArrived(page);
  // The third of the four words reaches from 131.2 to 149.2.
  const unnamed = at(140, 288);
  const refusal = /^The font does not tell all letters of this text/;
  const editor = page.locator('#qv-inline-textarea');
  await studio.click(unnamed, { clickCount: 2 });
  await expect(studio.status).toHaveText(refusal);
  await expect(editor).toHaveCount(0);
  await studio.drag(at(132, 288), unnamed, at(148.5, 288));
  await app.press('#sbEd');
  await expect(app.dialog).toBeHidden();
  await studio.chooseTool('multisel');
  await studio.click(unnamed);
  await expect(studio.status).not.toHaveText(refusal);
  await app.press('#osb-edit');
  await expect(studio.status).toHaveText(refusal);
  await app.press('#osb-clear');

  await studio.chooseTool('edittext');
  await studio.click(at(158, 288));
  await expect(editor).toHaveValue('11');
  await page.keyboard.type('17\n');
  await studio.click(at(106, 288));
  await expect(editor).toHaveValue('11 11');
  await page.keyboard.type('11 17\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '11 17' });
  const covers = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' ? [ann] : []));
  expect(covers.length).toBeGreaterThan(1);
  for (const { x, w } of covers) expect(x + w < 132.4 || x > 148).toBe(true);
});

test('a cell of a narrow table is edited by itself, in the colour of its letters, and the lines stay', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('drills.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.drawText('0.30mm  +/-0.08', { x: 100, y: 592, size: 12, color: rgb(0, 0.5, 0.5) });
      sheet.drawLine({ start: { x: 90, y: 591 }, end: { x: 260, y: 591 }, thickness: 2, color: rgb(0.5, 0, 0) });
      sheet.drawText('7 µm', { x: 300, y: 592, size: 60 });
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
  expect(await page.evaluate(() => window.QE.E.titems.map(({ str }) => str))).toContain('CHANGE');
  await studio.chooseTool('edittext');
  await studio.click(at(120, 196));
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('0.30mm');
  await page.keyboard.type('0.35mm\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '0.35mm', color: '#008080' });
  const covers = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' ? [ann] : []));
  expect(covers.length).toBeGreaterThan(0);
  for (const { x, y, w, h } of covers) {
    expect(x + w, 'the next cell').toBeLessThan(149);
    expect(y + h, 'the line').toBeLessThan(200.5);
  }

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
  const tops = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' && ann.x > 290 ? [ann.y] : []));
  expect(Math.min(...tops), 'large letters are covered up to their tops').toBeLessThan(157);

  await studio.click(at(250, 201));
  await expect(studio.status).toHaveText(/^What is drawn here is not text that can be edited/);
});

test('cells that are as close as words read as a line, but are edited one by one', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('close-cells.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      const font = document.embedStandardFont(StandardFonts.Helvetica);
      const name = sheet.node.newFontDictionary('Cells', font.ref);
      // Each value is followed by a gap of 4 points. Printer drivers put a row into one operation.
      const rows = [
        '(735) Tj 18.2 0 Td (PTH) Tj 20.9 0 Td (3.200) Tj',
        '[(412) -470 (M3 TAP)] TJ',
        '[(ALL SHARP) -278 (EDGES)] TJ',
      ];
      const text = rows.map((row, i) => `BT ${name} 8.5 Tf 100 ${592 - 20 * i} Td ${row} ET`).join('\n');
      sheet.node.addContentStream(document.context.register(document.context.stream(text)));
    }),
  );
  await textArrived(page);
  await app.press('#eFind');
  await page.keyboard.type('735 pth 3.2');
  await expect(page.locator('#fc')).toHaveText('1 of 1');
  await page.keyboard.press('Escape');

  await studio.click(at(107, 197), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('735');
  await page.keyboard.type('777\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '777' });
  await studio.drag(at(126, 197), at(140, 197), at(170, 197));
  await app.press('#sbEd');
  await expect(page.locator('#dlg textarea')).toHaveValue('PTH\n3.200');
  await app.answer({ v: 'PTH\n3.250' });
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '3.250', x: near(139.1) });
  await studio.click(at(107, 217), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('412');
  await page.keyboard.type('4120\n');
  await expect
    .poll(async () => (await records(page)).at(-1), 'a longer value stays in its cell')
    .toMatchObject({ text: '4120', stretch: expect.closeTo(0.855, 2) });
  await studio.click(at(140, 217), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('M3 TAP');
  await page.keyboard.press('Escape');
  await studio.click(at(107, 237), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea'), 'a gap like its blanks').toHaveValue('ALL SHARP EDGES');
  await page.keyboard.press('Escape');
  expect((await app.saved(() => app.press('[data-op=text]'))).text).toContain('777 PTH 3.250\n4120 M3 TAP');
});

test('bold letters are told from their ground in a transparent group and beside blend modes', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('layered.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      const font = document.embedStandardFont(StandardFonts.HelveticaBold);
      const { context } = document;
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
      sheet.node.newExtGState('Blend', context.obj({ BM: 'Multiply' }));
      sheet.pushOperators(
        concatTransformationMatrix(1, 0, 0, 1, 100, 0),
        drawObject(sheet.node.newXObject('Group', context.register(group))),
      );
      sheet.drawText('II', { x: 100, y: 392, size: 24 });
      // In Helvetica, an "I" is a rectangle. Its outline reaches 0.8 beyond it.
      for (const x of [102.2, 108.9]) {
        sheet.drawRectangle({ x, y: 392, width: 2.3, height: 17.2, borderWidth: 1.6, borderColor: rgb(0, 0, 0) });
      }
    }),
  );
  await textArrived(page);
  await studio.click(at(106, 296), { clickCount: 2 });
  await page.keyboard.type('39\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '39', color: '#008080' });
  expect(await records(page)).toContainEqual(expect.objectContaining({ t: 'whiteout', color: '#ffffff' }));

  // The sheet's content is moved by 100.
  await studio.click(at(206, 392), { clickCount: 2 });
  await page.keyboard.type('IV\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: 'IV' });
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

test('letters that are set wider read as words, and an edit takes up the room of the old ones', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const note = 'TG 170 MIN';
  await studio.open(
    await numberedPdf('spaced.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      const font = document.embedStandardFont(StandardFonts.Helvetica);
      const name = sheet.node.newFontDictionary('Spaced', font.ref);
      const kerned = [...note].map((letter) => `(${letter}) -125`).join(' ');
      const placed = [...note].map((letter) => `(${letter}) Tj ${font.widthOfTextAtSize(letter, 8) + 1} 0 Td`);
      const lines = [
        `1 Tc (${note}) Tj 0 Tc`,
        `[${kerned}] TJ`,
        placed.join(' '),
        // Columns, and a unit behind its value, without a blank in the file.
        '[(1) -278 (2) -278 (3) -278 (4)] TJ',
        '[(5) -278 (V)] TJ',
      ];
      const text = lines.map((line, i) => `BT ${name} 8 Tf 100 ${592 - 20 * i} Td ${line} ET`).join('\n');
      sheet.node.addContentStream(document.context.register(document.context.stream(text)));
    }),
  );
  await textArrived(page);
  const { text } = await app.saved(() => app.press('[data-op=text]'));
  expect(text).toContain(['Sheet 1', note, note, note, '1 2 3 4', '5 V'].join('\n'));

  await studio.chooseTool('edittext');
  await studio.click(at(120, 197));
  await page.keyboard.type('TG 150 MIN\n');
  await expect
    .poll(async () => (await records(page)).at(-1))
    .toMatchObject({ text: 'TG 150 MIN', stretch: expect.closeTo(1.2, 1) });
});

test('a negated signal keeps its bar when it is renamed, also where covers are rounded up to pixels', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('signals.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      for (let row = 0; row < 4; row++) {
        const y = 592.2 - 20.3 * row;
        sheet.drawText('RESET', { x: 100, y, size: 5 });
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
  const picture = renderPage((await studio.saveAs()).path, 1, 1056);
  const isDark = (x: number, y: number) => colourAt(picture, x, y)[1] < 160;
  const bars = [0, 1, 2, 3].map((row) => {
    const top = Math.round((194 + 20.3 * row) * (96 / 72));
    return [0, 1, 2].some((y) => [138, 143, 148, 153].every((x) => isDark(x, top + y)));
  });
  expect(bars).toEqual([true, true, true, true]);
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
  await page.evaluate(() => window.QE.addAnn({ t: 'rect', x: 165, y: 170, w: 30, h: 30 }));
  expect(await select()).toBe('REV C 10.5 H7 THRU');
  await app.press('#sbEd');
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
  expect(await select()).toBe('REV C 12.5 H7');
  await app.press('#sbEd');
  await app.answer({ v: '12.5 H7' });
  const covers = (await records(page)).map((ann) => ann.t === 'whiteout' && ann.x < 160);
  expect(new Set(covers), 'a line that is taken out moves no other').toEqual(new Set([true]));
  await app.pressKeys('Control+z');
  expect(await select()).toBe('REV C 12.5 H7');
  await app.press('#sbEd');
  await app.answer({ v: 'REV Ω\n12.5 H7' });
  const texts = (await records(page)).flatMap((ann) => (ann.t === 'text' ? [ann.text] : []));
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
  expect([x0, x1, (y0 + y1) / 2]).toEqual([near(100), near(110), near(207)]);

  await app.press('#sbEd');
  await expect(page.locator('#dlg textarea')).toHaveValue('90');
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
  await app.press('#eUndo');
  await page.keyboard.press('F3');
  await expect(page.locator('#fc')).toHaveText('1 of 1');
});
