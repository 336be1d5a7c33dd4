/*
 * Drives the app in a browser to check how pictures, and PDFs that hold them, are opened,
 * compared, aligned and measured. The inputs are made on the spot: `encoded` paints rectangles on
 * a canvas inside the page and hands back file bytes, which a test may damage, relabel or embed in
 * a PDF before it loads them as Rev A and Rev B. The tests then read back regions, problems, load
 * errors or markups. A picture that states no resolution counts one pixel as one point and is
 * shown at 300 pixels to the inch, so picture coordinates times 25/6 give the expected sheet
 * coordinates.
 */
import { PDFDocument, PDFName, type PDFObject, PDFRef, StandardFonts } from '@cantoo/pdf-lib';
import type { NamedBytes } from '#bridge/native';
import type { Rect } from '#core/geometry';
import { type App, expect, test } from '#tests/driver';
import { clickSheet, compareFiles, dragSheet, openFiles, openPair, settled, shownRegions } from '#tests/driver/compare';

/**
 * In picture pixels. On the sheet its left edge lies at 48 × 25/6 = 200, which is the x that the
 * tests expect of its region.
 */
const SQUARE = { x: 48, y: 16, w: 16, h: 16 };

/** An image of a ground with rectangles, as the browser encodes it. */
async function encoded(
  app: App,
  extension: string,
  marks: (Rect & { colour?: string })[],
  size = [96, 48],
  colours = ['white', 'black'],
): Promise<NamedBytes> {
  // The callback runs in the page and sees nothing of this module, so all it needs goes in as the
  // serialised argument. `extension` becomes the MIME type too and has to be spelled as one:
  // `toDataURL` falls back to PNG for a type it does not know, so "jpg" would give PNG bytes under
  // a JPEG name.
  const url = await app.page.evaluate(
    ({ type, rects, size: [width, height], colours: [ground, ink] }) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height });
      const context = canvas.getContext('2d');
      if (!context) throw new Error('No canvas');
      // A ground of "transparent" paints nothing and leaves the canvas as it starts out, with an
      // alpha of 0. A PNG keeps that.
      context.fillStyle = ground;
      context.fillRect(0, 0, width, height);
      for (const { x, y, w, h, colour = ink } of rects) {
        context.fillStyle = colour;
        context.fillRect(x, y, w, h);
      }
      return canvas.toDataURL(type, 1);
    },
    { type: `image/${extension}`, rects: marks, size, colours },
  );
  return { name: `photo.${extension}`, bytes: Buffer.from(url.split(',')[1], 'base64') };
}

const ONE_PIXEL_GIF = 'R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAkQBADs=';
/** Of the two colours white and red. */
const ONE_RED_PIXEL_PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABAQMAAAAl21bKAAAABlBMVEX/////AADrWueTAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg==';
const ONE_PIXEL_BMP = 'Qk0eAAAAAAAAABoAAAAMAAAAAQABAAEAGAAAAAAA';

test('images of every format are compared at one point to the pixel', async ({ app }) => {
  // PNG is in the list as well, so the first round shows the result without a change of format.
  // The later ones would fail if a format shifted or resized the picture.
  for (const format of ['png', 'jpeg', 'webp']) {
    const { pages } = await compareFiles(app.page, await encoded(app, 'png', []), await encoded(app, format, [SQUARE]));
    // A negative precision widens `closeTo`: the tolerance is 10^1.5 / 2, about 15.8 sheet pixels
    // to either side of 200.
    expect(pages, format).toMatchObject([{ W: 400, H: 200, regions: [{ kind: 'a', x: expect.closeTo(200, -1.5) }] }]);
  }
  const blackDot = { x: 80, y: 4, w: 4, h: 4, colour: 'black' };
  // Each case is an ink on a transparent ground, the third with a black dot that both files share.
  // White ink would vanish if the transparent ground were simply taken for white paper, yet the
  // square that only Rev B has must be found.
  for (const [ink, ...others] of [['white'], ['black'], ['white', blackDot], ['rgb(255 255 255 / 40%)']] as const) {
    const onNothing = (marks: Rect[]) => encoded(app, 'png', [...marks, ...others], undefined, ['transparent', ink]);
    const { pages } = await compareFiles(
      app.page,
      await onNothing([{ ...SQUARE, x: 16 }]),
      await onNothing([{ ...SQUARE, x: 16 }, SQUARE]),
    );
    expect(pages, `${ink} on nothing, with ${others.length} other marks`).toMatchObject([
      { regions: [{ kind: 'a', x: expect.closeTo(200, -1.5) }] },
    ]);
  }
  const whiteOnNothing = (marks: (Rect & { colour?: string })[]) =>
    encoded(app, 'png', [SQUARE, ...marks], undefined, ['transparent', 'white']);
  // The white square is in both files and the black dot in Rev B alone, so the one region has to
  // be the dot, at 80 × 25/6 = 333.
  const firstDark = await compareFiles(app.page, await whiteOnNothing([]), await whiteOnNothing([blackDot]));
  expect(firstDark.pages, 'the first dark mark').toMatchObject([{ regions: [{ x: expect.closeTo(333, -1.5) }] }]);

  // A stroke with soft edges: a light grey bar three pixels wide with a darker core of one. It
  // lies on a transparent ground in one file and on white in the other, and the two must come out
  // equal.
  const smoothed = [
    { x: 20, y: 8, w: 3, h: 30, colour: '#e6e6e6' },
    { x: 21, y: 8, w: 1, h: 30, colour: '#999' },
  ];
  const onPaper = await compareFiles(
    app.page,
    await encoded(app, 'png', smoothed, undefined, ['transparent', 'black']),
    await encoded(app, 'png', smoothed),
  );
  expect(onPaper.pages, 'paper that was made transparent').toMatchObject([{ regions: [] }]);

  const dot = (name: string, base64: string): NamedBytes => ({ name, bytes: Buffer.from(base64, 'base64') });
  const { pages } = await compareFiles(app.page, dot('dot.gif', ONE_PIXEL_GIF), dot('dot.bmp', ONE_PIXEL_BMP));
  // One pixel is one point, or 300/72 = 4.17 sheet pixels, which is rounded up to 5.
  expect(pages).toMatchObject([{ W: 5, H: 5, problem: null, regions: [] }]);
  await compareFiles(app.page, dot('dot.gif', ONE_PIXEL_GIF), dot('dot.png', ONE_RED_PIXEL_PNG));
  expect(await app.page.evaluate(() => [...(window.CMP.cur?.B.data.slice(0, 4) ?? [])])).toEqual([255, 0, 0, 255]);

  const altered = Buffer.from(ONE_RED_PIXEL_PNG, 'base64');
  // Skips the four letters of the chunk's type and four bytes of its data, then flips one bit, so
  // the chunk no longer agrees with its checksum. The second damaged file ends after four bytes,
  // within the PNG signature.
  altered[altered.indexOf('IDAT') + 8] ^= 1;
  for (const damaged of [altered, altered.subarray(0, 4)]) {
    const opening = app.page.evaluate((bytes) => window.imageBytesToPDF(Uint8Array.from(bytes)), [...damaged]);
    await expect(opening).rejects.toThrow('Unsupported image format');
  }
});

test('a JPEG that would be drawn as an empty sheet is refused', async ({ app }) => {
  const jpeg = await encoded(app, 'jpeg', [SQUARE]);
  const bytes = Buffer.from(jpeg.bytes);
  // The first places of the markers for the baseline frame header, the Huffman tables and the
  // start of the scan.
  const [frame, tables, scan] = ['ffc0', 'ffc4', 'ffda'].map((marker) => bytes.indexOf(marker, 0, 'hex'));
  // Leaves out everything from the first Huffman table to the scan, as frames of motion JPEG do,
  // which rely on default tables.
  const videoFrame = Buffer.concat([bytes.subarray(0, tables), bytes.subarray(scan)]);
  const heightAtEnd = Buffer.from(bytes);
  // The height follows the marker (2 bytes), the segment length (2) and the sample precision (1).
  // A height of 0 means that it is only given after the first scan.
  heightAtEnd.writeUInt16BE(0, frame + 5);
  for (const empty of [videoFrame, heightAtEnd]) {
    const { loadErrors } = await compareFiles(app.page, jpeg, { name: 'empty.jpg', bytes: empty });
    expect(loadErrors).toEqual([expect.stringContaining('Could not open empty.jpg')]);
  }
});

test('markups stay on a picture that takes the size which a new revision of it states', async ({ app }) => {
  const [a, b] = [await encoded(app, 'png', [SQUARE]), await encoded(app, 'jpeg', [])];
  await openPair(app, a, b);
  await expect(app.page.locator('#st')).toContainText('1 difference. The picture states no resolution: calibrate');
  await app.press('#rib-dist');
  // The clicks are 200 sheet pixels apart, and 200 / 300 inch is 666.667 mils.
  for (const x of [100, 300]) await clickSheet(app, { x, y: 100 });
  const measured = () =>
    app.page.evaluate(() => {
      // Points are stored in pixels at the markup's own `dpi`. Going by inches to the resolution
      // now shown, and dividing by the sheet width, gives a share of the width that can be
      // compared after the sheet changes its size.
      const [{ label, dpi = 0, ...line }] = window.QV_MEASURE.annotations;
      const { W = 0, dpi: shown = 0 } = window.CMP.cur ?? {};
      return { label, places: 'pts' in line ? line.pts.map(({ x }) => ((x / dpi) * shown) / W) : [] };
    });
  expect(await measured()).toEqual({ label: '666.667 mils', places: [expect.closeTo(0.25), expect.closeTo(0.75)] });

  // Saved before the new revision arrives, so the session holds the markup as measured on the
  // larger sheet.
  const { text: session } = await app.saved(() => app.press('#rib-session-save'));

  const stated = Buffer.from(b.bytes);
  // The unit, and the dots to it across and down.
  stated.writeUInt8(1, 13);
  stated.writeUInt16BE(144, 14);
  stated.writeUInt16BE(144, 16);
  await openFiles(app, [{ name: 'stated.jpeg', bytes: stated }], 'B');
  // At 144 dots to the inch the 96 pixels are 0.667 inch wide. The line still spans half of that,
  // now 333.333 mils, and its ends stay at a quarter and three quarters.
  const onPaper = { label: '333.333 mils', places: [expect.closeTo(0.25), expect.closeTo(0.75)] };
  expect(await measured()).toEqual(onPaper);
  // Not awaited here, because the restore is still pending when `app.answer` replies to its
  // question.
  const restored = app.page.evaluate((text) => window.restoreSessionFromText(text), session);
  await app.answer();
  await restored;
  await settled(app);
  expect(await measured(), 'from a session of the picture without a size').toEqual(onPaper);
});

test('Auto-Align lays an enlarged scan on its shifted copy, and leaves what was added, off the sheet too', async ({
  app,
}) => {
  // The strokes are scattered by fixed arithmetic, so both calls give the same pattern, apart from
  // the shift. The added marks do not take part in the shift.
  const scan = (dx: number, dy: number, isRevised: boolean) => {
    const strokes = Array.from({ length: 40 }, (_, i) => {
      return { x: 30 + ((i * 37) % 190) + dx, y: 30 + ((i * i * 11) % 120) + dy, w: i % 2 ? 1 : 17, h: i % 2 ? 13 : 1 };
    });
    return encoded(
      app,
      'png',
      [
        ...strokes,
        ...(isRevised
          ? [
              { x: 270, y: 170, w: 2, h: 2 },
              { x: 1, y: 40, w: 4, h: 4 },
              { x: 1, y: 90, w: 4, h: 4 },
              { x: 100, y: 198, w: 4, h: 2 },
            ]
          : []),
      ],
      [300, 200],
    );
  };
  await compareFiles(app.page, await scan(0, 0, false), await scan(8, -3, true));
  await app.press('#rib-autoalign');
  // Undoes the shift of (8, -3) picture pixels: -8 × 25/6 = -33.3 and 3 × 25/6 = 12.5.
  await expect(app.toast).toHaveText('Auto-Aligned: Rev B shifted by (-33.3, 12.5) px.');
  await settled(app);
  const regions = await shownRegions(app);
  const note = expect.stringContaining('Beyond the edge of the sheet');
  // Four marks give three regions. The two at the left edge, moved to x below 0, come as one at x
  // 0; the one at the bottom starts at 198 × 25/6 + 12.5 = 837.5, below a sheet 833.3 high. The
  // last lies on the sheet.
  expect(regions.sort((p, q) => p.x - q.x)).toMatchObject([
    { kind: 'a', x: 0, note },
    { kind: 'a', note },
    { kind: 'a' },
  ]);

  // The third by x is the mark on the sheet. The same two corners serve for the measured line and
  // for the ignore zone.
  const [, , { x, y, w, h }] = regions;
  const corners = [
    { x, y },
    { x: x + w, y: y + h },
  ];
  await app.press('#rib-dist');
  for (const corner of corners) await clickSheet(app, corner);
  await app.press('#rib-ignore');
  await dragSheet(app, corners);
  const measured = () =>
    app.page.evaluate(() => window.QV_MEASURE.annotations.flatMap((line) => ('pts' in line ? line.pts : [])));
  const before = await measured();
  await app.press('#rib-swap');
  await settled(app);
  // After the swap the revised scan is the sheet, so its marks count as removed and those at the
  // edges lie on it. The two at the left are now separate, and the ignored one is absent.
  const onSheet = [{ kind: 'r', x: 0 }, { kind: 'r', x: 0 }, { kind: 'r' }];
  expect(await shownRegions(app), 'what was ignored still is').toMatchObject(onSheet);
  // The offset changes its sign with the swap, and the line moves along to stay on the same mark.
  const beside = before.map((point) => ({ x: expect.closeTo(point.x + 33.3), y: expect.closeTo(point.y - 12.5) }));
  expect(await measured()).toEqual(beside);
});

test('the tint of a scan is no difference beside white paper, also where it was moved over the edge', async ({
  app,
}) => {
  const blank = await PDFDocument.create();
  blank.addPage([96, 48]);
  const tinted = await encoded(app, 'png', [], undefined, ['#f4ecdc', 'black']);
  await compareFiles(app.page, { name: 'blank.pdf', bytes: await blank.save() }, tinted);
  await app.page.evaluate(() => {
    // Moves Rev B left and down, which leaves strips at the right and the top where the white page
    // has no tinted scan over it.
    Object.assign(window.CompareParams, { dx: -60, dy: 40 });
    return window.refresh();
  });
  await settled(app);
  expect(await shownRegions(app)).toEqual([]);
});

test('a scan that is cut short in both files is not compared whole', async ({ app }) => {
  const whole = await encoded(app, 'jpeg', [SQUARE], [960, 480]);
  const document = await PDFDocument.create();
  // Keeps the first two thirds of the bytes. The header with the size survives, so the picture can
  // still be embedded.
  const scan = await document.embedJpg(whole.bytes.slice(0, -whole.bytes.length / 3));
  document.addPage([960, 480]).drawImage(scan, { width: 960, height: 480 });
  const file = { name: 'scan.pdf', bytes: await document.save() };
  // The same file on both sides shows no difference, so only the reported problem can tell that
  // something is lacking.
  const { pages } = await compareFiles(app.page, file, file);
  expect(pages).toMatchObject([{ problem: expect.stringContaining('Rev A has an image that is cut short') }]);
});

test('a page that draws what neither file holds is not compared whole', async ({ app }) => {
  const document = await PDFDocument.create();
  const { context } = document;
  const content = (operators: string) => context.register(context.stream(operators));
  // No object is registered under this number, so the reference leads nowhere.
  const gone = PDFRef.of(999);
  const addPage = (contents: PDFObject) => {
    const { node } = document.addPage([200, 100]);
    node.set(PDFName.of('Contents'), contents);
    node.setXObject(PDFName.of('Frame'), gone);
  };
  // The first one never draws its frame.
  addPage(content('9 9 m 99 99 l S'));
  addPage(content('/Frame Do'));
  // Here one of the page's two content streams is missing, while the other draws its line.
  addPage(context.obj([content('9 9 m 99 99 l S'), gone]));
  // Text mode 7 paints no letters but adds them to the clip, so the rectangle filled afterwards
  // shows only in their shape. The font is a standard one, which the file names without embedding
  // it.
  addPage(content('BT /F 50 Tf 7 Tr 20 20 Td (12.5) Tj ET 0 0 200 100 re f'));
  const font = await document.embedFont(StandardFonts.Helvetica);
  document.getPage(3).node.setFontDictionary(PDFName.of('F'), font.ref);
  const file = { name: 'frame.pdf', bytes: await document.save() };
  const { pages } = await compareFiles(app.page, file, file);
  const missing = { problem: expect.stringContaining('Rev A has content that is missing from the file') };
  const noFont = { problem: expect.stringContaining('in the shape of letters whose font is missing') };
  expect(pages).toMatchObject([{ problem: null }, missing, missing, noFont]);
});
