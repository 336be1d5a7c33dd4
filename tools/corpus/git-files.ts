/**
 * Fetches with git the files that a list names by repository, name and the id under which git keeps their content. That
 * id is a checksum too, and finds the content in whichever commit and under whichever path it was published.
 */
import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';

/** By the address of a repository: the id of each file by its path in the folder. */
export type FileList = Record<string, Record<string, string>>;

const run = promisify(execFile);
const LARGEST_FILE = 2 ** 28;

async function fetchFrom(repository: string, files: [path: string, id: string][], folder: string): Promise<void> {
  const store = await mkdtemp(join(tmpdir(), 'orvane-corpus-'));
  const git = (...args: string[]) =>
    run('git', ['-C', store, ...args], { encoding: 'buffer', maxBuffer: LARGEST_FILE }).then(({ stdout }) => stdout);
  try {
    await git('init', '--quiet', '--bare');
    await git('fetch', '--quiet', '--no-tags', '--depth=1', repository, ...new Set(files.map(([, id]) => id)));
    for (const [path, id] of files) {
      const target = join(folder, path);
      await mkdir(dirname(target), { recursive: true });
      await writeFile(target, await git('cat-file', 'blob', id));
    }
  } finally {
    await rm(store, { recursive: true });
  }
}

/** Leaves files alone that are there already. Answers what could not be fetched, and why. */
export async function fetchFiles(list: FileList, folder: string): Promise<string[]> {
  const failures: string[] = [];
  for (const [repository, files] of Object.entries(list)) {
    const missing = Object.entries(files).filter(([path]) => !existsSync(join(folder, path)));
    if (missing.length === 0) continue;
    await fetchFrom(repository, missing, folder).catch((error: Error & { stderr?: Buffer }) =>
      failures.push(`${repository}: ${error.stderr?.toString().trim() || error.message}`),
    );
  }
  return failures;
}
