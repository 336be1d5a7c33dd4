import type { Matrix } from '#core/matrix';
import type { DrillLayer } from '../formats/excellon/types';
import type { DrawCommand, FlashCommand, GerberLayer, RegionCommand } from '../formats/gerber/types';
import { type IPCTestRecord, nodeDiameter } from '../formats/netlist/records';
import { loadedShape, penWidth, sweptArea } from '../geometry/aperture-shape';
import { disc, type Shape } from '../geometry/shape';
import { fillShape, Pen, type RenderMode } from './outlines';
import { type PdfColour, PdfContent } from './pdf-content';

/** What a layer is drawn onto. */
export interface PdfSurface {
  content: PdfContent;
  /** From board inches to page points. */
  toPage: Matrix;
  mode: RenderMode;
  /** Keeps operators as a form object of the document, and answers those that run it. */
  defineForm(operators: string): string;
}

export interface GerberLook {
  trace: PdfColour;
  pad: PdfColour;
  clear: PdfColour;
  inverted: boolean;
  isSilk: boolean;
}

export const ACCENT: PdfColour = '0.22 0.74 0.97';
const RING: PdfColour = '0.92 0.7 0.03';

/** In points. */
const LINE = { region: 1, flash: 0.35, outline: 0.3, skeleton: 0.2, leastFine: 0.06, least: 0.14 };
const LEAST_FLASH = 0.35;
const HOLE = { leastRadius: 1.2, leastSlot: 1.5, ring: 0.8, outline: 1 };
const NODE = { leastRadius: 2.5, line: 0.9, highlightedLine: 1.8 };

/** In points of the page, however small the board is drawn. */
export const LEAST_NODE_REACH = NODE.leastRadius + NODE.line / 2;

const FINE_TRACK_INCHES = 0.006;
const ZERO_WIDTH_INCHES = 0.0025;

/** Renderers read a form anew each time it is run, so a pad is quicker inline; only long ones are worth the saving. */
const LONGEST_INLINE_PAD = 2000;

/**
 * Every command is painted by itself. Joining them into long paths would let the smoothing of an edge depend on its
 * neighbours in the file, and an unchanged track would then differ from one revision's picture to the other's.
 */
class GerberPainter {
  private readonly content: PdfContent;
  private readonly pen: Pen;
  private readonly pads = new Map<Shape, string>();

  constructor(
    private readonly surface: PdfSurface,
    private readonly layer: GerberLayer,
    private readonly look: GerberLook,
  ) {
    this.content = surface.content;
    this.pen = Pen.forFile(surface.content, surface.toPage, layer);
  }

  paint(): void {
    const { trace, pad, clear, inverted } = this.look;
    for (const command of this.layer.commands) {
      const isClear = (command.polarity === 'CLEAR') !== inverted;
      if (command.op === 'FLASH') this.flash(command, isClear ? clear : pad);
      else if (command.op === 'DRAW') this.draw(command, isClear ? clear : trace);
      else this.region(command, isClear ? clear : trace);
    }
  }

  private get fills(): boolean {
    return this.surface.mode === 'fill';
  }

  /** The contours of a region add up; none is a hole in another. */
  private region({ contours }: RegionCommand, colour: PdfColour): void {
    if (this.fills) this.content.setFill(colour);
    else this.content.setStroke(colour, LINE.region);
    for (const contour of contours) {
      this.pen.polygon(contour);
      this.content.write(this.fills ? 'f*' : 'S');
    }
  }

  private draw(draw: DrawCommand, colour: PdfColour): void {
    const width = this.lineWidth(draw);
    const area = this.fills && width > LINE.least ? sweptArea(draw) : undefined;
    if (area) {
      this.content.setFill(colour);
      this.pen.part(area);
      this.content.write('f');
    } else {
      this.content.setStroke(colour, width);
      this.pen.centreLine(draw);
      this.content.write('S');
    }
  }

  private lineWidth(draw: DrawCommand): number {
    const { mode, toPage } = this.surface;
    if (mode !== 'fill') return LINE[mode];
    const inches = Math.max(0, this.layer.toInches(penWidth(draw))) || ZERO_WIDTH_INCHES;
    const isFine = inches <= FINE_TRACK_INCHES || this.look.isSilk;
    return Math.max(inches * Math.abs(toPage[0]), isFine ? LINE.leastFine : LINE.least);
  }

  private flash(flash: FlashCommand, colour: PdfColour): void {
    const shape = loadedShape(flash);
    if (shape.parts.length === 0) return;
    const operators = this.pads.get(shape) ?? this.padOperators(shape);
    this.pads.set(shape, operators);
    if (this.fills) this.content.setFill(colour);
    else this.content.setStroke(colour, LINE.flash);
    this.content.stamp(this.pen.place(flash), operators);
  }

  private padOperators(shape: Shape): string {
    const pad = new PdfContent();
    const pen = this.pen.forFlash(pad, shape, LEAST_FLASH);
    if (this.fills) {
      fillShape(pen, shape, { fill: () => pad.write('f'), clip: () => pad.write('W* n') });
    } else {
      for (const part of shape.parts) pen.part(part);
      pad.write('S');
    }
    const operators = pad.text();
    return operators.length > LONGEST_INLINE_PAD ? this.surface.defineForm(operators) : operators;
  }
}

export function paintGerber(surface: PdfSurface, layer: GerberLayer, look: GerberLook): void {
  new GerberPainter(surface, layer, look).paint();
}

export function paintDrills(
  { content, toPage, mode }: PdfSurface,
  layer: DrillLayer,
  hole: PdfColour,
  rings: boolean,
): void {
  const pen = Pen.forFile(content, toPage, layer);
  for (const slot of layer.slots) {
    content.setStroke(RING, Math.max(HOLE.leastSlot, slot.diameter * pen.scale));
    pen.line(slot);
    content.write('S');
  }
  const filled = rings ? 'B' : 'f';
  content.setFill(hole);
  content.setStroke(RING, mode === 'fill' ? HOLE.ring : HOLE.outline);
  for (const hit of layer.hits) {
    pen.part(disc(hit, Math.max(HOLE.leastRadius / pen.scale, hit.diameter / 2)));
    content.write(mode === 'fill' ? filled : 'S');
  }
}

export function paintNodes(
  { content, toPage }: PdfSurface,
  nodes: readonly IPCTestRecord[],
  highlightNet?: string | null,
): void {
  const pen = new Pen(content, toPage);
  for (const node of nodes) {
    content.setStroke(ACCENT, node.net === highlightNet ? NODE.highlightedLine : NODE.line);
    pen.part(disc({ x: node.xIn, y: node.yIn }, Math.max(NODE.leastRadius / pen.scale, nodeDiameter(node) / 2)));
    content.write('S');
  }
}
