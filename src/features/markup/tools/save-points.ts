/** Done, Cancel, Rewind and Off. None of them takes an undo step. */
import { CMP, setIgnoreZones, type ToolSession, turnOffPointerTools } from '#features/compare';
import { showToast } from '#ui/toast';
import { type CompareAnnotation, isOnPage, isSameAnnotation, scalePoint } from '../records/annotation';
import { commitWork, uncommittedCount, uncommittedWork } from '../records/commit';
import { setAnnotations } from '../records/edits';
import { refittedAnnotation, refittedBadge } from '../records/refit';
import { shownDpi, shownPageNumber } from '../sheet';
import { type CompareRewindEntry, QV_MEASURE, toolChanged } from '../state';
import { selectTool } from './selection';
import { TOOLS } from './table';
import { takePendingPoints } from './tool';

const hasOpenWork = (): boolean => QV_MEASURE.points.length > 0 || uncommittedCount() > 0;

function keepForRewind(work: Partial<CompareRewindEntry>): void {
  const tool = QV_MEASURE.activeTool ?? (CMP.ignMode ? 'ignore' : null);
  QV_MEASURE.rewindBuffer.push({ anns: [], tallies: [], ignores: [], points: [], dpi: shownDpi(), tool, ...work });
}

/** Answers the number of parts saved. */
export async function toolDone(): Promise<number> {
  const { activeTool, points } = QV_MEASURE;
  if (activeTool && points.length > 0) await TOOLS[activeTool].finish?.();
  const count = uncommittedCount();
  takePendingPoints();
  commitWork();
  showToast(
    count > 0
      ? `✓ Done — Saved ${count} part(s) at checkpoint. Click drawing to start next new line!`
      : '✓ Done — Save point set. Ready to start next new line (or click ⏻ Off to exit tool).',
  );
  return count;
}

export function toolOff(): void {
  turnOffPointerTools();
  commitWork();
  showToast('⏻ Active tool turned off.');
}

/**
 * Takes back what was placed on the page shown: on another it would go unseen. Answers false when there was nothing to
 * cancel, and the tool was turned off instead.
 */
export function toolCancel(): boolean {
  const { tally } = QV_MEASURE;
  const work = uncommittedWork();
  const isShown = (record: Parameters<typeof isOnPage>[0]) => isOnPage(record, shownPageNumber());
  const anns = work.anns.filter(isShown);
  const tallies = work.tallies.filter(isShown);
  const ignores = work.ignores.filter(isShown);
  const points = takePendingPoints();
  if (anns.length + tallies.length + ignores.length + points.length === 0) {
    toolOff();
    return false;
  }
  keepForRewind({ anns, tallies, ignores, points });
  tally.items = tally.items.filter((badge) => !tallies.includes(badge));
  if (ignores.length > 0) setIgnoreZones(CMP.ignore.filter((zone) => !ignores.includes(zone)));
  setAnnotations(QV_MEASURE.annotations.filter((annotation) => !anns.includes(annotation)));
  showToast(
    '✕ Canceled unsaved part (Deleted work since last Done save point — Right-click → Rewind to bring it back).',
  );
  return true;
}

const absentFrom = <Item extends { id: unknown }>(live: readonly Item[], kept: readonly Item[]): Item[] =>
  kept.filter(({ id }) => !live.some((item) => item.id === id));

/** After an undo, another pin may have been given its number. */
function withFreeNumber(record: CompareAnnotation): CompareAnnotation {
  if (record.kind !== 'pin') return record;
  const isTaken = QV_MEASURE.annotations.some((other) => other.kind === 'pin' && other.pinNum === record.pinNum);
  const pinNum = isTaken ? QV_MEASURE.nextPinNum : (record.pinNum ?? 1);
  QV_MEASURE.nextPinNum = Math.max(QV_MEASURE.nextPinNum, pinNum + 1);
  if (!isTaken) return record;
  const label = record.label === `Pin #${record.pinNum}` ? `Pin #${pinNum}` : record.label;
  return { ...record, pinNum, label };
}

/** An undo may have brought part of an entry back already; that part is left out. */
function restore({ anns, tallies, ignores, points, dpi, tool }: CompareRewindEntry): void {
  const { tally, annotations } = QV_MEASURE;
  if (tool && tool !== 'ignore' && !QV_MEASURE.activeTool) selectTool(tool);
  if (points.length > 0) QV_MEASURE.points = points.map((point) => scalePoint(point, shownDpi() / dpi));

  for (const badge of absentFrom(tally.items, tallies)) {
    const number = tally.items.some((other) => other.number === badge.number) ? tally.nextNum : badge.number;
    tally.items = [...tally.items, { ...refittedBadge(badge), number }];
    tally.nextNum = Math.max(tally.nextNum, number + 1);
    QV_MEASURE.uncommittedTallies.push(badge.id);
  }

  const zones = absentFrom(CMP.ignore, ignores);
  QV_MEASURE.uncommittedIgnores.push(...zones.map(({ id }) => id));
  if (zones.length > 0) setIgnoreZones([...CMP.ignore, ...zones]);

  const records = anns.filter((record) => !annotations.some((other) => isSameAnnotation(other, record)));
  const returning = records.map((record) => ({ ...refittedAnnotation(withFreeNumber(record)), _uncommitted: true }));
  setAnnotations([...annotations, ...returning]);
}

function restoreNewestEntry(): string | undefined {
  const entry = QV_MEASURE.rewindBuffer.pop();
  if (!entry) return undefined;
  restore(entry);
  return 'Restored part back onto drawing!';
}

function takeBackPoint(): boolean {
  const { points } = QV_MEASURE;
  if (points.length === 0) return false;
  QV_MEASURE.points = points.slice(0, -1);
  toolChanged.emit();
  showToast('Undone: Add point');
  return true;
}

function stepBackPoint(): string | undefined {
  const { points } = QV_MEASURE;
  if (points.length === 0) return undefined;
  keepForRewind({ points });
  QV_MEASURE.points = points.slice(0, -1);
  toolChanged.emit();
  return `Stepped back last point (${QV_MEASURE.points.length} point(s) remaining).`;
}

function stepBackPart(): string | undefined {
  const newest = QV_MEASURE.annotations.findLast(
    (annotation) => annotation._uncommitted && isOnPage(annotation, shownPageNumber()),
  );
  if (!newest) return undefined;
  keepForRewind({ anns: [newest] });
  setAnnotations(QV_MEASURE.annotations.filter((annotation) => annotation !== newest));
  return 'Stepped back last part (Right-click → Rewind to bring it back).';
}

/** A step back goes into the buffer too, so a second Rewind takes it back. */
export function toolRewind(): boolean {
  const outcome = restoreNewestEntry() ?? stepBackPoint() ?? stepBackPart();
  showToast(outcome ? `↺ Rewind — ${outcome}` : 'Nothing to rewind.');
  return outcome !== undefined;
}

export const markupToolSession: ToolSession = {
  hasOpenWork,
  canRewind: () => QV_MEASURE.rewindBuffer.length > 0 || hasOpenWork(),
  done: toolDone,
  rewind: toolRewind,
  cancel: toolCancel,
  takeBackPoint,
  off: toolOff,
};
