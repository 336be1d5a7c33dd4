/*
 * Paints a copper layer, its drill holes and its test points onto a 2D canvas. `render` fits the
 * bounds in inches to the canvas and hands one board-to-canvas matrix to every later step, so that
 * all of them line up. Later paint covers earlier paint: backdrop, copper in file order, holes,
 * then test points. Clear copper is painted in the substrate colour rather than erased, which
 * makes that order essential. Each step sets its colours and starts its path through `begin`.
 */
import type { Context2D } from '#core/context-2d';
import { type Box, emptyBox, includeBox, type Point, type Size, TAU } from '#core/geometry';
import { type Matrix, transformPoint } from '#core/matrix';
import type { DrillLayer } from '../formats/excellon/types';
import type { DrawCommand, FlashCommand, GerberLayer, RegionCommand } from '../formats/gerber/types';
import type { IPCD356Parser } from '../formats/netlist/parser';
import type { IPCTestRecord } from '../formats/netlist/records';
import { loadedShape, penWidth, sweptArea } from '../geometry/aperture-shape';
import { type Bounded, boundsInInches, orUnitSquare } from '../geometry/bounds';
import { backdropOf, type PCBTheme, themeNamed } from '../themes';
import { fillShape, Pen, type RenderMode } from './outlines';
import { type BoardFit, boardToCanvas, fitBoard } from './page-fit';
import { visibleNodes } from './visible-nodes';

/** A canvas on the page or an offscreen one. */
export interface DrawingSurface extends Size {
  getContext(kind: '2d', settings: { willReadFrequently: boolean }): Context2D | null;
}

export interface CanvasRenderOptions {
  renderMode?: RenderMode;
  mirrorX?: boolean;
  invertPolarity?: boolean;
  ipcParsed?: IPCD356Parser | null;
  highlightNet?: string | null;
  /** The layers' own bounds when missing. */
  sharedBoundsInches?: Box | null;
  padding?: number;
  /**
   * Leaves out the backdrop only; clear features are still painted in the substrate colour.
   */
  transparentBg?: boolean;
  /**
   * Draws a dashed frame round the area that the board is fitted to.
   */
  showOrigin?: boolean;
  /** One colour for all dark copper. */
  overrideColor?: string;
  /**
   * Matters in fill mode only, as the other modes stroke the circle of a hole anyway.
   */
  showDrillRings?: boolean;
  showNetLabels?: boolean;
}

export const CANVAS_MARGIN = 30;

/** In pixels. */
const LINE = { contour: 1.5, outline: 1, skeleton: 0.8, least: 0.65 };
const LEAST = { flash: 2, slot: 2, holeRadius: 1.5, nodeRadius: 3 };
const CROSS_ARM = 3;
const LABEL_GAP = 3;

/**
 * Of the hole's radius, for both dx and dy: the arms of the diagonal cross are 0.99 of the radius
 * long and end just inside the circle.
 */
const HOLE_MARK_SHARE = 0.7;
/**
 * Stands in for the width of a draw whose pen has none.
 */
const ZERO_WIDTH_INCHES = 0.0025;
const SMALLEST_NODE_INCHES = 0.025;

const EXTENTS = { colour: 'rgba(56, 189, 248, 0.35)', dashes: [4, 4] };
const DRILL = { outline: '#eab308', ring: 'rgba(234, 179, 8, 0.75)' };
const NODE = { stroke: 'rgba(56, 189, 248, 0.75)', fill: 'rgba(56, 189, 248, 0.15)', line: 1.2 };
const HIGHLIGHTED_NODE = { stroke: '#38bdf8', fill: 'rgba(56, 189, 248, 0.35)', line: 2.5 };
const LABEL = { colour: '#f8fafc', font: 'bold 10px Consolas, monospace' };

function ownBounds(files: (Bounded | null | undefined)[]): Box {
  const box = emptyBox();
  for (const file of files) if (file) includeBox(box, boundsInInches(file));
  return orUnitSquare(box);
}

/** Draws a layer, its holes and its test points onto a canvas, fitted and centred. */
export class PCBRenderer {
  readonly ctx: Context2D;
  readonly theme: PCBTheme;

  constructor(
    readonly canvas: DrawingSurface,
    themeName = 'standard',
  ) {
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) throw new Error('The canvas has no 2D context.');
    this.ctx = context;
    this.theme = themeNamed(themeName);
  }

  render(gerber?: GerberLayer | null, drill?: DrillLayer | null, options: CanvasRenderOptions = {}): void {
    const { ipcParsed, padding = CANVAS_MARGIN } = options;
    // Pictures that are to be compared pixel by pixel need the same shared bounds, canvas size and
    // padding; a layer's own bounds would move and scale each one differently.
    const bounds = options.sharedBoundsInches ?? ownBounds([gerber, drill, ipcParsed]);
    const fit = fitBoard(bounds, { width: this.canvas.width, height: this.canvas.height, margin: padding });
    const toCanvas = boardToCanvas(fit, { mirrored: options.mirrorX });
    this.ctx.save();
    this.paintBackdrop(fit, options);
    // Round ends let a plain stroke along the centre line look like the path of a round pen; slots
    // rely on this too.
    this.ctx.lineCap = this.ctx.lineJoin = 'round';
    if (gerber) this.paintGerber(gerber, toCanvas, options);
    if (drill) this.paintDrills(drill, toCanvas, options);
    for (const node of visibleNodes(ipcParsed, gerber, options.highlightNet)) this.paintNode(node, toCanvas, options);
    this.ctx.restore();
  }

  private paintBackdrop({ sheet, area }: BoardFit, options: CanvasRenderOptions): void {
    const { ctx, theme } = this;
    if (!options.transparentBg) {
      ctx.fillStyle = backdropOf(theme, options.invertPolarity);
      ctx.fillRect(0, 0, sheet.width, sheet.height);
    }
    if (!options.showOrigin) return;
    this.begin(EXTENTS.colour, 1);
    ctx.setLineDash(EXTENTS.dashes);
    ctx.strokeRect(area.x, area.y, area.w, area.h);
    // `begin` does not reset the dashes, so without this all later strokes would be dashed.
    ctx.setLineDash([]);
  }

  private paintGerber(layer: GerberLayer, toCanvas: Matrix, options: CanvasRenderOptions): void {
    const { renderMode = 'fill', invertPolarity = false, overrideColor } = options;
    const { theme } = this;
    const pen = Pen.forFile(this.ctx, toCanvas, layer);
    const darkColours = { DRAW: theme.trace, FLASH: theme.pad, REGION: theme.region };
    for (const command of layer.commands) {
      // Inversion swaps the two: a clear feature is then painted as copper and a dark one as
      // substrate.
      const isClear = (command.polarity === 'CLEAR') !== invertPolarity;
      this.begin(isClear ? theme.substrate : overrideColor || darkColours[command.op], LINE.contour);
      if (command.op === 'FLASH') this.paintFlash(pen, command, renderMode);
      else if (command.op === 'REGION') this.paintRegion(pen, command, renderMode);
      else this.paintDraw(pen, command, renderMode, ZERO_WIDTH_INCHES / layer.toInches(1));
    }
  }

  private paintRegion(pen: Pen, { contours }: RegionCommand, mode: RenderMode): void {
    for (const contour of contours) pen.polygon(contour);
    // All contours are in one path, so with the even-odd rule a contour inside another becomes a
    // hole.
    if (mode === 'fill') this.ctx.fill('evenodd');
    else this.ctx.stroke();
  }

  private paintDraw(pen: Pen, draw: DrawCommand, mode: RenderMode, zeroWidth: number): void {
    // A missing or negative width falls back to `zeroWidth`, which is in file units like the
    // pen's. For a file in millimetres the caller's 0.0025 inch becomes 0.0635.
    const width = (Math.max(0, penWidth(draw)) || zeroWidth) * pen.scale;
    const area = mode === 'fill' && width > LINE.least ? sweptArea(draw) : undefined;
    if (area) {
      pen.part(area);
      this.ctx.fill();
    } else {
      // In fill mode this takes strokes without a swept area and those too thin for one: 0.25
      // pixels wide is drawn as 0.65 and so stays visible.
      this.ctx.lineWidth = mode === 'fill' ? Math.max(LINE.least, width) : LINE[mode];
      pen.centreLine(draw);
      this.ctx.stroke();
    }
  }

  private paintFlash(boardPen: Pen, flash: FlashCommand, mode: RenderMode): void {
    const { ctx } = this;
    const shape = loadedShape(flash);
    if (shape.parts.length === 0) return;
    const pen = boardPen.forFlash(ctx, shape, LEAST.flash);
    const { x, y } = boardPen.place(flash);
    // Starts a new path after each fill or clip; otherwise the next one would take in the earlier
    // parts again.
    const thenAnew = (finishPath: () => void) => () => {
      finishPath();
      ctx.beginPath();
    };
    // The parts are drawn round the origin, which is moved to the flash. Only `restore` can undo
    // the clipping, so without this pair it would cut off the features that follow.
    ctx.save();
    ctx.translate(x, y);
    if (mode === 'fill') {
      fillShape(pen, shape, { fill: thenAnew(() => ctx.fill()), clip: thenAnew(() => ctx.clip('evenodd')) });
    } else {
      for (const part of shape.parts) pen.part(part);
      if (mode === 'skeleton') this.cross({ x: 0, y: 0 }, CROSS_ARM, 0);
      ctx.stroke();
    }
    ctx.restore();
  }

  private paintDrills(layer: DrillLayer, toCanvas: Matrix, options: CanvasRenderOptions): void {
    const { renderMode = 'fill', showDrillRings } = options;
    const { ctx, theme } = this;
    const fills = renderMode === 'fill';
    const pen = Pen.forFile(ctx, toCanvas, layer);
    for (const slot of layer.slots) {
      const width = renderMode === 'skeleton' ? LINE.contour : Math.max(LEAST.slot, slot.diameter * pen.scale);
      this.begin(fills ? theme.slot : DRILL.outline, width);
      pen.line(slot);
      ctx.stroke();
    }
    for (const hit of layer.hits) {
      const centre = pen.place(hit);
      const radius = Math.max(LEAST.holeRadius, (hit.diameter / 2) * pen.scale);
      this.begin(fills ? DRILL.ring : DRILL.outline, fills ? 1 : LINE.contour, theme.hole);
      ctx.arc(centre.x, centre.y, radius, 0, TAU);
      if (fills) ctx.fill();
      else this.cross(centre, HOLE_MARK_SHARE * radius, HOLE_MARK_SHARE * radius);
      // The cross of the other modes is in the same path as the circle, so this one stroke draws
      // both.
      if (!fills || showDrillRings) ctx.stroke();
    }
  }

  private paintNode(node: IPCTestRecord, toCanvas: Matrix, options: CanvasRenderOptions): void {
    const { ctx } = this;
    const { net, refDes, pin } = node;
    const isHighlighted = net === options.highlightNet;
    const style = isHighlighted ? HIGHLIGHTED_NODE : NODE;
    const { x, y } = transformPoint(toCanvas, { x: node.xIn, y: node.yIn });
    const diameter = Math.max(node.holeDiaIn, node.rectWIn, SMALLEST_NODE_INCHES);
    // A mirrored picture has a negative x scale, and `arc` throws on a negative radius. At -200
    // pixels per inch the smallest node gets 2.5 pixels, raised to 3.
    const radius = Math.max(LEAST.nodeRadius, (diameter / 2) * Math.abs(toCanvas[0]));
    this.begin(style.stroke, style.line, style.fill);
    ctx.arc(x, y, radius, 0, TAU);
    ctx.fill();
    ctx.stroke();
    if (!isHighlighted && !options.showNetLabels) return;
    ctx.fillStyle = LABEL.colour;
    ctx.font = LABEL.font;
    // Only the node's centre went through the matrix, not the canvas itself, so the text stays
    // readable in a mirrored picture.
    ctx.fillText(refDes ? `${net} (${refDes}-${pin})` : net, x + radius + LABEL_GAP, y + LABEL_GAP);
  }

  /**
   * Starts a new path as well, since the old one would otherwise be painted again in the new
   * colours. Without `fill`, one colour serves both.
   */
  private begin(stroke: string, lineWidth: number, fill = stroke): void {
    const { ctx } = this;
    ctx.strokeStyle = stroke;
    ctx.fillStyle = fill;
    ctx.lineWidth = lineWidth;
    ctx.beginPath();
  }

  /** Two lines at right angles; (dx, dy) leads from the centre to the end of one. */
  private cross({ x, y }: Point, dx: number, dy: number): void {
    // Only adds to the current path; the caller strokes it. (3, 0) gives an upright cross, equal
    // parts a diagonal one.
    const { ctx } = this;
    ctx.moveTo(x - dx, y - dy);
    ctx.lineTo(x + dx, y + dy);
    ctx.moveTo(x + dy, y - dx);
    ctx.lineTo(x - dy, y + dx);
  }
}
