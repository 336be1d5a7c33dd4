/*
 * Turns one multileader record into an arrow polyline for each leader line, followed by a
 * paragraph for the note. As the nested levels share their group codes, values are looked up by
 * position: the context is found first, then the leaders in it, then the lines of each leader, and
 * every helper gets the range it may read. A record without a context goes to the flat reader
 * instead.
 */
import { toDegrees } from '#core/geometry';
import type { DXFEntity, Vertex } from '../model/entities';
import { headingOf } from './common';
import { leaderThrough } from './polylines';
import type { RecordCursor } from './records';
import { type Paragraph, paragraphText, readFlatMultileader, type TextStyles } from './texts';

// A multileader nests three levels, each reusing the same codes. These groups open and close them.
const CONTEXT_START = 300;
const CONTEXT_END = 301;
const LEADER_START = 302;
const LEADER_END = 303;
const LINE_START = 304;
const LINE_END = 305;
/** Ahead of the first leader, the code that opens a line holds the note. */
const NOTE = 304;

function readNote(record: RecordCursor, from: number, to: number): Paragraph {
  const first = (code: number): number | undefined => record.numbers(code, from, to).at(0);
  // The search runs on to the end of the record, so a hit at or past `to` belongs to a leader's
  // line and the note's text stays empty.
  const noteAt = record.seek([NOTE], from);
  const direction = record.points(13, from, to).at(0);
  return {
    rawText: noteAt < to ? record.textAt(noteAt) : '',
    anchor: record.points(12, from, to).at(0) ?? record.points(10, from, to).at(0) ?? [0, 0],
    height: first(41) ?? 0,
    rotation: direction ? headingOf(direction) : toDegrees(first(42) ?? 0),
    attachment: first(171) ?? 1,
    boxWidth: first(43) ?? 0,
  };
}

/** The point where a leader's lines meet and, with a landing, the far end of that. */
function readLanding(record: RecordCursor, from: number, linesStart: number, to: number): Vertex[] {
  // The points of the lines have code 10 too, so the search for the knee must stop where the first
  // line opens.
  const knee = record.points(10, from, linesStart).at(0);
  if (!knee) return [];
  const [dx, dy] = record.points(11, from, linesStart).at(0) ?? [0, 0];
  const length = record.numbers(40, from, to).at(0) ?? 0;
  // A knee at [5, 2] with direction [1, 0] and length 3 gives [5, 2] and [8, 2]. Without a length
  // or direction the knee stands alone.
  return length > 0 && (dx || dy) ? [knee, [knee[0] + dx * length, knee[1] + dy * length]] : [knee];
}

function readLeaderLines(record: RecordCursor, from: number, to: number): Vertex[][] {
  // A leader without lines would find one of a later leader, or the record's end; the limit makes
  // the loop below run zero times.
  const linesStart = Math.min(record.seek([LINE_START], from), to);
  const landing = readLanding(record, from, linesStart, to);
  const lines: Vertex[][] = [];
  for (let start = linesStart; start < to; ) {
    const end = record.seek([LINE_END], start);
    // The landing goes last, because the arrow head belongs at the first point.
    lines.push(record.points(10, start, end).concat(landing));
    start = record.seek([LINE_START], end);
  }
  return lines;
}

/** One leader polyline for each arrow, then the note. */
export function readMultileader(record: RecordCursor, styles: TextStyles): DXFEntity[] {
  const start = record.seek([CONTEXT_START]);
  if (start === record.length) return readFlatMultileader(record, styles).filter((part) => part !== undefined);
  const end = record.seek([CONTEXT_END], start);
  const firstLeader = Math.min(record.seek([LEADER_START], start), end);
  const parts: (DXFEntity | undefined)[] = [];
  for (let from = firstLeader; from < end; ) {
    const to = record.seek([LEADER_END], from);
    for (const line of readLeaderLines(record, from, to)) parts.push(leaderThrough(record, line));
    from = record.seek([LEADER_START], to);
  }
  parts.push(paragraphText(record, styles, readNote(record, start, firstLeader)));
  return parts.filter((part) => part !== undefined);
}
