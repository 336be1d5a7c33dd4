/** Notices what a record states that its saved copy will not, though both are shown alike here. */
import { DRAWN_DIMENSION_STYLE, PolylineFlag } from '../model/format';
import { type LeftOut, Simplified } from '../model/left-out';
import { isMirrored } from './common';
import type { RecordCursor } from './records';

type Test = (record: RecordCursor) => boolean;

/** Of an extrusion direction from the z axis. */
const MAX_LEAN = 1e-9;
const OPAQUE = 0xff;

const always: Test = () => true;

/** Extended data of an application. */
const hasDataOf = (record: RecordCursor, name: string, code = 1001): boolean =>
  record.seekText(code, name) < record.length;

const hasForeignStyle: Test = (record) => record.name(3) !== DRAWN_DIMENSION_STYLE;

const leavesItsPlane: Test = (record) => new Set([...record.numbers(30), ...record.numbers(31)]).size > 1;

/** Since R2018 they are stated in an embedded object, where group 72 counts them and 0 means as many as it takes. */
function hasColumns(record: RecordCursor): boolean {
  const layout = record.embedded();
  return layout
    ? layout.number(71) > 0 && layout.number(72) !== 1
    : hasDataOf(record, 'ACAD_MTEXT_COLUMNS_BEGIN', 1000);
}

function isTranslucent(record: RecordCursor): boolean {
  const value = record.numbers(1071, record.seekText(1001, 'AcCmTransparency')).at(0);
  return Boolean(value) && ((value ?? 0) & OPAQUE) !== OPAQUE;
}

const LOSSES = new Map<string, [Simplified, Test][]>(
  Object.entries({
    ATTRIB: [[Simplified.attributes, always]],
    ATTDEF: [[Simplified.attributes, always]],
    RAY: [[Simplified.constructionLines, always]],
    XLINE: [[Simplified.constructionLines, always]],
    ACAD_TABLE: [[Simplified.tables, always]],
    WIPEOUT: [[Simplified.wipeouts, always]],
    MLEADER: [[Simplified.multileaders, always]],
    MULTILEADER: [[Simplified.multileaders, always]],
    HELIX: [[Simplified.spatialCurves, always]],
    SPLINE: [[Simplified.spatialCurves, leavesItsPlane]],
    LEADER: [[Simplified.dimensionStyles, hasForeignStyle]],
    DIMENSION: [
      [Simplified.dimensionStyles, hasForeignStyle],
      [Simplified.planes, isMirrored],
    ],
    MTEXT: [[Simplified.textColumns, hasColumns]],
    HATCH: [[Simplified.fills, (record) => record.whole(450) === 1 || hasDataOf(record, 'HATCHBACKGROUNDCOLOR')]],
    POLYLINE: [
      [Simplified.meshes, (record) => (record.flags() & (PolylineFlag.polygonMesh | PolylineFlag.polyfaceMesh)) !== 0],
    ],
    // The first viewport of a layout stands for the sheet itself.
    VIEWPORT: [[Simplified.viewports, (record) => record.number(69) > 1]],
    LTYPE: [[Simplified.linetypeSymbols, (record) => record.numbers(74).some(Boolean)]],
    LAYER: [[Simplified.layerTransparency, isTranslucent]],
    SORTENTSTABLE: [[Simplified.drawOrder, (record) => record.has(331)]],
  } satisfies Record<string, [Simplified, Test][]>),
);

export function noteSimplified(record: RecordCursor, { simplified }: LeftOut): void {
  if (record.has(210) && Math.hypot(record.number(210), record.number(220)) > MAX_LEAN)
    simplified.add(Simplified.planes);
  const losses = LOSSES.get(record.type);
  if (losses) for (const [loss, applies] of losses) if (applies(record)) simplified.add(loss);
}
