/** Done, Cancel, Rewind and Off. They work beside the undo history and never touch it. */
import { cloneEntity, type DXFEntity, type DXFParser, syncEntityRenderGeometry } from '#engines/dxf';
import { showToast } from '#ui/toast';
import { getActiveParser } from '../document/active-drawing';
import { announce } from '../document/command-log';
import { refreshAllUI } from '../document/events';
import { type RewindEntry, StudioState } from '../document/state';
import { syncParserMutation } from '../document/sync';
import { blocksUsedBy, installBlocks } from '../geometry/carried-blocks';
import { dropPendingInput, setActiveTool } from './activate';
import { finishMultiVertexTool } from './dispatch';
import { removeEntities } from './selection-edits';

const isUncommitted = ({ _id = '' }: DXFEntity): boolean => StudioState.uncommittedEntityIds.has(_id);

export const hasPendingWork = (): boolean =>
  StudioState.tempPoints.length > 0 || StudioState.uncommittedEntityIds.size > 0;

/** The newest entry that was taken from the active drawing. */
function restorableEntry(): RewindEntry | undefined {
  const active = getActiveParser();
  return StudioState.rewindBuffer.findLast(({ drawing }) => drawing === active);
}

export const canRewind = (): boolean =>
  restorableEntry() !== undefined || StudioState.tempPoints.length > 0 || Boolean(getActiveParser()?.entities.length);

/** Takes entities out of the drawing, and keeps them for Rewind together with the pending points as they stand. */
function shelve(drawing: DXFParser | null, entities: readonly DXFEntity[]): void {
  const { rewindBuffer, tempPoints, activeTool, uncommittedEntityIds, selectedIds } = StudioState;
  rewindBuffer.push({
    drawing,
    entities: entities.map(cloneEntity),
    blocks: drawing ? blocksUsedBy(entities, drawing) : new Map(),
    tempPoints: [...tempPoints],
    tool: activeTool,
  });
  if (!drawing || entities.length === 0) return;
  for (const { _id = '' } of entities) {
    uncommittedEntityIds.delete(_id);
    selectedIds.delete(_id);
  }
  removeEntities(drawing, entities);
  syncParserMutation(drawing);
}

function restore(entry: RewindEntry): void {
  const { drawing, tool, tempPoints } = entry;
  StudioState.rewindBuffer = StudioState.rewindBuffer.filter((other) => other !== entry);
  if (tool !== 'select' && StudioState.activeTool === 'select') setActiveTool(tool);
  if (tempPoints.length > 0) StudioState.tempPoints = tempPoints;
  // An undo may have brought some of them back already.
  const present = new Set(drawing?.entities.map(({ _id }) => _id));
  const missing = entry.entities.filter(({ _id }) => !present.has(_id));
  if (!drawing || missing.length === 0) return;
  installBlocks(missing, entry.blocks, drawing);
  for (const entity of missing) {
    drawing.entities.push(syncEntityRenderGeometry(entity));
    if (entity._id) StudioState.uncommittedEntityIds.add(entity._id);
  }
  syncParserMutation(drawing);
}

/** The segment that the line tool drew to its newest point, if it drew one. */
function newestSegment(drawing: DXFParser | null): DXFEntity[] {
  const [start, end] = StudioState.tempPoints.slice(-2);
  const last = drawing?.entities.at(-1);
  if (StudioState.activeTool !== 'line' || !end || last?.type !== 'LINE' || !isUncommitted(last)) return [];
  return last.x1 === start.x && last.y1 === start.y && last.x2 === end.x && last.y2 === end.y ? [last] : [];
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
    shelve(drawing, newestSegment(drawing));
    StudioState.tempPoints.pop();
    return `Stepped back last point/segment (${StudioState.tempPoints.length} point(s) active).`;
  }
  if (!drawing?.entities.length) return undefined;
  shelve(drawing, drawing.entities.slice(-1));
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
  const count = StudioState.uncommittedEntityIds.size;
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
  const drawing = getActiveParser();
  shelve(drawing, drawing?.entities.filter(isUncommitted) ?? []);
  StudioState.uncommittedEntityIds.clear();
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
