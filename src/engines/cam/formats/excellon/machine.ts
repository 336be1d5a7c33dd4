import { distance, midpoint, type Point } from '#core/geometry';
import { arcAbout, flattenArc } from '../../geometry/arc';
import { includeSquare } from '../../geometry/bounds';
import type { DrillLayer } from './types';

const DEFAULT_DIAMETER = { INCH: 0.032, METRIC: 0.8 };
/** Coarser than for copper: each chord becomes a slot of its own. */
const ROUT_CHORD_ERROR_INCHES = 0.0005;
/** Repeats and arcs multiply a short line; past this many holes the file is damaged and they are not expanded. */
const MAX_HOLES = 200_000;

/** The centre of the shorter arc of a given radius between two points. */
export function centreByRadius(from: Point, to: Point, radius: number, clockwise: boolean): Point {
  const chord = distance(from, to);
  const middle = midpoint(from, to);
  if (chord === 0) return middle;
  const rise = ((clockwise ? -1 : 1) * Math.sqrt(Math.max(0, radius ** 2 - chord ** 2 / 4))) / chord;
  return { x: middle.x - (to.y - from.y) * rise, y: middle.y + (to.x - from.x) * rise };
}

/** The drilling machine: its tool and position, and the holes it leaves in a layer. */
export class DrillMachine {
  position: Point = { x: 0, y: 0 };
  private tool: number | null = null;
  private readonly sized = new Set<number | null>();
  private readonly plating = new Map<number | null, boolean | undefined>();

  constructor(
    private readonly layer: DrillLayer,
    /** Of the tools that are defined from now on. */
    public plated?: boolean,
  ) {}

  defineTool(id: number, diameter: number): void {
    this.listTool(id, diameter);
    this.sized.add(id);
    // A tool that a comment has described may be defined again, after the comments on all the others.
    if (!this.plating.has(id)) this.plating.set(id, this.plated);
  }

  selectTool(id: number): void {
    const known = this.layer.tools.has(id);
    const unloads = id === 0 && !known;
    if (!known && !unloads) this.listTool(id, DEFAULT_DIAMETER[this.layer.units]);
    this.tool = unloads ? null : id;
  }

  drill({ x, y }: Point): void {
    const { tool, diameter, plated, usage } = this.loaded();
    this.layer.hits.push({ tool, diameter, plated, x, y });
    includeSquare(this.layer.bounds, x, y, diameter / 2);
    if (usage) usage.hits++;
    this.position = { x, y };
  }

  drillRow(count: number, step: Point): void {
    if (!this.hasRoomFor(count)) return;
    const { x, y } = this.position;
    for (let hole = 1; hole <= count; hole++) this.drill({ x: x + hole * step.x, y: y + hole * step.y });
  }

  cutTo(end: Point): void {
    const { tool, diameter, plated, usage } = this.loaded();
    const start = this.position;
    this.layer.slots.push({ tool, diameter, plated, x1: start.x, y1: start.y, x2: end.x, y2: end.y });
    for (const { x, y } of [start, end]) includeSquare(this.layer.bounds, x, y, diameter / 2);
    if (usage) usage.slots++;
    this.position = end;
  }

  cutArcTo(end: Point, centre: Point, clockwise: boolean): void {
    const arc = arcAbout(centre, this.position, end, clockwise);
    const expand = arc.radius > 0 && this.hasRoomFor(1);
    const corners = expand ? flattenArc(arc, ROUT_CHORD_ERROR_INCHES / this.layer.toInches(1)) : [end];
    for (const corner of corners) this.cutTo(corner);
  }

  private listTool(id: number, diameter: number): void {
    this.layer.tools.set(id, diameter);
    this.layer.toolMeta.set(id, { id, diameter, hits: 0, slots: 0 });
  }

  private hasRoomFor(holes: number): boolean {
    const fits = this.layer.hits.length + this.layer.slots.length + holes <= MAX_HOLES;
    if (!fits) this.layer.passedOver.add('repeats and arcs beyond 200,000 holes');
    return fits;
  }

  private loaded() {
    const { tool, layer } = this;
    if (!this.sized.has(tool)) layer.passedOver.add('tool sizes not in the file');
    const usage = tool === null ? undefined : layer.toolMeta.get(tool);
    return { tool, usage, plated: this.plating.get(tool), diameter: usage?.diameter || DEFAULT_DIAMETER[layer.units] };
  }
}
