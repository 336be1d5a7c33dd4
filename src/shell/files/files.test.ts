/*
 * Tests saving, reading, choosing and recovering files against real scratch folders, with only the
 * dialogs replaced by scripted answers. Some cases run `replaceFile` in a child process, because
 * being killed or limited in file size must not strike the test runner itself. The restart cases
 * build a second object on the same data folder, so that whatever it knows must have come from
 * disk. The tests lean on Unix features such as links, modes, named pipes and `ulimit`.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  chmodSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { basename, join } from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import { encodeUtf8 } from '#core/text';
import { scratchFolder } from '#tests/scratch-folder';
import { cancelledDialogs, type Dialogs } from '../desktop/dialogs';
import { FileRequests } from './file-requests';
import { readRegularFile } from './reading';
import { RecoveryFolder } from './recovery';
import { replaceFile } from './writing';

const bytes = encodeUtf8('new');
const contentOf = (...path: string[]) => readFileSync(join(...path), 'utf8');
/**
 * Dialogs without a given answer act as cancelled. The null save folder makes saves go through the
 * dialogs, and a data folder of its own keeps remembered folders from leaking between cases.
 */
const answering = (answers: Partial<Dialogs>) =>
  new FileRequests({ ...cancelledDialogs, ...answers }, null, scratchFolder({}));

describe('replaceFile', () => {
  it('writes through a link, keeps the mode and leaves nothing else behind', async () => {
    const folder = scratchFolder({ 'real.pdf': 'old' });
    // Set explicitly, since the umask may strip the group's write bit from a newly created file.
    chmodSync(join(folder, 'real.pdf'), 0o664);
    symlinkSync('real.pdf', join(folder, 'link.pdf'));
    await replaceFile(join(folder, 'link.pdf'), bytes);
    expect(contentOf(folder, 'real.pdf')).toBe('new');
    expect(statSync(join(folder, 'real.pdf')).mode & 0o777).toBe(0o664);
    expect(lstatSync(join(folder, 'link.pdf')).isSymbolicLink()).toBe(true);
    expect(readdirSync(folder)).toEqual(['link.pdf', 'real.pdf']);
  });

  // Node arguments that run `replaceFile` on `size` zero bytes in a separate process.
  // `JSON.stringify` turns the address and path into valid string literals for the code.
  const writerOf = (path: string, size: number) => [
    ...['--import', 'tsx', '--input-type=module', '--eval'],
    `import { replaceFile } from ${JSON.stringify(new URL('./writing.ts', import.meta.url))};
     await replaceFile(${JSON.stringify(path)}, new Uint8Array(${size}));`,
  ];

  it('leaves the old file when the writer is killed', async () => {
    const folder = scratchFolder({ 'a.pdf': 'old' });
    // A billion bytes keep the writer busy long enough to be killed in the middle.
    const writer = spawn(process.execPath, writerOf(join(folder, 'a.pdf'), 1e9));
    // A second entry in the folder shows that the writer has begun its new file beside the old
    // one.
    await vi.waitUntil(() => readdirSync(folder).length > 1, { timeout: 30_000, interval: 1 });
    writer.kill('SIGKILL');
    await once(writer, 'exit');
    expect(statSync(join(folder, 'a.pdf')).size).toBe('old'.length);
  });

  it('says which folder is read-only or gone', async () => {
    await expect(replaceFile('/sys/a.pdf', bytes)).rejects.toThrow('The folder /sys is read-only. Use Save As');
    await expect(replaceFile('/gone/a.pdf', bytes)).rejects.toThrow('There is no folder /gone. Use Save As');
  });

  it('fails and leaves only the old file when there is no room', async () => {
    const folder = scratchFolder({ 'a.pdf': 'old' });
    // The limit counts blocks of 512 or 1024 bytes, depending on the shell, so it lies at about 1
    // or 2 MB, well below the 10 MB written. `exec` puts Node in the shell's place, so the exit
    // code seen below is Node's own.
    const limited = ['-c', 'ulimit -f 2000; exec "$@"', 'sh', process.execPath];
    const writer = spawn('sh', [...limited, ...writerOf(join(folder, 'a.pdf'), 1e7)]);
    // Code 1 without a signal means the write failed as an error, which left `replaceFile` the
    // chance to tidy up.
    expect(await once(writer, 'exit')).toEqual([1, null]);
    expect(readdirSync(folder)).toEqual(['a.pdf']);
    expect(contentOf(folder, 'a.pdf')).toBe('old');
  });
});

it('reads nothing but regular files', async () => {
  const folder = scratchFolder();
  execFileSync('mkfifo', [join(folder, 'pipe.pdf')]);
  // The folder, pipe and device can be opened but fail the `isFile` check; the absent file already
  // fails to open.
  for (const path of [folder, join(folder, 'pipe.pdf'), '/dev/zero', join(folder, 'absent.pdf')]) {
    expect(await readRegularFile(path)).toBeNull();
  }
});

describe('choosing files', () => {
  it('keeps the names of saveMany inside the chosen folder', async () => {
    const folder = scratchFolder();
    const requests = answering({ folder: async () => folder });
    // The good name comes first on purpose: had it been written before `..` was refused, `a.pdf`
    // would turn up in the listing below.
    await expect(requests.saveMany({ files: ['a.pdf', '..'].map((name) => ({ name, bytes })) })).rejects.toThrow(
      'not a file name',
    );
    // Backslashes count as separators here too, so `..\back.pdf` is reduced to `back.pdf`.
    const files = ['../up.pdf', '/tmp/root.pdf', '..\\back.pdf'].map((name) => ({ name, bytes }));
    await requests.saveMany({ files });
    expect(readdirSync(folder)).toEqual(['back.pdf', 'root.pdf', 'up.pdf']);
  });

  it('completes a missing extension, and asks when that name is taken', async () => {
    const folder = scratchFolder({ 'taken.csv': 'old' });
    // The dialog returns the name as typed, and the extension comes from `list.csv`: `free`
    // becomes `free.csv`, `taken` becomes `taken.csv`.
    const saveAs = (typed: string, replace = false) =>
      answering({ save: async () => join(folder, typed), confirm: async () => replace }).saveFile({
        name: 'list.csv',
        bytes,
      });
    expect(await saveAs('free')).toBe(join(folder, 'free.csv'));
    expect(await saveAs('taken')).toBeNull();
    expect(contentOf(folder, 'taken.csv')).toBe('old');
    await saveAs('taken', true);
    expect(contentOf(folder, 'taken.csv')).toBe('new');
  });

  it('asks once before it replaces any of several files, and then writes none or all', async () => {
    const folder = scratchFolder({ 'p1.pdf': 'old', 'p3.pdf': 'old' });
    // Names in `following` are not written by this call but are part of the question. Of the four,
    // `p1.pdf` and `p3.pdf` exist, so the message names these two.
    const request = { files: ['p1.pdf', 'p2.pdf'].map((name) => ({ name, bytes })), following: ['p3.pdf', 'p4.pdf'] };
    const confirm = vi.fn(async () => false);
    expect(await answering({ folder: async () => folder, confirm }).saveMany(request)).toBeNull();
    expect(readdirSync(folder)).toEqual(['p1.pdf', 'p3.pdf']);
    expect(contentOf(folder, 'p1.pdf')).toBe('old');
    confirm.mockResolvedValue(true);
    expect(await answering({ folder: async () => folder, confirm }).saveMany(request)).toBe(folder);
    expect(contentOf(folder, 'p1.pdf')).toBe('new');
    // Once for each `saveMany` call, although two files were taken each time.
    expect(confirm).toHaveBeenCalledTimes(2);
    expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ message: '"p1.pdf", "p3.pdf" already exist.' }));
  });

  it('begins where the last dialog of the same kind ended, also after a restart', async () => {
    const [data, drawings, reports] = [scratchFolder({}), scratchFolder({ 'a.pdf': 'a' }), scratchFolder({})];
    const open = vi.fn(async () => [join(drawings, 'a.pdf')]);
    const save = vi.fn(async () => join(reports, 'a.csv'));
    // In the first round no save folder is stored, so the save dialog starts in `drawings`, where
    // the file was just opened. That save ends in `reports`, which the second round's new object
    // reads back from `data`.
    for (const savedTo of [drawings, reports]) {
      const requests = new FileRequests({ ...cancelledDialogs, open, save }, null, data);
      await requests.openFiles();
      await requests.saveFile({ name: 'a.csv', bytes });
      expect(save).toHaveBeenLastCalledWith(expect.objectContaining({ path: join(savedTo, 'a.csv') }));
    }
    expect(open).toHaveBeenLastCalledWith(expect.objectContaining({ folder: drawings }));
  });

  it('replaces a marked file unasked only by one with the same mark, also when several are saved at once', async () => {
    const folder = scratchFolder({ 'a.zip': 'signed off by hand' });
    // With a save folder set, `saveFile` asks nothing, so the cancelled dialogs are not consulted.
    const requests = new FileRequests(cancelledDialogs, folder, folder);
    const save = (text: string, mark: string) =>
      requests.saveFile({ name: 'a.zip', bytes: encodeUtf8(text + mark), mark });
    // Either save may get either number, so the names are sorted before they are compared.
    const paths = await Promise.all([save('one', ' b1'), save('two', ' b2')]);
    expect(paths.map((path) => basename(path ?? '')).sort()).toEqual(['a_2.zip', 'a_3.zip']);
    // The mark ` b1` leads back to the file that already bears it, whichever number that was.
    expect(await save('new', ' b1')).toBe(paths[0]);
    expect(
      readdirSync(folder)
        .map((name) => contentOf(folder, name))
        .sort(),
    ).toEqual(['new b1', 'signed off by hand', 'two b2']);
  });

  it('offers to save beside a file that was opened without a dialog', async () => {
    const folder = scratchFolder({ 'a.dxf': '' });
    // Null cancels the save, since only the suggested path matters here.
    const save = vi.fn(async () => null);
    const requests = answering({ save });
    await requests.readFile(join(folder, 'a.dxf'));
    await requests.saveFile({ name: 'a_Edited.dxf', bytes });
    expect(save).toHaveBeenCalledWith(expect.objectContaining({ path: join(folder, 'a_Edited.dxf') }));
  });

  it("lists a folder's CAM files in natural order, and everything also from its subfolders", async () => {
    const folder = scratchFolder({ 'b.g10': '', 'B.G2': '', 'a.GTL': '', 'all.zip': '', 'notes.txt': '' });
    // A folder with a CAM file's name: `cam` must leave it out, while `all` lists its content
    // after the folder's own files.
    mkdirSync(join(folder, 'drill.gbr'));
    writeFileSync(join(folder, 'drill.gbr', 'c.drl'), '');
    const pick = async (mode: 'cam' | 'all') =>
      (await answering({ folder: async () => folder }).pickFolder({ mode }))?.files.map((path) => basename(path));
    expect(await pick('cam')).toEqual(['a.GTL', 'B.G2', 'b.g10']);
    expect(await pick('all')).toEqual(['a.GTL', 'all.zip', 'B.G2', 'b.g10', 'notes.txt', 'c.drl']);
  });
});

describe('the recovery folder', () => {
  const draft = (name: string) => ({ name, path: null, bytes: encodeUtf8(name), ann: { 1: [{ t: 'pen' }] }, meas: {} });

  it('is replaced whole, and an empty list leaves none', async () => {
    const data = scratchFolder();
    const recovery = new RecoveryFolder(data);
    // The two writes queue up and the second replaces the whole set, so no `r1.pdf` is left over
    // from the first.
    await Promise.all([recovery.write([draft('a'), draft('b')]), recovery.write([draft('c')])]);
    expect(readdirSync(join(data, 'recovery'))).toEqual(['list.json', 'r0.pdf']);
    expect(await recovery.list()).toEqual([{ ...draft('c'), file: 'r0.pdf', at: expect.any(Number) }]);
    await recovery.write([]);
    expect(readdirSync(data)).toEqual([]);
  });

  it("drops only this run's copies at its end, whether or not it has written any", async () => {
    const data = scratchFolder();
    // The given time is kept when the entry is written again, which is how it stays distinct from
    // this run's copies.
    const earlier = { ...draft('earlier'), at: 1000 };
    await new RecoveryFolder(data).write([earlier]);
    const recovery = new RecoveryFolder(data);
    // Nothing has been written by this object yet, so no copy bears its time and none is dropped.
    await recovery.dropOwnCopies();
    await recovery.write([draft('own'), ...(await recovery.list())]);
    await recovery.dropOwnCopies();
    // The earlier copy was `r1.pdf` behind the own one and is numbered afresh once that is gone.
    expect(await recovery.list()).toEqual([{ ...earlier, file: 'r0.pdf' }]);
  });

  it('keeps the old copies through a failed write, and through a kill between the two renames', async () => {
    const data = scratchFolder();
    const recovery = new RecoveryFolder(data);
    await recovery.write([draft('a')]);
    // JSON cannot hold a BigInt, so the write fails at the list, after the new copy is written but
    // before any rename.
    await expect(recovery.write([{ ...draft('b'), ann: 1n }])).rejects.toThrow();
    // Recreates the state after the first rename: the old set moved aside and nothing yet in its
    // place.
    renameSync(join(data, 'recovery'), join(data, 'recovery.old'));
    expect(await new RecoveryFolder(data).list()).toMatchObject([draft('a')]);
  });
});
