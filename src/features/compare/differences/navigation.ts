import { clamp } from '#core/geometry';
import { dialog } from '#ui/dialog/dialog';
import { showToast } from '#ui/toast';
import { tracked } from '../analysis/activity';
import { show } from '../analysis/show';
import { compareChanged, regionSelected } from '../events';
import { markers } from '../sheet/markers';
import { zoomOnto } from '../sheet/viewport';
import { CMP, pageCount } from '../state';
import { setCompareStatus } from '../status';
import { renderList } from './listing';

export type Direction = 1 | -1;

/** Selects a region of the page on screen and zooms onto it. */
export function focusRegion(index: number): void {
  const region = CMP.cur?.regions[index];
  if (!region) return;
  CMP.sel = index;
  zoomOnto(region);
  renderList();
  regionSelected.emit({ index, by: 'focus' });
}

/** Selects without moving the view; -1 selects nothing. */
export function selectRegion(index: number): void {
  CMP.sel = index;
  markers();
  compareChanged.emit();
  if (index >= 0) regionSelected.emit({ index, by: 'click' });
}

/** The nearest page in that direction that has differences, or may have. */
function pageWorthShowing(from: number, direction: Direction): number | null {
  for (let n = from + direction; n >= 1 && n <= pageCount(); n += direction) {
    const result = CMP.scans.get(n);
    if (!result || result.regions.length > 0 || result.problem !== null) return n;
  }
  return null;
}

async function crossToPage(n: number, direction: Direction): Promise<void> {
  await show(n);
  if (CMP.cur?.n === n) focusRegion(direction > 0 ? 0 : CMP.cur.regions.length - 1);
}

/** Focuses the next or previous region, going on to another page past the end of this one. */
export async function stepDifference(direction: Direction): Promise<void> {
  if (!CMP.cur && !CMP.scans.has(CMP.n)) return;
  const count = CMP.cur?.regions.length ?? 0;
  const index = CMP.sel < 0 && direction < 0 ? count - 1 : CMP.sel + direction;
  if (index >= 0 && index < count) return focusRegion(index);
  return stepToOtherPage(direction);
}

/** Goes on to the nearest difference of another page. */
export async function stepToOtherPage(direction: Direction): Promise<void> {
  const page = pageWorthShowing(CMP.n, direction);
  if (page !== null) return tracked(crossToPage(page, direction));
  setCompareStatus(direction > 0 ? 'No more differences.' : 'No earlier differences.');
}

/** What the floating bar and the side panel count and step through. */
interface DifferenceNavigator {
  count: () => number;
  step: (direction: Direction) => unknown;
}

let inCharge: DifferenceNavigator = { count: () => CMP.cur?.regions.length ?? 0, step: stepDifference };

export const differenceNavigator = (): DifferenceNavigator => inCharge;

/** Lets a checklist, which may leave differences out, take over from the plain list of regions. */
export function provideDifferenceNavigator(provided: DifferenceNavigator): void {
  inCharge = provided;
}

export async function goToPage(n: number): Promise<void> {
  if (pageCount() > 0) await show(n);
}

export async function stepPage(step: number): Promise<void> {
  const count = pageCount();
  if (count === 0) return;
  const target = clamp(CMP.n + step, 1, count);
  if (target !== CMP.n) return show(target);
  showToast(step > 0 ? `Already at last page (${count} of ${count})` : `Already at first page (1 of ${count})`);
}

export async function askForPage(): Promise<void> {
  const count = pageCount();
  if (count === 0) return;
  const answer = await dialog(
    'Go to page',
    [{ type: 'number', id: 'page', label: `Page (1-${count})`, value: CMP.n, min: 1, max: count, whole: true }],
    'Go',
  );
  if (answer) await goToPage(answer.page);
}
