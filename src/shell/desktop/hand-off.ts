/** Hands addresses to the system browser and files to the file manager. */
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import open from 'open';
import { statOrNull } from '../files/reading';
import { runProgram } from './programs';

export const isWebAddress = (url: string): boolean => URL.canParse(url) && /^https?:$/.test(new URL(url).protocol);

/** Any other scheme could start a local program, so it is refused. */
export async function openInBrowser(url: string): Promise<void> {
  if (!isWebAddress(url)) throw new Error('Only http and https addresses can be opened.');
  await open(new URL(url).href);
}

async function selectInFileManager(path: string): Promise<boolean> {
  if (process.platform === 'darwin') return (await runProgram('open', ['-R', path])).code === 0;
  if (process.platform === 'win32') {
    // Explorer's exit code means nothing.
    await runProgram('explorer.exe', ['/select,', path]);
    return true;
  }
  const { code } = await runProgram('gdbus', [
    ...['call', '--session', '--dest', 'org.freedesktop.FileManager1'],
    ...['--object-path', '/org/freedesktop/FileManager1', '--method', 'org.freedesktop.FileManager1.ShowItems'],
    JSON.stringify([pathToFileURL(path).href]),
    '""',
  ]);
  return code === 0;
}

/** Shows the file selected, or failing that its folder. */
export async function revealFile(path: string): Promise<void> {
  if (await selectInFileManager(path).catch(() => false)) return;
  const folder = dirname(path);
  if ((await statOrNull(folder))?.isDirectory()) await open(folder);
}
