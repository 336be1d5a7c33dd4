/*
 * Holds the result of reading one drill program and turns it into a tool table. The parser passes
 * itself as the layer to runDrillProgram, which fills its units, tools, hits and slots in place.
 * So parse must run before the table is asked for, and the table converts from the file's unit
 * only at the end.
 */
import { groupBy } from '#core/collections';
import { emptyBox, pathLength } from '#core/geometry';
import { MILS_PER_INCH, MM_PER_INCH, roundTo } from '#core/numbers';
import { orUnitSquare } from '../../geometry/bounds';
import { type CAMParseOptions, startsMetric, type ZeroMode } from '../parse-options';
import { readDrillNumber } from './header';
import { runDrillProgram } from './program';
import type { DrillHit, DrillLayer, DrillSlot, ToolUsage } from './types';

export interface ToolTableRow {
  tCode: string;
  id: number;
  diaMils: number;
  diaIn: number;
  diaMM: number;
  hits: number;
  slots: number;
  /** From hit to hit in file order. */
  travelIn: number;
  travelMM: number;
}

/**
 * Each figure is rounded from the unrounded inches, so errors do not add up: a 0.8 mm tool gives
 * 31.5 mils, 0.0315 in and 0.8 mm.
 */
function toolRow({ id, diameter, hits, slots }: ToolUsage, path: DrillHit[], layer: DrillLayer): ToolTableRow {
  const inches = layer.toInches(diameter);
  const travel = layer.toInches(pathLength(path));
  return {
    tCode: `T${String(id).padStart(2, '0')}`,
    id,
    diaMils: roundTo(inches * MILS_PER_INCH, 2),
    diaIn: roundTo(inches, 4),
    diaMM: roundTo(inches * MM_PER_INCH, 3),
    hits,
    slots,
    travelIn: roundTo(travel, 2),
    travelMM: roundTo(travel * MM_PER_INCH, 1),
  };
}

/** Reads an Excellon drill or rout file. No text makes it fail. */
export class ExcellonParser implements DrillLayer {
  /** Emptied by `parse`. */
  raw: string;
  units: DrillLayer['units'];
  zeroSuppression: ZeroMode;
  intDigits?: number;
  decDigits?: number;
  hasExplicitUnits = false;
  hasExplicitFormat = false;
  hasEndMark = false;
  /** The number format is stated nowhere, and no pads bear it out. */
  isFormatGuessed = false;
  /**
   * The drill machine sets this map and toolMeta together, under the same tool number.
   */
  tools = new Map<number, number>();
  toolMeta = new Map<number, ToolUsage>();
  hits: DrillHit[] = [];
  slots: DrillSlot[] = [];
  repeated: DrillHit[] = [];
  passedOver = new Set<string>();
  bounds = emptyBox();
  _parsed = false;

  constructor(
    content?: string | null,
    readonly options: CAMParseOptions = {},
  ) {
    this.raw = content ?? '';
    this.units = startsMetric(options) ? 'METRIC' : 'INCH';
    this.zeroSuppression = options.zeroSuppression ?? 'L';
    // Left undefined when not given, so that number reading falls back to the default digits of
    // whatever unit the file turns out to state.
    this.intDigits = options.intDigits;
    this.decDigits = options.decDigits;
  }

  parse(): this {
    // A second run would find the text already emptied, so later calls keep the first result.
    if (this._parsed) return this;
    runDrillProgram(this.raw, this, this.options);
    this.bounds = orUnitSquare(this.bounds);
    this._parsed = true;
    this.raw = '';
    return this;
  }

  toInches(value: number): number {
    return this.units === 'METRIC' ? value / MM_PER_INCH : value;
  }

  getToolTable(): ToolTableRow[] {
    // Hits without a tool have the key null and appear in no row, while a tool without hits keeps
    // its row with zero travel.
    const hitsByTool = groupBy(this.hits, (hit) => hit.tool);
    return [...this.toolMeta.values()]
      .map((usage) => toolRow(usage, hitsByTool.get(usage.id) ?? [], this))
      .sort((a, b) => a.id - b.id);
  }

  _parseExcellonNumber(text: string, metric: boolean): number {
    return readDrillNumber(text, this, metric);
  }
}
