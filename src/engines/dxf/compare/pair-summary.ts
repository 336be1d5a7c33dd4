import type { DimensionEntity, DXFEntity, TextEntity } from '../model/entities';
import { length, position } from './describe';
import type { Candidate } from './match';

type Worded = TextEntity | DimensionEntity;

/** Degrees. */
const MIN_REPORTED_TURN = 0.25;

export const isWorded = (entity: DXFEntity): entity is Worded => entity.type === 'TEXT' || entity.type === 'DIMENSION';

const isRealigned = (a: Worded, b: Worded): boolean =>
  a.type === 'TEXT' &&
  b.type === 'TEXT' &&
  ((a.hMode ?? 'left') !== (b.hMode ?? 'left') ||
    (a.vMode ?? 'baseline') !== (b.vMode ?? 'baseline') ||
    Math.abs((a.rotation ?? 0) - (b.rotation ?? 0)) > MIN_REPORTED_TURN);

/** One line that says how an entity was edited. Both records already carry their own summaries. */
export function summarizePair(before: Candidate, after: Candidate, tolerance: number): string {
  const { type, layer } = after.own;
  const [a, b] = [before.moved, after.moved];
  const [was, is] = [before.own._summary, after.own._summary];
  if (isWorded(a) && isWorded(b)) {
    const [dx, dy] = [b.x - a.x, b.y - a.y];
    const hasMoved = Math.hypot(dx, dy) > tolerance;
    if (a.text !== b.text) {
      const rewording = `[${layer}]: "${a.text}" → "${b.text}"`;
      return hasMoved
        ? `${type} Wording & Position ${rewording} (Δx=${length(dx)}, Δy=${length(dy)})`
        : `${type} Wording ${rewording} @ ${position(b.x, b.y)}`;
    }
    if (hasMoved || isRealigned(a, b)) {
      return `${type} Misaligned [${layer}]: "${a.text}" shifted Δ${position(dx, dy)} ${was} → ${is}`;
    }
  }
  return `${type} [${layer}]: ${was}  →  ${is}`;
}
