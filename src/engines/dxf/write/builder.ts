/*
 * Turns shapes given in PDF points into DXF entities and hands them to `writeDocument`. The
 * methods for shapes scale and round their coordinates through `place`, `circle` or `size`, then
 * pass the entity to `add`, which registers its layer and appends it. The extents are fields of
 * the writer itself and `place` widens them as a side effect, so a shape that is to be refused
 * must be refused before its points are placed.
 */
import { type Box, clamp, includePoint, isEmptyBox } from '#core/geometry';
import { roundTo } from '#core/numbers';
import { gapBetween } from '../geometry/vertices';
import type { DXFEntity, Vertex } from '../model/entities';
import { createLayer } from '../model/layers';
import { ACI } from '../model/palettes';
import { CONTINUOUS, type DXFLayer } from '../model/tables';
import { type DrawingUnit, isUnitKey, UNITS } from '../model/units';
import { singleLine } from '../text/escape';
import { writeDocument } from './document';
import { ANGLE_DECIMALS, LENGTH_DECIMALS } from './pair-writer';

/** An ACI code; nothing means the layer's colour. */
type Color = number | null;
type Place = Readonly<Vertex>;

const STANDING_LAYERS: [name: string, color: number][] = [
  ['0', ACI.WHITE],
  ['SHEET_BORDER', ACI.CYAN],
  ['GEOMETRY', ACI.WHITE],
  ['TEXT', ACI.YELLOW],
  ['TAVRICK_DIFFS', ACI.RED],
  ['TAVRICK_MARKUPS', ACI.MAGENTA],
  ['TAVRICK_MEASUREMENTS', ACI.GREEN],
  ['TAVRICK_BOM', ACI.ORANGE],
];

/** In points; the bulge makes each scallop an arc of about 110 degrees. */
const CLOUD = { minStep: 8, maxStep: 24, bulge: 0.52, labelGap: 4, labelHeight: 9 };

/** The least length that the written decimals can say. A radius or height of 0 would be read as its default. */
const MIN_LENGTH = 10 ** -LENGTH_DECIMALS;

/**
 * Counter-clockwise from the lower left when w and h are positive; the revision cloud needs that
 * turn for its scallops to point outward.
 */
const cornersOf = (x: number, y: number, w: number, h: number): Vertex[] => [
  [x, y],
  [x + w, y],
  [x + w, y + h],
  [x, y + h],
];

/**
 * Builds a new drawing from geometry in PDF points, y up. Callers that think in drawing units divide by
 * `scaleFactor` first.
 */
export class DXFWriter implements Box {
  readonly unit: string;
  readonly scale: number;
  readonly unitInfo: DrawingUnit;
  /** Drawing units per point. */
  readonly scaleFactor: number;
  /** In the order of their first use. */
  readonly layers = new Map<string, DXFLayer>(STANDING_LAYERS.map(([name, color]) => [name, createLayer(name, color)]));
  /** In drawing units. */
  readonly entities: DXFEntity[] = [];
  /** The extents of what has been added, in drawing units. */
  minX = Infinity;
  minY = Infinity;
  maxX = -Infinity;
  maxY = -Infinity;

  constructor({ unit = 'mm', scale }: { unit?: string; scale?: number } = {}) {
    this.unit = unit;
    this.scale = scale || 1;
    // A unit that is not in the table is handled as millimetres, though `unit` keeps the name as
    // given.
    this.unitInfo = isUnitKey(unit) ? UNITS[unit] : UNITS.mm;
    // In inches at scale 2, 72 points become 2 units.
    this.scaleFactor = this.unitInfo.ptFactor * this.scale;
  }

  /** Adds a layer, or restyles one in its place. */
  addLayer(name: string, color: Color = ACI.WHITE, linetype = CONTINUOUS): void {
    if (!name.trim()) return;
    const layer = this.useLayer(name.trim());
    // Null leaves an existing layer its colour, whereas leaving the argument out paints it white.
    if (color !== null) layer.color = color;
    if (linetype) layer.linetype = linetype.toUpperCase();
  }

  addLine(x1: number, y1: number, x2: number, y2: number, layer = 'GEOMETRY', color: Color = null): void {
    const start = this.place([x1, y1]);
    const end = this.place([x2, y2]);
    this.add({ type: 'LINE', layer, color, x1: start[0], y1: start[1], x2: end[0], y2: end[1] });
  }

  addCircle(cx: number, cy: number, r: number, layer = 'GEOMETRY', color: Color = null): void {
    this.add({ type: 'CIRCLE', layer, color, ...this.circle(cx, cy, r) });
  }

  addArc(
    cx: number,
    cy: number,
    r: number,
    startDegrees: number,
    endDegrees: number,
    layer = 'GEOMETRY',
    color: Color = null,
  ): void {
    const startAngle = roundTo(startDegrees, ANGLE_DECIMALS);
    const endAngle = roundTo(endDegrees, ANGLE_DECIMALS);
    this.add({ type: 'ARC', layer, color, ...this.circle(cx, cy, r), startAngle, endAngle });
  }

  addPolyline(
    points: readonly Place[],
    closed = false,
    layer = 'GEOMETRY',
    color: Color = null,
    bulges: readonly number[] | null = null,
  ): void {
    // Comes before `place`, or a lone point would widen the extents without being drawn.
    if (points.length < 2) return;
    // A missing bulge counts as 0, a straight segment. Bulges are ratios, so they are rounded but
    // not scaled.
    const vertices = points.map(
      (point, i): Vertex => [...this.place(point), roundTo(bulges?.[i] ?? 0, LENGTH_DECIMALS)],
    );
    this.add({ type: 'LWPOLYLINE', layer, color, closed, points: vertices });
  }

  addRect(x: number, y: number, w: number, h: number, layer = 'GEOMETRY', color: Color = null): void {
    this.addPolyline(cornersOf(x, y, w, h), true, layer, color);
  }

  addRevisionCloud(
    x: number,
    y: number,
    w: number,
    h: number,
    label = '',
    layer = 'TAVRICK_DIFFS',
    color: Color = ACI.RED,
  ): void {
    // A quarter of the shorter side, within limits: a box of 100 by 50 gets a step of 12.5, hence
    // 8 scallops on each long side and 4 on each short one, 24 in all.
    const step = clamp(Math.min(w, h) / 4, CLOUD.minStep, CLOUD.maxStep);
    const points = cornersOf(x, y, w, h).flatMap((from, side, corners) => {
      const to = corners[(side + 1) % corners.length];
      const scallops = Math.max(2, Math.round(gapBetween(from, to) / step));
      // The end of the side is left out, since the next side starts there; a doubled vertex would
      // give a segment of no length.
      return Array.from(
        { length: scallops },
        (_, i): Vertex => [from[0] + ((to[0] - from[0]) * i) / scallops, from[1] + ((to[1] - from[1]) * i) / scallops],
      );
    });
    // A positive bulge swings counter-clockwise from one vertex to the next, which on a
    // counter-clockwise outline lies outside.
    this.addPolyline(
      points,
      true,
      layer,
      color,
      points.map(() => CLOUD.bulge),
    );
    this.addText(label, x, y + h + CLOUD.labelGap, CLOUD.labelHeight, 0, layer, color);
  }

  /** The corners are in DXF order, which crosses over between the second and the third. */
  addSolid(p1: Place, p2: Place, p3: Place, p4 = p3, layer = 'TAVRICK_DIFFS', color: Color = ACI.RED): void {
    // Swaps the last two corners, so that `points` runs round the outline. With three corners
    // given, the third stands twice.
    this.add({ type: 'SOLID', layer, color, points: [p1, p2, p4, p3].map((corner) => this.place(corner)) });
  }

  addText(
    wording: string | null | undefined,
    x: number,
    y: number,
    height = 12,
    rotationDegrees = 0,
    layer = 'TEXT',
    color: Color = null,
  ): void {
    const text = singleLine(wording).trim();
    // Blank wording leaves no trace: neither its layer nor its anchor is registered.
    if (!text) return;
    const anchor = this.place([x, y]);
    const rotation = roundTo(rotationDegrees, ANGLE_DECIMALS);
    this.add({ type: 'TEXT', layer, color, text, x: anchor[0], y: anchor[1], height: this.size(height), rotation });
  }

  generateString(): string {
    // The writer passes itself as the bounds. While nothing has been added its fields still hold
    // infinities, so an empty drawing gets a nominal 100 by 100 instead.
    return writeDocument({
      unitCode: this.unitInfo.code,
      bounds: isEmptyBox(this) ? { minX: 0, minY: 0, maxX: 100, maxY: 100 } : this,
      layers: this.layers,
      styles: new Map(),
      linetypes: new Map(),
      blocks: new Map(),
      entities: this.entities,
    });
  }

  toDXFString(): string {
    return this.generateString();
  }

  toDXF(): string {
    return this.generateString();
  }

  private useLayer(name: string): DXFLayer {
    const layer = this.layers.get(name) ?? createLayer(name);
    this.layers.set(name, layer);
    return layer;
  }

  /**
   * Registers the layer on the way, so that an entity on a layer nobody declared still finds it in
   * the table.
   */
  private add(entity: DXFEntity): void {
    this.useLayer(entity.layer || '0');
    this.entities.push(entity);
  }

  /** Rounded here, because scaling leaves floating-point noise that the file should not show. */
  private scaled(points: number): number {
    return roundTo(points * this.scaleFactor, LENGTH_DECIMALS);
  }

  /**
   * For radii and text heights: the sign is dropped, and what would round to 0 is raised to the
   * least length.
   */
  private size(points: number): number {
    return Math.max(MIN_LENGTH, this.scaled(Math.abs(points)));
  }

  private place([x, y]: Place): [x: number, y: number] {
    const placed: [number, number] = [this.scaled(x), this.scaled(y)];
    includePoint(this, ...placed);
    return placed;
  }

  /** An arc widens the extents by its whole circle, too. */
  private circle(x: number, y: number, radius: number): { cx: number; cy: number; r: number } {
    // Opposite corners of the square around the circle; a negative radius merely swaps them.
    this.place([x - radius, y - radius]);
    this.place([x + radius, y + radius]);
    return { cx: this.scaled(x), cy: this.scaled(y), r: this.size(radius) };
  }
}
