/*
 * Shows the file and question dialogs on Linux by running zenity or kdialog and reading what it
 * prints. Each program has its own `Dialogs` object, which turns a request into command-line
 * arguments. Both go through `show`, which reduces the exit code to printed text, null for a
 * cancelled dialog, or an error.
 */
import type { FileFilter } from '#bridge/native';
import { type Dialogs, pathIn, pathsIn, questionText } from './dialogs';
import { isInstalled, runProgram } from './programs';

const CANCELLED = 1;

/** What the dialog printed, or null when it was cancelled. */
async function show(program: string, args: string[]): Promise<string | null> {
  // Checked at each dialog, so a missing program rejects that request and not the start-up.
  if (!isInstalled(program)) throw new Error('File dialogs need zenity or kdialog. Please install one of them.');
  // In another character set, or one that is not installed, a dash in a title or a file's name keeps the dialog from showing.
  const { code, output } = await runProgram(program, args, { LC_ALL: 'C.UTF-8' });
  // A run that ends without an exit code counts as cancelled too.
  if (code === CANCELLED || code === null) return null;
  if (code !== 0) throw new Error(`${program} could not show its dialog (exit code ${code}).`);
  return output;
}

/** GTK matches case, and CAM tools write TOP.GTL as often as top.gtl. */
const anyCase = (text: string): string =>
  text.replace(/[a-z]/gi, (letter) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`);

function zenityFilter({ name, extensions }: FileFilter): string {
  const patterns = extensions.map((extension) => (extension === '*' ? '*' : `*.${anyCase(extension)}`));
  // The bar divides the name from its patterns, so one inside the name becomes a slash. `Copper`
  // with `gtl` gives `Copper | *.[gG][tT][lL]`.
  return `--file-filter=${name.replaceAll('|', '/')} | ${patterns.join(' ')}`;
}

const chooseWithZenity = (title: string, start: string, options: string[]) =>
  show('zenity', ['--file-selection', `--title=${title}`, `--filename=${start}`, ...options]);

const zenity: Dialogs = {
  async open({ title, multi, filters, folder }) {
    // One path a line is what `pathsIn` splits on; zenity's own separator is a bar.
    const several = multi ? ['--multiple', '--separator=\n'] : [];
    // The closing slash makes the dialog start inside the folder; without it the folder would be
    // taken as a file name in its parent.
    return pathsIn(await chooseWithZenity(title, `${folder}/`, [...several, ...filters.map(zenityFilter)]));
  },
  async save({ title, path, filters }) {
    return pathIn(await chooseWithZenity(title, path, ['--save', '--confirm-overwrite', ...filters.map(zenityFilter)]));
  },
  folder: async ({ title, folder }) => pathIn(await chooseWithZenity(title, `${folder}/`, ['--directory'])),
  async confirm(question) {
    const answer = await show('zenity', [
      '--question',
      '--no-markup',
      '--default-cancel',
      '--width=380',
      `--title=${question.title}`,
      `--text=${questionText(question)}`,
      `--ok-label=${question.accept}`,
      `--cancel-label=${question.decline}`,
    ]);
    // Accepting may print nothing, so an empty string still means yes and only null means no.
    return answer !== null;
  },
};

function kdialogFilter({ name, extensions }: FileFilter): string {
  const patterns = extensions.map((extension) => (extension === '*' ? '*' : `*.${extension}`));
  // Brackets enclose the patterns here, so the name loses its own: `Board (top)` with `gtl` gives
  // `Board top (*.gtl)`.
  return `${name.replace(/[()|]/g, '')} (${patterns.join(' ')})`;
}

const showKdialog = (title: string, args: string[]) => show('kdialog', [`--title=${title}`, ...args]);

const kdialog: Dialogs = {
  async open({ title, multi, filters, folder }) {
    const several = multi ? ['--multiple', '--separate-output'] : [];
    // kdialog takes all filters as one argument, one a line.
    const filter = filters.map(kdialogFilter).join('\n');
    return pathsIn(await showKdialog(title, [...several, '--getopenfilename', folder, filter]));
  },
  async save({ title, path, filters }) {
    return pathIn(await showKdialog(title, ['--getsavefilename', path, filters.map(kdialogFilter).join('\n')]));
  },
  folder: async ({ title, folder }) => pathIn(await showKdialog(title, ['--getexistingdirectory', folder])),
  async confirm(question) {
    const answer = await showKdialog(question.title, [
      `--warningyesno=${questionText(question)}`,
      `--yes-label=${question.accept}`,
      `--no-label=${question.decline}`,
    ]);
    return answer !== null;
  },
};

export function linuxDialogs(): Dialogs {
  // With neither program installed this still picks zenity, and `show` then rejects with the
  // advice to install one.
  const prefersKdialog = process.env.XDG_CURRENT_DESKTOP?.includes('KDE') || !isInstalled('zenity');
  return prefersKdialog && isInstalled('kdialog') ? kdialog : zenity;
}
