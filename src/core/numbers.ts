export const MM_PER_INCH = 25.4;
export const MILS_PER_INCH = 1000;
export const POINTS_PER_INCH = 72;

/** Rounds the exact binary value, a half away from zero; a negative value that rounds to zero keeps its sign. */
export const fixed = (value: number, decimals: number): string => value.toFixed(decimals);

export const roundTo = (value: number, decimals: number): number => Number(fixed(value, decimals));

/** The whole number a text begins with ("12px" is 12), or nothing when it begins otherwise. */
export function parseWhole(text: string): number | undefined {
  const value = Number.parseInt(text, 10);
  return Number.isNaN(value) ? undefined : value;
}

/** The finite number a text begins with, or nothing. */
export function parseDecimal(text: string): number | undefined {
  const value = Number.parseFloat(text);
  return Number.isFinite(value) ? value : undefined;
}

/** For a size or factor, where zero, a negative value and no number all mean "not given". */
export const positiveOr = (value: number | undefined, fallback: number): number =>
  value !== undefined && value > 0 ? value : fallback;

/** The middle value, or the lower of two. */
export const median = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[(values.length - 1) >> 1];
