/*
 * Connects equations, frames and tables, which are all stored as image records, to painting and to
 * the pointer tools. A record's description is turned into a drawing each time it is painted live,
 * so a change to the description shows without a stored bitmap. Events do the rest: a click opens
 * a table's editor, a resize refits its columns and rows, and arriving fonts cause a repaint.
 */
import { forgetTextWidths } from '#platform/fonts/metrics';
import { fontsArrived } from '#ui/symbol-fonts';
import { updateAnn } from '../annotations/store';
import type { Ann, ImageAnn } from '../annotations/types';
import { scheduleOverlay } from '../paint/overlay';
import { livePictures } from '../paint/pictures';
import { recordClicked, recordResized } from '../tools/editors';
import { activeTool } from '../tools/state';
import { registerInsertCommands } from './commands';
import { type Drawing, paintStretched } from './drawing';
import { forgetFormulas, formulaDrawing } from './equation/paint';
import { frameDrawing } from './gdt/paint';
import { editTableAt, tableStudioWanted } from './table/inline-editor';
import { tableDrawing } from './table/paint';
import { scaledTable, tableFields } from './table/spec';
import { openTableStudio } from './table/studio';

function drawingOf({ equation, eqSize, color, gdtSpec, tableSpec }: ImageAnn): Drawing | undefined {
  // The first description found wins. A plain picture has none and gives undefined, in step with
  // the test in describes below.
  if (equation) return formulaDrawing(equation, eqSize, color);
  if (gdtSpec) return frameDrawing({ ...gdtSpec, color: gdtSpec.color || color });
  return tableSpec && tableDrawing(tableSpec);
}

function paintInsertsLive(): void {
  livePictures.add({
    describes: ({ equation, gdtSpec, tableSpec }) => Boolean(equation || gdtSpec || tableSpec),
    paint(context, picture) {
      const drawing = drawingOf(picture);
      if (drawing) paintStretched(context, drawing, picture);
    },
  });
  // Widths and formulas measured before the fonts came are out of date, so both are dropped before
  // the repaint is asked for.
  fontsArrived.on(() => {
    forgetTextWidths();
    forgetFormulas();
    scheduleOverlay();
  });
}

/** A table is not left stretched: its columns and rows take the new size, and its text keeps its own. */
function refitTable(before: Ann, after: Ann): void {
  if (before.t !== 'image' || after.t !== 'image' || !after.tableSpec) return;
  updateAnn(after, tableFields(scaledTable(after.tableSpec, after.w / before.w, after.h / before.h)), null);
}

export function initInserts(): void {
  registerInsertCommands();
  paintInsertsLive();
  tableStudioWanted.on(openTableStudio);
  recordClicked.on(({ ann, at }) => ann.t === 'image' && activeTool() === 'select' && editTableAt(ann, at));
  recordResized.on(({ before, after }) => refitTable(before, after));
}
