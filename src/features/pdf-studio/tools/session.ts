/** Done, Cancel, Rewind and Off: save points within the work of a tool. */
import { createRegistry } from '#core/events';
import { showToast } from '#ui/toast';
import { extentOf } from '../annotations/geometry';
import { belongsTo, sameRecord } from '../annotations/identity';
import { currentVersionOf, here, isOnShownLayer } from '../annotations/page-records';
import { addAnn, addMeasurement, placePart, refresh, removeWhere, select } from '../annotations/store';
import { isMeasurement, type Shape, standsForPageText } from '../annotations/types';
import { pushAnnState } from '../document/history';
import { commitInlineEditor, inlineEditor } from '../document/inline-editor';
import { currentDocument } from '../document/state';
import { st } from '../document/status';
import type { ToolId } from './catalog';
import { canFinishPolygon, finishPolygonTool, setVertices } from './polygon';
import { MIN_EXTENT } from './shapes';
import { activeTool, dropPendingShape, toolState, type UncommittedPart } from './state';
import { setTool } from './switching';

/** Escape closes these before it leaves the tool. Each answers whether it was open. */
export const escapeClosers = createRegistry<() => boolean>();

const REWIND_STEP = 'Rewind';

function announce(message: string): void {
  refresh();
  st(message);
  showToast(message);
}

/** A calibration line or a comment's area means nothing without its dialog, and is dropped. */
function keepUnfinished(shape: Shape): void {
  if (shape.t === 'cal' || shape.t === 'crect') return;
  if (shape.t !== 'draw' && extentOf(shape) <= MIN_EXTENT) return;
  if (isMeasurement(shape)) addMeasurement(shape);
  else addAnn(shape);
}

/** Keeps everything placed so far. Answers how many parts that was. */
export async function toolDone(): Promise<number> {
  commitInlineEditor();
  const state = toolState();
  if (canFinishPolygon()) finishPolygonTool();
  else if (state.tmp) keepUnfinished(state.tmp);
  const count = state.uncommittedAnns.splice(0).length;
  dropPendingShape();
  announce(
    count > 0
      ? `✓ Done — Saved ${count} part(s) at checkpoint. Click to start next new line!`
      : '✓ Done — Save point set. Ready to start next new line (or click ⏻ Off to exit tool).',
  );
  return count;
}

const placeOf = ({ page }: UncommittedPart) => ({ document: currentDocument(), page });

const isOnPage = (part: UncommittedPart): boolean => currentVersionOf(part.item, placeOf(part)) !== undefined;

/** What is on another page, or hidden with its layer, must not go unseen. */
const isInSight = ({ page, item }: UncommittedPart): boolean => page === here().page && isOnShownLayer(item);

/** Takes parts off their pages into the rewind buffer, as they stand now. */
function setAside(parts: readonly UncommittedPart[], step: string): void {
  const state = toolState();
  if (parts.some(isOnPage)) pushAnnState(step);
  const items = parts.map((part) => ({ ...part, item: currentVersionOf(part.item, placeOf(part)) ?? part.item }));
  const { polyPts, tool } = state;
  state.rewindBuffer.push({ page: here().page, items, polyPts, tool, isStepBack: step === REWIND_STEP });
  for (const part of parts) {
    removeWhere((ann) => sameRecord(ann, part.item), placeOf(part));
    state.uncommittedAnns = state.uncommittedAnns.filter(({ item }) => !sameRecord(item, part.item));
  }
}

/** Answers false when there was nothing to cancel, and the tool was turned off instead. */
export function toolCancel(): boolean {
  const editor = inlineEditor();
  if (editor) {
    editor.cancel();
    return true;
  }
  const { polyPts, tmp, uncommittedAnns } = toolState();
  // An edited text is not drawn with a tool: its old value would be back, with nothing to show it.
  const parts = uncommittedAnns.filter((part) => isInSight(part) && !standsForPageText(part.item));
  if (polyPts.length === 0 && !tmp && parts.length === 0) {
    toolOff();
    return false;
  }
  setAside(parts, 'Cancel unsaved part');
  dropPendingShape();
  announce(
    '✕ Canceled unsaved part (Deleted work since last Done save point — Right-click → Rewind to bring it back).',
  );
  return true;
}

function restoreLastEntry(): boolean {
  const entry = toolState().rewindBuffer.pop();
  if (!entry) return false;
  const missing = entry.items.filter((part) => !isOnPage(part));
  // Undo has brought it back already.
  if (missing.length === 0 && entry.polyPts.length === 0) return restoreLastEntry();
  // Vertices make sense only to the tool that placed them.
  const needsItsTool = activeTool() === 'select' || entry.polyPts.length > 0;
  if (needsItsTool && entry.tool !== 'select' && entry.tool !== activeTool()) setTool(entry.tool);
  if (missing.length > 0) pushAnnState(REWIND_STEP);
  for (const part of missing) placePart(part.item, placeOf(part));
  if (entry.polyPts.length > 0) setVertices(entry.polyPts);
  announce('↺ Rewind — Restored part back onto PDF page!');
  return true;
}

/** Undo begins with what is being drawn and not on the page yet. Answers whether there was anything. */
export function takeBackPoint(): boolean {
  const { polyPts, tmp } = toolState();
  if (polyPts.length === 0 && !tmp) return false;
  setVertices(polyPts.slice(0, -1));
  st('Undone: Add point');
  return true;
}

function stepBackVertex(): boolean {
  const { polyPts } = toolState();
  if (polyPts.length === 0) return false;
  setAside([], REWIND_STEP);
  setVertices(polyPts.slice(0, -1));
  announce(`↺ Rewind — Stepped back last point (${polyPts.length - 1} remaining).`);
  return true;
}

function stepBackPart(): boolean {
  const { uncommittedAnns } = toolState();
  const newest = uncommittedAnns.findLast((part) => isInSight(part) && isOnPage(part));
  if (!newest) return false;
  setAside(
    uncommittedAnns.filter(({ item }) => belongsTo(item, newest.item)),
    REWIND_STEP,
  );
  announce('↺ Rewind — Stepped back last part (Right-click → Rewind to bring it back).');
  return true;
}

/** A markup or a comment is selected, and no tool is in the middle of its points. */
export function isMarkupInHand(): boolean {
  const { sel, selC } = currentDocument();
  return (sel ?? selC) !== null && toolState().polyPts.length === 0;
}

/** An outline that is being drawn gets back only a vertex that was taken off it, and not what was set aside before. */
function isLastEntryMeant(): boolean {
  const { polyPts, rewindBuffer } = toolState();
  return polyPts.every((vertex, i) => vertex === rewindBuffer.at(-1)?.polyPts[i]);
}

/** Brings back what was last set aside, or else steps back one vertex or one part placed since the last Done. */
export function toolRewind(): boolean {
  const rewound = (isLastEntryMeant() && restoreLastEntry()) || stepBackVertex() || stepBackPart();
  if (!rewound) showToast('Nothing to rewind.');
  return rewound;
}

export function toolOff(): void {
  setTool('select');
  toolState().uncommittedAnns = [];
  showToast('⏻ Active tool turned off — returned to Select mode.');
}

/** What a tool's ribbon button does: a second click turns the tool off. */
export function toggleTool(tool: ToolId): void {
  if (tool === activeTool() && tool !== 'select') toolOff();
  else setTool(tool);
}

export function escapeTool(): void {
  const { tool, polyPts } = toolState();
  if (inlineEditor()?.kind === 'table') {
    inlineEditor()?.cancel();
  } else if ((tool === 'poly' || tool === 'area') && polyPts.length > 0) {
    dropPendingShape();
    refresh();
  } else if (!escapeClosers.all().some((close) => close())) {
    getSelection()?.removeAllRanges();
    if (tool !== 'select') setTool('select');
    select(null);
  }
}
