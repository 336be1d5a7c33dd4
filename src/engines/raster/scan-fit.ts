/**
 * Lays one scan of a sheet on another. Each is cut into tiles, every tile looks for its own place on the other scan, and
 * one affine map is fitted to all of them. Tiles that disagree with most, because something changed there, lose their say.
 */
import { clamp } from '#core/geometry';
import { solveSymmetric } from '#core/linear';
import { about, IDENTITY, invert, type Matrix, multiply, rotation, scaling, sequence, translation } from '#core/matrix';
import { paperOf } from './even-ink';
import { type InkMap, inkMapOf } from './ink-map';
import type { RasterImage } from './model';
import { pixelsOf } from './pixels';

/** Less ink than this is grain, or uneven light, and would give blank paper a place of its own. */
const GRAIN = 32;

/** In pixels. */
const TILE = 64;
/** The mean change of ink between neighbours that makes a tile worth placing. */
const LEAST_CONTRAST = 1.5;

/** How many times the pictures are halved, from coarse to fine, how many tiles then look for their places, and how far. */
const [COARSE, ...FINER] = [
  { halvings: 2, reach: 8, tiles: 60 },
  { halvings: 1, reach: 4, tiles: 240 },
  { halvings: 0, reach: 3, tiles: 240 },
];

/** In pixels: how far a tile may lie beside the common map and keep half its say, as the fit closes in. */
const TOLERANCES = [Infinity, 6, 3, 1.5, 0.75, 0.5];
/** Next to 1 for each tile: what the lines of a sheet leave open stays as it was. */
const INERTIA = 0.05;

const ROUGH_HALVINGS = 5;
/** In degrees. */
const MOST_TURN = 2;
const TURN_STEP = 0.5;
/** Grids and hatching fit almost as well one pitch away, so several rough answers get a closer look. */
const STARTS = 4;
/** Faint lines then count like bold ones, and the dark rim that a scanner leaves round the paper no more than a line. */
const FULL_EDGE = 64;

/** How badly a tile fits near its best place (x, y): by gx·dx + gy·dy + (hxx·dx² + 2·hxy·dx·dy + hyy·dy²) / 2 more. */
interface Placement {
  /** 1, and the tile's middle with the sheet from -1 to 1. */
  at: [number, number, number];
  x: number;
  y: number;
  gx: number;
  gy: number;
  hxx: number;
  hxy: number;
  hyy: number;
}

function halved({ width, height, ink }: InkMap): InkMap {
  const [columns, rows] = [width >> 1, height >> 1];
  const half = new Uint8Array(columns * rows);
  for (let y = 0; y < rows; y++) {
    for (let x = 0, i = 2 * y * width; x < columns; x++, i += 2)
      half[y * columns + x] = (ink[i] + ink[i + 1] + ink[i + width] + ink[i + width + 1] + 2) >> 2;
  }
  return { width: columns, height: rows, ink: half };
}

/** The map between two pictures, from that between their halved copies. */
function enlarged(map: Matrix, halvings: number): Matrix {
  // Positions are those of the pixels' middles.
  const toFull = about({ x: -0.5, y: -0.5 }, scaling(2 ** halvings));
  return sequence(invert(toFull), map, toFull);
}

function edgesOf({ width, height, ink }: InkMap): InkMap {
  const edges = new Uint8Array(ink.length);
  for (let i = 0; i < ink.length - width; i++)
    edges[i] = Math.min(FULL_EDGE, Math.abs(ink[i] - ink[i + 1]) + Math.abs(ink[i] - ink[i + width]));
  return { width, height, ink: edges };
}

/** An area of a picture's copy that `toMap` leads to the picture. */
function drawn({ width, height, ink }: InkMap, toMap: Matrix, left: number, top: number, w: number, h = w): Uint8Array {
  const [a, b, c, d, e, f] = toMap;
  const area = new Uint8Array(w * h);
  for (let y = 0; y < h; y++) {
    for (let x = 0; x < w; x++) {
      const u = a * (left + x) + c * (top + y) + e;
      const v = b * (left + x) + d * (top + y) + f;
      const [column, row] = [Math.floor(u), Math.floor(v)];
      if (column < 0 || row < 0 || column >= width - 1 || row >= height - 1) continue;
      const i = row * width + column;
      const above = ink[i] + (u - column) * (ink[i + 1] - ink[i]);
      const below = ink[i + width] + (u - column) * (ink[i + width + 1] - ink[i + width]);
      area[y * w + x] = above + (v - row) * (below - above) + 0.5;
    }
  }
  return area;
}

/** Of two runs of values. Most of the time is spent here, so it stays with whole numbers. */
function squaredDistance(p: Uint8Array, fromP: number, q: Uint8Array, fromQ: number, length: number): number {
  let sum = 0;
  for (let i = 0; i < length; i++) {
    const distance = p[fromP + i] - q[fromQ + i];
    sum += distance * distance;
  }
  return sum;
}

/** Where most edges of both pictures meet, within some thirty pixels: the likeliest maps from A to B. */
function roughMaps(A: InkMap, B: InkMap, reach: number): Matrix[] {
  let [a, b] = [edgesOf(A), edgesOf(B)];
  for (let i = 0; i < ROUGH_HALVINGS; i++) [a, b] = [halved(a), halved(b)];
  const { width, height, ink } = a;
  const margin = Math.ceil(reach / 2 ** ROUGH_HALVINGS);
  const columns = width + 2 * margin;
  const trials: { cost: number; x: number; y: number; turn: Matrix }[] = [];
  for (let degrees = -MOST_TURN; degrees <= MOST_TURN; degrees += TURN_STEP) {
    const turn = about({ x: width / 2, y: height / 2 }, rotation(degrees));
    const turned = drawn(b, turn, -margin, -margin, columns, height + 2 * margin);
    for (let y = -margin; y <= margin; y++) {
      for (let x = -margin; x <= margin; x++) {
        let cost = 0;
        for (let row = 0; row < height; row++) {
          cost += squaredDistance(ink, row * width, turned, (row + y + margin) * columns + x + margin, width);
        }
        trials.push({ cost, x, y, turn });
      }
    }
  }
  const best: typeof trials = [];
  for (const trial of trials.sort((p, q) => p.cost - q.cost)) {
    if (best.every(({ x, y }) => Math.max(Math.abs(x - trial.x), Math.abs(y - trial.y)) > 1)) best.push(trial);
    if (best.length === STARTS) break;
  }
  return best.map(({ x, y, turn }) => enlarged(sequence(translation(x, y), turn), ROUGH_HALVINGS));
}

function hasLines({ width, ink }: InkMap, left: number, top: number): boolean {
  let sum = 0;
  for (let y = top; y < top + TILE - 1; y += 2) {
    for (let x = 0, i = y * width + left; x < TILE - 1; x++, i++)
      sum += Math.abs(ink[i] - ink[i + 1]) + Math.abs(ink[i] - ink[i + width]);
  }
  return 2 * sum >= LEAST_CONTRAST * TILE ** 2;
}

/** The corners of at most so many tiles, evenly over the sheet. */
function tilesOf(map: InkMap, limit: number): [left: number, top: number][] {
  const tiles: [number, number][] = [];
  for (let top = 0; top + TILE <= map.height; top += TILE) {
    for (let left = 0; left + TILE <= map.width; left += TILE) if (hasLines(map, left, top)) tiles.push([left, top]);
  }
  const stride = Math.ceil(tiles.length / limit);
  return tiles.filter((_, index) => index % stride === 0);
}

function placeTile(a: InkMap, b: InkMap, toB: Matrix, reach: number, left: number, top: number): Placement {
  const margin = reach + 1;
  const side = TILE + 2 * margin;
  const there = drawn(b, toB, left - margin, top - margin, side);
  const span = 2 * margin + 1;
  const costs = new Float64Array(span * span);
  for (let place = 0; place < costs.length; place++) {
    const [across, down] = [place % span, Math.floor(place / span)];
    let cost = 0;
    for (let y = 0; y < TILE; y += 2) {
      const row = (top + y) * a.width + left;
      cost += squaredDistance(a.ink, row, there, (y + down) * side + across, TILE);
    }
    costs[place] = cost;
  }
  let best = margin * span + margin;
  for (let y = 1; y < span - 1; y++) {
    for (let x = 1; x < span - 1; x++) if (costs[y * span + x] < costs[best]) best = y * span + x;
  }
  const cost = (x: number, y: number): number => costs[best + y * span + x];
  const hxx = Math.max(0, cost(1, 0) + cost(-1, 0) - 2 * cost(0, 0));
  const hyy = Math.max(0, cost(0, 1) + cost(0, -1) - 2 * cost(0, 0));
  // Noise must not make the best place a saddle.
  const most = 0.95 * Math.sqrt(hxx * hyy);
  const hxy = clamp((cost(1, 1) + cost(-1, -1) - cost(1, -1) - cost(-1, 1)) / 4, -most, most);
  // Bold ink says no more of its place than faint ink.
  const full = Math.max(hxx, hyy, 1);
  return {
    at: [1, (2 * left + TILE) / a.width - 1, (2 * top + TILE) / a.height - 1],
    x: (best % span) - margin,
    y: Math.floor(best / span) - margin,
    // Along a line, any place is as good.
    gx: hxx > 0 ? (cost(1, 0) - cost(-1, 0)) / 2 / full : 0,
    gy: hyy > 0 ? (cost(0, 1) - cost(0, -1)) / 2 / full : 0,
    hxx: hxx / full,
    hxy: hxy / full,
    hyy: hyy / full,
  };
}

const along = ([one, u, v]: Placement['at'], motion: readonly number[], first: number): number =>
  one * motion[first] + u * motion[first + 1] + v * motion[first + 2];

/** How the tiles lie beside the map, as one motion: three numbers for the way across by `at`, and three for that down. */
function commonMotion(placements: readonly Placement[]): { motion: number[]; agreement: number } {
  let motion = [0, 0, 0, 0, 0, 0];
  let agreement = 0;
  for (const tolerance of TOLERANCES) {
    const rows = motion.map((_, i) => motion.map((__, k) => (i === k ? INERTIA : 0)));
    const right = motion.map(() => 0);
    agreement = 0;
    for (const { at, x, y, gx, gy, hxx, hxy, hyy } of placements) {
      const [dx, dy] = [along(at, motion, 0) - x, along(at, motion, 3) - y];
      const weight = 1 / (1 + (hxx * dx * dx + 2 * hxy * dx * dy + hyy * dy * dy) / tolerance ** 2) ** 2;
      // A tile that finds nothing but blank paper has no place at all.
      if (hxx + hyy > 0) agreement += weight / placements.length;
      for (let i = 0; i < 3; i++) {
        right[i] += weight * at[i] * (hxx * x + hxy * y - gx);
        right[i + 3] += weight * at[i] * (hxy * x + hyy * y - gy);
        for (let k = 0; k < 3; k++) {
          const both = weight * at[i] * at[k];
          rows[i][k] += both * hxx;
          rows[i][k + 3] += both * hxy;
          rows[i + 3][k] += both * hxy;
          rows[i + 3][k + 3] += both * hyy;
        }
      }
    }
    motion = solveSymmetric(rows, right);
  }
  return { motion, agreement };
}

/** A closer map from A to B than the given one, and how many of the tiles have their place where it has them, 0 to 1. */
function refined(
  a: InkMap,
  b: InkMap,
  toB: Matrix,
  { reach, tiles }: typeof COARSE,
): { toB: Matrix; agreement: number } {
  const placements = tilesOf(a, tiles).map(([left, top]) => placeTile(a, b, toB, reach, left, top));
  if (placements.length === 0) return { toB, agreement: 0 };
  const { motion, agreement } = commonMotion(placements);
  const [x, xu, xv, y, yu, yv] = motion;
  const [u, v] = [2 / a.width, 2 / a.height];
  return { toB: multiply(toB, [1 + xu * u, yu * u, xv * v, 1 + yv * v, x - xu - xv, y - yu - yv]), agreement };
}

export interface ScanFit {
  /** From a point on B to its place on A. */
  toA: Matrix;
  /** How much of the sheet has its place where the map has it, 0 to 1. */
  agreement: number;
}

/** `reach` is how many pixels apart the sheets may lie; 0 for those that nearly match. */
export function fitScans(A: RasterImage, B: RasterImage, reach: number): ScanFit {
  const withoutGrain = (image: RasterImage): InkMap => {
    const map = inkMapOf(image, paperOf(pixelsOf(image)));
    for (let i = 0; i < map.ink.length; i++) map.ink[i] = Math.max(0, map.ink[i] - GRAIN);
    return map;
  };
  const levels = [[A, B].map(withoutGrain)];
  while (levels.length <= COARSE.halvings) levels.push(levels[levels.length - 1].map(halved));
  const refine = (toB: Matrix, level: typeof COARSE) => {
    const { halvings } = level;
    const [a, b] = levels[halvings];
    const fit = refined(a, b, enlarged(toB, -halvings), level);
    return { ...fit, toB: enlarged(fit.toB, halvings) };
  };
  const starts = reach === 0 ? [IDENTITY] : roughMaps(levels[0][0], levels[0][1], reach);
  let best = starts.map((toB) => refine(toB, COARSE)).reduce((p, q) => (q.agreement > p.agreement ? q : p));
  for (const level of FINER) best = refine(best.toB, level);
  const toA = invert(sequence(translation(-0.5, -0.5), best.toB, translation(0.5, 0.5)));
  return { toA, agreement: best.agreement };
}
