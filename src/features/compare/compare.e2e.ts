/*
 * Drives the compare view in a real page, from opening files to scanning, marking, aligning and
 * undoing. Test drawings are made on the fly with squares and texts at known places, so each
 * expected list of differences follows from what was planted. Most checks boil the list down to a
 * string with one letter for each region, `r`, `a` or `c` for removed, added and changed. Scans
 * run in the background, so a test has to wait with `settled` or a polling expectation before it
 * reads state.
 */
import { type Point, rectContains } from '#core/geometry';
import { type App, expect, test } from '#tests/driver';
import { approveAll, clickSheet, dragSheet, openFiles, openPair, settled, shownRegions } from '#tests/driver/compare';
import { drawing, scan } from './fixtures/drawings';

/** Points to sheet pixels at 300 dpi. */
const px = (x: number, y: number): Point => ({ x: (x * 300) / 72, y: (y * 300) / 72 });

/**
 * Places in points from the top left. Squares are drawn from them to the right and down, so
 * `px(70, 60)` falls inside the difference that `REMOVED` makes.
 */
const KEPT = { x: 60, y: 150 };
const REMOVED = { x: 60, y: 50 };
const ADDED = { x: 200, y: 100 };

/** Page 1 has one difference of each kind, page 2 none, page 3 one; page 4 is only in Rev B. */
async function openRevisions(app: App): Promise<void> {
  // Page 1 loses a square, gains a hairline figure and has one digit changed, 4.3k to 4.8k. Page 3
  // is blank here, so the square that Rev B has there counts as added.
  const revA = await drawing('a.pdf', [
    { squares: [KEPT, REMOVED], texts: [{ x: 250, y: 180, text: 'R12 4.3k' }] },
    { squares: [KEPT] },
    {},
  ]);
  const revB = await drawing('b.pdf', [
    { squares: [KEPT], hairlines: [ADDED], texts: [{ x: 250, y: 180, text: 'R12 4.8k' }] },
    { squares: [KEPT] },
    { squares: [KEPT] },
    {},
  ]);
  // Checked here so that each test using this pair starts with all four pages compared.
  expect(await openPair(app, revA, revB)).toMatchObject({ compared: [1, 2, 3, 4], failed: [] });
}

const kinds = async (app: App): Promise<string> => (await shownRegions(app)).map(({ kind }) => kind).join('');

/**
 * Read without waiting, the list could still be the one from before the last action.
 */
async function kindsOnceSettled(app: App): Promise<string> {
  await settled(app);
  return kinds(app);
}

test('lists every planted change and walks through them across pages', async ({ app, page }) => {
  await openRevisions(app);
  const regions = await shownRegions(app);
  expect(await kinds(app)).toBe('rac');
  // The points stand in the order of the letters above: the removed square, the added one, the
  // changed text.
  for (const [index, place] of [px(70, 60), px(220, 100), px(269, 178)].entries()) {
    expect(rectContains(regions[index], place)).toBe(true);
  }
  // The page number and its badge run together: `13` is page 1 with 3 differences, `31` is page 3
  // with 1.
  await expect(page.locator('#pages button')).toHaveText(['13', '2✓', '31', '4added']);
  // 3 on page 1, 1 on page 3, and 1 for page 4, which counts as a single difference because only
  // Rev B has it.
  await expect(page.locator('#st')).toHaveText('5 differences on 3 of 4 pages.');
  await page.locator('aside [data-t=t]').click();
  await expect(page.locator('#text li')).toHaveText(['4.3k', '4.8k']);

  await clickSheet(app, px(220, 100));
  const place = () => page.evaluate(() => `${window.CMP.cur?.n}:${window.CMP.sel}`);
  expect(await place()).toBe('1:1');
  // Page 2 has no differences, so the step from the last region of page 1 lands on page 3.
  for (const expected of ['1:2', '3:0', '4:0']) {
    await app.press('#cHudNextD');
    await expect.poll(place).toBe(expected);
  }
  await expect(page.locator('#cHudPageLabel')).toHaveText('Page 4 / 4');
  await app.press('#cHudNextD');
  await expect(page.locator('#st')).toHaveText('No more differences.');
});

test('ignore zones are drawn, moved, resized and deleted, and each step undone', async ({ app, page }) => {
  await openRevisions(app);
  await app.press('#rib-ignore');
  // Drawn from (50, 40) to (90, 80), the zone covers the removed square, and its `r` goes.
  await dragSheet(app, [px(50, 40), px(90, 80)]);
  expect(await kindsOnceSettled(app)).toBe('ac');
  // A drag that starts inside the zone moves it, here by (195, 120). It then spans (245, 160) to
  // (285, 200), so it hides the changed text and uncovers the removed square.
  await dragSheet(app, [px(70, 60), px(265, 180)]);
  expect(await kindsOnceSettled(app)).toBe('ra');
  // Pulling the top left corner out to (190, 90) makes the zone cover the added square as well as
  // the text.
  await dragSheet(app, [px(245, 160), px(190, 90)]);
  expect(await kindsOnceSettled(app)).toBe('r');
  await clickSheet(app, px(230, 140), { button: 'right' });
  await page.getByText('Delete this ignore area').click();
  expect(await kindsOnceSettled(app)).toBe('rac');
  // The same states backwards: undoing the deletion, the resize, the move and the drawing.
  for (const expected of ['r', 'ra', 'ac', 'rac']) {
    await app.press('#rib-c-undo');
    expect(await kindsOnceSettled(app)).toBe(expected);
  }
});

test('undo swaps back, and takes back marks in the order they were set', async ({ app, page }) => {
  await openRevisions(app);
  const state = () => page.evaluate(() => [window.CMP.names.A, window.CMP.degA, window.CMP.degB]);
  const marks = () => page.evaluate(() => Object.keys(window.CMP.done).sort());
  await app.press('#cHudRotB');
  await app.press('#rib-swap');
  await settled(app);
  // The quarter turn was given to Rev B and goes with its file into slot A.
  expect(await state()).toEqual(['b.pdf', 90, 0]);
  await app.press('#rib-c-undo');
  await settled(app);
  expect(await state()).toEqual(['a.pdf', 0, 90]);
  await app.press('#rib-c-undo');
  expect(await kindsOnceSettled(app)).toBe('rac');

  await approveAll(app);
  await app.press('#pages [data-page="3"]');
  await settled(app);
  // The mark goes to the selected region, so toggling has to wait until the step has selected one.
  await page.evaluate(() => window.ACT.nextDiff().then(window.ACT.toggleReviewed));
  await app.press('#rib-c-undo');
  // Marks are keyed by page and index. Undo takes away only 3:0, the last one set, and leaves the
  // approvals of page 1.
  expect(await marks()).toEqual(['1:0', '1:1', '1:2']);
  await app.press('#rib-c-redo');
  expect(await marks()).toEqual(['1:0', '1:1', '1:2', '3:0']);

  await openFiles(app, [await drawing('c.pdf', [{}])], 'B');
  expect(await marks()).toEqual([]);
});

test('each nudge is taken back by itself, and those of a held key together', async ({ app, page }) => {
  await openPair(app, await drawing('a.pdf', [{}]), await drawing('b.pdf', [{}]));
  const dx = () => page.evaluate(() => window.CompareParams.dx);
  for (const _ of Array(3)) await page.keyboard.press('Alt+ArrowRight');
  await settled(app);
  await page.keyboard.down('Alt');
  // Pressing down again without letting go is sent as a repeat of a held key. The 20 repeats make
  // one undo step, while the 3 separate presses above make one each, so undo runs 23, 3, 2, 1, 0.
  for (const _ of Array(20)) await page.keyboard.down('ArrowRight');
  await page.keyboard.up('ArrowRight');
  await page.keyboard.up('Alt');
  expect(await dx()).toBe(23);
  for (const expected of [3, 2, 1, 0]) {
    await app.pressKeys('Control+z');
    expect(await dx()).toBe(expected);
  }
});

for (const dark of [false, true]) {
  test(`auto-align and a quarter turn bring a ${dark ? 'dark' : 'paper'} sheet home`, async ({ app, page }) => {
    const sheet = { squares: [KEPT, REMOVED], dark };
    // At 300 dpi a shift of 21.6 and -9.6 points is 90 and -40 pixels, which auto-align has to
    // answer with (-90, 40). At 150 dpi the same -90 pixels become -45.
    const shifted = { ...sheet, shift: { x: 21.6, y: -9.6 }, rotate: 90 };
    await openPair(app, await drawing('a.pdf', [sheet]), await drawing('b.pdf', [shifted]));
    await page.locator('#cHudRotB').click({ modifiers: ['Shift'] });
    await expect(page.locator('#cHudRotB')).toHaveText('B:270°');
    // With the turn undone, the shift alone must still show differences; otherwise the empty list
    // after aligning would prove nothing.
    expect(await kindsOnceSettled(app)).not.toBe('');
    await app.press('#rib-autoalign');
    await expect(app.toast).toHaveText('Auto-Aligned: Rev B shifted by (-90, 40) px.');
    expect(await kindsOnceSettled(app)).toBe('');
    await page.selectOption('#rib-dpi', '150');
    await expect(page.locator('#dx')).toHaveValue('-45');
    expect(await kindsOnceSettled(app)).toBe('');
  });
}

test('a bad file changes nothing, and a page that cannot be drawn whole is never called clean', async ({
  app,
  page,
}) => {
  const good = await drawing('good.pdf', [{}]);
  await openFiles(app, [good]);
  await expect(page.locator('#empty')).toBeHidden();
  // One whole and one truncated file in a single drop: the whole one must not be taken either, so
  // the names stay as they were.
  await app.drop([await drawing('other.pdf', [{}]), { name: 'cut.pdf', bytes: good.bytes.slice(0, 60) }], '#vp');
  await expect(app.toast).toHaveText('Could not open cut.pdf: not a valid PDF or drawing.');
  expect((await settled(app)).loadErrors).toHaveLength(1);
  expect(await page.evaluate(() => window.CMP.names)).toEqual({ A: 'good.pdf', B: '' });
  await app.drop([{ name: 'plan.dwg', bytes: good.bytes.slice(0, 60) }], '#vp');
  await expect(app.toast).toHaveText('Could not open plan.dwg: DWG drawings cannot be read. Save it as DXF.');

  // 8000 by 6000 is 48 megapixels, above the limit of 45 that the message names. Page 1 fails
  // while page 2 is still compared.
  const huge = await scan('huge.pdf', 8000, 6000);
  expect(await openPair(app, huge, huge)).toMatchObject({ compared: [2], failed: [{ page: 1 }], loadErrors: [] });
  await expect(page.locator('#sum')).toContainText('more than 45 megapixels');
  await expect(page.locator('#view-compare')).not.toContainText('No differences');

  const dark = await drawing('dark.pdf', [{ dark: true }]);
  expect(await openPair(app, good, dark)).toMatchObject({ failed: [{ page: 1 }] });
  await expect(page.locator('#sum')).toContainText('backgrounds of different colours');

  const garbled = { name: 'garbled.pdf', bytes: Buffer.from(good.bytes) };
  const content = garbled.bytes.indexOf('stream\n') + 'stream\n'.length;
  // Spoils ten bytes inside the first content stream and leaves the rest of the file alone. The
  // file therefore still opens without a load error, and the fault shows only when the page is
  // compared.
  garbled.bytes.fill(0xff, content + 2, content + 12);
  expect(await openPair(app, garbled, garbled)).toMatchObject({ failed: [{ page: 1 }], loadErrors: [] });
  await expect(page.locator('#sum')).toContainText('Rev A has damaged content');
});

test('files dropped one after the other take the slots in that order', async ({ app, page }) => {
  // The large scan is dropped first because it takes longer to read; the small drawing must not
  // overtake it and end up in slot A.
  const [large, small] = [await scan('a.pdf', 2400, 1800), await drawing('b.pdf', [{}])];
  for (const file of [large, small]) await app.drop([file], '#vp');
  await expect.poll(() => page.evaluate(() => window.CMP.names)).toEqual({ A: 'a.pdf', B: 'b.pdf' });
});

test('loading again in the middle of a scan leaves no stale result', async ({ app, page }) => {
  const sheets = (squares: Point[]) => Array.from({ length: 12 }, () => ({ squares }));
  const plain = await drawing('a.pdf', sheets([]));
  const marked = await drawing('b.pdf', sheets([KEPT]));
  await app.choose([plain, marked], () => app.press('#rib-openA'));
  // At least two pages have results by now, so the next load falls in the middle of the scan.
  await page.waitForFunction(() => window.CMP.scans.size >= 2);
  // Arguments of `evaluate` are serialized, so the bytes travel as a plain array. Rev B now equals
  // Rev A, and a result left over from the marked drawing would show as a difference.
  await page.evaluate((bytes) => window.compareLoadBytes('B', Uint8Array.from(bytes), 'same.pdf'), [...plain.bytes]);
  expect((await settled(app)).compared).toHaveLength(12);
  await expect(page.locator('#st')).toHaveText('No differences on 12 pages.');
});

test('the wheel zooms about the pointer, and the sharp layer follows mode and curtain', async ({ app, page }) => {
  await openRevisions(app);
  const { x, y } = px(70, 60);
  const onScreen = () => page.evaluate((at) => window.CMP.view.x + window.CMP.view.k * at, x);
  const before = await onScreen();
  await clickSheet(app, { x, y });
  await page.mouse.wheel(0, -700);
  await expect(page.locator('#hq')).toBeVisible();
  expect(Math.abs((await onScreen()) - before)).toBeLessThan(4);

  const pixelOn = (layer: '#hq' | '#lv') =>
    page.locator(layer).evaluate(
      (layer: HTMLCanvasElement, at) => {
        // The layer is placed by its CSS transform; the inverse turns a sheet point into a pixel
        // of the canvas.
        const { x, y } = new DOMMatrix(layer.style.transform).inverse().transformPoint(at);
        return layer.hidden ? '' : layer.getContext('2d')?.getImageData(x, y, 1, 1).data.slice(0, 3).join();
      },
      { x, y },
    );
  const sharpPixel = () => pixelOn('#hq');
  expect([await sharpPixel(), await pixelOn('#lv')]).toEqual(['225,20,20', '225,20,20']);
  // The point lies in a square that only Rev A has: black in A, white in B, and black under the
  // curtain while the point is on A's side.
  for (const [mode, colour] of [
    ['A', '0,0,0'],
    ['B', '255,255,255'],
    ['curtain', '0,0,0'],
  ]) {
    await page.selectOption('#rib-mode', mode);
    await expect.poll(sharpPixel).toBe(colour);
  }
  // Dragging the knob left past the point puts it on the side of Rev B, where the square is
  // missing.
  const knob = await page.locator('.curtain-knob').boundingBox();
  await app.drag([
    { x: (knob?.x ?? 0) + 10, y: (knob?.y ?? 0) + 10 },
    { x: 30, y: 500 },
  ]);
  await expect.poll(sharpPixel).toBe('255,255,255');
  await app.press('#cHudCurtain');
  await expect(page.locator('#rib-mode')).toHaveValue('B');
});

test('a protected drawing opens with its password, and without it changes nothing', async ({ app, page }) => {
  await openFiles(app, [await drawing('a.pdf', [{}])]);
  const locked = await drawing('b.pdf', [{ squares: [KEPT] }], 'secret');
  await app.choose([locked], () => app.press('#rib-openB'));
  await app.answer({ password: 'guess' });
  await expect(app.dialog).toContainText('Wrong password');
  await page.keyboard.press('Escape');
  await expect(page.locator('#st')).toContainText('password-protected');
  expect(await settled(app)).toMatchObject({ paired: false });
  await page.locator('#qv-encrypted-modal').getByRole('button', { name: 'OK' }).click();

  const other = await drawing('a.pdf', [{}], 'other');
  await app.choose([other, locked], () => app.press('#rib-openA'));
  const asked: string[] = [];
  // Three rounds for two files: one wrong guess, then the right password for whichever file the
  // label names.
  for (const guess of ['guess', undefined, undefined]) {
    const label = await app.dialog.locator('label').innerText();
    asked.push(label);
    await app.answer({ password: guess ?? (label.includes('a.pdf') ? 'other' : 'secret') });
  }
  expect(asked[1], 'the file of the wrong password is asked for again').toBe(asked[0]);
  expect(await kindsOnceSettled(app)).toBe('a');
});

test('images of unequal size are compared from their top left corner', async ({ app, page }) => {
  const picture = async (type: string, width: number, marks: number[]) => {
    const url = await page.evaluate(
      ({ type, width, marks }) => {
        const canvas = Object.assign(document.createElement('canvas'), { width, height: 100 });
        for (const x of marks) canvas.getContext('2d')?.fillRect(x, 20, 20, 20);
        return canvas.toDataURL(`image/${type}`, 1);
      },
      { type, width, marks },
    );
    return { name: `sheet.${type}`, bytes: Buffer.from(url.split(',')[1], 'base64') };
  };
  // Rev B is 200 wide with marks at 20 and 160, Rev A 140 wide with marks at 20 and 80. Laid
  // corner on corner, the marks at 20 coincide, 80 is only in A and 160 only in B, hence `ra`.
  await app.drop([await picture('webp', 200, [20, 160])], '#empty [data-drop-slot=B]');
  await settled(app);
  await app.drop([await picture('png', 140, [20, 80])], '.page-bar [data-drop-slot=A]');
  expect(await kindsOnceSettled(app)).toBe('ra');

  await page.getByTitle('Close Rev A').click();
  await settled(app);
  expect(await page.evaluate(() => [window.CMP.cur, window.CMP.preview?.slot])).toEqual([null, 'B']);
});

test('what lies on each other stays so when both sheets are turned or mirrored', async ({ app }) => {
  const squares = [KEPT, REMOVED, ADDED];
  const revA = await drawing('a.pdf', [{ squares }]);
  const revB = await drawing('b.pdf', [{ squares: [KEPT, ADDED], size: [384, 252], shift: { x: 12, y: -6 } }]);
  await openPair(app, revA, revB);
  await app.press('#rib-autoalign');
  await settled(app);
  await (await app.reach('#rib-target-rev')).selectOption('AB');
  // The sheets differ in size, so regions that stand for the whole sheet are left out. What
  // remains is the square that Rev B lacks.
  const listed = async () => (await shownRegions(app)).filter(({ isWholeSheet }) => !isWholeSheet).length;
  for (const control of ['#rib-mirror-btn', '#rib-rot-cw', '#rib-mirror-btn']) {
    await app.press(control);
    await settled(app);
    expect(await listed()).toBe(1);
  }
  await (await app.reach('#rib-rot-sel')).selectOption('180');
  await settled(app);
  expect(await listed()).toBe(1);
});
