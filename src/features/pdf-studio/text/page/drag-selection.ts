/**
 * Selecting page text by dragging. The browser selects all that stands between two places in the document, and a
 * drawing's texts stand there in the order of drawing. So what a drag takes by its place on the page is first put side
 * by side at the end of the text layer, where nothing shows of it.
 */

import type { Point } from '#core/geometry';
import { intoRun } from '#engines/pdf/text-runs';
import { element } from '#ui/mount';
import { st } from '../../document/status';
import type { Gesture, PagePointer } from '../../tools/handler';
import { textLayer } from '../../view/page-layers';
import { isTextOnItsWay, spanOf } from './page-text';
import { readableRuns } from './readable';
import { type Hold, readsAlike, runsBetween, touches } from './reading-flow';
import { ITEM_REACH, type RunReach, runAt, type TextItem } from './runs';

interface Caret extends Hold<TextItem> {
  readonly node: Text;
  readonly offset: number;
}

/** A drag may begin beside a line, but what it begins under is not its text: in a table that is the row above. */
const START_REACH: RunReach = { band: { ...ITEM_REACH.band, before: 14, after: 14 }, nearest: 0 };
const SAME_BASE_WITHIN = 0.1;
/** In letter sizes. A drag may end beyond the end of a line. */
const LINE = { above: 0.9, below: 0.25, beside: 4 };

const TEXT_ON_ITS_WAY = 'The text of the page is still being read. Drag over it again in a moment.';

function isLevelWith(run: TextItem, at: Point, beside: number): boolean {
  const { x, y } = intoRun(run, at);
  const isOnLine = y > -LINE.above * run.h && y < LINE.below * run.h;
  return isOnLine && x > -beside * run.h && x < run.w + beside * run.h;
}

/** The gap between two letters that is nearest to the pointer, when it is at or near a run. */
function caretAt({ at, event }: PagePointer, runs: readonly TextItem[], beside?: Caret): Caret | undefined {
  const alike = beside ? runs.filter((run) => readsAlike(run, beside.run)) : runs;
  const reach = beside && isLevelWith(beside.run, at, Infinity) ? Infinity : LINE.beside;
  const level = beside ? alike.filter((run) => isLevelWith(run, at, reach)) : [];
  const run =
    runAt(level, at, { ...ITEM_REACH, nearest: Infinity }) ?? runAt(alike, at, beside ? ITEM_REACH : START_REACH);
  const node = run && spanOf(run)?.firstChild;
  if (!run || !(node instanceof Text)) return undefined;
  const gap = new Range();
  const distances = Array.from({ length: node.length + 1 }, (_, offset) => {
    gap.setStart(node, offset);
    gap.collapse(true);
    const { x, y, width, height } = gap.getBoundingClientRect();
    return Math.hypot(x + width / 2 - event.clientX, y + height / 2 - event.clientY);
  });
  return { run, at, node, offset: distances.indexOf(Math.min(...distances)) };
}

/** Between texts that don't touch, and may overlap, the copied text needs a blank. */
const needBlank = (before: TextItem, next: TextItem): boolean =>
  !/\s$/.test(before.str) && !/^\s/.test(next.str) && !touches(before, next);

/** What stands between the pieces put side by side. */
let separators: HTMLElement[] = [];
let arranged: readonly TextItem[] = [];

function putSideBySide(lines: readonly TextItem[][]): void {
  const runs = lines.flat();
  const isDone = runs.length === arranged.length && runs.every((run, i) => run === arranged[i]);
  if (isDone) return;
  for (const separator of separators) separator.remove();
  separators = [];
  arranged = runs;
  const separate = (separator: HTMLElement): void => {
    separators.push(separator);
    textLayer().append(separator);
  };
  for (const [i, line] of lines.entries()) {
    if (i > 0) separate(element('br', {}));
    for (const [j, run] of line.entries()) {
      if (j > 0 && needBlank(line[j - 1], run)) separate(element('span', { textContent: ' ' }));
      const span = spanOf(run);
      if (span) textLayer().append(span);
    }
  }
}

function selectBetween(runsShown: readonly TextItem[], anchor: Caret, focus: Caret): void {
  const lines = runsBetween(runsShown, anchor, focus);
  const runs = lines.flat();
  const [first, last] = [runs[0], runs[runs.length - 1]];
  const [start, end] = [first, last].map((run) => spanOf(run)?.firstChild);
  if (!(start instanceof Text && end instanceof Text)) return;
  putSideBySide(lines);
  // Within one run both carets count; else the selection takes a run whole unless the drag began or ended in it.
  const offsets = [anchor, focus].filter(({ run }) => run === first).map(({ offset }) => offset);
  const endOffsets = [anchor, focus].filter(({ run }) => run === last).map(({ offset }) => offset);
  getSelection()?.setBaseAndExtent(
    start,
    offsets.length > 0 ? Math.min(...offsets) : 0,
    end,
    endOffsets.length > 0 ? Math.max(...endOffsets) : end.length,
  );
}

/** Whether none of the letters of the caret's run lie between it and the other end of the drag. */
function takesNothing({ run, node, offset }: Caret, towards: Point): boolean {
  const { x } = intoRun(run, towards);
  return (offset === 0 && x < 0) || (offset === node.length && x > run.w);
}

/** An end of a drag that only touches a text is meant for the line of the other end: of two tolerances, for that one. */
function onLineOf(other: Caret, caret: Caret, pointer: PagePointer, runs: readonly TextItem[]): Caret {
  const isOnLine = (run: TextItem): boolean =>
    readsAlike(run, other.run) &&
    Math.abs(intoRun(other.run, { x: run.x, y: run.base }).y) < SAME_BASE_WITHIN * other.run.h;
  const isSettled = isOnLine(caret.run) || !isLevelWith(other.run, pointer.at, LINE.beside);
  if (isSettled || !takesNothing(caret, other.at)) return caret;
  return caretAt(pointer, runs.filter(isOnLine), other) ?? caret;
}

/** A drag that begins on bare paper selects from the first text it meets. */
export function beginTextSelection(press: PagePointer): Gesture {
  let runs: readonly TextItem[] = [];
  let anchor: Caret | undefined;
  return {
    move(pointer) {
      // A comment has been added, and the page is read anew.
      if (isTextOnItsWay()) {
        runs = [];
        return st(TEXT_ON_ITS_WAY);
      }
      if (runs.length === 0) {
        runs = readableRuns();
        anchor = caretAt(press, runs);
      }
      const focus = caretAt(pointer, runs, anchor);
      anchor ??= focus;
      if (!anchor || !focus) return;
      const start = onLineOf(focus, anchor, press, runs);
      selectBetween(runs, start, onLineOf(start, focus, pointer, runs));
    },
  };
}
