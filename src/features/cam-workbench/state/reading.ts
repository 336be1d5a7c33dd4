/** The settings by which a board's files are read, drawn and compared. */
import type { Slot } from '#core/slots';
import type { CAMParseOptions } from '#engines/cam';
import { getParseOptions } from './parsing';
import { type CAMSettings, copySettings, perSlot } from './state';

/**
 * What decides the parsing of files, such as zero suppression, is not listed: it enters through
 * `options`.
 */
const SHEET_SETTINGS = [
  'renderMode',
  'mirrorX',
  'autoMirrorBottom',
  'invertPolarity',
  'stackCompareMode',
  'alignmentMode',
  'ipcClass',
  'customRules',
] as const;

export interface Reading {
  settings: Pick<CAMSettings, (typeof SHEET_SETTINGS)[number]>;
  options: Record<Slot, CAMParseOptions>;
}

/**
 * Each slot has its own units override, hence options per slot; copied settings stay put when
 * `CAMState` changes later.
 */
export const presentReading = (): Reading => ({
  settings: copySettings(SHEET_SETTINGS),
  options: perSlot(getParseOptions),
});
