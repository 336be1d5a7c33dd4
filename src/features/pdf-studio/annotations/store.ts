/** Every change of the pending records goes through here. */
import { clamp } from '#core/geometry';
import { studioChanged } from '../document/events';
import { pushAnnState } from '../document/history';
import { currentDocument } from '../document/state';
import { overlay } from '../paint/overlay';
import { activeTool, forgetSetAside, styleFields, toolState } from '../tools/state';
import { sameRecord, succeeds } from './identity';
import { currentVersionOf, here, isOnShownLayer, listAt, type Place } from './page-records';
import { isFillable, takesStyle } from './style-options';
import { type Ann, altersPage, type Bucket, bucketOf, isTextCover, type Measurement, standsForPageText } from './types';

/** Shows a change at once, on the overlay and in the inspector, the tabs and the ribbon. */
export function refresh(): void {
  overlay();
  studioChanged.emit();
}

/** The selection follows its record to the new list, or ends with it. */
export function setList(place: Place, bucket: Bucket, list: readonly Ann[]): void {
  const { document, page } = place;
  const selected = document.sel;
  const heldSelection = listAt(place, bucket).some((ann) => sameRecord(ann, selected));
  document[bucket] = { ...document[bucket], [page]: list };
  if (heldSelection) document.sel = list.find((ann) => sameRecord(ann, selected)) ?? null;
}

/**
 * The cover of an edited text hides what the page itself shows, so it lies beneath all that was added. Takes no undo step
 * and does not redraw; nor do `removeWhere` and `replaceAnn`.
 */
export function append(ann: Ann, place = here()): void {
  const list = listAt(place, bucketOf(ann));
  const lowest = isTextCover(ann) ? list.findIndex((other) => !isTextCover(other)) : -1;
  setList(place, bucketOf(ann), list.toSpliced(lowest < 0 ? list.length : lowest, 0, ann));
}

export function removeWhere(isGone: (ann: Ann) => boolean, place = here()): void {
  for (const bucket of ['ann', 'meas'] as const) {
    const kept = listAt(place, bucket).filter((ann) => !isGone(ann));
    if (kept.length < listAt(place, bucket).length) setList(place, bucket, kept);
  }
}

/** Puts `next` in the place of whichever version of `previous` is on the page. */
export function replaceAnn(previous: Ann, next: Ann, place = here()): void {
  succeeds(next, previous);
  const list = listAt(place, bucketOf(previous)).map((ann) => (sameRecord(ann, previous) ? next : ann));
  setList(place, bucketOf(previous), list);
}

/** Changes fields of a record as one undo step named `label`; with null, as part of a step already taken. */
export function updateAnn<A extends Ann>(ann: A, changes: Partial<A>, label: string | null, place = here()): void {
  const current = currentVersionOf(ann, place);
  if (!current) return;
  if (label) pushAnnState(label, place.document);
  replaceAnn(current, { ...current, ...changes }, place);
  refresh();
}

/** A comment that was selected is no longer. */
export function select(ann: Ann | null): void {
  Object.assign(currentDocument(), { sel: ann, selC: null });
  refresh();
}

/** Puts a record on its page as a part that Cancel can take back. */
export function placePart(item: Ann, place: Place): void {
  // A tolerance frame has a layer of its own, as has what Rewind brings back, and would not be seen on another.
  if (!isOnShownLayer(item)) styleFields.activeLayer = 'all';
  append(item, place);
  const state = toolState(place.document);
  const others = state.uncommittedAnns.filter((part) => !sameRecord(part.item, item));
  state.uncommittedAnns = [...others, { bucket: bucketOf(item), page: place.page, item }];
  forgetSetAside(place.document);
}

/** What the record leaves open comes from the ribbon. */
function styleLeftOpen(ann: Ann): Partial<Ann> {
  const { activeLayer, op, dash, fill, bgColor } = styleFields;
  if (bucketOf(ann) === 'meas') return {};
  return {
    ...(!ann.layer && activeLayer !== 'all' && !altersPage(ann) && { layer: activeLayer }),
    ...(ann.op === undefined && takesStyle(ann.t, 'opacity') && { op: clamp((op || 100) / 100, 0.1, 1) }),
    ...(isFillable(ann) && ann.fill === undefined && { fill, bgColor }),
    ...(!ann.dash && takesStyle(ann.t, 'dash') && { dash }),
  };
}

/**
 * Adds a markup and selects it. The record itself goes onto the page, so it must not be on one already.
 * An edited text is as close to its neighbours as it was, and the select tool's handles would lie over them.
 */
export function addAnn(ann: Ann, skipHistory = false, place = here()): Ann {
  const { document, page } = place;
  Object.assign(ann, styleLeftOpen(ann));
  if (!skipHistory) pushAnnState(`Add ${ann.t}`, document);
  placePart(ann, place);
  if (document.cur === page) {
    const sel = activeTool() === 'select' && standsForPageText(ann) ? null : ann;
    Object.assign(document, { sel, selC: null });
  }
  refresh();
  return ann;
}

const MEASUREMENT_STEPS: Record<Measurement['t'], string> = {
  meas: 'Add measurement',
  area: 'Add area measurement',
  angle: 'Add 3-point angle',
  rad3: 'Add 3-point circle/radius',
};

export function addMeasurement(
  measurement: Measurement,
  label = MEASUREMENT_STEPS[measurement.t],
  place = here(),
): void {
  pushAnnState(label, place.document);
  placePart(measurement, place);
  refresh();
}
