/*
 * Checks that saveMany asks for the folder after the first large part, then makes and writes the
 * rest in turn, and that a failing write rejects.
 */
import { expect, test, vi } from 'vitest';
import { native } from '#platform/native';
import { st } from '../document/status';
import { saveMany } from './save-many';

vi.mock('../document/status', () => ({ st: vi.fn() }));

test('large files are written one by one, and a write that fails is not reported as saved', async () => {
  const log: string[] = [];
  const names = ['a', 'b', 'c'];
  async function* parts() {
    for (const name of names) {
      log.push(`made ${name}`);
      // At 40 MiB one part already exceeds the first batch of 32 MiB, so only 'a' is gathered
      // before the folder is asked for.
      yield new Uint8Array(40 * 2 ** 20);
    }
  }
  const first = vi.spyOn(native, 'saveMany').mockResolvedValue('/out');
  const writeFile = vi.spyOn(native, 'writeFile').mockImplementation(async (path) => {
    log.push(path);
    return path;
  });
  await saveMany(names, parts());
  // The user is asked about all the names at once.
  expect(first).toHaveBeenCalledWith(expect.objectContaining({ following: ['b', 'c'] }));
  expect(log).toEqual(['made a', 'made b', '/out/b', 'made c', '/out/c']);

  writeFile.mockRejectedValue(new Error('No space left on device'));
  await expect(saveMany(names, parts())).rejects.toThrow('No space');
  // The mock has counted both runs, so a single call shows that the failed one reported nothing.
  expect(st).toHaveBeenCalledExactlyOnceWith('Saved 3 files to /out');
});
