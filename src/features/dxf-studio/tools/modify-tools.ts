/** The tools that move, copy, turn, scale, mirror or array the selection. */
import type { Point } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { fixed } from '#core/numbers';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { showToast } from '#ui/toast';
import { logCommand } from '../document/command-log';
import { edit } from '../document/edit';
import { editableSelection, select } from '../document/selection';
import { StudioState } from '../document/state';
import { DRAGGED_MOTIONS, type Motion, scaleAbout, turnAbout } from '../geometry/motion';
import { ORIGIN } from '../geometry/points';
import { arrayPolarSelectedEntities } from './arrays';
import { appendCopies, moveAll } from './motions';
import { findEntityAt } from './picking';
import { afterPoints, type Outcome, type Tool } from './tool';
import { shownAngle, shownPoint } from './wording';

/**
 * A motion together with the words for it, so that clicked and typed input can share
 * modifySelection.
 */
interface Modification {
  motion: Motion;
  /** What the log says after the number of entities. */
  manner: string;
}

/**
 * Runs inside the edit that modifySelection opens, so whatever it changes belongs to that one undo
 * step.
 */
type Apply = (entities: readonly DXFEntity[], motion: Motion, drawing: DXFParser) => void;

/**
 * Counts selected ids whether or not their layers are locked; modifySelection sorts those out
 * later.
 */
const hasSelection = (): boolean => StudioState.selectedIds.size > 0;

/**
 * The copies take over the selection, so a following command works on them and not on their
 * sources.
 */
const copyAll: Apply = (entities, motion, drawing) => select(appendCopies(entities, [motion], drawing));

/** Answers the line to report; nothing when every selected entity is locked. */
function modifySelection(label: string, done: string, { motion, manner }: Modification, apply: Apply = moveAll) {
  // Checked before the edit starts, so a fully locked selection gets a notice and adds no undo
  // step. In a mixed selection the locked entities are left out, and the reported number counts
  // only the rest.
  const entities = editableSelection();
  if (entities.length === 0) {
    showToast('Selected entities are on a locked layer. Unlock the layer first.');
    return undefined;
  }
  edit({ label, change: (drawing) => apply(entities, motion, drawing) });
  return `${done} ${entities.length} entity(s) ${manner}.`;
}

/**
 * Serves the click made while nothing is selected. Hit or miss, the outcome is undefined: the tool
 * stays in hand, and this click is not taken as a base point.
 */
function pickSelection(point: Point, next: (entity: DXFEntity) => string, advice: string): Outcome {
  const hit = findEntityAt(point);
  if (hit) {
    select([hit.entity]);
    logCommand(next(hit.entity));
  } else {
    showToast(advice);
  }
  return undefined;
}

/** The click of a tool that takes a base point and a second one. With nothing selected, it picks first. */
function modifying(
  tool: keyof typeof DRAGGED_MOTIONS,
  done: string,
  mannerOf: (motion: Motion) => string,
  apply?: Apply,
): Tool['click'] {
  // Made once per tool, when the tool is defined. The motion is worked out only when both points
  // are there.
  const takePoint = afterPoints(2, ([base, second]) => {
    const motion = DRAGGED_MOTIONS[tool](base, second);
    const report = modifySelection(tool.toUpperCase(), done, { motion, manner: mannerOf(motion) }, apply);
    // Logs the line itself and then answers an empty outcome, so the tool is put down even when
    // every selected entity was locked and there is nothing to report.
    if (report) logCommand(report);
    return {};
  });
  // The selection is looked at on each click, so a pick can be followed by the base point. Picking
  // uses the pointer itself, because a snapped or ortho-locked point may lie away from the entity
  // under the cursor.
  return (point, drawing, pointer) =>
    hasSelection()
      ? takePoint(point, drawing, pointer)
      : pickSelection(
          pointer,
          ({ type, layer }) => `Selected ${type} on layer ${layer}. Now click base point, then destination point.`,
          'Select one or more entities first before running Modify commands.',
        );
}

/**
 * A pure shift carries the origin to exactly its own displacement: moving from (2,3) to (7,3)
 * takes (0,0) to (5,0).
 */
const displacement = ({ matrix }: Motion): string => `by ${shownPoint(transformPoint(matrix, ORIGIN))}`;

/**
 * The fixed point for a typed angle or factor: the base point if one has been clicked, otherwise
 * the origin of the drawing.
 */
const typedBase = (): Point => StudioState.tempPoints[0] ?? ORIGIN;

export const moveTool: Tool = {
  words: ['M', 'MOVE'],
  prompt: () => 'MOVE: Select entities first, then click base point and destination point.',
  click: modifying('move', 'Moved', displacement),
};

export const copyTool: Tool = {
  words: ['CO', 'CP', 'COPY'],
  prompt: () => 'COPY: Select entities first, then click base point and destination point(s).',
  click: modifying('copy', 'Copied', displacement, copyAll),
};

export const rotateTool: Tool = {
  words: ['RO', 'ROTATE'],
  prompt: () => 'ROTATE: Select entities first, then click base point and rotation angle.',
  click: modifying('rotate', 'Rotated', ({ turn }) => `by ${shownAngle(turn)}`),
  // Without a selection this answers false, which tells handleTypedNumber that the number was not
  // used. With one, a typed 90 turns it about the base point without a second click.
  typed(degrees) {
    const turn = { motion: turnAbout(typedBase(), degrees), manner: `by ${degrees}°` };
    return hasSelection() && { report: modifySelection(`Rotate ${degrees}°`, 'Rotated', turn) };
  },
};

export const scaleTool: Tool = {
  words: ['SC', 'SCALE'],
  prompt: () => 'SCALE: Select entities first, then click base point and scale reference.',
  click: modifying('scale', 'Scaled', ({ scale }) => `by ${fixed(scale, 3)}x`),
  typed(factor) {
    const resize = { motion: scaleAbout(typedBase(), factor), manner: `by ${factor}x` };
    // Zero and negative factors are refused as unused numbers. Zero would shrink the selection to
    // a single point.
    return hasSelection() && factor > 0 && { report: modifySelection(`Scale ${factor}x`, 'Scaled', resize) };
  },
};

export const mirrorTool: Tool = {
  words: ['MI', 'MIRROR'],
  prompt: () => 'MIRROR: Select entities first, then click 2 points defining the mirror line.',
  click: modifying('mirror', 'Mirrored', () => 'across axis'),
};

export const polarArrayTool: Tool = {
  words: ['AP', 'ARRAYPOLAR'],
  // Needs just one point, the centre, so it does without afterPoints; the number of items comes
  // from the state. As in the other tools, picking goes by the pointer, while the centre is the
  // constrained point.
  click(point, _drawing, pointer) {
    if (!hasSelection()) {
      return pickSelection(
        pointer,
        ({ type }) =>
          `Selected ${type}. Now click the center point for Polar Array (${StudioState.arrayPolarItems} items).`,
        'Select one or more entities first, then click the Polar Array center point.',
      );
    }
    arrayPolarSelectedEntities(point.x, point.y);
    return {};
  },
};
