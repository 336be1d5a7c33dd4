import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import type { NamedBytes } from '#bridge/native';
import { diffPixels, type RasterImage } from '#engines/raster';
import { pixelsOf } from '#engines/raster/pixels';
import { compareFiles, sendFile } from '#tests/driver/compare';
import { servePage } from '#tests/driver/page-server';
import { withApp } from '#tests/driver/standalone';
import { type Benchmark, bestTime, type Ratio } from './benchmark';
import { schematic } from './fixtures/schematic';
import { residentMegabytes } from './resident-memory';

const DPI = 300;
const STROKES = 150_000;
const SCAN_STROKES = 2000;
const RUNS = 3;
const VIEW_STEPS = 40;
const SAMPLE_INTERVAL_MS = 100;

type Pair = readonly [NamedBytes, NamedBytes];

const pairOf = (pages: number, strokes: number): Promise<Pair> =>
  Promise.all([schematic('A', pages, strokes), schematic('B', pages, strokes)]);

async function timeToDifferences(page: Page, [a, b]: Pair): Promise<number> {
  return page.evaluate(
    async ([revA, revB]) => {
      const start = performance.now();
      await window.compareLoadBytes('A', revA.bytes, revA.name, '', true);
      await window.compareLoadBytes('B', revB.bytes, revB.name, '');
      if (!window.CMP.cur?.regions.length) throw new Error('No differences were listed.');
      return performance.now() - start;
    },
    [await sendFile(page, a), await sendFile(page, b)],
  );
}

async function timeBareRenders(page: Page, [a, b]: Pair): Promise<number> {
  const path = createRequire(import.meta.url).resolve('pdfjs-dist/legacy/build/pdf.min.mjs');
  await page.route('**/bare-renderer.mjs', (route) => route.fulfill({ path, contentType: 'text/javascript' }));
  return page.evaluate(
    async ({ files, scale, library }) => {
      const start = performance.now();
      const renderer: typeof import('pdfjs-dist') = await import(library);
      renderer.GlobalWorkerOptions.workerSrc = 'pdfjs/pdf.worker.min.mjs';
      for (const { bytes } of files) {
        const sheet = await (await renderer.getDocument({ data: bytes }).promise).getPage(1);
        const viewport = sheet.getViewport({ scale });
        const canvas = Object.assign(document.createElement('canvas'), {
          width: viewport.width,
          height: viewport.height,
        });
        await sheet.render({ canvas, viewport }).promise;
        // A canvas only records what is drawn until somebody looks at it.
        canvas.getContext('2d')?.getImageData(0, 0, 1, 1);
      }
      return performance.now() - start;
    },
    { files: [await sendFile(page, a), await sendFile(page, b)], scale: DPI / 72, library: '/bare-renderer.mjs' },
  );
}

/** Nothing on a machine without the two tools. */
async function timeCommandLineTools(pair: Pair): Promise<number | undefined> {
  if (['pdftoppm', 'compare'].some((tool) => spawnSync(tool, ['-version']).error)) return undefined;
  const cwd = mkdtempSync(join(tmpdir(), 'orvane-bench-'));
  try {
    for (const { name, bytes } of pair) writeFileSync(join(cwd, name), bytes);
    return await bestTime(() => {
      for (const { name } of pair) spawnSync('pdftoppm', ['-r', String(DPI), '-singlefile', name, name], { cwd });
      spawnSync('compare', ['-metric', 'AE', ...pair.map(({ name }) => `${name}.ppm`), 'difference.ppm'], { cwd });
    }, 2);
  } finally {
    rmSync(cwd, { recursive: true });
  }
}

/** A ruled A3 raster; Rev B has short strokes of its own all over it. */
function ruledSheet(revised: boolean): RasterImage {
  const [width, height] = [4963, 3509];
  const image = { width, height, data: new Uint8ClampedArray(width * height * 4).fill(255) };
  const pixels = pixelsOf(image);
  const black = 0xff000000;
  for (let i = 0; i < pixels.length; i += 23) pixels[i] = black;
  if (revised) for (let i = 0; i < pixels.length; i += 40_009) pixels.fill(black, i, i + 60);
  return image;
}

function countUnequal(a: Uint32Array, b: Uint32Array): number {
  let count = 0;
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i]) count++;
  return count;
}

async function pixelPass(): Promise<Ratio> {
  const [A, B] = [ruledSheet(false), ruledSheet(true)];
  return {
    name: 'Compare: pixel pass with regions / bare equality loop',
    measured: await bestTime(
      () => diffPixels(A, B, { dpi: DPI, tol: 40, edge: 0, minpx: 2, background: [255, 255, 255] }),
      5,
    ),
    reference: await bestTime(() => countUnequal(pixelsOf(A), pixelsOf(B)), 5),
    limit: 4,
  };
}

async function viewStep(page: Page, [a, b]: Pair): Promise<Ratio> {
  await compareFiles(page, a, b);
  const times = await page.evaluate((steps) => {
    const timed = (work: () => void): number => {
      const start = performance.now();
      work();
      return performance.now() - start;
    };
    const reference = Math.min(timed(window.paint), timed(window.paint));
    const zooming = timed(() => {
      for (let step = 0; step < steps; step++) window.ACT[step % 20 < 10 ? 'cZoomIn' : 'cZoomOut']();
    });
    return { measured: zooming / steps, reference };
  }, VIEW_STEPS);
  return { name: 'Compare: a zoom step / a repaint', ...times, limit: 0.1 };
}

interface Scan {
  /** The memory of the whole browser. */
  peak: number;
  /** For an answer of the page. */
  longestWait: number;
  perPage: number;
  /** Of the first page of both files. */
  bareRenders: number;
}

async function scan(url: string, pages: number): Promise<Scan> {
  const [a, b] = await pairOf(pages, SCAN_STROKES);
  return withApp(url, async ({ page }, browser) => {
    const start = performance.now();
    const scanned = compareFiles(page, a, b).then(() => true);
    let peak = 0;
    let longestWait = 0;
    while (!(await Promise.race([scanned, pause(SAMPLE_INTERVAL_MS, false)]))) {
      peak = Math.max(peak, await residentMegabytes(browser));
      longestWait = Math.max(longestWait, await bestTime(() => page.evaluate(() => 0), 1));
    }
    const perPage = (performance.now() - start) / pages;
    const bareRenders = await timeBareRenders(page, [a, b]);
    return { peak, longestWait, perPage, bareRenders };
  });
}

/** The least of a few scans: what the browser has not cleared away yet adds to a peak, and differs from run to run. */
async function leastOfScans(url: string, pages: number): Promise<Scan> {
  const scans: Scan[] = [];
  for (let run = 0; run < RUNS; run++) scans.push(await scan(url, pages));
  const least = (figure: keyof Scan): number => Math.min(...scans.map((scanned) => scanned[figure]));
  return {
    peak: least('peak'),
    longestWait: least('longestWait'),
    perPage: least('perPage'),
    bareRenders: least('bareRenders'),
  };
}

async function inBrowser(url: string): Promise<Ratio[]> {
  const pair = await pairOf(1, STROKES);
  let measured = Infinity;
  let bare = Infinity;
  // Each in a freshly started program, and in turns, so that a busy machine slows both alike.
  for (let run = 0; run < RUNS; run++) {
    measured = Math.min(measured, await withApp(url, ({ page }) => timeToDifferences(page, pair)));
    bare = Math.min(bare, await withApp(url, ({ page }) => timeBareRenders(page, pair)));
  }
  const tools = await timeCommandLineTools(pair);
  const [short, long] = [await leastOfScans(url, 15), await leastOfScans(url, 60)];
  return [
    // Half above what a quiet machine measures, so that work that is done twice stands out.
    { name: 'Compare: files to differences / two bare renders', measured, reference: bare, limit: 1.9 },
    ...(tools
      ? [{ name: 'Compare: files to differences / command-line tools', measured, reference: tools, limit: 1 }]
      : []),
    await withApp(url, ({ page }) => viewStep(page, pair)),
    {
      name: 'Compare: peak memory of 60 pages / of 15',
      measured: long.peak,
      reference: short.peak,
      limit: 1.3,
      unit: 'MB',
    },
    {
      name: 'Compare: longest stall of a scan / two bare renders',
      measured: long.longestWait,
      reference: long.bareRenders,
      // Half above what a quiet machine measures: its runs differ by a fifth, and work that is done twice still stands out.
      limit: 0.85,
    },
    {
      name: 'Compare: all 60 pages, each / two bare renders',
      measured: long.perPage,
      reference: long.bareRenders,
      // Set in the same way.
      limit: 0.32,
    },
  ];
}

const benchmark: Benchmark = async () => {
  const server = await servePage();
  try {
    return [await pixelPass(), ...(await inBrowser(server.url))];
  } finally {
    await server.close();
  }
};

export default benchmark;
