/** The stepped boxes that the overlay draws along changed geometry. */
import { clamp } from '#core/geometry';
import { setDXFSettings } from '#features/dxf-workbench';
import { logCommand } from '../document/command-log';
import { refreshAllUI } from '../document/events';
import { StudioState } from '../document/state';

const BOX_MILS = { fallback: 5, min: 2, max: 25 };

/** The size also holds for the boxes on Compare's DXF pages. */
export function setHighlightBoxMils(mils?: number | string): number {
  const size = clamp(Number(mils) || BOX_MILS.fallback, BOX_MILS.min, BOX_MILS.max);
  setDXFSettings({ highlightBoxMils: size });
  logCommand(`Highlight box size set to ${size} mils (stepped line boxes).`);
  return size;
}

export function toggleDiffBoxes(wanted?: boolean | null): boolean {
  const shown = wanted ?? !StudioState.showDiffBoxes;
  StudioState.showDiffBoxes = shown;
  refreshAllUI();
  logCommand(`Stepped difference highlight boxes: ${shown ? 'ON' : 'OFF'}.`);
  return shown;
}
