/*
 * Drives the studio as a user would, and judges the outcome both by the live state behind
 * `window.QE` and by the saved or exported file as independent readers see it. Pointer positions
 * count in points from the top of the page, while PDF rectangles count from the bottom of a page
 * 792 high. Comments are written in the background, so steps that need a finished state wait for a
 * status, a count or `app.idle`, and steps that are meant to overtake the writing do not.
 */
import { PDFHexString } from '@cantoo/pdf-lib';
import { expect, test } from '#tests/driver';
import { openFiles } from '#tests/driver/compare';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { readWithEzdxf } from '#tests/readers/ezdxf';
import { commentedPdf, numberedPdf } from '../fixtures/documents';
import { allObjectsOf, checkPdf, colourAt, renderPage } from '../fixtures/readers';
import { openDrawing, textArrived } from '../fixtures/text-drawing';

test('a note is answered, resolved, filtered, exported and deleted; other viewers show our comments', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const cards = page.locator('#clist .comment');
  const comments = () => page.evaluate(() => window.QE.E.comments);
  await studio.open(await numberedPdf('plan.pdf', 2));
  await studio.chooseTool('cnote');
  await studio.click({ x: 300, y: 100 });
  // The tags in the text show that the card, and later the CSV, carry it as plain letters.
  await app.answer({ text: 'Check <b>this</b>', author: 'Ann' });
  await app.press('#ePanelBtn');
  await expect(cards).toContainText(['Check <b>this</b>']);
  await expect(page.locator('#cAuthor')).toHaveValue('Ann');
  // The click is the icon's top left corner: 792 - 100 = 692 is its upper edge, and 18 less its
  // lower one. A precision of -0.5 allows about 1.6 points either way.
  expect((await comments())[0].rect).toEqual([300, 674, 318, 692].map((side) => expect.closeTo(side, -0.5)));

  await cards.getByRole('button', { name: 'Reply' }).click();
  await app.answer({ text: 'Done' });
  await expect(cards).toHaveCount(2);
  // Of the two cards only the note's has this button, so the locator stays unambiguous.
  await cards.getByRole('button', { name: 'Resolve' }).click();
  // What was pressed before is in it, though it may still be being written.
  const csv = await app.saved(() => app.press('#cCsv'));
  await expect(page.locator('#cTab')).toHaveText('Comments (1)');
  expect(csv.name).toBe('plan_comments.csv');
  // Dates differ from run to run and are replaced before comparing. `#1` in the second row refers
  // to the number of the note's row.
  expect(csv.text.replace(/\d{4}-[\d-]+ [\d:]+/g, 'DATE')).toBe(
    '\uFEFFno,page,type,author,date,status,reply_to,comment\n1,1,Note,"Ann",DATE,Resolved,,"Check <b>this</b>"\n2,1,Reply,"Ann",DATE,Open,#1,"Done"\n',
  );
  // Hiding what is resolved takes the reply along with its note, and the second press brings both
  // back.
  await app.press('#cHide');
  await expect(cards).toHaveCount(0);
  await app.press('#cHide');

  await studio.chooseTool('chl');
  // A drag without height goes along a line of text and marks the text, not the area.
  await studio.drag({ x: 40, y: 90 }, { x: 120, y: 90 });
  await app.answer();
  await expect(studio.status).toHaveText('Highlight added');
  // The drag starts at 40, but the mark only at 72, where the text does. Index 2 follows the note
  // and its reply.
  expect((await comments())[2].rect).toEqual([72, 695.2, 120, 719.2].map((side) => expect.closeTo(side, -0.5)));
  // No dialog opens here, so none is answered.
  await studio.drag({ x: 60, y: 600 }, { x: 120, y: 600 });
  await expect(studio.status).toContainText('There is no text along this line.');
  const { path } = await studio.saveAs();
  checkPdf(path);
  // `[^>]*` cannot run past the end of a dictionary, so the reference to the note and the state
  // must stand in the same one.
  expect(allObjectsOf(path)).toMatch(/\/IRT \d+ 0 R[^>]*\/State \(Completed\)\s+\/StateModel \(Review\)/);
  const shown = renderPage(path, 1);
  // Two points inside the icon's corner, which is past its frame and still clear of its lines.
  expect(colourAt(shown, 302, 102)).toEqual([255, 196, 0]);
  expect(colourAt(shown, 321, 110), 'a reply has no icon of its own').toEqual([255, 255, 255]);
  expect(colourAt(shown, 100, 95)).not.toEqual([255, 255, 255]);

  // Leaves the first page, so that the click on the card has to turn back to it.
  await page.locator('.th[data-i="1"]').click();
  await cards.first().locator('p').click();
  await expect(cards.first()).toHaveClass(/\bon\b/);
  expect(await page.evaluate(() => window.QE.E.cur)).toBe(0);
  await cards.first().getByRole('button', { name: 'Delete' }).click();
  // Deleting the note removes its reply too, which leaves the highlight.
  await expect(cards).toHaveCount(1);
  await app.press('#cClear');
  await app.answer();
  await expect(page.locator('#cTab')).toHaveText('Comments (0)');
  // Removing all comments is a single undo step.
  await app.press('#eUndo');
  await expect(cards).toHaveCount(1);
});

test('Backspace takes back the highlights just added, also one that is still being written, and not the box drawn before them', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('rect');
  // This box is the older markup that Backspace must spare throughout.
  await studio.drag({ x: 200, y: 300 }, { x: 300, y: 400 });
  await studio.chooseTool('chl');
  // At 80 points high the drag marks an area, and the dialog is confirmed without a text.
  const add = async (y: number) => {
    await studio.drag({ x: 40, y }, { x: 120, y: y + 80 });
    await app.answer();
  };
  const comments = () => page.evaluate(() => window.QE.E.comments.length);
  await add(50);
  await add(450);
  await page.waitForFunction(() => window.QE.E.selC);
  await app.idle();
  // The second press does not wait for the first deletion to be finished.
  for (const key of ['Backspace', 'Backspace']) await page.keyboard.press(key);
  await expect.poll(comments).toBe(0);
  await app.idle();
  await add(50);
  // Pressed without waiting for the highlight to be selected, or even written. The status then
  // tells a real deletion from a highlight that never came.
  await page.keyboard.press('Backspace');
  await expect(studio.status).toHaveText('Comment deleted');
  expect(await comments()).toBe(0);

  await app.idle();
  await add(50);
  await page.waitForFunction(() => window.QE.E.selC);
  // Both calls run in one go in the page, so the new highlight is asked for while the deletion
  // before it is still under way.
  await page.evaluate(() => {
    window.ACT.eDeleteAnn();
    void window.QE.addMarkup(0, 'Highlight', { x: 40, y: 450, w: 80, h: 80 }, 'next', '#ffe600');
  });
  await page.keyboard.press('Backspace');
  await app.idle();
  await expect.poll(comments, 'added while the one before was on its way out').toBe(0);
  // The list must match in length as well, so the box is the only markup left.
  expect(await page.evaluate(() => window.QE.E.ann[0])).toMatchObject([{ t: 'rect' }]);
});

test('a marked value of a close table leaves its neighbours in reach, and its own letters whole', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const values = ['0.80', '1.10', '1.60'];
  // The first baseline lies at 792 - 592 = 200 from the top, so 197 passes through the middle of
  // the digits. The lines are 7.2 apart at a letter size of 7, which leaves hardly any room
  // between them.
  const lines = values.map((_, i) => 197 + 7.2 * i);
  await studio.open(
    await numberedPdf('drills.pdf', 1, (document) => {
      for (const [i, value] of values.entries()) {
        document.getPage(0).drawText(value, { x: 100, y: 592 - 7.2 * i, size: 7 });
      }
    }),
  );
  // Selecting needs the text items of the page, which arrive after it is opened.
  await page.waitForFunction(() => window.QE.E.titems.length > 0);
  const select = async (line: number) => {
    await studio.drag({ x: 98, y: line }, { x: 118, y: line });
    return page.evaluate(() => window.QE.selInfo()?.txt.trim());
  };
  expect(await select(lines[1])).toBe('1.10');
  await app.press('#sbUl');
  await app.answer();
  await expect(studio.status).toHaveText('Underline added');
  await app.idle();
  // The underline must not catch drags that begin on the lines right above and below it.
  expect([await select(lines[0]), await select(lines[2])]).toEqual(['0.80', '1.60']);
  await studio.click({ x: 106, y: lines[1] });
  await expect(studio.status).toContainText('Underline Note');

  const scale = 10;
  // Ten pixels to the point, fine enough to tell the thin rule from the feet of the letters.
  const shown = renderPage((await studio.saveAs()).path, 1, 792 * scale);
  const isRed = (y: number) => {
    const [red, green] = colourAt(shown, 106 * scale, Math.round(y * scale));
    return red > 200 && green < 100;
  };
  const baseline = 207.2;
  // The second baseline is 200 + 7.2 = 207.2. Just above it the letters must be free of red, and
  // 0.7 points below it the rule must show.
  expect([baseline - 0.1, baseline + 0.7].map(isRed)).toEqual([false, true]);

  await page.keyboard.down('Control');
  await studio.click({ x: 106, y: lines[1] });
  await page.keyboard.up('Control');
  await app.press('#osb-hl');
  const markups = () => page.evaluate(() => window.QE.E.ann[0]);
  const highlighted = await markups();
  expect([await select(lines[0]), await select(lines[2])]).toEqual(['0.80', '1.60']);
  // The drags beside the highlight have to select text and leave the markup as it was.
  expect(await markups()).toEqual(highlighted);
});

test('the words of a text box and of a line are in the DXF export, also those that the standard font lacks', async ({
  app,
  page,
}) => {
  // A hex string made from text can hold signs such as ≤. The line break splits the contents into
  // two texts in the export.
  const box = { Subtype: 'FreeText', Rect: [100, 492, 300, 592], Contents: PDFHexString.fromText('Ra ≤ 0.8\nnote 4') };
  const line = { Subtype: 'Line', L: [100, 300, 300, 300], Cap: true, Contents: PDFHexString.fromText('≥ 5') };
  const studio = new PdfStudio(app);
  const plan = await commentedPdf('plan.pdf', box, line);
  const exported = async () => {
    await app.press('#rib-export-dxf');
    const { text } = await app.saved(() => page.getByRole('button', { name: 'Export Layered DXF' }).click());
    return readWithEzdxf(text).entities.map((entity) => entity.text);
  };
  // The drawing may hold further entities, and those without a text give undefined, so only the
  // presence of these three is asked for.
  const words = expect.arrayContaining(['Ra ≤ 0.8', 'note 4', '≥ 5']);
  await studio.open(plan);
  await app.showView('compare');
  expect(await exported()).toEqual(words);
  // The same file now comes in as the page to compare, and its comments must be exported from
  // there as well.
  await openFiles(app, [plan]);
  expect(await exported(), 'of the page that is compared').toEqual(words);
});

test('a strikeout goes through a vertical dimension from end to end', async ({ app }) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  // Drags upwards along the text, since the dimension is vertical.
  await studio.drag({ x: 392, y: 399 }, { x: 392, y: 370 }, { x: 392, y: 341 });
  await app.press('#sbSt');
  await app.answer();
  await expect(studio.status).toHaveText('Strikeout added');
  const picture = renderPage((await studio.saveAs()).path, 1);
  // Looks across 20 pixels around the text, so the exact place of the line does not matter, only
  // that something clearly red crosses that height.
  const isStruckAt = (y: number): boolean =>
    Array.from({ length: 20 }, (_, i) => colourAt(picture, 380 + i, y)).some(([red, green]) => red - green > 60);
  // The samples run from two points inside one end of the drag to two points inside the other, so
  // a line that stops short fails.
  expect([343, 356, 370, 384, 397].map(isStruckAt)).toEqual([true, true, true, true, true]);
});

test('a drag that begins before the text of the page has arrived selects it, also when it ends after', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await openDrawing(studio);
  // Worked out beforehand, as the events below must be sent without any waiting in between.
  const [from, to] = await Promise.all([90, 300].map((x) => studio.toWindow({ x, y: 295 })));
  const selected = () => page.evaluate(() => window.QE.selInfo()?.txt);
  await app.press('#eNext');
  await textArrived(page);
  // Turning back, pressing and moving happen within one call in the page, so the text has no
  // chance to arrive between them.
  await page.evaluate(
    ([start, end]) => {
      document.querySelector<HTMLElement>('#ePrev')?.click();
      const send = (type: string, { x, y }: typeof start) =>
        document
          .querySelector('#eov')
          ?.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, bubbles: true }));
      send('pointerdown', start);
      send('pointermove', end);
    },
    [from, to],
  );
  // The button is still held here: the selection has to appear once the text arrives, without
  // another move.
  await expect.poll(selected).toBe('one two three');
  await page.locator('#eov').dispatchEvent('pointerup');
  // Letting go must keep the selection.
  expect(await selected()).toBe('one two three');
});
