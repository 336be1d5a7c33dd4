/*
 * Shows memory use as a chip in the status bar that runs the purge when clicked. Each render takes
 * fresh diagnostics, so the events carry no figures and merely ask for a redraw.
 */
import { html, type TemplateResult } from 'lit-html';
import { createEvent } from '#core/events';
import { pageCompared } from '#features/compare';
import { historyChanged } from '#features/dxf-studio';
import { globalMemoryBudget, type MemoryDiagnostics } from '#platform/memory';
import { perform } from '#ui/commands';
import { icon } from '#ui/icons/icon';
import { addStatusChip } from '#ui/status-bar';
import { indicatorText, indicatorTooltip } from './memory-figures';

/** Left of the units badge. */
const CHIP_ORDER = 20;

/**
 * Keyed by the pressure type, so a new level does not compile until it has a tone.
 */
const TONES: Record<MemoryDiagnostics['pressure'], string> = {
  Optimal: '',
  Moderate: 'toned tone-warning',
  'High Load': 'toned tone-danger',
};

const memoryChanged = createEvent();

export const telemetrySnapshot = (): MemoryDiagnostics => globalMemoryBudget.diagnostics();

export const updateMemoryHud = (): void => memoryChanged.emit();

function memoryPill(): TemplateResult {
  const memory = telemetrySnapshot();
  return html`<button
    type="button"
    id="qv-mem-pill"
    class="chip ${TONES[memory.pressure]}"
    title=${indicatorTooltip(memory)}
    @click=${() => perform('smartPurge', 'The memory purge')}
  >${icon('memory')}<span>${indicatorText(memory)}</span></button>`;
}

export function addMemoryIndicator(): void {
  // Memory that changes outside a comparison or a DXF edit shows up only after `updateMemoryHud`
  // is called.
  addStatusChip(CHIP_ORDER, memoryPill, [memoryChanged, pageCompared, historyChanged]);
}
