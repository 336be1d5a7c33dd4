import { parseDecimal } from '#core/numbers';
import { zeroIfAbsurd } from '../fixed-number';
import type { CoordType, ZeroMode } from '../parse-options';
import type { StepRepeat } from './image';
import type { GerberFormat } from './types';

export interface FormatStatement {
  zeroSuppression?: ZeroMode;
  coordType?: CoordType;
  digits: Pick<GerberFormat, 'xInt' | 'xDec' | 'yInt' | 'yDec'>;
}

const FORMAT = /^FS([LTD])?([AI])?.*X(\d)(\d)Y(\d)(\d)/s;

/** Block apertures, knock-outs, and the statements for the whole image when they are not at their neutral values. */
const PICTURE_CHANGERS = [
  /^AB\s*D\d|^KO[CD]|^IP\s*NEG|^AS\s*AY/,
  /^(OF|IO|MI|IR)[AB\d\s.+-]*[1-9]/,
  /^SF(?!([AB]0*1(\.0*)?)*$)[AB]/,
];

/** Whether a statement that the reader does not apply would give another picture. Many writers state the neutral ones. */
export const changesPicture = (command: string): boolean => PICTURE_CHANGERS.some((pattern) => pattern.test(command));

export function parseFormatStatement(command: string): FormatStatement | undefined {
  const match = FORMAT.exec(command);
  if (!match) return undefined;
  const [xInt, xDec, yInt, yDec] = match.slice(3).map(Number);
  return {
    zeroSuppression: (['L', 'T', 'D'] as const).find((mode) => mode === match[1]),
    coordType: (['A', 'I'] as const).find((type) => type === match[2]),
    digits: { xInt, xDec, yInt, yDec },
  };
}

/** Nothing for a command that only ends a block. Any value may be left out; the steps are plain numbers. */
export function parseStepRepeat(command: string): StepRepeat | undefined {
  const numberAfter = (letter: string): number =>
    zeroIfAbsurd(parseDecimal(command.toUpperCase().split(letter)[1] ?? '') ?? 0);
  const [columns, rows] = ['X', 'Y'].map((letter) => Math.max(1, Math.trunc(numberAfter(letter))));
  const [stepX, stepY] = ['I', 'J'].map(numberAfter);
  return columns * rows > 1 ? { columns, rows, stepX, stepY } : undefined;
}
