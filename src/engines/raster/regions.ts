import { groupBy } from '#core/collections';
import { boxToRect, emptyBox, includeBox, includePoint, type Rect, rectToBox, type Size } from '#core/geometry';
import { MM_PER_INCH } from '#core/numbers';
import { isCentredIn } from './ignore-zones';
import { COLOUR_ONLY, type DiffKind, type DiffRegion, type DiffSubBox } from './model';

export const CELL_SHIFT = 3;
const CELL = 1 << CELL_SHIFT;
/** Cells join across one empty cell, which keeps the letters of a word and the dashes of a line together. */
const JOIN_REACH = 2;
const MAX_SUB_BOXES = 240;
/** One side must have this many times the other's pixels for a region to be purely removed or added. */
const DOMINANCE = 3;
const ROW_BAND = 120;
/** Drawings keep farther from the edge of the paper. On scans that edge shows, and each time in other pieces. */
const PAPER_RIM_MM = 4;

/** Of the differing pixels in a cell: where lines cross, the odd one is no mere edge. */
const MOST_ODD = 2;
const ODD_SHARE = 1 / 3;
/** So many pixels that are no mere edges are a change of their own, whatever the edges around them hang together with. */
const OWN_CHANGE = 16;

/** A cell that differs, one that differs only in the edges of lines, and one that only joins such cells. */
const [CLEAR, EDGE, FAINT] = [1, 2, 3];

/** The count of differing pixels in each 8-pixel cell of a raster. */
export interface CellGrid {
  width: number;
  height: number;
  columns: number;
  rows: number;
  onlyA: Uint8Array;
  onlyB: Uint8Array;
  /** Of both together, those where a stroke only took another colour. */
  recoloured: Uint8Array;
  /** On scans, those that differ by nearly the tolerance. */
  faint: Uint8Array;
  /** Of both together, those that are no mere edges of lines. Not known on scans in grey or colour. */
  beyondEdges?: Uint8Array;
}

export interface RegionOptions {
  dpi: number;
  /** The differing pixels that a cell needs to count. */
  minpx: number;
  /** Lists each region's cells as its sub-boxes. */
  subBoxes?: boolean;
  ignore?: readonly Rect[];
}

export function createCellGrid(width: number, height: number, tellsEdges: boolean): CellGrid {
  const columns = Math.ceil(width / CELL);
  const rows = Math.ceil(height / CELL);
  const counts = (): Uint8Array => new Uint8Array(columns * rows);
  return {
    width,
    height,
    columns,
    rows,
    onlyA: counts(),
    onlyB: counts(),
    recoloured: counts(),
    faint: counts(),
    beyondEdges: tellsEdges ? counts() : undefined,
  };
}

export const cellAt = ({ columns }: CellGrid, x: number, y: number): number =>
  (y >> CELL_SHIFT) * columns + (x >> CELL_SHIFT);

export function kindOf(onlyA: number, onlyB: number): DiffKind {
  if (onlyB === 0 || onlyA > DOMINANCE * onlyB) return 'r';
  return onlyA === 0 || onlyB > DOMINANCE * onlyA ? 'a' : 'c';
}

/** Reading order: in bands from the top, and from the left within a band. Sorts in place. */
export const sortRegions = <T extends Rect>(regions: T[]): T[] =>
  regions.sort((p, q) => Math.floor(p.y / ROW_BAND) - Math.floor(q.y / ROW_BAND) || p.x - q.x);

export function groupRegions(grid: CellGrid, options: RegionOptions): DiffRegion[] {
  const { onlyA, onlyB } = grid;
  const minimum = Math.max(1, options.minpx);
  const waiting = new Uint8Array(onlyA.length);
  for (let cell = 0; cell < waiting.length; cell++) {
    if (onlyA[cell] + onlyB[cell] >= minimum) waiting[cell] = isLineEdge(grid, cell) ? EDGE : CLEAR;
    else if (grid.faint[cell] >= minimum) waiting[cell] = FAINT;
  }

  const regions: DiffRegion[] = [];
  for (const kind of [CLEAR, EDGE]) {
    for (let seed = waiting.indexOf(kind); seed >= 0; seed = waiting.indexOf(kind, seed)) {
      const cells = takeConnected(grid, waiting, seed);
      if (kind === EDGE || isOwnChange(grid, cells)) regions.push(regionOf(grid, cells, options));
      else for (const cell of cells) waiting[cell] = EDGE;
    }
  }
  return sortRegions(regions);
}

function isLineEdge({ beyondEdges, onlyA, onlyB }: CellGrid, cell: number): boolean {
  return beyondEdges !== undefined && beyondEdges[cell] <= Math.min(MOST_ODD, ODD_SHARE * (onlyA[cell] + onlyB[cell]));
}

const isOwnChange = ({ beyondEdges }: CellGrid, cells: readonly number[]): boolean =>
  !beyondEdges || cells.reduce((sum, cell) => sum + beyondEdges[cell], 0) >= OWN_CHANGE;

/**
 * The differing cells that hang together with `seed`; they are struck out of `waiting`, and so are those that join them.
 * Line edges around a change belong to it, but lead no further: they may run along the frame and all that touches it.
 */
function takeConnected({ columns, rows }: CellGrid, waiting: Uint8Array, seed: number): number[] {
  const cells = [seed];
  const differing = [seed];
  const followsEdges = waiting[seed] === EDGE;
  waiting[seed] = 0;
  for (let next = 0; next < cells.length; next++) {
    const column = cells[next] % columns;
    const row = (cells[next] - column) / columns;
    const right = Math.min(columns - 1, column + JOIN_REACH);
    const bottom = Math.min(rows - 1, row + JOIN_REACH);
    for (let y = Math.max(0, row - JOIN_REACH); y <= bottom; y++) {
      for (let x = Math.max(0, column - JOIN_REACH); x <= right; x++) {
        const neighbour = y * columns + x;
        const kind = waiting[neighbour];
        if (!kind) continue;
        if (kind !== FAINT) differing.push(neighbour);
        if (kind !== EDGE || followsEdges) cells.push(neighbour);
        waiting[neighbour] = 0;
      }
    }
  }
  return differing;
}

/** Where a region lies, which for a gathered one is not all over its box. */
export const placesOf = (region: DiffRegion): readonly Rect[] => region.places ?? [region];

export function joinRegions(first: DiffRegion, second: DiffRegion): DiffRegion {
  const box = rectToBox(first);
  includeBox(box, rectToBox(second));
  return {
    ...first,
    ...boxToRect(box),
    onlyA: first.onlyA + second.onlyA,
    onlyB: first.onlyB + second.onlyB,
    subBoxes: [...first.subBoxes, ...second.subBoxes].slice(0, MAX_SUB_BOXES),
  };
}

/** In pixels. */
export const paperRim = (dpi: number): number => (PAPER_RIM_MM / MM_PER_INCH) * dpi;

/** Makes one region of all that differs along the same edge of the paper. */
export function joinAlongEdges(regions: DiffRegion[], { width, height }: Size, dpi: number): DiffRegion[] {
  const rim = paperRim(dpi);
  const edgeOf = ({ x, y, w, h }: Rect): number =>
    [x + w, y + h, width - x, height - y].findIndex((reach) => reach <= rim);
  return sortRegions(
    [...groupBy(regions, edgeOf)].flatMap(([edge, pieces]) => {
      if (edge < 0 || pieces.length === 1) return pieces;
      const joined = pieces.reduce(joinRegions);
      return { ...joined, kind: kindOf(joined.onlyA, joined.onlyB), note: undefined };
    }),
  );
}

function cellRect({ columns, width, height }: CellGrid, cell: number): Rect {
  const x = (cell % columns) * CELL;
  const y = Math.floor(cell / columns) * CELL;
  return { x, y, w: Math.min(CELL, width - x), h: Math.min(CELL, height - y) };
}

function regionOf(grid: CellGrid, cells: readonly number[], options: RegionOptions): DiffRegion {
  const box = emptyBox();
  let onlyA = 0;
  let onlyB = 0;
  let recoloured = 0;
  for (const cell of cells) {
    const { x, y, w, h } = cellRect(grid, cell);
    includePoint(box, x, y);
    includePoint(box, x + w, y + h);
    onlyA += grid.onlyA[cell];
    onlyB += grid.onlyB[cell];
    recoloured += grid.recoloured[cell];
  }
  const subBoxes = options.subBoxes ? subBoxesOf(grid, cells, options.ignore ?? []) : [];
  const region: DiffRegion = {
    ...boxToRect(box),
    dpi: options.dpi,
    kind: kindOf(onlyA, onlyB),
    subBoxes,
    onlyA,
    onlyB,
  };
  if (cells.every((cell) => isLineEdge(grid, cell))) region.isLineEdges = true;
  // Re-exported drawings are full of these, wherever two colours cross in another order; the note saves a look.
  return recoloured === onlyA + onlyB ? { ...region, kind: 'c', note: COLOUR_ONLY } : region;
}

/** A large region is thinned evenly, so that its boxes still trace all of it. */
function subBoxesOf(grid: CellGrid, cells: readonly number[], ignore: readonly Rect[]): DiffSubBox[] {
  const stride = Math.ceil(cells.length / MAX_SUB_BOXES);
  return cells
    .filter((_, index) => index % stride === 0)
    .map((cell) => ({ ...cellRect(grid, cell), kind: kindOf(grid.onlyA[cell], grid.onlyB[cell]) }))
    .filter((box) => !isCentredIn(ignore, box));
}
