/**
 * Every PDF takes one markup of each kind and then a redaction, by the pointer. Independent readers must accept the
 * saved files, show the markups where the screen did, and find the redacted page as it looked but without its text.
 */

import { readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import * as v from 'valibot';
import { messageOf } from '#core/errors';
import { isPdfName } from '#core/file-kinds';
import type { App } from '#tests/driver/app';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { drawEveryMarkup } from '../../src/features/pdf-studio/fixtures/every-markup';
import {
  checkPdf,
  colourAt,
  type RenderedPage,
  renderPage,
  textOfPage,
} from '../../src/features/pdf-studio/fixtures/readers';
import type { CorpusCheck } from './check';
import { checkInTheProgram } from './in-the-program';
import { Expected } from './pdf-facts';

/** Comments of the page's own lie over a markup once it is page content, so not every sample can match. */
const LEAST_MATCH = 0.85;
const COLOUR_TOLERANCE = 90;
const LONG_SIDE_PX = 3000;

/** Places as shares of the page's width and height. */
type Sample = { across: number; down: number; colour: number[] };

/** Pixels of a canvas that are opaque, not white, and amid their like. */
const inkSamples = (app: App, canvasId: string): Promise<Sample[]> =>
  app.page.locator(`#${canvasId}`).evaluate((canvas: HTMLCanvasElement) => {
    const { width, height } = canvas;
    const data = canvas.getContext('2d')?.getImageData(0, 0, width, height).data ?? new Uint8ClampedArray();
    const pixels = new Uint32Array(data.buffer);
    const samples = [];
    for (let i = 0; i < pixels.length; i += 7) {
      if (data[4 * i + 3] < 255 || (pixels[i] !== pixels[i + 1] && pixels[i] !== pixels[i + width])) continue;
      const colour = [...data.subarray(4 * i, 4 * i + 3)];
      if (Math.min(...colour) < 140) samples.push({ across: (i % width) / width, down: i / width / height, colour });
    }
    const stride = Math.ceil(samples.length / 4000);
    return samples.filter((_, i) => i % stride === 0);
  });

function shareFound(samples: readonly Sample[], picture: RenderedPage): number {
  const steps = [-3, -2, -1, 0, 1, 2, 3];
  const isFound = ({ across, down, colour }: Sample): boolean =>
    steps.some((dx) =>
      steps.some((dy) => {
        const found = colourAt(
          picture,
          Math.round(across * picture.width) + dx,
          Math.round(down * picture.height) + dy,
        );
        return colour.every((channel, i) => Math.abs(channel - found[i]) <= COLOUR_TOLERANCE);
      }),
    );
  return samples.filter(isFound).length / samples.length;
}

async function open(studio: PdfStudio, path: string, password: string | undefined): Promise<void> {
  const { app } = studio;
  const file = { name: basename(path), bytes: readFileSync(path) };
  if (!password) return studio.open(file);
  await studio.pick(file);
  await app.dialog.locator('input[type=password]').fill(password);
  await app.answer();
  await app.dialog.getByText(/copy/i).first().waitFor();
  await app.answer();
  await app.page.waitForFunction((name) => window.QE.E.name !== name && window.QE.E.vp, file.name);
  await app.idle();
}

async function problemsOf(studio: PdfStudio): Promise<string[]> {
  const { app } = studio;
  const [width, height] = await app.page.evaluate(() => [window.QE.E.vp?.width ?? 0, window.QE.E.vp?.height ?? 0]);
  const problems: string[] = [];
  const saveAndCompare = async (what: string, canvasId: string): Promise<string> => {
    await studio.chooseTool('hand');
    const samples = await inkSamples(app, canvasId);
    const { path } = await app.saved(async () => {
      await app.press('#eSaveAs');
      await app.dialog
        .or(studio.status.filter({ hasText: /^Saved/ }))
        .filter({ visible: true })
        .waitFor({ timeout: 60_000 });
      // Asked where a markup has landed on one of the file's own comments.
      if (await app.dialog.isVisible()) await app.answer();
    });
    checkPdf(path);
    const share = shareFound(samples, renderPage(path, 1, LONG_SIDE_PX));
    if (!(share >= LEAST_MATCH)) problems.push(`${Math.round(100 * share)} % of ${what} is where the screen showed it`);
    return path;
  };
  await drawEveryMarkup(studio, width, height);
  await saveAndCompare('the markups', 'eov');

  await studio.chooseTool('redact');
  await studio.drag({ x: 0.02 * width, y: 0.02 * height }, { x: 0.06 * width, y: 0.06 * height });
  if (textOfPage(await saveAndCompare('the redacted page', 'ecv'), 1) !== '') problems.push('text survives redaction');
  return problems;
}

const check: CorpusCheck = async ({ folder, files, expected }) => {
  const { pdf } = v.parse(Expected, expected);
  const readable = files.filter((name) => isPdfName(name) && !pdf[name]?.unreadable);
  return checkInTheProgram(readable, (app, file) => {
    const studio = new PdfStudio(app);
    return open(studio, join(folder, file), pdf[file]?.password)
      .then(() => problemsOf(studio))
      .catch((error) => [messageOf(error).split('\n', 3).join(' ')]);
  });
};

export default check;
