/** The program as a whole: how soon it takes input, and whether it gives memory back. */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type { Page } from '@playwright/test';
import type { NamedBytes } from '#bridge/native';
import { SLOTS, type Slot } from '#core/slots';
import { encodeUtf8 } from '#core/text';
import { browserPath } from '#tests/driver/browser';
import { compareFiles, sendFile } from '#tests/driver/compare';
import { servePage } from '#tests/driver/page-server';
import { withApp } from '#tests/driver/standalone';
import { readSettings } from '../../src/shell/launch/settings';
import { PageServer } from '../../src/shell/server/page-server';
import { openBrowserHost } from '../../src/shell/window/browser-host';
import type { Benchmark, Ratio } from './benchmark';
import { generateLayer } from './fixtures/board-layer';
import { schematic } from './fixtures/schematic';
import { residentMegabytes } from './resident-memory';

const COMMAND = fileURLToPath(new URL('../../bin/orvane-pro.js', import.meta.url));
const STARTS = 4;
const STROKES = 5000;
const BOARD_LAYERS = 12;
/**
 * Layer indexes 0 to 11 add 100 operations each, so the layers range from 40,000 to 41,100.
 */
const BOARD_OPERATIONS = 40_000;
const WARM_UP_DOCUMENTS = 5;
const DOCUMENTS = 20;
/** Freed pages go back to the system a little after the collection. */
const RELEASE_MS = 3000;

/** The page paints nothing before start-up is over, so its first paint is the moment it takes input. */
const FIRST_PAINT = `performance.timeOrigin + performance.getEntriesByName('first-contentful-paint')[0].startTime`;

function timeProgram(folder: string): number {
  const script = join(folder, 'first-paint.js');
  writeFileSync(script, FIRST_PAINT);
  // The page reports its paint as milliseconds since the epoch, so the start needs the same clock:
  // `performance.now()` counts from another origin in each process.
  const start = Date.now();
  const env = { ...process.env, TAVRICK_SELFTEST: script };
  // Output that is no number becomes NaN, which `Math.min` keeps, and a NaN ratio holds no limit.
  return Number(execFileSync(process.execPath, [COMMAND], { env, encoding: 'utf8' })) - start;
}

/** The same browser with the same switches and a new profile, up to the first frame of a blank page. */
async function timeEmptyWindow(folder: string): Promise<number> {
  const server = new PageServer(folder);
  const options = {
    executable: browserPath() ?? '',
    profileFolder: mkdtempSync(join(folder, 'profile-')),
    port: await server.listen(),
    headless: !readSettings(process.env, false).hasDisplay,
  };
  // The server already listens and the profile folder exists by now, so the time covers only the
  // browser and its first frame.
  const start = Date.now();
  const host = await openBrowserHost(options, { secret: '', platform: process.platform, guardsClose: false });
  const nextFrame = () => host.evaluate('new Promise(requestAnimationFrame)');
  // The first try may meet the blank page while it is still loading.
  await nextFrame().catch(nextFrame);
  const time = Date.now() - start;
  await host.close();
  server.close();
  return time;
}

/**
 * Keeps the fastest of four starts for each side, as other work on the machine can only make a
 * start slower. The two take turns, so a busy spell is likely to touch both.
 */
async function startUp(): Promise<Ratio> {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-bench-'));
  const ratio = {
    name: 'Program: ready for input / an empty window',
    measured: Infinity,
    reference: Infinity,
    limit: 3,
  };
  try {
    for (let run = 0; run < STARTS; run++) {
      ratio.measured = Math.min(ratio.measured, timeProgram(folder));
      ratio.reference = Math.min(ratio.reference, await timeEmptyWindow(folder));
    }
    return ratio;
  } finally {
    // The profile folders lie in here too. Removal is tried again where files are still busy, as
    // they can be just after a browser has closed.
    rmSync(folder, { recursive: true, maxRetries: 5 });
  }
}

async function openAndCloseInStudio(page: Page, round: number): Promise<void> {
  // The stroke count grows with the round, 5,000, 5,001 and so on, so the documents of one series
  // differ.
  const file = await sendFile(page, await schematic('A', 3, STROKES + round));
  await page.evaluate(async ({ name, bytes }) => {
    window.setView('edit');
    await window.QE.openBytes(bytes, name);
  }, file);
  // Until it is disposed of, the handle keeps the file's bytes reachable in the page, and they
  // would count as growth.
  await file.dispose();
  await page.keyboard.press('Control+w');
  // The next round must not begin before the closing is over.
  await page.locator('#eempty').waitFor();
}

async function openInCompare(page: Page, round: number): Promise<void> {
  await compareFiles(page, await schematic('A', 1, STROKES + round), await schematic('B', 1, STROKES + round));
}

/**
 * Both figures come from the same page: the reference after 5 documents, the measured one after 20
 * more. What is set up once is thus in both, and a reference of 400 MB allows 440 MB.
 */
function memoryGrowth(url: string, view: string, cycle: (page: Page, round: number) => Promise<void>): Promise<Ratio> {
  return withApp(url, async ({ page }, browser) => {
    const memoryAfter = async (rounds: number): Promise<number> => {
      for (let round = 0; round < rounds; round++) await cycle(page, round);
      // The order matters: collect, wait for the system to get the pages back, then measure.
      // Otherwise garbage would count as memory held.
      await page.requestGC();
      await pause(RELEASE_MS);
      return residentMegabytes(browser);
    };
    const reference = await memoryAfter(WARM_UP_DOCUMENTS);
    const measured = await memoryAfter(DOCUMENTS);
    return {
      name: `${view}: memory after ${DOCUMENTS} documents / before`,
      measured,
      reference,
      limit: 1.1,
      unit: 'MB',
    };
  });
}

/** A board of so many layers, each with its own number of features. */
const boardFiles = (revision: Slot): NamedBytes[] =>
  Array.from({ length: BOARD_LAYERS }, (_, index) => ({
    name: `board_rev${revision}.g${index + 1}`,
    bytes: encodeUtf8(generateLayer(BOARD_OPERATIONS + 100 * index, { revised: revision === 'B' })),
  }));

/** The wait must not grow with the pages that nobody has asked for yet. */
function firstPageOfBoard(url: string): Promise<Ratio> {
  // Each slot gets its own 12 files, and those of slot B are generated as revised.
  const files = SLOTS.flatMap(boardFiles);
  return withApp(url, async (app) => {
    await app.choose(files, () => app.press('#rib-cam-compare'));
    const confirm = app.page.locator('#cam-pre-start-cmp');
    await confirm.waitFor();
    // Clicking and timing happen inside the page, so that no round trip to the test driver is
    // counted.
    const times = await confirm.evaluate(async (button: HTMLElement) => {
      const timed = async (work: () => unknown): Promise<number> => {
        const start = performance.now();
        await work();
        return performance.now() - start;
      };
      const { CAMState, CAMEngine } = window;
      const texts = [...CAMState.layersA, ...CAMState.layersB].map(({ text }) => text);
      const measured = await timed(async () => {
        button.click();
        // Looks once per frame, so the result can be up to about a frame late.
        while (!window.CMP.cur) await new Promise(requestAnimationFrame);
      });
      // The remaining pages are finished first; their work would otherwise slow down the
      // reference.
      await window.comparisonSettled();
      const reference = await timed(() => texts.map((text) => new CAMEngine.GerberParser(text).parse()));
      return { measured, reference };
    });
    return { name: `Board: first of ${BOARD_LAYERS} pages / reading its files`, ...times, limit: 16 };
  });
}

const benchmark: Benchmark = async () => {
  const server = await servePage();
  try {
    // The entries are awaited one after another, so no measurement competes with the next.
    return [
      await startUp(),
      await firstPageOfBoard(server.url),
      await memoryGrowth(server.url, 'PDF Studio', openAndCloseInStudio),
      await memoryGrowth(server.url, 'Compare', openInCompare),
    ];
  } finally {
    await server.close();
  }
};

export default benchmark;
