import { execFileSync } from 'node:child_process';
import type { JSHandle, Page } from '@playwright/test';
import type { NamedBytes } from '#bridge/native';
import type { Point, Rect } from '#core/geometry';
import type { Slot } from '#core/slots';
import type { DiffRegion } from '#engines/raster';
import type { ComparisonOutcome } from '#features/compare';
import { pdfPageTexts } from '../pdf-text';
import type { App } from './app';

/** Waits until loading, comparing and scanning are over. */
export const settled = (app: App): Promise<ComparisonOutcome> => app.page.evaluate(() => window.comparisonSettled());

/** Opens files through the dialog of a slot, and waits for the result. For files that ask nothing. */
export async function openFiles(app: App, files: readonly NamedBytes[], slot: Slot = 'A'): Promise<ComparisonOutcome> {
  const before = await app.page.evaluate(() => window.CMP.gen);
  await app.choose(files, () => app.press(`#rib-open${slot}`));
  await app.page.waitForFunction((gen) => window.CMP.gen !== gen, before);
  return settled(app);
}

export const openPair = (app: App, revA: NamedBytes, revB: NamedBytes): Promise<ComparisonOutcome> =>
  openFiles(app, [revA, revB]);

/** The differences of the page on screen. */
export const shownRegions = (app: App): Promise<DiffRegion[]> => app.page.evaluate(() => window.CMP.cur?.regions ?? []);

/** Approves the differences of the page on screen. */
export async function approveAll(app: App): Promise<void> {
  await app.press('#markAll');
  await app.answer();
}

/** Saves the audit report, and answers what it says. */
export async function auditText(app: App): Promise<string> {
  const { bytes, path } = await app.saved(() => app.press('#rib-export-audit'));
  execFileSync('qpdf', ['--check', path]);
  return (await pdfPageTexts(bytes)).join(' ');
}

/** Where a sheet pixel is in the window. */
export const sheetToWindow = (app: App, point: Point): Promise<Point> =>
  app.page.locator('#vp').evaluate((viewport, { x, y }) => {
    const { left, top } = viewport.getBoundingClientRect();
    const { view } = window.CMP;
    return { x: left + view.x + view.k * x, y: top + view.y + view.k * y };
  }, point);

export async function clickSheet(
  app: App,
  point: Point,
  options: { button?: 'left' | 'right'; clickCount?: number } = {},
): Promise<void> {
  const { x, y } = await sheetToWindow(app, point);
  await app.page.mouse.click(x, y, options);
}

export async function hoverSheet(app: App, point: Point): Promise<void> {
  const { x, y } = await sheetToWindow(app, point);
  await app.page.mouse.move(x, y);
}

/** Presses at the first sheet pixel, moves through the others and releases. */
export async function dragSheet(app: App, path: readonly Point[]): Promise<void> {
  await app.drag(await Promise.all(path.map((point) => sheetToWindow(app, point))));
}

/** A copy of the file that lives in the page. */
export function sendFile(page: Page, { name, bytes }: NamedBytes): Promise<JSHandle<NamedBytes>> {
  return page.evaluateHandle(
    (sent) => ({ name: sent.name, bytes: Uint8Array.from(atob(sent.base64), (unit) => unit.charCodeAt(0)) }),
    { name, base64: Buffer.from(bytes).toString('base64') },
  );
}

/** The most green in an area, in sheet pixels, of an export of the page on screen: a PNG, or the first JPEG of a PDF. */
export async function mostGreenIn(app: App, file: Uint8Array, area: Rect): Promise<number> {
  const isPdf = file[0] === '%'.charCodeAt(0);
  const bytes = isPdf ? file.subarray(Buffer.from(file).indexOf('ffd8ff', 0, 'hex')) : file;
  return app.page.evaluate(
    async ([image, { x, y, w, h }]) => {
      const bitmap = await createImageBitmap(new Blob([image.bytes.slice()]));
      const context = new OffscreenCanvas(w, h).getContext('2d');
      context?.drawImage(bitmap, -x, -y, window.CMP.cur?.W ?? 0, window.CMP.cur?.H ?? 0);
      const greens = context?.getImageData(0, 0, w, h).data.filter((_, index) => index % 4 === 1) ?? [255];
      return Math.max(...greens);
    },
    [await sendFile(app.page, { name: '', bytes }), area] as const,
  );
}

/** Loads a pair as an automation script would, and has every page compared. */
export async function compareFiles(page: Page, a: NamedBytes, b: NamedBytes) {
  return page.evaluate(
    async ([revA, revB]) => {
      await window.compareLoadBytes('A', revA.bytes, revA.name, '', true);
      await window.compareLoadBytes('B', revB.bytes, revB.name, '');
      await window.ACT.rescan();
      return { ...(await window.comparisonSettled()), pages: [...window.CMP.scans.values()].sort((p, q) => p.n - q.n) };
    },
    [await sendFile(page, a), await sendFile(page, b)],
  );
}
