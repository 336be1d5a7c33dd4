import type { Point } from '#core/geometry';
import { MILS_PER_INCH, MM_PER_INCH, parseDecimal } from '#core/numbers';
import { type CAMParseOptions, type ForcedFormat, forcedFormat, stateUnits } from '../parse-options';
import {
  commentedDigits,
  commentedPlating,
  type DigitCounts,
  looksDecimal,
  looksLeftAligned,
  patternDigits,
  readDrillNumber,
  statedUnits,
  statedZeroMode,
} from './header';
import { centreByRadius, DrillMachine } from './machine';
import type { DrillLayer } from './types';

type Motion = 'drill' | 'move' | 'line' | 'clockwise' | 'anticlockwise';

const MOTIONS = new Map<number, Motion>([
  [0, 'move'],
  [1, 'line'],
  [2, 'clockwise'],
  [3, 'anticlockwise'],
  [5, 'drill'],
  [81, 'drill'],
]);
/** Cutter compensation and the like, which may share a line with a move. */
const PASSIVE_G_CODES = [40, 41, 42];
/** The cutter runs to the left or right of the path that is drawn. */
const COMPENSATING_G_CODES = [41, 42];

/** Feed, speed and the other tool parameters may stand before the diameter. */
const TOOL_DEFINITION = /^T(\d+)(?:\s*[FSBHZ][\d.+-]*)*\s*C\s*([\d.]+)/;
/** Some writers give their tool sizes in comments only. */
const TOOL_COMMENT = /^;\s*(?:T(\d+)\s+)?HOLESIZE\s+(\d+)\.\s*=\s*([\d.]+).*\b(MILS|MM)\b/;
const SEQUENCE_NUMBER = /^N\d+\s*(?=[GMRTXY])/;
const REMARK = /[;(]/;
/** The tool goes down or up once the move on the same line is done. */
const CLOSING_PLUNGE = /M1[567]$/;
const LEADING_CODE = /^([GMT])(\d+)\s*/;
const REPEAT = /^R(\d+)\s*(?=[XY])/;
const WORD = /([XYIJA])\s*([+-]?[\d.]+)/g;
/** Canned text, or a code with a place that is not the origin: an offset, a pattern's repeat, a routed circle. */
const MOVES_HOLES = /^M9[78]|^[GMP]\d.*[XY]\s*[+-]?[0.]*[1-9]/;
/** M30, and the M00 and M02 that some writers end with. */
const END_CODE = /M30\b|^M0?[02]\W*$/;
const COORDINATE = /[XY]\s*[+-]?[\d.]/;
/** A diameter from this size up is in mils or micrometres. */
const THOUSANDTHS_FROM = { INCH: 2, METRIC: 100 };

/** Runs an Excellon program line by line, passing over whatever it does not know. */
class DrillProgram {
  private readonly machine: DrillMachine;
  private readonly forced: ForcedFormat;
  private readonly usesPlunge: boolean;
  private incremental: boolean;
  private inHeader = false;
  private formatKnown: boolean;
  private motion: Motion = 'drill';
  /** `plunged` is down without having cut yet. */
  private spindle: 'up' | 'plunged' | 'cutting' = 'up';
  /** Outside a header, a definition that coordinates follow loads its tool as well. */
  private justDefined?: number;
  /** A program without tool codes stops for each change, and takes the tools in the order of its comments. */
  private handTool?: number;

  constructor(
    private readonly lines: readonly string[],
    private readonly layer: DrillLayer,
    private readonly options: CAMParseOptions,
  ) {
    this.machine = new DrillMachine(layer, options.plated);
    this.forced = forcedFormat(options);
    this.incremental = options.coordType === 'I';
    this.formatKnown = options.zeroSuppression !== undefined || options.intDigits !== undefined;
    this.usesPlunge = lines.some((line) => line.includes('M15'));
    this.handTool = lines.some((line) => /^T\d/.test(line)) ? undefined : 1;
  }

  run(): void {
    // The unit may be stated after the tools whose sizes are in it.
    const units = statedUnits(this.lines.find((line) => !/^[;XY]/.test(line) && statedUnits(line)) ?? '');
    if (units) stateUnits(this.layer, units, this.options);
    for (const line of this.lines) {
      if (line.startsWith(';')) this.comment(line);
      else if (/^[XY]/.test(line) || !this.setting(line)) this.instruction(line);
    }
    const last = this.lines.findLast((line) => !line.startsWith(';') && (END_CODE.test(line) || COORDINATE.test(line)));
    this.layer.hasEndMark = END_CODE.test(last ?? '');
  }

  private comment(line: string): void {
    this.setDigits(commentedDigits(line));
    this.machine.plated = commentedPlating(line) ?? this.machine.plated;
    const tool = TOOL_COMMENT.exec(line);
    if (!tool) return;
    const [, code, ordinal, size, unit] = tool;
    if (unit === 'MM' && !this.layer.hasExplicitUnits) stateUnits(this.layer, 'METRIC', this.options);
    const inches = (parseDecimal(size) ?? 0) / (unit === 'MM' ? MM_PER_INCH : MILS_PER_INCH);
    this.machine.defineTool(Number(code ?? ordinal), inches / this.layer.toInches(1));
  }

  /** False when the line is not one of the header's kind. */
  private setting(line: string): boolean {
    const units = statedUnits(line);
    const incrementalSwitch = /^ICI\s*(?:,\s*(ON|OFF)|$)/.exec(line);
    const tool = TOOL_DEFINITION.exec(line);
    if (units) this.unitLine(line, units);
    else if (incrementalSwitch) this.setIncremental(incrementalSwitch[1] !== 'OFF');
    else if (tool) this.defineTool(Number(tool[1]), parseDecimal(tool[2]) ?? 0);
    else if (['M48', '%', 'M95'].includes(line)) {
      this.inHeader = line === 'M48';
      this.justDefined = undefined;
    } else return false;
    return true;
  }

  private unitLine(line: string, units: DrillLayer['units']): void {
    stateUnits(this.layer, units, this.options);
    this.setDigits(patternDigits(line));
    const zeroMode = statedZeroMode(line);
    if (!zeroMode || this.forced.zeroSuppression) return;
    this.layer.zeroSuppression = zeroMode;
    this.formatKnown = true;
  }

  private setDigits(digits?: DigitCounts): void {
    if (!digits) return;
    this.layer.hasExplicitFormat = true;
    if (!this.forced.digits) Object.assign(this.layer, digits);
  }

  private setIncremental(incremental: boolean): void {
    if (!this.forced.coordType) this.incremental = incremental;
  }

  private defineTool(id: number, size: number): void {
    this.machine.defineTool(id, size >= THOUSANDTHS_FROM[this.layer.units] ? size / 1000 : size);
    this.justDefined = this.inHeader ? undefined : id;
  }

  private selectTool(id: number): void {
    this.lift();
    this.machine.selectTool(id);
    this.motion = 'drill';
    this.justDefined = undefined;
  }

  private instruction(line: string): void {
    let rest = line;
    for (let code = LEADING_CODE.exec(rest); code && !rest.startsWith('G85'); code = LEADING_CODE.exec(rest)) {
      if (!this.obey(code[1], Number(code[2]))) break;
      rest = rest.slice(code[0].length);
    }
    const repeat = REPEAT.exec(rest);
    const hasPlace = repeat !== null || /^([XYIJ]\s*[+-]?[\d.]|G85)/.test(rest);
    // Of a nibbled circle (G84) only the hole at its centre is read.
    if (hasPlace ? rest.includes('G84') : MOVES_HOLES.test(rest)) this.layer.passedOver.add(line);
    if (!hasPlace) return;

    this.prepareForCoordinates();
    if (repeat) this.machine.drillRow(Number(repeat[1]), this.pointIn(rest, { x: 0, y: 0 }));
    else if (rest.includes('G85')) this.slot(rest.split('G85'));
    else this.travel(rest);
  }

  /** False for a code whose coordinates, if it has any, are no place to drill: an offset, a pattern, a text. */
  private obey(letter: string, code: number): boolean {
    const motion = letter === 'G' ? MOTIONS.get(code) : undefined;
    if (letter === 'G' && COMPENSATING_G_CODES.includes(code)) this.layer.passedOver.add(`G${code}`);
    if (letter === 'T') this.selectTool(code);
    else if (motion) this.motion = motion;
    else if (letter === 'G' && (code === 90 || code === 91)) this.setIncremental(code === 91);
    else if (letter === 'M' && code === 15) this.spindle = 'plunged';
    else if (letter === 'M' && (code === 16 || code === 17)) this.lift();
    else if (letter === 'M' && code === 0 && this.handTool && this.layer.hits.length > 0) this.handTool++;
    else return letter === 'G' && PASSIVE_G_CODES.includes(code);
    return true;
  }

  private lift(): void {
    if (this.spindle === 'plunged') this.machine.drill(this.machine.position);
    this.spindle = 'up';
  }

  private prepareForCoordinates(): void {
    if (this.handTool && this.layer.tools.has(this.handTool)) this.machine.selectTool(this.handTool);
    if (this.justDefined !== undefined) this.machine.selectTool(this.justDefined);
    this.justDefined = undefined;
    if (this.formatKnown) return;
    this.formatKnown = true;
    if (this.forced.zeroSuppression) return;
    if (looksDecimal(this.lines)) this.layer.zeroSuppression = 'D';
    else if (looksLeftAligned(this.lines, this.layer.units === 'METRIC')) this.layer.zeroSuppression = 'T';
  }

  /** Absolute in either coordinate mode. */
  private slot([start, end]: string[]): void {
    this.machine.position = this.pointIn(start, this.machine.position);
    this.machine.cutTo(this.pointIn(end, this.machine.position));
  }

  private travel(text: string): void {
    const { machine, motion } = this;
    const from = machine.position;
    const { X, Y, I, J, A } = this.wordsIn(text);
    const to = this.incremental ? { x: from.x + (X ?? 0), y: from.y + (Y ?? 0) } : { x: X ?? from.x, y: Y ?? from.y };
    // A file without plunge codes leaves it to the machine to go down for every cut.
    const isDown = this.spindle !== 'up' || !this.usesPlunge;
    if (motion === 'drill') {
      machine.drill(to);
    } else if (motion === 'move' || !isDown) {
      machine.position = to;
    } else {
      const clockwise = motion === 'clockwise';
      const centre = A ? centreByRadius(from, to, A, clockwise) : { x: from.x + (I ?? 0), y: from.y + (J ?? 0) };
      if (motion === 'line') machine.cutTo(to);
      else machine.cutArcTo(to, centre, clockwise);
      this.spindle = 'cutting';
    }
  }

  private wordsIn(text: string): Partial<Record<string, number>> {
    const words: Partial<Record<string, number>> = {};
    for (const [, letter, number] of text.matchAll(WORD)) words[letter] ??= readDrillNumber(number, this.layer);
    return words;
  }

  private pointIn(text: string, fallback: Point): Point {
    const { X = fallback.x, Y = fallback.y } = this.wordsIn(text);
    return { x: X, y: Y };
  }
}

function statementsOf(written: string): string | string[] {
  const line = written.trim().replace(SEQUENCE_NUMBER, '');
  if (line.startsWith(';')) return line;
  const remarkAt = line.search(REMARK);
  // A remark on a unit line often gives the number format; one on a tool or a hole may name another unit.
  const code = remarkAt > 0 && /^[TXYG]/.test(line) ? line.slice(0, remarkAt).trim() : line;
  const plungeAt = code.search(CLOSING_PLUNGE);
  return plungeAt > 0 ? [code.slice(0, plungeAt), code.slice(plungeAt)] : code;
}

export function runDrillProgram(text: string, layer: DrillLayer, options: CAMParseOptions): void {
  const lines = text
    .toUpperCase()
    .split(/[\r\n]+/)
    .flatMap(statementsOf);
  new DrillProgram(lines, layer, options).run();
}
