import { degrees, type PDFDocument, PDFName, PDFNumber, PDFString } from '@cantoo/pdf-lib';
import type { Page } from '@playwright/test';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { commentedPdf, numberedPdf } from '../fixtures/documents';
import { drawEveryMarkup, MARKUP_COUNT } from '../fixtures/every-markup';
import { allObjectsOf, checkPdf, colourAt, type RenderedPage, renderPage, textOfPage } from '../fixtures/readers';

const at = (x: number, y: number) => ({ x, y });
const CELL = 4;
/** The page's own text lies beyond this, and each renderer sets it in a stand-in face of its own. */
const MARKED_WIDTH = 580;

/** The screen's page and overlay together, at one pixel per point. */
async function screenPicture(page: Page): Promise<RenderedPage> {
  const { width, height, base64 } = await page.evaluate(() => {
    const [width, height] = [window.QE.E.vp?.width ?? 0, window.QE.E.vp?.height ?? 0].map(Math.ceil);
    const context = new OffscreenCanvas(width, height).getContext('2d');
    if (!context) throw new Error('No canvas');
    context.imageSmoothingQuality = 'high';
    for (const layer of document.querySelectorAll<HTMLCanvasElement>('#ecv, #eov')) {
      context.drawImage(layer, 0, 0, width, height);
    }
    const rgb = context.getImageData(0, 0, width, height).data.filter((_, i) => i % 4 < 3);
    return { width, height, base64: btoa(Array.from(rgb, (byte) => String.fromCharCode(byte)).join('')) };
  });
  return { width, height, rgb: Buffer.from(base64, 'base64') };
}

function darknessOfCell(picture: RenderedPage, left: number, top: number): number {
  let darkest = 255;
  for (let y = Math.max(0, top); y < Math.min(top + CELL, picture.height); y++) {
    for (let x = Math.max(0, left); x < Math.min(left + CELL, picture.width); x++) {
      darkest = Math.min(darkest, ...colourAt(picture, x, y));
    }
  }
  return 255 - darkest;
}

/** The cells that have clear ink in one picture, and none nearby in the other. */
function inkMissing(from: RenderedPage, picture: RenderedPage): string[] {
  const missing: string[] = [];
  for (let y = 0; y < from.height; y += CELL) {
    for (let x = 0; x < MARKED_WIDTH; x += CELL) {
      if (darknessOfCell(from, x, y) < 120) continue;
      const around = [-2, 2].flatMap((dx) => [-2, 2].map((dy) => darknessOfCell(picture, x + dx, y + dy)));
      if (Math.max(...around) < 20) missing.push(`${x},${y}`);
    }
  }
  return missing;
}

function turnedAndCropped(document: PDFDocument): void {
  const page = document.getPage(0);
  page.setRotation(degrees(90));
  page.setCropBox(20, 110, 580, 660);
}

test('every kind of markup is saved whole, and where the screen showed it on a turned, cropped page', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf', 1, turnedAndCropped));
  await drawEveryMarkup(studio, MARKED_WIDTH, 580);
  await page.evaluate(() => {
    window.QE.addAnn({ t: 'text', x: 300, y: 30, text: 'ABC', size: 14, color: '#000000' });
    window.QE.addAnn({ t: 'text', x: 300, y: 60, text: '5 Ω', size: 14, color: '#000000', underline: true });
    window.ACT.eEscape();
  });
  await expect(page.locator('#eInfoAnnots')).toHaveText(`${MARKUP_COUNT + 2}`);
  const screen = await screenPicture(page);

  const { path } = await studio.saveAs();
  checkPdf(path);
  const saved = renderPage(path, 1);
  expect(inkMissing(screen, saved)).toEqual([]);
  expect(inkMissing(saved, screen)).toEqual([]);
  expect(textOfPage(path, 1).split(/\n+/).sort()).toEqual(['5Ω', 'ABC', 'APPROVED', 'Sheet 1']);
});

test('the note of a pin covers nothing, and is a comment of the saved file', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('pin');
  await studio.click(at(300, 400));
  await app.answer({ text: 'Check the clearance' });

  const { path } = await studio.saveAs();
  const saved = renderPage(path, 1);
  expect([300, 330].map((x) => colourAt(saved, x, 384)[2] < 250)).toEqual([true, false]);
  const note = { contents: 'Pin #1: Check the clearance', author: 'Reviewer', page: 0 };
  expect(await page.evaluate(() => window.QE.E.comments)).toMatchObject([note]);
  await studio.hover(at(300, 390));
  await expect(page.locator('#qv-note-hover-card')).toContainText('Check the clearance');
});

test('a redacted page loses its text for good and keeps its looks, and the others stay as they were', async ({
  app,
}) => {
  const studio = new PdfStudio(app);
  const drawing = await numberedPdf('price.pdf', 2, (document) => {
    turnedAndCropped(document);
    document.addJavaScript('parts', 'app.alert("Sheet 1")');
    document.attach(new TextEncoder().encode('Sheet 1'), 'parts.csv');
  });
  await studio.open(drawing);
  await studio.chooseTool('redact');
  await studio.drag(at(570, 40), at(630, 85));

  await app.press('#eSaveAs');
  await expect(app.dialog).toContainText('removes the files that are attached to this PDF');
  const { path } = await app.saved(() => app.answer());
  checkPdf(path);
  expect(allObjectsOf(path).match(/Sheet \d/g)).toEqual(['Sheet 2']);
  const redacted = renderPage(path, 1);
  expect(redacted).toMatchObject({ width: 660, height: 580 });
  expect(colourAt(redacted, 600, 60)).toEqual([0, 0, 0]);
  expect(darknessOfCell(redacted, 596, 92), 'the rest of the word').toBeGreaterThan(120);
});

test('a redacted large sheet is still there afterwards, with a scan too large for the screen', async ({
  app,
  page,
}) => {
  test.slow();
  const studio = new PdfStudio(app);
  const scanned = (document: PDFDocument): void => {
    const sheet = document.getPage(0);
    const { context } = document;
    const [Width, Height] = [8000, 6000];
    const image = { Subtype: 'Image', Width, Height, BitsPerComponent: 1, ColorSpace: 'DeviceGray' };
    const scan = context.register(context.flateStream(new Uint8Array((Width * Height) / 8), image));
    const name = sheet.node.newXObject('Scan', scan);
    sheet.node.addContentStream(context.register(context.stream(`q 100 0 0 100 400 100 cm ${name} Do Q`)));
    sheet.node.set(PDFName.of('UserUnit'), PDFNumber.of(3));
  };
  await studio.open(await numberedPdf('ansi-d.pdf', 1, scanned));
  await expect(page.locator('#enotice')).toContainText('Page 1 has an image of more than 45 megapixels');
  await studio.chooseTool('redact');
  await studio.drag(at(100, 100), at(300, 400));
  await studio.saveAs();

  const shown = (x: number, y: number) =>
    page
      .locator('#ecv')
      .evaluate(
        (canvas: HTMLCanvasElement, [across, down]) =>
          canvas.getContext('2d')?.getImageData(across * canvas.width, down * canvas.height, 1, 1).data[0],
        [x / 1836, y / 2376],
      );
  expect([await shown(200, 200), await shown(1350, 1926), await shown(900, 1200)]).toEqual([0, 0, 255]);
});

test('a markup that is moved while the file is made is in it once, where it was moved to', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  const { path } = await app.saved(() =>
    page.evaluate(async () => {
      const { E } = window.QE;
      const { bytes } = E;
      const boxAt = (x: number) => ({
        0: [{ t: 'rect', x, y: 300, w: 40, h: 40, fill: true, color: '#ff0000' } as const],
      });
      E.ann = boxAt(100);
      const saving = window.ACT.eSaveAs();
      for (let x = 200; x <= 500 && E.bytes === bytes; x += 100) {
        E.ann = boxAt(x);
        await new Promise((resolve) => setTimeout(resolve, 30));
      }
      await saving;
    }),
  );
  const saved = renderPage(path, 1);
  const isRedAt = (x: number): boolean => colourAt(saved, x + 20, 320)[1] < 250;
  expect([100, 200, 300, 400, 500].filter(isRedAt)).toHaveLength(1);
  await expect(page.locator('#eInfoAnnots')).toHaveText('0');
});

test('keys pressed right after Ctrl+S change neither the file nor the tool', async ({ app, page }) => {
  const { keyboard } = page;
  const studio = new PdfStudio(app);
  const state = () => page.evaluate(() => [window.QE.E.tool, window.isDirty()]);
  await studio.open(await numberedPdf('plan.pdf'));
  await studio.chooseTool('redact');
  await studio.drag(at(200, 200), at(300, 300));
  const { path } = await app.saved(async () => {
    for (const key of ['Control+s', 'Shift+ArrowDown', 'Delete']) await keyboard.press(key);
  });
  await app.idle();
  expect(await state()).toEqual(['redact', false]);
  expect([205, 295].map((y) => colourAt(renderPage(path, 1), 250, y)[0])).toEqual([0, 0]);

  await studio.chooseTool('text');
  await studio.click(at(100, 400));
  await keyboard.type('M3 ');
  await app.saved(async () => {
    await keyboard.press('Control+s');
    await app.typeSteadily('screw, plated');
  });
  await app.idle();
  expect(await state()).toEqual(['text', false]);
});

test('a photo that is turned by its tag is saved the way it is shown', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  const darkOnTop = await page.evaluate(() => {
    const context = Object.assign(document.createElement('canvas'), { width: 64, height: 64 }).getContext('2d');
    if (!context) throw new Error('No canvas');
    context.fillStyle = 'white';
    context.fillRect(0, 32, 64, 32);
    return context.canvas.toDataURL('image/jpeg').split(',')[1];
  });
  const upsideDownTag = 'ffe100224578696600004d4d002a00000008000101120003000000010003000000000000';
  const jpeg = Buffer.from(darkOnTop, 'base64');
  const bytes = Buffer.concat([jpeg.subarray(0, 2), Buffer.from(upsideDownTag, 'hex'), jpeg.subarray(2)]);
  await app.choose([{ name: 'phone.jpg', bytes }], () => studio.chooseTool('image'));
  await expect(studio.status).toHaveText('Click on the page to place the image.');
  await studio.click(at(300, 400));

  const saved = renderPage((await studio.saveAs()).path, 1);
  expect(colourAt(saved, 300, 384)[0]).toBeGreaterThan(240);
  expect(colourAt(saved, 300, 416)[0]).toBeLessThan(15);
});

test('what a comment would lose is asked about before saving, and Flatten keeps a markup on top', async ({ app }) => {
  const studio = new PdfStudio(app);
  const box = { Subtype: 'FreeText', Rect: [100, 492, 300, 592], C: [1, 0, 0], Contents: PDFString.of('25.40') };
  await studio.open(await commentedPdf('plan.pdf', box, { Subtype: 'Square', Rect: [50, 50, 550, 400], C: [0, 0, 1] }));
  await studio.chooseTool('arrow');
  await studio.drag(at(100, 500), at(200, 600));
  // Inside a mere outline nothing is hidden, and nothing asked.
  await studio.saveAs();

  await studio.chooseTool('whiteout');
  await studio.drag(at(90, 190), at(200, 250));
  await app.press('#eSaveAs');
  // Nothing is saved before it is answered, so it must not wait until whoever goes on at once has paused.
  await expect(async () => {
    await app.page.keyboard.press('Shift');
    await expect(app.dialog).toContainText('On page 1, markups lie over a comment', { timeout: 50 });
  }).toPass({ intervals: [50], timeout: 10_000 });
  await app.press('#dC');
  await expect(studio.status).toHaveText('Cancelled. Nothing was changed or saved.');

  await studio.chooseTool('redact');
  await studio.drag(at(500, 100), at(560, 150));
  await app.press('#eSaveAs');
  await expect(app.dialog).toContainText('What the comments there say will be lost.');
  await app.press('#dC');

  await app.press('[data-op=flatten]');
  await app.answer({ dpi: 150 });
  await expect(app.dialog).toContainText('What the comments there say will be lost.');
  await app.answer();
  await expect(studio.status).toHaveText('Flattened 1 page(s) to images');
  const saved = renderPage((await studio.saveAs()).path, 1);
  const isRedAt = (x: number, y: number): boolean => colourAt(saved, x, y)[1] < 128;
  expect([isRedAt(150, 230), isRedAt(250, 280)]).toEqual([false, true]);
});

test('a table that runs past the edge of the page is asked about before it is saved', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  await page.evaluate(() => window.QE.ops.table({ y: 760, openInline: false }));
  await app.press('#eSaveAs');
  await expect(app.dialog).toContainText('On page 1, a table runs past the edge');
  checkPdf((await app.saved(() => app.answer())).path);
});
