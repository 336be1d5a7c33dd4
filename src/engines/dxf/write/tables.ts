/*
 * Writes the symbol tables, which define by name what the rest of the file refers to. Each table
 * is a list of entries, and `writeTable` frames them and runs an entry's callback right after its
 * name, where its remaining groups belong. Which linetypes, layers and styles appear is settled
 * beforehand in `contents`. Block records arrive with their handles already set, because the later
 * sections use these as owners; other entries get a handle as they are written.
 */
import { type Box, boxCentre } from '#core/geometry';
import { parseDecimal, positiveOr, roundTo } from '#core/numbers';
import { hexToNearestACI } from '../model/colors';
import { DRAWN_DIMENSION_STYLE } from '../model/format';
import { ACI } from '../model/palettes';
import {
  CONTINUOUS,
  DEFAULT_LINEWEIGHT,
  type DXFLayer,
  type DXFLinetype,
  type DXFTextStyle,
  findStyle,
  LAYER_FROZEN,
  LAYER_LOCKED,
  STYLE_VERTICAL,
} from '../model/tables';
import { type Contents, labelHeightOf, millimetresPerUnit, type WritableDrawing } from './contents';
import { writeDrawnStyle } from './dimension';
import { writeTrueColor } from './entity-start';
import { LENGTH_DECIMALS, NO_OWNER, type PairWriter } from './pair-writer';

const RECORD_SUBCLASSES = {
  VPORT: 'AcDbViewportTableRecord',
  LTYPE: 'AcDbLinetypeTableRecord',
  LAYER: 'AcDbLayerTableRecord',
  STYLE: 'AcDbTextStyleTableRecord',
  VIEW: 'AcDbViewTableRecord',
  UCS: 'AcDbUCSTableRecord',
  APPID: 'AcDbRegAppTableRecord',
  DIMSTYLE: 'AcDbDimStyleTableRecord',
  BLOCK_RECORD: 'AcDbBlockTableRecord',
};

/** Dashes in millimetres for a linetype that the drawing only names, chosen by the same words as on screen. */
const PATTERNS_BY_NAME: [RegExp, number[]][] = [
  [/DASH/i, [6, -3]],
  [/HIDDEN/i, [3, -2]],
  [/CENTER/i, [12, -3, 3, -3]],
  [/PHANTOM/i, [14, -3, 3, -3, 3, -3]],
  [/DOT/i, [0, -3]],
];

/** The only alignment there is: the letter A. */
const LINETYPE_ALIGNMENT = 65;
/**
 * Width over height.
 */
const VIEW_ASPECT = 1.5;
/**
 * Leaves a tenth more room than the drawing needs.
 */
const VIEW_MARGIN = 1.1;

export interface TableEntry {
  name: string;
  /**
   * Set when other records refer to the entry; without it a new handle is taken.
   */
  handle?: string;
  /** Writes the groups after the name. */
  write?: () => void;
}

function writeTable(out: PairWriter, table: keyof typeof RECORD_SUBCLASSES, entries: readonly TableEntry[]): void {
  // The table owns its records, so its handle is needed before the first of them.
  const owner = out.newHandle();
  out.verbatim(0, 'TABLE').verbatim(2, table).verbatim(5, owner).verbatim(330, NO_OWNER);
  out.subclass('AcDbSymbolTable').whole(70, entries.length);
  if (table === 'DIMSTYLE') out.subclass('AcDbDimStyleTable');
  for (const { name, handle, write } of entries) {
    out.object(table, owner, handle).subclass('AcDbSymbolTableRecord').subclass(RECORD_SUBCLASSES[table]).text(2, name);
    write?.();
  }
  out.verbatim(0, 'ENDTAB');
}

/** The view that the file opens on: the whole drawing. */
function writeViewport(out: PairWriter, bounds: Box): void {
  const { x, y } = boxCentre(bounds);
  // The height must also make room for the width. A drawing 300 wide and 100 high needs 200, as
  // 300 / 1.5 is more than 100, and is shown at 220.
  const needed = Math.max(bounds.maxY - bounds.minY, (bounds.maxX - bounds.minX) / VIEW_ASPECT);
  // Bounds of no size would give a height of 0, which becomes 1.
  const height = roundTo(needed * VIEW_MARGIN, LENGTH_DECIMALS) || 1;
  out.whole(70, 0).planePoint(10, [0, 0]).planePoint(11, [1, 1]).planePoint(12, [x, y]);
  out.point(16, [0, 0], 1).point(17, [0, 0]).real(40, height).real(41, VIEW_ASPECT);
}

/** Its dashes are still to be scaled by `$LTSCALE`. */
export function linetypeNamed(
  name: string,
  drawing: Pick<WritableDrawing, 'header' | 'linetypes' | 'unitCode' | 'isImperialByGuess'>,
): DXFLinetype {
  // Dividing by the scale cancels what `$LTSCALE` does later. At one millimetre per unit and a
  // scale of 2, a dash of 6 is stored as 3 and drawn as 6. A missing scale, or one that is not
  // positive, counts as 1.
  const scale = millimetresPerUnit(drawing) * positiveOr(parseDecimal(drawing.header?.get('$LTSCALE') ?? ''), 1);
  // The first match wins, so DASHDOT gets the dashes of DASH. A name that matches nothing gets no
  // dashes and is drawn solid. All this is used only when the drawing has no linetype of that
  // name.
  const millimetres = PATTERNS_BY_NAME.find(([words]) => words.test(name))?.[1] ?? [];
  return (
    drawing.linetypes.get(name.toUpperCase()) ?? {
      name,
      description: '',
      pattern: millimetres.map((length) => length / scale),
    }
  );
}

function writeLinetype(out: PairWriter, { description, pattern }: DXFLinetype): void {
  // Gaps are negative, so lengths are summed without their signs: 12, -3, 3, -3 make a period of
  // 21.
  const period = pattern.reduce((sum, length) => sum + Math.abs(length), 0);
  out.whole(70, 0).text(3, description).whole(72, LINETYPE_ALIGNMENT).whole(73, pattern.length).real(40, period);
  for (const length of pattern) out.real(49, length).whole(74, 0);
}

function writeLayer(out: PairWriter, layer: DXFLayer, plotStyle: string): void {
  // The sign is dropped here because it only says whether the layer is off, which is worked out
  // anew below. Colour 0 becomes white.
  const aci = Math.abs(layer.color) || ACI.WHITE;
  // The custom colour picks the index only where the layer is white; any other index is kept.
  const color = aci === ACI.WHITE && layer.customHex ? hexToNearestACI(layer.customHex) : aci;
  out.whole(70, (layer.frozen ? LAYER_FROZEN : 0) | (layer.locked ? LAYER_LOCKED : 0));
  // Frozen and off are separate states in the file: a flag in group 70 and a negative colour. A
  // frozen layer therefore takes its off state from `offOnceThawed`, not from its visibility.
  const isOff = layer.frozen ? layer.offOnceThawed : !layer.visible;
  out.whole(62, isOff ? -color : color);
  writeTrueColor(out, layer);
  out.text(6, layer.linetype || CONTINUOUS);
  if (layer.noPlot) out.whole(290, false);
  if (layer.lineweight !== DEFAULT_LINEWEIGHT) out.whole(370, layer.lineweight);
  out.verbatim(390, plotStyle);
}

/**
 * A style that is named but not defined still gets a full record, with the font `txt` and no fixed
 * height.
 */
function writeTextStyle(out: PairWriter, style: DXFTextStyle | undefined): void {
  out.whole(70, style?.isVertical ? STYLE_VERTICAL : 0).real(40, style?.fixedHeight ?? 0);
  if (style?.rawWidthFactor) out.real(41, style.rawWidthFactor);
  out.text(3, style?.font ?? 'txt').text(4, style?.bigFont ?? '');
  out.groups(style?.carried);
}

/** All nine tables, which strict readers expect even when they are empty. */
export function writeTables(
  out: PairWriter,
  drawing: WritableDrawing,
  contents: Contents,
  links: { blockRecords: readonly TableEntry[]; plotStyle: string },
): void {
  // Makes entries from bare names and hands each name on to its callback.
  const named = (names: readonly string[], write: (name: string) => void): TableEntry[] =>
    names.map((name) => ({ name, write: () => write(name) }));
  const noFlags = () => out.whole(70, 0);
  writeTable(
    out,
    'VPORT',
    named(['*Active'], () => writeViewport(out, drawing.bounds)),
  );
  writeTable(
    out,
    'LTYPE',
    named(contents.linetypeNames, (name) => writeLinetype(out, linetypeNamed(name, drawing))),
  );
  writeTable(
    out,
    'LAYER',
    contents.layers.map((layer) => ({ name: layer.name, write: () => writeLayer(out, layer, links.plotStyle) })),
  );
  writeTable(
    out,
    'STYLE',
    named(contents.styleNames, (name) => writeTextStyle(out, findStyle(drawing.styles, name))),
  );
  writeTable(out, 'VIEW', []);
  writeTable(out, 'UCS', []);
  writeTable(out, 'APPID', named(['ACAD'], noFlags));
  writeTable(
    out,
    'DIMSTYLE',
    named(contents.dimensionStyleNames, (name) => {
      noFlags();
      // Only this style gets settings; the others are written with their name and empty flags.
      if (name === DRAWN_DIMENSION_STYLE) writeDrawnStyle(out, labelHeightOf(drawing), contents.dimensionDecimals);
    }),
  );
  // These handles own the contents of BLOCKS and ENTITIES, so they must be the ones handed in, not
  // new ones.
  writeTable(out, 'BLOCK_RECORD', links.blockRecords);
}
