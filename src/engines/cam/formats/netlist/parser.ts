/*
 * Turns the text of a test netlist into records, nets and bounds, one line at a time. Parameter
 * lines change the unit for the lines after them, a 999 line marks the end, and other lines are
 * tried as test points. Nets are grouped once all records are in, so the net table has rows only
 * after `parse` has run.
 */
import { groupBy } from '#core/collections';
import { emptyBox } from '#core/geometry';
import { includeSquare, orUnitSquare } from '../../geometry/bounds';
import type { CAMParseOptions } from '../parse-options';
import { compareNetlists } from './compare';
import {
  declaredUnits,
  type IPCTestRecord,
  mentionedUnits,
  type Netlist,
  type NetlistUnits,
  parseTestRecord,
} from './records';

export interface NetTableRow {
  net: string;
  totalNodes: number;
  /** "J1-1, U1-4" */
  pins: string;
  /**
   * The counts may overlap: a through-hole record marked as a mid point adds to both `thruCount`
   * and `viaCount`.
   */
  smtCount: number;
  thruCount: number;
  viaCount: number;
}

const CUST_CODES: Record<NetlistUnits, number> = { MILS: 0, MM: 1, IN: 2 };
const END_OF_JOB = '999';
const SMALLEST_NODE_INCHES = 0.02;

function netRow(net: string, records: IPCTestRecord[]): NetTableRow {
  const count = (test: (record: IPCTestRecord) => boolean): number => records.filter(test).length;
  return {
    net,
    totalNodes: records.length,
    pins: records
      .filter(({ refDes }) => refDes !== '' && refDes !== 'VIA')
      .map(({ refDes, pin }) => (pin ? `${refDes}-${pin}` : refDes))
      .join(', '),
    smtCount: count(({ type }) => type === 'SMT'),
    thruCount: count(({ type }) => type === 'THRU'),
    viaCount: count(({ type, midPoint }) => midPoint || type === 'VIA'),
  };
}

/** Reads an IPC-D-356 bare-board test netlist into inches. No text makes it fail. */
export class IPCD356Parser implements Netlist {
  static readonly compareNetlists = compareNetlists;

  /** Emptied by `parse`. */
  raw: string;
  /** The unit of the file's numbers. */
  units: NetlistUnits = 'MILS';
  /**
   * Follows the file's own statements even when the caller forces another unit.
   */
  custCode = 0;
  records: IPCTestRecord[] = [];
  nets = new Map<string, IPCTestRecord[]>();
  bounds = emptyBox();
  /** The line 999 follows the last test point. Without it the file may be cut off. */
  hasEndMark = false;
  _parsed = false;
  private hasUnitsLine = false;

  constructor(
    content?: string | null,
    readonly options: CAMParseOptions = {},
  ) {
    this.raw = content ?? '';
  }

  parse(): this {
    // The text is dropped after the first pass, so a second call just hands back the results
    // already held.
    if (this._parsed) return this;
    const forced = this.forcedUnits();
    for (const line of this.raw.split(/[\r\n]+/)) {
      if (line.startsWith('P ')) this.readParameter(line);
      else if (line.trimStart().startsWith(END_OF_JOB)) this.hasEndMark = true;
      else this.addRecord(parseTestRecord(line, forced ?? this.units));
    }
    // Parameter lines overwrite the unit during the loop, so a forced one is put back here.
    this.units = forced ?? this.units;
    this.nets = groupBy(this.records, (record) => record.net);
    this.bounds = orUnitSquare(this.bounds);
    this._parsed = true;
    this.raw = '';
    return this;
  }

  /** Records and bounds are in inches already; this lets a netlist stand wherever the other two parses do. */
  toInches(value: number): number {
    return value;
  }

  /** The largest nets first. */
  getNetTable(): NetTableRow[] {
    // Sorting works on a fresh array, so the map keeps its order. Nets of equal size go by name.
    return [...this.nets]
      .map(([net, records]) => netRow(net, records))
      .sort((a, b) => b.totalNodes - a.totalNodes || a.net.localeCompare(b.net));
  }

  private forcedUnits(): NetlistUnits | undefined {
    const { forceUnits, units } = this.options;
    // Prefixing UNITS lets the caller's word pass through the same patterns as a file's line;
    // "metric" is caught by the fallback. A word that neither knows forces nothing.
    return forceUnits && units ? (declaredUnits(`UNITS ${units}`) ?? mentionedUnits(units)) : undefined;
  }

  private readParameter(line: string): void {
    const declared = declaredUnits(line);
    // A mere mention counts only until a UNITS line has been read; a later UNITS line still
    // replaces an earlier one.
    const units = declared ?? (this.hasUnitsLine ? undefined : mentionedUnits(line));
    if (!units) return;
    this.hasUnitsLine ||= declared !== undefined;
    this.units = units;
    this.custCode = CUST_CODES[units];
  }

  private addRecord(record?: IPCTestRecord): void {
    if (!record) return;
    // The largest dimension decides, with a floor: a point with no hole and a 0.01 inch pad counts
    // as 0.02, and half of that is passed on.
    const size = Math.max(record.holeDiaIn, record.rectWIn, record.rectHIn, SMALLEST_NODE_INCHES);
    includeSquare(this.bounds, record.xIn, record.yIn, size / 2);
    this.records.push(record);
    // A test point after a 999 line shows that the line did not close the data, so a new one is
    // needed.
    this.hasEndMark = false;
  }
}
