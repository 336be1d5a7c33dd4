/*
 * Checks the launch path piece by piece: how arguments become a view and files, how files are
 * dealt to the compare slots, and how one start wins the lock while others hand their launch to
 * it. The parser and lock tests work on real scratch folders, since both ask the file system,
 * while the router gets a fake host that only records its calls. Locks that a test takes are
 * released again, so no socket stays open.
 */
import { linkSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { scratchFolder } from '#tests/scratch-folder';
import { parseCommandLine } from './command-line';
import { createRouter } from './routing';
import { lockOrHandOver } from './single-instance';

it.each([
  [[], null],
  [['--batch-ci'], 'compare'],
  [['--compare', '--view=cam'], 'cam'],
  [['--cam', '--dxf', '--studio'], 'edit'],
])('the switches %j choose the view %s', (args, view) => {
  // The order of the view table decides, not that of the arguments: `--compare --view=cam` gives
  // cam because cam stands above compare.
  expect(parseCommandLine(args, '/').view).toBe(view);
});

it('keeps files of known kinds and names every other argument', () => {
  const folder = scratchFolder({ 'A B.PDF': '', 'inner.g12': '', 'notes.txt': '' });
  // `..` exists but is a folder, and the file address must come out as a plain path with its `%20`
  // decoded.
  const args = ['inner.g12', 'notes.txt', '--fast', 'gone.pdf', '..', `file://${folder}/A%20B.PDF`];
  expect(parseCommandLine(args, folder)).toMatchObject({
    files: [join(folder, 'inner.g12'), join(folder, 'A B.PDF')],
    complaints: ['Unknown file type: notes.txt', 'Unknown option: --fast', 'No such file: gone.pdf', 'Not a file: ..'],
  });
});

it('keeps both files of a pair or neither', () => {
  const folder = scratchFolder({ 'a.pdf': '' });
  // Two arguments are named but only `a.pdf` is readable, so it is taken out again. Below,
  // `--fast` starts with a dash and does not count as a name, so the single file stays.
  expect(parseCommandLine(['--compare', 'a.pdf', 'gone.pdf'], folder).files).toEqual([]);
  expect(parseCommandLine(['--compare', '--fast', 'a.pdf'], folder).files).toHaveLength(1);
});

it('alternates the compare slots across launches, and starts again with a pair or after five seconds', async () => {
  // Only `Date` is faked, as the router reads nothing else of the clock; promises run as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const calls: string[] = [];
  const route = createRouter({ evaluate: async (call) => calls.push(call) }, () => undefined);
  await route({ view: 'compare', files: ['/1.pdf'] });
  await route({ view: 'compare', files: ['/2.pdf', '/3.pdf', '/4.pdf', '/5.pdf'] });
  await route({ view: 'compare', files: ['/a.pdf', '/b.pdf'] });
  await route({ view: 'compare', files: ['/6.pdf'] });
  vi.advanceTimersByTime(5001);
  await route({ view: 'compare', files: ['/7.pdf'] });
  await route({ view: null, files: ['/8.pdf'] });
  // Calls without a slot, such as `setView`, drop out here. The quote is optional in the pattern
  // so that a bare `null` is found too.
  const slots = calls.flatMap((call) => call.match(/(?<="slot":"?)\w+/g)?.join('+') ?? []);
  // After the first A, four files go on as B, A, B, A. The pair forgets that and takes A and B, so
  // `/6.pdf` gets A. `/7.pdf` would get B, but 5001 ms have passed.
  expect(slots).toEqual(['A', 'B+A+B+A', 'A+B', 'A', 'A', 'null']);
});

it('keeps a launch that arrives before the first instance is ready for it', async () => {
  const data = scratchFolder();
  const launch = { args: ['a.pdf'], folder: '/drawings' };
  const lock = await lockOrHandOver(data, { args: [], folder: '/' });
  onTestFinished(() => lock?.release());
  // Null means that the first instance took the launch, although it has no listener yet;
  // `onLaunch` then delivers it from the waiting list.
  expect(await lockOrHandOver(data, launch)).toBeNull();
  expect(await new Promise((resolve) => lock?.onLaunch(resolve))).toEqual(launch);
});

it('gives one of several starts the lock that a crash left behind', async () => {
  for (let round = 0; round < 8; round++) {
    const data = scratchFolder();
    const first = await lockOrHandOver(data, { args: [], folder: '/' });
    const socket = join(data, 'run', 'socket');
    // A killed program leaves its socket: closing the server removes it, so it is put back as a second link.
    linkSync(socket, join(data, 'left'));
    first?.release();
    renameSync(join(data, 'left'), socket);
    // The winner clears the dead socket and listens; the other three reach it, hand over and get
    // null.
    const locks = await Promise.all([1, 2, 3, 4].map(() => lockOrHandOver(data, { args: [], folder: '/' })));
    for (const lock of locks) lock?.release();
    expect(locks.filter(Boolean)).toHaveLength(1);
  }
});
