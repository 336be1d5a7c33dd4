/** Every PDF, compared with itself in the running program, must be compared whole and show no difference. */
import { readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import * as v from 'valibot';
import type { App } from '#tests/driver/app';
import { compareFiles } from '#tests/driver/compare';
import { servePage } from '#tests/driver/page-server';
import { withApp } from '#tests/driver/standalone';
import type { CorpusCheck, Finding } from './check';

const Facts = v.object({
  pages: v.optional(v.number()),
  password: v.optional(v.string()),
  unreadable: v.optional(v.unknown()),
});
const Expected = v.object({ pdf: v.optional(v.record(v.string(), Facts), {}) });

async function problemsOf(app: App, path: string, facts: v.InferOutput<typeof Facts>): Promise<string[]> {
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
  const server = await servePage();
  try {
    return await withApp(server.url, async (app) => {
      const findings: Finding[] = [];
      for (const file of files.filter((name) => name.toLowerCase().endsWith('.pdf'))) {
        await app.start(server.url);
        findings.push({ file, problems: await problemsOf(app, join(folder, file), pdf[file] ?? {}) });
      }
      return findings;
    });
  } finally {
    await server.close();
  }
};

export default check;
