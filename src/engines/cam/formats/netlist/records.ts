import { MM_PER_INCH } from '#core/numbers';

export type NetlistUnits = 'MILS' | 'MM' | 'IN';

/** One test point; lengths in inches. */
export interface IPCTestRecord {
  opCode: string;
  type: 'THRU' | 'SMT' | 'VIA' | 'TOOL';
  net: string;
  refDes: string;
  pin: string;
  midPoint: boolean;
  plated: boolean;
  holeDiaIn: number;
  access: string;
  xIn: number;
  yIn: number;
  rectWIn: number;
  rectHIn: number;
}

const NOMINAL_SIZE_INCHES = 0.025;

/** The disc as which a test point is drawn and compared. */
export const nodeDiameter = ({ holeDiaIn, rectWIn }: IPCTestRecord): number =>
  Math.max(holeDiaIn || NOMINAL_SIZE_INCHES, rectWIn || NOMINAL_SIZE_INCHES);

export interface Netlist {
  records: IPCTestRecord[];
  /** In the order of each net's first record. */
  nets: Map<string, IPCTestRecord[]>;
}

export const NOT_CONNECTED = 'N/C';

/** Conductors, adjacency lists, outlines and continuation lines are not test points. */
const TYPES = new Map<string, IPCTestRecord['type']>([
  ['317', 'THRU'],
  ['327', 'SMT'],
  ['307', 'VIA'],
  ['367', 'TOOL'],
]);

// A blank may stand for a plus sign or a leading zero.
const HOLE = /([DU]) {0,3}(\d+)([PU]?)/;
const ACCESS = /A\d\d/;
const POSITION_AND_SIZE = /X([+-]?) {0,6}(\d+) *Y([+-]?) {0,6}(\d+)(?: *X {0,3}(\d+)(?: *Y {0,3}(\d+))?)?/;
const DEFAULT_PAD_INCHES = 0.04;

/** The unit that a UNITS parameter names. */
export function declaredUnits(text: string): NetlistUnits | undefined {
  if (/UNITS\s+(CUST\s*1|MM|SI\b)/i.test(text)) return 'MM';
  if (/UNITS\s+(CUST\s*2|IN)/i.test(text)) return 'IN';
  return /UNITS\s+(CUST\s*0|MIL)/i.test(text) ? 'MILS' : undefined;
}

/** Weaker evidence: the word may as well be part of a job or footprint name. */
export function mentionedUnits(text: string): NetlistUnits | undefined {
  if (/METRIC/i.test(text)) return 'MM';
  return /ENGLISH/i.test(text) ? 'MILS' : undefined;
}

/** Nothing for a line of another kind. The names stand in fixed columns; the tail is read as free text. */
export function parseTestRecord(line: string, units: NetlistUnits): IPCTestRecord | undefined {
  const opCode = line.slice(0, 3);
  const type = TYPES.get(opCode);
  if (!type) return undefined;

  const inches = (digits: string): number =>
    units === 'MM' ? Number(digits) / 1000 / MM_PER_INCH : Number(digits) / 10_000;
  const [refDes, pin = ''] = line.slice(20, 31).split('-');
  const tail = line.slice(32);
  const [, holeLetter, hole = '0', plating] = HOLE.exec(tail) ?? [];
  const [, signX = '', x = '0', signY = '', y = '0', width, height = width] = POSITION_AND_SIZE.exec(tail) ?? [];
  return {
    opCode,
    type,
    net: line.slice(3, 17).trim() || NOT_CONNECTED,
    refDes: refDes.trim(),
    pin: pin.trim(),
    midPoint: line[31] === 'M',
    plated: holeLetter !== 'U' && plating !== 'U',
    holeDiaIn: inches(hole),
    access: ACCESS.exec(tail)?.[0] ?? 'A00',
    xIn: inches(signX + x),
    yIn: inches(signY + y),
    rectWIn: width ? inches(width) : DEFAULT_PAD_INCHES,
    rectHIn: height ? inches(height) : DEFAULT_PAD_INCHES,
  };
}
