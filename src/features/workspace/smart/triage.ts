import type { Rect } from '#core/geometry';
import type { DiffRegion } from '#engines/raster';
import {
  classifySeverity,
  autoDismissCosmeticNoise as dismissInChecklist,
  doubtOnNoise,
  pixelMeasure,
  type Severity,
} from '#features/review';
import { showToast } from '#ui/toast';
import { updateMemoryHud } from './memory-indicator';

export interface TriageEntry {
  id: number;
  page: number;
  /** In raster pixels. */
  bbox: Rect;
  areaPx: number;
  pixelCount: number;
  severity: Severity;
  status: 'OPEN' | 'FALSE_POSITIVE';
  comment: string;
  assignee: string;
}

/** Ids rise along each page's list. */
const entriesByPage = new Map<number, TriageEntry[]>();

export function forgetTriage(): void {
  entriesByPage.clear();
  updateMemoryHud();
}

export const triageEntries = (): TriageEntry[] => [...entriesByPage.values()].flat();

function entryOf(region: DiffRegion, id: number, page: number): TriageEntry {
  const bbox = { x: region.x || 0, y: region.y || 0, w: Math.max(1, region.w || 1), h: Math.max(1, region.h || 1) };
  const pixelCount = pixelMeasure({ ...region, ...bbox });
  const severity = classifySeverity(region);
  const description = `Auto-detected ${severity} (${pixelCount} px changed, ${bbox.w}x${bbox.h} bbox)`;
  return {
    id,
    page,
    bbox,
    areaPx: bbox.w * bbox.h,
    pixelCount,
    severity,
    status: 'OPEN',
    comment: region.dxfSummary || region.note || description,
    assignee: 'QA-Lead',
  };
}

/** Replaces a page's entries by open ones for these regions. */
export function ingestPageRegions(page: number, regions: readonly DiffRegion[]): void {
  entriesByPage.delete(page);
  const highestId = [...entriesByPage.values()].reduce((id, entries) => Math.max(id, entries.at(-1)?.id ?? 0), 0);
  entriesByPage.set(
    page,
    regions.map((region, index) => entryOf(region, highestId + 1 + index, page)),
  );
  updateMemoryHud();
}

/** Answers how many defects of the checklist were dismissed: only those count for the review. */
export function autoDismissCosmeticNoise(): number {
  for (const entry of triageEntries()) if (entry.severity === 'COSMETIC') entry.status = 'FALSE_POSITIVE';
  const dismissed = dismissInChecklist();
  showToast(`Auto-Triage: Dismissed ${dismissed} cosmetic noise defect(s). ${doubtOnNoise()}`.trim());
  updateMemoryHud();
  return dismissed;
}
