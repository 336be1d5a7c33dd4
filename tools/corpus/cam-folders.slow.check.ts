/** Every board goes through the setup dialog as a folder: against itself, or against its other revision. */

import { readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { App } from '#tests/driver/app';
import { sendFile, settled } from '#tests/driver/compare';
import type { CorpusCheck } from './check';
import { checkInTheProgram } from './in-the-program';

async function stageFolder({ page }: App, slot: 'a' | 'b', paths: readonly string[]): Promise<void> {
  const files = await Promise.all(
    paths.map((path) => sendFile(page, { name: basename(path), bytes: readFileSync(path) })),
  );
  await page.evaluate((folder) => {
    // The folder is given as '' and the files by bare name, so the reader below finds a file only
    // when it is asked for exactly that name, and answers null otherwise.
    window.native.pickFolder = async () => ({ dir: '', files: folder.map(({ name }) => name) });
    window.native.readFile = async (path) =>
      folder.map((file) => ({ ...file, path })).find(({ name }) => name === path) ?? null;
  }, files);
  await page.locator(`#cam-pre-folder-${slot}`).click();
  // Waits until the slot shows at least one entry, because staging the other slot replaces both
  // functions set above.
  await page.getByTitle(`Remove from Rev ${slot.toUpperCase()}`).first().waitFor();
}

async function problemsOf(app: App, revA: readonly string[], revB: readonly string[]): Promise<string[]> {
  await app.press('#qv-card-cam-setup');
  await stageFolder(app, 'a', revA);
  await stageFolder(app, 'b', revB);
  await app.press('#cam-pre-start-cmp');
  await settled(app);
  await app.page.evaluate(() => window.ACT.rescan());
  // Scans are keyed from 1 while the statistics are indexed from 0, so the layer at index 0 has
  // its scan under key 1.
  const layers = await app.page.evaluate(() =>
    window.CAMState.perLayerCompareStats.map(({ nameA, nameB, addedCount, removedCount }, index) => ({
      names: [nameA, nameB],
      changed: addedCount + removedCount,
      boxes: window.CMP.scans.get(index + 1)?.regions.length,
      problem: window.CMP.scans.get(index + 1)?.problem,
    })),
  );
  // Without this an empty comparison would yield no problems and count as a pass.
  if (layers.length === 0) return ['nothing was compared'];
  // A board against itself is recognised by both arguments being the same array, not equal ones;
  // it must show no changes and exactly 0 boxes, so a missing scan fails. Between revisions, boxes
  // must be present exactly when features changed: 3 changes with 0 boxes fails, and so do 0
  // changes with 2 boxes.
  return layers.flatMap(({ names, changed, boxes, problem }) => {
    if (problem) return problem;
    if (names.includes('—')) return `${names.join(' vs ')}: no partner`;
    const isRight = revA === revB ? changed === 0 && boxes === 0 : changed > 0 === Boolean(boxes);
    return isRight ? [] : `${names[0]}: ${changed} changed features, ${boxes} boxes`;
  });
}

const check: CorpusCheck = async ({ folder, files }) => {
  const inFolder = (name: string) => files.filter((file) => dirname(file) === name).map((file) => join(folder, file));
  // Only the `a` side of a Gerber pair is listed as a board; its `b` side is staged as the other
  // revision.
  const boards = [...new Set(files.map(dirname))].filter((name) => /^(cam\/|pairs\/gerber.*\/a$)/.test(name));
  return checkInTheProgram(boards, (app, board) => {
    const revA = inFolder(board);
    return problemsOf(app, revA, board.endsWith('/a') ? inFolder(`${dirname(board)}/b`) : revA);
  });
};

export default check;
