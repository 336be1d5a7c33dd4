import { statSync } from 'node:fs';
import type { LaunchView } from '#bridge/page';
import { isOpenableName } from '#core/file-kinds';
import { cleanPath } from '../files/paths';

const BATCH_SWITCH = '--batch-ci';

/** The first view that is asked for, in this order, wins. */
const VIEW_SWITCHES: readonly { view: LaunchView; switches: string[] }[] = [
  { view: 'edit', switches: ['--edit', '--studio', '--view=edit'] },
  { view: 'dxf', switches: ['--dxf', '--view=dxf'] },
  { view: 'cam', switches: ['--cam', '--view=cam'] },
  { view: 'compare', switches: ['--compare', '--view=compare', BATCH_SWITCH] },
];

export interface CommandLine {
  view: LaunchView | null;
  batch: boolean;
  /** Absolute paths. */
  files: string[];
  /** One line for each argument that was left out. */
  complaints: string[];
}

/** Says why an argument is no file that can be read. */
function complaintAbout(argument: string, folder: string): string | undefined {
  try {
    return statSync(cleanPath(argument, folder)).isFile() ? undefined : 'Not a file';
  } catch {
    return argument.startsWith('-') ? 'Unknown option' : 'No such file';
  }
}

/** Relative paths start from `folder`, the working folder of the launch. */
export function parseCommandLine(args: readonly string[], folder: string): CommandLine {
  const files: string[] = [];
  const complaints: string[] = [];
  for (const argument of args) {
    if (VIEW_SWITCHES.some(({ switches }) => switches.includes(argument))) continue;
    const complaint = complaintAbout(argument, folder);
    if (complaint) complaints.push(`${complaint}: ${argument}`);
    else if (isOpenableName(argument)) files.push(cleanPath(argument, folder));
    else complaints.push(`Unknown file type: ${argument}`);
  }
  const view = VIEW_SWITCHES.find(({ switches }) => switches.some((name) => args.includes(name)))?.view ?? null;
  // Half of a pair would be compared with whatever the other slot still holds.
  const named = args.filter((argument) => !argument.startsWith('-'));
  if (view === 'compare' && named.length === 2 && files.length === 1) {
    complaints.push(`Not opened without the other revision: ${files.pop()}`);
  }
  return { view, batch: args.includes(BATCH_SWITCH), files, complaints };
}
