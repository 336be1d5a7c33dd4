/** The tools that change the one entity under the click, or make another after it. */
import type { Point } from '#core/geometry';
import { type DXFEntity, type DXFParser, syncEntityRenderGeometry } from '#engines/dxf';
import { showToast } from '#ui/toast';
import { logCommand } from '../document/command-log';
import { edit } from '../document/edit';
import { select } from '../document/selection';
import { StudioState } from '../document/state';
import { styleOf } from '../geometry/copy';
import { createOffsetEntity } from '../geometry/offset';
import { extendEntityAtPoint, type Reshaped, trimEntityAtPoint } from '../geometry/trim-extend';
import { findEntityAt, findPlaceOnEntity, type Hit, heldPick, isInSight } from './picking';
import { breakEntityAtPoint } from './precision';
import type { Tool } from './tool';
import { lockedNotice } from './wording';

/**
 * Used by `offset` when the stored distance is 0 or unset.
 */
const DEFAULT_OFFSET = 5;

/**
 * Names the entity's own layer as the one that must be open for the edit, with the notice that
 * goes with it.
 */
const lockOf = ({ layer }: DXFEntity) => ({ layers: [layer], notice: lockedNotice(layer) });

/**
 * The pieces take the entity's own place in the list, so the order of the other entities holds,
 * and an empty `pieces` simply removes it. A `remainder` goes to the end. `drawing.entities`
 * becomes a new array here, so a reference taken to the old one no longer shows the drawing.
 */
function replaceEntity(drawing: DXFParser, entity: DXFEntity, { pieces, remainder }: Reshaped): void {
  drawing.entities = drawing.entities.flatMap((other) => (other === entity ? pieces : other));
  if (remainder) drawing.entities.push(remainder);
}

interface Reshaping {
  label: string;
  done: string;
  reshape: typeof trimEntityAtPoint;
  /** Why nothing has changed. */
  refusal(entity: DXFEntity): string;
}

/** Trim and extend: the entity is measured against all others that are shown. */
function reshapeEntity({ entity, point }: Hit, { label, done, reshape, refusal }: Reshaping): void {
  // The result of `reshape` comes back through `edit`, and `succeeded: Boolean` makes a null
  // result count as no change. The test below is for null alone: an undefined answer logs no
  // refusal.
  const reshaped = edit({
    label,
    lock: lockOf(entity),
    change(drawing) {
      // The entity has to be left out, or it would serve as its own cutting edge or boundary.
      // Hidden entities are left out too, so that nothing is cut at an edge the user cannot see.
      const others = drawing.entities.filter((other) => other !== entity && isInSight(other));
      const result = reshape(entity, point, others);
      if (result) replaceEntity(drawing, entity, result);
      return result;
    },
    succeeded: Boolean,
    log: `${done} ${entity.type} on layer ${entity.layer}.`,
  });
  if (reshaped === null) logCommand(refusal(entity));
}

const TRIMMING: Reshaping = {
  label: 'Trim Entity',
  done: 'Trimmed',
  reshape: trimEntityAtPoint,
  // Logged when `trimEntityAtPoint` answers null, which leaves the drawing as it was.
  refusal: ({ type }) => `TRIM: Nothing was removed. No edge cuts this ${type} there.`,
};

const EXTENDING: Reshaping = {
  label: 'Extend Entity',
  done: 'Extended',
  reshape: extendEntityAtPoint,
  // Only a LINE can be lengthened, so for a LINE the missing boundary is the reason, and for other
  // types the choice of entity is.
  refusal: ({ type }) =>
    type === 'LINE'
      ? 'EXTEND: Nothing was lengthened. No boundary lies ahead of this end.'
      : 'EXTEND: Click near the endpoint of a LINE.',
};

export const trimTool: Tool = {
  words: ['TR', 'TRIM'],
  picks: true,
  prompt: () => 'TRIM: Click any LINE, ARC, CIRCLE or LWPOLYLINE segment to trim it at its nearest cutting edges.',
  click(point) {
    // In the overlay this search can make the other drawing the active one, so it is more than a
    // lookup.
    const hit = findEntityAt(point);
    if (hit) reshapeEntity(hit, TRIMMING);
    else logCommand('TRIM: No entity found at cursor.');
  },
};

export const extendTool: Tool = {
  words: ['EX', 'EXTEND'],
  picks: true,
  prompt: () => 'EXTEND: Click near the end of any LINE to extend it to the nearest boundary.',
  click(point) {
    const hit = findEntityAt(point);
    if (hit) reshapeEntity(hit, EXTENDING);
    else logCommand('EXTEND: Click near the endpoint of a LINE.');
  },
};

export const breakTool: Tool = {
  words: ['BR', 'BREAK'],
  click(point, _drawing, pointer) {
    // The raw pointer chooses the entity and the snapped point marks the place of the break. A
    // snap may lie some pixels away from the cursor, and searching there could find a neighbouring
    // entity instead.
    const hit = findPlaceOnEntity(pointer, point);
    if (hit) breakEntityAtPoint(hit.entity, hit.point.x, hit.point.y);
    else logCommand('BREAK: Click directly on a LINE, ARC, or CIRCLE to split it at that point.');
  },
};

export const matchPropertiesTool: Tool = {
  words: ['MA', 'MATCHPROP'],
  picks: true,
  prompt: () => 'MATCHPROP: Click source entity to copy properties from, then click target entity.',
  click(point) {
    const hit = findEntityAt(point);
    if (!hit) return;
    const { entity } = hit;
    // The held source is looked up in the drawing of the hit, because `findEntityAt` may just have
    // switched drawings. A source that has been deleted, or that belongs to the other drawing,
    // counts as none, and this click then picks a new source.
    const source = heldPick(hit.drawing);
    if (source) {
      edit({
        label: 'Match Properties',
        lock: lockOf(entity),
        // The style is written into the existing object, so the entity keeps its identity and its
        // place in the list. The render geometry is synced afterwards, from the new values.
        // `matchSourceEnt` is left as it is, so further clicks can style more targets from the
        // same source.
        change: () => syncEntityRenderGeometry(Object.assign(entity, styleOf(source))),
        log: `Applied properties (Layer=${source.layer}) to ${entity.type}.`,
      });
    } else {
      StudioState.matchSourceEnt = entity;
      logCommand(`MATCHPROP: Copied style from ${entity.type} (Layer=${entity.layer}). Now click target entity.`);
    }
  },
};

/**
 * First click of an offset. A miss stores null, which also drops a stale pick left from before.
 */
function holdForOffset(hit: Hit | null): void {
  StudioState.matchSourceEnt = hit?.entity ?? null;
  logCommand(
    hit
      ? `OFFSET: Selected ${hit.entity.type}. Now click on the side to offset by ${StudioState.offsetDistance} ${hit.drawing.unitName}.`
      : 'OFFSET: Click a Line, Polyline, Circle, or Arc to offset.',
  );
}

function offset(source: DXFEntity, sidePoint: Point): void {
  const gap = StudioState.offsetDistance || DEFAULT_OFFSET;
  // The copy is made before the edit begins, and is null when the source cannot be offset by this
  // gap to the clicked side, such as a circle offset inwards by more than its radius.
  const copy = createOffsetEntity(source, sidePoint, gap);
  // Let go whether or not a copy was made, so the next click chooses a new source.
  StudioState.matchSourceEnt = null;
  edit({
    label: 'Offset Entity',
    change({ entities }) {
      if (!copy) return;
      entities.push(copy);
      select([copy]);
    },
    // `change` returns nothing in either case, so success is read from the copy itself. The toast
    // below covers the failure.
    succeeded: () => copy !== null,
    log: `Created offset ${source.type} at distance ${gap}.`,
  });
  if (!copy) showToast(`This ${source.type} cannot be offset by ${gap} to that side.`);
}

export const offsetTool: Tool = {
  words: ['O', 'OFFSET'],
  picks: true,
  prompt: () =>
    `OFFSET (Dist=${StudioState.offsetDistance}): Click an entity (Line, Polyline, Circle, Arc), then click side to offset.`,
  // The second click only marks a side, so it needs no entity under it. A held source that is not
  // in this drawing makes the click a first pick again.
  click(point, drawing) {
    const source = heldPick(drawing);
    if (source) offset(source, point);
    else holdForOffset(findEntityAt(point));
  },
  // Takes a typed number as the distance. Zero and negative values are turned down with false and
  // leave the stored distance alone, since the side comes from the click and not from a sign.
  typed(gap, drawing) {
    if (gap <= 0) return false;
    StudioState.offsetDistance = gap;
    logCommand(`Offset distance set to ${gap} ${drawing?.unitName ?? 'mm'}.`);
    return undefined;
  },
};
