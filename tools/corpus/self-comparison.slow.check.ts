/** Every PDF, compared with itself in the running program, must be compared whole and show no difference. */

import { readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import * as v from 'valibot';
import { isPdfName } from '#core/file-kinds';
import type { App } from '#tests/driver/app';
import { compareFiles } from '#tests/driver/compare';
import type { CorpusCheck } from './check';
import { checkInTheProgram } from './in-the-program';
import { Expected, type PdfFacts } from './pdf-facts';

async function problemsOf(app: App, path: string, facts: PdfFacts): Promise<string[]> {
  const file = { name: basename(path), bytes: readFileSync(path) };
  const comparing = compareFiles(app.page, file, file);
  if (facts.password) {
    await app.dialog.locator('input[type=password]').fill(facts.password);
    await app.answer();
  }
  const { loadErrors, failed, pages } = await comparing;
  if (loadErrors.length > 0) return facts.unreadable ? [] : loadErrors;
  const missing = (facts.pages ?? pages.length) - pages.length;
  return [
    ...(missing !== 0 ? [`${pages.length} pages compared, not ${facts.pages}`] : []),
    ...(facts.unreadable ? [] : failed.map(({ page, problem }) => `page ${page}: ${problem}`)),
    ...pages.flatMap(({ n, regions }) => (regions.length > 0 ? `page ${n}: ${regions.length} differences` : [])),
  ];
}

const check: CorpusCheck = async ({ folder, files, expected }) => {
  const { pdf } = v.parse(Expected, expected);
  return checkInTheProgram(files.filter(isPdfName), (app, file) =>
    problemsOf(app, join(folder, file), pdf[file] ?? {}),
  );
};

export default check;
