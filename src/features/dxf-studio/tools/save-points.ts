/** Done, Cancel, Rewind and Off. What they take out of the drawing or put back is an undo step like any other edit. */
import { cloneEntity, type DXFEntity, type DXFParser, syncEntityRenderGeometry } from '#engines/dxf';
import { loadedDrawings } from '#features/dxf-workbench';
import { showToast } from '#ui/toast';
import { getActiveParser } from '../document/active-drawing';
import { announce } from '../document/command-log';
import { edit } from '../document/edit';
import { refreshAllUI } from '../document/events';
import { redo, undo } from '../document/history';
import { type RewindEntry, StudioState } from '../document/state';
import { blocksUsedBy, installBlocks } from '../geometry/carried-blocks';
import { dropPendingInput, setActiveTool } from './activate';
import { finishMultiVertexTool } from './dispatch';
import { placeInDrawing } from './new-entity';
import { isLocked } from './picking';
import { removeEntities } from './selection-edits';

/** What was drawn in the active drawing since the last Done, and no layer lock protects. The newest comes last. */
function uncommittedEntities(): DXFEntity[] {
  const ids = [...StudioState.uncommittedEntityIds];
  const entities = ids.length > 0 ? getActiveParser()?.entities : undefined;
  const byId = new Map(entities?.map((entity) => [entity._id, entity]));
  return ids.flatMap((id) => byId.get(id) ?? []).filter((entity) => !isLocked(entity));
}

export const hasPendingWork = (): boolean => StudioState.tempPoints.length > 0 || uncommittedEntities().length > 0;

/** What Rewind would put back: an undo may have brought some of the entities back already. */
function missingFrom({ drawing, entities }: RewindEntry): DXFEntity[] {
  const present = new Set(drawing?.entities.map(({ _id }) => _id));
  return entities.filter(({ _id }) => !present.has(_id));
}

/**
 * The newest entry that was taken from the active drawing. A part that is being drawn gets back only a point that was
 * taken off it.
 */
function restorableEntry(): RewindEntry | undefined {
  const active = getActiveParser();
  const entry = StudioState.rewindBuffer.findLast(
    (shelved) =>
      shelved.drawing === active && !shelved.isLeft && shelved.tempPoints.length + missingFrom(shelved).length > 0,
  );
  return StudioState.tempPoints.every((point, i) => point === entry?.tempPoints[i]) ? entry : undefined;
}

export const canRewind = (): boolean => restorableEntry() !== undefined || hasPendingWork();

/** Takes entities out of the drawing, and keeps them for Rewind together with the pending points as they stand. */
function shelve(label: string, drawing: DXFParser | null, entities: readonly DXFEntity[]): void {
  const { rewindBuffer, tempPoints, activeTool, selectedIds } = StudioState;
  rewindBuffer.push({
    drawing,
    entities: entities.map(cloneEntity),
    blocks: drawing ? blocksUsedBy(entities, drawing) : new Map(),
    tempPoints: [...tempPoints],
    tool: activeTool,
    lastStep: StudioState.undoStack.at(-1),
  });
  if (!drawing || entities.length === 0) return;
  // They stay uncommitted, for when an undo brings them back.
  for (const { _id = '' } of entities) selectedIds.delete(_id);
  edit({ label, drawing, change: () => removeEntities(drawing, entities) });
}

function restore(entry: RewindEntry): void {
  const { drawing, tool, tempPoints } = entry;
  StudioState.rewindBuffer = StudioState.rewindBuffer.filter((other) => other !== entry);
  if (tool !== 'select' && StudioState.activeTool === 'select') setActiveTool(tool);
  if (tempPoints.length > 0) StudioState.tempPoints = tempPoints;
  const missing = missingFrom(entry);
  if (!drawing || missing.length === 0) return;
  for (const { _id } of missing) if (_id) StudioState.uncommittedEntityIds.add(_id);
  edit({
    label: 'Rewind',
    drawing,
    change() {
      installBlocks(missing, entry.blocks, drawing);
      placeInDrawing(
        drawing,
        missing.map((entity) => syncEntityRenderGeometry(entity)),
      );
    },
  });
}

/** The segment that the line tool drew to its newest point, if it drew one. */
function newestSegment(): DXFEntity[] {
  const [start, end] = StudioState.tempPoints.slice(-2);
  const last = uncommittedEntities().at(-1);
  if (StudioState.activeTool !== 'line' || !end || last?.type !== 'LINE') return [];
  return last.x1 === start.x && last.y1 === start.y && last.x2 === end.x && last.y2 === end.y ? [last] : [];
}

/** Points that were taken off or left since the last step. Entities that went with them come back first. */
function pointsToReturn(): RewindEntry | undefined {
  const { rewindBuffer, tempPoints, undoStack } = StudioState;
  const entry = rewindBuffer.findLast(({ drawing }) => drawing === getActiveParser());
  if (!entry || entry.lastStep !== undoStack.at(-1) || missingFrom(entry).length > 0) return undefined;
  return entry.tempPoints.length > tempPoints.length && tempPoints.every((point, i) => point === entry.tempPoints[i])
    ? entry
    : undefined;
}

/** Undo begins with the points of an unfinished part. A segment of the line tool goes together with its end point. */
export function undoWithTool(): boolean {
  const [segment] = newestSegment();
  const { tempPoints } = StudioState;
  const returning = pointsToReturn();
  if (returning) {
    if (returning.tool !== StudioState.activeTool) setActiveTool(returning.tool);
    restore(returning);
    refreshAllUI();
    announce('Undone: Remove Point(s)');
    return true;
  }
  if (tempPoints.length > 0 && !segment) {
    tempPoints.pop();
    refreshAllUI();
    announce('Undone: Pick Point');
    return true;
  }
  const isUndone = undo();
  if (segment && !getActiveParser()?.entities.some(({ _id }) => _id === segment._id)) tempPoints.pop();
  refreshAllUI();
  return isUndone;
}

/** The line tool goes on from the end of the segment that has come back. */
export function redoWithTool(): boolean {
  const isRedone = redo();
  const { activeTool, tempPoints } = StudioState;
  const [start, last] = [tempPoints.at(-1), getActiveParser()?.entities.at(-1)];
  const isNext = last?.type === 'LINE' && last.x1 === start?.x && last.y1 === start.y;
  if (isRedone && activeTool === 'line' && isNext) tempPoints.push({ x: last.x2, y: last.y2 });
  refreshAllUI();
  return isRedone;
}

/** Answers what was done, in the words of the log; nothing when there is nothing to rewind. */
function rewind(): string | undefined {
  const drawing = getActiveParser();
  const entry = restorableEntry();
  if (entry) {
    restore(entry);
    return 'Restored CAD part back into modelspace!';
  }
  if (StudioState.tempPoints.length > 0) {
    shelve('Rewind', drawing, newestSegment());
    StudioState.tempPoints.pop();
    return `Stepped back last point/segment (${StudioState.tempPoints.length} point(s) active).`;
  }
  const newest = uncommittedEntities().slice(-1);
  if (newest.length === 0) return undefined;
  shelve('Rewind', drawing, newest);
  return 'Stepped back last CAD entity (Right-click → Rewind to bring it back).';
}

export function toolRewind(): boolean {
  const report = rewind();
  refreshAllUI();
  if (report) announce(`↺ Rewind — ${report}`);
  else showToast('Nothing to rewind.');
  return report !== undefined;
}

/** Commits what has been drawn and answers how many entities that is. The tool stays. */
export function toolDone(closeLoop = false): number {
  finishMultiVertexTool(closeLoop);
  const ids = StudioState.uncommittedEntityIds;
  const count = loadedDrawings().flatMap((drawing) => drawing.entities.filter(({ _id = '' }) => ids.has(_id))).length;
  StudioState.uncommittedEntityIds.clear();
  dropPendingInput();
  announce(
    count > 0
      ? `✓ Done — Saved ${count} CAD part(s) at checkpoint. Click modelspace to start next new line!`
      : '✓ Done — First line/part finished & saved. Click modelspace to start second new line (or click ⏻ Off to exit).',
  );
  return count;
}

export function toolOff(): void {
  StudioState.uncommittedEntityIds.clear();
  setActiveTool('select');
  showToast('⏻ Active CAD tool turned off — returned to Select mode.');
}

/** False when there was nothing to cancel and the tool was turned off instead. */
export function toolCancel(): boolean {
  if (!hasPendingWork()) {
    toolOff();
    return false;
  }
  shelve('Cancel', getActiveParser(), uncommittedEntities());
  StudioState.selectedIds.clear();
  dropPendingInput();
  refreshAllUI();
  announce(
    '✕ Canceled unsaved CAD part (Deleted work since last Done save point — Right-click → Rewind to bring it back).',
  );
  return true;
}

/** Puts all that the drawing holds out of Cancel's reach. */
export function commitWorkOn({ entities }: DXFParser): void {
  for (const { _id = '' } of entities) StudioState.uncommittedEntityIds.delete(_id);
}

/** A drawing that has left its slot takes its shelved work with it. */
export function forgetWorkOn(gone: DXFParser): void {
  StudioState.rewindBuffer = StudioState.rewindBuffer.filter(({ drawing }) => drawing !== gone);
  commitWorkOn(gone);
}
