/*
 * Draws one fixed sheet in the browser, moves it by a matrix, spoils it as a scan would be, and
 * has the app compare two such pages. The matrix from fed() goes into scanned(), whose JPEG is
 * compared as it is or wrapped by onPdfPages(). The same matrix later tells listed() where the
 * planted changes must turn up, so drawing and checking share one system: pixels at 200 dpi. The
 * tests then read the audit text, the status, the rows or the stored places.
 */
import { degrees, PDFDocument } from '@cantoo/pdf-lib';
import { distance, type Point, rectContains } from '#core/geometry';
import { about, type Matrix, rotation, scaling, sequence, transformPoint, translation } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { type App, expect, test } from '#tests/driver';
import { auditText, compareFiles, settled, shownRegions } from '#tests/driver/compare';

const DPI = 200;
/**
 * Pixels to a millimetre, about 7.87: a sheet fed 5 mm to the right lies some 39 pixels off.
 */
const MM = DPI / 25.4;
const A5 = { width: 1654, height: 1165 };

/** In pixels of the drawing: a ring, a line, a dot, a square and a bar of 1 to 6 mm. */
const PLANTED = [
  { x: 300, y: 260 },
  { x: 1200, y: 200 },
  { x: 820, y: 640 },
  { x: 350, y: 930 },
  { x: 1330, y: 870 },
];

/** Where a scanner leaves the points of a sheet. */
const fed = (right: number, down: number, degrees: number, growth: number): Matrix =>
  sequence(
    about({ x: A5.width / 2, y: A5.height / 2 }, sequence(rotation(degrees), scaling(growth))),
    translation(right * MM, down * MM),
  );

/** A drawing as a scanner hands it over: out of place, tinted, blurred, noisy and packed as a JPEG. */
async function scanned(
  app: App,
  place: Matrix,
  changes: readonly Point[],
  paper = '#eceae4',
  ink = '#222',
): Promise<Buffer> {
  // The callback runs in the browser, where this module's constants do not exist, so whatever it
  // uses is handed over as an argument.
  const base64 = await app.page.evaluate(
    ([{ width, height }, matrix, planted, mm, tone, shade]) => {
      const [sheet, canvas] = [0, 1].map(() => Object.assign(document.createElement('canvas'), { width, height }));
      const [context, glass] = [sheet, canvas].map((each) => each.getContext('2d'));
      if (!context || !glass) throw new Error('No canvas');
      context.fillStyle = tone;
      context.fillRect(0, 0, width, height);
      // Set after the fill, so the paper covers the whole canvas and the ink alone is moved.
      context.setTransform(...(matrix as [number, number, number, number, number, number]));
      context.fillStyle = context.strokeStyle = shade;
      context.lineWidth = 2;
      context.font = '22px sans-serif';
      context.strokeRect(80, 80, width - 160, height - 160);
      for (let part = 0; part < 60; part++) {
        // Scattered by arithmetic instead of chance: two scans must carry the same boxes and
        // labels, or more than the planted changes would differ.
        const [x, y] = [110 + ((part * 373) % (width - 320)), 120 + ((part * part * 59) % (height - 260))];
        context.strokeRect(x, y, 30 + (part % 5) * 9, 14);
        context.fillText(`R${part}`, x, y - 4);
      }
      // An empty list leaves `ring` undefined and draws none of the marks. Any other list must
      // hold all five, as the rest are not checked.
      const [ring, line, dot, square, bar] = planted;
      if (ring) {
        context.beginPath();
        // An end angle of 7 is more than 2π, which closes the ring.
        context.arc(ring.x, ring.y, 1.5 * mm, 0, 7);
        context.stroke();
        context.fillRect(line.x - 3 * mm, line.y, 6 * mm, 3);
        context.fillRect(dot.x - mm / 2, dot.y - mm / 2, mm, mm);
        context.strokeRect(square.x - mm, square.y - mm, 2 * mm, 2 * mm);
        context.fillRect(bar.x, bar.y - 2 * mm, 4, 4 * mm);
      }
      // The blur is applied by drawImage, and the grain is added afterwards so that it stays
      // sharp.
      glass.filter = 'blur(0.6px)';
      glass.drawImage(sheet, 0, 0);
      const picture = glass.getImageData(0, 0, width, height);
      // Gives 1 without changes and 6 with them, so the two have different grain but each run
      // repeats it. It must not be 0, which the multiplication would keep at 0.
      let seed = planted.length + 1;
      for (let i = 0; i < picture.data.length; i += 4) {
        seed = (seed * 48271) % 0x7fffffff;
        // Adds the same −8 to 8 to red, green and blue, so the grain is grey. The pixel array
        // clamps what leaves 0 to 255.
        for (let channel = 0; channel < 3; channel++) picture.data[i + channel] += (seed % 17) - 8;
      }
      glass.putImageData(picture, 0, 0);
      return canvas.toDataURL('image/jpeg', 0.8).split(',')[1];
    },
    [A5, place, changes, MM, paper, ink] as const,
  );
  const jpeg = Buffer.from(base64, 'base64');
  // The browser writes a header without a resolution: the unit, and the dots to it across and down.
  jpeg.writeUInt8(1, 13);
  // Unit 1 means dots per inch, so 1654 dots at 200 make 8.27 inches, the width that onPdfPages()
  // gives its pages too.
  jpeg.writeUInt16BE(DPI, 14);
  jpeg.writeUInt16BE(DPI, 16);
  return jpeg;
}

async function onPdfPages(...jpegs: Buffer[]): Promise<PDFDocument> {
  const document = await PDFDocument.create();
  const [width, height] = [A5.width, A5.height].map((side) => (side / DPI) * POINTS_PER_INCH);
  for (const jpeg of jpegs)
    document.addPage([width, height]).drawImage(await document.embedJpg(jpeg), { width, height });
  return document;
}

async function setForScans(app: App): Promise<void> {
  await app.press('#top-settings-btn');
  await app.press('[data-settings-tab=engine]');
  for (const [name, value] of [
    ['tol', '80'],
    ['edge', '2'],
  ]) {
    await app.page.locator(`#set-page-${name}`).fill(value);
    await app.page.keyboard.press('Tab');
  }
  await app.page.locator('#qv-settings-page-modal').getByRole('button', { name: 'Done' }).click();
}

/** How many of the planted changes are listed, and how many rows there are. */
async function listed(app: App, place: Matrix): Promise<{ found: number; rows: number }> {
  await settled(app);
  const regions = await shownRegions(app);
  // Regions have a resolution of their own: at 300 dpi the scale is 1.5, and a mark at (820, 640)
  // is sought at (1230, 960). A box counts if it holds that point or has its centre within a tenth
  // of an inch. One box may count for several marks.
  const found = PLANTED.filter((change) => {
    const { x, y } = transformPoint(place, change);
    return regions.some(({ dpi, ...box }) => {
      const scale = dpi / DPI;
      const centre = { x: box.x + box.w / 2, y: box.y + box.h / 2 };
      return (
        rectContains(box, { x: x * scale, y: y * scale }) || distance(centre, { x: x * scale, y: y * scale }) < dpi / 10
      );
    });
  });
  return { found: found.length, rows: regions.length };
}

/**
 * About 2 pixels right and 3 up, without a turn.
 */
const IN_A = fed(0.3, -0.4, 0, 1);

test('scans that lie apart are no approval until one press has aligned them and listed their changes', async ({
  app,
}) => {
  const IN_B = fed(5, -4, -0.6, 1.002);
  // Rev A gets a darker paper, so the check for the note on background colours has something to
  // catch.
  const [a, b] = [await scanned(app, IN_A, [], '#b4b2ae'), await scanned(app, IN_B, PLANTED)];
  const original = await onPdfPages(a);
  await compareFiles(app.page, { name: 'a.pdf', bytes: await original.save() }, { name: 'b.jpg', bytes: b });
  await app.press('#markAll');
  await app.page.locator('#dlg').getByRole('button', { name: 'Approve' }).click();
  expect(await auditText(app)).toContain('PENDING REVIEW');
  await app.press('#align-scans');
  await expect(app.toast).toContainText('Auto-Aligned');
  const { found, rows } = await listed(app, IN_A);
  expect(found).toBe(PLANTED.length);
  expect(rows).toBeLessThanOrEqual(20);
  await expect(app.page.locator('#align-scans')).toBeHidden();
  await expect(app.page.locator('#sum')).not.toContainText('backgrounds of different colours');

  // A single undo must bring the button back, so the alignment has to be one step of the history.
  await app.page.evaluate(() => window.ACT.cUndo());
  await settled(app);
  await expect(app.page.locator('#align-scans')).toBeVisible();
});

test('changes in ink that is paler than what the settings pass over are no approval', async ({ app }) => {
  // Grey 226 against 182 is 44 levels apart, under the `tol` of 80 that setForScans() enters.
  const [paper, ink] = ['#e2e2e2', '#b6b6b6'];
  await setForScans(app);
  await compareFiles(
    app.page,
    { name: 'a.jpg', bytes: await scanned(app, IN_A, [], paper, ink) },
    { name: 'b.jpg', bytes: await scanned(app, IN_A, PLANTED, paper, ink) },
  );
  expect(await auditText(app)).toContain('PENDING REVIEW');
});

test('a sheet that was fed upside down is turned, and the others keep their places', async ({ app }) => {
  const sheets = [await scanned(app, IN_A, []), await scanned(app, fed(3, 2, 0.4, 1), [])];
  const [revA, revB] = [await onPdfPages(sheets[0], sheets[0]), await onPdfPages(sheets[1], sheets[1])];
  revB.getPage(1).setRotation(degrees(180));
  const [a, b] = [await revA.save(), await revB.save()];
  await compareFiles(app.page, { name: 'a.pdf', bytes: a }, { name: 'b.pdf', bytes: b });
  const status = app.page.locator('#st');
  await app.press('#align-scans');
  await expect(status).toContainText('Not found on 1 other page: 2.', { timeout: 60_000 });
  await app.page.evaluate(async () => {
    // Page 2 has to be on screen first: turning Rev B alone drops the own place of the shown page,
    // and page 1 must keep the one it has just got.
    await window.ACT.cGoto(2);
    await window.rotateCompareSlot('B', 180);
  });
  await app.press('#align-scans');
  await expect(status).toContainText('Aligned', { timeout: 60_000 });
  await expect(status).not.toContainText('Not found');
  expect(await app.page.evaluate(() => Object.keys(window.CMP.ownPlaces))).toEqual(['1', '2']);
});

test('a sheet that was fed askew is brought back by three marks', async ({ app }) => {
  const IN_B = fed(-3, 4, 0.7, 1.001);
  await setForScans(app);
  await compareFiles(
    app.page,
    { name: 'a.jpg', bytes: await scanned(app, IN_A, []) },
    { name: 'b.jpg', bytes: await scanned(app, IN_B, PLANTED) },
  );
  // Three corners of the frame that scanned() strokes 80 pixels inside the edge.
  const marks = [
    { x: 80, y: 80 },
    { x: A5.width - 80, y: 80 },
    { x: 80, y: A5.height - 80 },
  ];
  // All three points of Rev A come first, then those of Rev B in the same order, so that they pair
  // up.
  const picks = [IN_A, IN_B].flatMap((place) => marks.map((mark) => transformPoint(place, mark)));
  await app.page.evaluate(
    ([points, scale]) => {
      window.FiducialAligner.start();
      for (const { x, y } of points) window.FiducialAligner.addPoint(Math.round(x * scale), Math.round(y * scale));
      window.FiducialAligner.applyTransform();
    },
    [picks, 300 / DPI] as const,
  );
  // Rev B has been moved onto Rev A, so its changes are sought where Rev A's sheet lies.
  const { found, rows } = await listed(app, IN_A);
  expect(found).toBe(PLANTED.length);
  expect(rows).toBeLessThanOrEqual(10);
});

test('a scan is not approved against a drawing along with the other rows, aligned or not', async ({ app }) => {
  const original = await PDFDocument.create();
  const [width, height] = [A5.width, A5.height].map((side) => (side / DPI) * POINTS_PER_INCH);
  // 80 pixels at 200 dpi are 28.8 points, so this rectangle matches the scan's frame; the boxes
  // and labels have no counterpart.
  original
    .addPage([width, height])
    .drawRectangle({ x: 29, y: 29, width: width - 58, height: height - 58, borderWidth: 1 });
  const b = { name: 'b.jpg', bytes: await scanned(app, fed(2, 1, 0, 1), PLANTED) };
  await compareFiles(app.page, { name: 'a.pdf', bytes: await original.save() }, b);
  const expectPending = async () => {
    await app.press('#markAll');
    await app.page.locator('#dlg').getByRole('button', { name: 'Approve' }).click();
    expect(await auditText(app)).toContain('PENDING REVIEW');
  };
  await expectPending();
  await app.press('#align-scans');
  await settled(app);
  await expectPending();
});
