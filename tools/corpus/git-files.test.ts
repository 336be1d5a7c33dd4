/*
 * Runs fetchFiles against a real git repository in a scratch folder, reached by a file URL. Two
 * commits overwrite the same drawing.dxf, so each wanted content sits in a different commit and
 * under another name than the one it is saved as.
 */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, it } from 'vitest';
import { scratchFolder } from '#tests/scratch-folder';
import { fetchFiles } from './git-files';

/**
 * Git hashes a header with the size in bytes before the content, here "blob 5\0rev a". The
 * character count equals that size only for ASCII text.
 */
const idOf = (content: string) => createHash('sha1').update(`blob ${content.length}\0${content}`).digest('hex');

it('fetches each file by its content, from whichever commit has it, and names a repository that lacks one', async () => {
  const [repository, folder] = [scratchFolder(), scratchFolder({ 'kept.dxf': 'own' })];
  const git = (...args: string[]) => execFileSync('git', ['-C', repository, ...args]);
  git('init', '--quiet');
  for (const revision of ['rev a', 'rev b']) {
    writeFileSync(join(repository, 'drawing.dxf'), revision);
    git('add', '.');
    git('-c', 'user.name=Test', '-c', 'user.email=test@localhost', 'commit', '--quiet', '-m', revision);
  }
  const url = pathToFileURL(repository).href;
  // The id of kept.dxf belongs to other content than the file holds, so reading "own" afterwards
  // shows that it was not overwritten.
  const list = { 'pairs/a.dxf': idOf('rev a'), 'pairs/b.dxf': idOf('rev b'), 'kept.dxf': idOf('rev a') };
  expect(await fetchFiles({ [url]: list }, folder)).toEqual([]);
  const contents = Object.keys(list).map((path) => readFileSync(join(folder, path), 'utf8'));
  expect(contents).toEqual(['rev a', 'rev b', 'own']);
  expect(await fetchFiles({ [url]: { 'c.dxf': idOf('rev c') } }, folder)).toEqual([expect.stringContaining(url)]);
});
