/*
 * Reads from the start of a file what it states about its units, zero suppression and digits. The
 * layer is recognised first, because its category chooses the reader: netlist, drill, or Gerber
 * for everything else. A fact that the header leaves open comes back as null, so that callers can
 * tell it from a stated one.
 */
import { commentedDigits, statedUnits, statedZeroMode } from '../formats/excellon/header';
import { parseFormatStatement } from '../formats/gerber/parameters';
import { declaredUnits, mentionedUnits, type NetlistUnits } from '../formats/netlist/records';
import type { ZeroMode } from '../formats/parse-options';
import type { LayerMeta } from './layer-meta';
import { detectLayerType } from './layer-type';

/** What a file's header states about its numbers. */
export interface HeaderFacts {
  explicitUnits: NetlistUnits | null;
  explicitZeroSupp: ZeroMode | null;
  /** Integer and decimal digits, as "2.4". */
  explicitFormat: string | null;
}

export interface CAMHeaderInfo extends HeaderFacts {
  layerMeta: LayerMeta;
  /**
   * False also when the units are unknown, so it does not by itself mean inches.
   */
  isMetric: boolean;
}

const HEADER_LENGTH = 8192;

const netlistFacts = (header: string): HeaderFacts => ({
  explicitUnits: declaredUnits(header) ?? mentionedUnits(header) ?? null,
  explicitZeroSupp: null,
  explicitFormat: null,
});

function drillFacts(header: string): HeaderFacts {
  const units = statedUnits(header);
  const digits = commentedDigits(header);
  return {
    explicitUnits: units ? ({ METRIC: 'MM', INCH: 'IN' } as const)[units] : null,
    explicitZeroSupp: statedZeroMode(header) ?? null,
    explicitFormat: digits ? `${digits.intDigits}.${digits.decDigits}` : null,
  };
}

function gerberUnits(header: string): HeaderFacts['explicitUnits'] {
  // Millimetres are tested first, so a header with marks of both units counts as metric.
  if (/[%*]MOMM\*|\bG0*71\b/.test(header)) return 'MM';
  return /[%*]MOIN\*|\bG0*70\b/.test(header) ? 'IN' : null;
}

function gerberFacts(header: string): HeaderFacts {
  // The capture leaves out the delimiters: `%FSLAX24Y24*%` hands on `FSLAX24Y24`.
  const format = parseFormatStatement(/[%*](FS[^%*]*)\*/.exec(header)?.[1] ?? '');
  return {
    explicitUnits: gerberUnits(header),
    explicitZeroSupp: format?.zeroSuppression ?? null,
    explicitFormat: format ? `${format.digits.xInt}.${format.digits.xDec}` : null,
  };
}

export function inspectHeaderMetadata(filename?: string | null, text?: string | null): CAMHeaderInfo {
  const layerMeta = detectLayerType(filename, text);
  // The patterns above are written in capitals. The layer detection gets the text as it is, since
  // its file function pattern depends on case.
  const header = (text ?? '').slice(0, HEADER_LENGTH).toUpperCase();
  const { category } = layerMeta;
  const readFacts =
    category === 'netlist' || category === 'drill'
      ? { netlist: netlistFacts, drill: drillFacts }[category]
      : gerberFacts;
  const facts = readFacts(header);
  return { layerMeta, ...facts, isMetric: facts.explicitUnits === 'MM' };
}
