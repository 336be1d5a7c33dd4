import { parseDecimal } from '#core/numbers';
import type { CoordType, ZeroMode } from '../parse-options';
import type { StepRepeat } from './image';
import type { GerberFormat } from './types';

export interface FormatStatement {
  zeroSuppression?: ZeroMode;
  coordType?: CoordType;
  digits: Pick<GerberFormat, 'xInt' | 'xDec' | 'yInt' | 'yDec'>;
}

const FORMAT = /^FS([LTD])?([AI])?.*X(\d)(\d)Y(\d)(\d)/s;
const STEP_REPEAT = /^SRX(\d+)Y(\d+)(?:I([+-]?[\d.]+))?(?:J([+-]?[\d.]+))?/i;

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

/** Nothing for a command that only ends a block. The steps are plain numbers, not in the coordinate format. */
export function parseStepRepeat(command: string): StepRepeat | undefined {
  const match = STEP_REPEAT.exec(command);
  if (!match) return undefined;
  const [columns, rows] = [match[1], match[2]].map((count) => Math.max(1, Number(count)));
  const [stepX, stepY] = [match[3], match[4]].map((step = '') => parseDecimal(step) ?? 0);
  return columns * rows > 1 ? { columns, rows, stepX, stepY } : undefined;
}
