import { MODES, type ViewMode } from '#engines/raster';
import { showToast } from '#ui/toast';
import { currentView } from '#ui/views';
import { compareChanged, modeChanged } from '../events';
import { CMP } from '../state';
import { paint } from './paint';
import { fit } from './viewport';

export type CompareMode = ViewMode | 'curtain';

const BLINK_MS = 600;

export const MODE_LABELS: Record<CompareMode, string> = {
  paper: 'Overlay on paper',
  over: 'Overlay dark (CAM)',
  diff: 'Differences only',
  side: 'Side by side',
  blink: 'Blink A / B',
  curtain: 'Curtain Split Slider',
  A: 'Base (A) only',
  B: 'Revised (B) only',
};

export const isCurtainActive = (): boolean => CMP.curtain.active;

export const getCurtainPct = (): number => CMP.curtain.percent;

export const compareMode = (): CompareMode => (CMP.curtain.active ? 'curtain' : CMP.mode);

let blinkTimer: number | undefined;

function blink(): void {
  if (currentView() !== 'compare' || !CMP.cur) return;
  CMP.phase = CMP.phase === 0 ? 1 : 0;
  paint();
}

function enterMode(mode: ViewMode): void {
  const widthChanges = (mode === 'side') !== (CMP.mode === 'side');
  CMP.mode = mode;
  CMP.phase = 0;
  clearInterval(blinkTimer);
  if (mode === 'blink') blinkTimer = window.setInterval(blink, BLINK_MS);
  paint();
  if (widthChanges) fit();
  compareChanged.emit();
  modeChanged.emit();
}

/** Turned off, the curtain gives way to `fallback`, else to the mode it was drawn over. */
export function setCurtainMode(on: boolean, fallback?: ViewMode | null): void {
  const { curtain } = CMP;
  const turnsOn = on && !curtain.active;
  if (!curtain.active) curtain.returnTo = CMP.mode;
  curtain.active = Boolean(on);
  enterMode(on ? 'B' : (fallback ?? curtain.returnTo));
  if (turnsOn) showToast('Split Curtain Active: Drag vertical divider to compare Rev A (left) vs Rev B (right).');
}

/** Shows the other revision at once; from a mode that shows both, it starts blinking. */
export function flipRevision(): void {
  if (CMP.mode === 'blink') blink();
  else if (CMP.mode === 'A') setCompareMode('B');
  else setCompareMode(CMP.mode === 'B' ? 'A' : 'blink');
}

/** Chooses one of the seven view modes or the curtain; any other word is ignored. */
export function setCompareMode(mode: string): void {
  const known = MODES.find((candidate) => candidate === mode);
  if (known) setCurtainMode(false, known);
  else if (mode === 'curtain') setCurtainMode(true);
}
