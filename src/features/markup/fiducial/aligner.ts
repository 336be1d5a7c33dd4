/*
 * Collects three points on Rev A and then three on Rev B, and hands them over for alignment. The
 * card, the pointer tool and the exported `FiducialAligner` share the one `picking` object.
 * Changes to it go through `update`, whose signal redraws the card. `start` empties the picks and
 * opens the card, `addPoint` fills them in order, and closing the card by whatever route ends the
 * picking.
 */
import { html } from 'lit-html';
import type { Point } from '#core/geometry';
import type { Slot } from '#core/slots';
import { type PointerTool, setCompareStatus, setIgnoreMode } from '#features/compare';
import { button } from '#ui/controls';
import { findModal, type Modal, openModal } from '#ui/modal';
import { showToast } from '#ui/toast';
import { toolChanged } from '../state';
import { alignByPicks } from './apply';
import './fiducial.css';

const CARD_ID = 'fiducial-modal';
const PAIRS = 3;
const EXPLANATION =
  'Click 3 matching reference points (schematic grid corners, PCB fiducials, or mounting holes) on Rev A and Rev B. You can click directly on the drawing behind this floating card.';

interface Picking {
  active: boolean;
  /** On the raster on screen; the n-th of B matches the n-th of A. */
  pointsA: Point[];
  pointsB: Point[];
  /** The revision that the next point is picked on. */
  readonly targetLayer: Slot;
}

const picking: Picking = {
  active: false,
  pointsA: [],
  pointsB: [],
  // Derived from the count, so taking back a point of A leads straight back to A. The getter stays
  // live in `FiducialAligner` because `picking` is the target of that `Object.assign`; as a source
  // it would be copied as a fixed value.
  get targetLayer() {
    return this.pointsA.length < PAIRS ? 'A' : 'B';
  },
};

const isComplete = (): boolean => picking.pointsA.length >= PAIRS && picking.pointsB.length >= PAIRS;

function update(change: Partial<Picking>): void {
  // Assigned before the signal goes out, since its listeners read `active` and the points.
  Object.assign(picking, change);
  toolChanged.emit();
}

function instruction(): string {
  if (isComplete()) return 'All 3 fiducial pairs captured! Click "Calculate & Snap".';
  return picking.targetLayer === 'A'
    ? `Click reference point #${picking.pointsA.length + 1} on Base (Rev A).`
    : `Now click matching point #${picking.pointsB.length + 1} on Revised (Rev B).`;
}

/** The status line leads as well: the card can lie behind the eye. */
const lead = (): void => setCompareStatus(instruction());

function applyTransform(): void {
  // Checked here too, because `applyTransform` can also be called from outside, without the button
  // that is disabled until then.
  if (isComplete()) alignByPicks({ A: picking.pointsA, B: picking.pointsB });
}

const counter = (slot: Slot) => html`<div class="card ${!isComplete() && picking.targetLayer === slot ? 'on' : ''}">
  Rev ${slot} Fiducials: <b>${picking[`points${slot}`].length} / ${PAIRS}</b>
</div>`;

const cardBody = () => html`
  <p class="muted">${EXPLANATION}</p>
  <div class="fiducial-counters">${counter('A')} ${counter('B')}</div>
  <p role="status"><b>${instruction()}</b></p>
`;

const cardFooter = (card: Modal) => [
  button({ label: 'Reset Points', command: () => update({ pointsA: [], pointsB: [] }) }),
  button({ label: 'Cancel', command: card.close }),
  button({
    label: 'Calculate & Snap',
    className: 'btn primary',
    disabled: !isComplete(),
    command() {
      applyTransform();
      card.close();
    },
  }),
];

function showDialog(): void {
  if (findModal(CARD_ID)) return;
  openModal({
    id: CARD_ID,
    title: '3-Point Fiducial Snap Alignment',
    icon: 'fiducial',
    docked: true,
    width: 360,
    body: cardBody,
    footer: cardFooter,
    signals: [toolChanged],
    // Clears `active` but leaves the points in place, so whoever reads them must check `active` as
    // well. They are emptied by the next `start`.
    onClose: () => update({ active: false }),
  });
}

function start(): void {
  setIgnoreMode(false);
  update({ active: true, pointsA: [], pointsB: [] });
  showDialog();
  lead();
}

const stop = (): void => findModal(CARD_ID)?.close();

/** Answers whether the point was taken. */
function addPoint(x: number, y: number): boolean {
  if (!picking.active || isComplete()) return false;
  // With two points on A this is `pointsA`; after the third it becomes `pointsB`.
  const list = `points${picking.targetLayer}` as const;
  update({ [list]: [...picking[list], { x, y }] });
  lead();
  return true;
}

export const hasPicks = (): boolean => picking.active && picking.pointsA.length > 0;

/** Takes off the point that was picked last. Answers how many are left, or nothing when there was none. */
export function takeBackPick(): number | undefined {
  if (!hasPicks()) return undefined;
  // B gets its first point after A is full, so a point on B is the later one. With 3 and 1 picked,
  // the first call leaves 3 and the second leaves 2.
  const list = picking.pointsB.length > 0 ? 'pointsB' : 'pointsA';
  update({ [list]: picking[list].slice(0, -1) });
  lead();
  return picking.pointsA.length + picking.pointsB.length;
}

/** Aligns Rev B onto Rev A by three pairs of points picked on the sheet. */
export const FiducialAligner = Object.assign(picking, {
  start,
  showDialog,
  updateUI: (): void => update({}),
  addPoint,
  applyTransform,
});

export function toggleFiducialAligner(): void {
  if (!picking.active) {
    start();
    return;
  }
  stop();
  showToast('3-Pt Fiducial Alignment turned off.');
}

export const fiducialPointerTool: PointerTool = {
  active: () => (picking.active ? { name: 'fiducial', prompt: 'Active: 3-Pt Fiducial', hidesDone: true } : null),
  turnOff: stop,
};
