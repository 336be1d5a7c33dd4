/*
 * Checks that text already on a page can be found, selected, replaced and erased, whatever way the
 * PDF draws its letters. Each test writes a one-page PDF whose content stream sets the text in one
 * particular manner, opens it in the studio and waits for textArrived before it touches the page.
 * It then works through clicks, drags and dialogs, and reads the outcome from the studio's
 * records, its status line, a rendered picture or the saved text. Heights in the file count up
 * from the foot of the page, while clicked points count down from its top, so a baseline at 500 is
 * clicked at 288, a little above its foot.
 */
import { readFile } from 'node:fs/promises';
import {
  beginText,
  endText,
  moveText,
  type PDFDocument,
  PDFHexString,
  type PDFRef,
  rgb,
  StandardFonts,
  setFontAndSize,
  setWordSpacing,
  showText,
} from '@cantoo/pdf-lib';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../../fixtures/documents';
import { colourAt, renderPage } from '../../fixtures/readers';
import { at, near, records, textArrived } from '../../fixtures/text-drawing';

/**
 * Sixteen hex digits make one row of 64 dots. In an image mask a 0 bit paints and a 1 bit leaves
 * the paper, so STEMS has 12 dots of ink at either end of a gap of 40, and BAR is ink throughout.
 * DOTS uses BAR for rows 28 to 36, and turning 0 into a (1010) on odd rows takes out every other
 * dot of ink there.
 */
const [STEMS, BAR] = [`000${'f'.repeat(10)}000`, '0'.repeat(16)];
/** An "H" of 64 by 64 dots, one in four of them white. */
const DOTS = Array.from({ length: 64 }, (_, y) => (Math.abs(y - 32) < 5 ? BAR : STEMS))
  .map((row, y) => (y % 2 === 0 ? row : row.replaceAll('0', 'a')))
  .join('');

/**
 * Its letters are drawings: a blank for "0", a stroke for "1", a picture for "H", a block for "3" that touches the next one,
 * and two in one at 21 without a name.
 */
function drawnFont({ context }: PDFDocument): PDFRef {
  // A glyph procedure has to be a stream, and streams can only be indirect objects, so each one is
  // registered and the font holds its reference.
  const glyph = (drawing: string) => context.register(context.stream(drawing));
  // The matrix makes 1000 glyph units one font size, so at size 12 a letter of 500 advances 6
  // points and the blank of 300 advances 3.6. Widths starts at FirstChar, so index 27 is code 21 +
  // 27 = 48, the blank, and 31 entries reach to code 51. The places given in the tests rest on
  // these advances.
  const font = context.obj({
    Type: 'Font',
    Subtype: 'Type3',
    FontBBox: [0, 0, 500, 700],
    FontMatrix: [0.001, 0, 0, 0.001, 0, 0],
    CharProcs: {
      space: glyph('300 0 d0'),
      one: glyph('500 0 100 0 400 700 d1 100 0 300 700 re f'),
      H: glyph(`500 0 100 0 400 700 d1 300 0 0 700 100 0 cm BI /W 64 /H 64 /IM true /BPC 1 /F /AHx ID ${DOTS}> EI`),
      three: glyph('500 0 0 0 500 700 d1 0 0 500 700 re f'),
      a21: glyph('500 0 50 0 450 700 d1 50 0 100 700 re 350 0 100 700 re f'),
    },
    Encoding: { Type: 'Encoding', Differences: [21, 'a21', 48, 'space', 'one', 'H', 'three'] },
    FirstChar: 21,
    LastChar: 51,
    Widths: Array.from({ length: 31 }, (_, i) => (i === 27 ? 300 : 500)),
    Resources: {},
  });
  return context.register(font);
}

// The note is one drawText call, so the word has to be cut out of a longer run by measuring its
// letters.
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
  // 292 is about the middle of the word, so a small error in measuring would still hit it; the
  // exact edges are checked through the records below.
  await studio.click(at(292, 288));
  expect(await page.evaluate(() => window.QE.getOrderedSelectionText())).toBe('0.5');
  await app.press('#osb-edit');
  await app.answer({ v: '0.8' });
  // The match is on the whole list, so a third record, such as a neighbour set anew, would fail
  // it. A precision of 0 in closeTo allows less than half a point of difference.
  await expect
    .poll(() => records(page))
    .toMatchObject([
      { t: 'whiteout', x: near(284.5), w: near(17.5) },
      { text: '0.8', x: expect.closeTo(284.1, 0) },
    ]);
  // The phrase runs from old text through the new value and back to old text, so it is found only
  // if the replacement is read in its place within the line.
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
      // Word spacing stays in force for the drawText that follows. Nine blanks stand before the
      // value, so it moves right by 9 × 3.5 = 31.5 points, and a place worked out from letter
      // widths alone would be 162.1 instead of 193.6.
      sheet.pushOperators(setWordSpacing(3.5));
      sheet.drawText('1 2 3 4 5 6 7 8 9 0.25 UNDIMENSIONED RADII', { x: 72, y: 500, size: 12 });
    }),
  );
  // Both ways of picking are tried on the same value: first a drag that stays just inside its
  // edges, then a click with the tool that picks words.
  await textArrived(page);
  // The value reaches from 193.6 to 216.9.
  await studio.drag(at(195, 288), at(215.5, 288));
  expect(await page.evaluate(() => window.QE.selInfo()?.txt)).toBe('0.25');
  await studio.chooseTool('multisel');
  await studio.click(at(205, 288));
  expect(await page.evaluate(() => window.QE.getOrderedSelectionText())).toBe('0.25');
  await app.press('#osb-edit');
  await app.answer({ v: '0.35' });
  await expect
    .poll(() => records(page))
    .toMatchObject([
      { t: 'whiteout', x: near(193), w: near(24.5) },
      { text: '0.35', x: expect.closeTo(193.6, 0) },
    ]);
});

// The second edit starts from a line that the first one has already changed, which is why both
// values stand in a single showText.
test('values in a line that is set in a font of its own are edited one after another, and all else stays', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const [before, between, after] = ['nnnnnnnnnnnnnnnnnnnn ', ' WWW MMM ', ' WWWWWW'];
  // Filled while the PDF is being built, so it can be read only after numberedPdf has resolved.
  const places: number[] = [];
  const file = await readFile(new URL(import.meta.resolve('pdfjs-dist/standard_fonts/LiberationSans-Bold.ttf')));
  await studio.open(
    await numberedPdf('notes.pdf', 1, (document) => {
      const { context } = document;
      // Serves to measure and to encode the text; the letters themselves are drawn with the
      // embedded TrueType file under the name Own.
      const widths = document.embedStandardFont(StandardFonts.HelveticaBold);
      // The widths are those of Helvetica Bold in thousandths of the font size, hence the
      // measuring at size 1000. Codes 32 to 122 need 122 − 32 + 1 = 91 of them.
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
            // Some printers say so of every font.
            Flags: 34,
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
      // One width serves for both values, since digits are equally wide in this font.
      const value = widthOf('0.25');
      const first = 72 + widthOf(before);
      const second = first + value + widthOf(between);
      // Start and end of the first value, start and end of the second, then the end of the line.
      places.push(first, first + value, second, second + value, second + value + widthOf(after));
    }),
  );
  await textArrived(page);
  const [first, firstEnd, second, secondEnd, end] = places;
  for (const [from, to, old, text] of [
    [first, firstEnd, '0.25', '0.35'],
    [second, secondEnd, '0.75', '0.85'],
  ] as const) {
    // One point inside at either end, so that the drag does not begin or end on a neighbouring
    // blank.
    await studio.drag(at(from + 1, 288), at(to - 1, 288));
    await app.press('#sbEd');
    await expect(app.dialog.locator('textarea')).toHaveValue(old);
    await app.answer({ v: text });
    // The next round drags on the page, so the dialog has to be gone first.
    await expect(app.dialog).toBeHidden();
  }
  const placed = (await records(page)).filter(({ t }) => t === 'text');
  // Exactly two texts may exist: had the letters between or after the values been set anew, the
  // list would be longer.
  expect(placed).toMatchObject([
    { text: '0.35', x: expect.closeTo(first, 0), fam: 'Helvetica' },
    { text: '0.85', x: expect.closeTo(second, 0) },
  ]);
  // The first drag covers the whole line, old and new text mixed. The second begins 5 points after
  // the second value, which is past the blank of 3.3 points and inside the first W, and must not
  // pick up any of the value before it.
  for (const [from, text] of [
    [72, `${before}0.35${between}0.85${after}`],
    [secondEnd + 4, after.trim()],
  ] as const) {
    await studio.drag(at(from + 1, 288), at(end - 1, 288));
    expect(await page.evaluate(() => window.QE.selInfo()?.txt), 'the line as it reads now').toBe(text);
  }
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
      // The text ends at 155.2, so this dash begins 1.8 points behind the last word and belongs to
      // no letter of the font.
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
  // Without a cover the loop below would pass without checking anything.
  expect(covers.length).toBeGreaterThan(0);
  // A precision of −1 allows less than 5 points, so each cover has to start between 120 and 130.
  // The word before ends at 118 and the one after starts at 137.2, so a cover that starts on
  // either of them fails.
  for (const cover of covers) expect(cover).toMatchObject({ x: expect.closeTo(125, -1) });
});

// The codes read 3333, 11 and 111. The blocks run together from 100 to 124, the value follows
// after a blank at 127.6, and the next word starts at 143.2.
test('in a font that draws its letters, a value is edited where it stands, and the box round it stays', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('basic.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.pushOperators(
        beginText(),
        setFontAndSize(sheet.node.newFontDictionary('Drawn', drawnFont(document)), 12),
        moveText(100, 500),
        showText(PDFHexString.of('3333333330313130313131')),
        endText(),
      );
      // The border is centred on its outline, so its upright sides take up 126 to 127 and 140 to
      // 141, little more than half a point from the value's own room.
      sheet.drawRectangle({ x: 126.5, y: 498.5, width: 14, height: 11, borderWidth: 1, borderColor: rgb(0, 0, 0) });
    }),
  );
  await textArrived(page);
  // The value reaches from 127.6 to 139.6.
  await studio.drag(at(128.5, 288), at(139, 288));
  await app.press('#sbEd');
  await expect(app.dialog.locator('textarea')).toHaveValue('11');
  // A hyphen is low enough to leave the row at 285 empty, so ink found there at the letters'
  // places could only be left over from the old value.
  await app.answer({ v: '-' });
  await expect(studio.status).toContainText('Text updated');
  const picture = renderPage((await studio.saveAs()).path, 1);
  const isInk = (x: number, y: number) => colourAt(picture, x, y)[0] < 128;
  // Columns to look at: the strokes of the two old letters, the two sides of the box, and ink of
  // the words before and after.
  const [letters, box, neighbours] = [
    [130, 136],
    [126, 140],
    [103, 120, 145, 157],
  ];
  // Filtering keeps the order, so the result equals box and neighbours only if both letters are
  // gone and all the others still show.
  expect([...letters, ...box, ...neighbours].filter((x) => isInk(x, 285))).toEqual([...box, ...neighbours]);
  // The top and bottom lines of the box, looked at midway between its sides.
  expect([282, 293].filter((y) => isInk(133, y))).toHaveLength(2);
});

test('a word of a long line that a plotter drew in one go is selected and erased, however its hidden text is spaced', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const note = '20 125 4 0125 38 3 125 200 45 125 6 8888 12 125 999';
  // Each letter takes the same room, also a blank. The hidden ones are narrower, so they end letters before.
  const strokes = [...note].flatMap((letter, i) => {
    // Odd digits are half a point lower than even ones, so the letters are not all of one height.
    // Each is a stem and a top line of 4.2 points, and the next one starts 6.2 after it.
    const [x, top] = [72 + 6.2 * i, Number(letter) % 2 ? 507 : 507.5];
    return letter === ' ' ? [] : `${x} 500 m ${x} ${top} l ${x + 4.2} ${top} l`;
  });
  await studio.open(
    await numberedPdf('plot.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      const font = sheet.node.newFontDictionary('Hidden', document.embedStandardFont(StandardFonts.Helvetica).ref);
      // All strokes are one path with a single S, so no drawing operation marks off a word. Mode 3
      // makes the text invisible, and at size 10 scaled to 95 percent its digits advance about 5.3
      // points against the 6.2 of the drawn ones, so the two drift apart along the line.
      const drawing = `0.5 w ${strokes.join(' ')} S BT 3 Tr ${font} 10 Tf 95 Tz 72 500 Td (${note}) Tj ET`;
      sheet.node.addContentStream(document.context.register(document.context.stream(drawing)));
    }),
  );
  await textArrived(page);
  const startOf = (word: string): number => 72 + 6.2 * note.indexOf(word);
  for (const word of ['38', '200', '8888']) {
    await page.evaluate((str) => {
      window.QE.clearOrderedSelection();
      // The word is chosen by its hidden text rather than by a point on the page, so the erasing
      // has to find the drawn letters by itself.
      window.QE.addOrderedSelectionItem(window.QE.E.wordItems.find((item) => item.str === str) ?? {});
    }, word);
    // Records of earlier rounds stay in the list, so the count marks where this round's begin.
    const before = (await records(page)).length;
    await app.press('#osb-del');
    await expect.poll(async () => (await records(page)).length).toBeGreaterThan(before);
    const covers = (await records(page)).slice(before).flatMap((ann) => (ann.t === 'whiteout' ? [ann] : []));
    // A precision of −0.6 allows just under 2 points, less than the 2 + 6.2 between a word's ink
    // and the next word's.
    expect(Math.min(...covers.map(({ x }) => x)), word).toBeCloseTo(startOf(word), -0.6);
    // The last letter fills 4.2 of its 6.2 points, hence the 2 taken off. For 38, at index 14, the
    // covers have to reach from about 158.8 to 169.2.
    expect(Math.max(...covers.map(({ x, w }) => x + w)), word).toBeCloseTo(startOf(word) + 6.2 * word.length - 2, -0.6);
  }
  // Two advances and the width of the last letter: 2 × 6.2 + 4.2 = 16.6.
  const select = () => studio.drag(at(startOf('999'), 288), at(startOf('999') + 16.6, 288));
  await select();
  const [{ x0, x1 }] = await page.evaluate(() => window.QE.selBoxes());
  expect([x0, x1], 'the selection lies on the letters').toEqual([near(startOf('999')), near(startOf('999') + 16.6)]);
  // The second round edits what the first one saved and reopened, so a value that has itself been
  // put in must be as replaceable as the drawn one.
  for (const v of ['666', '777']) {
    await app.press('#sbEd');
    await app.answer({ v });
    await expect(studio.status).toContainText('Text updated');
    await studio.open(await studio.saveAs());
    await textArrived(page);
    await select();
    expect(await page.evaluate(() => window.QE.selInfo()?.txt), 'without the values under it').toBe(v);
  }
  // The erased 38, 200 and 8888 must be missing from the saved text too, while repeated values
  // such as 125 all stay.
  const { text } = await app.saved(() => app.press('[data-op=text]'));
  expect(text.replace(/\s+/g, ' ')).toContain('20 125 4 0125 3 125 45 125 6 12 125 777');
});

test('where a sign is drawn that the hidden text lacks, a value is edited by itself, and the line is not', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const drawn = 'TORQUE 35 ±2 MAX';
  // As outlines, of which the first two touch.
  const letters = [...drawn].flatMap((letter, i) =>
    letter === ' ' ? [] : `${72 + 6 * i} 500 m ${74 + 6 * i} 507.2 l ${(i > 0 ? 77 : 78.2) + 6 * i} 500 l f`,
  );
  await studio.open(
    await numberedPdf('plot.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      const font = sheet.node.newFontDictionary('Hidden', document.embedStandardFont(StandardFonts.Helvetica).ref);
      // The hidden text leaves out the ±, so letters and shapes cannot simply be paired off along
      // the line.
      const drawing = `${letters.join(' ')} BT 3 Tr ${font} 10 Tf 72 500 Td (${drawn.replace('±', '')}) Tj ET`;
      sheet.node.addContentStream(document.context.register(document.context.stream(drawing)));
    }),
  );
  await textArrived(page);
  // This is the Q of the first word. A double click asks for the whole line, which is refused.
  await studio.click(at(90, 288), { clickCount: 2 });
  await expect(studio.status).toHaveText(/^The letters here cannot be told for certain/);
  const start = 72 + 6 * drawn.indexOf('35');
  // The value alone is 6 + 5 = 11 points wide and has blanks on both sides, so it can be matched
  // without the rest of the line.
  await studio.drag(at(start, 288), at(start + 11, 288));
  expect((await page.evaluate(() => getSelection()?.toString()))?.trim()).toBe('35');
  await app.press('#sbEd');
  await app.answer({ v: '36' });
  await expect(studio.status).toContainText('Text updated');
  const covers = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' ? [ann] : []));
  expect(Math.min(...covers.map(({ x }) => x))).toBeCloseTo(start, -0.6);
  expect(Math.max(...covers.map(({ x, w }) => x + w))).toBeCloseTo(start + 11, -0.6);
});

// The codes read 11, 11, 1, the unnamed 21, 1, and 11. The word with the unnamed letter is the one
// that is refused, by every way of editing tried here.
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
  // Picking the word is allowed; the refusal comes only when its edit is asked for.
  await expect(studio.status).not.toHaveText(refusal);
  await app.press('#osb-edit');
  await expect(studio.status).toHaveText(refusal);
  await app.press('#osb-clear');

  await studio.chooseTool('edittext');
  await studio.click(at(158, 288));
  await expect(editor).toHaveValue('11');
  // The editor opens with its text selected, so typing replaces it, and the line break is an
  // Enter, which commits when page text is edited.
  await page.keyboard.type('17\n');
  await studio.click(at(106, 288));
  // The first two words open together, as the piece of the line that ends before the unnamed
  // letter's word.
  await expect(editor).toHaveValue('11 11');
  await page.keyboard.type('11 17\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '11 17' });
  const covers = (await records(page)).flatMap((ann) => (ann.t === 'whiteout' ? [ann] : []));
  expect(covers.length).toBeGreaterThan(1);
  // The ink of the untouched word runs from 131.2 + 1.2 = 132.4 to 148, and no cover may reach
  // into it.
  for (const { x, w } of covers) expect(x + w < 132.4 || x > 148).toBe(true);
});

// The codes read 1H1H. The 1 is a filled rectangle and the H an image mask, so removing only one
// kind would leave half of the value standing.
test('a value goes whole when its font has shapes for some letters and pictures for others', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('plot.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      sheet.pushOperators(
        beginText(),
        setFontAndSize(sheet.node.newFontDictionary('Drawn', drawnFont(document)), 12),
        moveText(100, 500),
        showText(PDFHexString.of('31323132')),
        endText(),
      );
    }),
  );
  await textArrived(page);
  await studio.click(at(112, 288), { clickCount: 2 });
  await page.keyboard.type('17\n');
  // The points lie in the third letter, inked from 113.2 to 116.8, and in the fourth, from 119.2
  // to 122.8. The new value must not reach them either.
  const picture = renderPage((await studio.saveAs()).path, 1);
  // The old letters reach from 101 to 123.
  for (const x of [115, 121]) expect(colourAt(picture, x, 288)).toEqual([255, 255, 255]);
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
        // A plotter leaves out the sign between the two.
        '(RUNOUT :) Tj 42.6 0 Td ( 0.05) Tj',
      ];
      // Baselines are 20 points apart from 592 downward, so the rows are clicked at 197, 217, 237
      // and 257.
      const text = rows.map((row, i) => `BT ${name} 8.5 Tf 100 ${592 - 20 * i} Td ${row} ET`).join('\n');
      sheet.node.addContentStream(document.context.register(document.context.stream(text)));
    }),
  );
  await textArrived(page);
  await app.press('#eFind');
  // The search runs across three cells and ignores case, which shows that the row is read as one
  // line.
  await page.keyboard.type('735 pth 3.2');
  await expect(page.locator('#fc')).toHaveText('1 of 1');
  await page.keyboard.press('Escape');

  await studio.click(at(107, 197), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('735');
  await page.keyboard.type('777\n');
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '777' });
  // The drag starts in the middle of PTH, yet the dialog offers the whole cell. Each cell gets a
  // line of its own there, so an edit can be matched to its cell.
  await studio.drag(at(126, 197), at(140, 197), at(170, 197));
  await app.press('#sbEd');
  await expect(page.locator('#dlg textarea')).toHaveValue('PTH\n3.200');
  await app.answer({ v: 'PTH\n3.250' });
  // 3.200 was placed at 100 + 18.2 + 20.9 = 139.1, and its replacement has to start there.
  await expect.poll(async () => (await records(page)).at(-1)).toMatchObject({ text: '3.250', x: near(139.1) });
  await studio.click(at(107, 217), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('412');
  await page.keyboard.type('4120\n');
  // At size 8.5 the four digits need 18.9 points, but the next cell starts 18.2 after this one.
  // The room of 16.2 ends 2 points short of it.
  await expect
    .poll(async () => (await records(page)).at(-1), 'a longer value stays in its cell')
    .toMatchObject({ text: '4120', room: near(16.2) });
  await studio.click(at(140, 217), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('M3 TAP');
  await page.keyboard.press('Escape');
  await studio.click(at(107, 237), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea'), 'a gap like its blanks').toHaveValue('ALL SHARP EDGES');
  await page.keyboard.press('Escape');
  await studio.click(at(155, 257), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea'), 'a gap that has a blank and more').toHaveValue('0.05');
  await page.keyboard.press('Escape');
  expect((await app.saved(() => app.press('[data-op=text]'))).text).toContain('777 PTH 3.250\n4120 M3 TAP');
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
      // Minus 125 thousandths at size 8 moves each letter on by 1 point, the same as 1 Tc and the
      // added 1 in the placed variant, so the first three lines look alike but are written in
      // three ways.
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
  // The three spaced lines must read without blanks inside their words, while the gaps of 2.2
  // points in the last two lines count as blanks.
  expect(text).toContain(['Sheet 1', note, note, note, '1 2 3 4', '5 V'].join('\n'));

  await studio.chooseTool('edittext');
  await studio.click(at(120, 197));
  await page.keyboard.type('TG 150 MIN\n');
  // Set plainly at size 8 the new text is about 43.6 points wide. Nine gaps of 1 point bring the
  // old one to 52.6, and 52.6 / 43.6 is about 1.21, within the 0.05 that this precision allows.
  await expect
    .poll(async () => (await records(page)).at(-1))
    .toMatchObject({ text: 'TG 150 MIN', stretch: expect.closeTo(1.2, 1) });
});

test('a value is edited that a plotter drew line by line, and higher above its hidden text than others', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  // Each 7 is two separately stroked lines, a top and a slanting stem, so no single path holds a
  // whole letter.
  const sevens = (foot: number) =>
    [72, 79, 86]
      .map((x) => `${x} ${foot + 7} m ${x + 4} ${foot + 7} l S ${x + 4} ${foot + 7} m ${x + 1} ${foot} l S`)
      .join(' ');
  await studio.open(
    await numberedPdf('plot.pdf', 1, (document) => {
      const sheet = document.getPage(0);
      const font = sheet.node.newFontDictionary('Hidden', document.embedStandardFont(StandardFonts.Helvetica).ref);
      // These three have their text 1 point below the drawn foot, while the edited one has it 2
      // points below and in a larger size. An offset taken from the majority would therefore be
      // wrong for it.
      const others = [540, 560, 580].map((y) => `${sevens(y)} BT 3 Tr ${font} 9.5 Tf 72 ${y - 1} Td (777) Tj ET`);
      const drawing = `${others.join(' ')} ${sevens(500)} BT 3 Tr ${font} 10 Tf 72 498 Td (777) Tj ET`;
      sheet.node.addContentStream(document.context.register(document.context.stream(drawing)));
    }),
  );
  await textArrived(page);
  await studio.click(at(82, 288), { clickCount: 2 });
  await expect(page.locator('#qv-inline-textarea')).toHaveValue('777');
  await page.keyboard.press('Control+A');
  await page.keyboard.type('712');
  await page.keyboard.press('Enter');
  // Where the letters were, not where their text is written.
  await expect
    .poll(() => records(page))
    .toMatchObject([{ t: 'whiteout' }, { text: '712', y: expect.closeTo(283.5, 0) }]);
  // Opening the saved file again shows that the old value is gone from the file itself, not just
  // covered in the studio.
  await studio.open(await studio.saveAs());
  const { text } = await app.saved(() => app.press('[data-op=text]'));
  // The edited value is lowest on the page and so comes last; a fourth 777 would mean that its
  // hidden text had survived.
  expect(text.match(/7\d\d/g)).toEqual(['777', '777', '777', '712']);
});
