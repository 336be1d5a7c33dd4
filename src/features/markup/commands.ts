/*
 * Defines the markup commands that ribbon buttons, menus and keys call by name, and registers them
 * on request. Tools and stamps go through the tool selection, whereas the four drawing aids are
 * plain flags on `QV_MEASURE` that can be on together with a tool. After an aid is flipped,
 * `toolChanged` tells the listeners to read the flags again.
 */
import type { StampType } from '#engines/measure';
import { registerCommands } from '#ui/commands';
import { showToast } from '#ui/toast';
import { FiducialAligner, toggleFiducialAligner } from './fiducial/aligner';
import { pageFingerprint } from './fingerprint';
import { ensureHudCursorPosition } from './pointer/cursor';
import { clearMarkups } from './records/edits';
import { QV_MEASURE, toolChanged } from './state';
import { toolOff } from './tools/save-points';
import { selectTool, toggleTool } from './tools/selection';

/**
 * The keys are the names of the flags on `QV_MEASURE`, so `toggleAid` can use one name for both
 * the notice and the state.
 */
const AID_NOTICES = {
  osnapEnabled: { name: 'Magnetic Object Snap (OSNAP)', on: 'ENABLED', off: 'DISABLED' },
  loupeEnabled: { name: '4x Magnifier Loupe', on: 'ON (Move cursor over drawing)', off: 'OFF' },
  gridEnabled: { name: 'Engineering Reference Grid', on: 'ON', off: 'OFF' },
  crosshairEnabled: { name: 'Precision Crosshair', on: 'ON', off: 'OFF' },
};

function toggleAid(aid: keyof typeof AID_NOTICES): void {
  const { name, on, off } = AID_NOTICES[aid];
  const isOn = !QV_MEASURE[aid];
  QV_MEASURE[aid] = isOn;
  // The loupe and the crosshair are shown at the cursor, so a position is ensured before listeners
  // hear of the change. Switching off needs none.
  if (isOn && (aid === 'loupeEnabled' || aid === 'crosshairEnabled')) ensureHudCursorPosition();
  toolChanged.emit();
  showToast(`${name} ${isOn ? on : off}.`);
}

/**
 * Both tests are needed, because `stampType` keeps its last value after another tool is chosen.
 */
export const isStampArmed = (type: StampType): boolean =>
  QV_MEASURE.activeTool === 'stamp' && QV_MEASURE.stampType === type;

async function activateStamp(type: StampType): Promise<void> {
  // A second call with the same type puts the stamp down. With APPROVED armed, a call for REJECTED
  // passes this test and just changes the type.
  if (isStampArmed(type)) return toolOff();
  // Set before the tool is selected, so that code which runs on the selection finds the new type.
  // `selectTool` is used because `toggleTool` would switch off a stamp tool that is already
  // active.
  QV_MEASURE.stampType = type;
  selectTool('stamp');
  // Hashed while the user aims, so that the click need not wait for it.
  await pageFingerprint();
}

function clearSheet(): void {
  clearMarkups('Clear markups');
  showToast('Cleared all markups & measurements on sheet.');
}

const commands = {
  /** Selects the tool, or none when it is the active one. */
  cTool: toggleTool,
  cStamp: activateStamp,
  cClearMarkups: clearSheet,
  cOsnap: () => toggleAid('osnapEnabled'),
  cLoupe: () => toggleAid('loupeEnabled'),
  cGrid: () => toggleAid('gridEnabled'),
  cCrosshair: () => toggleAid('crosshairEnabled'),
  cFiducial: toggleFiducialAligner,
  cFiducialStart: FiducialAligner.start,
};

type MarkupCommands = typeof commands;

/**
 * Merges these names and their parameters into the shared `Commands` type, so a command added to
 * the object above is known to the type checker without a second list.
 */
declare module '#ui/commands' {
  interface Commands extends MarkupCommands {}
}

export function registerMarkupCommands(): void {
  registerCommands(commands);
}
