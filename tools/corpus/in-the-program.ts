import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import type { App } from '#tests/driver/app';
import { servePage } from '#tests/driver/page-server';
import type { PdfStudio } from '#tests/driver/pdf-studio';
import { withApp } from '#tests/driver/standalone';
import type { Finding } from './check';

/** Checks the files in turn, each in a program that has just been started. */
export async function checkInTheProgram(
  files: readonly string[],
  problemsOf: (app: App, file: string) => Promise<string[]>,
): Promise<Finding[]> {
  const server = await servePage();
  try {
    return await withApp(server.url, async (app) => {
      const findings: Finding[] = [];
      for (const file of files) {
        await app.start(server.url);
        findings.push({ file, problems: await problemsOf(app, file) });
      }
      return findings;
    });
  } finally {
    await server.close();
  }
}

/** Opens a PDF, where it is protected through the copy that can be edited. */
export async function openInStudio(studio: PdfStudio, path: string, password: string | undefined): Promise<void> {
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
