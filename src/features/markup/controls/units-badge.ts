/*
 * Shows the unit system and the size of one raster pixel on a status chip, and toggles the system
 * on a click. The text is built afresh from the calibrator on each render, so the chip is
 * registered with the signals for painting, scale and unit system, on which it depends.
 */
import { html } from 'lit-html';
import { fixed } from '#core/numbers';
import { painted, scaleChanged } from '#features/compare';
import { perform } from '#ui/commands';
import { icon } from '#ui/icons/icon';
import { addStatusChip } from '#ui/status-bar';
import { toggleUnitSystem, unitSystem, unitSystemChanged } from '#ui/unit-system';
import { QV_MEASURE } from '../state';

/** Right of the other chips, next to the position that it explains. */
const CHIP_ORDER = 30;
const LEAST_PX_PER_UNIT = 1e-6;

const SYSTEMS = {
  metric: { name: 'mm (IPC Metric)', decimals: 3 },
  english: { name: 'mil (IPC English)', decimals: 2 },
};

function badgeText(): string {
  const { pxPerUnit, unit, calibrated } = QV_MEASURE.calibrator;
  const { name, decimals } = SYSTEMS[unitSystem()];
  // The floor keeps the division finite when there are 0 px per unit. At 10 px per mm the result
  // is 1 / 10, shown as 0.100.
  const pixelSize = fixed(1 / Math.max(LEAST_PX_PER_UNIT, pxPerUnit), decimals);
  return `Units: ${name} · ${pixelSize} ${unit}/px${calibrated ? ' [Calibrated]' : ''}`;
}

const unitsBadge = () => html`<button
  type="button"
  id="qv-cal-badge"
  class="chip"
  title="Click to toggle IPC English (mils/in) vs IPC Metric (mm/µm) · Shortcut: U"
  @click=${() => perform(toggleUnitSystem)}
>${icon('calibrate')}<span id="qv-cal-txt">${badgeText()}</span></button>`;

export function addUnitsBadge(): void {
  addStatusChip(CHIP_ORDER, unitsBadge, [painted, scaleChanged, unitSystemChanged]);
}
