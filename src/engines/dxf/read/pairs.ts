const MIN_GROUP_CODE = -5;
export const MAX_GROUP_CODE = 1071;
const MAX_CODE_LENGTH = 6;

const TAB = 9;
const LINE_FEED = 10;
const CARRIAGE_RETURN = 13;
const SPACE = 32;
const MINUS = 45;
const POINT = 46;
const ZERO = 48;
const NINE = 57;
const BYTE_ORDER_MARK = 0xfeff;

/** Up to here every power of ten is exact in a double. */
const POWERS_OF_TEN = Array.from({ length: 23 }, (_, exponent) => Number(`1e${exponent}`));

const isBlank = (char: number): boolean => char === SPACE || char === TAB || char === BYTE_ORDER_MARK;
const isLineBreak = (char: number): boolean =>
  char <= CARRIAGE_RETURN && (char === LINE_FEED || char === CARRIAGE_RETURN);

/**
 * A plain decimal, read without making a string of it. Dividing two exact integers rounds just as a full parser does;
 * for anything else (exponents, too many digits, other characters) the answer is nothing.
 */
export function parseNumberAt(text: string, start: number, end: number): number | undefined {
  let index = start;
  while (index < end && text.charCodeAt(index) === SPACE) index++;
  const isNegative = text.charCodeAt(index) === MINUS;
  if (isNegative) index++;
  let digits = 0;
  let mantissa = 0;
  let pointAt = -1;
  for (; index < end; index++) {
    const char = text.charCodeAt(index);
    if (char >= ZERO && char <= NINE) {
      mantissa = mantissa * 10 + (char - ZERO);
      digits++;
    } else if (char === POINT && pointAt < 0) {
      pointAt = digits;
    } else {
      return undefined;
    }
  }
  const decimals = pointAt < 0 ? 0 : digits - pointAt;
  if (digits === 0 || mantissa > Number.MAX_SAFE_INTEGER || decimals >= POWERS_OF_TEN.length) return undefined;
  const value = (isNegative ? -mantissa : mantissa) / POWERS_OF_TEN[decimals];
  // The same number, but an integer lies in the record itself, where the result of a division gets a cell of its own.
  const whole = value | 0;
  return Object.is(whole, value) ? whole : value;
}

/** The group code that a line holds, if it holds one. */
function parseCodeAt(text: string, lineStart: number, lineEnd: number): number | undefined {
  let start = lineStart;
  let end = lineEnd;
  while (start < end && isBlank(text.charCodeAt(start))) start++;
  while (end > start && isBlank(text.charCodeAt(end - 1))) end--;
  if (end - start > MAX_CODE_LENGTH) return undefined;
  const isNegative = text.charCodeAt(start) === MINUS;
  if (isNegative) start++;
  if (start >= end) return undefined;
  let size = 0;
  for (let index = start; index < end; index++) {
    const char = text.charCodeAt(index);
    if (char < ZERO || char > NINE) return undefined;
    size = size * 10 + (char - ZERO);
  }
  const code = isNegative ? -size : size;
  return code >= MIN_GROUP_CODE && code <= MAX_GROUP_CODE ? code : undefined;
}

/** Steps through the group pairs of DXF text. It finds its way back into step after a missing or stray line. */
export class PairScanner {
  code = 0;
  valueStart = 0;
  valueEnd = 0;
  private lineStart = 0;

  constructor(private readonly text: string) {}

  /** False at the end of the text. */
  next(): boolean {
    const { text } = this;
    while (this.lineStart < text.length) {
      const code = this.takePlainCode() ?? this.takeAnyCode();
      if (code === undefined) continue;
      const valueEnd = this.endOfLine(this.lineStart);
      // No record type is a number: this 0 was the value of a pair whose code is lost.
      if (code === 0 && this.isBareNumber(this.lineStart, valueEnd)) continue;
      this.code = code;
      this.valueStart = this.lineStart;
      this.valueEnd = valueEnd;
      this.lineStart = this.afterLineBreak(valueEnd);
      return true;
    }
    return false;
  }

  /** Nearly every code line is spaces and digits, which one pass can read. Any other line is left where it is. */
  private takePlainCode(): number | undefined {
    const { text } = this;
    let index = this.lineStart;
    let char = text.charCodeAt(index);
    while (char === SPACE) char = text.charCodeAt(++index);
    const digitsStart = index;
    let code = 0;
    for (; char >= ZERO && char <= NINE; char = text.charCodeAt(++index)) code = code * 10 + (char - ZERO);
    const digits = index - digitsStart;
    if (!isLineBreak(char) || digits === 0 || digits > MAX_CODE_LENGTH || code > MAX_GROUP_CODE) return undefined;
    this.lineStart = this.afterLineBreak(index);
    return code;
  }

  /** Moves past the line whatever it holds. The last line of the text is no code, for no value follows it. */
  private takeAnyCode(): number | undefined {
    const start = this.lineStart;
    const end = this.endOfLine(start);
    this.lineStart = this.afterLineBreak(end);
    return end < this.text.length ? parseCodeAt(this.text, start, end) : undefined;
  }

  private endOfLine(start: number): number {
    const { text } = this;
    let index = start;
    while (index < text.length && !isLineBreak(text.charCodeAt(index))) index++;
    return index;
  }

  private afterLineBreak(lineEnd: number): number {
    const isPair = this.text.charCodeAt(lineEnd) === CARRIAGE_RETURN && this.text.charCodeAt(lineEnd + 1) === LINE_FEED;
    return lineEnd + (isPair ? 2 : 1);
  }

  private isBareNumber(start: number, end: number): boolean {
    return this.text.charCodeAt(start) <= NINE && /^\s*-?\d+(?:\.\d+)?\s*$/.test(this.text.slice(start, end));
  }
}
