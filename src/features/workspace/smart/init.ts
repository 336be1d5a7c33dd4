/*
 * Connects the smart features to the rest of the program: it registers their commands, adds the
 * memory chip and subscribes to Compare's events. A new job clears the triage, and each listed
 * page feeds its regions into it.
 */
import { jobBegun, pageListed, renderCacheCleared } from '#features/compare';
import { mayDismissNoise } from '#features/review';
import { registerCommands } from '#ui/commands';
import { showToast } from '#ui/toast';
import { createCheckpoint } from './checkpoints';
import { openCommandPaletteModal } from './command-palette';
import { addMemoryIndicator } from './memory-indicator';
import { purgeWithRenderCache, smartPurgeMemory } from './purge';
import { autoDismissCosmeticNoise, forgetTriage, ingestPageRegions } from './triage';

const commands = {
  commandPalette: openCommandPaletteModal,
  smartPurge: smartPurgeMemory,
  triageNoise: autoDismissCosmeticNoise,
  // Dismisses only once the question is answered with yes; `triageNoise` does the same without
  // asking.
  triageNoiseAsked: async () => (await mayDismissNoise()) && autoDismissCosmeticNoise(),
  checkpoint: () => showToast(`Saved Workspace Checkpoint #${createCheckpoint('Manual Checkpoint')}`),
};

type SmartCommands = typeof commands;

/**
 * Lets the command names registered here type-check wherever commands are called.
 */
declare module '#ui/commands' {
  interface Commands extends SmartCommands {}
}

export function initSmartManager(): void {
  registerCommands(commands);
  addMemoryIndicator();
  jobBegun.on(forgetTriage);
  pageListed.on(({ n, regions }) => ingestPageRegions(n, regions));
  renderCacheCleared.on(purgeWithRenderCache);
}
