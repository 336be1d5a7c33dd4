/** The settings that the sheets were drawn and compared with. Some can be changed without a redraw. */

import { MILS_PER_INCH } from '#core/numbers';
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import { compareNatural } from '#core/text';
import { type CAMLayerEntry, UnitConverter } from '#engines/cam';
import { unitSystem } from '#ui/unit-system';
import { alertsAreCurrent } from '../dfm/checks';
import { pointIn } from '../stack/feature-regions';
import { archiveOf } from '../state/layers';
import { presentReading, type Reading } from '../state/reading';
import { featureToleranceMils } from '../state/rules';
import { CAMState } from '../state/state';
import { changesBeside } from './left-out';
import { NO_OFFSET, type Offset, type Sheets, shownSheets } from './sheets';

/** The unit system, which is also that of every readout, matters only to a file that states no unit. */
function basisOf({ pages }: Sheets, { settings, options }: Reading): string {
  const readings = SLOTS.map((slot) =>
    pages.map((page) =>
      page[slot].map(({ id, explicitUnits }) => {
        // Taken out of the options so that a new default alters the entry of a bare file alone:
        // one that states its unit gives the same entry under either default. Everything else in
        // the options counts for every file.
        const { defaultUnits, ...forced } = options[slot];
        return [id, explicitUnits || defaultUnits, forced];
      }),
    ),
  );
  // Compared as text, so both readings need their keys in the same order.
  return JSON.stringify([settings, readings]);
}

/**
 * Two things make sheets outdated: checks that are wanted but not current, or a reading that
 * differs from the one they were drawn with. Both bases run over the shown pages, so layers staged
 * since make no difference here.
 */
export function areSheetsOutdated(): boolean {
  const sheets = shownSheets();
  if (!sheets) return false;
  const isUnchecked = sheets.stacks !== undefined && CAMState.runDFMOnCompare && !alertsAreCurrent();
  return isUnchecked || basisOf(sheets, sheets.reading) !== basisOf(sheets, presentReading());
}

/**
 * These tables have no entry for AUTO, so it has to be sorted out before the lookup.
 */
const FORCED_UNITS = { ENGLISH: 'inches', METRIC: 'millimetres' };
const ZEROS = { L: 'leading zeros', T: 'trailing zeros', D: 'a decimal point' };
const COORDINATES = { A: 'absolute', I: 'incremental' };

/** What overrules the files' own headers. */
function describeForcedReading(): string[] {
  const { zeroSuppression, coordFormat, coordMode } = CAMState;
  const units = SLOTS.flatMap((slot) => {
    const forced = CAMState[`unitsOverride${slot}`];
    return forced === 'AUTO' ? [] : `Rev ${slot} read in ${FORCED_UNITS[forced]}, whatever its files state`;
  });
  return [
    ...units,
    ...(zeroSuppression === 'AUTO' ? [] : [`Coordinates read with ${ZEROS[zeroSuppression]}`]),
    ...(coordFormat === 'AUTO' ? [] : [`Coordinates read in the format ${coordFormat}`]),
    ...(coordMode === 'AUTO' ? [] : [`Coordinates read as ${COORDINATES[coordMode]}`]),
  ];
}

/**
 * Keeps the order of the pages, and is empty while no sheets are shown.
 */
const comparedLayers = (slot: Slot): CAMLayerEntry[] => shownSheets()?.pages.flatMap((page) => page[slot]) ?? [];

/** The content of those files, page by page. */
export const comparedText = (slot: Slot): string =>
  comparedLayers(slot)
    .map(({ text }) => text)
    .join('');

/**
 * The separator keeps file borders in the comparison: 'ab', 'c' and 'a', 'bc' would both join to
 * 'abc' without it. No layers at all do not count as one content.
 */
export function areOfOneContent(): boolean {
  const [a, b] = SLOTS.map((slot) => comparedLayers(slot).map(({ text }) => text));
  return a.length > 0 && a.join('\0') === b.join('\0') && changesBeside().length === 0;
}

/** The archives come first: the members of two of them are often called the same. */
export function comparedFiles(slot: Slot): string[] {
  const layers = comparedLayers(slot);
  const names = new Set(layers.map(({ name }) => name));
  const archives = new Set(layers.flatMap((layer) => archiveOf(layer) ?? []));
  // Each group is sorted by itself, since one sort over both would mix archives with their
  // members.
  return [archives, names].flatMap((group) => [...group].sort(compareNatural));
}

function describeMove(slot: Slot, { dxIn, dyIn }: Offset): string[] {
  const move = pointIn(unitSystem(), dxIn, dyIn);
  return dxIn === 0 && dyIn === 0 ? [] : [`Rev ${slot} moved by ${move} to lie on Rev ${otherSlot(slot)}`];
}

/**
 * A slot without an offset falls back to NO_OFFSET, for which describeMove gives no line.
 */
export const describeMoves = (): string[] =>
  SLOTS.flatMap((slot) => describeMove(slot, shownSheets()?.framing.offsets[slot] ?? NO_OFFSET));

export function describeSheetSettings(): string[] {
  const sheets = shownSheets();
  if (!sheets?.stats.length) return [];
  // The tolerance is held in mils but formatted from inches: 2 mil goes in as 0.002.
  const tolerance = UnitConverter.format(featureToleranceMils() / MILS_PER_INCH, unitSystem());
  return [`Feature tolerance ${tolerance}`, ...describeMoves(), ...describeForcedReading()];
}
