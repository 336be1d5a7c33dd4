/** Done, Cancel, Rewind and Off: save points within the work of a tool. */
import { createRegistry } from '#core/events';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { extentOf } from '../annotations/geometry';
import { belongsTo, sameRecord } from '../annotations/identity';
import { currentVersionOf, here, isOnShownLayer, type Place } from '../annotations/page-records';
import { addAnn, addMeasurement, placePart, refresh, removeWhere, select } from '../annotations/store';
import { isMeasurement, type Shape, standsForPageText } from '../annotations/types';
import { delC, isLeaving } from '../comments/actions';
import { historyOf, pushAnnState } from '../document/history';
import { commitInlineEditor, inlineEditor } from '../document/inline-editor';
import { currentDocument, type StudioDocument } from '../document/state';
import { st } from '../document/status';
import type { ToolId } from './catalog';
import { canFinishPolygon, finishPolygonTool, setVertices } from './polygon';
import { MIN_EXTENT } from './shapes';
import {
  type AddedComment,
  activeTool,
  dropPendingShape,
  leavePendingShape,
  type RewindEntry,
  toolState,
  type UncommittedPart,
} from './state';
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
  const placed = state.uncommittedAnns;
  if (canFinishPolygon()) finishPolygonTool();
  else if (state.tmp) keepUnfinished(state.tmp);
  if (state.uncommittedAnns === placed) leavePendingShape();
  const count = state.uncommittedAnns.filter((part) => isOnPage(part)).length;
  Object.assign(state, { uncommittedAnns: [], addedComments: [] });
  dropPendingShape();
  announce(
    count > 0
      ? `✓ Done — Saved ${count} part(s) at checkpoint. Click to start next new line!`
      : '✓ Done — Save point set. Ready to start next new line (or click ⏻ Off to exit tool).',
  );
  return count;
}

const isOnPage = ({ item, page }: UncommittedPart, document = currentDocument()): boolean =>
  currentVersionOf(item, { document, page }) !== undefined;

/** What was placed since the last Done, on any page. What is hidden with its layer must not go unseen. */
const openParts = (): UncommittedPart[] =>
  toolState().uncommittedAnns.filter((part) => isOnShownLayer(part.item) && isOnPage(part));

const partsInSight = (): UncommittedPart[] => openParts().filter(({ page }) => page === here().page);

const placeOf = ({ page }: UncommittedPart): Place => ({ document: currentDocument(), page });

/** Takes parts off their pages into the rewind buffer, as they stand now. */
function setAside(parts: readonly UncommittedPart[], step: string): void {
  const lastStep = historyOf().past.at(-1);
  if (parts.length > 0) pushAnnState(step);
  const items = parts.map((part) => ({ ...part, item: currentVersionOf(part.item, placeOf(part)) ?? part.item }));
  const { polyPts, tool, rewindBuffer } = toolState();
  if (items.length + polyPts.length > 0) rewindBuffer.push({ page: here().page, items, polyPts, tool, lastStep });
  for (const part of parts) removeWhere((ann) => sameRecord(ann, part.item), placeOf(part));
}

/** Answers false when there was nothing to cancel, and the tool was turned off instead. */
export function toolCancel(): boolean {
  const editor = inlineEditor();
  if (editor) {
    editor.cancel();
    return true;
  }
  const { polyPts, tmp } = toolState();
  // An edited text is not drawn with a tool: its old value would be back, with nothing to show it.
  const parts = openParts().filter(({ item }) => !standsForPageText(item));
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

/** What was last set aside. Vertices return on their own page, and to an outline that is being drawn only if they are its own. */
function lastEntry(isUndo = false): RewindEntry | undefined {
  const { polyPts, rewindBuffer } = toolState();
  const entry = rewindBuffer.findLast(
    (other) => (other.polyPts.length === 0 || other.page === here().page) && (isUndo || !other.isLeft),
  );
  return polyPts.every((vertex, i) => vertex === entry?.polyPts[i]) ? entry : undefined;
}

/** Call after an undo. Of what it has brought back, only the vertices of an unfinished outline are left to rewind. */
export function forgetReturned(document: StudioDocument): void {
  const state = toolState(document);
  state.rewindBuffer = state.rewindBuffer
    .map((entry) => (entry.items.some((part) => isOnPage(part, document)) ? { ...entry, items: [] } : entry))
    .filter(({ items, polyPts }) => items.length + polyPts.length > 0);
}

function restore(entry: RewindEntry | undefined, report: string): boolean {
  if (!entry) return false;
  const state = toolState();
  state.rewindBuffer = state.rewindBuffer.filter((other) => other !== entry);
  // Vertices make sense only to the tool that placed them.
  const needsItsTool = activeTool() === 'select' || entry.polyPts.length > 0;
  if (needsItsTool && entry.tool !== 'select' && entry.tool !== activeTool()) setTool(entry.tool);
  if (entry.items.length > 0) pushAnnState(REWIND_STEP);
  for (const part of entry.items) placePart(part.item, placeOf(part));
  if (entry.polyPts.length > 0) setVertices(entry.polyPts);
  announce(report);
  return true;
}

/**
 * Undo begins with what is being drawn and not on the page yet, and with the vertices that were taken off it since the
 * last step. Answers whether there was anything.
 */
export function takeBackPoint(): boolean {
  const { polyPts, tmp } = toolState();
  const entry = lastEntry(true);
  if (entry?.items.length === 0 && entry.lastStep === historyOf().past.at(-1)) {
    return restore(entry, 'Undone: Remove point(s)');
  }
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

/** The comment that was added last, unless a part has been placed on the page after it. */
function newestComment(): AddedComment | undefined {
  const comments = currentDocument().comments.filter((comment) => !isLeaving(comment));
  const newest = toolState().addedComments.findLast(
    ({ page, key }) => page === here().page && (key === undefined || comments.some((comment) => comment.key === key)),
  );
  return partsInSight().every((part) => newest?.older.includes(part)) ? newest : undefined;
}

/** One that is still being written goes as soon as it is there. Until then, what the user does next has to wait. */
function stepBackComment(): boolean {
  const newest = newestComment();
  if (!newest) return false;
  void whileBusy(async () => {
    const comment = await newest.written;
    if (comment) await delC(comment);
  });
  return true;
}

function stepBackPart(): boolean {
  const parts = partsInSight();
  const newest = parts.at(-1);
  if (!newest) return false;
  setAside(
    parts.filter(({ item }) => belongsTo(item, newest.item)),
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

export function hasOpenWork(): boolean {
  const { polyPts, tmp, uncommittedAnns } = toolState();
  return polyPts.length > 0 || tmp !== null || uncommittedAnns.some((part) => isOnPage(part));
}

export const canRewind = (): boolean =>
  toolState().polyPts.length > 0 ||
  lastEntry() !== undefined ||
  newestComment() !== undefined ||
  partsInSight().length > 0;

/** Brings back what was last set aside, or else steps back one vertex, comment or part placed since the last Done. */
export function toolRewind(): boolean {
  const rewound =
    restore(lastEntry(), '↺ Rewind — Restored part back onto PDF page!') ||
    stepBackVertex() ||
    stepBackComment() ||
    stepBackPart();
  if (!rewound) showToast('Nothing to rewind.');
  return rewound;
}

export function toolOff(): void {
  setTool('select');
  Object.assign(toolState(), { uncommittedAnns: [], addedComments: [] });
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
    leavePendingShape();
    refresh();
  } else if (!escapeClosers.all().some((close) => close())) {
    getSelection()?.removeAllRanges();
    if (tool !== 'select') setTool('select');
    select(null);
  }
}
