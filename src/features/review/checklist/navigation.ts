import { clamp } from '#core/geometry';
import {
  activateComparePane,
  CMP,
  centreOn,
  markers,
  pageCount,
  stepDifference,
  stepToOtherPage,
  viewportSize,
} from '#features/compare';
import { passesFilter } from './filter';
import type { DefectRecord } from './record';
import { DefectState, renderChecklist, rowWanted } from './state';
import { positionOfRegion } from './statuses';

/** The box spans one part in `surroundings` of the viewport; a smaller one is framed as if it had `leastSide`. */
const FRAMING = { leastSide: 40, surroundings: 3.2, minZoom: 1.2, maxZoom: 8 };

function zoomOnto({ x, y, w, h }: DefectRecord): void {
  const { width, height } = viewportSize();
  const span = (side: number) => Math.max(side, FRAMING.leastSide) * FRAMING.surroundings;
  const framed = clamp(Math.min(width / span(w), height / span(h)), FRAMING.minZoom, FRAMING.maxZoom);
  // The least zoom must not push a large difference out of sight.
  centreOn({ x: x + w / 2, y: y + h / 2 }, Math.min(framed, width / w, height / h));
}

export const highlightItem = (position: number): void => rowWanted.emit(position);

function open(position: number): void {
  DefectState.currentIndex = position;
  DefectState.touchedIndex = position;
  renderChecklist();
  highlightItem(position);
}

export function closeNote(): void {
  DefectState.touchedIndex = -1;
  renderChecklist();
}

/** Makes a record current, opens its note and zooms onto it. */
export function jumpTo(position: number): void {
  const record = DefectState.defects[position];
  if (!record) return;
  if (CMP.cur) {
    CMP.sel = record.regionIndex;
    zoomOnto(record);
    markers();
  }
  open(position);
}

/** Opens a region's record. A region too small to have one leaves no other record's note open for typing. */
export function followRegion(index: number): boolean {
  const position = positionOfRegion(index);
  if (position < 0) closeNote();
  else open(position);
  return position >= 0;
}

export function selectByRegion(index: number): void {
  if (followRegion(index)) activateComparePane('diffs');
}

/** Steps through the rows that the filter shows. Past either end it goes on to another page, or round on the only one. */
export async function stepDefect(direction: 1 | -1): Promise<void> {
  const { defects, currentIndex } = DefectState;
  const from = direction > 0 && CMP.sel < 0 && currentIndex === 0 ? -1 : currentIndex;
  const shown = [...defects.keys()].filter((position) => passesFilter(defects[position]));
  if (direction < 0) shown.reverse();
  const ahead = shown.find((position) => (position - from) * direction > 0);
  if (ahead !== undefined) jumpTo(ahead);
  else if (shown.length > 0 && pageCount() <= 1) jumpTo(shown[0]);
  else if (shown.length < defects.length) await stepToOtherPage(direction);
  else await stepDifference(direction);
}
