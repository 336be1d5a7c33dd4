import { describeDXFEntity, measuresWithin } from './describe';
import { finePrint } from './fine-print';
import type { Change } from './match';
import type { PairEdit } from './pair-edit';
import { changedPassages, isWorded, type Worded, wordingsOf } from './wording';

/** Degrees. */
const MIN_REPORTED_TURN = 0.25;

const isRealigned = (a: Worded, b: Worded): boolean =>
  a.type === 'TEXT' &&
  b.type === 'TEXT' &&
  ((a.hMode ?? 'left') !== (b.hMode ?? 'left') ||
    (a.vMode ?? 'baseline') !== (b.vMode ?? 'baseline') ||
    Math.abs((a.rotation ?? 0) - (b.rotation ?? 0)) > MIN_REPORTED_TURN);

/** What the descriptions of the two do not show. Of an outline, they give no more than its extent. */
function unseenChange({ moved }: Change, { told, rest, inside }: PairEdit): string {
  const isUnseen = rest && ('points' in moved || describeDXFEntity(told) === describeDXFEntity(moved));
  const subject = moved.type === 'DIMENSION' ? 'redrawn' : 'block edited';
  return [isUnseen ? rest : '', inside && `${subject}, ${inside}`].filter(Boolean).join(', ');
}

/** One line that says how an entity was edited. Both records already carry their own summaries. */
export function summarizePair(before: Change, after: Change, edit: PairEdit, tolerance: number): string {
  const { type } = after.own;
  const layer = before.layerKey === after.layerKey ? after.own.layer : `${before.own.layer} → ${after.own.layer}`;
  const { length, position } = measuresWithin(tolerance);
  const [a, b] = [before.moved, after.moved];
  const [was, is] = [before.own._summary, after.own._summary];
  const unseen = unseenChange(after, edit);
  if (describeDXFEntity(a) === describeDXFEntity(b)) {
    const isOnSameLayer = before.layerKey === after.layerKey;
    // Several shifts, each within the tolerance, can add up to more.
    const change = unseen || (isOnSameLayer ? finePrint(a, b, 0) || 'shape changed' : 'layer changed');
    return `${type} [${layer}]: ${change} — ${is}`;
  }
  if (isWorded(a) && isWorded(b)) {
    const [dx, dy] = [b.x - a.x, b.y - a.y];
    const hasMoved = Math.hypot(dx, dy) > tolerance;
    const wordings = wordingsOf(a, b);
    if (wordings[0] !== wordings[1]) {
      const [old, now] = changedPassages(...wordings);
      const rewording = `[${layer}]: "${old}" → "${now}"`;
      const others = edit.rest ? `, ${edit.rest}` : '';
      return hasMoved
        ? `${type} Wording & Position ${rewording} (Δx=${length(dx)}, Δy=${length(dy)})${others}`
        : `${type} Wording ${rewording} @ ${position(b.x, b.y)}${others}`;
    }
    if (hasMoved || isRealigned(a, b)) {
      return `${type} Misaligned [${layer}]: "${a.text}" shifted Δ${position(dx, dy)} ${was} → ${is}${unseen && `, ${unseen}`}`;
    }
  }
  return `${type} [${layer}]: ${was}  →  ${is}${unseen && `, ${unseen}`}`;
}
