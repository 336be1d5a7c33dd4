import { counted } from '#core/text';
import type { DefectRecord, DefectStatus } from '../checklist/record';

export interface ReviewedPage {
  n: number;
  title: string;
  /** Why the page was not compared whole. */
  problem: string | null;
  defects: readonly DefectRecord[];
  /** Flagged differences that the present settings do not show. */
  hiddenFlags: number;
  /** The reviewer's notes on differences that the present settings do not show. */
  hiddenNotes?: number;
  /** Flagged differences of pages that the slots leave out. The first page answers for them. */
  flagsLeftOut?: number;
  /** Says which slots show something else than the files they name. The first page answers for them. */
  unsavedSources?: readonly string[];
}

export interface Verdict {
  total: number;
  counts: Record<DefectStatus, number>;
  /** What stands in the way of an approval besides the listed defects. */
  reservations: string[];
  isRejected: boolean;
  disposition: string;
  finalStatus: string;
}

const OUTCOMES = {
  rejected: ['DISPOSITION: REJECTED / FLAGGED FOR ENGINEERING REVISION', 'REJECTED (REVISE)'],
  pending: ['DISPOSITION: IN ENGINEERING REVIEW', 'PENDING REVIEW'],
  identical: ['DISPOSITION: IN ENGINEERING REVIEW', 'APPROVED FOR FAB'],
  approved: ['DISPOSITION: APPROVED & VERIFIED FOR RELEASE', 'APPROVED FOR FAB'],
} as const;

function reservationsOf({ n, problem, hiddenFlags, flagsLeftOut = 0, unsavedSources = [] }: ReviewedPage): string[] {
  return [
    ...unsavedSources,
    ...(problem === null ? [] : [`Page ${n} was not compared whole: ${problem}`]),
    ...(hiddenFlags > 0 ? [`Page ${n}: the present settings hide ${counted(hiddenFlags, 'flagged difference')}.`] : []),
    ...(flagsLeftOut > 0
      ? [`The present settings leave out pages with ${counted(flagsLeftOut, 'flagged difference')}.`]
      : []),
  ];
}

/** Nothing is approved unless every page was compared and every difference on it cleared. */
export function verdictOn(pages: readonly ReviewedPage[]): Verdict {
  const defects = pages.flatMap((page) => page.defects);
  const counts = { Open: 0, Approved: 0, Flagged: 0, Ignored: 0 };
  for (const { status } of defects) counts[status]++;
  const reservations = pages.flatMap(reservationsOf);
  const isRejected = counts.Flagged > 0;
  const isCleared =
    pages.length > 0 && reservations.length === 0 && counts.Approved + counts.Ignored === defects.length;

  let outcome: keyof typeof OUTCOMES = 'pending';
  if (isRejected) outcome = 'rejected';
  else if (isCleared) outcome = defects.length > 0 ? 'approved' : 'identical';
  const [disposition, finalStatus] = OUTCOMES[outcome];
  return { total: defects.length, counts, reservations, isRejected, disposition, finalStatus };
}
