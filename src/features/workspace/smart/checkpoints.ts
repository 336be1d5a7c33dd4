/*
 * Keeps a bounded list of workspace snapshots in memory: the page, the triage entries, the defects
 * and the memory in use.
 */
import { type DefectRecord, DefectState } from '#features/review';
import { globalMemoryBudget } from '#platform/memory';
import { activePage } from './active-page';
import { type TriageEntry, triageEntries } from './triage';

export const MAX_CHECKPOINTS = 12;

export interface WorkspaceCheckpoint {
  id: number;
  label: string;
  timestampSec: number;
  activePage: number;
  defectSnapshot: TriageEntry[];
  uiDefectsSnapshot: DefectRecord[];
  allocatedBytesAtSave: number;
}

/** Oldest first. They last as long as the window. */
export const checkpoints: WorkspaceCheckpoint[] = [];

/** Answers the new checkpoint's id. */
export function createCheckpoint(label: string): number {
  // Counts on from the newest id, not from the length, so ids do not repeat after the oldest is
  // dropped: the 13th save leaves 2 to 13.
  const id = (checkpoints.at(-1)?.id ?? 0) + 1;
  if (checkpoints.length >= MAX_CHECKPOINTS) checkpoints.shift();
  // Deep copies, so later triage cannot alter a saved state.
  checkpoints.push({
    id,
    label: String(label),
    timestampSec: Math.floor(Date.now() / 1000),
    activePage: activePage(),
    defectSnapshot: structuredClone(triageEntries()),
    uiDefectsSnapshot: structuredClone(DefectState.defects),
    allocatedBytesAtSave: globalMemoryBudget.allocatedBytes,
  });
  return id;
}
