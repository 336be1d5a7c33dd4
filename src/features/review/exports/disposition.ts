import { counted } from '#core/text';
import type { StampType } from '#engines/measure';
import type { DefectRecord, DefectStatus } from '../checklist/record';

export interface ReviewedPage {
  n: number;
  title: string;
  /** Why the page was not compared whole. */
  problem: string | null;
  defects: readonly DefectRecord[];
  /** On the sheet, in the order in which they were placed. */
  stamps?: readonly StampType[];
  /** Flagged differences that the present settings do not show. */
  hiddenFlags: number;
  /** The reviewer's notes on differences that the present settings do not show. */
  hiddenNotes?: number;
  /** Flagged differences of pages that the slots leave out. The first page answers for them. */
  flagsLeftOut?: number;
  /** What stands in the way of an approval of any page. The first page answers for it. */
  reservations?: readonly string[];
  /** What stands beside the outcome and does not change it. The first page answers for it. */
  remarks?: readonly string[];
}

export interface Verdict {
  total: number;
  counts: Record<DefectStatus, number>;
  /** What stands in the way of an approval besides the listed defects. */
  reservations: string[];
  /** What the reader has to know whatever the outcome is. */
  remarks: string[];
  /** In the words of the report's final status. */
  outcome: 'REJECTED (REVISE)' | 'PENDING REVIEW' | 'APPROVED FOR FAB';
}

/**
 * The latest decision on the whole sheet, on which no stamp is as good as an approval. FOR REVIEW ONLY, the stamp that
 * brings the fingerprint, takes back no refusal.
 */
export const stampedAs = ({ stamps = [] }: Pick<ReviewedPage, 'stamps'>): StampType =>
  stamps.reduce((before, next) => (next === 'FOR REVIEW ONLY' && before !== 'APPROVED' ? before : next), 'APPROVED');

function reservationsOf(page: ReviewedPage): string[] {
  const { n, problem, hiddenFlags, flagsLeftOut = 0, reservations = [] } = page;
  const stamp = stampedAs(page);
  return [
    ...reservations,
    ...(stamp === 'APPROVED' ? [] : [`Page ${n} is stamped ${stamp}.`]),
    ...(problem === null ? [] : [`Page ${n} was not compared whole: ${problem}`]),
    ...(hiddenFlags > 0 ? [`Page ${n}: the present settings hide ${counted(hiddenFlags, 'flagged difference')}.`] : []),
    ...(flagsLeftOut > 0
      ? [`The present settings leave out pages with ${counted(flagsLeftOut, 'flagged difference')}.`]
      : []),
  ];
}

/** Whether the page alone is reason enough to reject the drawings. */
export const isRejected = (page: ReviewedPage): boolean =>
  stampedAs(page) === 'REJECTED' || page.defects.some(({ status }) => status === 'Flagged');

/** Nothing is approved unless every page was compared, every difference on it cleared, and no stamp says otherwise. */
export function verdictOn(pages: readonly ReviewedPage[]): Verdict {
  const defects = pages.flatMap((page) => page.defects);
  const counts = { Open: 0, Approved: 0, Flagged: 0, Ignored: 0 };
  for (const { status } of defects) counts[status]++;
  const reservations = pages.flatMap(reservationsOf);
  const isCleared =
    pages.length > 0 && reservations.length === 0 && counts.Approved + counts.Ignored === defects.length;
  const outcome = pages.some(isRejected) ? 'REJECTED (REVISE)' : isCleared ? 'APPROVED FOR FAB' : 'PENDING REVIEW';
  const remarks = pages.flatMap((page) => page.remarks ?? []);
  return { total: defects.length, counts, reservations, remarks, outcome };
}

/** What keeps the report from releasing all of the drawings, for those who are about to send it. */
export function describeOpenReview(pages: readonly ReviewedPage[], exclusions: readonly string[]): string {
  const { outcome } = verdictOn(pages);
  if (outcome === 'APPROVED FOR FAB')
    return exclusions.length > 0 ? ` — ${outcome}, though not everything was compared` : '';
  const open = pages.flatMap(({ n, defects }) => (defects.some(({ status }) => status === 'Open') ? n : []));
  return ` — ${outcome}${open.length > 0 ? `, open differences on page ${open.join(', ')}` : ''}`;
}
