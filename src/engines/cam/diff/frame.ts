import { type Box, boxCentre, type Point } from '#core/geometry';
import { boxInInches, type InFileUnits, shiftBox } from '../geometry/bounds';
import type { KeyWriter } from './key-table';
import type { Ends, Extent } from './primitives';

interface Segment {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

/** Brings one file's numbers into the frame of the comparison: inches, shifted, and for keys counted in steps. */
export class Frame {
  private readonly inchesPerUnit: number;

  constructor(
    private readonly file: InFileUnits,
    private readonly offset: Point,
    readonly step: number,
    readonly keys: KeyWriter,
  ) {
    this.inchesPerUnit = file.toInches(1);
  }

  size(value: number): number {
    return this.file.toInches(value);
  }

  point(x: number, y: number): Point {
    return { x: this.size(x) + this.offset.x, y: this.size(y) + this.offset.y };
  }

  box(box: Box): Box {
    return shiftBox(boxInInches(box, this.file), this.offset.x, this.offset.y);
  }

  ends({ x1, y1, x2, y2 }: Segment): Ends {
    const from = this.point(x1, y1);
    const to = this.point(x2, y2);
    return { x1In: from.x, y1In: from.y, x2In: to.x, y2In: to.y };
  }

  keySize(value: number): void {
    this.keys.add(this.steps(value, 0));
  }

  keyPoint(x: number, y: number): void {
    this.keys.add(this.steps(x, this.offset.x));
    this.keys.add(this.steps(y, this.offset.y));
  }

  /** The same key in whichever direction the segment runs. */
  keyEnds({ x1, y1, x2, y2 }: Segment): void {
    const { x, y } = this.offset;
    const forward = (this.steps(x2, x) - this.steps(x1, x) || this.steps(y2, y) - this.steps(y1, y)) >= 0;
    this.keyPoint(forward ? x1 : x2, forward ? y1 : y2);
    this.keyPoint(forward ? x2 : x1, forward ? y2 : y1);
  }

  private steps(value: number, offset: number): number {
    return Math.round((value * this.inchesPerUnit + offset) / this.step);
  }
}

/** For each item of Rev B, the position of its partner in Rev A, or -1. */
export type Partners = Int32Array;

/** The items of one revision. */
export interface Plotted<Item> {
  items: readonly Item[];
  frame: Frame;
}

/** For the item at a position; what is as near as the tolerance, in inches, counts as the same. */
export type TraceTest = (index: number, tolerance: number) => boolean;

/** How one kind of item is compared. Records are built only for items whose key finds no partner. */
export interface FeatureKind<Item, Primitive> {
  /** Adds the item's quantised geometry to the frame's key table. */
  writeKey(item: Item, frame: Frame): void;
  toPrimitive(item: Item, frame: Frame): Primitive;
  isSameWithin(a: Primitive, b: Primitive, tolerance: number): boolean;
  /** Whether an item without a partner shows in the picture. All do when missing. */
  traceTest?(own: Plotted<Item>, other: Plotted<Item>): TraceTest;
  /** Where order counts: the positions of Rev B's items that have a partner, yet no longer its effect. */
  reordered?(itemsB: readonly Item[], findPartners: () => Partners, frameB: Frame): number[];
}

export const halfDiagonal = (box: Box): number => Math.hypot(box.maxX - box.minX, box.maxY - box.minY) / 2;

export const extentOf = (box: Box, rIn: number, centre = boxCentre(box)): Extent => ({
  xIn: centre.x,
  yIn: centre.y,
  minXIn: box.minX,
  maxXIn: box.maxX,
  minYIn: box.minY,
  maxYIn: box.maxY,
  rIn,
});

export function strokeExtent({ x1In, y1In, x2In, y2In }: Ends, width: number): Extent {
  const half = width / 2;
  return {
    xIn: (x1In + x2In) / 2,
    yIn: (y1In + y2In) / 2,
    minXIn: Math.min(x1In, x2In) - half,
    maxXIn: Math.max(x1In, x2In) + half,
    minYIn: Math.min(y1In, y2In) - half,
    maxYIn: Math.max(y1In, y2In) + half,
    rIn: Math.hypot(x2In - x1In, y2In - y1In) / 2 + half,
  };
}

export const isWithin = (tolerance: number, dx: number, dy = 0): boolean => dx * dx + dy * dy <= tolerance * tolerance;

export const sameCentre = (a: Extent, b: Extent, tolerance: number): boolean =>
  isWithin(tolerance, a.xIn - b.xIn, a.yIn - b.yIn);

export const sameEnds = (a: Ends, b: Ends, tolerance: number): boolean =>
  isWithin(tolerance, a.x1In - b.x1In, a.y1In - b.y1In) && isWithin(tolerance, a.x2In - b.x2In, a.y2In - b.y2In);

export const sameEndsEitherWay = (a: Ends, b: Ends, tolerance: number): boolean =>
  sameEnds(a, b, tolerance) || sameEnds(a, { x1In: b.x2In, y1In: b.y2In, x2In: b.x1In, y2In: b.y1In }, tolerance);
