import type { NativeFile } from '#bridge/native';
import { isCamName, NAMED_CAM_EXTENSIONS } from '#core/file-kinds';
import { baseName } from '#core/file-names';
import type { Slot } from '#core/slots';
import { detectLayerType } from '#engines/cam';
import { native } from '#platform/native';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { expandFiles, isZipName, mayBeCAMName } from './expand';
import type { IntakeFile } from './intake-file';
import { addToRevision, type StagingResult, stageUploadedCAMFiles } from './staging';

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

const isPlot = ({ name, text, problem }: IntakeFile): boolean =>
  !problem && !['drill', 'netlist'].includes(detectLayerType(name, text).category);

/** Beside loose layers an archive is a copy of them, or of an older revision; without any it is the job itself. */
async function readFolder(paths: readonly string[]): Promise<{ files: IntakeFile[]; passedOver: string[] }> {
  const readable = paths.filter(mayBeCAMName);
  const archives = readable.filter(isZipName);
  const loose = await Promise.all(readable.filter((path) => !isZipName(path)).map(readFromFolder));
  if (expandFiles(loose).files.some(isPlot)) return { files: loose, passedOver: archives.map(baseName) };
  return { files: [...loose, ...(await Promise.all(archives.map(readFromFolder)))], passedOver: [] };
}

/** Makes the CAM files of a folder the revision's whole stack. */
export async function pickFolderForSlot(slot: Slot): Promise<StagingResult | undefined> {
  const title = `Select CAM Folder (1–100+ Layer Files) for Revision ${slot}`;
  const folder = await native.pickFolder({ title, mode: 'all' });
  if (!folder) return undefined;
  return whileBusy(async () => {
    const { files, passedOver } = await readFolder(folder.files);
    if (expandFiles(files).files.length === 0) {
      showToast('No CAM layer files found in the selected folder.');
      return undefined;
    }
    const result = await stageUploadedCAMFiles(files, slot, true);
    return result && { ...result, leftOut: [...result.leftOut, ...passedOver] };
  });
}
