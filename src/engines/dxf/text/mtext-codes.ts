import { DEFAULT_WIDTH_FACTOR } from '../model/entities';
import { cleanDXFText } from './clean';

const HEIGHT_CODE = /\\H(\d+(?:\.\d+)?|\.\d+)(x?);/i;
const WIDTH_CODE = /\\W(\d+(?:\.\d+)?|\.\d+)(x?);/i;
const MIN_WIDTH_FACTOR = 0.2;
const MAX_WIDTH_FACTOR = 3;

/** A code that comes after visible text styles only a run, such as a stacked tolerance. */
function leadingCode(raw: string, pattern: RegExp): { value: number; isRelative: boolean } | undefined {
  const match = pattern.exec(raw);
  if (!match || cleanDXFText(raw.slice(0, match.index))) return undefined;
  return { value: Number(match[1]), isRelative: match[2] !== '' };
}

/** The height (0 when none is known) and the width factor that a raw MTEXT value starts with. */
export function extractMTextFormatting(
  raw: string,
  baseHeight: number,
  baseWidthFactor = DEFAULT_WIDTH_FACTOR,
): { height: number; widthFactor: number } {
  let height = Math.max(0, baseHeight);
  const heightCode = leadingCode(raw, HEIGHT_CODE);
  if (heightCode && heightCode.value > 0) height = heightCode.isRelative ? height * heightCode.value : heightCode.value;
  const width = leadingCode(raw, WIDTH_CODE)?.value ?? 0;
  return { height, widthFactor: width > MIN_WIDTH_FACTOR && width < MAX_WIDTH_FACTOR ? width : baseWidthFactor };
}
