import { parseDecimal } from '#core/numbers';
import type { ZeroMode } from './parse-options';

/** No board is this large in any unit; such a number is damage, and would overflow the geometry. */
const LARGEST_COORDINATE = 1e12;

const POWERS_OF_TEN = Array.from({ length: 23 }, (_, exponent) => Number(`1e${exponent}`));
const powerOfTen = (exponent: number): number => POWERS_OF_TEN[exponent] ?? 10 ** exponent;

export const zeroIfAbsurd = (value: number): number => (Math.abs(value) < LARGEST_COORDINATE ? value : 0);

/** Dividing by an exact power of ten gives the very number that the decimal text would. */
export function shiftPoint(digits: number, decimals: number): number {
  return zeroIfAbsurd(decimals < 0 ? digits * powerOfTen(-decimals) : digits / powerOfTen(decimals));
}

/** How many of the `written` digits of a number without a point are decimals. */
export function impliedDecimals(written: number, intDigits: number, decDigits: number, mode: ZeroMode): number {
  if (mode === 'D') return 0;
  return mode === 'T' ? written - intDigits : decDigits;
}

/** A Gerber or Excellon coordinate; 0 when it cannot be read. */
export function parseFixedNumber(text: string, intDigits: number, decDigits: number, mode: ZeroMode): number {
  const digits = text.replace(/[+-]/g, '');
  const decimals = digits.includes('.') ? 0 : impliedDecimals(digits.length, intDigits, decDigits, mode);
  const value = shiftPoint(parseDecimal(digits) ?? 0, decimals);
  return text.startsWith('-') ? 0 - value : value;
}
