import { extensionOf, withoutExtension } from '#core/file-names';
import { saveFile } from '#ui/save-file';
import { showToast } from '#ui/toast';
import { CMP } from '../state';
import { setCompareStatus } from '../status';

const FILE_KINDS: Record<string, string> = { png: 'PNG Image', pdf: 'PDF Document', csv: 'CSV Table', txt: 'Text' };

export function announce(message: string): void {
  setCompareStatus(message);
  showToast(message);
}

/** A file name made of Rev A's and an ending. */
export const namedAfterRevA = (ending: string): string => `${withoutExtension(CMP.names.A) || 'drawing'}_${ending}`;

/** `caveat` follows the notice that the file was written. */
export async function saveExport(name: string, bytes: Uint8Array, caveat = ''): Promise<void> {
  const extension = extensionOf(name);
  await saveFile(
    { name, bytes, filters: [{ name: FILE_KINDS[extension], extensions: [extension] }] },
    { saved: (path) => `Saved ${path}${caveat && ` (${caveat})`}`, report: announce },
  );
}
