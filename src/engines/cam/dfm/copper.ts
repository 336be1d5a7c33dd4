import { type Box, boxOfPoints, distance, type Point, padBox, squareAround } from '#core/geometry';
import { scaling } from '#core/matrix';
import { MILS_PER_INCH } from '#core/numbers';
import type { DrawCommand, FlashCommand, GerberCommand, GerberLayer, Polarity } from '../formats/gerber/types';
import { loadedShape, penWidth, secondSize } from '../geometry/aperture-shape';
import { arcOf, CHORD_ERROR_INCHES, flattenArc } from '../geometry/arc';
import { shiftBox } from '../geometry/bounds';
import { indexBoxes } from '../geometry/box-index';
import { type Gap, gapToShape } from '../geometry/distance';
import { outlineOf } from '../geometry/outline-test';
import { type Shape, transformShape } from '../geometry/shape';
import { type Scan, scanOf, scanOutline, scanRounded } from '../geometry/spans';

/** The checks work in mils throughout. */
export interface Drawn {
  /** The place in the file: what is clear removes only what was drawn before it. */
  order: number;
  box: Box;
  scan: Scan;
}

export interface Trace extends Drawn {
  /** The centre line: two points, or more for an arc. */
  path: Point[];
  isLine: boolean;
  width: number;
  aperture: number | null;
}

export interface Pad extends Drawn, Point {
  shape: Shape;
  /** The smaller of its two sizes. */
  diameter: number;
}

/** In file units; stands in for a width of zero. */
const NOMINAL_WIDTH = 0.01;
/** Several times what the densest boards need. */
const MOST_STEPS = { ofAny: 5_000_000, forEachCommand: 1000 };

/** Traces and pads that all lie on each other would take minutes to hold against each other. */
export class LayerTooDense extends Error {}

/** Counts what the checks of a layer look at. */
export class Effort {
  private left: number;

  constructor(commandCount: number) {
    this.left = MOST_STEPS.ofAny + MOST_STEPS.forEachCommand * commandCount;
  }

  add(steps: number): void {
    this.left -= steps;
    if (this.left < 0) throw new LayerTooDense();
  }
}

export const inInches = ({ x, y }: Point): Point => ({ x: x / MILS_PER_INCH, y: y / MILS_PER_INCH });

/** From a pad's edge to a segment. */
export function gapToPad(pad: Pad, from: Point, to: Point): Gap {
  const local = ({ x, y }: Point): Point => ({ x: x - pad.x, y: y - pad.y });
  const onBoard = ({ x, y }: Point): Point => ({ x: x + pad.x, y: y + pad.y });
  const gap = gapToShape(pad.shape, local(from), local(to));
  return { length: gap.length, onSegment: onBoard(gap.onSegment), onOther: onBoard(gap.onOther) };
}

export const endsOf = ({ path }: Trace): Point[] => [path[0], path[path.length - 1]];

/** What a layer draws in one polarity, indexed by place. */
class Artwork {
  /** The traces, the pads and the contours of the pours. */
  readonly pieces: Drawn[] = [];
  readonly traces: Trace[] = [];
  readonly pads: Pad[] = [];
  private readonly searchPieces;
  private readonly searchTraces;
  private readonly searchPads;
  private readonly milsPerUnit: number;
  private readonly padShapes = new Map<Shape, { shape: Shape; scan: Scan }>();

  constructor(
    layer: GerberLayer,
    polarity: Polarity,
    private readonly effort: Effort,
    isOnBoard: (command: GerberCommand) => boolean,
  ) {
    this.milsPerUnit = layer.toInches(1) * MILS_PER_INCH;
    for (const [order, command] of layer.commands.entries()) {
      if (command.polarity === polarity && isOnBoard(command)) this.add(command, order);
    }
    this.searchPieces = indexBoxes(this.pieces, ({ box }) => box);
    this.searchTraces = indexBoxes(this.traces, ({ box }) => box);
    this.searchPads = indexBoxes(this.pads, ({ box }) => box);
  }

  /** The positions in `traces` of those whose boxes touch a box. */
  traceIndexesIn(box: Box): number[] {
    return this.visited(this.searchTraces(box));
  }

  padsIn(box: Box): Pad[] {
    return this.visited(this.searchPads(box)).map((index) => this.pads[index]);
  }

  piecesAt({ x, y }: Point): Drawn[] {
    return this.visited(this.searchPieces(squareAround(x, y)))
      .map((index) => this.pieces[index])
      .filter(({ scan }) => scan(y).some(({ from, to }) => from <= x && x <= to));
  }

  private visited(found: number[]): number[] {
    this.effort.add(found.length);
    return found;
  }

  private add(command: GerberCommand, order: number): void {
    if (command.op === 'DRAW') this.addTrace(command, order);
    else if (command.op === 'FLASH') this.addPad(command, order);
    else {
      for (const contour of command.contours) {
        const corners = contour.map((point) => this.inMils(point));
        const outline = outlineOf(corners);
        this.pieces.push({ order, box: boxOfPoints(corners), scan: (y) => scanOutline(outline, y) });
      }
    }
  }

  private inMils({ x, y }: Point): Point {
    return { x: x * this.milsPerUnit, y: y * this.milsPerUnit };
  }

  private addTrace(draw: DrawCommand, order: number): void {
    const arc = arcOf(draw);
    const onward = arc
      ? flattenArc(arc, (CHORD_ERROR_INCHES * MILS_PER_INCH) / this.milsPerUnit)
      : [{ x: draw.x2, y: draw.y2 }];
    const path = [{ x: draw.x1, y: draw.y1 }, ...onward].map((point) => this.inMils(point));
    const width = (penWidth(draw) || NOMINAL_WIDTH) * this.milsPerUnit;
    const chords = path.slice(1).map((to, index) => [path[index], to]);
    const isLine = draw.mode === 'G01' && distance(path[0], path[1]) > 0;
    const trace: Trace = {
      order,
      path,
      isLine,
      width,
      aperture: draw.aperture,
      box: padBox(boxOfPoints(path), width / 2),
      scan: (y) => chords.flatMap((chord) => scanRounded(chord, width / 2, y)),
    };
    this.traces.push(trace);
    this.pieces.push(trace);
  }

  private addPad(flash: FlashCommand, order: number): void {
    const loaded = loadedShape(flash);
    if (loaded.parts.length === 0) return;
    const { shape, scan } = this.padShape(loaded);
    const { x, y } = this.inMils(flash);
    const [width] = flash.apertureDef.params;
    const diameter = Math.min(width, secondSize(flash.apertureDef) ?? width) * flash.scale * this.milsPerUnit;
    const pad: Pad = {
      order,
      x,
      y,
      shape,
      diameter,
      box: shiftBox(shape.box, x, y),
      scan: (height) => scan(height - y).map(({ from, to }) => ({ from: from + x, to: to + x })),
    };
    this.pads.push(pad);
    this.pieces.push(pad);
  }

  private padShape(loaded: Shape): { shape: Shape; scan: Scan } {
    const known = this.padShapes.get(loaded);
    if (known) return known;
    const shape = transformShape(loaded, scaling(this.milsPerUnit));
    const made = { shape, scan: scanOf(shape) };
    this.padShapes.set(loaded, made);
    return made;
  }
}

/** The copper of a layer: what is drawn dark, less what was cleared of it later. */
export class Copper {
  readonly effort: Effort;
  private readonly dark: Artwork;
  private readonly clear: Artwork;

  /** The title block and the notes beside the board are no copper. */
  constructor(layer: GerberLayer, isOnBoard: (command: GerberCommand) => boolean = () => true) {
    this.effort = new Effort(layer.commands.length);
    this.dark = new Artwork(layer, 'DARK', this.effort, isOnBoard);
    this.clear = new Artwork(layer, 'CLEAR', this.effort, isOnBoard);
  }

  piecesOf(polarity: Polarity): Drawn[] {
    return (polarity === 'DARK' ? this.dark : this.clear).pieces;
  }

  get traces(): readonly Trace[] {
    return this.dark.traces;
  }

  get pads(): readonly Pad[] {
    return this.dark.pads;
  }

  traceIndexesIn(box: Box): number[] {
    return this.dark.traceIndexesIn(box);
  }

  padsIn(box: Box): Pad[] {
    return this.dark.padsIn(box);
  }

  /** What is drawn there and was not cleared since. */
  piecesAt(point: Point): Drawn[] {
    const pieces = this.dark.piecesAt(point);
    const clearing = pieces.length > 0 ? this.clear.piecesAt(point) : [];
    return pieces.filter(({ order }) => clearing.every((later) => later.order < order));
  }

  covers(point: Point): boolean {
    return this.piecesAt(point).length > 0;
  }
}
