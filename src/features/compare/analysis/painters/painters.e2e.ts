import { expect, test } from '#tests/driver';
import { compareFiles } from '#tests/driver/compare';
import { rawSheet } from '../../fixtures/raw-sheet';
import { PLANTED_CHANGES, revision } from '../../fixtures/revisions';

test('a comparison goes on while the window is hidden and gets no frames', async ({ app }) => {
  await app.page.evaluate(() => {
    window.requestAnimationFrame = () => 0;
  });
  const { pages } = await compareFiles(app.page, await revision('A'), await revision('B'));
  expect(pages[0].regions).toHaveLength(PLANTED_CHANGES.length);
});

test('a soft mask on one side is honoured, and brings no differences of its own', async ({ app }) => {
  const clipped = 'q 500.1 100.1 80 80 re W n 400 50 300 300 re f Q';
  const a = await rawSheet('a.pdf', clipped);
  const b = await rawSheet('b.pdf', `${clipped} /Masked gs 72 72 36 36 re 600 500 36 36 re f`);
  const { pages } = await compareFiles(app.page, a, b);
  expect(pages[0].problem).toBeNull();
  expect(pages[0].regions.map(({ kind, onlyB }) => [kind, onlyB])).toEqual([['a', 150 * 150]]);
});

test('what two revisions share is drawn alike, whenever the canvas plays its recording back', async ({ app }) => {
  await app.page.route('**/assets/painter-worker-*.js', (route) => route.abort());
  await app.page.evaluate(() => {
    // Rev B's fill leaves no ink, but makes its recording play back in the middle.
    CanvasRenderingContext2D.prototype.fill = function (this: CanvasRenderingContext2D) {
      this.getImageData(0, 0, 1, 1);
    };
  });
  // Edges on sample boundaries, under transforms whose product depends on the precision that it is worked out in.
  const steps = [10.1, 30.3, 70.7, 111.1, 131.3, 990.9, 57.3, 41.9];
  const thereAndBack = steps.map((y) => `q 1 0 0 1 1000 ${Math.round(10 * y)} cm ${`1 0 0 1 0 -${y} cm `.repeat(10)}`);
  const rules = Array.from({ length: 40 }, (_, i) => `0 ${i * 100.5} m 200 ${i * 100.5} l`).join(' ');
  const drawnAfter = (unseen: string) =>
    `0.06 0 0 0.06 0 0 cm 12 w ${thereAndBack.join(' ')} ${unseen} ${`${rules} S Q `.repeat(steps.length)}`;
  const a = await rawSheet('a.pdf', drawnAfter(''));
  const b = await rawSheet('b.pdf', drawnAfter('0 0 1 1 re f'));
  await compareFiles(app.page, a, b);
  const unequal = await app.page.evaluate(
    () => window.CMP.cur?.A.data.filter((value, i) => value !== window.CMP.cur?.B.data[i]).length,
  );
  expect(unequal).toBe(0);
});
