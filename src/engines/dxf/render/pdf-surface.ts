import type { Point, Size } from '#core/geometry';
import { type Matrix, transformPoint } from '#core/matrix';
import { colorOperands, coordinate, factor, isWritable } from './pdf-content';
import type { PDFTextSetter } from './pdf-text';
import type { DashKind, Outline, Pen, Surface, TextBlock } from './surface';

const DASHES: Record<DashKind, string> = {
  solid: '[]',
  dashed: '[3.6 2.2]',
  centre: '[6.5 1.8 1.5 1.8]',
  dotted: '[1.2 1.8]',
};
const ROUND_CAPS_AND_JOINS = '1 J 1 j';
/** Points. The hairline around a fill closes the seams between neighbouring ones. */
const MAX_FILL_OUTLINE = 0.18;
/** Where the control points of a quarter circle lie, in radii. */
const KAPPA = 0.5522847498;

/** Empty when fewer than `least` points can be written. */
function pathThrough(points: readonly Point[], least: number): string {
  const steps = points
    .filter(({ x, y }) => isWritable(x, y))
    .map(({ x, y }, index) => `${coordinate(x)} ${coordinate(y)} ${index === 0 ? 'm' : 'l'}`);
  return steps.length < least ? '' : steps.join(' ');
}

function circlePath({ x, y }: Point, r: number): string {
  if (!isWritable(x, y, r)) return '';
  const at = (dx: number, dy: number) => `${coordinate(x + dx * r)} ${coordinate(y + dy * r)}`;
  return [
    `${at(1, 0)} m`,
    `${at(1, KAPPA)} ${at(KAPPA, 1)} ${at(0, 1)} c`,
    `${at(-KAPPA, 1)} ${at(-1, KAPPA)} ${at(-1, 0)} c`,
    `${at(-1, -KAPPA)} ${at(-KAPPA, -1)} ${at(0, -1)} c`,
    `${at(KAPPA, -1)} ${at(1, -KAPPA)} ${at(1, 0)} c`,
  ].join(' ');
}

/** Writes a page's content stream directly, setting colour, width and dash only when they change. */
export class PDFSurface implements Surface {
  private readonly operators = [ROUND_CAPS_AND_JOINS];
  private readonly current: Partial<Pen> = {};

  constructor(private readonly textSetter: PDFTextSetter) {}

  get content(): string {
    return this.operators.join('\n');
  }

  background({ width, height }: Size, color: string): void {
    this.takeColor(color);
    this.operators.push(`0 0 ${coordinate(width)} ${coordinate(height)} re f`);
  }

  stroke({ points, closed }: Outline, toSurface: Matrix, pen: Pen): void {
    const placed = points.map(([x, y]) => transformPoint(toSurface, { x, y }));
    this.paint(pathThrough(placed, 2), closed ? 's' : 'S', pen);
  }

  circle(centre: Point, radius: number, pen: Pen): void {
    this.paint(circlePath(centre, radius), 's', pen);
  }

  disc(centre: Point, radius: number, pen: Pen): void {
    this.paint(circlePath(centre, radius), 'f', pen);
  }

  fill(rings: readonly (readonly Point[])[], pen: Pen): void {
    const outline: Pen = { ...pen, dash: 'solid', width: Math.min(MAX_FILL_OUTLINE, pen.width / 2) };
    const paths = rings.map((ring) => pathThrough(ring, 3)).filter(Boolean);
    this.paint(paths.join(' h '), 'b*', outline);
  }

  text(block: TextBlock, { color }: Pen): void {
    this.takeColor(color);
    this.operators.push(this.textSetter.set(block, color).join('\n'));
  }

  private paint(path: string, operator: string, { color, width, dash }: Pen): void {
    if (path === '') return;
    this.takeColor(color);
    if (width !== this.current.width) this.operators.push(`${factor(width)} w`);
    if (dash !== this.current.dash) this.operators.push(`${DASHES[dash]} 0 d`);
    this.current.width = width;
    this.current.dash = dash;
    this.operators.push(`${path} ${operator}`);
  }

  private takeColor(color: string): void {
    if (color === this.current.color) return;
    const operands = colorOperands(color);
    this.operators.push(`${operands} RG ${operands} rg`);
    this.current.color = color;
  }
}
