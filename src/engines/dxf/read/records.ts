import { parseDecimal, parseWhole } from '#core/numbers';
import type { Vertex } from '../model/entities';
import { decodeUnicodeEscapes } from '../text/escape';
import { MAX_GROUP_CODE, PairScanner, parseNumberAt } from './pairs';
import { detached, Vocabulary } from './vocabulary';

/** Everything after this group describes another object, in codes that would be taken for the record's own. */
const EMBEDDED_OBJECT = 101;

const RADIUS = 40;
const isPlace = (code: number): boolean => (code >= 10 && code < 30) || code === RADIUS;

/**
 * Walks DXF text one record at a time: a code 0 pair and the pairs up to the next one. Only the places of the
 * current record's values are held, and a value is converted when it is asked for.
 *
 * Values are reached by group code, where the last of a code wins, or by position (`…At`) where order matters.
 */
export class RecordCursor {
  /** The upper-case type word; empty once the text has run out. */
  type = '';
  /** The number of pairs in the record, its type word aside. */
  length = 0;
  done = false;
  /** A coordinate or radius that was asked for since this was last cleared is no number. */
  hasMisreadPlace = false;
  /** Whether the text held any pair at all. */
  readonly hasPairs: boolean;

  private readonly scanner: PairScanner;
  private readonly codes: number[] = [];
  private readonly starts: number[] = [];
  private readonly ends: number[] = [];
  /** Entries left by earlier records are told apart by checking them against `codes`. */
  private readonly lastPosition = new Int32Array(MAX_GROUP_CODE + 1);
  private readonly typeWords: Vocabulary;
  private readonly names: Vocabulary;
  private pairWaits: boolean;
  /** Where the pairs of the current record's embedded object lie in the text; the start is 0 without one. */
  private embeddedStart = 0;
  private embeddedEnd = 0;

  constructor(private readonly source: string) {
    this.scanner = new PairScanner(source);
    this.typeWords = new Vocabulary(source, (word) => word.toUpperCase());
    this.names = new Vocabulary(source, decodeUnicodeEscapes);
    this.hasPairs = this.scanner.next();
    this.pairWaits = this.hasPairs;
    this.collectPairs();
    this.next();
  }

  next(): void {
    this.done = !this.pairWaits;
    this.type = this.done ? '' : this.typeWords.meaningAt(this.scanner.valueStart, this.scanner.valueEnd);
    this.pairWaits &&= this.scanner.next();
    this.collectPairs();
  }

  /** The object that the record carries after its own groups, as a record of the same type. */
  embedded(): RecordCursor | undefined {
    if (!this.embeddedStart) return undefined;
    return new RecordCursor(`0\n${this.type}${this.source.slice(this.embeddedStart, this.embeddedEnd)}`);
  }

  codeAt(position: number): number {
    return this.codes[position];
  }

  /** With the blanks at its ends, which count where a long text is cut into pieces. */
  rawAt(position: number): string {
    return detached(this.slice(position));
  }

  textAt(position: number): string {
    return detached(this.slice(position).trim());
  }

  numberAt(position: number): number | undefined {
    const value =
      parseNumberAt(this.source, this.starts[position], this.ends[position]) ?? parseDecimal(this.slice(position));
    if (value === undefined && isPlace(this.codes[position])) this.hasMisreadPlace = true;
    return value;
  }

  wholeAt(position: number): number | undefined {
    const plain = parseNumberAt(this.source, this.starts[position], this.ends[position]);
    return Number.isInteger(plain) ? plain : parseWhole(this.slice(position));
  }

  has(code: number): boolean {
    return this.find(code) >= 0;
  }

  text(code: number): string {
    const position = this.find(code);
    return position < 0 ? '' : this.textAt(position);
  }

  /** The name of a layer, block, style or linetype. Equal names share one string. */
  name(code: number): string {
    const position = this.find(code);
    return position < 0 ? '' : this.names.meaningAt(this.starts[position], this.ends[position]);
  }

  number(code: number, fallback = 0): number {
    const position = this.find(code);
    return position < 0 ? fallback : (this.numberAt(position) ?? fallback);
  }

  whole(code: number): number | undefined {
    const position = this.find(code);
    return position < 0 ? undefined : this.wholeAt(position);
  }

  /** Group 70. */
  flags(): number {
    return this.whole(70) ?? 0;
  }

  /** A point's y has the code of its x plus 10. */
  point(xCode: number): Vertex {
    return [this.number(xCode), this.number(xCode + 10)];
  }

  hasPoint(xCode: number): boolean {
    return this.has(xCode) || this.has(xCode + 10);
  }

  /** The first position from `from` on whose code is one of `codes`, or `length`. */
  seek(codes: readonly number[], from = 0): number {
    let position = from;
    while (position < this.length && !codes.includes(this.codes[position])) position++;
    return position;
  }

  /** The first position at which a group with this code holds this text, or `length`. */
  seekText(code: number, text: string): number {
    let position = this.has(code) ? 0 : this.length;
    while (position < this.length && (this.codes[position] !== code || this.textAt(position) !== text)) position++;
    return position;
  }

  /** Every number with this code in a range of positions. */
  numbers(code: number, from = 0, to = this.length): number[] {
    const values: number[] = [];
    for (let position = from; position < to; position++) {
      const value = this.codes[position] === code ? this.numberAt(position) : undefined;
      if (value !== undefined) values.push(value);
    }
    return values;
  }

  /** Every point with this code in a range of positions. */
  points(xCode: number, from = 0, to = this.length): Vertex[] {
    const points: Vertex[] = [];
    let x: number | undefined;
    for (let position = from; position < to; position++) {
      const code = this.codes[position];
      if (code === xCode) x = this.numberAt(position);
      if (code !== xCode + 10 || x === undefined) continue;
      points.push([x, this.numberAt(position) ?? 0]);
      x = undefined;
    }
    return points;
  }

  /** The vertices of a polyline in a range of positions, each with its bulge. */
  vertices(from = 0, to = this.length): Vertex[] {
    const vertices: Vertex[] = [];
    let vertex: Vertex | undefined;
    for (let position = from; position < to; position++) {
      const code = this.codes[position];
      const value = code === 10 || code === 20 || code === 42 ? this.numberAt(position) : undefined;
      if (value === undefined) continue;
      if (code === 10) {
        vertex = [value, 0, 0];
        vertices.push(vertex);
      } else if (vertex) {
        vertex[code === 20 ? 1 : 2] = value;
      }
    }
    // A list that grew by `push` holds spare room; its copy does not.
    return vertices.slice();
  }

  private find(code: number): number {
    const position = this.lastPosition[code];
    return position < this.length && this.codes[position] === code ? position : -1;
  }

  private slice(position: number): string {
    return this.source.slice(this.starts[position], this.ends[position]);
  }

  private collectPairs(): void {
    const { scanner } = this;
    let length = 0;
    this.embeddedStart = 0;
    for (; this.pairWaits && scanner.code !== 0; this.pairWaits = scanner.next()) {
      if (scanner.code === EMBEDDED_OBJECT) this.embeddedStart ||= scanner.valueEnd;
      if (this.embeddedStart) this.embeddedEnd = scanner.valueEnd;
      if (this.embeddedStart || scanner.code < 0) continue;
      this.codes[length] = scanner.code;
      this.starts[length] = scanner.valueStart;
      this.ends[length] = scanner.valueEnd;
      this.lastPosition[scanner.code] = length++;
    }
    this.length = length;
  }
}
