import { normalizeDegrees, type Size } from '#core/geometry';
import { invert, type Matrix, transformPoint } from '#core/matrix';
import { POINTS_PER_INCH, roundTo } from '#core/numbers';
import { SLOTS, type Slot } from '#core/slots';
import { pageToSheet, turnedSize } from '#engines/raster';
import { showToast } from '#ui/toast';
import { refresh, requestRefresh } from '../analysis/show';
import { compareChanged } from '../events';
import { describeAlignment } from '../exports/conditions';
import { CompareHistory } from '../history/history';
import { compareParams } from '../params';
import { CMP, NO_TRANSFORMS, shownPage } from '../state';
import { slotPose } from './pose';
import { setShownNudge, setShownSkew, shownNudge, shownSkew } from './shown-placement';
import { measureSheets, turnWithMarks } from './turned-marks';

export type TransformTarget = Slot | 'AB';

const SKEW_PAUSE_MS = 180;
/** Longer than the repeat interval of a held key. */
const NUDGE_PAUSE_MS = 100;

let target: TransformTarget = 'B';

/** The slot or slots that the ribbon's rotate and mirror controls act on. */
export const transformTarget = (): TransformTarget => target;

export function setTransformTarget(value: string): void {
  target = value === 'A' || value === 'AB' ? value : 'B';
  compareChanged.emit();
}

const slotsOf = (which: TransformTarget): readonly Slot[] => (which === 'AB' ? SLOTS : [which]);

const quarterTurn = (degrees: number): number => normalizeDegrees(Math.round(degrees / 90) * 90 || 0);

/** From each revision's page to a raster as fine as the one that the nudge was measured on. */
function placesOnSheet(sizes: Record<Slot, Size>): Record<Slot, Matrix> {
  const { nudgeDpi: dpi } = compareParams;
  const turned = SLOTS.map((slot) => turnedSize(sizes[slot], CMP[`deg${slot}`]));
  const longest = (side: keyof Size): number => (Math.max(...turned.map((size) => size[side])) * dpi) / POINTS_PER_INCH;
  const raster = { W: longest('width'), H: longest('height'), dpi };
  return { A: pageToSheet(sizes.A, slotPose('A'), raster), B: pageToSheet(sizes.B, slotPose('B'), raster) };
}

/** One revision alone is turned to lie otherwise on the other. Other sheets may have been fed the right way up. */
function releaseScannedPage(which: TransformTarget): void {
  if (which === 'AB') return;
  CMP.ownPlaces = Object.fromEntries(Object.entries(CMP.ownPlaces).filter(([page]) => Number(page) !== CMP.n));
}

/** How the one revision is turned and mirrored beside the other. */
const turnBetween = (): string =>
  [quarterTurn(CMP.degB - CMP.degA), CMP.mirrorXA === CMP.mirrorXB, CMP.mirrorYA === CMP.mirrorYB].join();

/** To turn or mirror both revisions alike is to look at them otherwise: what lies on each other stays so. */
function turnSheets(which: TransformTarget, turn: () => void): void {
  const { A, B } = shownPage()?.layout ?? {};
  const sizes = A && B && { A: A.size, B: B.size };
  const before = sizes && placesOnSheet(sizes);
  const turnBefore = turnBetween();
  releaseScannedPage(which);
  turnWithMarks(turn);
  if (!sizes || !before || turnBetween() !== turnBefore) return;
  const after = placesOnSheet(sizes);
  const onA = { x: sizes.A.width / 2, y: sizes.A.height / 2 };
  const onB = transformPoint(invert(before.B), transformPoint(before.A, onA));
  const [to, from] = [transformPoint(after.A, onA), transformPoint(after.B, onB)];
  compareParams.dx = roundTo(compareParams.dx + to.x - from.x, 1) || 0;
  compareParams.dy = roundTo(compareParams.dy + to.y - from.y, 1) || 0;
}

async function turnSlots(
  which: TransformTarget,
  step: string | null,
  degreesOf: (slot: Slot) => number,
): Promise<void> {
  await measureSheets();
  if (step) CompareHistory.push(step);
  turnSheets(which, () => {
    for (const slot of slotsOf(which)) CMP[`deg${slot}`] = quarterTurn(degreesOf(slot));
  });
  const turned = slotsOf(which).map((slot) => `Rev ${slot} to ${CMP[`deg${slot}`]}°`);
  showToast(`Rotated ${turned.join(' and ')}`);
  await refresh();
}

export const setCompareSlotRotation = (which: TransformTarget, degrees: number, pushHistory = true): Promise<void> =>
  turnSlots(which, pushHistory ? `Rotate Rev ${which}` : null, () => degrees);

export const rotateCompareSlot = (which: TransformTarget, delta = 90): Promise<void> =>
  turnSlots(which, `Rotate Rev ${which === 'AB' ? 'A & B' : which}`, (slot) => CMP[`deg${slot}`] + delta);

export async function toggleCompareSlotMirror(which: TransformTarget, axis: 'x' | 'y' = 'x'): Promise<void> {
  await measureSheets();
  CompareHistory.push(`Mirror Rev ${which}`);
  const flags = slotsOf(which).map((slot) => `mirror${axis === 'y' ? 'Y' : 'X'}${slot}` as const);
  turnSheets(which, () => {
    for (const flag of flags) CMP[flag] = !CMP[flag];
    if (which === 'AB') Object.assign(CMP, { rotA: -CMP.rotA || 0, rotB: -CMP.rotB || 0 });
  });
  const states = new Set(flags.map((flag) => (CMP[flag] ? 'ON' : 'OFF')));
  showToast(`Mirror Rev ${which} (${axis.toUpperCase()}): ${[...states].join(' / ')}`);
  return refresh();
}

export const isMirrored = (which: TransformTarget): boolean =>
  slotsOf(which).every((slot) => CMP[`mirrorX${slot}`] || CMP[`mirrorY${slot}`]);

let nudgeRun = {};

const isRepeatedKey = (): boolean => window.event instanceof KeyboardEvent && window.event.repeat;

/**
 * Moves Rev B right and down, in raster pixels. Each press is an undo step, a held key one in all: it would drive the
 * others out of the history. Only its last position is compared.
 */
export async function nudgeB(dx: number, dy: number): Promise<void> {
  const isHeld = isRepeatedKey();
  if (!isHeld) nudgeRun = {};
  CompareHistory.push('Micro-align nudge', { run: nudgeRun });
  const shown = shownNudge();
  setShownNudge({ dx: roundTo(shown.dx + dx, 1) || 0, dy: roundTo(shown.dy + dy, 1) || 0 });
  if (isHeld) requestRefresh(NUDGE_PAUSE_MS);
  else await refresh();
}

/** The slots whose skew is being dragged: one drag is one undo step. */
const skewing = new Set<Slot>();

export function dragSkew(slot: Slot, degrees: number): void {
  if (!skewing.has(slot)) CompareHistory.push(`Rotate Rev ${slot} skew`);
  skewing.add(slot);
  setShownSkew(slot, degrees);
  requestRefresh(SKEW_PAUSE_MS);
  compareChanged.emit();
}

export function releaseSkew(slot: Slot, degrees: number): Promise<void> {
  if (degrees !== shownSkew(slot)) dragSkew(slot, degrees);
  skewing.delete(slot);
  return refresh();
}

export async function resetAlignment(): Promise<void> {
  showToast('Alignment, rotation, mirror & skew reset to (0, 0, 0°).');
  if (describeAlignment().length === 0) return;
  await measureSheets();
  CompareHistory.push('Reset alignment');
  CMP.ownPlaces = {};
  Object.assign(compareParams, { dx: 0, dy: 0 });
  turnWithMarks(() => Object.assign(CMP, NO_TRANSFORMS));
  await refresh();
}
