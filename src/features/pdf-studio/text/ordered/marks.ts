/*
 * Turns the ordered selection into markups: highlights, underlines, strikeouts or covers.
 * `markOrderedSelection` first asks whether the words may be covered, then saves one undo state,
 * and then appends what the matching function in `MARKS` makes of each entry, on that entry's own
 * page. Words are marked where their letters were seen to be drawn, so callers should await
 * `wordsSeenClosely` first.
 */
import { pointOnRun, type Run } from '#engines/pdf/text-runs';
import { sameRecord } from '../../annotations/identity';
import { append, refresh, removeWhere } from '../../annotations/store';
import type { Ann } from '../../annotations/types';
import type { MarkupSubtype } from '../../comments/kinds';
import { pushAnnState } from '../../document/history';
import { currentDocument } from '../../document/state';
import { st } from '../../document/status';
import { ASCENT, coversOf, newGroupId, refusalToCover } from '../editing/replacement';
import { asDrawn } from '../letters/close-up';
import { WHITE } from '../page/ink';
import { boundsOfRun } from '../page/runs';
import { MARK_COLOURS } from '../selection/selection';
import type { OrderedSelectionEntry } from './entries';
import { orderedEntries } from './list';

type Mark = MarkupSubtype | 'Whiteout';

/**
 * Both ends are set in the run's own directions, so the rule follows turned text too. A negative
 * `belowBaseline` lies above the baseline.
 */
function ruleAlong(run: Run, belowBaseline: number, color: string): Ann {
  const start = pointOnRun(run, 0, belowBaseline);
  const end = pointOnRun(run, run.w, belowBaseline);
  return { t: 'line', x1: start.x, y1: start.y, x2: end.x, y2: end.y, color, size: 1.6, op: 1 };
}

/** The page's own words are erased letter by letter, with what was typed in their place; a markup goes under one box. */
function erase(entry: OrderedSelectionEntry): Ann[] {
  const { x, y, w, h, run, pdfBgColor = WHITE, page } = entry;
  if (entry.kind === 'word') {
    const { _replacedAnn } = entry;
    // The typed text has to go as well, since the covers are made for the page's own letters.
    removeWhere((ann) => sameRecord(ann, _replacedAnn), { document: currentDocument(), page });
    return coversOf(run, pdfBgColor, newGroupId());
  }
  // The box reaches a little past the markup on each side: one of 40 by 10 gets a cover of 43 by
  // 12.
  return [{ t: 'whiteout', x: x - 1.5, y: y - 1, w: w + 3, h: h + 2, color: WHITE, size: 1, op: 1 }];
}

const MARKS: Readonly<Record<Mark, (entry: OrderedSelectionEntry, color: string) => Ann[]>> = {
  Highlight(entry, color) {
    // `asDrawn` may answer the very run it was given; then the entry's own box is used, and
    // otherwise one is reckoned from the letters as drawn.
    const letters = asDrawn(entry.run);
    const { x, y, w, h } = letters === entry.run ? entry : boundsOfRun(letters, { above: ASCENT, below: 1 - ASCENT });
    return [{ t: 'highlight', x: x - 1, y, w: w + 2, h, color, op: 0.35 }];
  },
  Underline: ({ run }, color) => [ruleAlong(asDrawn(run), 1.5, color)],
  // For letters of size 10 the line runs 3.2 above the baseline.
  StrikeOut: ({ run }, color) => [ruleAlong(asDrawn(run), -0.32 * run.h, color)],
  Whiteout: erase,
};

/** Puts one markup on every entry, all in one undo step. */
export function markOrderedSelection(sub: Mark = 'Highlight', color = MARK_COLOURS.Highlight): void {
  const count = orderedEntries().length;
  if (count === 0) {
    st('Select words in order first.');
    return;
  }
  // Markups go under a plain box and need no leave; for the other marks this list is empty.
  const erased = sub === 'Whiteout' ? orderedEntries().filter(({ kind }) => kind === 'word') : [];
  const refusal = refusalToCover(erased.map(({ run }) => run));
  if (refusal) {
    st(refusal);
    return;
  }
  const document = currentDocument();
  // Comes after the refusal, so that a refused erasure leaves no empty undo step, and before the
  // first append, so that one undo takes back all of it.
  pushAnnState(`${sub} ${count} items in order`);
  for (const entry of orderedEntries()) {
    for (const mark of MARKS[sub](entry, color)) append(mark, { document, page: entry.page });
  }
  refresh();
  st(`Applied ${sub} to ${count} items in exact 1→${count} order.`);
}
