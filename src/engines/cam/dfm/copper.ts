import {
  type Box,
  boxOfPoints,
  distance,
  distanceToSegment,
  type Point,
  padBox,
  polygonContains,
  squareAround,
} from '#core/geometry';
import { scaling } from '#core/matrix';
import { MILS_PER_INCH } from '#core/numbers';
import type { DrawCommand, FlashCommand, GerberLayer } from '../formats/gerber/types';
import { loadedShape, secondSize } from '../geometry/aperture-shape';
import { arcOf, CHORD_ERROR_INCHES, flattenArc } from '../geometry/arc';
import { shiftBox } from '../geometry/bounds';
import { indexBoxes } from '../geometry/box-index';
import { type Gap, gapToShape } from '../geometry/distance';
import { type Shape, transformShape } from '../geometry/shape';

/** The checks work in mils throughout. */
export interface Trace {
  /** The centre line: two points, or more for an arc. */
  path: Point[];
  isLine: boolean;
  width: number;
  aperture: number | null;
  box: Box;
}

export interface Pad extends Point {
  shape: Shape;
  /** The smaller of its two sizes. */
  diameter: number;
  box: Box;
}

/** Its outline, in file units. */
export type Pour = Point[];

/** An end this close to a pad's edge is on the pad. */
const PAD_CAPTURE_MILS = 0.5;
/** In file units; stands in for a width of zero. */
const NOMINAL_WIDTH = 0.01;

/** Far more neighbours than the copper of a real layer has. */
const MOST_VISITS = 15_000_000;

/** Traces and pads that all lie on each other would take minutes to hold against each other. */
export class LayerTooDense extends Error {}

export const inInches = ({ x, y }: Point): Point => ({ x: x / MILS_PER_INCH, y: y / MILS_PER_INCH });

/** From a pad's edge to a segment. */
export function gapToPad(pad: Pad, from: Point, to: Point): Gap {
  const local = ({ x, y }: Point): Point => ({ x: x - pad.x, y: y - pad.y });
  const onBoard = ({ x, y }: Point): Point => ({ x: x + pad.x, y: y + pad.y });
  const gap = gapToShape(pad.shape, local(from), local(to));
  return { length: gap.length, onSegment: onBoard(gap.onSegment), onOther: onBoard(gap.onOther) };
}

export const endsOf = ({ path }: Trace): Point[] => [path[0], path[path.length - 1]];

export function endsOn(trace: Trace, pad: Pad): boolean {
  const reach = Math.max(trace.width / 2, PAD_CAPTURE_MILS);
  return endsOf(trace).some((end) => gapToPad(pad, end, end).length <= reach);
}

/** The dark traces and pads of a layer, indexed by place. Without nets a pour cannot be judged; it only fills gaps. */
export class Copper {
  readonly traces: Trace[] = [];
  readonly pads: Pad[] = [];
  private readonly searchTraces;
  private readonly searchPads;
  private pours: Pour[] = [];
  private readonly searchPours;
  private visits = 0;
  private readonly milsPerUnit: number;
  private readonly padShapes = new Map<Shape, Shape>();

  constructor(layer: GerberLayer) {
    this.milsPerUnit = layer.toInches(1) * MILS_PER_INCH;
    for (const command of layer.commands) {
      // Anything clear may have cut into the pours before it, so they no longer vouch for a gap.
      if (command.polarity === 'CLEAR') this.pours = [];
      else if (command.op === 'DRAW') this.addTrace(command);
      else if (command.op === 'FLASH') this.addPad(command);
      else for (const contour of command.contours) this.pours.push(contour);
    }
    this.searchTraces = indexBoxes(this.traces, (trace) => trace.box);
    this.searchPads = indexBoxes(this.pads, (pad) => pad.box);
    this.searchPours = indexBoxes(this.pours, boxOfPoints);
  }

  /** The positions in `traces` of those whose boxes touch a box. */
  traceIndexesIn(box: Box): number[] {
    return this.visited(this.searchTraces(box));
  }

  padsIn(box: Box): Pad[] {
    return this.visited(this.searchPads(box)).map((index) => this.pads[index]);
  }

  /** Whether a pad, a pour or a trace that `counts` lies on the point. */
  covers(point: Point, counts: (trace: Trace) => boolean = () => true): boolean {
    return (
      this.tracesAt(point).some(counts) ||
      this.padsIn(squareAround(point.x, point.y)).some((pad) => gapToPad(pad, point, point).length === 0) ||
      this.poursAt(point).length > 0
    );
  }

  tracesAt(point: Point): Trace[] {
    const isOn = ({ path, width }: Trace): boolean =>
      path.some((corner, index) => index > 0 && distanceToSegment(point, path[index - 1], corner) <= width / 2);
    return this.traceIndexesIn(squareAround(point.x, point.y))
      .map((index) => this.traces[index])
      .filter(isOn);
  }

  poursAt(point: Point): Pour[] {
    const [x, y] = [point.x / this.milsPerUnit, point.y / this.milsPerUnit];
    return this.visited(this.searchPours(squareAround(x, y)))
      .map((index) => this.pours[index])
      .filter((pour) => polygonContains(pour, { x, y }));
  }

  private visited(found: number[]): number[] {
    this.visits += found.length;
    if (this.visits > MOST_VISITS) throw new LayerTooDense();
    return found;
  }

  private inMils(x: number, y: number): Point {
    return { x: x * this.milsPerUnit, y: y * this.milsPerUnit };
  }

  private addTrace(draw: DrawCommand): void {
    const arc = arcOf(draw);
    const onward = arc
      ? flattenArc(arc, (CHORD_ERROR_INCHES * MILS_PER_INCH) / this.milsPerUnit)
      : [{ x: draw.x2, y: draw.y2 }];
    const path = [this.inMils(draw.x1, draw.y1), ...onward.map(({ x, y }) => this.inMils(x, y))];
    const width = (draw.apertureDef.params[0] || NOMINAL_WIDTH) * draw.scale * this.milsPerUnit;
    const isLine = draw.mode === 'G01' && distance(path[0], path[1]) > 0;
    this.traces.push({ path, isLine, width, aperture: draw.aperture, box: padBox(boxOfPoints(path), width / 2) });
  }

  private addPad(flash: FlashCommand): void {
    const loaded = loadedShape(flash);
    if (loaded.parts.length === 0) return;
    const shape = this.padShapes.get(loaded) ?? transformShape(loaded, scaling(this.milsPerUnit));
    this.padShapes.set(loaded, shape);
    const { x, y } = this.inMils(flash.x, flash.y);
    const [width] = flash.apertureDef.params;
    const diameter = Math.min(width, secondSize(flash.apertureDef) ?? width) * flash.scale * this.milsPerUnit;
    this.pads.push({ x, y, shape, diameter, box: shiftBox(shape.box, x, y) });
  }
}
