/** One history for each document, in the order of the actions. Only age and the memory limit empty it. */
import { countPending, currentDocument, type PendingWork, perDocument, type StudioDocument } from './state';

const MAX_STEPS = 50;
const MAX_VERSION_BYTES = 24 * 1024 * 1024;
/** However large they are, so that markups that were drawn into the pages can be edited again. */
const SPARED_VERSIONS = 4;

/** What an action replaced, and only that. */
export interface HistoryStep {
  label: string;
  /** When the user asked for it. A comment is still being written while the user goes on. */
  askedAt: number;
  /** The version before a change of the file. Other steps leave the file as it is. */
  bytes?: Uint8Array;
  /** A change of comments leaves the pages, and so the pending records on them, as they are. */
  work?: PendingWork;
  /** The page on screen, where pages were changed: it may have another number now. */
  cur?: number;
  /** It only drew the pending records into the pages, as a save does, which is no action of the user's. */
  isDrawing?: boolean;
  /** An action came after the drawing, and holds only together with it. */
  isFollowed?: boolean;
}

type VersionStep = HistoryStep & Required<Pick<HistoryStep, 'bytes'>>;

/** Whether a change of the file concerns its comments alone, or whole pages, or only draws the pending records into them. */
export type ByteChange = 'comments' | 'pages' | 'drawing';

interface History {
  /** Oldest first. */
  past: HistoryStep[];
  /** The last one undone comes last. */
  undone: HistoryStep[];
}

export const historyOf = perDocument<History>(() => ({ past: [], undone: [] }));

const isVersion = (step: HistoryStep): step is VersionStep => step.bytes !== undefined;

function isTooMuch(versions: readonly VersionStep[]): boolean {
  const size = versions.reduce((sum, { bytes }) => sum + bytes.length, 0);
  const holdsMarkups = countPending(versions[0]?.work ?? { ann: {}, meas: {} }) > 0;
  return size > MAX_VERSION_BYTES && versions.length > (holdsMarkups ? SPARED_VERSIONS : 1);
}

/** A step holds only what its action replaced, so the history ends at the first one that is gone. */
function withoutOldest(steps: readonly HistoryStep[]): HistoryStep[] {
  const kept = steps.slice(-MAX_STEPS);
  const versions = kept.filter(isVersion);
  return isTooMuch(versions) ? withoutOldest(kept.slice(kept.indexOf(versions[0]) + 1)) : kept;
}

/** Changes of the file keep the order in which they were made. */
function push(document: StudioDocument, step: HistoryStep): void {
  const history = historyOf(document);
  const index = history.past.findLastIndex((other) => isVersion(other) || other.askedAt <= step.askedAt);
  if (index >= 0) history.past[index].isFollowed = true;
  history.past = withoutOldest(history.past.toSpliced(index + 1, 0, step));
  if (!step.isDrawing) history.undone = [];
}

const workOf = ({ ann, meas, calPtsPerInch }: PendingWork): PendingWork => ({ ann, meas, calPtsPerInch });

/** Takes an undo step; call it right before the pending records change. */
export function pushAnnState(label = 'Edit annotation', document = currentDocument()): HistoryStep {
  const step = { label, askedAt: performance.now(), work: workOf(document) };
  push(document, step);
  return step;
}

/** For an action that came to nothing after all. */
export function dropStep(document: StudioDocument, step: HistoryStep): void {
  const history = historyOf(document);
  history.past = history.past.filter((other) => other !== step);
}

/** Makes `bytes` the document's version. A change of pages takes the pending records along into its step. */
export function pushVersion(
  document: StudioDocument,
  bytes: Uint8Array,
  change: ByteChange,
  askedAt = performance.now(),
): void {
  const before = document.bytes ?? bytes;
  push(document, {
    label: 'page operation',
    askedAt,
    bytes: before,
    ...(change !== 'comments' && { work: workOf(document) }),
    ...(change === 'pages' && { cur: document.cur }),
    isDrawing: change === 'drawing',
  });
  document.bytes = bytes;
}

/** Puts back what the step holds, and answers the step that leads the other way. */
function exchange(document: StudioDocument, step: HistoryStep): HistoryStep {
  const { bytes, work, cur = document.cur } = step;
  const opposite = {
    ...step,
    ...(bytes && { bytes: document.bytes ?? bytes }),
    ...(work && { work: workOf(document) }),
    ...(step.cur !== undefined && { cur: document.cur }),
  };
  Object.assign(document, { cur, ...(bytes && { bytes }), ...(work && { ...work, sel: null }) });
  return opposite;
}

/** Until an action follows, a drawing is no part of the history: undo and redo go on from the records that it drew. */
function makeEditable(document: StudioDocument): HistoryStep[] {
  const { past } = historyOf(document);
  const last = past.at(-1);
  const drawings = last?.isDrawing && !last.isFollowed ? past.splice(-1) : [];
  for (const drawing of drawings) exchange(document, drawing);
  return drawings;
}

/** Answers the steps taken back: records that were drawn into the pages become editable again along with the last action. */
export function stepBack(document: StudioDocument): HistoryStep[] {
  const { past, undone } = historyOf(document);
  const drawings = makeEditable(document);
  const steps = past.splice(past.at(-1)?.isDrawing ? -2 : -1).reverse();
  for (const step of steps) undone.push(exchange(document, step));
  return [...drawings, ...steps];
}

/** Answers the steps made again. Records are drawn into the pages only for an action that came after. */
export function stepForward(document: StudioDocument): HistoryStep[] {
  const { past, undone } = historyOf(document);
  if (undone.length === 0) return [];
  const drawings = makeEditable(document);
  const steps = undone.splice(undone.at(-1)?.isDrawing ? -2 : -1).reverse();
  for (const step of steps) past.push(exchange(document, step));
  return [...drawings, ...steps];
}
