import { createEvent } from '#core/events';
import { safeGet, safeSet } from '#platform/storage';
import { showToast } from './toast';

/** Mils and inches, or millimetres and micrometres: one choice for CAM, measuring, defect lists and reports. */
export type UnitSystem = 'english' | 'metric';

const STORAGE_KEY = 'qv_unit_system';

const NOTICES: Record<UnitSystem, string> = {
  english: 'Switched Engineering & CAM Units to IPC English (mils / in)',
  metric: 'Switched Engineering & CAM Units to IPC Metric (mm / µm)',
};

let system: UnitSystem | undefined;

const systemNamed = (word: string): UnitSystem =>
  ['metric', 'mm', 'um'].includes(word.toLowerCase()) ? 'metric' : 'english';

/** `preserveCalUnit`: a user calibration keeps the unit it was made in. */
export const unitSystemChanged = createEvent<{ preserveCalUnit: boolean }>();

export function unitSystem(): UnitSystem {
  system ??= systemNamed(safeGet(STORAGE_KEY, 'english'));
  return system;
}

export function setUnitSystem(word: string, silent = false, preserveCalUnit = false): void {
  system = systemNamed(word);
  safeSet(STORAGE_KEY, system);
  unitSystemChanged.emit({ preserveCalUnit });
  if (!silent) showToast(NOTICES[system]);
}

export const toggleUnitSystem = (): void => setUnitSystem(unitSystem() === 'english' ? 'metric' : 'english');
