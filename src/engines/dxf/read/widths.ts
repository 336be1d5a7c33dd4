import type { PolylineEntity } from '../model/entities';
import type { RecordCursor } from './records';

/** At the start and at the end of the edge that leaves a vertex. */
export type EdgeWidths = [start: number, end: number];

const START_WIDTH = 40;
const END_WIDTH = 41;
const CONSTANT_WIDTH = 43;

/** Of a POLYLINE, whose widths hold for the vertices that state none, or of one VERTEX. */
export const edgeWidths = (record: RecordCursor, [start, end]: EdgeWidths = [0, 0]): EdgeWidths => [
  record.number(START_WIDTH, start),
  record.number(END_WIDTH, end),
];

/** Writers state an even width once or at every vertex; both give the same record. */
export function setWidths(polyline: PolylineEntity, byVertex: readonly EdgeWidths[]): void {
  const widths = (polyline.closed ? byVertex : byVertex.slice(0, -1)).flat();
  if (widths.some((width) => width !== widths[0])) polyline.widths = widths;
  else if (widths[0] > 0) polyline.widths = [widths[0]];
}

export function readLwWidths(record: RecordCursor, polyline: PolylineEntity): void {
  const constant = record.number(CONSTANT_WIDTH);
  if (constant > 0) polyline.widths = [constant];
  if (!record.has(START_WIDTH) && !record.has(END_WIDTH)) return;
  const byVertex: EdgeWidths[] = [];
  for (let position = 0; position < record.length; position++) {
    const code = record.codeAt(position);
    if (code === 10) byVertex.push([constant, constant]);
    const edge = code === START_WIDTH || code === END_WIDTH ? byVertex.at(-1) : undefined;
    if (edge) edge[code - START_WIDTH] = record.numberAt(position) || constant;
  }
  setWidths(polyline, byVertex);
}
