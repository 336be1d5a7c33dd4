import type { DXFEntity } from '../model/entities';
import type { BlockChangeFinder } from './block-changes';
import { describeDXFEntity, type Measures, measuresWithin } from './describe';
import { finePrint } from './fine-print';
import type { Candidate } from './match';
import { isReference, type Reference } from './normalize';
import { changedPassages, isWorded, type Worded, wordingOf } from './wording';

/** Degrees. */
const MIN_REPORTED_TURN = 0.25;

const isRealigned = (a: Worded, b: Worded): boolean =>
  a.type === 'TEXT' &&
  b.type === 'TEXT' &&
  ((a.hMode ?? 'left') !== (b.hMode ?? 'left') ||
    (a.vMode ?? 'baseline') !== (b.vMode ?? 'baseline') ||
    Math.abs((a.rotation ?? 0) - (b.rotation ?? 0)) > MIN_REPORTED_TURN);

function firstOf(records: readonly DXFEntity[], measures?: Measures): string {
  const others = records.length > 1 ? ` and ${records.length - 1} more` : '';
  return describeDXFEntity(records[0], measures) + others;
}

function blockEdit(a: Reference, b: Reference, blocks: BlockChangeFinder, measures: Measures): string {
  const { removed, added } = blocks.changedRecords(a, b);
  const subject = a.type === 'DIMENSION' ? 'redrawn' : 'block edited';
  if (removed.length === 0) return added.length > 0 ? `${subject}, added ${firstOf(added, measures)}` : subject;
  if (added.length === 0) return `${subject}, removed ${firstOf(removed, measures)}`;
  const [was, is] = [firstOf(removed, measures), firstOf(added, measures)];
  if (firstOf(removed) !== firstOf(added)) return `${subject}, ${was} → ${is}`;
  const [old, now] = [removed[0], added[0]];
  const change = old.layer === now.layer ? finePrint(old, now, 0) : `layer ${old.layer} → ${now.layer}`;
  return `${subject}, ${was}: ${change || 'changed'}`;
}

/** For a pair whose two descriptions are alike. */
function unseenChange(before: Candidate, after: Candidate, tolerance: number, blocks: BlockChangeFinder): string {
  const values = finePrint(before.moved, after.moved, tolerance);
  if (values) return values;
  if (before.layerKey !== after.layerKey) return 'layer changed';
  if (isReference(before.own) && isReference(after.own)) {
    return blockEdit(before.own, after.own, blocks, measuresWithin(tolerance));
  }
  // Several shifts, each within the tolerance, can add up to more.
  return finePrint(before.moved, after.moved, 0) || 'shape changed';
}

/** One line that says how an entity was edited. Both records already carry their own summaries. */
export function summarizePair(
  before: Candidate,
  after: Candidate,
  tolerance: number,
  blocks: BlockChangeFinder,
): string {
  const { type } = after.own;
  const layer = before.layerKey === after.layerKey ? after.own.layer : `${before.own.layer} → ${after.own.layer}`;
  const { length, position } = measuresWithin(tolerance);
  const [a, b] = [before.moved, after.moved];
  const [was, is] = [before.own._summary, after.own._summary];
  if (describeDXFEntity(a) === describeDXFEntity(b))
    return `${type} [${layer}]: ${unseenChange(before, after, tolerance, blocks)} — ${is}`;
  if (isWorded(a) && isWorded(b)) {
    const [dx, dy] = [b.x - a.x, b.y - a.y];
    const hasMoved = Math.hypot(dx, dy) > tolerance;
    if (wordingOf(a) !== wordingOf(b)) {
      const [old, now] = changedPassages(wordingOf(a), wordingOf(b));
      const rewording = `[${layer}]: "${old}" → "${now}"`;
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
