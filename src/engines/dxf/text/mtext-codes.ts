import { DEFAULT_WIDTH_FACTOR } from '../model/entities';

const MIN_WIDTH_FACTOR = 0.2;
const MAX_WIDTH_FACTOR = 3;

/** All that may stand before the first visible character, one piece at a time. */
const INVISIBLE = /\\([HW])(\d+(?:\.\d*)?|\.\d+)(x?);|\\[fFHWTQACcp][^;\\]*;|\\[PN~LlOoKk]|\^[IJM]|%%[uok]|[{}\s]/iy;

/**
 * The height (0 when none is known) and the width factor that the visible text of a raw MTEXT value starts with. A code
 * that comes later styles only a run, such as a stacked tolerance.
 */
export function extractMTextFormatting(
  raw: string,
  baseHeight: number,
  baseWidthFactor = DEFAULT_WIDTH_FACTOR,
): { height: number; widthFactor: number } {
  let format = { height: Math.max(0, baseHeight), widthFactor: baseWidthFactor };
  const outerGroups: (typeof format)[] = [];
  const pieces = new RegExp(INVISIBLE);
  for (let match = pieces.exec(raw); match; match = pieces.exec(raw)) {
    const [piece, code, digits, relative] = match;
    const value = Number(digits);
    if (piece === '{') outerGroups.push(format);
    else if (piece === '}') format = outerGroups.pop() ?? format;
    else if (code?.toUpperCase() === 'H' && value > 0)
      format = { ...format, height: relative ? format.height * value : value };
    else if (code && value > MIN_WIDTH_FACTOR && value < MAX_WIDTH_FACTOR) format = { ...format, widthFactor: value };
  }
  return format;
}
