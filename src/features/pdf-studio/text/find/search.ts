import type { Rect } from '#core/geometry';
import { type Measure, partOfRun, type Run } from '#engines/pdf/text-runs';
import { type Band, boundsOfRun, type TextItem } from '../page/runs';

/** A run made ready for searching. */
export interface SearchRun extends TextItem {
  readonly lower: string;
}

const HIT_BAND: Band = { above: 0.8, below: 0.2 };
const MIN_HIT_WIDTH = 2;
const MIN_RUN_WIDTH = 4;
const SHORTEST_WORD = 2;

/** Without the case of its letters. The micro sign and the Greek letter look alike, and fonts name either as the other. */
const plain = (text: string): string => text.toLowerCase().replaceAll('μ', 'µ');

export const searchRunOf = (item: TextItem): SearchRun => ({ ...item, lower: plain(item.str) });

/** Overlapping ones too: "aa" is three times in "aaaa". */
function occurrencesIn(run: SearchRun, query: string, measure: Measure): Run[] {
  const found: Run[] = [];
  for (let at = run.lower.indexOf(query); at >= 0; at = run.lower.indexOf(query, at + 1)) {
    found.push(partOfRun(run, at, query.length, MIN_HIT_WIDTH, measure));
  }
  return found;
}

/** A phrase that is spread over several runs marks every run that holds one of its words. */
function runsOfPhrase(runs: readonly SearchRun[], query: string): Run[] {
  const pageText = runs.map(({ lower }) => lower.trim()).join(' ');
  if (!pageText.includes(query)) return [];
  const words = query.split(/\s+/).filter((word) => word.length >= SHORTEST_WORD);
  return runs
    .filter(({ lower }) => words.some((word) => lower.includes(word)))
    .map((run) => ({ ...run, w: Math.max(MIN_RUN_WIDTH, run.w) }));
}

/** The boxes of a query on one page, whatever the case of its letters. */
export function searchPage(runs: readonly SearchRun[], text: string, measure: Measure): Rect[] {
  const query = plain(text);
  const within = runs.flatMap((run) => occurrencesIn(run, query, measure));
  const found = within.length === 0 && query.includes(' ') ? runsOfPhrase(runs, query) : within;
  return found.map((run) => boundsOfRun(run, HIT_BAND));
}
