import {
  bulgeAt,
  DEFAULT_TEXT_HEIGHT,
  DEFAULT_WIDTH_FACTOR,
  type DXFEntity,
  type InsertEntity,
  isSplinePath,
  type LineEntity,
  type PathEntity,
  type TextEntity,
  type Vertex,
} from '../model/entities';
import type { DXFBlock } from '../model/tables';
import { blockRecords, comparedBlockName } from './block-records';
import { blockScope, type Reference, type Scope } from './normalize';
import { definingPoints } from './same-shape';
import { hatchLoops } from './segments';
import { type SignatureSink, SignatureTable } from './signature-table';
import { wordingOf } from './wording';

/** The grid of angles, bulges and factors. How far such a value moves a line depends on the lever, which is unbounded. */
const FINE_STEP = 1e-9;
const TURN = 360 / FINE_STEP;
const NO_BLOCK = -1;
/** Far beyond what is ever drawn; it only keeps an endless chain of blocks off the call stack. */
export const MAX_BLOCK_NESTING = 64;

/** Writes entities into a table with their lengths snapped to a grid. Entities that write the same are unchanged. */
export class SignatureWriter {
  constructor(
    private readonly table: SignatureSink,
    private readonly digests: BlockDigests,
  ) {}

  /** `entity` is already in the scope's frame. */
  write(entity: DXFEntity, scope: Scope): void {
    this.table.addText(entity.type === 'SPLINE' ? 'LWPOLYLINE' : entity.type);
    if (entity.invisible) this.word('invisible');
    switch (entity.type) {
      case 'LINE':
        this.line(entity);
        break;
      case 'CIRCLE':
        this.point(entity.cx, entity.cy).length(entity.r);
        break;
      case 'ARC':
        this.point(entity.cx, entity.cy).length(entity.r).fine(entity.startAngle).fine(entity.endAngle);
        break;
      case 'ELLIPSE':
        this.point(entity.cx, entity.cy).length(entity.rx).length(entity.ry);
        this.fine(entity.rotation).fine(entity.startParam).fine(entity.endParam);
        break;
      case 'LWPOLYLINE':
      case 'SPLINE':
        this.path(entity);
        break;
      case 'SOLID':
        this.vertices(entity.points);
        break;
      case 'HATCH': {
        const loops = hatchLoops(entity);
        this.flag(entity.solid).word(entity.patternName).whole(loops.length);
        for (const loop of loops) this.vertices(loop);
        break;
      }
      case 'POINT':
        this.point(entity.x, entity.y);
        break;
      case 'TEXT':
        this.text(entity);
        break;
      case 'DIMENSION':
        this.point(entity.x1, entity.y1).point(entity.x2, entity.y2).point(entity.textX, entity.textY);
        this.vertices(definingPoints(entity)).direction(entity.blockName ? 0 : entity.rotation);
        this.word(wordingOf(entity)).whole(this.digests.of(entity, blockScope(entity, scope)));
        break;
      case 'INSERT':
        this.insert(entity, scope);
        break;
    }
  }

  point(x: number, y: number): this {
    return this.length(x).length(y);
  }

  private line({ x1, y1, x2, y2 }: LineEntity): void {
    const order = this.snap(x1) - this.snap(x2) || this.snap(y1) - this.snap(y2);
    if (order <= 0) this.point(x1, y1).point(x2, y2);
    else this.point(x2, y2).point(x1, y1);
  }

  private path(path: PathEntity): void {
    const { points, nurbs } = path;
    this.flag(path.closed).flag(isSplinePath(path)).flag(path._isFitSpline).vertices(points);
    for (let i = 0; i < points.length; i++) this.fine(bulgeAt(path, i));
    this.whole(path.widths?.length ?? 0);
    for (const width of path.widths ?? []) this.length(width);
    this.whole(nurbs?.degree ?? 0);
    if (!nurbs) return;
    this.vertices(nurbs.controlPoints ?? []);
    for (const list of [nurbs.knots, nurbs.weights ?? []]) {
      this.whole(list.length);
      for (const value of list) this.fine(value);
    }
  }

  private text(text: TextEntity): void {
    this.word(wordingOf(text)).point(text.x, text.y).direction(text.rotation);
    this.length(text.height || DEFAULT_TEXT_HEIGHT).length(text.boxWidth ?? 0);
    this.length(text.fitWidth ?? 0).whole(text.mirrorFlags ?? 0);
    this.word(text.hMode ?? 'left').word(text.vMode ?? 'baseline');
    this.fine(text.widthFactor || DEFAULT_WIDTH_FACTOR);
  }

  private insert(insert: InsertEntity, scope: Scope): void {
    const { array } = insert;
    this.word(comparedBlockName(insert.blockName)).whole(this.digests.of(insert, blockScope(insert, scope)));
    this.point(insert.x, insert.y).direction(insert.rotation);
    this.fine(insert.scaleX || 1).fine(insert.scaleY || 1);
    this.flag(array !== undefined);
    if (array) this.whole(array.columns).whole(array.rows).fine(array.columnSpacing).fine(array.rowSpacing);
  }

  private vertices(vertices: readonly Vertex[]): this {
    this.whole(vertices.length);
    for (const vertex of vertices) this.point(vertex[0], vertex[1]);
    return this;
  }

  private snap(length: number): number {
    return Math.round(length / this.digests.step);
  }

  private length(value: number): this {
    return this.whole(this.snap(value));
  }

  private fine(value = 0): this {
    return this.whole(Math.round(value / FINE_STEP));
  }

  /** A direction in degrees: half a turn is the same either way. */
  private direction(degrees = 0): this {
    const steps = Math.round(degrees / FINE_STEP) % TURN;
    return this.whole(steps < 0 ? steps + TURN : steps);
  }

  private flag(isSet = false): this {
    return this.whole(isSet ? 1 : 0);
  }

  private word(text = ''): this {
    this.table.addText(text);
    return this;
  }

  private whole(value: number): this {
    this.table.add(value);
    return this;
  }
}

/** Numbers blocks by their geometry, every record in its order, whatever their names and drawings. */
export class BlockDigests {
  private readonly writer: SignatureWriter;
  private readonly known = new Map<DXFBlock, Map<string, number>>();
  private readonly open: DXFBlock[] = [];

  /** `step` is the grid that lengths are snapped to. */
  constructor(
    readonly step: number,
    private readonly table: SignatureSink = new SignatureTable(),
  ) {
    this.writer = new SignatureWriter(table, this);
  }

  /** `scope` is that of the reference's block. */
  of(reference: Pick<Reference, 'type' | 'blockName'>, scope: Scope): number {
    const block = scope.blocks._getBlock(reference.blockName);
    if (!block?.entities.length || this.open.includes(block) || this.open.length > MAX_BLOCK_NESTING) return NO_BLOCK;
    const { ratio, dx, dy } = scope.frame;
    const key = `${reference.type} ${ratio} ${dx} ${dy}`;
    const digests = this.known.get(block) ?? new Map<string, number>();
    this.known.set(block, digests);
    const digest = digests.get(key) ?? this.digest(block, scope, reference.type);
    digests.set(key, digest);
    return digest;
  }

  private digest(block: DXFBlock, scope: Scope, usedBy: Reference['type']): number {
    const mark = this.table.open();
    const { ratio } = scope.frame;
    this.open.push(block);
    if (usedBy === 'INSERT') this.writer.point(block.baseX * ratio, block.baseY * ratio);
    for (const { moved, layerKey } of blockRecords(block, usedBy, scope)) {
      this.table.addText(layerKey);
      this.writer.write(moved, scope);
    }
    this.open.pop();
    return this.table.close(mark);
  }
}
