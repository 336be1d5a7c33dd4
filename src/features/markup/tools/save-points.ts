/** Done, Cancel, Rewind and Off. What they take off the sheet or put back is an undo step like any other edit. */
import type { Point } from '#core/geometry';
import { CMP, CompareHistory, setIgnoreZones, type ToolSession, turnOffPointerTools } from '#features/compare';
import { showToast } from '#ui/toast';
import { hasPicks, takeBackPick } from '../fiducial/aligner';
import { isOnPage, scalePoint } from '../records/annotation';
import { commitWork, uncommittedCount, workWhere } from '../records/commit';
import { setAnnotations } from '../records/edits';
import { idsOf, isPlacedSinceSavePoint, lastPlacedOf, NO_WORK } from '../records/placed';
import { refittedAnnotation, refittedBadge } from '../records/refit';
import { shownDpi, shownPageNumber } from '../sheet';
import { type CompareRewindEntry, type PlacedWork, QV_MEASURE, toolChanged } from '../state';
import { selectTool } from './selection';
import { TOOLS } from './table';
import { takePendingPoints } from './tool';

const hasOpenWork = (): boolean => QV_MEASURE.points.length > 0 || uncommittedCount() > 0;

const REWIND_STEP = 'Rewind';
const POINT_UNDONE = 'Undone: Add point';

/** Takes parts off their pages, and keeps them for Rewind together with the pending points as they stand. */
function setAside(work: PlacedWork, points: Point[], step: string): void {
  const { anns, tallies, ignores } = work;
  const { tally, activeTool, annotations, rewindBuffer } = QV_MEASURE;
  const tool = activeTool ?? (CMP.ignMode ? 'ignore' : null);
  const lastStep = CompareHistory.undoStack.at(-1);
  if (idsOf(work).length > 0) CompareHistory.push(step);
  rewindBuffer.push({ ...work, page: shownPageNumber(), points, dpi: shownDpi(), tool, lastStep });
  tally.items = tally.items.filter((badge) => !tallies.includes(badge));
  if (ignores.length > 0) setIgnoreZones(CMP.ignore.filter((zone) => !ignores.includes(zone)));
  setAnnotations(annotations.filter((annotation) => !anns.includes(annotation)));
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

/** Answers false when there was nothing to cancel, and the tool was turned off instead. */
export function toolCancel(): boolean {
  const work = workWhere(() => true);
  const points = takePendingPoints();
  if (idsOf(work).length + points.length === 0) {
    toolOff();
    return false;
  }
  setAside(work, points, 'Cancel unsaved part');
  showToast(
    '✕ Canceled unsaved part (Deleted work since last Done save point — Right-click → Rewind to bring it back).',
  );
  return true;
}

function placeAgain({ anns, tallies, ignores }: PlacedWork): void {
  const { tally, annotations } = QV_MEASURE;
  CompareHistory.push(REWIND_STEP);
  for (const badge of tallies) {
    const number = tally.items.some((other) => other.number === badge.number) ? tally.nextNum : badge.number;
    tally.items = [...tally.items, { ...refittedBadge(badge), number }];
    tally.nextNum = Math.max(tally.nextNum, number + 1);
    QV_MEASURE.uncommittedTallies.push(badge.id);
  }
  QV_MEASURE.uncommittedIgnores.push(...ignores.map(({ id }) => id));
  if (ignores.length > 0) setIgnoreZones([...CMP.ignore, ...ignores]);
  const returning = anns.map((record) => ({ ...refittedAnnotation(record), _uncommitted: true }));
  setAnnotations([...annotations, ...returning]);
}

/**
 * What was last set aside on the page shown. A part that is being drawn gets back only a point that was taken off it.
 */
function lastEntry(): CompareRewindEntry | undefined {
  const { points, rewindBuffer } = QV_MEASURE;
  const entry = rewindBuffer.findLast(({ page }) => page === shownPageNumber());
  return points.every((point, i) => point === entry?.points[i]) ? entry : undefined;
}

function restoreLastEntry(): string | undefined {
  const entry = lastEntry();
  if (!entry) return undefined;
  const { points, dpi, tool } = entry;
  QV_MEASURE.rewindBuffer = QV_MEASURE.rewindBuffer.filter((other) => other !== entry);
  // Points make sense only to the tool that placed them.
  const needsItsTool = !QV_MEASURE.activeTool || points.length > 0;
  if (needsItsTool && tool && tool !== 'ignore' && tool !== QV_MEASURE.activeTool) selectTool(tool);
  if (points.length > 0) QV_MEASURE.points = points.map((point) => scalePoint(point, shownDpi() / dpi));
  if (idsOf(entry).length > 0) placeAgain(entry);
  toolChanged.emit();
  return 'Restored part back onto drawing!';
}

/** Points are newer than any step, and so is taking them off: undo brings back what was set aside since the last step. */
function takeBackPoint(): boolean {
  if (takeBackPick() !== undefined) {
    showToast(POINT_UNDONE);
    return true;
  }
  const { points } = QV_MEASURE;
  const entry = lastEntry();
  if (entry && idsOf(entry).length === 0 && entry.lastStep === CompareHistory.undoStack.at(-1)) {
    restoreLastEntry();
    showToast('Undone: Remove point(s)');
    return true;
  }
  if (points.length === 0) return false;
  QV_MEASURE.points = points.slice(0, -1);
  toolChanged.emit();
  showToast(POINT_UNDONE);
  return true;
}

const describeStepBack = (left: number): string => `Stepped back last point (${left} point(s) remaining).`;

function stepBackPick(): string | undefined {
  const left = takeBackPick();
  return left === undefined ? undefined : describeStepBack(left);
}

function stepBackPoint(): string | undefined {
  const { points } = QV_MEASURE;
  if (points.length === 0) return undefined;
  setAside(NO_WORK, points, REWIND_STEP);
  QV_MEASURE.points = points.slice(0, -1);
  toolChanged.emit();
  return describeStepBack(QV_MEASURE.points.length);
}

/** Also a stamp or a balloon, which Cancel leaves: no earlier part may go in its stead. */
function lastPart(): PlacedWork | undefined {
  const anns = QV_MEASURE.annotations.filter(
    (annotation) =>
      isOnPage(annotation, shownPageNumber()) && (annotation._uncommitted || isPlacedSinceSavePoint(annotation)),
  );
  const inSight = workWhere((part) => isOnPage(part, shownPageNumber()));
  const last = lastPlacedOf(idsOf({ ...inSight, anns }));
  if (last === undefined) return undefined;
  return { ...workWhere(({ id }) => id === last), anns: anns.filter(({ id }) => id === last) };
}

function stepBackPart(): string | undefined {
  const part = lastPart();
  if (!part) return undefined;
  setAside(part, [], REWIND_STEP);
  return 'Stepped back last part (Right-click → Rewind to bring it back).';
}

/** A step back goes into the buffer too, so a second Rewind takes it back. */
export function toolRewind(): boolean {
  const outcome = stepBackPick() ?? restoreLastEntry() ?? stepBackPoint() ?? stepBackPart();
  showToast(outcome ? `↺ Rewind — ${outcome}` : 'Nothing to rewind.');
  return outcome !== undefined;
}

export const markupToolSession: ToolSession = {
  hasOpenWork,
  canRewind: () => hasPicks() || lastEntry() !== undefined || hasOpenWork() || lastPart() !== undefined,
  done: toolDone,
  rewind: toolRewind,
  cancel: toolCancel,
  takeBackPoint,
  off: toolOff,
};
