/** Where Rev B lies on Rev A, and the frame that holds both. */
import { type Box, boxCentre, includeBox } from '#core/geometry';
import { invert, type Matrix, transformBox } from '#core/matrix';
import { roundTo } from '#core/numbers';
import { type DXFParser, findEntityShift, unitRatio } from '#engines/dxf';
import type { AlignmentMode, DXFRenderMeta, Offset } from './state';

export type SharedFrame = Omit<DXFRenderMeta, 'effectiveHidden'>;

const NO_OFFSET: Offset = { dx: 0, dy: 0 };
const SHOWN_DECIMALS = 4;

/** By Rev A's drawing, so that it is not kept alive. */
const shifts = new WeakMap<DXFParser, { revB: WeakRef<DXFParser>; state: string; offset: Offset }>();

/** Found once for as long as neither drawing changes, since every picture asks for it. */
function offsetByEntities(revA: DXFParser, revB: DXFParser): Offset {
  const state = [revA, revB].map(({ _mutationRev, unitName }) => `${_mutationRev} ${unitName}`).join();
  const known = shifts.get(revA);
  if (known?.state === state && known.revB.deref() === revB) return known.offset;
  const { x: dx, y: dy } = findEntityShift(revA, revB) ?? { x: 0, y: 0 };
  shifts.set(revA, { revB: new WeakRef(revB), state, offset: { dx, dy } });
  return { dx, dy };
}

/** For a notice or a report. */
export function describeShift({ dx, dy }: Offset, { unitName }: DXFParser): string {
  const unit = unitName === 'unitless' ? '' : ` ${unitName}`;
  return `Rev B shifted by (${roundTo(dx, SHOWN_DECIMALS) || 0}, ${roundTo(dy, SHOWN_DECIMALS) || 0})${unit}`;
}

export function offsetOfB(revA: DXFParser, revB: DXFParser, alignment: AlignmentMode): Offset {
  if (alignment === 'entities') return offsetByEntities(revA, revB);
  if (alignment !== 'center') return NO_OFFSET;
  const ratio = unitRatio(revA, revB);
  const [centreA, centreB] = [boxCentre(revA.bounds), boxCentre(revB.bounds)];
  const offset = { dx: centreA.x - ratio * centreB.x, dy: centreA.y - ratio * centreB.y };
  return Number.isFinite(offset.dx + offset.dy) ? offset : NO_OFFSET;
}

export function ownFrame(drawing: DXFParser): SharedFrame {
  const box: Box = { ...drawing.bounds };
  return { sharedBoundsA: box, sharedBoundsB: box, sharedBounds: box, bToARatio: 1, centerOffsetB: NO_OFFSET };
}

/** The frame is formed after Rev B has been scaled and shifted, so that neither drawing leaves the sheet. */
export function sharedFrame(revA: DXFParser, revB: DXFParser, alignment: AlignmentMode): SharedFrame {
  const bToARatio = unitRatio(revA, revB);
  const centerOffsetB = offsetOfB(revA, revB, alignment);
  const bToA: Matrix = [bToARatio, 0, 0, bToARatio, centerOffsetB.dx, centerOffsetB.dy];
  const sharedBoundsA = { ...revA.bounds };
  includeBox(sharedBoundsA, transformBox(bToA, revB.bounds));
  const sharedBoundsB = transformBox(invert(bToA), sharedBoundsA);
  return { sharedBoundsA, sharedBoundsB, sharedBounds: sharedBoundsB, bToARatio, centerOffsetB };
}
