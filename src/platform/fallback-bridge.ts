import type { FileFilter, NamedBytes, NativeFile } from '#bridge/native';
import { baseName } from '#core/file-names';
import { compareNatural } from '#core/text';
import { blobOf, bytesOf } from './blob';
import { chooseFiles, chosenFilesComing } from './file-chooser';
import type { NativeBridge } from './native';

const PDF_ONLY: readonly FileFilter[] = [{ name: 'PDF', extensions: ['pdf'] }];
const PICKED_FOLDER = 'Selected_Drawings';
const DOWNLOAD_LIFETIME_MS = 60_000;

/** The files of the last folder pick, by the made-up path under which `readFile` finds them again. */
let pickedFiles = new Map<string, File>();

function chooseMatching(filters: readonly FileFilter[], multiple: boolean): Promise<File[]> {
  const extensions = filters.flatMap((filter) => filter.extensions);
  const accept = extensions.includes('*') ? '' : extensions.map((extension) => `.${extension}`).join(',');
  return chooseFiles(accept, multiple);
}

const read = async (file: File, path = ''): Promise<NativeFile> => ({
  name: file.name,
  path,
  bytes: await bytesOf(file),
});

function download({ name, bytes }: NamedBytes): string {
  const href = URL.createObjectURL(blobOf(bytes));
  Object.assign(document.createElement('a'), { href, download: name }).click();
  setTimeout(() => URL.revokeObjectURL(href), DOWNLOAD_LIFETIME_MS);
  return name;
}

const nothing = async (): Promise<void> => {};

/** The bridge of a page in a plain browser: choosers for dialogs, downloads for saves, no recovery. */
export const fallbackBridge: NativeBridge = {
  platform: 'web',
  getPathForFile: async () => '',
  async openFiles({ filters = PDF_ONLY, multi = false } = {}) {
    const chosen = await chooseMatching(filters, multi);
    const files = Promise.all(chosen.map((file) => read(file)));
    chosenFilesComing.emit(files);
    return files;
  },
  async pickFolder() {
    const files = await chooseMatching(PDF_ONLY, true);
    if (files.length === 0) return null;
    // Numbered, so that a second pick of equally named files does not answer for the first.
    const dir = pickedFiles.size === 0 ? PICKED_FOLDER : `${PICKED_FOLDER}_${pickedFiles.size}`;
    const picked = new Map(files.map((file) => [`${dir}/${file.name}`, file]));
    pickedFiles = new Map([...pickedFiles, ...picked]);
    return { dir, files: [...picked.keys()].sort(compareNatural) };
  },
  async readFile(path) {
    const file = pickedFiles.get(path);
    return file ? read(file, path) : null;
  },
  saveFile: async (file) => download(file),
  writeFile: async (path, bytes) => download({ name: baseName(path), bytes }),
  async saveMany({ files }) {
    for (const file of files) download(file);
    return 'Downloads';
  },
  async openUrl(url) {
    if (/^https?:\/\//i.test(url)) window.open(url, '_blank', 'noopener');
  },
  copyText: (text) => navigator.clipboard.writeText(text),
  checkUpdate: async () => ({ status: 'unconfigured' }),
  quit: async () => window.close(),
  mtime: async () => 0,
  recWrite: async () => 0,
  recList: async () => [],
  recClear: nothing,
  reveal: nothing,
  setProgress: nothing,
  setBusyLock: nothing,
};
