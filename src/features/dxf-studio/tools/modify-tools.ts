/** The tools that move, copy, turn, scale, mirror or array the selection. */
import { distance, type Point } from '#core/geometry';
import { fixed } from '#core/numbers';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import { showToast } from '#ui/toast';
import { logCommand } from '../document/command-log';
import { edit } from '../document/edit';
import { editableSelection, select } from '../document/selection';
import { StudioState } from '../document/state';
import { draggedScale, type Motion, reflection, scaleAbout, shift, turnAbout } from '../geometry/motion';
import { ORIGIN, signedHeading, vectorTo } from '../geometry/points';
import { arrayPolarSelectedEntities } from './arrays';
import { appendCopies, moveAll } from './motions';
import { findEntityAt } from './picking';
import { afterPoints, type Outcome, type Tool } from './tool';
import { shownAngle, shownPoint } from './wording';

interface Modification {
  motion: Motion;
  /** What the log says after the number of entities. */
  manner: string;
}

type Apply = (entities: readonly DXFEntity[], motion: Motion, drawing: DXFParser) => void;

const hasSelection = (): boolean => StudioState.selectedIds.size > 0;

const copyAll: Apply = (entities, motion, drawing) => select(appendCopies(entities, [motion], drawing));

/** Answers the line to report; nothing when every selected entity is locked. */
function modifySelection(label: string, done: string, { motion, manner }: Modification, apply: Apply = moveAll) {
  const entities = editableSelection();
  if (entities.length === 0) {
    showToast('Selected entities are on a locked layer. Unlock the layer first.');
    return undefined;
  }
  edit({ label, change: (drawing) => apply(entities, motion, drawing) });
  return `${done} ${entities.length} entity(s) ${manner}.`;
}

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
  label: string,
  done: string,
  modificationOf: (base: Point, second: Point) => Modification,
  apply?: Apply,
): Tool['click'] {
  const takePoint = afterPoints(2, ([base, second]) => {
    const report = modifySelection(label, done, modificationOf(base, second), apply);
    if (report) logCommand(report);
    return {};
  });
  return (point, drawing) =>
    hasSelection()
      ? takePoint(point, drawing)
      : pickSelection(
          point,
          ({ type, layer }) => `Selected ${type} on layer ${layer}. Now click base point, then destination point.`,
          'Select one or more entities first before running Modify commands.',
        );
}

function displacement(base: Point, destination: Point): Modification {
  const step = vectorTo(base, destination);
  return { motion: shift(step.x, step.y), manner: `by ${shownPoint(step)}` };
}

const typedBase = (): Point => StudioState.tempPoints[0] ?? ORIGIN;

export const moveTool: Tool = {
  words: ['M', 'MOVE'],
  prompt: () => 'MOVE: Select entities first, then click base point and destination point.',
  click: modifying('MOVE', 'Moved', displacement),
};

export const copyTool: Tool = {
  words: ['CO', 'CP', 'COPY'],
  prompt: () => 'COPY: Select entities first, then click base point and destination point(s).',
  click: modifying('COPY', 'Copied', displacement, copyAll),
};

export const rotateTool: Tool = {
  words: ['RO', 'ROTATE'],
  prompt: () => 'ROTATE: Select entities first, then click base point and rotation angle.',
  click: modifying('ROTATE', 'Rotated', (base, towards) => {
    const degrees = signedHeading(base, towards);
    return { motion: turnAbout(base, degrees), manner: `by ${shownAngle(degrees)}` };
  }),
  typed(degrees) {
    const turn = { motion: turnAbout(typedBase(), degrees), manner: `by ${degrees}°` };
    return hasSelection() && { report: modifySelection(`Rotate ${degrees}°`, 'Rotated', turn) };
  },
};

export const scaleTool: Tool = {
  words: ['SC', 'SCALE'],
  prompt: () => 'SCALE: Select entities first, then click base point and scale reference.',
  click: modifying('SCALE', 'Scaled', (base, reference) => {
    const factor = draggedScale(distance(base, reference));
    return { motion: scaleAbout(base, factor), manner: `by ${fixed(factor, 3)}x` };
  }),
  typed(factor) {
    const resize = { motion: scaleAbout(typedBase(), factor), manner: `by ${factor}x` };
    return hasSelection() && factor > 0 && { report: modifySelection(`Scale ${factor}x`, 'Scaled', resize) };
  },
};

export const mirrorTool: Tool = {
  words: ['MI', 'MIRROR'],
  prompt: () => 'MIRROR: Select entities first, then click 2 points defining the mirror line.',
  click: modifying('MIRROR', 'Mirrored', (a, b) => ({ motion: reflection(a, b), manner: 'across axis' })),
};

export const polarArrayTool: Tool = {
  words: ['AP', 'ARRAYPOLAR'],
  click(point) {
    if (!hasSelection()) {
      return pickSelection(
        point,
        ({ type }) =>
          `Selected ${type}. Now click the center point for Polar Array (${StudioState.arrayPolarItems} items).`,
        'Select one or more entities first, then click the Polar Array center point.',
      );
    }
    arrayPolarSelectedEntities(point.x, point.y);
    return {};
  },
};
