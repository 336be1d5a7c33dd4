import type { DefectRecord } from './record';
import { type ChecklistFilter, checklistChanged, DefectState } from './state';

const searchText = ({ type, semanticCategory, dxfLayer, note, x, y }: DefectRecord): string =>
  [type, semanticCategory, dxfLayer, note, `${Math.round(x)},${Math.round(y)}`].join(' ').toLowerCase();

export function passesFilter(record: DefectRecord): boolean {
  const { filterStatus, filterSeverity, filterText } = DefectState;
  const query = filterText.trim().toLowerCase();
  return (
    (filterStatus === 'ALL' || filterStatus === record.status) &&
    (filterSeverity === 'ALL' || filterSeverity === record.severity) &&
    (query === '' || searchText(record).includes(query))
  );
}

/** "Flagged", or "Open, MAJOR, hole". */
export function describeFilter(): string {
  const { filterStatus, filterSeverity, filterText } = DefectState;
  const narrowing = [filterStatus, filterSeverity].filter((choice) => choice !== 'ALL');
  return [...narrowing, filterText.trim()].filter(Boolean).join(', ');
}

export function setChecklistFilter(change: Partial<ChecklistFilter>): void {
  Object.assign(DefectState, change);
  checklistChanged.emit();
}
