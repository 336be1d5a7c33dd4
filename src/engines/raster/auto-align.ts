import { type InkMap, inkMapOf } from './ink-map';
import type { RasterImage, Rgb } from './model';

export interface Shift {
  dx: number;
  dy: number;
}

export interface Alignment extends Shift {
  /** How much of the ink then finds as much on the other side, at least: 1 for all of it. */
  match: number;
  /** The same of the whole, but roughly, and had B also been turned by a little: it tells a sheet fed askew from another sheet. */
  likeness: number;
}

/** An ink map with the positions at which it is tested against the other one. */
interface Probe extends InkMap {
  xs: Int32Array;
  ys: Int32Array;
  /** The ink at each of them. */
  samples: Uint8Array;
}

interface Trial extends Shift {
  cost: number;
}

/** Raster pixels to a side of a coarse cell. */
const COARSE = 8;
/**
 * Grids and hatching fit almost as well one pitch away, and better where the pitch is a whole number of coarse cells. So
 * many coarse answers get a closer look.
 */
const CANDIDATES = 32;
const MAX_SAMPLES = 6000;
/** The change of ink between neighbours that makes a position worth testing; flat areas say nothing of a shift. */
const FINE_CONTRAST = 48;
const COARSE_CONTRAST = 2;
/** In pixels: the edges of an enlarged scan are slopes, not steps. */
const FINE_EDGE_WIDTH = 3;
/** In radians: 2 degrees. */
const MOST_SKEW = 0.035;
/** In coarse cells: turning a sheet about its centre also shifts where most of its ink lies. */
const SKEWED_REACH = 2;
/** The nudge takes tenths of a pixel. */
const TENTHS = 10;

/** Whether a position lies on the inked side of an edge to its left or above it; with a negative width, right or below. */
const isEdge = ({ width, ink }: InkMap, i: number, contrast: number, edgeWidth: number): boolean =>
  ink[i] >= contrast && ink[i] - Math.min(ink[i - edgeWidth], ink[i - edgeWidth * width]) >= contrast;

const isCoarseEdge = (map: InkMap, i: number): boolean => isEdge(map, i, COARSE_CONTRAST, 1);

/** From one side only, a soft or tinted stroke would pull a sharp one off its middle. */
const isFineEdge = (map: InkMap, i: number): boolean =>
  isEdge(map, i, FINE_CONTRAST, FINE_EDGE_WIDTH) || isEdge(map, i, FINE_CONTRAST, -FINE_EDGE_WIDTH);

/**
 * Each cell averages two by two cells of pixels: the overlap makes it matter little where a thin line falls. Only edges
 * count, or the dark rim that a scanner leaves round the paper would outweigh the drawing.
 */
function shrink(map: InkMap): InkMap {
  const { width, height, ink } = map;
  const columns = Math.ceil(width / COARSE);
  const rows = Math.ceil(height / COARSE);
  const stride = columns + 1;
  const sums = new Uint32Array(stride * (rows + 1));
  for (let y = FINE_EDGE_WIDTH; y < height; y++) {
    const row = Math.floor(y / COARSE) * stride;
    for (let x = 0, i = y * width; x < width; x++, i++)
      if (isEdge(map, i, FINE_CONTRAST, FINE_EDGE_WIDTH)) sums[row + Math.floor(x / COARSE)] += ink[i];
  }
  const means = Uint8Array.from({ length: columns * rows }, (_, cell) => {
    const at = cell + Math.floor(cell / columns);
    return Math.ceil((sums[at] + sums[at + 1] + sums[at + stride] + sums[at + stride + 1]) / (4 * COARSE * COARSE));
  });
  return { width: columns, height: rows, ink: means };
}

/** Samples the inked side of edges, evenly over the whole map. */
function probeOf(map: InkMap, isWanted: (map: InkMap, i: number) => boolean): Probe {
  const { width, ink } = map;
  let positions: number[] = [];
  let stride = 1;
  let seen = 0;
  for (let i = 0; i < ink.length; i++) {
    if (!isWanted(map, i)) continue;
    if (seen++ % stride === 0) positions.push(i);
    if (positions.length < MAX_SAMPLES) continue;
    positions = positions.filter((_, index) => index % 2 === 0);
    stride *= 2;
  }
  const xs = Int32Array.from(positions, (i) => i % width);
  const ys = Int32Array.from(positions, (i) => Math.floor(i / width));
  return { ...map, xs, ys, samples: Uint8Array.from(positions, (i) => ink[i]) };
}

/** Between pixels, the other map's ink is that of the four around, each by its nearness. */
function mismatch({ width, height, samples, xs, ys }: Probe, { ink: other }: InkMap, dx: number, dy: number): number {
  const [left, top] = [Math.floor(dx), Math.floor(dy)];
  const [across, down] = [dx - left, dy - top];
  let sum = 0;
  for (let i = 0; i < xs.length; i++) {
    const x = xs[i] + left;
    const y = ys[i] + top;
    const at = y * width + x;
    const isInside = x >= 0 && x < width - 1 && y >= 0 && y < height - 1;
    let there = isInside ? other[at] : 0;
    if (isInside && across + down > 0) {
      const below = other[at + width] + across * (other[at + width + 1] - other[at + width]);
      there += across * (other[at + 1] - there);
      there += down * (below - there);
    }
    sum += Math.abs(samples[i] - there);
  }
  return sum;
}

/** Of equally good shifts the shortest comes first. */
const byFit = (p: Trial, q: Trial): number => p.cost - q.cost || Math.hypot(p.dx, p.dy) - Math.hypot(q.dx, q.dy);

/** Every shift within `reach` steps of `centre`, best first. */
function search(a: Probe, b: Probe, centre: Shift, reach: number, stepsToPixel = 1): Trial[] {
  const trials: Trial[] = [];
  for (let down = -reach; down <= reach; down++) {
    for (let across = -reach; across <= reach; across++) {
      const [dx, dy] = [centre.dx + across / stepsToPixel, centre.dy + down / stepsToPixel];
      trials.push({ dx, dy, cost: mismatch(a, b, -dx, -dy) + mismatch(b, a, dx, dy) });
    }
  }
  return trials.sort(byFit);
}

/** The best trials that are not merely neighbours of a better one. */
function distinctBest(trials: readonly Trial[]): Trial[] {
  const best: Trial[] = [];
  for (const trial of trials) {
    if (best.some((other) => Math.abs(other.dx - trial.dx) <= 1 && Math.abs(other.dy - trial.dy) <= 1)) continue;
    if (best.push(trial) === CANDIDATES) break;
  }
  return best;
}

const inkOf = ({ samples }: Probe): number => samples.reduce((sum, ink) => sum + ink, 0);

const matchOf = ({ cost }: Trial, a: Probe, b: Probe): number => 1 - cost / (inkOf(a) + inkOf(b));

/** The samples on lines that run up and down, or on those that run across. */
function along(probe: Probe, isUpright: boolean): Probe {
  const { width, ink, xs, ys, samples } = probe;
  const isWanted = (_: number, sample: number): boolean => {
    const at = ys[sample] * width + xs[sample];
    return ink[at - FINE_EDGE_WIDTH] <= ink[at - FINE_EDGE_WIDTH * width] === isUpright;
  };
  return { ...probe, xs: xs.filter(isWanted), ys: ys.filter(isWanted), samples: samples.filter(isWanted) };
}

/** Far from its place a sheet can still have its long lines of one way on each other. So the other way decides. */
function leastMatch({ dx, dy }: Shift, a: Probe, b: Probe): number {
  const ways = [true, false].map((isUpright) => [along(a, isUpright), along(b, isUpright)]);
  const matches = ways
    .filter(([p, q]) => p.xs.length > 0 && q.xs.length > 0)
    .map(([p, q]) => matchOf({ dx, dy, cost: mismatch(p, q, -dx, -dy) + mismatch(q, p, dx, dy) }, p, q));
  return Math.min(...matches, 1);
}

/** Small angles only. */
function turned(probe: Probe, angle: number): Probe {
  const { width, height, xs, ys } = probe;
  return {
    ...probe,
    xs: xs.map((x, i) => Math.round(x - angle * (ys[i] - height / 2))),
    ys: ys.map((y, i) => Math.round(y + angle * (xs[i] - width / 2))),
  };
}

/** The best match of two coarse maps near a shift, when B may lie askew as well. */
function matchAskew(a: Probe, b: Probe, centre: Shift): number {
  const angleOfCell = 2 / Math.hypot(a.width, a.height);
  const turns = Math.ceil(MOST_SKEW / angleOfCell);
  const matches = Array.from({ length: 2 * turns + 1 }, (_, i) => {
    const angle = (i - turns) * angleOfCell;
    return matchOf(search(turned(a, -angle), turned(b, angle), centre, SKEWED_REACH)[0], a, b);
  });
  return Math.max(...matches);
}

/**
 * The pixels, to a tenth, by which B, as it lies on the raster now, must move to lie on A: at most `reach` each way, or
 * a little more.
 */
export function findAlignment(A: RasterImage, B: RasterImage, background: Rgb, reach: number): Alignment {
  const maps = [A, B].map((image) => inkMapOf(image, background));
  const [fineA, fineB] = maps.map((map) => probeOf(map, isFineEdge));
  const unmoved = { dx: 0, dy: 0 };
  if (fineA.xs.length === 0 || fineB.xs.length === 0) return { ...unmoved, match: 0, likeness: 0 };

  const [coarseA, coarseB] = maps.map((map) => probeOf(shrink(map), isCoarseEdge));
  const candidates = distinctBest(search(coarseA, coarseB, unmoved, Math.ceil(reach / COARSE)));
  const centres = [unmoved, ...candidates.map(({ dx, dy }) => ({ dx: dx * COARSE, dy: dy * COARSE }))];
  const [whole] = centres.map((centre) => search(fineA, fineB, centre, COARSE)[0]).sort(byFit);
  const [best] = search(fineA, fineB, whole, TENTHS, TENTHS);
  const likeness = matchAskew(coarseA, coarseB, candidates[0]);
  return { dx: best.dx, dy: best.dy, match: leastMatch(best, fineA, fineB), likeness };
}
