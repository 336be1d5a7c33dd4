/*
 * Runs the shell as a real child process and judges it by its exit code, its output and the files
 * it leaves. Some tests start the command itself, others a launch probe on a small page built with
 * Vite, whose window title tells its state. Every test gets its own temporary folder, which is
 * also the children's working directory, so relative names in arguments and variables land there.
 * Started children are kept in a shared list, so that the clean-up can stop them before it removes
 * the folder. The window tests add a virtual desktop and press keys on it.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { expect, test } from '@playwright/test';
import { build } from 'vite';
import { encodeUtf8 } from '#core/text';
import { buildZipArchive } from '#core/zip/write';
import { browserPath } from '#tests/driver/browser';
import { pdfPageTexts } from '#tests/pdf-text';
import { sampleBoardFiles } from '../features/cam-workbench/sample/board';
import { drawing } from '../features/compare/fixtures/drawings';
import { VirtualDesktop } from './fixtures/virtual-desktop';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));
/**
 * Resolved to a full address here, because the children run in the temporary folder, from which a
 * bare `tsx` would not be found.
 */
const TSX = pathToFileURL(createRequire(import.meta.url).resolve('tsx')).href;

let folder: string;
const started: ChildProcess[] = [];

test.skip(process.platform !== 'linux', 'These tests control the display, which only Linux lets them do.');

test.beforeEach(() => {
  // The temporary folder may lie behind a symbolic link. A child sees its working directory by the
  // real path, and the tests compare printed paths exactly.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'orvane-test-')));
  // These are not real PDFs: the probe page shows the plain text, so 'one' in a title or package
  // tells which file arrived.
  for (const name of ['one', 'two']) writeFileSync(join(folder, `${name}.pdf`), name);
});

test.afterEach(async () => {
  // `kill` answers false for a child that has already exited. Those are left out, since their
  // 'exit' event would never come again and the wait would hang. `splice` also empties the list
  // for the next test.
  const running = started.splice(0).filter((child) => child.kill());
  await Promise.all(running.map((child) => once(child, 'exit')));
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

function startNode(args: string[], env: NodeJS.ProcessEnv) {
  // Passes on only what is needed to run. DISPLAY is left out on purpose of the caller's choice: a
  // child has no display unless the test names one.
  const { PATH, HOME, ORVANE_BROWSER } = process.env;
  const child = spawn(process.execPath, args, { cwd: folder, env: { PATH, HOME, ORVANE_BROWSER, ...env } });
  started.push(child);
  // Reads both streams while waiting for the exit, so a child with much output does not block on a
  // full pipe. The code is null if a signal ended the child.
  const result = Promise.all([text(child.stdout), text(child.stderr), once(child, 'exit')]).then(
    ([stdout, stderr]) => ({ stdout, stderr, code: child.exitCode }),
  );
  return { child, result };
}

const runCommand = (args: string[], env: NodeJS.ProcessEnv = {}) =>
  startNode([here('../../bin/orvane-pro.js'), ...args], env).result;

function runSelfTest(script: string, env: NodeJS.ProcessEnv = {}) {
  writeFileSync(join(folder, 'script.js'), script);
  return runCommand([], { TAVRICK_SELFTEST: 'script.js', ...env });
}

/** Answers a function that starts the shell on the probe page. */
async function buildProbe(env: NodeJS.ProcessEnv = {}) {
  const outDir = join(folder, 'page');
  await build({ configFile: false, logLevel: 'error', root: here('fixtures/probe-page'), build: { outDir } });
  // The page is built once, and each call starts another process on it with the same environment,
  // so several launches can share one data folder.
  return (...args: string[]) =>
    startNode(['--import', TSX, here('fixtures/launch-probe.ts'), browserPath() ?? '', outDir, ...args], env);
}

test('a self-test sees the started program, and 100 MB cross the bridge unchanged both ways', async () => {
  // SHAKE256 gives output of any length, so a short seed yields 100 MB that are the same on every
  // run and do not compress.
  const original = createHash('shake256', { outputLength: 100_000_000 }).update('seed').digest();
  writeFileSync(join(folder, 'big.pdf'), original);
  const { code, stdout, stderr } = await runSelfTest(
    `(async () => {
      const { bytes } = await native.readFile('big.pdf');
      const script = Object.assign(document.createElement('script'), { text: 'window.inlineRan = true' });
      document.head.append(script);
      return {
        saved: await native.saveFile({ name: 'copy.pdf', bytes }),
        refused: await native.openUrl('file:///etc/passwd').catch((error) => error.message),
        ready: document.body.dataset.ready,
        inlineRan: 'inlineRan' in window,
        gc: typeof gc,
      };
    })();`,
    { TAVRICK_TEST_DIR: 'saves', TAVRICK_SHOT: 'shot.png' },
  );
  // The second argument makes a failure show what the program printed.
  expect(code, stderr).toBe(0);
  expect(JSON.parse(stdout)).toEqual({
    saved: join(folder, 'saves', 'copy.pdf'),
    refused: 'Only http and https addresses can be opened.',
    ready: 'true',
    inlineRan: false,
    gc: 'function',
  });
  // Compares to a boolean, so a mismatch does not make the test runner print a difference of 100
  // MB.
  expect(readFileSync(join(folder, 'saves', 'copy.pdf')).equals(original)).toBe(true);
  // A PNG file starts with one byte that is not text, followed by the letters PNG.
  expect(readFileSync(join(folder, 'shot.png')).subarray(1, 4).toString()).toBe('PNG');
});

test('stored settings outlive a run in a named data folder; a script that throws, or no display, fails', async () => {
  const env = { ORVANE_DATA_DIR: 'data' };
  expect(await runSelfTest(`{ stored: (localStorage.note = 'kept') }`, env)).toMatchObject({
    code: 0,
    stdout: '{"stored":"kept"}\n',
  });
  // The error carries the note stored by the run before, so one message proves both that the
  // setting lasted and that a rejected script gives exit code 1.
  expect(await runSelfTest(`Promise.reject(new Error('note is ' + localStorage.note))`, env)).toMatchObject({
    code: 1,
    stdout: '',
    stderr: expect.stringContaining('note is kept'),
  });
  // With neither a script nor a batch flag this is an ordinary start, which needs a display that
  // the environment does not name.
  expect(await runCommand(['one.pdf'], env)).toMatchObject({ code: 1, stderr: expect.stringContaining('no display') });
});

test('a batch run packages the first page that differs, and fails on a protected drawing or a failed write', async () => {
  // The first page equals that of a.pdf and only the second has an added square, so the run must
  // look past an equal page.
  const changed = [{}, { squares: [{ x: 60, y: 60 }] }];
  const files = [drawing('a.pdf', [{}, {}]), drawing('b.pdf', changed), drawing('locked.pdf', changed, 'secret')];
  for (const { name, bytes } of await Promise.all(files)) writeFileSync(join(folder, name), bytes);
  const path = join(folder, 'a_QA_Package.zip');

  const refused = await runCommand(['--batch-ci', 'a.pdf', 'locked.pdf']);
  expect(refused).toMatchObject({ code: 1, stderr: expect.stringContaining('password-protected') });
  expect(existsSync(path)).toBe(false);

  // A folder in the place of the package makes the write fail. It is removed again before the run
  // that should succeed.
  mkdirSync(path);
  const unwritten = await runCommand(['--batch-ci', 'a.pdf', 'b.pdf']);
  expect(unwritten).toMatchObject({ code: 1, stdout: '', stderr: expect.stringContaining('a_QA_Package.zip') });
  rmSync(path, { recursive: true });

  const scheduleOf = (file: string) => String(execFileSync('unzip', ['-p', file, '*.csv']));
  expect(await runCommand(['--batch-ci', 'a.pdf', 'b.pdf'])).toMatchObject({ code: 0, stdout: `${path}\n` });
  expect(scheduleOf(path)).toMatch(/\r\n1,added,.*,Open,/);

  // A different result must not replace the existing package, so it goes to a name ending in _2.
  // Repeating the first comparison at the end gives the first path again, not a third name.
  const beside = join(folder, 'a_QA_Package_2.zip');
  writeFileSync(join(folder, 'unchanged.pdf'), readFileSync(join(folder, 'a.pdf')));
  expect((await runCommand(['--batch-ci', 'a.pdf', 'unchanged.pdf'])).stdout).toBe(`${beside}\n`);
  expect([path, beside].map((file) => scheduleOf(file).includes('added'))).toEqual([true, false]);
  expect((await runCommand(['--batch-ci', 'a.pdf', 'b.pdf'])).stdout).toBe(`${path}\n`);
});

test('a batch run compares two board archives, unless a layer cannot be read', async () => {
  const writeJob = (name: string, files: { name: string; text: string }[]) =>
    writeFileSync(
      join(folder, name),
      buildZipArchive(files.map((file) => ({ name: file.name, bytes: encodeUtf8(file.text) }))),
    );
  // The name with an umlaut checks that such letters survive the arguments, the package name and
  // the report.
  writeJob('träger.zip', sampleBoardFiles('A'));
  writeJob('b.zip', sampleBoardFiles('B'));
  // Everything in revision B is readable here except the one extra layer, so the refusal can only
  // come from that.
  writeJob('damaged.zip', [...sampleBoardFiles('B'), { name: 'bottom.gbl', text: 'Not found' }]);

  const refused = await runCommand(['--batch-ci', 'träger.zip', 'damaged.zip']);
  expect(refused).toMatchObject({ code: 1, stderr: expect.stringContaining('Could not read bottom.gbl') });

  const { code, stdout } = await runCommand(['--batch-ci', 'träger.zip', 'b.zip']);
  expect([code, stdout]).toEqual([0, `${join(folder, 'träger_QA_Package.zip')}\n`]);
  expect(String(execFileSync('unzip', ['-p', stdout.trim(), '*.csv']))).toMatch(/added,.*\[GTL\] DRAW/);
  // Node otherwise stops a command whose output exceeds its default buffer limit, which a report
  // can do.
  const report = execFileSync('unzip', ['-p', stdout.trim(), '*Audit_Report.pdf'], { maxBuffer: Infinity });
  expect((await pdfPageTexts(new Uint8Array(report))).join(' ')).toMatch(
    /Rev A \(\d+\): träger\.zip, .*Rev B \(\d+\): b\.zip, /s,
  );
});

test('a batch run prints the path of its package, or says why there is none', async () => {
  const launch = await buildProbe({ ORVANE_DATA_DIR: 'data' });
  writeFileSync(join(folder, 'empty.pdf'), '');
  // Several runs at once, as a build server has them, do not get in each other's way.
  const [empty, absent, alsoEmpty] = await Promise.all(
    ['empty.pdf', 'absent.pdf', 'empty.pdf'].map((revB) => launch('--batch-ci', 'one.pdf', revB).result),
  );
  const failure = (reason: string) => ({ code: 1, stdout: '', stderr: expect.stringContaining(reason) });
  expect(empty).toMatchObject(failure('empty.pdf is empty.'));
  expect(alsoEmpty).toMatchObject(failure('empty.pdf is empty.'));
  expect(absent).toMatchObject(failure('No such file: absent.pdf'));
  expect(readdirSync(folder)).not.toContain('package.zip');

  const path = join(folder, 'package.zip');
  // The order matters: the first file is revision A and the second is B, hence 'two against one'.
  expect(await launch('--batch-ci', 'two.pdf', 'one.pdf').result).toMatchObject({ code: 0, stdout: `${path}\n` });
  expect(readFileSync(path, 'utf8')).toBe('two against one');
});

test.describe('the real window', () => {
  let desktop: VirtualDesktop;
  // A function, because `desktop` is assigned only in the `beforeEach` below.
  const launcher = () => buildProbe({ DISPLAY: desktop.display, ORVANE_DATA_DIR: 'data' });
  const hasRecovery = () => existsSync(join(folder, 'data', 'recovery'));

  test.beforeEach(async () => {
    desktop = await VirtualDesktop.start();
  });
  test.afterEach(() => desktop.stop());

  test('takes files from a second launch and a dialog, and asks before closing over unsaved work', async () => {
    const launch = await launcher();
    // Not awaited: this process keeps the window open, and its result is read only at the end of
    // the test.
    const first = launch('--compare', 'one.pdf', 'two.pdf');
    await desktop.expectInFront('A=one with B=two');
    writeFileSync(join(folder, 'three.pdf'), 'three');
    // The second launch hands its file to the running window and exits with 0, while the window
    // stays with the first process.
    expect(await launch('--compare', 'three.pdf').result).toMatchObject({ code: 0 });
    await desktop.expectInFront('A=three');

    // A browser would close the window, reload it, and open two more.
    desktop.xdotool('key', 'ctrl+w', 'F5', 'ctrl+shift+Delete', 'alt+shift+p', 'o');
    // Only the last key, o, should have an effect, which is to open the file dialog.
    await desktop.expectInFront('Pick a drawing');
    desktop.xdotool('key', 'ctrl+l');
    desktop.xdotool('type', join(folder, 'two.pdf'));
    // The chooser ignores Return until it has looked the name up.
    await expect(() => {
      desktop.xdotool('key', 'Return');
      expect(desktop.xdotool('getactivewindow', 'getwindowname')).toMatch(/A=three.*picked=two/);
    }).toPass({ timeout: 20_000 });

    // Both measures are below the least size of 980 by 600, so the shell must put the window back.
    desktop.xdotool('getactivewindow', 'windowsize', '500', '400');
    await desktop.expectInFront('width=980');

    desktop.xdotool('key', 'e');
    await desktop.expectInFront('edited');
    desktop.xdotool('key', 'alt+F4');
    await desktop.expectInFront('Unsaved changes');
    // Return takes the answer that has the focus, which keeps the window open with its edit.
    // Further down, Tab moves to the other answer first, and Return then leaves.
    desktop.xdotool('key', 'Return');
    await desktop.expectInFront('edited');
    expect(hasRecovery()).toBe(true);

    desktop.xdotool('key', 'alt+F4');
    await desktop.expectInFront('Unsaved changes');
    desktop.xdotool('key', 'Tab', 'Return');
    expect(await first.result).toMatchObject({ code: 0 });
    // The user chose to leave, so this run's copies are dropped with it.
    expect(hasRecovery()).toBe(false);
  });

  test('ends with a killed shell, and the next start finds the recovery folder and no lock', async () => {
    const launch = await launcher();
    const killed = launch();
    await desktop.expectInFront('recovered=0');
    desktop.xdotool('key', 'e');
    await desktop.expectInFront('edited');
    // SIGKILL cannot be handled, so the shell runs no clean-up of its own and the recovery copy
    // stays behind.
    killed.child.kill('SIGKILL');
    // Waits until the window has gone too, so that the next start does not meet the old one.
    await expect.poll(() => desktop.xdotool('search', '--name', 'edited')).toBe('');

    const next = launch();
    await desktop.expectInFront('recovered=1');
    desktop.xdotool('key', 'alt+F4');
    expect(await next.result).toMatchObject({ code: 0 });
    // The copy came from the killed run, and closing normally drops only a run's own copies.
    expect(hasRecovery(), 'nobody has given the copy up').toBe(true);
  });
});
