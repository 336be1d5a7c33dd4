import { normalizeDegrees, type Point, toDegrees } from '#core/geometry';
import { type Matrix, transformPoint } from '#core/matrix';
import type { TextRun } from './page-text';

export interface LineChange {
  kind: 'r' | 'a';
  text: string;
}

export interface LineDiff {
  /** The lines that only one side has, in reading order. */
  changes: LineChange[];
  /** Some that both have stand in another order. */
  isReordered: boolean;
}

export interface TextLine {
  text: string;
  /** What it was put together from. */
  runs: TextRun[];
}

/** A run of text in the frame of its own writing direction, in the page's user units. */
interface Piece extends TextLine {
  /** Where it begins, in points from the page's top left corner. */
  start: Point;
  /** Whole degrees. */
  direction: number;
  baseline: number;
  from: number;
  to: number;
  size: number;
}

/** In font sizes: how far a run may lie off the end of the one before and still continue its line. */
const BASELINE_SLACK = 0.2;
const WIDEST_GAP = 2;
const WORD_GAP = 0.15;

function pieceOf(run: TextRun, userToPage: Matrix): Piece {
  const { str, transform, width } = run;
  const [a, b, c, d, x, y] = transform;
  const angle = Math.atan2(b, a);
  const from = x * Math.cos(angle) + y * Math.sin(angle);
  return {
    text: str,
    runs: [run],
    start: transformPoint(userToPage, { x, y }),
    direction: normalizeDegrees(Math.round(toDegrees(angle))),
    baseline: y * Math.cos(angle) - x * Math.sin(angle),
    from,
    to: from + width,
    size: Math.hypot(c, d),
  };
}

/** The pieces that stand on each baseline, in writing order. */
function rowsOf(pieces: Piece[]): Piece[][] {
  const rows: Piece[][] = [];
  for (const piece of pieces.sort((p, q) => p.direction - q.direction || p.baseline - q.baseline)) {
    const row = rows.at(-1);
    const continues =
      row?.[0].direction === piece.direction && piece.baseline - row[0].baseline <= piece.size * BASELINE_SLACK;
    if (continues) row.push(piece);
    else rows.push([piece]);
  }
  return rows.map((row) => row.sort((p, q) => p.from - q.from));
}

/** Joins the pieces of a row up to each wide gap. A piece printed over itself counts once. */
function linesOf(row: readonly Piece[]): Piece[] {
  const lines = [{ ...row[0] }];
  for (let i = 1; i < row.length; i++) {
    const [previous, piece] = [row[i - 1], row[i]];
    if (piece.text === previous.text && piece.from - previous.from < piece.size * WORD_GAP) continue;
    const gap = (piece.from - previous.to) / piece.size;
    if (Math.abs(gap) > WIDEST_GAP) {
      lines.push({ ...piece });
      continue;
    }
    const line = lines[lines.length - 1];
    line.text += gap > WORD_GAP ? ` ${piece.text}` : piece.text;
    line.runs.push(...piece.runs);
  }
  return lines;
}

/**
 * The lines of a page from top to bottom; `userToPage` takes its user space to points, y down. They are put together
 * by place alone, because CAD programs write the same labels in another order from one export to the next.
 */
export function textLines(runs: readonly TextRun[], userToPage: Matrix): TextLine[] {
  return rowsOf(runs.filter((run) => run.str.trim() !== '').map((run) => pieceOf(run, userToPage)))
    .flatMap(linesOf)
    .sort((p, q) => Math.round(p.start.y) - Math.round(q.start.y) || p.start.x - q.start.x)
    .map(({ text, runs }) => ({ text: text.replace(/\s+/g, ' ').trim(), runs }));
}

/** A line that both sides keep, linked to the kept line before it. */
interface Match {
  a: number;
  b: number;
  previous: Match | undefined;
}

/** The first of the ascending matches that does not lie before line `b`. */
function firstReaching(matches: readonly Match[], b: number): number {
  let low = 0;
  let high = matches.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (matches[middle].b < b) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** A longest common subsequence. Only pairs of equal lines are visited, so no table of both lengths is needed. */
function commonLines(linesA: readonly string[], linesB: readonly string[]): Match[] {
  const placesInB = new Map<string, number[]>();
  for (let b = linesB.length - 1; b >= 0; b--) {
    const places = placesInB.get(linesB[b]);
    if (places) places.push(b);
    else placesInB.set(linesB[b], [b]);
  }
  // For each length, the common subsequence that ends earliest in B.
  const ends: Match[] = [];
  for (const [a, line] of linesA.entries()) {
    for (const b of placesInB.get(line) ?? []) {
      const length = firstReaching(ends, b);
      if (ends[length]?.b !== b) ends[length] = { a, b, previous: length > 0 ? ends[length - 1] : undefined };
    }
  }
  const chain: Match[] = [];
  for (let match = ends.at(-1); match; match = match.previous) chain.push(match);
  return chain.reverse();
}

/** A line that only took another place on the page is no difference: drawings are written in any order. */
function withoutMoved(changes: readonly LineChange[]): LineChange[] {
  const signOf = ({ kind }: LineChange): number => (kind === 'a' ? 1 : -1);
  const surplus = new Map<string, number>();
  for (const change of changes) surplus.set(change.text, (surplus.get(change.text) ?? 0) + signOf(change));
  return changes.filter((change) => {
    const left = surplus.get(change.text) ?? 0;
    if (left * signOf(change) <= 0) return false;
    surplus.set(change.text, left - signOf(change));
    return true;
  });
}

export function diffLines(linesA: readonly string[], linesB: readonly string[]): LineDiff {
  const changes: LineChange[] = [];
  let a = 0;
  let b = 0;
  for (const kept of [...commonLines(linesA, linesB), { a: linesA.length, b: linesB.length }]) {
    for (; a < kept.a; a++) changes.push({ kind: 'r', text: linesA[a] });
    for (; b < kept.b; b++) changes.push({ kind: 'a', text: linesB[b] });
    a++;
    b++;
  }
  const listed = withoutMoved(changes);
  return { changes: listed, isReordered: listed.length < changes.length };
}
