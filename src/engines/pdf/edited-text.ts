/** The page's text as its edits have it: an edit covers words, and leaves the rest of their run. */
import { IDENTITY } from '#core/matrix';
import {
  beginsOn,
  cutOut,
  intoRun,
  isPartOf,
  type Measure,
  type PageContent,
  type RendererText,
  type Run,
  readItems,
  type SetText,
  wordsOf,
} from './text-runs';

/** In letter sizes. */
const SAME_LINE_WITHIN = 0.1;

/** Whether each word of a text is under one of these runs, which edits have covered; nothing when none is near. */
export function coveredWords(item: SetText, covered: readonly Run[], measure: Measure): boolean[] {
  const near = covered.filter((run) => {
    const { x, y } = intoRun(run, { x: item.x, y: item.base });
    return x < run.w && x + item.w > 0 && Math.abs(y) < SAME_LINE_WITHIN * run.h;
  });
  if (near.length === 0) return [];
  const words = wordsOf(item, measure, 0);
  /** The place of a word within a longer text is an estimate, so there its middle decides. */
  const holdsMiddleOf = (run: Run, word: Run): boolean => {
    const middle = intoRun(run, { x: word.x, y: word.base }).x + word.w / 2;
    return words.length > 1 && beginsOn(item, run) && middle > 0 && middle < run.w;
  };
  return words.map((word) => near.some((run) => isPartOf(run, word) || holdsMiddleOf(run, word)));
}

/** What is left of a run, in pieces of whole words. `isHidden` tells it of each word. */
export function piecesOf<T extends SetText>(item: T, isHidden: readonly boolean[], measure: Measure): T[] {
  if (!isHidden.includes(true)) return [item];
  const words = [...item.str.matchAll(/\S+/g)];
  return words.flatMap(({ index }, i) => {
    if (isHidden[i] || (i > 0 && !isHidden[i - 1])) return [];
    const next = isHidden.indexOf(true, i);
    const last = words[next < 0 ? words.length - 1 : next - 1];
    return cutOut(item, index, last.index + last[0].length, measure);
  });
}

/** The renderer's texts of a page, without the words that saved edits have covered. */
export function uncoveredTexts<T extends RendererText>(content: PageContent<T>, measure: Measure): T[] {
  if (!content.covered?.length) return [...content.items];
  const runs = new Map(readItems(content, IDENTITY).map((run) => [run.index, run]));
  return content.items.flatMap((item, index) => {
    const run = runs.get(index);
    if (!run) return item;
    return piecesOf(run, coveredWords(run, run.coveredSince, measure), measure).map((piece) =>
      piece === run
        ? item
        : {
            ...item,
            str: piece.str,
            gaps: [],
            width: piece.w,
            transform: [...item.transform.slice(0, 4), piece.x, piece.base],
          },
    );
  });
}
