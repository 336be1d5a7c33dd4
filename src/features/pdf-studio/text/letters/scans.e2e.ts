/*
 * Browser tests that edit, delete, select, export and strike out text in documents whose
 * recognised text differs a little from what is drawn. Each test builds its document, opens it in
 * the studio, waits for the text to arrive and then works with mouse and keyboard. Results are
 * read from the records, the status line, the selection boxes or a rendered save. Canvas drawings
 * and clicks count y from the top of the page, PDF operators from the bottom: on a sheet 792 high,
 * y 200 in a click is 592 in an operator.
 */
import {
  beginText,
  endText,
  moveText,
  PDFDocument,
  rgb,
  StandardFonts,
  setCharacterSqueeze,
  setFontAndSize,
  setTextRenderingMode,
  showText,
  TextRenderingMode,
} from '@cantoo/pdf-lib';
import type { Page } from '@playwright/test';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../../fixtures/documents';
import { colourAt, renderPage } from '../../fixtures/readers';
import { at, near, records, textArrived } from '../../fixtures/text-drawing';

/**
 * Positions are in points from the top left corner, and the y of a text is its baseline.
 */
interface Drawing {
  readonly paper?: string;
  readonly ink?: string;
  readonly texts: readonly (readonly [text: string, x: number, y: number])[];
  readonly wire?: readonly [x: number, y: number, w: number, h: number];
}

/** The picture of a sheet, in points of the page. */
function scanned(page: Page, drawing: Drawing): Promise<string> {
  // This function runs in the browser and reaches nothing of this module, so the drawing has to
  // come in as its argument.
  return page.evaluate(({ paper = '#ffffff', ink = '#000000', texts, wire }) => {
    // Three pixels per point: 612 × 3 = 1836 and 792 × 3 = 2376. The scale set below lets all
    // later positions be given in points.
    const canvas = Object.assign(document.createElement('canvas'), { width: 1836, height: 2376 });
    const context = canvas.getContext('2d');
    if (!context) return '';
    context.scale(3, 3);
    context.fillStyle = paper;
    context.fillRect(0, 0, 612, 792);
    context.fillStyle = '#008000';
    if (wire) context.fillRect(...wire);
    context.font = '12px Helvetica, Arial, sans-serif';
    context.fillStyle = ink;
    for (const text of texts) context.fillText(...text);
    return canvas.toDataURL('image/png');
  }, drawing);
}

test('on a scan new text looks as the drawn letters do', async ({ app, page }) => {
  // The wire runs from x 80 to 280, past both ends of MISO, and begins 1.5 points below its
  // baseline. NOO is drawn but gets no recognised text further down.
  const picture = await scanned(page, {
    paper: '#fffbe8',
    ink: '#c00000',
    texts: [
      ['MISO', 100, 200],
      ['-0.30', 100, 300],
      ['412', 140, 300],
      ['NOO', 290, 300],
      ['2504', 329.9, 300],
      ['27', 100, 400],
      ['43.90', 140, 400],
      ['7', 106.7, 500],
    ],
    wire: [80, 201.5, 200, 1.5],
  });
  const scan = await PDFDocument.create();
  const sheet = scan.addPage([612, 792]);
  sheet.drawImage(await scan.embedPng(picture), { x: 0, y: 0, width: 612, height: 792 });
  // Recognised words are as wide as the drawn ones, in letters of any size.
  const font = scan.embedStandardFont(StandardFonts.Courier);
  // Each move is relative to the start of the previous text, so the order matters: 592 − 100 = 492
  // is the row drawn at y 300, and the 3 more for '25O4' put it at 489, below its drawn baseline.
  // The squeeze fits Courier, 0.6 of the size per letter, to the drawn width: MISO takes 4 × 6 ×
  // 1.28 = 30.7 points. '47' begins at x 100, though only a 7 is drawn, at 106.7.
  sheet.pushOperators(
    beginText(),
    setFontAndSize(sheet.node.newFontDictionary('Hidden', font.ref), 10),
    setTextRenderingMode(TextRenderingMode.Invisible),
    setCharacterSqueeze(128),
    moveText(100, 592),
    showText(font.encodeText('MISO')),
    setCharacterSqueeze(91),
    moveText(0, -100),
    showText(font.encodeText('-0.30')),
    setCharacterSqueeze(111),
    moveText(40, 0),
    showText(font.encodeText('412')),
    // Misread, and taken for higher than it is.
    setFontAndSize('Hidden', 14),
    setCharacterSqueeze(79),
    moveText(189.9, -3),
    showText(font.encodeText('25O4')),
    // A row of a table, read as one text.
    setFontAndSize('Hidden', 12),
    setCharacterSqueeze(120),
    moveText(-229.9, -97),
    showText(font.encodeText('27 43.90')),
    setCharacterSqueeze(100),
    moveText(0, -100),
    showText(font.encodeText('47')),
    endText(),
  );
  const studio = new PdfStudio(app);
  await studio.open({ name: 'scan.pdf', bytes: await scan.save() });
  await textArrived(page);
  await studio.chooseTool('edittext');
  await studio.click(at(110, 196));
  await page.keyboard.type('MOSI\n');
  // The newest record is the last one. It is read anew on each poll, as the edit may arrive late.
  const text = async () => (await records(page)).at(-1);
  // The drawn ink is #c00000. The pattern leaves some play in each channel for blended pixels, but
  // still asks for a strong red.
  await expect
    .poll(text)
    .toMatchObject({ text: 'MOSI', fam: 'Helvetica', color: expect.stringMatching(/^#[b-d]\w0\w0\w$/) });
  // The new word has the same letters as MISO, so a correct font and size need hardly any stretch.
  // A record without a stretch counts as 1.
  const { size, stretch = 1 } = Object(await text());
  expect(Math.abs(size - 12)).toBeLessThan(0.7);
  expect(Math.abs(stretch - 1)).toBeLessThan(0.1);

  await studio.click(at(335, 296));
  await page.keyboard.type('2804\n');
  // The size follows the drawn 12, not the recognised 14, and 289.8 is measured from the drawn
  // baseline: 300 − 10.2, where the recognised one lies at 303.
  await expect.poll(text).toMatchObject({ text: '2804', size: near(12), y: near(289.8) });
  // Covers of the first edit lie near y 200 and are left out by the limit of 250.
  const covers = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' && ann.y > 250 ? [ann.x] : []));
  expect(Math.min(...covers), 'the word before').toBeGreaterThan(328);

  await studio.click(at(105, 396));
  await expect(studio.status, 'one value would leave its cell').toHaveText(/^The letters here .* Whiteout.* Type Text/);

  await studio.click(at(111, 496));
  await expect(studio.status, 'the first letter was not found, and would stay').toHaveText(/^The letters here cannot/);

  await studio.click(at(105, 296));
  await page.keyboard.type('-0.25\n');
  await expect.poll(text).toMatchObject({ text: '-0.25' });

  // The save comes after the edit of -0.30, so the click below shows that its neighbour at x 140
  // can still be edited on its own.
  await studio.saveAs();
  await textArrived(page);
  await studio.click(at(150, 296));
  await expect(page.locator('#qv-inline-textarea'), 'the next value, after a save').toHaveValue('412');
});

test('a value of a scan whose picture lies over the recognised text leaves nothing behind', async ({ app, page }) => {
  const picture = await scanned(page, { texts: [['14.17', 100, 200]] });
  const scan = await PDFDocument.create();
  const sheet = scan.addPage([612, 792]);
  const font = scan.embedStandardFont(StandardFonts.Courier);
  // Drawn before the picture, which is opaque and hides it. It is also slightly off the drawn
  // digits, by half a point across and one point down.
  sheet.drawText('14.17', { x: 100.5, y: 591, size: 10, font });
  sheet.drawImage(await scan.embedPng(picture), { x: 0, y: 0, width: 612, height: 792 });
  const studio = new PdfStudio(app);
  await studio.open({ name: 'scan.pdf', bytes: await scan.save() });
  await textArrived(page);
  await studio.chooseTool('edittext');
  await studio.click(at(115, 196));
  await page.keyboard.press('Delete');
  await page.keyboard.press('Enter');
  await app.idle();
  const { rgb } = renderPage((await studio.saveAs()).path, 1, 1584);
  // On white paper with black ink, one dark channel anywhere on the page means that part of a
  // digit, drawn or recognised, still shows.
  expect(rgb.filter((channel) => channel < 128)).toHaveLength(0);
});

test('recognised words are as wide as the drawn ones, and are told from each other', async ({ app, page }) => {
  const scan = await numberedPdf('scan.pdf', 1, (document) => {
    const [sheet] = document.getPages();
    const widths = Array.from({ length: 95 }, () => 500);
    // Both fonts are built alike except for their names, so a difference in the measured widths
    // comes from the name. Codes 65 to 67, the letters A to C, stand for alef, bet and gimel.
    const fonts = ['GlyphLessFont', 'Monospaced'].map((name) =>
      document.context.obj({
        Type: 'Font',
        Subtype: 'Type1',
        BaseFont: name,
        FirstChar: 32,
        LastChar: 126,
        Widths: widths,
        Encoding: { Type: 'Encoding', Differences: [65, 'afii57664', 'afii57665', 'afii57666'] },
      }),
    );
    const [stretched, apart] = fonts.map((font) =>
      sheet.node.newFontDictionary('Hidden', document.context.register(font)),
    );
    // Each character advances half its size times the squeeze: 20 × 0.5 × 1.5 = 15. So '12 ' ends
    // at 145, just where '+ ' begins, and '+ ' runs to 175, past the 5 at 165. The matrix starting
    // with −1 mirrors the x axis, which makes ABC advance to the left.
    const text = `BT 3 Tr ${stretched} 20 Tf 150 Tz 100 592 Td (40 ) Tj ${apart} 20 Tf 0 -100 Td (40 ) Tj
      ${stretched} 20 Tf 0 -100 Td (12 ) Tj 45 0 Td (+ ) Tj 20 0 Td (5 ) Tj -1 0 0 1 400 292 Tm (ABC ) Tj
      400 Tz 1 0 0 1 100 192 Tm (M6 ) Tj 150 Tz 50 0 Td (x ) Tj 35 0 Td (8 ) Tj
      ${stretched} 30 Tf 1 0 0 1 285 590 Tm (@ ) Tj ${stretched} 10 Tf 1 0 0 1 313 596 Tm (ae ) Tj ET`;
    sheet.node.addContentStream(document.context.register(document.context.stream(text)));
    sheet.drawCircle({ x: 300, y: 600, size: 11, borderColor: rgb(0, 0, 0) });
    sheet.drawLine({ start: { x: 300, y: 596 }, end: { x: 300, y: 604 }, thickness: 0.8 });
  });
  const studio = new PdfStudio(app);
  await studio.open(scan);
  await textArrived(page);
  const widthAt = async (x: number, y: number, length = 60) => {
    await studio.drag(at(x, y), at(x + length, y));
    const [{ x0, x1 }] = await page.evaluate(() => window.QE.selBoxes());
    return x1 - x0;
  };
  // Three characters of 15, the space included. In the other font the same text counts only its
  // two digits, 30.
  expect(await widthAt(101, 195)).toEqual(near(45));
  expect(await widthAt(101, 295)).toEqual(near(30));
  expect(await widthAt(101, 595, 42), 'as wide as its whole line').toEqual(near(45));
  // The centre of the circle, where the drawn line stands for a 1 and the recognised text has an
  // @.
  await studio.click(at(301, 192), { clickCount: 2 });
  await expect(studio.status, 'a balloon read as a letter').toContainText('What is drawn here is not text');
  const { text } = await app.saved(() => app.press('[data-op=text]'));
  expect(text, 'words that touch or overlap, and letters from right to left').toMatch(/12 \+ 5\s+אבג/);
});

test('a mark reaches over all letters that a plotter has drawn, and a figure without text opens no other row', async ({
  app,
  page,
}) => {
  const plot = await numberedPdf('plot.pdf', 1, (document) => {
    const sheet = document.getPage(0);
    const font = document.embedStandardFont(StandardFonts.Helvetica);
    sheet.pushOperators(
      beginText(),
      setFontAndSize(sheet.node.newFontDictionary('Hidden', font.ref), 12),
      setTextRenderingMode(TextRenderingMode.Invisible),
      moveText(100, 592),
      showText(font.encodeText('1111')),
      endText(),
    );
    // The upper row has recognised text, the lower has none. '1111' is only about 4 × 6.67 = 26.7
    // wide and ends near x 127, short of the last line at 132.
    for (const y of [592, 579]) {
      for (const x of [102, 112, 122, 132]) sheet.drawLine({ start: { x, y }, end: { x, y: y + 9 }, thickness: 0.8 });
    }
  });
  const studio = new PdfStudio(app);
  await studio.open(plot);
  await textArrived(page);
  // y 209 is 583 from the bottom, within the lower row, which reaches from 579 to 588.
  await studio.click(at(111, 209), { clickCount: 2 });
  await expect(studio.status).toContainText('What is drawn here is not text that can be edited.');
  await expect(page.locator('#qv-inline-textarea'), 'a new value would lie over the old one').toHaveCount(0);

  await studio.drag(at(101, 196), at(110, 196), at(145, 196));
  await app.press('#sbSt');
  await app.answer();
  await expect(studio.status).toHaveText('Strikeout added');
  const picture = renderPage((await studio.saveAs()).path, 1);
  // Red minus green is near zero on white paper and black lines, and grows only where the red mark
  // lies. x 129 is past the end of the recognised text, between the last two lines.
  const rednessAt = (y: number): number => colourAt(picture, 129, y)[0] - colourAt(picture, 129, y)[1];
  // The rows cover the height of the letters, so the test does not depend on the exact height of
  // the strikeout.
  const row = [192, 193, 194, 195, 196, 197, 198, 199, 200].map(rednessAt);
  expect(Math.max(...row), 'between the last two letters').toBeGreaterThan(60);
});
