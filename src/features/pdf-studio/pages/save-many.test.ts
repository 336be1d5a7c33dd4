import { expect, test, vi } from 'vitest';
import { native } from '#platform/native';
import { st } from '../document/status';
import { saveMany } from './save-many';

vi.mock('../document/status', () => ({ st: vi.fn() }));

test('large files are written one by one, and a write that fails is not reported as saved', async () => {
  const log: string[] = [];
  async function* parts() {
    for (const name of ['a', 'b', 'c']) {
      log.push(`made ${name}`);
      yield { name, bytes: new Uint8Array(40 * 2 ** 20) };
    }
  }
  vi.spyOn(native, 'saveMany').mockResolvedValue('/out');
  const writeFile = vi.spyOn(native, 'writeFile').mockImplementation(async (path) => {
    log.push(path);
    return path;
  });
  await saveMany(parts());
  expect(log).toEqual(['made a', 'made b', '/out/b', 'made c', '/out/c']);

  writeFile.mockRejectedValue(new Error('No space left on device'));
  await expect(saveMany(parts())).rejects.toThrow('No space');
  expect(st).toHaveBeenCalledExactlyOnceWith('Saved 3 files to /out');
});
