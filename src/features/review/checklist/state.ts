import { createEvent } from '#core/events';
import { compareChanged, compareParams, pageCount, storeAnalysisSettings } from '#features/compare';
import { type DefectRecord, type DefectStatus, hasOwnNote, type Severity } from './record';

export interface ChecklistFilter {
  filterStatus: DefectStatus | 'ALL';
  filterSeverity: Severity | 'ALL';
  /** Looked for in a record's type, category, layer, note and corner. */
  filterText: string;
}

interface ChecklistState extends ChecklistFilter {
  /** The records of the active page. */
  defects: DefectRecord[];
  /** The records of every page that has been compared, as of its last comparison. */
  byPage: Map<number, DefectRecord[]>;
  /** By page: reviewed records whose difference the present settings do not show. */
  unmatched: Map<number, DefectRecord[]>;
  /** Positions in `defects`, -1 for none: of the current record, and of the one whose note is open. */
  currentIndex: number;
  touchedIndex: number;
  /** The fewest pixels that make a region a record. */
  noiseThreshold: number;
  _activePage: number;
}

export const DefectState: ChecklistState = {
  get defects() {
    return this.byPage.get(this._activePage) ?? [];
  },
  set defects(records) {
    this.byPage.set(this._activePage, records);
  },
  byPage: new Map(),
  unmatched: new Map(),
  currentIndex: -1,
  touchedIndex: -1,
  get noiseThreshold() {
    return compareParams.minpx;
  },
  set noiseThreshold(minpx) {
    storeAnalysisSettings({ minpx });
  },
  filterStatus: 'ALL',
  filterSeverity: 'ALL',
  filterText: '',
  _activePage: 1,
};

/** The list, a status, a note, the filter or the current record has changed. */
export const checklistChanged = createEvent();

/** The reviewer has changed a status or a note. */
export const reviewEdited = createEvent();

/** The row at this position should come into sight. */
export const rowWanted = createEvent<number>();

export function renderChecklist(): void {
  checklistChanged.emit();
  compareChanged.emit();
}

/** The page's records, with those that are waiting to be found again. */
export const recordsEverOn = (page: number): DefectRecord[] => [
  ...(DefectState.byPage.get(page) ?? []),
  ...(DefectState.unmatched.get(page) ?? []),
];

export const everyRecord = (): DefectRecord[] =>
  [...DefectState.byPage.values(), ...DefectState.unmatched.values()].flat();

export const hiddenFlagsOn = (page: number): DefectRecord[] =>
  DefectState.unmatched.get(page)?.filter(({ status }) => status === 'Flagged') ?? [];

/** The reviewer's notes on differences that do not show. */
export const hiddenNotesOn = (page: number): DefectRecord[] =>
  DefectState.unmatched.get(page)?.filter(hasOwnNote) ?? [];

/** On pages that the slots leave out for now, as that of a board layer which is not ticked. */
export function flagsOffTheSheets(): DefectRecord[] {
  const last = Math.max(1, pageCount());
  const absent = [...DefectState.byPage.keys()].filter((page) => page > last);
  return absent.flatMap(recordsEverOn).filter(({ status }) => status === 'Flagged');
}
