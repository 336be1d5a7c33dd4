/** The settings that the sheets were drawn and compared with. Some can be changed without a redraw. */
import { SLOTS, type Slot } from '#core/slots';
import type { CAMLayerEntry } from '#engines/cam';
import { getParseOptions } from '../state/parsing';
import { featureToleranceMils } from '../state/rules';
import { CAMState, copySettings } from '../state/state';
import { shownSheets } from './sheets';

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

/** The unit system, which is also that of every readout, matters only to a file that states no unit. */
function readingOf({ id, explicitUnits }: CAMLayerEntry, slot: Slot): string {
  return JSON.stringify([id, { ...getParseOptions(slot), defaultUnits: explicitUnits || CAMState.unitSystem }]);
}

/** Sorted, so that a swap changes nothing. */
function presentBasis(): string {
  const pages = shownSheets()?.pages ?? [];
  const readings = SLOTS.flatMap((slot) => pages.flatMap((page) => page[slot].map((layer) => readingOf(layer, slot))));
  return JSON.stringify([copySettings(SHEET_SETTINGS), readings.sort()]);
}

export function describeSheetSettings(): string[] {
  const sheets = shownSheets();
  if (!sheets?.stats.length) return [];
  const tolerance = `Feature tolerance ${featureToleranceMils()} mil`;
  const isCentred = Object.values(sheets.framing.offsets).some(({ dxIn, dyIn }) => dxIn !== 0 || dyIn !== 0);
  return isCentred ? [tolerance, 'Rev B centred on Rev A'] : [tolerance];
}

let drawnWith = '';

export function recordSheetBasis(): void {
  drawnWith = presentBasis();
}

export const areSheetsOutdated = (): boolean => shownSheets() !== null && drawnWith !== presentBasis();
