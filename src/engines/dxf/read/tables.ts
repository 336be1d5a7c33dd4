/*
 * Fills a `DXFParser` with what the header and the tables declare: variables, units, layers, text
 * styles and linetypes. `readTableEntry` chooses the reader by record type and hands every type it
 * does not know to the dimension styles. Results go into maps keyed by name, so a later entry
 * replaces an earlier one with the same key.
 */
import { clamp } from '#core/geometry';
import { parseWhole } from '#core/numbers';
import type { DXFParser } from '../model/drawing';
import { DEFAULT_WIDTH_FACTOR, type GroupPair } from '../model/entities';
import { createLayer } from '../model/layers';
import { ACI } from '../model/palettes';
import { STYLE_VERTICAL } from '../model/tables';
import { INSUNITS_CODE_MAP, UNITS } from '../model/units';
import { type Defaults, groupsToCarry } from './common';
import type { RecordCursor } from './records';

const VARIABLE_NAME = 9;
const MIN_WIDTH_FACTOR = 0.4;
const MAX_WIDTH_FACTOR = 2;
/** The slant, and whether it is mirrored. */
const STYLE_GROUPS: Defaults = [
  [50, 0],
  [71, 0],
];

export function readHeader(record: RecordCursor, drawing: DXFParser): void {
  const { header } = drawing;
  // A variable is a name in group 9 followed by its value. Only the first group after the name is
  // kept, so a point variable keeps just its x. A name at the very end has no value and ends the
  // loop.
  for (let at = record.seek([VARIABLE_NAME]); at + 1 < record.length; at = record.seek([VARIABLE_NAME], at + 2)) {
    // Names are stored in upper case, and lookups have to use that form.
    header.set(record.textAt(at).toUpperCase(), record.textAt(at + 1));
  }
  // `$INSUNITS` wins whenever it has text, even "0", and a code outside the map is named mm. Only
  // without it does a `$MEASUREMENT` of 0 select inches. If neither applies, the drawing keeps the
  // units it had.
  const declared = header.get('$INSUNITS');
  if (declared) {
    drawing.insunitsCode = parseWhole(declared) ?? 0;
    drawing.unitName = INSUNITS_CODE_MAP[drawing.insunitsCode] ?? 'mm';
  } else if (parseWhole(header.get('$MEASUREMENT') ?? '') === 0) {
    drawing.insunitsCode = UNITS.in.code;
    drawing.unitName = 'in';
  }
}

function readLayer(record: RecordCursor, drawing: DXFParser): void {
  // The sign of the colour is the on/off switch: -7 is colour 7 on a layer that is off. A layer
  // without group 62 is white and on, but one whose group 62 yields no whole number counts as off.
  const color = record.has(62) ? record.whole(62) : ACI.WHITE;
  const layer = createLayer(
    record.name(2) || '0',
    color,
    record.name(6),
    true,
    record.whole(370),
    record.flags(),
    record.whole(420),
  );
  // The table has the last word, also on the layer of definition points.
  const isOff = color === undefined || color < 0;
  // `visible` merges off and frozen into one flag, so the next line records that a frozen layer is
  // also off and must stay hidden after thawing.
  layer.visible = !isOff && !layer.frozen;
  if (isOff && layer.frozen) layer.offOnceThawed = true;
  if (record.whole(290) === 0) layer.noPlot = true;
  drawing.layers.set(layer.name, layer);
}

/** The family, weight and slope of a TrueType font, for which many files name no font file at all. */
function fontFamilyOf(record: RecordCursor): GroupPair[] {
  const start = record.seekText(1001, 'ACAD');
  const groups: GroupPair[] = [];
  // Copies the ACAD section, its 1001 heading included, up to the next application's heading or
  // the end of the record.
  for (let at = start, end = record.seek([1001], start + 1); at < Math.min(end, record.length); at++)
    groups.push([record.codeAt(at), record.textAt(at)]);
  return groups;
}

function readTextStyle(record: RecordCursor, drawing: DXFParser): void {
  const name = record.name(2);
  // An entry without a name loads a shape file, which is no font for text.
  if (!name) return;
  // The width factor is held between 0.4 and 2 for display, while the raw one keeps what was
  // stated: 0.1 is shown as 0.4 and stays 0.1 in `rawWidthFactor`. A stated 0 or none shows the
  // default.
  drawing.styles.set(name, {
    name,
    fixedHeight: record.number(40),
    widthFactor: clamp(record.number(41) || DEFAULT_WIDTH_FACTOR, MIN_WIDTH_FACTOR, MAX_WIDTH_FACTOR),
    rawWidthFactor: record.number(41),
    isVertical: (record.flags() & STYLE_VERTICAL) !== 0,
    font: record.name(3),
    bigFont: record.name(4),
    carried: [...groupsToCarry(record, STYLE_GROUPS), ...fontFamilyOf(record)],
  });
}

function readLinetype(record: RecordCursor, drawing: DXFParser): void {
  const name = record.name(2);
  // The key is in upper case and `name` keeps the spelling of the file. An entry without a name is
  // ignored.
  if (name)
    drawing.linetypes.set(name.toUpperCase(), { name, description: record.name(3), pattern: record.numbers(49) });
}

export function readTableEntry(record: RecordCursor, drawing: DXFParser): void {
  if (record.type === 'LAYER') readLayer(record, drawing);
  else if (record.type === 'STYLE') readTextStyle(record, drawing);
  else if (record.type === 'LTYPE') readLinetype(record, drawing);
  else drawing.dimensionStyles.noteTableEntry(record);
}
