import { clamp } from '#core/geometry';
import { parseWhole } from '#core/numbers';
import type { DXFParser } from '../model/drawing';
import { DEFAULT_WIDTH_FACTOR } from '../model/entities';
import { createLayer } from '../model/layers';
import { ACI } from '../model/palettes';
import { STANDARD_STYLE } from '../model/tables';
import { INSUNITS_CODE_MAP, UNITS } from '../model/units';
import type { RecordCursor } from './records';

const VARIABLE_NAME = 9;
const MIN_WIDTH_FACTOR = 0.4;
const MAX_WIDTH_FACTOR = 2;

export function readHeader(record: RecordCursor, drawing: DXFParser): void {
  const { header } = drawing;
  for (let at = record.seek([VARIABLE_NAME]); at + 1 < record.length; at = record.seek([VARIABLE_NAME], at + 2)) {
    header.set(record.textAt(at).toUpperCase(), record.textAt(at + 1));
  }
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
  layer.visible = color !== undefined && color >= 0 && !layer.frozen;
  drawing.layers.set(layer.name, layer);
}

function readTextStyle(record: RecordCursor, drawing: DXFParser): void {
  const name = record.name(2) || STANDARD_STYLE;
  const widthFactor = clamp(record.number(41) || DEFAULT_WIDTH_FACTOR, MIN_WIDTH_FACTOR, MAX_WIDTH_FACTOR);
  // An entry without a name loads a shape file, which is no font for text.
  const fonts = record.name(2) ? { font: record.name(3), bigFont: record.name(4) } : {};
  if (record.name(2) || !drawing.styles.has(name))
    drawing.styles.set(name, { name, fixedHeight: record.number(40), widthFactor, ...fonts });
}

function readLinetype(record: RecordCursor, drawing: DXFParser): void {
  const name = record.name(2);
  if (name)
    drawing.linetypes.set(name.toUpperCase(), { name, description: record.name(3), pattern: record.numbers(49) });
}

export function readTableEntry(record: RecordCursor, drawing: DXFParser): void {
  if (record.type === 'LAYER') readLayer(record, drawing);
  else if (record.type === 'STYLE') readTextStyle(record, drawing);
  else if (record.type === 'LTYPE') readLinetype(record, drawing);
}
