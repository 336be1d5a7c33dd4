/** Compare keeps its review marks by region index; the records say which difference each one belongs to. */
import { CMP, markKey } from '#features/compare';
import { type DefectRecord, isCleared } from './record';

/** Takes over marks that a session or a script has set. A flag and an "Ignored" outrank a mark. */
export function adoptMarks(page: number, records: readonly DefectRecord[]): void {
  for (const record of records) {
    const mark = CMP.done[markKey(page, record.regionIndex)];
    if (mark === undefined || record.status === 'Flagged' || record.status === 'Ignored') continue;
    record.status = mark ? 'Approved' : 'Open';
  }
}

export function writeMark(page: number, { regionIndex, status }: DefectRecord): void {
  CMP.done[markKey(page, regionIndex)] = isCleared(status);
}

/** Replaces all marks of a page. */
export function rewriteMarks(page: number, records: readonly DefectRecord[]): void {
  for (const key of Object.keys(CMP.done)) if (key.startsWith(`${page}:`)) delete CMP.done[key];
  for (const record of records) if (record.status !== 'Open') writeMark(page, record);
}
