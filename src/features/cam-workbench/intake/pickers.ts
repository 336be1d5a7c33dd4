import type { NativeFile } from '#bridge/native';
import { isCamName, NAMED_CAM_EXTENSIONS } from '#core/file-kinds';
import { baseName } from '#core/file-names';
import type { Slot } from '#core/slots';
import { native } from '#platform/native';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { expandFiles, isZipName } from './expand';
import type { IntakeFile } from './intake-file';
import { addToRevision, type StagingResult, stageRevisions } from './staging';

const numbered = (family: string, last: number): string[] =>
  Array.from({ length: last }, (_, index) => `${family}${index + 1}`);

export const CAM_DIALOG_EXTENSIONS: readonly string[] = [
  ...NAMED_CAM_EXTENSIONS,
  ...numbered('gm', 3),
  'zip',
  'txt',
  ...numbered('g', 100),
  ...numbered('l', 100),
  ...numbered('gp', 32),
];

/** The second filter is for the tools whose extensions no list can hold. */
export const pickCAMFiles = (title: string, filterName: string): Promise<NativeFile[]> =>
  native.openFiles({
    title,
    multi: true,
    filters: [
      { name: filterName, extensions: CAM_DIALOG_EXTENSIONS },
      { name: 'All files', extensions: ['*'] },
    ],
  });

export async function pickAndAddSlot(slot: Slot): Promise<StagingResult | undefined> {
  const files = await pickCAMFiles(
    `Select 1 to 100+ CAM Layer Files (or .zip) for Revision ${slot}`,
    'PCB CAM Layer Files & ZIP (L1..L100, Gerber, Drill, IPC-D-356)',
  );
  return addToRevision(files, slot);
}

export async function readFromDisk(path: string, mattersIfLost: boolean): Promise<IntakeFile> {
  const file = await native.readFile(path).catch(() => null);
  return file ?? { name: baseName(path), path, problem: mattersIfLost ? 'the file could not be opened' : undefined };
}

const readFromFolder = (path: string): Promise<IntakeFile> => readFromDisk(path, isCamName(path) || isZipName(path));

/** Of a folder with its subfolders. More are not those of one board. */
const MOST_FILES = 2000;
const IS_HIDDEN = /[\\/]\./;

/** How deep a file lies in folders; in an archive it lies deeper than beside it. */
const depthOf = ({ path = '', archive }: IntakeFile): number =>
  (archive?.path ?? path).split(/[\\/]/).length + (archive ? 0.5 : 0);

/**
 * A subfolder or an archive may hold what is missing beside it, such as the drill files, or another copy of the same, or
 * of an older revision. So of equally named files those count that lie least deep.
 */
export function withoutDeeperCopies(files: readonly IntakeFile[]): IntakeFile[] {
  const least = new Map<string, number>();
  for (const file of files) least.set(file.name, Math.min(depthOf(file), least.get(file.name) ?? Infinity));
  return files.filter((file) => depthOf(file) === least.get(file.name));
}

/** Makes the CAM files of a folder the revision's whole stack. */
export async function pickFolderForSlot(slot: Slot): Promise<StagingResult | undefined> {
  const title = `Select CAM Folder (1–100+ Layer Files) for Revision ${slot}`;
  const folder = await native.pickFolder({ title, mode: 'all' });
  if (!folder) return undefined;
  const files = folder.files.filter((path) => !IS_HIDDEN.test(path.slice(folder.dir.length)));
  if (files.length > MOST_FILES) {
    showToast(`The folder holds ${files.length} files. Choose the one that holds the board.`);
    return undefined;
  }
  return whileBusy(async () => {
    const found = expandFiles(await Promise.all(files.map(readFromFolder)));
    if (found.files.length === 0) {
      showToast('No CAM layer files found in the selected folder.');
      return undefined;
    }
    return stageRevisions({ ...found, files: withoutDeeperCopies(found.files) }, slot, true);
  });
}
