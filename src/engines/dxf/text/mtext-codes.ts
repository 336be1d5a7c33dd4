import { fixed } from '#core/numbers';
import { DEFAULT_WIDTH_FACTOR } from '../model/entities';

const MIN_WIDTH_FACTOR = 0.2;
const MAX_WIDTH_FACTOR = 3;

/** An x after the number makes it a share of the height before. Escaped signs are matched so that they are not taken for codes. */
const HEIGHT_OR_GROUP = /\\[\\{}]|[{}]|\\H(\d+(?:\.\d*)?|\.\d+)(x?);/gi;
const SHARE_DECIMALS = 9;

/** A raw MTEXT value with every height as a share of the one before, so that all of them follow the text's own. */
export function withRelativeHeights(raw: string, baseHeight: number): string {
  let height = baseHeight;
  const outerGroups: number[] = [];
  return raw.replace(HEIGHT_OR_GROUP, (piece: string, digits?: string, relative?: string) => {
    if (piece === '{') outerGroups.push(height);
    if (piece === '}') height = outerGroups.pop() ?? height;
    const stated = Number(digits);
    if (!(stated > 0)) return piece;
    const before = height;
    height = relative ? before * stated : stated;
    return relative ? piece : `\\H${fixed(stated / before, SHARE_DECIMALS).replace(/\.?0+$/, '')}x;`;
  });
}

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
