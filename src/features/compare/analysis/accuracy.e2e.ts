/*
 * Compares small PDF sheets in the running app and checks which regions come back. The first tests
 * plant known changes through `revision`, and `changesIn` names those that a region covers; the
 * later ones write page content by hand to set faint ink beside images. Places on the sheets are
 * in points and those of regions in raster pixels, so one is converted before they are matched.
 */
import { boxContains, boxCorners, padBox, rectToBox } from '#core/geometry';
import { type DiffRegion, zoneToRaster } from '#engines/raster';
import { expect, test } from '#tests/driver';
import { compareFiles } from '#tests/driver/compare';
import { rawSheet } from '../fixtures/raw-sheet';
import { PLANTED_CHANGES, revision } from '../fixtures/revisions';

/** The names of the planted changes that lie inside a region, with the kind it was given. */
function changesIn(region: DiffRegion): string {
  // One pixel of slack still counts a change whose edge is rounded to just outside its region.
  const box = padBox(rectToBox(region), 1);
  const inside = PLANTED_CHANGES.filter(({ area }) =>
    boxCorners(rectToBox(zoneToRaster(area, region.dpi))).every((corner) => boxContains(box, corner)),
  );
  // A region with no planted change in it, or with two, gives a line that the expected list lacks,
  // so stray and merged regions both fail the test.
  return `${inside.map(({ name }) => name).join(' and ') || `nothing at ${region.x}, ${region.y}`}: ${region.kind}`;
}

test('every planted change lies in a region of its kind, and no region lies elsewhere', async ({ app }) => {
  const options = { pageCount: 2, changedPages: [2] };
  const { pages } = await compareFiles(app.page, await revision('A', options), await revision('B', options));
  expect(pages[0].regions).toEqual([]);
  expect(pages[1].regions.map(changesIn).sort()).toEqual(
    PLANTED_CHANGES.map(({ name, kind }) => `${name}: ${kind}`).sort(),
  );
  expect(pages[1].regions.map(({ note }) => note)).toContain('Text changed: "330" → "830"');
});

test('auto-align recovers a shift of nearly 100 pixels from a changed drawing', async ({ app }) => {
  // At 300 dpi this is 23.9 × 300 / 72 = 99.58 and 17.3 × 300 / 72 = 72.08 pixels. The toast tells
  // the correction, so its signs are the reverse.
  const shift = { x: 23.9, y: -17.3 };
  await compareFiles(app.page, await revision('A'), await revision('B', { shift }));
  await app.press('#rib-autoalign');
  await expect(app.toast).toHaveText(/Rev B shifted by \(-99\.[5-7], 72(\.[12])?\) px/);
});

test('the page thread finds the same differences when no worker of ours can start', async ({ app }) => {
  // Listening begins before the app starts, or an early refusal could be missed.
  const workerRefused = app.page.waitForEvent('requestfailed');
  await app.page.route('**/assets/*worker-*.js', (route) => route.abort());
  await app.start();
  await workerRefused;
  const { pages } = await compareFiles(app.page, await revision('A'), await revision('B'));
  expect(pages[0].regions).toHaveLength(PLANTED_CHANGES.length);
});

/** Four shades, painted directly and through a soft mask. */
const photograph = (shades: string): string =>
  ['', '/Masked gs']
    .map((look, i) => `q ${look} 90 0 0 90 ${60 + i * 120} 60 cm BI /W 2 /H 2 /BPC 8 /CS /G /F /AHx ID ${shades}> EI Q`)
    .join(' ');

test('the palest drawn ink, lone dots and flat shapes are listed, but not the noise of an image', async ({ app }) => {
  // With round caps a line of no length leaves a dot as wide as the line: 2 points for the first
  // two, 9 × 0.2 = 1.8 for the third.
  const dots =
    '1 J 2 w 400 500 m 400 500 l S q 1 0 0 1 500 500 cm 0 0 m 0 0 l S Q q 9 0 0 9 550 500 cm .2 w 0 0 m 0 0 l S Q';
  const flat = 'q 9 0 0 9 650 500 cm 0 0 0 3 re f Q';
  const palePad = '0.95 g 600 500 20 20 re f';
  // Each shade is 8 of 255 away from its counterpart in the other sheet, as f0 from e8.
  const a = await rawSheet('a.pdf', photograph('f0d0b090'));
  const b = await rawSheet('b.pdf', `${photograph('e8d8a898')} ${dots} ${flat} ${palePad}`);
  const { pages } = await compareFiles(app.page, a, b);
  expect(pages[0].regions.map(({ kind, x }) => [kind, Math.round((x * 72) / 300 / 10) * 10])).toEqual([
    ['a', 650],
    ['a', 400],
    ['a', 500],
    ['a', 550],
    ['a', 600],
  ]);
});

test('a photograph on a drawing hides no pale ink beside it', async ({ app }) => {
  // A canvas of no stated size is 300 by 150, which the image's /W and /H must repeat.
  const jpeg = await app.page.evaluate(() => document.createElement('canvas').toDataURL('image/jpeg').split(',')[1]);
  const photo = `/W 300 /H 150 /BPC 8 /CS /RGB /F [/AHx /DCT] ID ${Buffer.from(jpeg, 'base64').toString('hex')}>`;
  const sheet = `q 90 0 0 45 60 300 cm BI ${photo} EI Q`;
  const a = await rawSheet('a.pdf', sheet);
  const b = await rawSheet('b.pdf', `${sheet} 0.95 g 600 500 20 20 re f`);
  expect((await compareFiles(app.page, a, b)).pages).toMatchObject([{ problem: null, regions: [{ kind: 'a' }] }]);
});

test('a photograph under a soft mask hides no pale ink between it and what else is drawn there', async ({ app }) => {
  const photo = 'q 90 0 0 90 250 60 cm BI /W 2 /H 2 /BPC 8 /CS /G /F /AHx ID f0d0b090> EI Q';
  const masked = `q /Masked gs ${photo} 20 250 9 9 re f Q`;
  const a = await rawSheet('a.pdf', masked);
  // The pad covers x 150 to 170 and y 180 to 200: within the box around photograph and square, x
  // 20 to 340 and y 60 to 259, but touching neither.
  const b = await rawSheet('b.pdf', `${masked} 0.95 g 150 180 20 20 re f`);
  expect((await compareFiles(app.page, a, b)).pages).toMatchObject([{ problem: null, regions: [{ kind: 'a' }] }]);
});
