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

/** The words that all names begin with, as a board's layers do with its own name; empty when there are none. */
export function sharedName(filenames: readonly string[]): string {
  const [first = [], ...others] = filenames.map((name) => withoutExtension(name).split(/(?=[-_. ])/));
  const differing = first.findIndex((word, index) => others.some((words) => words[index] !== word));
  return first.slice(0, differing < 0 ? undefined : differing).join('');
}
