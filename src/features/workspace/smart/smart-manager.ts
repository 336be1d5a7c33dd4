import type { DiffRegion } from '#engines/raster';
import { classifySeverity } from '#features/review';
import { globalMemoryBudget } from '#platform/memory';
import { checkpoints, createCheckpoint, MAX_CHECKPOINTS } from './checkpoints';
import { isSubsequence, searchCommands } from './command-search';
import { telemetrySnapshot, updateMemoryHud } from './memory-indicator';
import { PALETTE_COMMANDS } from './palette-commands';
import { smartPurgeMemory } from './purge';
import { autoDismissCosmeticNoise, ingestPageRegions, triageEntries } from './triage';

/** The memory and triage services as scripts see them. */
export const SmartManager = {
  get defects() {
    return triageEntries();
  },
  checkpoints,
  maxCheckpoints: MAX_CHECKPOINTS,
  commands: PALETTE_COMMANDS,
  getBudgetManager: () => globalMemoryBudget,
  classifyRegion: classifySeverity,
  ingestPageRegions(page: unknown, regions: readonly DiffRegion[] = []) {
    ingestPageRegions(Number(page) || 1, regions);
    return triageEntries();
  },
  autoDismissCosmeticNoise,
  smartPurgeMemory,
  createCheckpoint,
  telemetrySnapshot,
  isSubsequence,
  searchCommands,
  updateMemoryHud,
};
