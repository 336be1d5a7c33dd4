import { mkdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import type {
  FileFilter,
  FolderPick,
  NativeFile,
  OpenFilesRequest,
  PickFolderRequest,
  SaveFileRequest,
  SaveManyRequest,
} from '#bridge/native';
import { isCamName, isPdfName } from '#core/file-kinds';
import { encodeUtf8 } from '#core/text';
import type { Dialogs } from '../desktop/dialogs';
import { LastFolder } from './last-folder';
import { cleanPath, pathInside, withExtension } from './paths';
import { listFiles, readRegularFile, statOrNull } from './reading';
import { replaceFile, saveBesideOthers } from './writing';

const PDF_FILTERS: readonly FileFilter[] = [{ name: 'PDF', extensions: ['pdf'] }];
/** A dialog that lists more would outgrow the screen. */
const MOST_NAMES_ASKED = 12;
const FOLDER_MODES = { pdf: isPdfName, cam: isCamName, all: () => true };
/** A release may have its drill files in a folder of their own. Whoever picks the home folder must not wait for all of it. */
const LEVELS_OF_ALL = 4;

/** The requests in which the user chooses a file or a folder. */
export class FileRequests {
  /** Also where a file came from that was chosen without a dialog. */
  private readonly openedFrom: LastFolder;
  private readonly savedTo: LastFolder;

  /** With `saveFolder`, every save goes there without a dialog. */
  constructor(
    private readonly dialogs: Dialogs,
    private readonly saveFolder: string | null,
    dataFolder: string,
  ) {
    this.openedFrom = new LastFolder(join(dataFolder, 'last-folder.txt'), homedir);
    this.savedTo = new LastFolder(join(dataFolder, 'last-save-folder.txt'), () => this.openedFrom.path);
  }

  async openFiles({ title = 'Open', multi = false, filters }: OpenFilesRequest = {}): Promise<NativeFile[]> {
    const offered = filters?.length ? filters : PDF_FILTERS;
    const paths = await this.dialogs.open({ title, multi, filters: offered, folder: this.openedFrom.path });
    if (paths.length > 0) this.openedFrom.path = dirname(paths[0]);
    const files = await Promise.all(paths.map(readRegularFile));
    return files.filter((file) => file !== null);
  }

  /** A file that was chosen without a dialog: on the command line, or in the recent list. */
  async readFile(path: string): Promise<NativeFile | null> {
    const file = await readRegularFile(path);
    if (file) this.openedFrom.path = dirname(file.path);
    return file;
  }

  async pickFolder({ title = 'Select Folder', mode = 'pdf' }: PickFolderRequest = {}): Promise<FolderPick | null> {
    const chosen = await this.dialogs.folder({ title, folder: this.openedFrom.path });
    if (!chosen) return null;
    const dir = cleanPath(chosen);
    // The folder of the other revision lies beside this one.
    this.openedFrom.path = dirname(dir);
    return { dir, files: await listFiles(dir, FOLDER_MODES[mode], mode === 'all' ? LEVELS_OF_ALL : 0) };
  }

  async saveFile({ name, bytes, filters = [], mark }: SaveFileRequest): Promise<string | null> {
    const folder = await this.unattendedFolder();
    if (folder && mark) return saveBesideOthers(pathInside(folder, name), bytes, encodeUtf8(mark));
    const path = folder ? pathInside(folder, name) : await this.askWhereToSave(name, filters);
    if (path) await replaceFile(path, bytes);
    return path;
  }

  async saveMany({ files, following = [] }: SaveManyRequest): Promise<string | null> {
    const unattended = await this.unattendedFolder();
    const folder = unattended ?? (await this.askForSaveFolder());
    if (!folder) return null;
    // A bad name is refused before anything is written.
    const writes = files.map(({ name, bytes }) => ({ path: pathInside(folder, name), bytes }));
    const paths = [...writes.map(({ path }) => path), ...following.map((name) => pathInside(folder, name))];
    if (!unattended && !(await this.mayReplace(paths))) return null;
    for (const { path, bytes } of writes) await replaceFile(path, bytes);
    return folder;
  }

  private async unattendedFolder(): Promise<string | null> {
    if (this.saveFolder) await mkdir(this.saveFolder, { recursive: true });
    return this.saveFolder;
  }

  private async askForSaveFolder(): Promise<string | null> {
    const title = 'Choose a folder to save the files in';
    const chosen = await this.dialogs.folder({ title, folder: this.savedTo.path });
    if (!chosen) return null;
    this.savedTo.path = cleanPath(chosen);
    return this.savedTo.path;
  }

  private async askWhereToSave(name: string, filters: readonly FileFilter[]): Promise<string | null> {
    const chosen = await this.dialogs.save({ title: 'Save', path: pathInside(this.savedTo.path, name), filters });
    if (!chosen) return null;
    this.savedTo.path = dirname(chosen);
    const path = withExtension(chosen, name, filters);
    // The dialog has asked about replacing the name as typed, not the completed one.
    return path === chosen || (await this.mayReplace([path])) ? path : null;
  }

  /** Asks once for all the files that exist already. */
  private async mayReplace(paths: readonly string[]): Promise<boolean> {
    const stats = await Promise.all(paths.map(statOrNull));
    const taken = paths.filter((_, at) => stats[at]).map((path) => basename(path));
    if (taken.length === 0) return true;
    const named = taken.slice(0, MOST_NAMES_ASKED).map((name) => `"${name}"`);
    if (taken.length > named.length) named.push(`${taken.length - named.length} more`);
    const isOne = taken.length === 1;
    return this.dialogs.confirm({
      title: isOne ? 'Replace file' : 'Replace files',
      message: `${named.join(', ')} already ${isOne ? 'exists' : 'exist'}.`,
      detail: `Replacing ${isOne ? 'it' : 'them'} will overwrite ${isOne ? 'its' : 'their'} contents.`,
      accept: 'Replace',
      decline: 'Cancel',
    });
  }
}
