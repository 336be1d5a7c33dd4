/*
 * Opens a generated drawing of 100,000 entities in the studio and times gestures, redraws, an edit
 * and a parse within the page itself. The page's frame requests are collected and run by hand, so
 * that waiting for the display does not count. Only the raw times come back from the page; they
 * are turned into ratios here, most of them against a full redraw.
 */
import type { Page } from '@playwright/test';
import { crowdedDrawing } from '#engines/dxf/compare/fixtures/crowded-drawing';
import { DxfStudio, dxfFileOf } from '#tests/driver/dxf-studio';
import { servePage } from '#tests/driver/page-server';
import { withApp } from '#tests/driver/standalone';
import type { Benchmark, Ratio } from './benchmark';

const ENTITIES = 100_000;

/** Runs in the page. Each gesture is timed up to the finished pixels of the frame that it asks for. */
async function measureInPage(text: string) {
  // Playwright sends this function to the page as source text, so it can use its argument and the
  // page's globals, but nothing from this module.
  const { DXFStudio: studio, DXFEngine: engine } = window;
  const canvas = document.querySelector<HTMLCanvasElement>('#dxf-canvas');
  if (!canvas) throw new Error('There is no canvas.');
  const { left, top, width, height } = canvas.getBoundingClientRect();
  // Step 0 is the middle of the canvas; step 5 lies 35 pixels to the right of it and 15 below.
  const at = (step: number) => ({
    clientX: left + width / 2 + 7 * step,
    clientY: top + height / 2 + 3 * step,
    bubbles: true,
  });
  const pointer = (type: string, step: number, button = 0) =>
    canvas.dispatchEvent(new PointerEvent(type, { ...at(step), button, pointerId: 1 }));

  const frames = new Map<number, FrameRequestCallback>();
  let handle = 0;
  // Callbacks that already wait in the browser's own queue run before this one, so they are done
  // when the queue is replaced.
  await new Promise(requestAnimationFrame);
  window.requestAnimationFrame = (callback) => {
    frames.set(++handle, callback);
    return handle;
  };
  window.cancelAnimationFrame = (cancelled) => frames.delete(cancelled);

  async function timeToPixels(work: () => unknown): Promise<number> {
    const start = performance.now();
    await work();
    // Removing a callback before its call makes it run once. The loop over a Map also reaches
    // entries added meanwhile, so a frame that a callback asks for is run and timed too.
    for (const [id, callback] of frames) if (frames.delete(id)) callback(start);
    // A canvas only records what is drawn until somebody looks at it.
    canvas?.getContext('2d')?.getImageData(0, 0, 1, 1);
    return performance.now() - start;
  }

  async function median(runs: number, time: (run: number) => Promise<number>): Promise<number> {
    const times: number[] = [];
    for (let run = 0; run < runs; run++) times.push(await time(run));
    // The numbers of runs are odd, so this is the middle one: index 1 of 3, or 10 of 21.
    return times.sort((a, b) => a - b)[Math.floor(runs / 2)];
  }

  const firstFrameOf = (gesture: () => void) =>
    median(3, async () => {
      // Each run starts from the same view, drawn before the clock starts, so the gesture pays for
      // its own frame alone.
      studio.zoomExtents();
      await timeToPixels(studio.renderCanvas);
      const { panX } = studio.StudioState;
      const time = await timeToPixels(gesture);
      if (studio.StudioState.panX === panX) throw new Error('The view did not move.');
      return time;
    });

  const redraw = await median(3, () => timeToPixels(studio.renderCanvas));
  const zoom = await firstFrameOf(() => canvas.dispatchEvent(new WheelEvent('wheel', { ...at(0), deltaY: -100 })));
  const pan = await firstFrameOf(() => {
    pointer('pointerdown', 0, 1);
    pointer('pointermove', 5);
    pointer('pointerup', 5, 1);
  });

  studio.zoomExtents();
  studio.executeCommandLine('LINE');
  studio.executeCommandLine('-5,-5');
  await timeToPixels(studio.renderCanvas);
  const move = await median(21, (run) => timeToPixels(() => pointer('pointermove', run)));
  if (!studio.StudioState.snapPoint) throw new Error('Nothing was snapped to.');

  const drawAndUndo = await median(3, async () => {
    // Drawing and undoing are timed apart and added up, which keeps the check between them out of
    // the sum.
    const drawing = await timeToPixels(() => studio.executeCommandLine('@30,40'));
    if (studio.StudioState.undoStack.length === 0) throw new Error('No line was drawn.');
    return drawing + (await timeToPixels(studio.undo));
  });
  const read = await median(3, async () => {
    const began = performance.now();
    new engine.DXFParser(text).parse();
    return performance.now() - began;
  });
  return { redraw, zoom, pan, move, drawAndUndo, read };
}

async function measure(page: Page, text: string): Promise<Ratio[]> {
  const { redraw, zoom, pan, move, drawAndUndo, read } = await page.evaluate(measureInPage, text);
  return [
    { name: 'DXF Studio: pointer move with snapping / full redraw', measured: move, reference: redraw, limit: 0.1 },
    { name: 'DXF Studio: first frame of a pan / full redraw', measured: pan, reference: redraw, limit: 0.1 },
    { name: 'DXF Studio: first frame of a zoom / full redraw', measured: zoom, reference: redraw, limit: 0.1 },
    {
      name: 'DXF Studio: drawing a line and undoing it / reading the file',
      measured: drawAndUndo,
      reference: read,
      // Half above what a quiet machine measures: its runs differ by a fifth, and one redraw too many still stands out.
      limit: 1.7,
    },
  ];
}

const benchmark: Benchmark = async () => {
  const text = crowdedDrawing(ENTITIES);
  const server = await servePage();
  try {
    // Without `await` here, `finally` would close the server while the page is still in use.
    return await withApp(server.url, async (app) => {
      await new DxfStudio(app).open(dxfFileOf('crowded.dxf', text));
      return measure(app.page, text);
    });
  } finally {
    await server.close();
  }
};

export default benchmark;
