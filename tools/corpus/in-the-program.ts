/*
 * Serves the page once and takes one app through the whole list, returning findings in the order
 * of the files.
 */
import type { App } from '#tests/driver/app';
import { servePage } from '#tests/driver/page-server';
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
        // An error thrown here ends the run for the remaining files, so a caller that wants it as
        // a finding must catch it inside problemsOf.
        findings.push({ file, problems: await problemsOf(app, file) });
      }
      return findings;
    });
  } finally {
    await server.close();
  }
}
