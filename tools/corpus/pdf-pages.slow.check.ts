/**
 * Every PDF goes through the page operations. Independent readers must accept each result, a page that was only
 * copied or moved must look exactly as it did, and the comments listed must be those that qpdf finds.
 */

import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PDFDocument } from '@cantoo/pdf-lib';
import * as v from 'valibot';
import { sameBytes } from '#core/bytes';
import { messageOf } from '#core/errors';
import { isPdfName } from '#core/file-kinds';
import * as engine from '#engines/pdf/pages';
import { plainTypesetter } from '#engines/pdf/pages/as-shown';
import { CT } from '../../src/features/pdf-studio/comments/kinds';
import { readComments } from '../../src/features/pdf-studio/comments/read';
import { checkPdf, renderPage } from '../../src/features/pdf-studio/fixtures/readers';
import type { CorpusCheck, Finding } from './check';
import { Expected } from './pdf-facts';

const LONG_SIDE_PX = 400;

interface Trial {
  /** May answer another document in place of the one given. */
  run(document: PDFDocument): unknown;
  /** The number of the page that must look like the first page did. */
  firstPageAt?(pageCount: number): number;
}

const TRIALS: Record<string, Trial> = {
  extract: { run: (document) => engine.extractPages(new engine.PageSource(document), [0]), firstPageAt: () => 1 },
  reverse: {
    run: (document) => engine.setPageOrder(document, document.getPageIndices().reverse()),
    firstPageAt: (pageCount) => pageCount,
  },
  'duplicate and delete': {
    run(document) {
      engine.duplicatePages(document, [0]);
      engine.deletePages(document, [0]);
    },
    firstPageAt: () => 1,
  },
  'mirror, resize and stamp': {
    async run(document) {
      engine.mirrorPages(document, [0], 'horizontally');
      engine.resizePages(document, [0], [792, 612], true);
      engine.shrinkIntoMargins(document, [0], 36);
      const numbering = { format: '{n}', position: 'top-left', start: 1, face: 'Courier', size: 9 };
      await engine.numberPages(document, numbering, plainTypesetter);
    },
  },
};

function commentsFoundByQpdf(path: string): number {
  const objects = execFileSync('qpdf', ['--json', '--json-key=qpdf', path], { maxBuffer: 2 ** 30 }).toString();
  return [...objects.matchAll(/"\/Subtype": "\/(\w+)"/g)].filter(([, subtype]) => CT.has(subtype)).length;
}

async function problemsOf(source: string, password: string | undefined, folder: string): Promise<string[]> {
  const [original, changed] = [join(folder, 'original.pdf'), join(folder, 'changed.pdf')];
  const bytes = await engine.savePdf(await engine.loadPdf(readFileSync(source), password));
  writeFileSync(original, bytes);
  const before = renderPage(original, 1, LONG_SIDE_PX).rgb;
  const [listed, present] = [readComments(await engine.loadPdf(bytes)).length, commentsFoundByQpdf(original)];
  const problems = listed === present ? [] : [`${listed} of ${present} comments are listed`];
  for (const [name, { run, firstPageAt }] of Object.entries(TRIALS)) {
    const document = await engine.loadPdf(bytes);
    const result = await run(document);
    writeFileSync(changed, await engine.savePdf(result instanceof PDFDocument ? result : document));
    checkPdf(changed);
    const after = firstPageAt && renderPage(changed, firstPageAt(document.getPageCount()), LONG_SIDE_PX).rgb;
    if (after && !sameBytes(before, after)) problems.push(`${name} changes the look of the page`);
  }
  return problems;
}

const check: CorpusCheck = async ({ folder, files, expected }) => {
  const { pdf } = v.parse(Expected, expected);
  const scratch = mkdtempSync(join(tmpdir(), 'orvane-pages-'));
  const findings: Finding[] = [];
  for (const file of files.filter((name) => isPdfName(name) && !pdf[name]?.unreadable)) {
    const problems = await problemsOf(join(folder, file), pdf[file]?.password, scratch).catch((error) => [
      messageOf(error),
    ]);
    findings.push({ file, problems });
  }
  rmSync(scratch, { recursive: true });
  return findings;
};

export default check;
