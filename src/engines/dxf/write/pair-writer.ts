import { fixed } from '#core/numbers';
import type { GroupPair, Vertex } from '../model/entities';
import { encodeUnicodeEscapes } from '../text/escape';

export const LENGTH_DECIMALS = 4;
export const ANGLE_DECIMALS = 2;

const LINE_END = '\r\n';
/** R2007: the first version whose text is UTF-8. */
export const FIRST_UNICODE_VERSION = 'AC1021';

/** The usual decimals where they say the value exactly, otherwise every digit: saving must not move anything. */
function exactDecimal(value: number, decimals: number): string {
  if (!Number.isFinite(value)) return fixed(0, decimals);
  const short = fixed(value, decimals);
  return Number(short) === value ? short : String(value);
}

/** Collects group pairs as DXF text and hands out the handles of its objects. */
export class PairWriter {
  private readonly lines: string[] = [];
  private lastHandle = 0;

  /** `version` is the `$ACADVER` being written. */
  constructor(readonly version: string) {}

  newHandle(): string {
    return (++this.lastHandle).toString(16).toUpperCase();
  }

  /** A value exactly as given, its blanks included. */
  verbatim(code: number, value: string): this {
    this.lines.push(`${code}${LINE_END}${value}${LINE_END}`);
    return this;
  }

  /** A text in the form this version stores. A line break would shift every pair after it. */
  encode(text: string): string {
    const line = text.replace(/[\r\n]+/g, ' ').trim();
    return this.version < FIRST_UNICODE_VERSION ? encodeUnicodeEscapes(line) : line;
  }

  text(code: number, value: string): this {
    return this.verbatim(code, this.encode(value));
  }

  groups(pairs: readonly GroupPair[] = []): this {
    for (const [code, value] of pairs) this.text(code, value);
    return this;
  }

  whole(code: number, value: number | boolean): this {
    return this.verbatim(code, String(Math.trunc(Number(value)) || 0));
  }

  real(code: number, value: number, decimals = LENGTH_DECIMALS): this {
    return this.verbatim(code, exactDecimal(value, decimals));
  }

  angle(code: number, degrees: number): this {
    return this.real(code, degrees, ANGLE_DECIMALS);
  }

  planePoint(xCode: number, [x, y]: Vertex): this {
    return this.real(xCode, x).real(xCode + 10, y);
  }

  point(xCode: number, place: Vertex, z = 0): this {
    return this.planePoint(xCode, place).real(xCode + 20, z, z ? LENGTH_DECIMALS : 1);
  }

  subclass(name: string): this {
    return this.verbatim(100, name);
  }

  /** Opens a record that belongs to the object with the handle `owner`. */
  object(type: string, owner: string, handle = this.newHandle()): this {
    // Dimension styles use group 5 for something else.
    return this.verbatim(0, type)
      .verbatim(type === 'DIMSTYLE' ? 105 : 5, handle)
      .verbatim(330, owner);
  }

  section(name: string, writeBody: () => void): this {
    this.verbatim(0, 'SECTION').verbatim(2, name);
    writeBody();
    return this.verbatim(0, 'ENDSEC');
  }

  toString(): string {
    return this.lines.join('');
  }
}

/** The owner of what nothing owns. */
export const NO_OWNER = '0';
