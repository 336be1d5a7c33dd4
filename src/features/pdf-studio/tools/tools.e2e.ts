/*
 * Drives the annotation tools in a real page through Playwright. Each test opens PDFs made for it,
 * works on them with mouse, keys and buttons, and compares the records that the page exposes on
 * `window.QE.E` with what the steps should have left. Positions are given in page coordinates and
 * compared with some slack. Within a test the steps build on each other, so moving or removing one
 * changes what the later checks mean.
 */
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../fixtures/documents';

const at = (x: number, y: number) => ({ x, y });
/**
 * A precision of -0.6 allows a difference of 10^0.6 / 2, just under 2, so `near(120)` takes 121.5
 * but not 122.5.
 */
const near = (value: number) => expect.closeTo(value, -0.6);

/**
 * Reads the first page only. Measurements have a bucket of their own and come after the other
 * markups, whatever the order of placing.
 */
const records = (page: Page) => page.evaluate(() => [...(window.QE.E.ann[0] ?? []), ...(window.QE.E.meas[0] ?? [])]);
const kinds = async (page: Page) => (await records(page)).map(({ t }) => t);
const undoSteps = (page: Page) => page.evaluate(() => window.QE.E.annUndo.map(({ label }) => label));

test('a markup is drawn, moved, resized, restyled and erased, each in one undo step', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('rect');
  // A plain click with the rectangle tool may leave neither a record nor an undo step; the checks
  // on both lists below depend on that.
  await studio.click(at(50, 400));
  await studio.drag(at(100, 200), at(300, 300));
  await studio.click(at(400, 400), { button: 'right' });
  await page.keyboard.press('Escape');
  await studio.chooseTool('select');

  // The rectangle runs from (100, 200) to (300, 300), so this meets its top edge.
  await studio.click(at(200, 200));
  await studio.drag(at(200, 200), at(220, 240));
  // After the move by 20 and 40 the lower right corner is at (320, 340). The drag takes it there
  // and adds 50 and 20, which makes 250 by 120.
  await studio.drag(at(324, 344), at(374, 364));
  expect(await records(page)).toMatchObject([{ x: near(120), y: near(240), w: near(250), h: near(120) }]);

  // The first is no number, and so not 554 either, nor the 55 before the stroke.
  for (const entry of ['55/4', '', '55']) {
    // Runs at the head of each round and so judges the entry before it; the last entry is judged
    // by the 0.55 further down.
    expect(await records(page)).toMatchObject([{ op: 1 }]);
    await page.locator('#eOp').clear();
    // Typed key by key, the field passes through 5 before it reaches 55, yet the undo list may
    // show only one change of opacity.
    await page.locator('#eOp').pressSequentially(entry);
    await page.keyboard.press('Enter');
  }
  await page.locator('#eSwatches [title=Cobalt]').click();
  await page.locator('#eFill').check();
  // One nudge with Shift moves by 10, which takes y from 240 to 250.
  await page.keyboard.press('Shift+ArrowDown');
  expect(await records(page)).toMatchObject([{ op: 0.55, color: '#2563eb', fill: true, y: near(250) }]);

  await studio.chooseTool('eraser');
  // Far from the markup, which ends at (370, 370): a miss may not add an undo step.
  await studio.click(at(500, 700));
  await studio.drag(at(20, 300), at(590, 300));
  expect(await kinds(page)).toEqual([]);
  // Compared as a whole, so this also rules out steps from the plain click, the right click, the
  // refused entries and the miss.
  expect(await undoSteps(page)).toEqual([
    'Add rect',
    'Move annotation',
    'Resize annotation',
    'Change opacity',
    'Change colour',
    'Toggle fill',
    'Nudge annotation',
    'Erase markup',
  ]);

  // Neither a miss of the eraser nor a plain click on a markup may cost the redo list.
  await app.press('#eUndo');
  await studio.click(at(500, 700));
  await studio.chooseTool('select');
  await studio.click(at(200, 300));
  await app.press('#eRedo');
  await expect(studio.status).toHaveText('Redone: Erase markup');
});

test('what the chosen layer hides is neither moved nor erased, and what is placed can be seen', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const layers = page.locator('#eMarkupLayerSel');
  await studio.open(await numberedPdf('plan.pdf'));
  await layers.selectOption('QA');
  // Both are placed while QA is the active layer. The later checks tell them apart: the cloud is
  // hidden by another layer, while the redaction can still be reached.
  for (const [tool, x] of [['redact', 300] as const, ['cloud', 100] as const]) {
    await studio.chooseTool(tool);
    await studio.drag(at(x, 200), at(x + 100, 300));
  }
  await studio.chooseTool('select');
  // Selects the cloud by its top edge, so that the change of layer has a selection to drop before
  // Delete is pressed.
  await studio.click(at(150, 200));
  const before = await records(page);
  await layers.selectOption('Electrical');
  await page.keyboard.press('Delete');
  await studio.drag(at(150, 200), at(150, 240));
  await studio.chooseTool('eraser');
  // Sweeps right through the cloud, which spans x from 100 to 200, while it is hidden.
  await studio.drag(at(80, 250), at(220, 250));
  expect(await records(page)).toEqual(before);
  expect(await page.evaluate(() => window.QE.findNoteNearPoint(150, 250))).toBeNull();
  await studio.drag(at(320, 250), at(380, 250));
  await app.press('#ed-rewind-tool-btn');
  await app.press('#ed-cancel-tool-btn');
  // The hidden cloud has outlasted the eraser, Rewind and Cancel, and the redaction is gone.
  expect(await kinds(page)).toEqual(['cloud']);

  // The filter still stands on Electrical here, so placing the frame has to set it back.
  await app.press('#eGdtBtn');
  await page.getByRole('button', { name: 'Place GD&T Frame' }).click();
  await expect(layers, 'so that the new frame is seen').toHaveValue('all');
});

test('Cancel takes back the parts since Done, however they were changed, and Rewind restores them', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('line');
  await studio.click(at(100, 200));
  await studio.click(at(300, 200));
  // Done keeps the line for good, which is why Cancel leaves it below.
  await app.press('#ed-finish-tool-btn');
  await expect(app.toast).toContainText('Saved 1 part(s)');

  await studio.chooseTool('circle');
  await studio.drag(at(100, 300), at(200, 400));
  // Two nudges of 10 and one undo leave the circle at y 310. It has to come back from Rewind
  // there, and not at the 300 where it was placed.
  await page.keyboard.press('Shift+ArrowDown');
  await page.keyboard.press('Shift+ArrowDown');
  await app.press('#eUndo');
  await studio.chooseTool('poly');
  await studio.click(at(300, 300));
  await studio.click(at(400, 300));
  await studio.click(at(500, 500));
  // Takes back only the vertex at (500, 500), so two are left when Cancel sets the outline aside.
  await app.pressKeys('Control+z');
  await app.press('#ed-cancel-tool-btn');
  expect(await kinds(page)).toEqual(['line']);

  await app.press('#ed-rewind-tool-btn');
  // The double click adds the third vertex and closes the outline, which shows that Rewind has
  // brought back a polygon that can be continued.
  await studio.click(at(400, 400), { clickCount: 2 });
  expect(await records(page)).toMatchObject([
    { t: 'line', x2: near(300) },
    { t: 'circle', y: near(310) },
    { t: 'poly', closed: true, pts: { length: 3 } },
  ]);

  // Saving settles the parts as Done does, so Rewind finds nothing afterwards.
  await studio.saveAs();
  await app.press('#ed-rewind-tool-btn');
  await expect(app.toast).toHaveText('Nothing to rewind.');
});

test('a copy is seen also on a smaller page, and Cancel and Rewind take the parts of all pages', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  // Page index 1 is the second page, made 300 by 400 here, so that the circle at x 450 would lie
  // outside it.
  await studio.open(await numberedPdf('plan.pdf', 2, (plan) => plan.getPage(1).setSize(300, 400)));
  await studio.chooseTool('circle');
  await studio.drag(at(450, 100), at(550, 200));
  await page.keyboard.press('Control+c');
  await app.press('#eHudNext');
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 2 / 2');
  await app.pressKeys('Control+v');
  const copies = () => page.evaluate(() => window.QE.E.ann[1]);
  // The copy is shifted by 14, seen in y going from 100 to 114. In x, 464 would be off the page,
  // so it is held at 300 - 100 = 200.
  expect(await copies()).toMatchObject([{ t: 'circle', x: near(200), y: near(114) }]);
  // Pressed on page 2, it also has to take the original circle on page 1.
  await app.press('#ed-cancel-tool-btn');
  expect([await copies(), await kinds(page)]).toEqual([[], []]);
  await app.press('#ed-rewind-tool-btn');
  expect([await copies(), await kinds(page)]).toMatchObject([[{ t: 'circle' }], ['circle']]);
});

test('Backspace takes back what was placed last, whatever was cancelled before', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  const turn = async (button: string, label: string) => {
    await app.press(button);
    await expect(page.locator('#eHudPageLabel')).toHaveText(label);
  };
  await studio.open(await numberedPdf('plan.pdf', 2));
  await studio.chooseTool('rect');
  await studio.drag(at(100, 200), at(200, 300));
  await app.pressKeys('Backspace');
  await studio.chooseTool('measure');
  await studio.drag(at(100, 400), at(200, 400));
  await app.press('#ed-cancel-tool-btn');
  // Placing the measurement emptied the rewind list, so only the measurement comes back and the
  // rectangle stays away.
  await app.pressKeys('Backspace');
  expect(await kinds(page), 'not what was deleted before').toEqual(['meas']);

  await app.press('#ed-cancel-tool-btn');
  await studio.drag(at(100, 500), at(200, 500));
  // This time the newest part is still on the page, so Backspace takes it away instead of bringing
  // something back.
  await app.pressKeys('Backspace');
  expect(await kinds(page)).toEqual([]);
  await turn('#eHudNext', 'Page 2 / 2');
  // Pressed while page 2 is shown, it returns the measurement to the page that it came from, which
  // the y of 500 on page 1 confirms.
  await app.pressKeys('Backspace');
  await turn('#eHudPrev', 'Page 1 / 2');
  expect(await records(page)).toMatchObject([{ y1: near(500) }]);

  await app.press('#ed-cancel-tool-btn');
  // Undo has already restored what Cancel took. Backspace then has to take it back again, and not
  // restore it a second time.
  await app.pressKeys('Control+z', 'Backspace');
  expect(await kinds(page), 'what undo has brought back is placed again').toEqual([]);

  await studio.chooseTool('poly');
  for (const x of [100, 200, 300]) await studio.click(at(x, 600));
  await app.press('#ed-cancel-tool-btn');
  await app.pressKeys('Control+z');
  expect(await page.evaluate(() => window.QE.E.polyPts), 'and not an earlier part').toHaveLength(3);
  // Each round starts with the three points that the undo before it brought back. Escape drops the
  // outline, and `v` leaves it by a change of tool, where `leavePendingShape` sets it aside.
  for (const key of ['Escape', 'v']) {
    await app.pressKeys(key);
    expect(await page.evaluate(() => window.QE.E.polyPts)).toEqual([]);
    await app.pressKeys('Control+z');
    expect(await page.evaluate(() => window.QE.E.polyPts), `an outline left with ${key}`).toHaveLength(3);
  }
});

test('Backspace deletes the selected markup, and Rewind leaves alone what Done has kept', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('line');
  await studio.click(at(100, 200));
  await studio.click(at(300, 200));
  await studio.chooseTool('circle');
  await studio.drag(at(100, 300), at(200, 400));
  await app.press('#ed-finish-tool-btn');
  await studio.chooseTool('select');
  // Meets the line, which Done has kept. A selection can be deleted all the same.
  await studio.click(at(200, 200));
  await app.pressKeys('Backspace');
  expect(await kinds(page)).toEqual(['circle']);
  await app.pressKeys('Control+z');
  // Clears the selection, so that the next Backspace falls to Rewind, which may not touch parts
  // from before Done.
  await app.pressKeys('Escape');
  await app.pressKeys('Backspace');
  await expect(app.toast).toHaveText('Nothing to rewind.');
  expect(await kinds(page)).toEqual(['line', 'circle']);
});

test('Backspace and Delete take the selected note, and none that is no longer selected', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  const notes = () => page.evaluate(() => window.QE.E.comments.length);
  const selected = () => page.evaluate(() => window.QE.E.selC);
  await studio.open(await numberedPdf('plan.pdf', 2));
  // Lies there as the last part placed: a Backspace that missed the note would take this
  // rectangle, and the last check would show it.
  await studio.chooseTool('rect');
  await studio.drag(at(100, 200), at(300, 300));
  await page.evaluate(() => window.QE.addNote(0, 450, 200, 'burr'));
  await studio.chooseTool('select');
  // Three ways to lose the selection: cancelling, turning the page and picking another tool. After
  // each one the first page and the select tool are brought back for the next round.
  for (const leave of ['Escape', 'PageDown', 'm']) {
    await studio.click(at(455, 205));
    expect(await selected()).not.toBeNull();
    await app.pressKeys(leave);
    expect(await selected(), leave).toBeNull();
    await app.pressKeys('Control+Home', 'v');
  }
  await studio.click(at(455, 205));
  await app.pressKeys('Backspace');
  // Polled, because the note need not be gone yet when the key press returns.
  await expect.poll(notes).toBe(0);
  expect(await kinds(page)).toEqual(['rect']);
});

test('what was corrected stays away, and Backspace takes what was placed last', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  // Gives each vertex as its x in hundreds, so 100, 200 and 300 read as 1, 2 and 3.
  const vertices = () => page.evaluate(() => window.QE.E.polyPts.map(([x]) => Math.round(x / 100)));
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('poly');
  for (const point of [at(100, 200), at(200, 200), at(300, 300)]) await studio.click(point);
  // The first press takes the third vertex away and the second brings it back.
  await app.pressKeys('Backspace', 'Backspace');
  expect(await vertices()).toEqual([1, 2, 3]);
  await app.pressKeys('Backspace');
  // A new vertex in place of the one taken away makes that removal final: the next Backspace
  // removes 4, and 3 does not return.
  await studio.click(at(400, 300));
  await app.pressKeys('Backspace');
  expect(await vertices()).toEqual([1, 2]);

  for (const tool of ['circle', 'rect']) {
    await studio.chooseTool(tool);
    for (const x of [100, 300]) await studio.drag(at(x, 400), at(x + 100, 500));
    // With two finished shapes the second press goes on to the older one, instead of bringing back
    // the newer.
    await app.pressKeys('Backspace', 'Backspace');
    expect(await kinds(page)).toEqual([]);
  }
});

test('text in a revision cloud and short texts in a column are met by a click on them', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await page.evaluate(() => {
    // The cloud encloses the page's own first line of text, so the drag and the double click below
    // both start inside it.
    window.QE.addAnn({ t: 'cloud', x: 50, y: 50, w: 200, h: 70 });
    // The two texts stand only 15 apart, so a hit area that is too tall would give the click at y
    // 322 to the upper one.
    for (const [i, text] of ['12', '15'].entries())
      window.QE.addAnn({ t: 'text', x: 300, y: 300 + 15 * i, text, size: 12 });
  });
  await studio.click(at(303, 307));
  await studio.click(at(303, 322));
  expect(await page.evaluate(() => window.QE.E.sel)).toMatchObject({ text: '15' });
  // Has to select the page's text, and not move the cloud around it.
  await studio.drag(at(71, 85), at(130, 85));
  await expect.poll(() => page.evaluate(() => String(getSelection()))).toContain('Shee');
  await studio.click(at(100, 85), { clickCount: 2 });
  await expect(page.locator('textarea:focus')).toHaveValue('Sheet 1');
});

test('a pin keeps its note on a card, and a copy of a text edit stands alone', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  const card = page.locator('#qv-note-hover-card');
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('pin');
  await studio.click(at(200, 300));
  // Typed with tags to show that the card prints a note as plain text; rendered as HTML, the tags
  // would be missing from its text.
  await page.keyboard.type('<b>burr</b>');
  await app.answer();
  await expect(card).toBeVisible();
  const tip = await studio.toWindow(at(200, 300));
  // Lands on the card beside the tip. With the pin tool in hand the click has to reach the page
  // beneath and place a second pin.
  await page.mouse.click(tip.x + 130, tip.y + 50);
  await app.answer();
  expect(await kinds(page), 'the card lets the next click through').toEqual(['pin', 'pin']);
  await app.press('#eUndo');
  await studio.chooseTool('select');
  await studio.hover(at(500, 700));
  await expect(card).toBeHidden();
  await studio.hover(at(200, 285));
  await expect(card).toContainText('<b>burr</b>');
  await card.getByText('Edit Note').click();
  await app.answer({ text: 'deburred' });
  await studio.hover(at(201, 285));
  await expect(card).toContainText('deburred');
  await card.getByText('Delete').hover();
  // The pointer rests on the card's Delete while the tool changes. There is no mouse movement
  // before the click, so the card has to let go of the pointer by itself.
  await page.keyboard.press('q');
  await page.mouse.down();
  await page.mouse.up();
  await app.answer();
  expect(await kinds(page), 'nor does a card that was there before the tool take it').toEqual(['pin', 'pin']);
  await app.press('#eUndo');
  await studio.chooseTool('select');
  await studio.hover(at(500, 700));
  await studio.hover(at(201, 285));
  await card.getByText('Delete').click();
  expect(await kinds(page)).toEqual([]);

  await page.evaluate(() => {
    // The shared `g` ties the cover and the new text into one text edit. Duplicating and deleting
    // has to act on the copy alone and leave this pair whole.
    window.QE.addAnn({ t: 'whiteout', x: 70, y: 70, w: 90, h: 30, g: 'g1' });
    window.QE.addAnn({ t: 'text', x: 72, y: 72, text: '30', g: 'g1' });
    window.QE.duplicateSelectedAnn();
    window.ACT.eDeleteAnn();
  });
  expect(await kinds(page)).toEqual(['whiteout', 'text']);

  await studio.chooseTool('rect');
  // One press takes both halves of the pair, and the next press brings both back.
  await app.press('#ed-rewind-tool-btn');
  expect(await kinds(page), 'the cover does not stay alone').toEqual([]);
  await app.press('#ed-rewind-tool-btn');
  await studio.drag(at(300, 300), at(400, 400));
  await app.press('#ed-cancel-tool-btn');
  await studio.drag(at(300, 300), at(400, 400));
  // Clearing the page removes the rectangle but not the pair, since without its cover the old text
  // beneath would show again.
  await page.evaluate(() => window.ACT.eClearPage());
  expect(await kinds(page), 'nor does the old value come back unseen').toEqual(['whiteout', 'text']);
  await studio.chooseTool('draw');
  // The stroke crosses the replaced text, so that the eraser, following the same path, passes over
  // the pair too.
  await studio.drag(at(60, 78), at(78, 78), at(100, 78));
  await studio.chooseTool('eraser');
  await studio.drag(at(60, 78), at(78, 78), at(100, 78));
  expect(await kinds(page), 'nor when a stroke over the text is erased').toEqual(['whiteout', 'text']);
});

test('texts, pins and notes are placed closely one under the other', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  const rows = ['1. first', '2. second', '3. third'];
  await studio.chooseTool('text');
  for (const [i, row] of rows.entries()) {
    // The rows are 16 apart, less than a line of 14 × 1.22, about 17, so each click comes close to
    // the text above and still has to start a new one.
    await studio.click(at(100, 200 + 16 * i));
    await page.keyboard.type(row);
    await page.keyboard.press('Control+Enter');
  }
  await studio.chooseTool('pin');
  for (const [i, row] of rows.entries()) {
    // The second pin stands 26 to the side of the first, and the third only 12 below the second.
    await studio.click([at(300, 200), at(326, 200), at(326, 212)][i]);
    await page.keyboard.type(row);
    await app.answer();
  }
  expect(await records(page)).toMatchObject([...rows, ...rows].map((text) => ({ text })));

  await studio.chooseTool('cnote');
  for (const [i, row] of rows.entries()) {
    await studio.click(at(450, 200 + 30 * i));
    await page.keyboard.type(row);
    await app.answer();
    // Comments are written asynchronously, so the list is polled, and the page has to be idle
    // before the next click.
    await expect
      .poll(() => page.evaluate(() => window.QE.E.comments.map(({ contents }) => contents)))
      .toEqual(rows.slice(0, i + 1));
    await app.idle();
  }

  await studio.chooseTool('text');
  // A click on a text that exists selects it and explains itself in the status line, rather than
  // placing another text on top.
  await studio.click(at(110, 208));
  await expect(studio.status).toContainText('click on free paper to type');
  expect(await page.evaluate(() => window.QE.E.sel)).toMatchObject({ text: rows[0] });

  await page.evaluate(() => {
    window.QE.addAnn({ t: 'whiteout', x: 90, y: 560, w: 200, h: 60 });
    window.QE.addAnn({ t: 'cloud', x: 80, y: 550, w: 220, h: 80 });
  });
  // Inside both the whiteout and the cloud. Neither may catch the click, as whited-out paper is
  // where new text is wanted.
  await studio.click(at(100, 580));
  await page.keyboard.type('on what was whited out');
  await page.keyboard.press('Control+Enter');
  expect((await records(page)).at(-1)).toMatchObject({ text: 'on what was whited out' });

  await page.evaluate(() => window.QE.addAnn({ t: 'leader', x1: 100, y1: 500, x2: 250, y2: 400, text: 'Deburr' }));
  // At x 130 the leader's line runs at y 480, so (130, 420) is inside its bounding box but 60 away
  // from it and hits nothing. The second point is 20 past the end, on the label.
  expect(await page.evaluate(() => [window.QE.hit(130, 420), window.QE.hit(270, 400)?.t])).toEqual([null, 'leader']);
  await studio.click(at(473, 205));
  await page.keyboard.type('beside the note');
  await page.keyboard.press('Control+Enter');
  await studio.chooseTool('select');
  // The text starts close beside the note's icon, and the click has to find the text and not the
  // note.
  await studio.click(at(476, 212));
  expect(await page.evaluate(() => window.QE.E.sel)).toMatchObject({ text: 'beside the note' });
});

test('a calibration holds for its document alone, and follows its drawings into another size', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await page.locator('#eZoomPreset').selectOption('0.75');
  // The drag may only begin when the new zoom has taken effect, because the scale is later
  // compared with exactly 144.
  await expect(page.locator('#ecv')).toHaveCSS('width', '612px');
  await studio.chooseTool('calibrate');
  // A length of 144 points is declared to be 25.4 mm, which is one inch, hence 144 points per
  // inch. The comma in the entry below has to pass as a decimal sign.
  await studio.drag(at(100, 200), at(244, 200));
  await app.dialog.locator('[name=dist]').fill('');
  await page.keyboard.type('25,4');
  await app.answer({ unit: 'mm' });
  await expect(studio.status).toHaveText('Calibrated PDF scale: 25.4 mm (144.00 pt/in)');
  const scale = () => page.evaluate(() => window.QE.E.calPtsPerInch);
  await app.press('[data-op=margins]');
  // Margins of 0.85 inch take 61.2 points from each side. Of a width of 612 that leaves 489.6, a
  // factor of 0.8, and the scale has to shrink by the same factor.
  await app.answer({ preset: 'custom', customMM: 25.4 * 0.85 });
  await expect(studio.status).toContainText('page margins');
  expect(await scale()).toBeCloseTo(144 * 0.8);
  await app.press('#eUndo');
  await expect(studio.status).toHaveText('Undone page operation');
  expect(await scale()).toBe(144);
  await studio.open(await numberedPdf('part.pdf'));
  // A document without a calibration has the plain 72 points per inch, whatever was set in the
  // other one.
  expect(await scale()).toBe(72);
});

test('the inspection schedule lists the balloons that are on this drawing, pending or burnt in', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const place = async (x: number, answers: Record<string, string>) => {
    await studio.click(at(x, 300));
    await app.answer(answers);
    await expect(studio.status).toContainText('Placed AS9102');
  };
  const exported = () => app.saved(() => app.press('#eFaiExportBtn'));
  await studio.open(await numberedPdf('other.pdf'));
  await studio.chooseTool('fai');
  // Belongs to the other document and may not turn up in the schedule of the next.
  await place(100, { req: '1 mm' });

  await studio.open(await numberedPdf('Part.pdf'));
  await place(120, { req: '25.40 ±0.05 mm', zone: 'B2', actual: '25.43' });
  // Burns balloon 1 into the page, so the export has to join it with the pending balloon 3.
  await studio.saveAs();
  await place(300, { actual: '99' });
  // The number 2 is used up although its balloon is gone, which is why the rows read 1 and 3.
  await app.press('#eUndo');
  await place(420, { req: '10 ±0.1 mm', zone: 'C"4', actual: '10.2' });
  const { name, text } = await exported();
  expect(name).toMatch(/^Part.*_AS9102_FAI_Schedule\.csv$/);
  // The first line is the header. In the rows, 25.40 ± 0.05 gives limits of 25.35 and 25.45, so
  // 25.43 passes, while 10.2 lies above 10.1 and fails. A quote inside a field is doubled.
  expect(text.split('\n').slice(1)).toEqual([
    expect.stringMatching(/^1,1,"B2",1\d\d,\d+,"25.40 ±0.05 mm",25.4,0.05,0.05,25.35,25.45,mm,"25.43","PASS"$/),
    expect.stringMatching(/^3,1,"C""4",.*"10.2","FAIL"$/),
  ]);

  await test.step('a copied balloon adds a row for what was measured there, and no other', async () => {
    await studio.chooseTool('select');
    await studio.click(at(420, 300));
    await page.keyboard.press('Control+d');
    // Three lines are the header and two rows: a copy that still has the same measured value adds
    // none.
    expect((await exported()).text.split('\n')).toHaveLength(3);
    // With a value of its own the copy gets a row, under the same number 3.
    await page.evaluate(() => window.QE.E.sel?.t === 'fai' && Object.assign(window.QE.E.sel, { actual: '10.3' }));
    expect((await exported()).text).toMatch(/"10.2","FAIL"\n3,.*"10.3","FAIL"$/);
    await app.press('#eUndo');
    await studio.chooseTool('fai');
  });

  // The balloon just placed, the save, and the balloon that it burnt in.
  await page.evaluate(() => window.QE.undo().then(window.QE.undo).then(window.QE.undo));
  await app.press('#eFaiExportBtn');
  await expect(studio.status).toContainText('Place at least one FAI Balloon');

  await test.step('a saved file goes on with its numbers and keeps its rows when it is opened again', async () => {
    await place(120, { req: '5 ±0.1', actual: '5.05' });
    const before = (await exported()).text;
    const { bytes } = await studio.saveAs();
    await studio.open({ name: 'again.pdf', bytes });
    // The balloons of an opened file are listed some time after it is shown, so the export has to
    // wait for them.
    await page.waitForFunction(() => window.QE.E.faiManager.items.length > 0);
    expect((await exported()).text).toBe(before);
    // Numbering goes on behind the balloons read from the file, so this one becomes 5.
    await place(300, { req: '7 ±0.1' });
    expect((await exported()).text).toMatch(/\n5,1,"",300,300,"7 ±0.1"/);
    // Not awaited inside the page: closing asks a question first, which the next line answers.
    await page.evaluate(() => void window.TABS.closeCur());
    await app.answer();
    await expect(studio.tabs).toHaveCount(2);
    await page.evaluate(() => window.QE.undo());
  });

  await test.step('a burnt-in balloon follows its page when that is moved or deleted', async () => {
    const pagesListed = () => page.evaluate(() => window.QE.E.faiManager.items.map((item) => item.page));
    await place(120, {});
    // The blank page is added and the order reversed, so the balloon's page becomes the second;
    // the list counts from 1.
    await page.evaluate(() => window.ACT.op('blank').then(() => window.ACT.op('reverse')));
    expect(await pagesListed()).toEqual([2]);
    // `goto` counts from 0, so this deletes the second page, the one with the balloon.
    await page.evaluate(() => window.QE.goto(1).then(() => window.ACT.op('del')));
    expect(await pagesListed()).toEqual([]);
    await page.evaluate(() => window.QE.undo());
    expect(await pagesListed()).toEqual([2]);
  });
});

test('an unfinished polygon waits on its page while other pages and documents are shown', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  const isUnsaved = () => page.evaluate(() => window.isDirty());
  await studio.open(await numberedPdf('other.pdf'));
  await studio.open(await numberedPdf('plan.pdf', 2));
  await studio.chooseTool('poly');
  await studio.click(at(100, 200));
  await studio.click(at(200, 200));
  await studio.tabs.first().click();
  await expect(page).toHaveTitle(/^other/);
  await studio.tabs.last().click();
  await app.press('#eHudNext');
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 2 / 2');
  await app.idle();
  // Page 2 is on screen and no record exists yet; the outline waiting on page 1 is enough to make
  // the document unsaved.
  expect(await isUnsaved()).toBe(true);
  // Begins a separate outline on page 2. Its vertex may not join the two on page 1.
  await studio.click(at(300, 400));
  await app.press('#eHudPrev');
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 1 / 2');
  await app.idle();
  await studio.click(at(200, 300));
  // The new page is not drawn yet.
  await page.evaluate(() => {
    // Turning the page and pressing Done happen in one call, so no render can come between them.
    // Done then has to act on page 2 and leave the outline on page 1 open.
    document.querySelector<HTMLElement>('#eHudNext')?.click();
    window.QE.toolDone();
  });
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 2 / 2');
  await app.press('#eHudPrev');
  await app.idle();
  expect(await page.evaluate(() => Object.values(window.QE.E.ann).flat())).toEqual([]);
  await page.keyboard.press('Enter');
  // Three vertices, all set on page 1: the outline has outlived the change of tab and both page
  // turns.
  expect(await records(page)).toMatchObject([{ t: 'poly', pts: { length: 3 } }]);
  await app.press('#eUndo');
  await expect.poll(isUnsaved).toBe(false);
});

test('an unfinished polygon is asked for on closing, and saved as it is shown', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf', 2));
  await studio.chooseTool('poly');
  for (const point of [at(100, 200), at(200, 200), at(200, 300)]) await studio.click(point);
  await expect(page).toHaveTitle('plan.pdf * - Orvane Pro');
  await app.pressKeys('Control+w');
  await expect(app.dialog).toContainText('plan.pdf has unsaved changes.');
  // Calls off the closing, and the document stays open with its outline.
  await app.press('#dC');

  await app.press('#eHudNext');
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 2 / 2');
  // Saved from page 2, so the outline on page 1 has to be finished without being on screen.
  await studio.saveAs();
  await expect(page).toHaveTitle('plan_edited.pdf - Orvane Pro');
  await app.press('#eUndo');
  // Finishing the polygon for the save is an ordinary undo step, which can be undone and redone
  // afterwards.
  await expect(studio.status).toHaveText('Undone: Add poly');
  expect(await page.evaluate(() => window.QE.E.ann[0])).toBeUndefined();
  await app.press('#eRedo');
  await app.idle();
  expect(await page.evaluate(() => window.QE.E.ann[0])).toMatchObject([{ t: 'poly', pts: { length: 3 } }]);
});

test('work in hand outlives a click beside its dialog, and a question or a file from elsewhere', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await page.keyboard.press('Alt+=');
  await page.fill('#eq-tex-input', 'a^2');
  // The question opens above the formula form. Its promise settles only when it is answered, so it
  // is not awaited here.
  await page.evaluate(() => void window.QE.dialog('Question', [{ id: 'text' }]));
  // Beside the dialog: this dismisses the question, while the form underneath keeps its text.
  await page.mouse.click(4, 300);
  await expect(app.dialog).toBeHidden();
  await expect(page.locator('#eq-tex-input')).toHaveValue('a^2');
  const { name, bytes } = await numberedPdf('other.pdf');
  const file = { name, path: '', b64: Buffer.from(bytes).toString('base64') };
  await page.evaluate((request) => void window.openExternal(request), file);
  await expect(page).toHaveTitle('other.pdf - Orvane Pro');
  // Pressed while the other file is shown. The formula has to go into the document where the form
  // was opened, which comes back on screen.
  await page.click('#eq-insert-2d-btn');
  await expect(page).toHaveTitle('plan.pdf * - Orvane Pro');
  expect(await kinds(page)).toEqual(['image']);

  await studio.chooseTool('cnote');
  await studio.click(at(300, 400));
  await app.dialog.locator('textarea').fill('Burr ');
  // Unlike the bare question, a form with text in it has to stay open, and the symbol is then
  // added to that text.
  await page.mouse.click(4, 300);
  await app.dialog.getByText('±').click();
  await expect(app.dialog.locator('textarea')).toHaveValue('Burr ±');
  await page.evaluate(
    ([text]) => {
      void window.QE.openBytes(
        Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)),
        'third.pdf',
      );
    },
    [file.b64],
  );
  // Long enough to open it, were it not for the form.
  await pause(1000);
  // The third file may open only now that the form is answered.
  await app.answer();
  await expect(page).toHaveTitle('third.pdf - Orvane Pro');
  // The first tab is the document where the note was begun, and it has to receive the note
  // although another file opens at that moment.
  await expect.poll(() => page.evaluate(() => window.TABS.list[0].comments.length)).toBe(1);
});
