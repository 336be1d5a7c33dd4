/** Reads bills of materials and placement files, whose columns every program names and orders in its own way. */
import { MILS_PER_INCH, parseDecimal } from '#core/numbers';
import { UnitConverter } from '#engines/cam';
import type { BOMItem } from '../state/state';

const FIELDS = ['refDes', 'value', 'partNumber', 'pkg', 'x', 'y', 'side', 'status'] as const;

type Columns = Partial<Record<(typeof FIELDS)[number], number>>;

const placeHeadings = (axis: string): string =>
  'mid* center* centre* centroid* pos* position* location* coord* *pos *position *location *coord *coordinate * sym* ref*'.replaceAll(
    '*',
    axis,
  );

/** In small letters alone, the surest first. The column of one field is no other's. */
const HEADINGS: Record<(typeof FIELDS)[number], string> = {
  refDes:
    'refdes designator designators reference references referencedesignator referencedesignators ref refs parts part name',
  value: 'value val comment designation partvalue compvalue part name',
  partNumber:
    'partnumber partno mpn manufacturerpartnumber manufacturerpart mfrpartnumber mfgpartnumber lcscpart lcscpartnumber supplierpart supplierandref part parttype device compdevicetype libref',
  pkg: 'footprint package pcbfootprint pattern partdecal decal case comppackage',
  x: placeHeadings('x'),
  y: placeHeadings('y'),
  side: 'side layer tb boardside',
  status: 'status populated fitted dnp',
};
/** Of a list without headings. */
const USUAL_COLUMNS: Columns = { refDes: 0, partNumber: 1, value: 2, pkg: 3, x: 4, y: 5, status: 6 };
/** Nor do some placement files have any: "C1 12.70 20.32 90 100n C0603". */
const PLACEMENT = /^(\S+)[ \t]+([+-]?[\d.]+)[ \t]+([+-]?[\d.]+)[ \t]+[+-]?[\d.]+[ \t]+(\S+)[ \t]+(\S.*)$/gm;
const PLACEMENT_COLUMNS: Columns = { refDes: 0, x: 1, y: 2, value: 3, pkg: 4 };
/** Reports begin with a few lines about the job. */
const LAST_HEADING_ROW = 30;

const SEPARATORS = [',', ';', '\t'];
const LONGEST_RANGE = 1000;
const UNIT = /(?<![a-z])(mm|mils?|inch|in|um)(?![a-z])/i;
const UNIT_OF_ALL = /\bunits?(?: used)?\s*[:=]\s*(mm|mils?|inch|in|um)\b/i;
/** The largest first. */
const LIKELY_UNITS = ['in', 'mm', 'mils'];
/** In inches from the origin. Half-way between two of those units, so that a board of any usual size is read right. */
const FARTHEST_PART = 20;

/** A quoted field, in which a doubled quote is one quote, or a plain one; then what ends it. */
const fieldBefore = (separator: string): RegExp =>
  new RegExp(` *"((?:[^"]|"")*)" *(${separator}|\\r\\n?|\\n|$)|([^\\r\\n]*?)(${separator}|\\r\\n?|\\n|$)`, 'gy');

function readRows(text: string, separator: string): string[][] {
  const rows: string[][] = [[]];
  for (const [, quoted, afterQuoted, plain, afterPlain] of text.matchAll(fieldBefore(separator))) {
    const field = quoted?.replaceAll('""', '"') ?? plain.trim().replace(/^'(.*)'$/, '$1');
    rows[rows.length - 1].push(field.trim());
    if (/^[\r\n]*$/.test(afterQuoted ?? afterPlain)) rows.push([]);
  }
  return rows.filter((fields) => fields.some((field) => field !== ''));
}

/** Reports set their columns apart by blanks alone, which run from the headings through every row. */
function alignedRows(lines: readonly string[]): string[][] {
  const isGap = (at: number): boolean => lines.every((line) => (line[at] ?? ' ') === ' ');
  const [headings] = lines;
  const words = Array.from(headings, (_, at) => at).filter((at) => !isGap(at) && (at === 0 || isGap(at - 1)));
  // What has no heading of its own is the rest of a text with blanks in it.
  const starts = words.filter((start, index) => headings.slice(start, words[index + 1]).trim() !== '');
  return lines.map((line) => starts.map((start, column) => line.slice(start, starts[column + 1]).trim()));
}

function columnsUnder(headings: readonly string[]): Columns {
  const words = headings.map((heading) =>
    heading.toLowerCase().replace(/\(.*?\)|\[.*?\]|(?<![a-z])(mm|mils?|inch)(?![a-z])|[^a-z]/g, ''),
  );
  const columns: Columns = {};
  for (const field of FIELDS) {
    const taken = Object.values(columns);
    const isFree = (column: number): boolean => column >= 0 && !taken.includes(column);
    const column = HEADINGS[field]
      .split(' ')
      .map((word) => words.indexOf(word))
      .find(isFree);
    if (column !== undefined) columns[field] = column;
  }
  return columns;
}

interface Table {
  columns: Columns;
  rows: string[][];
  /** Of the places, as far as the headings or the lines before them state it. */
  unit?: string;
}

function findTable(text: string): Table | undefined {
  const lines = text.split(/\r\n?|\n/).filter((line) => line.trim() !== '');
  const layouts = [
    ...SEPARATORS.map((separator) => readRows(text, separator)).map((rows) => (index: number) => rows.slice(index)),
    (index: number) => alignedRows(lines.slice(index)),
  ];
  for (const rowsFrom of layouts) {
    for (let index = 0; index < Math.min(lines.length, LAST_HEADING_ROW); index++) {
      const [headings = [], ...rows] = rowsFrom(index);
      const columns = columnsUnder(headings);
      if (columns.refDes === undefined || Object.keys(columns).length < 2) continue;
      const [, unit] =
        UNIT.exec(headings[columns.x ?? -1] ?? '') ?? UNIT_OF_ALL.exec(lines.slice(0, index).join('\n')) ?? [];
      return { columns, rows, unit };
    }
  }
  return undefined;
}

function untitledTable(text: string): Table {
  const placements = Array.from(text.matchAll(PLACEMENT), ([, ...fields]) => fields);
  if (placements.length > 0) return { columns: PLACEMENT_COLUMNS, rows: placements };
  // A line of words is no part.
  const rows = readRows(text, ',').filter(([first]) => !/[^,;]\s/.test(first));
  return { columns: USUAL_COLUMNS, rows, unit: 'mils' };
}

/** Spreadsheets of many countries write a decimal comma. */
const numberIn = (field = ''): number | undefined =>
  parseDecimal(field.replace(/^([+-]?\d+),(\d+)(?!.*[.,])/, '$1.$2'));

/** The unit that keeps all parts on a board of a usual size. */
function likelyUnit({ rows, columns }: Table): string {
  const reach = Math.max(
    0,
    ...rows.flatMap((row) => [columns.x, columns.y].map((column = -1) => Math.abs(numberIn(row[column]) ?? 0))),
  );
  return LIKELY_UNITS.find((unit) => UnitConverter.toInches(reach, unit) <= FARTHEST_PART) ?? 'mils';
}

/** "R1-R4" is four parts. */
function partsFrom(name: string): string[] {
  const [, kind, first, lastKind, last] = /^([a-z]+)(\d+)-([a-z]+)(\d+)$/i.exec(name) ?? [];
  const count = Number(last) - Number(first) + 1;
  if (kind !== lastKind || !(count > 1 && count <= LONGEST_RANGE)) return [name];
  return Array.from({ length: count }, (_, index) => `${kind}${Number(first) + index}`);
}

/** Bills of materials list all parts of a kind in one row. */
const designatorsIn = (field: string): string[] =>
  field
    .split(/[\s,;]+/)
    .filter((name) => name !== '')
    .flatMap(partsFrom);

export function parseBOM(text: string): BOMItem[] {
  const table = findTable(text) ?? untitledTable(text);
  const { columns, rows } = table;
  const unit = table.unit ?? likelyUnit(table);
  return rows.flatMap((row) => {
    const fieldOf = (name: keyof Columns): string => row[columns[name] ?? -1] ?? '';
    const milsIn = (field: string): number | undefined => {
      const value = numberIn(field);
      return value === undefined
        ? undefined
        : UnitConverter.toInches(value, UNIT.exec(field)?.[1] ?? unit) * MILS_PER_INCH;
    };
    const side = /^b/i.test(fieldOf('side')) ? ' (bottom)' : '';
    const names = fieldOf('refDes').startsWith('#') ? [] : designatorsIn(fieldOf('refDes'));
    return names.map((refDes) => ({
      refDes,
      partNumber: fieldOf('partNumber') || '—',
      value: fieldOf('value') || '—',
      pkg: fieldOf('pkg') || 'SMD',
      xMil: milsIn(fieldOf('x')),
      yMil: milsIn(fieldOf('y')),
      status: (fieldOf('status') || 'Populated') + side,
    }));
  });
}
