import { currentDocument, type PendingRecords, perDocument, type StudioDocument } from './state';

const MAX_ANN_STEPS = 15;
const MAX_BYTE_VERSIONS = 4;
const MAX_HIST_BYTES = 24 * 1024 * 1024;

export interface AnnHistoryEntry extends PendingRecords {
  kind: 'records';
  label: string;
}

/** A change of comments leaves the pages, and so the pending records on them, as they are. */
export type ByteChange = 'comments' | 'pages';

export interface ByteVersion {
  kind: ByteChange;
  bytes: Uint8Array;
  /** The pending records that belong to this version's pages. */
  records: PendingRecords;
}

export type HistoryStep = AnnHistoryEntry | ByteVersion;

interface History {
  annUndo: AnnHistoryEntry[];
  hist: ByteVersion[];
  /** Both kinds in one list, so that redo retraces the very order of undo. */
  undone: HistoryStep[];
}

const emptyHistory = (): History => ({ annUndo: [], hist: [], undone: [] });

export const historyOf = perDocument(emptyHistory);

export function clearHistory(document: StudioDocument): void {
  Object.assign(historyOf(document), emptyHistory());
}

/** Takes an undo step; call it right before the pending records change. */
export function pushAnnState(label = 'Edit annotation', document = currentDocument()): void {
  const history = historyOf(document);
  history.annUndo.push({ kind: 'records', label, ann: document.ann, meas: document.meas });
  if (history.annUndo.length > MAX_ANN_STEPS) history.annUndo.shift();
  history.undone = [];
}

const totalBytes = (versions: readonly ByteVersion[]): number =>
  versions.reduce((sum, version) => sum + version.bytes.length, 0);

/** Makes `bytes` the document's version and keeps the one before for undo. */
export function pushVersion(document: StudioDocument, bytes: Uint8Array, kind: ByteChange): void {
  const history = historyOf(document);
  const { hist } = history;
  if (document.bytes) hist.push({ kind, bytes: document.bytes, records: { ann: {}, meas: {} } });
  while (hist.length > MAX_BYTE_VERSIONS || (hist.length > 1 && totalBytes(hist) > MAX_HIST_BYTES)) hist.shift();
  history.undone = [];
  if (kind === 'pages') history.annUndo = [];
  document.bytes = bytes;
}

function exchangeRecords(document: StudioDocument, { ann, meas }: PendingRecords): PendingRecords {
  const before = { ann: document.ann, meas: document.meas };
  Object.assign(document, { ann, meas, sel: null });
  return before;
}

/** Puts the step's state into the document and answers the step that leads back. */
function apply(document: StudioDocument, step: HistoryStep): HistoryStep {
  if (step.kind === 'records') return { ...step, ...exchangeRecords(document, step) };
  const bytes = document.bytes ?? step.bytes;
  document.bytes = step.bytes;
  return { ...step, bytes, records: step.kind === 'pages' ? exchangeRecords(document, step.records) : step.records };
}

/** Takes back pending work first, and only then a version of the bytes. Answers the step taken. */
export function stepBack(document: StudioDocument): HistoryStep | undefined {
  const history = historyOf(document);
  const step = history.annUndo.pop() ?? history.hist.pop();
  if (step) history.undone.push(apply(document, step));
  return step;
}

export function stepForward(document: StudioDocument): HistoryStep | undefined {
  const history = historyOf(document);
  const step = history.undone.pop();
  if (!step) return undefined;
  const back = apply(document, step);
  if (back.kind === 'records') history.annUndo.push(back);
  else history.hist.push(back);
  return step;
}
