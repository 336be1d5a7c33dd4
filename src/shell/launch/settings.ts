import { resolve } from 'node:path';

/** What the environment and the kind of run decide. Paths are absolute. */
export interface Settings {
  /** A batch or scripted run: no instance lock, no routing of files, no close guard, no diagnostics box. */
  automated: boolean;
  hasDisplay: boolean;
  /** Null when the run has none of its own choosing. */
  dataFolder: string | null;
  /** Where every save goes without a dialog. */
  saveFolder: string | null;
  selfTest: string | null;
  screenshot: string | null;
  updateAddress: string | null;
}

const pathOrNull = (value: string | undefined): string | null => (value ? resolve(value) : null);

export function readSettings(env: NodeJS.ProcessEnv, batch: boolean): Settings {
  const hasDisplay = ['darwin', 'win32'].includes(process.platform) || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);
  const testFolder = pathOrNull(env.TAVRICK_TEST_DIR);
  const selfTest = pathOrNull(env.TAVRICK_SELFTEST);
  const screenshot = pathOrNull(env.TAVRICK_SHOT);
  return {
    automated: batch || Boolean(testFolder || selfTest || screenshot),
    hasDisplay,
    dataFolder: pathOrNull(env.ORVANE_DATA_DIR),
    saveFolder: testFolder ?? (batch && !hasDisplay ? process.cwd() : null),
    selfTest,
    screenshot,
    updateAddress: env.ORVANE_UPDATE_URL || null,
  };
}
