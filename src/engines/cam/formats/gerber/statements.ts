import { impliedDecimals, shiftPoint } from '../fixed-number';
import type { GerberFormat } from './types';

/** The words of one statement. The scanner fills one such record over and over; an absent coordinate is NaN. */
export interface Words {
  gCodes: number[];
  /** D10 and above, else 0. */
  aperture: number;
  /** 1, 2 or 3 for D01, D02, D03, else 0. */
  operation: number;
  x: number;
  y: number;
  i: number;
  j: number;
}

export interface StatementHandler {
  /** The text between two percent signs. */
  parameters(block: string): void;
  words(words: Words): void;
  /** Follows the words of a statement that held a code by which files end. */
  stop(): void;
  /** A statement that draws, flashes or moves, and is too damaged to be obeyed. */
  unreadable(statement: string): void;
}

const code = (character: string): number => character.charCodeAt(0);
const [PERCENT, STAR, PLUS, MINUS, POINT, ZERO, NINE, SPACE, TILDE] = [...'%*+-.09 ~'].map(code);
const [D, G, I, J, M, N, X, Y] = [...'DGIJMNXY'].map(code);
const COMMENT = 4;
const FIRST_APERTURE = 10;
/** M02, and the M00 and M30 of older writers. */
const STOP_CODES = [0, 2, 30];
const LONGEST_OPERATION = 64;
const OPERATION = /[XY].*D0?[123]\s*$/is;
/** Some writers leave out the star that ends a comment. */
const PARAMETER_LINE = /[\r\n]%[A-Z]{2}/;
const ABSENT = Number.NaN;

/** White space, and the control characters and byte-order marks that files pick up on their way. */
const isBlank = (character: number): boolean => character <= SPACE || character > TILDE;

/** One pass over the characters with no substrings or patterns, as a layer may hold millions of statements. */
class Scanner {
  private position = 0;
  private readonly words: Words = {
    gCodes: [],
    aperture: 0,
    operation: 0,
    x: ABSENT,
    y: ABSENT,
    i: ABSENT,
    j: ABSENT,
  };
  /** The number last read: its digits as a signed whole number, their count, and how many stood before a point. */
  private digits = ABSENT;
  private digitCount = 0;
  private pointAfter = -1;
  private stops = false;

  constructor(
    private readonly text: string,
    private readonly format: GerberFormat,
  ) {}

  run(handler: StatementHandler): void {
    while (this.position < this.text.length) {
      const character = this.text.charCodeAt(this.position);
      if (isBlank(character)) {
        this.position++;
      } else if (character === PERCENT) {
        const start = ++this.position;
        handler.parameters(this.text.slice(start, this.skipPast('%')));
      } else {
        const start = this.position;
        if (this.readStatement()) {
          handler.words(this.words);
          if (this.stops) handler.stop();
        } else {
          this.skipStatement(start, handler);
        }
      }
    }
  }

  private skipStatement(start: number, handler: StatementHandler): void {
    const statement = this.text.slice(start, this.skipPast('*'));
    const parameterAt = statement.search(PARAMETER_LINE);
    if (parameterAt >= 0) this.position = start + parameterAt;
    else if (!this.words.gCodes.includes(COMMENT) && OPERATION.test(statement.slice(-LONGEST_OPERATION))) {
      handler.unreadable(statement.slice(-LONGEST_OPERATION).trim());
    }
  }

  /** Answers where the mark was, or the end of the text. */
  private skipPast(mark: string): number {
    const found = this.text.indexOf(mark, this.position);
    const end = found < 0 ? this.text.length : found;
    this.position = end + 1;
    return end;
  }

  /** False, with the position still inside the statement, for a comment or for text that is not made of words. */
  private readStatement(): boolean {
    const { words, text } = this;
    if (words.gCodes.length > 0) words.gCodes = [];
    this.stops = false;
    words.aperture = words.operation = 0;
    words.x = words.y = words.i = words.j = ABSENT;
    while (this.position < text.length) {
      const letter = text.charCodeAt(this.position);
      // Some writers leave out the star before a parameter block.
      if (letter === PERCENT) break;
      this.position++;
      if (letter === STAR) break;
      if (isBlank(letter)) continue;
      this.readNumber();
      if (!this.takeWord(letter)) return false;
    }
    return true;
  }

  private readNumber(): void {
    const { text } = this;
    let at = this.position;
    while (text.charCodeAt(at) === SPACE) at++;
    let sign = 1;
    let digits = 0;
    let count = 0;
    this.pointAfter = -1;
    for (; at < text.length; at++) {
      const character = text.charCodeAt(at);
      if (character >= ZERO && character <= NINE) {
        digits = digits * 10 + (character - ZERO);
        count++;
      } else if (character === MINUS) sign = -1;
      else if (character === POINT) this.pointAfter = count;
      // A blank ends the number (a comment may begin with a digit), but a line may be wrapped inside one.
      else if (character !== PLUS && character >= SPACE) break;
    }
    this.position = at;
    this.digits = digits === 0 ? 0 : sign * digits;
    this.digitCount = count;
  }

  private takeWord(letter: number): boolean {
    const { words, format, digits } = this;
    switch (letter) {
      case X:
        words.x = this.coordinate(format.xInt, format.xDec);
        return true;
      case Y:
        words.y = this.coordinate(format.yInt, format.yDec);
        return true;
      case I:
        words.i = this.coordinate(format.xInt, format.xDec);
        return true;
      case J:
        words.j = this.coordinate(format.yInt, format.yDec);
        return true;
      case D:
        // As 32-bit integers, which V8 stores in a command without a heap number of their own.
        if (digits >= FIRST_APERTURE) words.aperture = digits | 0;
        else if (digits >= 1 && digits <= 3) words.operation = digits | 0;
        return true;
      case G:
        // A comment may begin with a dash, which is no sign.
        words.gCodes.push(Math.abs(digits));
        return Math.abs(digits) !== COMMENT;
      case M:
        this.stops = this.digitCount > 0 && STOP_CODES.includes(digits);
        return true;
      default:
        // Sequence numbers mean nothing to the picture.
        return letter === N;
    }
  }

  private coordinate(intDigits: number, decDigits: number): number {
    const { digits, digitCount, pointAfter } = this;
    if (digitCount === 0) return ABSENT;
    if (pointAfter >= 0) return shiftPoint(digits, digitCount - pointAfter);
    // A number of full length has lost no zeros, whatever the mode. Some writers say "D" to mean just that.
    if (digitCount === intDigits + decDigits) return shiftPoint(digits, decDigits);
    return shiftPoint(digits, impliedDecimals(digitCount, intDigits, decDigits, this.format.zeroSuppression));
  }
}

/** `format` is consulted for every number, so the handler may change it on the way. */
export function scanStatements(text: string, format: GerberFormat, handler: StatementHandler): void {
  new Scanner(text, format).run(handler);
}
