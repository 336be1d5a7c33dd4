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

const STRIPS = 12;
for (const [shape, outline] of Object.entries({
  rectangle: '0 0 200 0.12 re',
  wedge: '0 0 m 200 0 l 190 0.12 l 10 0.12 l h',
})) {
  test(`ink is found that shows through a ${shape} thinner than a pixel`, async ({ app }) => {
    const strip = (i: number) => `q 1 0 0 1 100 ${50 + i * 20.037} cm ${outline} W n 0 -5 200 10 re f Q`;
    const b = await rawSheet('b.pdf', Array.from({ length: STRIPS }, (_, i) => strip(i)).join(' '));
    const { pages } = await compareFiles(app.page, await rawSheet('a.pdf', ''), b);
    expect(pages[0].regions).toHaveLength(STRIPS);
  });
}

test('what two revisions share is drawn alike, whenever the canvas plays its recording back', async ({ app }) => {
  await app.page.route('**/assets/painter-worker-*.js', (route) => route.abort());
  await app.page.evaluate(() => {
    // Rev B's fill leaves no ink, but makes its recording play back in the middle.
    CanvasRenderingContext2D.prototype.fill = function (this: CanvasRenderingContext2D) {
      this.getImageData(0, 0, 1, 1);
    };
  });
  // Edges on sample boundaries, under transforms whose product depends on the precision that it is worked out in.
  const rules = Array.from({ length: 100 }, (_, i) => `0 ${i * 100.5} m 200 ${i * 100.5} l 220 ${i * 100.5 + 20} l S`);
  const column = (step: number, index: number, unseen: string) =>
    `q 0.06 0 0 0.06 ${index * 72} 0 cm 1 0 0 1 0 ${Math.round(10 * step)} cm ${`1 0 0 1 0 -${step} cm `.repeat(10)}
     ${unseen} 12 w ${rules.join(' ')} Q`;
  const drawnAfter = (unseen: string) =>
    [10.1, 30.3, 70.7, 111.1, 131.3].map((step, index) => column(step, index, unseen)).join(' ');
  const a = await rawSheet('a.pdf', drawnAfter(''));
  const b = await rawSheet('b.pdf', drawnAfter('0 0 1 1 re f'));
  expect((await compareFiles(app.page, a, b)).pages[0].regions).toEqual([]);
});
