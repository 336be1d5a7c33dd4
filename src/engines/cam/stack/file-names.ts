import { isCamName } from '#core/file-kinds';
import { baseName, withoutExtension } from '#core/file-names';

export const DRILL_EXTENSIONS = ['drl', 'xln', 'ncd', 'drd', 'exc', 'tap', 'rou'];
export const NETLIST_EXTENSIONS = ['ipc', 'd356', 'net'];

const REVISION_MARKER =
  /[_\s-]*(rev|revision|ver|version|v|slot)[_\s-]*[ab012]$|[_\s-]+(old|new|base|revised|orig|original|mod|modified|a|b)$/;

export const isCAMFileName = (filename?: string | null): boolean => isCamName((filename ?? '').trim());

/** The name without folder, extension and a closing revision marker, in lower case. */
export function normalizeBaseName(filename?: string | null): string {
  const stem = withoutExtension(baseName(filename ?? '').toLowerCase());
  return stem.replace(REVISION_MARKER, '').trim() || stem;
}
