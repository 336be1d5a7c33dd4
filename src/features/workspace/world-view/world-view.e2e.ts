import type { Locator } from '@playwright/test';
import type { Point } from '#core/geometry';
import { expect, test } from '#tests/driver';
import { openPair, sheetToWindow, shownRegions } from '#tests/driver/compare';
import { drawing } from '../../compare/fixtures/drawings';

const REMOVED_DOT = [0xf4, 0x3f, 0x5e];
const PAPER = [0xff, 0xff, 0xff];

/** The middle of the map's pixels that have exactly this colour. */
const findColor = (map: Locator, rgb: number[]): Promise<Point> =>
  map.evaluate((canvas: HTMLCanvasElement, wanted) => {
    const pixels = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height).data ?? [];
    const hits = Array.from({ length: pixels.length / 4 }, (_, index) => index).filter((index) =>
      wanted.every((channel, offset) => pixels[index * 4 + offset] === channel),
    );
    const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length + 0.5;
    return {
      x: mean(hits.map((index) => index % canvas.width)),
      y: mean(hits.map((index) => Math.floor(index / canvas.width))),
    };
  }, rgb);

test('the map comes up with a drawing and leads to its differences', async ({ app, page }) => {
  const panel = page.locator('#odock-minimap');
  const map = page.locator('#odock-mm-cv');
  await expect(panel).toBeHidden();
  await openPair(app, await drawing('a.pdf', [{ squares: [{ x: 20, y: 30 }] }]), await drawing('b.pdf', [{}]));
  await expect(panel).toBeVisible();
  const [titleBlock, corner] = [await sheetToWindow(app, { x: 1500, y: 1000 }), await panel.boundingBox()];
  expect(titleBlock.x).toBeLessThan(corner?.x ?? 0);

  await expect.poll(async () => (await findColor(map, REMOVED_DOT)).x).toBeGreaterThan(0);
  // The whole sheet is in sight, so nothing tints the paper.
  expect((await findColor(map, PAPER)).x).toBeGreaterThan(0);
  await map.click({ position: await findColor(map, REMOVED_DOT) });
  const [{ x, y, w, h }] = await shownRegions(app);
  const shown = await sheetToWindow(app, { x: x + w / 2, y: y + h / 2 });
  const viewport = await page.locator('#vp').evaluate((vp) => vp.getBoundingClientRect().toJSON());
  expect(
    Math.hypot(shown.x - viewport.x - viewport.width / 2, shown.y - viewport.y - viewport.height / 2),
  ).toBeLessThan(12);

  await page.evaluate(() => {
    window.CMP.view.k = 2.5;
    window.applyView();
  });
  await expect(page.locator('#odock-mm-zoom')).toHaveText('250%');
  await page.locator('#odock-mm-fit').click();
  await expect(page.locator('#odock-mm-zoom')).not.toHaveText('250%');

  await page.locator('#odock-mm-close').click();
  await expect(app.toast).toHaveText('World View hidden');
  await expect(panel).toBeHidden();
  await expect(page.locator('#rib-world-view-toggle')).toHaveAttribute('aria-pressed', 'false');
});

test('switched on without a drawing, it follows into the studios', async ({ app, page }) => {
  await app.press('#rib-world-view-toggle');
  await expect(app.toast).toHaveText('World View enabled');
  for (const view of ['compare', 'edit', 'dxf'] as const) {
    await app.showView(view);
    await expect(page.locator(`#view-${view} #odock-minimap`)).toBeVisible();
  }
  expect(await page.evaluate(() => [window.toggleWorldView(), window.isWorldViewActive()])).toEqual([false, false]);
});

test('in a cramped studio it waits until it is asked for', async ({ app, page }) => {
  const panel = page.locator('#odock-minimap');
  await app.showView('dxf');
  await page.evaluate(() => window.DXFStudio.createNewBlankDXF('mm'));
  await expect(panel).toBeVisible();
  await page.setViewportSize({ width: 980, height: 600 });
  await expect(panel).toBeHidden();
  await page.keyboard.press('Alt+w');
  await expect(panel).toBeVisible();
});
