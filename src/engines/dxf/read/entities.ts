import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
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
} from './shapes';
import { readMText, readText, type TextStyles } from './texts';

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
  ['DIMENSION', readDimension],
  ['TEXT', readText],
  ['ATTRIB', readText],
  ['ATTDEF', readText],
  ['MTEXT', readMText],
]);

const IGNORED_TYPES = new Set(['VIEWPORT', '3DSOLID', 'BODY', 'REGION']);
const INVISIBLE_ATTRIBUTE = 1;

export const isEntityType = (type: string): boolean => type === 'POLYLINE' || READERS.has(type);

/** An attribute definition in a block is only the template of the ATTRIB that each reference brings. */
function isIgnored(record: RecordCursor, inBlock: boolean): boolean {
  const { type } = record;
  if (type === 'ATTDEF' && inBlock) return true;
  if (type === 'ATTDEF' || type === 'ATTRIB') return (record.flags() & INVISIBLE_ATTRIBUTE) !== 0;
  return IGNORED_TYPES.has(type);
}

/** Appends what the entity under the cursor gives to `list` and moves past it. */
export function readEntity(record: RecordCursor, drawing: DXFParser, list: DXFEntity[], inBlock: boolean): void {
  if (record.type === 'POLYLINE') {
    const polyline = readPolylineSequence(record);
    if (!polyline) return;
    drawing._ensureLayer(polyline.layer);
    list.push(polyline);
    return;
  }
  if (!isIgnored(record, inBlock)) {
    const read = READERS.get(record.type)?.(record, drawing.styles);
    if (Array.isArray(read)) for (const part of read) list.push(part);
    else if (read) list.push(read);
    // Even a type that cannot be read puts its layer on the list.
    if (read || record.type !== 'HATCH') drawing._ensureLayer(layerOf(record));
  }
  record.next();
}
