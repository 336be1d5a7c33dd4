import type { DXFParser } from '../model/drawing';
import type { DXFEntity, PolylineEntity, Vertex } from '../model/entities';
import { INVISIBLE_ATTRIBUTE } from '../model/left-out';
import { attachedTo } from './attributes';
import { layerOf } from './common';
import { readDimension } from './dimension';
import { readHatch } from './hatch';
import { readMultileader } from './multileader';
import { readPolylineSequence } from './polyline-sequence';
import { readFace, readLeader, readLwPolyline, readMultiline, readSpline, readWipeout } from './polylines';
import type { RecordCursor } from './records';
import {
  readArc,
  readCircle,
  readConstructionLine,
  readEllipse,
  readInsert,
  readLine,
  readPoint,
  readSolid,
  readTable,
} from './shapes';
import { noteSimplified } from './simplified';
import { readAttribute, readMText, readText, type TextStyles } from './texts';
import { noteMisplaced, noteUnread } from './unread';

type EntityReader = (record: RecordCursor, styles: TextStyles) => DXFEntity | DXFEntity[] | undefined;

const READERS = new Map<string, EntityReader>([
  ['LINE', readLine],
  ['RAY', readConstructionLine],
  ['XLINE', readConstructionLine],
  ['CIRCLE', readCircle],
  ['ARC', readArc],
  ['ELLIPSE', readEllipse],
  ['LWPOLYLINE', readLwPolyline],
  ['LEADER', readLeader],
  ['MLEADER', readMultileader],
  ['MULTILEADER', readMultileader],
  ['MLINE', readMultiline],
  ['SPLINE', readSpline],
  ['HELIX', readSpline],
  ['3DFACE', readFace],
  ['WIPEOUT', readWipeout],
  ['SOLID', readSolid],
  ['TRACE', readSolid],
  ['HATCH', readHatch],
  ['POINT', readPoint],
  ['INSERT', readInsert],
  ['ACAD_TABLE', readTable],
  ['DIMENSION', readDimension],
  ['TEXT', readText],
  ['ATTRIB', readAttribute],
  ['ATTDEF', readAttribute],
  ['MTEXT', readMText],
]);

const IGNORED_TYPES = new Set(['VIEWPORT', '3DSOLID', 'BODY', 'REGION']);
/** Records that hold nothing of the drawing, so that nothing is lost with them. */
const FRAMEWORK_TYPES = new Set(['VIEWPORT', 'SEQEND', 'VERTEX', 'BLOCK', 'ENDBLK', 'EOF']);
const AttributeFlag = { invisible: 1, constant: 2 } as const;
/** Set on a multileader that shows a block, such as a balloon, in place of a note. */
const HAS_BLOCK_CONTENT = 296;

export const isEntityType = (type: string): boolean => type === 'POLYLINE' || READERS.has(type);

/** A definition in a block only shapes the ATTRIB that each reference brings. For a constant one they bring none. */
const isTemplate = (record: RecordCursor, inBlock: boolean): boolean =>
  inBlock && record.type === 'ATTDEF' && !(record.flags() & AttributeFlag.constant);

const isInvisibleAttribute = (record: RecordCursor): boolean =>
  (record.type === 'ATTDEF' || record.type === 'ATTRIB') && (record.flags() & AttributeFlag.invisible) !== 0;

const isIgnored = (record: RecordCursor, inBlock: boolean): boolean =>
  isTemplate(record, inBlock) || isInvisibleAttribute(record) || IGNORED_TYPES.has(record.type);

/** What to call the part of a record that reading loses, if it loses any. */
function lostContent(record: RecordCursor, reader: EntityReader | undefined, inBlock: boolean): string | undefined {
  const { type } = record;
  if (!reader) return FRAMEWORK_TYPES.has(type) ? undefined : type;
  if (reader === readMultileader && record.whole(HAS_BLOCK_CONTENT) === 1) return `${type} block`;
  if (reader === readMultiline) return `${type} width`;
  // Control points, where there are any, have the tangents worked in.
  if (reader === readSpline && !record.has(10) && (record.has(12) || record.has(13))) return `${type} end tangents`;
  return isInvisibleAttribute(record) && !isTemplate(record, inBlock) ? INVISIBLE_ATTRIBUTE : undefined;
}

function underline({ points }: PolylineEntity, [x, y]: Vertex = [0, 0]): void {
  const [endX, endY] = points[points.length - 1];
  if (x || y) points.push([endX + x, endY + y, 0]);
}

function keep(part: DXFEntity, record: RecordCursor, drawing: DXFParser, list: DXFEntity[]): void {
  if (part.type === 'LWPOLYLINE' && part.isLeader) {
    part.arrowHead = drawing.dimensionStyles.arrowHeadOf(record);
    if (record.type === 'LEADER') underline(part, drawing.dimensionStyles.underlineOf(record));
  }
  if (part.type === 'DIMENSION' && part.definition)
    part.definition.decimals = drawing.dimensionStyles.decimalsOf(record);
  list.push(part);
}

/** Appends what the entity under the cursor gives to `list` and moves past it. */
export function readEntity(record: RecordCursor, drawing: DXFParser, list: DXFEntity[], inBlock: boolean): void {
  const isBareTable = record.type === 'ACAD_TABLE' && !drawing._getBlock(record.name(2))?.entities.length;
  if (!isBareTable) noteSimplified(record, drawing.leftOut);
  record.hasMisreadPlace = false;
  if (record.type === 'POLYLINE') {
    const polyline = readPolylineSequence(record);
    if (record.hasMisreadPlace) noteMisplaced(drawing.leftOut, 'POLYLINE', JSON.stringify(polyline));
    if (!polyline || record.hasMisreadPlace) return;
    drawing._ensureLayer(polyline.layer);
    list.push(polyline);
    return;
  }
  const reader = isBareTable ? undefined : READERS.get(record.type);
  const lost = lostContent(record, reader, inBlock);
  if (lost) noteUnread(record, drawing.leftOut, lost);
  let read: ReturnType<EntityReader>;
  if (!isIgnored(record, inBlock)) {
    read = reader?.(record, drawing.styles);
    // The picture of a dimension has places of its own.
    if (record.hasMisreadPlace && reader !== readDimension) {
      noteMisplaced(drawing.leftOut, record.type, JSON.stringify(read));
      read = undefined;
    }
    if (Array.isArray(read)) for (const part of read) keep(part, record, drawing, list);
    else if (read) keep(read, record, drawing, list);
    // Even a type that cannot be read puts its layer on the list.
    const layer = layerOf(record);
    if (!drawing.layers.has(layer) && (read || record.type !== 'HATCH')) drawing._ensureLayer(layer);
  }
  record.next();
  if (Array.isArray(read) || read?.type !== 'INSERT' || record.type !== 'ATTRIB') return;
  const attributes: DXFEntity[] = [];
  while (record.type === 'ATTRIB') readEntity(record, drawing, attributes, inBlock);
  for (const attribute of attachedTo(read, attributes)) list.push(attribute);
}
