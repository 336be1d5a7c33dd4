/** The review at one moment. Everything in one export is made from one snapshot, so that its parts agree. */
import { describeChangesLeftOut } from '#features/cam-workbench';
import {
  bringUpToDate,
  CMP,
  compareEveryPage,
  comparisonSettled,
  describeUnsavedSources,
  hasPair,
  type PageResult,
  pageTitle,
  quotesRedacted,
  REDACTED,
} from '#features/compare';
import { hasRedactions } from '#features/markup';
import type { DefectRecord } from '../checklist/record';
import { describeSameSource } from '../checklist/same-source';
import { DefectState, flagsOffTheSheets, hiddenFlagsOn, hiddenNotesOn } from '../checklist/state';
import { type ReviewedPage, verdictOn } from './disposition';
import { stampsOn } from './sheet-markups';

/**
 * A note begins as the comparison's own, which quotes the drawing. Once it is edited nothing tells the reviewer's words
 * from the drawing's, so it is withheld whole.
 */
function withoutRedactedWords({ note = '', page, regionIndex }: DefectRecord): string {
  const result = CMP.scans.get(page);
  const region = result?.regions[regionIndex];
  // A page that could not be drawn keeps its records, but cannot say where their text lies.
  const isWithheld = result && region ? quotesRedacted(result, region) : hasRedactions();
  return note && isWithheld ? REDACTED : note;
}

/** Copies of a page's records, as they may leave the house. */
export const exportedDefects = (page: number): DefectRecord[] =>
  (DefectState.byPage.get(page) ?? []).map((record) => ({ ...record, note: withoutRedactedWords(record) }));

function reviewedPage(n: number, problem: string | null): ReviewedPage {
  return {
    n,
    title: pageTitle(n),
    problem,
    defects: exportedDefects(n),
    stamps: stampsOn(n),
    hiddenFlags: hiddenFlagsOn(n).length,
    hiddenNotes: hiddenNotesOn(n).length,
    flagsLeftOut: n === 1 ? flagsOffTheSheets().length : 0,
    reservations: n === 1 ? [...describeUnsavedSources(), ...describeChangesLeftOut()] : [],
    remarks: n === 1 ? describeSameSource() : [],
  };
}

const reviewOf = (results: readonly PageResult[]): ReviewedPage[] =>
  results.map(({ n, problem }) => reviewedPage(n, problem));

/** For the comparison report, which may be all that somebody gets. */
export function describeVerdict(results: readonly PageResult[]): string {
  const { outcome, remarks, reservations } = verdictOn(reviewOf(results));
  return [outcome, ...remarks, ...reservations].join(' — ');
}

/** Every page of the pair, comparing those that have not been compared yet. */
export async function reviewedPages(): Promise<ReviewedPage[]> {
  if (!hasPair()) await comparisonSettled().then(bringUpToDate);
  if (!hasPair()) return [reviewedPage(DefectState._activePage, 'Rev A and Rev B are not both open.')];
  return reviewOf(await compareEveryPage());
}
