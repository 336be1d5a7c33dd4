import type { Point } from '#core/geometry';
import { type Matrix, transformPoint } from '#core/matrix';
import type { TextRun } from './page-text';

export interface LineChange {
  kind: 'r' | 'a';
  text: string;
}

interface Line {
  start: Point;
  text: string;
}

/** In font sizes: how far a run may lie off the end of the one before and still continue its line. */
const BASELINE_SLACK = 0.5;
const WIDEST_GAP = 3;
const WORD_GAP = 0.15;

/** The gap between two runs of one line, in font sizes; nothing when `run` begins another line. */
function gapBetween(previous: TextRun, run: TextRun): number | undefined {
  const [a, b, c, d, x, y] = previous.transform;
  const size = Math.hypot(c, d);
  const advance = Math.hypot(a, b);
  const dx = run.transform[4] - x;
  const dy = run.transform[5] - y;
  const gap = ((dx * a + dy * b) / advance - previous.width) / size;
  const drift = (dy * a - dx * b) / advance / size;
  return Math.abs(drift) <= BASELINE_SLACK && Math.abs(gap) <= WIDEST_GAP ? gap : undefined;
}

/**
 * The lines of a page from top to bottom; `userToPage` takes its user space to points, y down.
 * They are ordered by place, because CAD programs write the same labels in another order from one export to the next.
 */
export function textLines(runs: readonly TextRun[], userToPage: Matrix): string[] {
  const lines: Line[] = [];
  const written = runs.filter((run) => run.str.trim() !== '');
  for (const [index, run] of written.entries()) {
    const gap = index > 0 ? gapBetween(written[index - 1], run) : undefined;
    if (gap === undefined) {
      lines.push({ start: transformPoint(userToPage, { x: run.transform[4], y: run.transform[5] }), text: run.str });
    } else {
      lines[lines.length - 1].text += gap > WORD_GAP ? ` ${run.str}` : run.str;
    }
  }
  return lines
    .sort((p, q) => Math.round(p.start.y) - Math.round(q.start.y) || p.start.x - q.start.x)
    .map(({ text }) => text.replace(/\s+/g, ' ').trim());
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

/** The fewest removed and added lines that turn A into B, in reading order. */
export function diffLines(linesA: readonly string[], linesB: readonly string[]): LineChange[] {
  const changes: LineChange[] = [];
  let a = 0;
  let b = 0;
  for (const kept of [...commonLines(linesA, linesB), { a: linesA.length, b: linesB.length }]) {
    for (; a < kept.a; a++) changes.push({ kind: 'r', text: linesA[a] });
    for (; b < kept.b; b++) changes.push({ kind: 'a', text: linesB[b] });
    a++;
    b++;
  }
  return changes;
}
