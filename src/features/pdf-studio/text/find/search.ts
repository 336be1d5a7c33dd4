import type { Rect } from '#core/geometry';
import { intoRun, type Measure, partOfRun, type Run } from '#engines/pdf/text-runs';
import { type Band, boundsOfRun, type TextItem } from '../page/runs';
import { cutWhere, touches } from '../selection/reading-flow';

/** A run made ready for searching. */
export interface SearchRun extends TextItem {
  readonly lower: string;
}

const HIT_BAND: Band = { above: 0.8, below: 0.2 };
const MIN_HIT_WIDTH = 2;
const MIN_RUN_WIDTH = 4;
const SHORTEST_WORD = 2;
/** In letter sizes. */
const SAME_LINE_WITHIN = 0.1;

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

const goesOn = (before: SearchRun, next: SearchRun): boolean =>
  touches(before, next) && Math.abs(intoRun(before, { x: next.x, y: next.base }).y) < SAME_LINE_WITHIN * next.h;

/** A value may change its font, and comes as several runs then. These begin in one and end in another. */
function occurrencesAcross(runs: readonly SearchRun[], query: string, measure: Measure): Run[] {
  return cutWhere(runs, (before, next) => !goesOn(before, next)).flatMap((line) => {
    const text = line.map(({ lower }) => lower).join('');
    const starts = line.map((_, i) => line.slice(0, i).reduce((length, { lower }) => length + lower.length, 0));
    const found: Run[] = [];
    for (let at = text.indexOf(query); at >= 0; at = text.indexOf(query, at + 1)) {
      const [first, last] = [at, at + query.length - 1].map((letter) =>
        starts.findLastIndex((start) => start <= letter),
      );
      if (first === last) continue;
      const from = at - starts[first];
      const head = partOfRun(line[first], from, line[first].str.length - from, 0, measure);
      const tail = partOfRun(line[last], 0, at + query.length - starts[last], 0, measure);
      found.push({ ...head, w: intoRun(head, { x: tail.x, y: tail.base }).x + tail.w });
    }
    return found;
  });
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
  const within = [
    ...runs.flatMap((run) => occurrencesIn(run, query, measure)),
    ...occurrencesAcross(runs, query, measure),
  ];
  const found = within.length === 0 && query.includes(' ') ? runsOfPhrase(runs, query) : within;
  return found.map((run) => boundsOfRun(run, HIT_BAND));
}
