/** Every board goes through the setup dialog as a folder: against itself, or against its other revision. */
import { readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { App } from '#tests/driver/app';
import { sendFile, settled } from '#tests/driver/compare';
import { servePage } from '#tests/driver/page-server';
import { withApp } from '#tests/driver/standalone';
import type { CorpusCheck, Finding } from './check';

async function stageFolder({ page }: App, slot: 'a' | 'b', paths: readonly string[]): Promise<void> {
  const files = await Promise.all(
    paths.map((path) => sendFile(page, { name: basename(path), bytes: readFileSync(path) })),
  );
  await page.evaluate((folder) => {
    window.native.pickFolder = async () => ({ dir: '', files: folder.map(({ name }) => name) });
    window.native.readFile = async (path) =>
      folder.map((file) => ({ ...file, path })).find(({ name }) => name === path) ?? null;
  }, files);
  await page.locator(`#cam-pre-folder-${slot}`).click();
  await page.getByTitle(`Remove from Rev ${slot.toUpperCase()}`).first().waitFor();
}

async function problemsOf(app: App, revA: readonly string[], revB: readonly string[]): Promise<string[]> {
  await app.press('#qv-card-cam-setup');
  await stageFolder(app, 'a', revA);
  await stageFolder(app, 'b', revB);
  await app.press('#cam-pre-start-cmp');
  await settled(app);
  await app.page.evaluate(() => window.ACT.rescan());
  const layers = await app.page.evaluate(() =>
    window.CAMState.perLayerCompareStats.map(({ nameA, nameB, addedCount, removedCount }, index) => ({
      names: [nameA, nameB],
      changed: addedCount + removedCount,
      boxes: window.CMP.scans.get(index + 1)?.regions.length,
      problem: window.CMP.scans.get(index + 1)?.problem,
    })),
  );
  if (layers.length === 0) return ['nothing was compared'];
  return layers.flatMap(({ names, changed, boxes, problem }) => {
    if (problem) return problem;
    if (names.includes('—')) return `${names.join(' vs ')}: no partner`;
    const isRight = revA === revB ? changed === 0 && boxes === 0 : changed > 0 === Boolean(boxes);
    return isRight ? [] : `${names[0]}: ${changed} changed features, ${boxes} boxes`;
  });
}

const check: CorpusCheck = async ({ folder, files }) => {
  const inFolder = (name: string) => files.filter((file) => dirname(file) === name).map((file) => join(folder, file));
  const boards = [...new Set(files.map(dirname))].filter((name) => /^(cam\/|pairs\/gerber.*\/a$)/.test(name));
  const server = await servePage();
  try {
    return await withApp(server.url, async (app) => {
      const findings: Finding[] = [];
      for (const board of boards) {
        await app.start(server.url);
        const revA = inFolder(board);
        const problems = await problemsOf(app, revA, board.endsWith('/a') ? inFolder(`${dirname(board)}/b`) : revA);
        findings.push({ file: board, problems });
      }
      return findings;
    });
  } finally {
    await server.close();
  }
};

export default check;
