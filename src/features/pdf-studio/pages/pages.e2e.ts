import { degrees, PDFDocument, PDFString, rgb } from '@cantoo/pdf-lib';
import type { Download } from '@playwright/test';
import { type Box, emptyBox, includePoint } from '#core/geometry';
import { v2u } from '#engines/pdf/page-frame';
import { expect, test } from '#tests/driver';
import type { App } from '#tests/driver/app';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { commentedPdf, DAMAGED_PDF, numberedPdf } from '../fixtures/documents';
import { allObjectsOf, checkPdf, colourAt, type RenderedPage, renderPage, textOfPage } from '../fixtures/readers';

type Answers = Parameters<App['answer']>[0];

async function run(studio: PdfStudio, id: string, message: string | RegExp, answers?: Answers): Promise<void> {
  await studio.app.press(`[data-op=${id}]`);
  if (answers) await studio.app.answer(answers);
  await expect(studio.status).toHaveText(message);
  await studio.app.idle();
}

async function savedPath(studio: PdfStudio): Promise<string> {
  const { path } = await studio.saveAs();
  checkPdf(path);
  return path;
}

async function undo(studio: PdfStudio): Promise<void> {
  await studio.app.press('#eUndo');
  await expect(studio.status).toHaveText('Undone page operation');
}

/** Plain, rotated, cropped and offset pages, all shown at 600 by 400, with a red square and a blue comment on it. */
function addAwkwardPages(document: PDFDocument): void {
  const pages = [
    [600, 400],
    [400, 600],
    [800, 700],
    [400, 600],
  ].map(([width, height]) => document.addPage([width, height]));
  pages[1].setRotation(degrees(90));
  pages[2].setCropBox(150, 40, 600, 400);
  pages[2].drawRectangle({ x: 0, y: 0, width: 140, height: 700, color: rgb(1, 0, 0) });
  pages[3].setMediaBox(-200, -300, 400, 600);
  pages[3].setRotation(degrees(270));
  for (const page of pages) {
    const { f } = v2u(page);
    const [[x0, y0], [x1, y1]] = [f(60, 60), f(160, 160)];
    page.drawRectangle({ x: x0, y: y0, width: x1 - x0, height: y1 - y0, color: rgb(1, 0, 0) });
    const { context } = document;
    const N = context.register(context.stream('0 0 1 rg 0 0 1 1 re f', { Subtype: 'Form', BBox: [0, 0, 1, 1] }));
    page.node.addAnnot(
      context.register(
        context.obj({ Type: 'Annot', Subtype: 'Square', Rect: [...f(80, 80), ...f(120, 120)], AP: { N } }),
      ),
    );
  }
}

function boxOfColour(picture: RenderedPage, colour: number[]): Box {
  const box = emptyBox();
  for (let y = 0; y < picture.height; y++) {
    for (let x = 0; x < picture.width; x++) {
      if (colourAt(picture, x, y).every((value, channel) => Math.abs(value - colour[channel]) < 30))
        includePoint(box, x, y);
    }
  }
  return box;
}

const near = (minX: number, minY: number, side: number) =>
  Object.fromEntries(
    Object.entries({ minX, minY, maxX: minX + side, maxY: minY + side }).map(([edge, at]) => [
      edge,
      expect.closeTo(at, -0.7),
    ]),
  );

/** An operation, and where the page's red square and blue comment must be after it. */
interface Movement {
  id: string;
  answers?: Answers;
  message: string | RegExp;
  size: number[];
  red: unknown;
  blue: unknown;
}

test('content and comments move alike on plain, rotated, cropped and offset pages', async ({ app }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plots.pdf', 0, addAwkwardPages));
  const cases: Movement[] = [
    { id: 'flipH', message: /^Mirrored 4/, size: [600, 400], red: near(440, 60, 100), blue: near(480, 80, 40) },
    {
      id: 'margins',
      answers: {},
      message: /normal.*25\.4 mm/,
      size: [600, 400],
      red: near(146.4, 110.4, 64),
      blue: near(159.2, 123.2, 25.6),
    },
    {
      id: 'resize',
      answers: { preset: 'letter', orient: 'landscape' },
      message: 'Resized 4 page(s) to LETTER (landscape)',
      size: [792, 612],
      red: near(79.2, 163.2, 132),
      blue: near(105.6, 189.6, 52.8),
    },
    {
      id: 'pagecolor',
      answers: { opacity: 100 },
      message: /tint \(#fdfbf7\)/,
      size: [600, 400],
      red: near(60, 60, 100),
      blue: near(80, 80, 40),
    },
    {
      id: 'flatten',
      answers: { dpi: 150 },
      message: 'Flattened 4 page(s) to images',
      size: [600, 400],
      red: near(60, 60, 100),
      blue: near(80, 80, 40),
    },
  ];
  for (const { id, answers, message, size, red, blue } of cases) {
    await app.press('[data-op=selAll]');
    await run(studio, id, message, answers);
    const path = await savedPath(studio);
    for (const picture of [1, 2, 3, 4].map((page) => renderPage(path, page))) {
      expect([picture.width, picture.height], id).toEqual(size);
      expect([boxOfColour(picture, [255, 0, 0]), boxOfColour(picture, [0, 0, 255])], id).toEqual([red, blue]);
    }
    await expect(app.page.locator('#cTab')).toHaveText(`Comments (${id === 'flatten' ? 0 : 4})`);
    await undo(studio);
  }
  await expect(app.page.locator('#cTab')).toHaveText('Comments (4)');
});

test('stamps and frames lie alike on plain, rotated, cropped and offset pages', async ({ app }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plots.pdf', 0, addAwkwardPages));
  await run(studio, 'crop', 'Error: The margins are larger than the page.', { left: 110, right: 110 });
  await run(studio, 'crop', 'Pages cropped', { left: 12.7, right: 0, top: 0, bottom: 0 });
  await run(studio, 'bates', 'Bates numbering applied to 4 page(s)', { pos: 'top-right' });
  await run(studio, 'nums', 'Page numbers added', { pos: 'top-center', start: 5 });
  await run(studio, 'hf', 'Header and footer added', { hl: 'Ω≤5', fc: '', fr: '' });
  await run(studio, 'wm', 'Watermark added', { text: 'Черновик' });
  await run(studio, 'pageborder', 'Added double page border', { style: 'double' });
  await run(studio, 'titleblock', 'Stamped ISO / ANSI Engineering Title Block', {});
  const path = await savedPath(studio);
  // The watermark and the header, which the standard font lacks.
  expect(allObjectsOf(path).match(/\/SMask \d/g)).toHaveLength(2);
  const plain = renderPage(path, 1);
  for (const page of [2, 3, 4]) {
    for (const text of [`DWG-00000${page}`, `Page ${page + 4} of 4`, 'Ω≤5', `SHEET ${page} OF 4`, 'plots.pdf'])
      expect(textOfPage(path, page)).toContain(text);
    const differing = renderPage(path, page).rgb.filter((value, at) => Math.abs(value - plain.rgb[at]) > 128);
    expect(differing.length / plain.rgb.length).toBeLessThan(0.01);
  }
});

test('comments that came without an appearance are shown, exported and kept by flattening', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  const box = { Subtype: 'FreeText', Rect: [100, 392, 300, 592], C: [1, 0, 0], Contents: PDFString.of('Hold') };
  const note = { Subtype: 'Text', Rect: [400, 592, 400, 592], C: [0, 0, 1] };
  const stamp = { Subtype: 'Stamp', Rect: [100, 92, 300, 192], C: [0, 1, 0], Name: 'Approved' };
  // "≤" in UTF-8, which the standard font lacks.
  const limit = { Subtype: 'Stamp', Rect: [350, 92, 550, 192], C: [1, 0, 1], Name: '#E2#89#A4' };
  await studio.open(await commentedPdf('plan.pdf', box, note, stamp, limit));
  // Middles of the text box and the note, and the upper edge of the stamp.
  const onScreen = await page.locator('#ecv').evaluate((canvas: HTMLCanvasElement) =>
    [
      [200, 350],
      [411, 202],
      [200, 604],
    ].map(([x, y]) => {
      const scale = canvas.width / 612;
      return [...(canvas.getContext('2d')?.getImageData(x * scale, y * scale, 1, 1).data ?? [])].slice(0, 3);
    }),
  );
  expect(onScreen).toEqual([
    [255, 0, 0],
    [0, 0, 255],
    [0, 255, 0],
  ]);
  await app.press('[data-op=flatten]');
  await app.answer({ dpi: 150 });
  await expect(app.dialog).toContainText('What the comments there say will be lost.');
  await app.answer();
  await expect(studio.status).toHaveText('Flattened 1 page(s) to images');
  const flattened = renderPage(await savedPath(studio), 1);
  expect(boxOfColour(flattened, [255, 0, 0])).toEqual(near(100, 200, 200));
  expect(boxOfColour(flattened, [0, 0, 255])).toEqual(near(401, 201, 16));
  expect(boxOfColour(flattened, [0, 255, 0])).toEqual({ ...near(102, 602, 196), maxY: expect.closeTo(698, -0.5) });
  const hasLettersAt = (x: number) => [...Array(60).keys()].some((y) => colourAt(flattened, x, 620 + y)[1] < 128);
  expect([380, 450, 520].map(hasLettersAt), 'one sign, and no other word').toEqual([false, true, false]);
});

test('documents are merged, reordered, cut down and split', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await app.showView('edit');
  await run(studio, 'rotR', 'Open a PDF first.');
  await app.choose([await numberedPdf('a.pdf', 2), await numberedPdf('b.pdf', 3)], () => app.press('#qv-launch-merge'));
  await expect(studio.status).toHaveText('Merged 2 files');
  await app.choose([DAMAGED_PDF], () => app.press('[data-op=insertpdf]'));
  await expect(studio.status).toHaveText(/^Error: /);
  await page.dragAndDrop('.th[data-i="0"]', '.th[data-i="3"]');
  await expect(studio.status).toHaveText('Pages reordered');
  expect(await page.evaluate(() => window.QE.E.cur)).toBe(2);
  const merged = await savedPath(studio);
  expect([1, 2, 3, 4, 5].map((n) => textOfPage(merged, n).at(-1)).join('')).toBe('21123');
  await page.dragAndDrop('.th[data-i="1"]', '.thumbs-end');
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 5 / 5');
  await app.press('#eUndo');
  await expect(page.locator('#eHudPageLabel'), 'the sheet that was on screen').toHaveText('Page 3 / 5');
  await app.press('[data-op=selAll]');
  await run(studio, 'del', 'A PDF needs at least one page.');
  await app.press('[data-op=selOdd]');
  await app.press('[data-op=selInv]');
  await run(studio, 'del', 'Deleted 2 page(s)');
  await run(studio, 'split', 'Error: Range out of bounds: 3-2', { mode: 'ranges', ranges: '3-2' });
  const parts: Download[] = [];
  page.on('download', (download) => parts.push(download));
  await run(studio, 'split', 'Saved 3 files to Downloads', {});
  await expect
    .poll(() => parts.map((part) => part.suggestedFilename()))
    .toEqual([1, 2, 3].map((k) => `merged_edited_part${k}.pdf`));
  checkPdf(await parts[2].path());
  expect(textOfPage(await parts[2].path(), 1)).toBe('Sheet 3');
  expect((await app.saved(() => app.press('[data-op=text]'))).text).toMatch(/^--- Page 1 ---\nSheet 2\n\n--- Page 2/);

  // Pressed faster than they run, each deletes the page that the one before left current.
  await page.evaluate(() => Promise.all([1, 2, 3].map(() => window.ACT.op('del'))));
  await expect(studio.status).toHaveText('A PDF needs at least one page.');
  expect(await page.evaluate(() => window.QE.E.n)).toBe(1);
});

test('a card never shows a page that has left its place', async ({ app, page }) => {
  await new PdfStudio(app).open(await numberedPdf('plan.pdf', 3));
  const card = page.locator('.th canvas').first();
  const isPainted = () =>
    card.evaluate((canvas: HTMLCanvasElement) => canvas.getContext('2d')?.getImageData(0, 0, 1, 1).data[3] === 255);
  for (const change of ['delete', 'undo'] as const) {
    await expect.poll(isPainted).toBe(true);
    const isStale = await card.evaluate(async (canvas: HTMLCanvasElement, action) => {
      const before = canvas.toDataURL();
      await (action === 'undo' ? window.QE.undo() : window.ACT.op('del'));
      return canvas.toDataURL() === before;
    }, change);
    expect(isStale, change).toBe(false);
  }
});

test('pages are printed one to a sheet, and a picture too large to make is an error', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf', 2, (document) => document.addPage([2384, 14000])));
  await page.locator('.th[data-i="2"]').click();
  await run(studio, 'png', /^Error: Page 3 is too large at 600 dpi/, { which: 'sel', dpi: 600 });
  await run(studio, 'print', /^Print failed: Page 3 is too large/, { which: 'sel' });
  await run(studio, 'del', 'Deleted 1 page(s)');
  await run(studio, 'rotR', 'Rotated 1 page(s)');
  const png = await app.saved(() => run(studio, 'png', /^Saved 1 files/, { which: 'sel', dpi: 72 }));
  expect([png.name, ...[16, 20].map((at) => new DataView(png.bytes.buffer).getUint32(at))]).toEqual([
    'plan_p2.png',
    792,
    612,
  ]);

  const sheetsPrinted = await page.evaluate(async () => {
    const counts: number[] = [];
    window.print = () => counts.push(document.querySelectorAll('#printarea img').length);
    await Promise.all([1, 2].map(() => window.QE.ops.print({ dpi: 72 })));
    return counts;
  });
  expect(sheetsPrinted, 'printed again while the pages were prepared').toEqual([2, 2]);

  // With the timers stopped, the print area stays as the print dialog found it.
  await page.evaluate(() => {
    window.print = () => Object.assign(window, { setTimeout: () => 0 });
  });
  await run(studio, 'print', 'Opening the print dialog...', { dpi: 150 });
  const sheets = (await PDFDocument.load(await page.pdf())).getPages().map((sheet) => sheet.getSize());
  expect(sheets, 'each turned as its page').toEqual([
    { width: 612, height: 792 },
    { width: 792, height: 612 },
  ]);
});

test('Cancel ends an export also between the drawing of two pages, and no file is written', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf', 3));
  const written: string[] = [];
  page.on('download', (download) => written.push(download.suggestedFilename()));
  const encode = await page.evaluateHandle(() => {
    const { toBlob } = HTMLCanvasElement.prototype;
    const waiting: (() => void)[] = [];
    HTMLCanvasElement.prototype.toBlob = function (...request) {
      waiting.push(() => toBlob.apply(this, request));
    };
    return waiting;
  });
  await app.press('[data-op=png]');
  await app.answer({ which: 'all' });
  await page.locator('#qv-lc').click();
  await encode.evaluate((waiting) => waiting[0]());
  await expect(studio.status).toHaveText('Error: Drawing the pages took long and was cancelled.');
  await app.idle();
  expect(written).toEqual([]);
});

test('Compare offers the title block, which makes a sheet of its own; a photo lies as its tag says', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const title = 'MAIN BOARD ASSEMBLY WITH HEATSINK, SHIELD AND MOUNTING HARDWARE, VARIANT 7';
  await app.press('#rib-title-block');
  await app.answer({ title });
  await expect(studio.status).toHaveText(/^Created new A4 Landscape/);
  const photo = await page.evaluate(async () => {
    const context = new OffscreenCanvas(80, 40).getContext('2d');
    if (!context) throw new Error('No canvas');
    context.fillStyle = '#ff0000';
    context.fillRect(0, 0, 40, 40);
    return [...new Uint8Array(await (await context.canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())];
  });
  const upsideDownTag = Buffer.from('ffe100224578696600004d4d002a00000008000101120003000000010003000000000000', 'hex');
  const bytes = Uint8Array.from([...photo.slice(0, 2), ...upsideDownTag, ...photo.slice(2)]);
  await app.choose([{ name: 'photo.png', bytes }], () => app.press('[data-op=images]'));
  await app.answer({ mode: 'img' });
  await expect(studio.status).toHaveText('Added 1 image page(s) at the end');
  const path = await savedPath(studio);
  expect(textOfPage(path, 1)).toContain(title);
  expect(textOfPage(path, 1)).toMatch(/SHA:[0-9A-F]{8}\s+SHEET 1 OF 1/);
  expect(boxOfColour(renderPage(path, 2), [255, 0, 0])).toEqual(near(40, 0, 40));
});
