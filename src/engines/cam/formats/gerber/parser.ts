import { emptyBox } from '#core/geometry';
import { MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { includeSquare } from '../../geometry/bounds';
import { parseFixedNumber } from '../fixed-number';
import { type CAMParseOptions, defaultDigits, startsMetric } from '../parse-options';
import { type ApertureTableRow, apertureTable } from './apertures';
import { evaluateMacro } from './macro';
import { evaluateExpression } from './macro-expression';
import { Plotter } from './plotter';
import { mayBeGerber } from './recognise';
import { scanStatements } from './statements';
import type { ApertureDef, GerberCommand, GerberFormat, GerberLayer, Polarity } from './types';

const NOT_GERBER = 'Invalid or corrupt Gerber RS-274X format. Please provide a valid RS-274X or RS-274D layer.';

function initialFormat(options: CAMParseOptions): GerberFormat {
  const { int, dec } = defaultDigits(startsMetric(options));
  const { zeroSuppression = 'L', coordType = 'A', xInt = int, xDec = dec, yInt = int, yDec = dec } = options;
  return { zeroSuppression, coordType, xInt, xDec, yInt, yDec };
}

/** Reads one RS-274X or RS-274D layer, leniently. Every number stays in the file's own unit. */
export class GerberParser implements GerberLayer {
  /** Emptied by `parse`, so that a large stack keeps only its commands. */
  raw: string;
  units: GerberLayer['units'];
  hasExplicitUnits = false;
  hasExplicitFormat = false;
  hasEndMark = false;
  format: GerberFormat;
  apertures = new Map<number, ApertureDef>();
  macros = new Map<string, string>();
  commands: GerberCommand[] = [];
  layerPolarity: Polarity = 'DARK';
  passedOver = new Set<string>();
  /** Holds everything drawn, with some room to spare round oblong and very small pads. */
  bounds = emptyBox();
  _parsed = false;

  readonly _parseCoordinate = parseFixedNumber;
  readonly _evalMacroExpr = evaluateExpression;
  readonly _evaluateMacro = evaluateMacro;

  constructor(
    content?: string | null,
    readonly options: CAMParseOptions = {},
  ) {
    this.raw = content ?? '';
    this.units = startsMetric(options) ? 'MM' : 'IN';
    this.format = initialFormat(options);
  }

  /** Throws for foreign text (unless `allowEmpty` is set) and for a file that asks for absurdly many commands. */
  parse(): this {
    if (this._parsed) return this;
    if (!this.options.allowEmpty && !mayBeGerber(this.raw)) throw new Error(NOT_GERBER);
    const plotter = new Plotter(this, this.options);
    // Photoplotter tapes are padded with NULs, which does not make them foreign.
    const text = this.raw.replaceAll('\0', '');
    if (mayBeGerber(text)) scanStatements(text, this.format, plotter);
    plotter.finish();
    this._parsed = true;
    this.raw = '';
    return this;
  }

  toInches(value: number): number {
    return this.units === 'MM' ? value / MM_PER_INCH : value;
  }

  toMils(value: number): number {
    return this.toInches(value) * MILS_PER_INCH;
  }

  toMM(value: number): number {
    return this.units === 'MM' ? value : value * MM_PER_INCH;
  }

  getApertureTable(): ApertureTableRow[] {
    return apertureTable(this);
  }

  _updateBounds(x: number, y: number, margin = 0): void {
    includeSquare(this.bounds, x, y, margin);
  }
}
