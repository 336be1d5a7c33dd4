/**
 * Selecting page text by dragging. The browser selects all that stands between two places in the document, and a
 * drawing's texts stand there in the order of drawing. So what a drag takes by its place on the page is first put side
 * by side at the end of the text layer, where nothing shows of it.
 */

import { distance, type Point } from '#core/geometry';
import { intoRun } from '#engines/pdf/text-runs';
import { hasGoneOn } from '#ui/held-input';
import { element } from '#ui/mount';
import { here, type Place } from '../../annotations/page-records';
import { currentDocument } from '../../document/state';
import { st } from '../../document/status';
import type { Gesture, PagePointer } from '../../tools/handler';
import { pagePointOf, textLayer } from '../../view/page-layers';
import { isTextOnItsWay, spanOf } from '../page/page-text';
import { readableRuns } from '../page/readable';
import { ITEM_REACH, type RunReach, readsAlike, runAt, type TextItem } from '../page/runs';
import { layOutText, letterAt } from '../page/spans';
import { type Hold, runsBetween, touches } from './reading-flow';
import { clearTextSelection, selInfo } from './selection';

interface Caret extends Hold<TextItem> {
  /** In letters of its run. */
  readonly offset: number;
}

/** A drag may begin beside a line, but what it begins under is not its text: in a table that is the row above. */
const START_REACH: RunReach = { band: { ...ITEM_REACH.band, before: 14, after: 14 }, nearest: 0 };
const SAME_BASE_WITHIN = 0.1;
/** In letter sizes. A drag may end beyond the end of a line. */
const LINE = { above: 0.9, below: 0.25, beside: 4 };

const TEXT_ON_ITS_WAY = 'The text of the page is still being read, and is selected in a moment.';

function isLevelWith(run: TextItem, at: Point, beside: number): boolean {
  const { x, y } = intoRun(run, at);
  const isOnLine = y > -LINE.above * run.h && y < LINE.below * run.h;
  return isOnLine && x > -beside * run.h && x < run.w + beside * run.h;
}

/** The gap between two letters that is nearest to the pointer, when it is at or near a run. */
function caretAt(at: Point, runs: readonly TextItem[], beside?: Caret): Caret | undefined {
  const alike = beside ? runs.filter((run) => readsAlike(run, beside.run)) : runs;
  const reach = beside && isLevelWith(beside.run, at, Infinity) ? Infinity : LINE.beside;
  const level = beside ? alike.filter((run) => isLevelWith(run, at, reach)) : [];
  const run =
    runAt(level, at, { ...ITEM_REACH, nearest: Infinity }) ?? runAt(alike, at, beside ? ITEM_REACH : START_REACH);
  const span = run && spanOf(run);
  if (!run || !span?.textContent) return undefined;
  // Part by part only where a drag ends: sheets with thousands of texts are slow to lay out at every zoom.
  if (run.parts && run.piece === undefined) layOutText(span, run);
  const gap = new Range();
  const distances = Array.from({ length: span.textContent.length + 1 }, (_, offset) => {
    gap.setStart(...letterAt(span, offset));
    gap.collapse(true);
    const { x, y, width, height } = gap.getBoundingClientRect();
    return distance(at, pagePointOf({ clientX: x + width / 2, clientY: y + height / 2 }));
  });
  return { run, at, offset: distances.indexOf(Math.min(...distances)) };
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
  const [start, end] = [first, last].map(spanOf);
  if (!start?.textContent || !end?.textContent) return;
  putSideBySide(lines);
  // Within one run both carets count; else the selection takes a run whole unless the drag began or ended in it.
  const offsets = [anchor, focus].filter(({ run }) => run === first).map(({ offset }) => offset);
  const endOffsets = [anchor, focus].filter(({ run }) => run === last).map(({ offset }) => offset);
  getSelection()?.setBaseAndExtent(
    ...letterAt(start, offsets.length > 0 ? Math.min(...offsets) : 0),
    ...letterAt(end, endOffsets.length > 0 ? Math.max(...endOffsets) : end.textContent.length),
  );
}

/** Whether none of the letters of the caret's run lie between it and the other end of the drag. */
function takesNothing({ run, offset }: Caret, towards: Point): boolean {
  const { x } = intoRun(run, towards);
  return (offset === 0 && x < 0) || (offset === run.str.length && x > run.w);
}

/** An end of a drag that only touches a text is meant for the line of the other end: of two tolerances, for that one. */
function onLineOf(other: Caret, caret: Caret, at: Point, runs: readonly TextItem[]): Caret {
  const isOnLine = (run: TextItem): boolean =>
    readsAlike(run, other.run) &&
    Math.abs(intoRun(other.run, { x: run.x, y: run.base }).y) < SAME_BASE_WITHIN * other.run.h;
  const isSettled = isOnLine(caret.run) || !isLevelWith(other.run, at, LINE.beside);
  if (isSettled || !takesNothing(caret, other.at)) return caret;
  return caretAt(at, runs.filter(isOnLine), other) ?? caret;
}

interface Drag {
  readonly place: Place;
  /** Where it met its first text, or else where it began. */
  from: Point;
  to: Point;
  /** When the button was let go, and what was selected then, if the page had its text. */
  releasedAt?: number;
  text?: string;
}

let latest: Drag | undefined;

function selectAlong(drag: Drag, runs: readonly TextItem[]): void {
  const pressed = caretAt(drag.from, runs);
  const focus = caretAt(drag.to, runs, pressed);
  if (!focus) return;
  const anchor = pressed ?? focus;
  drag.from = anchor.at;
  const start = onLineOf(focus, anchor, drag.from, runs);
  selectBetween(runs, start, onLineOf(start, focus, drag.to, runs));
}

/** A drag that begins on bare paper selects from the first text it meets. */
export function beginTextSelection({ at }: PagePointer): Gesture {
  const drag: Drag = { place: here(), from: at, to: at };
  latest = undefined;
  let runs: readonly TextItem[] = [];
  return {
    move(pointer) {
      latest = drag;
      drag.to = pointer.at;
      if (isTextOnItsWay()) runs = [];
      else if (runs.length === 0) runs = readableRuns();
      selectAlong(drag, runs);
    },
    release({ event }) {
      drag.releasedAt = event.timeStamp;
      // What is selected then is only what the drag had met before.
      if (!isTextOnItsWay()) drag.text = selInfo()?.txt;
      else if (latest) st(TEXT_ON_ITS_WAY);
    },
  };
}

/** Once a comment has been added, the page is read anew. What has been dragged over since is selected in its new text. */
export function repeatTextSelection(): void {
  const { place, text, releasedAt = Infinity } = latest ?? {};
  const isHere = place?.document === currentDocument() && place.page === currentDocument().cur;
  // A closed document must not be held on to.
  if (!isHere || hasGoneOn(releasedAt)) latest = undefined;
  if (!latest) return;
  selectAlong(latest, readableRuns());
  if (text !== undefined && text !== selInfo()?.txt) clearTextSelection();
}
