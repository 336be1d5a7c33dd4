/*
 * Turns Gerber ADD commands into aperture definitions and lists them as a table in mils, inches
 * and millimetres. The four standard shapes take their sizes straight from the command. Any other
 * name is taken for a macro, whose picture is evaluated on first use and then kept. Units and
 * macros are read from the layer when a command is parsed, so both must be set by then.
 */
import { MILS_PER_INCH, MM_PER_INCH, parseDecimal, roundTo } from '#core/numbers';
import { secondSize } from '../../geometry/aperture-shape';
import { zeroIfAbsurd } from '../fixed-number';
import { evaluateMacro } from './macro';
import type { ApertureDef, ApertureType, GerberLayer } from './types';

export interface ApertureTableRow {
  dCode: string;
  code: number;
  type: ApertureType;
  shape: string;
  widthMils: number;
  heightMils: number;
  widthIn: number;
  heightIn: number;
  widthMM: number;
  heightMM: number;
  flashes: number;
  draws: number;
}

const DEFINITION = /^ADD(\d+)\s*([^\d,\s][^,]*)(?:,(.*))?$/s;
/**
 * Both are the same size, as 0.01 inch is 0.254 mm.
 */
const DEFAULT_SIZE = { IN: 0.01, MM: 0.254 };
const SHAPE_NAMES: Record<ApertureType, string> = { C: 'Circle', R: 'Rectangle', O: 'Obround', P: 'Polygon' };
/** The place of the hole's size among the parameters. */
const HOLE_AT: Record<ApertureType, number> = { C: 1, R: 2, O: 2, P: 3 };
const LARGEST_PLAUSIBLE_SIZE = 50;

const isStandardType = (word: string): word is ApertureType => Object.hasOwn(SHAPE_NAMES, word);

/** Also what a D-code stands for when it is selected without having been defined. */
export const defaultAperture = (code: number, units: GerberLayer['units']): ApertureDef => ({
  code,
  type: 'C',
  macroName: null,
  macroPrimitives: null,
  params: [DEFAULT_SIZE[units]],
  holeDia: 0,
  rotDeg: 0,
  flashes: 0,
  draws: 0,
});

/**
 * For a polygon the third parameter is the rotation and the fourth the hole: 0.06X8X45X0.02 gives
 * 45 degrees and a hole of 0.02. A missing hole counts as 0, which means none.
 */
function standardFields(type: ApertureType, params: number[]): Partial<ApertureDef> {
  return { type, params, holeDia: params[HOLE_AT[type]] ?? 0, rotDeg: type === 'P' ? (params[2] ?? 0) : 0 };
}

/** An old form, with two sizes for the hole. It is drawn round. A macro's sizes are not looked at: that makes its picture. */
export const hasRectangularHole = (aperture: ApertureDef): boolean =>
  aperture.macroName === null && aperture.holeDia > 0 && aperture.params[HOLE_AT[aperture.type] + 1] > 0;

/**
 * The type of a macro is only an estimate. A primitive 21 in the text, at the start of a line or
 * after an asterisk, decides before the name does, and a circle is the last resort.
 */
function guessType(macroName: string, macroText: string): ApertureType {
  if (/(^|\*)21\s*,/m.test(macroText) || /RECT|SQUARE/i.test(macroName)) return 'R';
  if (/OBROUND|OVAL|SLOT/i.test(macroName)) return 'O';
  return /OCT|HEX|POLY/i.test(macroName) ? 'P' : 'C';
}

/**
 * Only numbers with a decimal point count, which keeps primitive codes and flags out:
 * "21,1,0.06,0.03,0,0,0" gives 0.06 and 0.03.
 */
const sizesMentioned = (macroText: string): number[] =>
  (macroText.match(/(?<!\d)\d*\.\d+/g) ?? [])
    .map(Number)
    .filter((size) => size > 0 && size < LARGEST_PLAUSIBLE_SIZE)
    .slice(0, 2);

type MacroPicture = Pick<ApertureDef, 'macroPrimitives' | 'params'>;

/**
 * The measured extent of the picture comes first, and an extent of zero borrows the other one.
 * Without either, the call's values serve as sizes, then numbers found in the macro text, then the
 * default size.
 */
function macroPicture(text: string, callValues: number[], sizeOfNone: number[]): MacroPicture {
  const { primitives, maxW, maxH } = evaluateMacro(text, callValues);
  const sizes = callValues.length > 0 ? callValues : sizesMentioned(text);
  return {
    macroPrimitives: primitives.length > 0 ? primitives : null,
    params: maxW > 0 || maxH > 0 ? [maxW || maxH, maxH || maxW] : sizes.length > 0 ? sizes : sizeOfNone,
  };
}

/** A file may define thousands and use a few, so the picture is made when it is first looked at. */
function macroAperture(
  base: ApertureDef,
  macroName: string,
  callValues: number[],
  macros: GerberLayer['macros'],
): ApertureDef {
  // The text is fetched at once and only its evaluation waits. An unknown macro gets an empty
  // text, so its type rests on the name alone.
  const text = macros.get(macroName) ?? macros.get(macroName.toUpperCase()) ?? '';
  let made: MacroPicture | undefined;
  const picture = (): MacroPicture => {
    made ??= macroPicture(text, callValues, base.params);
    return made;
  };
  // The two getters replace the plain fields copied from base. Spreading or destructuring the
  // aperture runs them, and assigning to either throws, while flashes and draws stay ordinary
  // fields.
  return {
    ...base,
    type: guessType(macroName, text),
    macroName,
    get macroPrimitives() {
      return picture().macroPrimitives;
    },
    get params() {
      return picture().params;
    },
  };
}

/** Reads an ADD command; nothing when it is malformed. */
export function parseAperture(command: string, { units, macros }: GerberLayer): ApertureDef | undefined {
  const match = DEFINITION.exec(command);
  if (!match) return undefined;
  const [, code, typeWord, parameters = ''] = match;
  const name = typeWord.trim();
  const type = name.toUpperCase();
  // Pieces that give no number are dropped, so later values move up a place, and absurdly large
  // ones become 0.
  const values = parameters
    .split(/x/i)
    .flatMap((piece) => parseDecimal(piece) ?? [])
    .map(zeroIfAbsurd);
  const fallback = defaultAperture(Number(code), units);
  if (!isStandardType(type)) return macroAperture(fallback, name, values, macros);
  // The last entry must follow the spread: a command without values, such as ADD10C, would
  // otherwise keep an empty list instead of the default size.
  return { ...fallback, ...standardFields(type, values), params: values.length > 0 ? values : fallback.params };
}

function tableRow(aperture: ApertureDef, layer: GerberLayer): ApertureTableRow {
  // Reading params here evaluates the picture of a macro aperture, even one that is never drawn.
  const { code, type, macroName, params, flashes, draws } = aperture;
  const width = layer.toInches(params[0]);
  const height = layer.toInches(secondSize(aperture) ?? params[0]);
  return {
    dCode: `D${code}`,
    code,
    type,
    shape: macroName === null ? SHAPE_NAMES[type] : `Macro (${macroName})`,
    widthMils: roundTo(width * MILS_PER_INCH, 2),
    heightMils: roundTo(height * MILS_PER_INCH, 2),
    widthIn: roundTo(width, 4),
    heightIn: roundTo(height, 4),
    widthMM: roundTo(width * MM_PER_INCH, 3),
    heightMM: roundTo(height * MM_PER_INCH, 3),
    flashes,
    draws,
  };
}

export const apertureTable = (layer: GerberLayer): ApertureTableRow[] =>
  [...layer.apertures.values()].map((aperture) => tableRow(aperture, layer)).sort((a, b) => a.code - b.code);
