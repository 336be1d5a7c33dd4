import { type Box, boxCentre, emptyBox, includeBox } from '#core/geometry';
import { endGaps, segmentsCross } from '../geometry/distance';
import type { Span } from '../geometry/spans';
import type { Copper, Drawn, Trace } from './copper';
import { Groups } from './groups';

/** Copper that hangs together by less than this may be taken for two conductors. */
const SCAN_MILS = 1;

/** What a piece covers of a scan line. */
interface Run extends Span {
  piece: number;
}

interface ScanLine {
  y: number;
  /** The positions of the pieces that it meets. */
  crossed: number[];
}

/** Go up in even steps, and over the middle of whatever is too thin for them. */
function* scanLines(pieces: readonly Drawn[]): Generator<ScanLine> {
  const rising = [...pieces.keys()].sort((a, b) => pieces[a].box.minY - pieces[b].box.minY);
  let crossed: number[] = [];
  let next = 0;
  let y = -Infinity;
  while (next < rising.length || crossed.length > 0) {
    y = (crossed.length > 0 ? y : pieces[rising[next]].box.minY) + SCAN_MILS;
    for (; next < rising.length && pieces[rising[next]].box.minY <= y; next++) {
      y = Math.min(y, boxCentre(pieces[rising[next]].box).y);
      crossed.push(rising[next]);
    }
    crossed = crossed.filter((piece) => pieces[piece].box.maxY >= y);
    yield { y, crossed };
  }
}

const byStart = (a: Span, b: Span): number => a.from - b.from;

/** What is left of the runs of dark pieces once later clear ones have cut them. Both come in the order of their starts. */
function withoutCleared(dark: readonly Run[], clear: readonly Run[], pieces: readonly Drawn[]): Run[] {
  let passed = 0;
  return dark.flatMap((run) => {
    while (passed < clear.length && clear[passed].to < run.from) passed++;
    const left: Run[] = [];
    let { from } = run;
    for (let index = passed; index < clear.length && clear[index].from < run.to; index++) {
      const cut = clear[index];
      if (pieces[cut.piece].order < pieces[run.piece].order || cut.to <= from) continue;
      if (cut.from > from) left.push({ ...run, from, to: cut.from });
      from = cut.to;
    }
    if (from < run.to) left.push({ ...run, from });
    return left;
  });
}

const isTrack = (piece: Drawn): piece is Trace => 'isLine' in piece && piece.isLine === true;

/** Tracks that belong together meet where one of them ends. */
function areShorted(a: Drawn, b: Drawn): boolean {
  if (!isTrack(a) || !isTrack(b)) return false;
  const [fromA, toA] = a.path;
  const [fromB, toB] = b.path;
  const reach = (a.width + b.width) / 2;
  return segmentsCross(fromA, toA, fromB, toB) && endGaps(fromA, toA, fromB, toB).every(({ length }) => length > reach);
}

/** Joins the pieces that touch each other somewhere along a line. */
function joinRuns(groups: Groups, runs: readonly Run[], pieces: readonly Drawn[]): void {
  let furthest = runs[0];
  for (const run of runs) {
    const [a, b] = [run.piece, furthest.piece];
    const touches = run.from <= furthest.to && groups.rootOf(a) !== groups.rootOf(b);
    if (touches && !areShorted(pieces[a], pieces[b])) groups.join(a, b);
    if (run.to > furthest.to) furthest = run;
  }
}

function groupPieces(copper: Copper, dark: readonly Drawn[]): Groups {
  const groups = new Groups(dark.length);
  const pieces = [...dark, ...copper.piecesOf('CLEAR')];
  for (const { y, crossed } of scanLines(pieces)) {
    const runs: Run[] = [];
    for (const piece of crossed) for (const { from, to } of pieces[piece].scan(y)) runs.push({ from, to, piece });
    copper.effort.add(1 + runs.length);
    runs.sort(byStart);
    const clear = runs.filter(({ piece }) => piece >= dark.length);
    const drawn = clear.length > 0 ? runs.filter(({ piece }) => piece < dark.length) : runs;
    joinRuns(groups, clear.length > 0 ? withoutCleared(drawn, clear, pieces).sort(byStart) : runs, pieces);
  }
  return groups;
}

/** One piece of copper, whatever it was drawn by. */
interface Conductor {
  number: number;
  box: Box;
  hasPads: boolean;
  hasTracks: boolean;
}

export type Conductors = ReadonlyMap<Drawn, Conductor>;

/**
 * Finds the conductor that each piece of a layer belongs to. Pieces that touch are one, be they a track and its pad, the
 * strokes of a fill or a pour that comes round the corner.
 */
export function conductorsOf(copper: Copper): Conductors {
  const dark = copper.piecesOf('DARK');
  const groups = groupPieces(copper, dark);
  const pads = new Set<Drawn>(copper.pads);
  const conductors = new Map<number, Conductor>();
  return new Map(
    dark.map((piece, index) => {
      const number = groups.rootOf(index);
      const conductor = conductors.get(number) ?? { number, box: emptyBox(), hasPads: false, hasTracks: false };
      conductors.set(number, conductor);
      includeBox(conductor.box, piece.box);
      if (pads.has(piece)) conductor.hasPads = true;
      else conductor.hasTracks = true;
      return [piece, conductor];
    }),
  );
}
