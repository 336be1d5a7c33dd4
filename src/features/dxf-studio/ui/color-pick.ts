/** A colour pick shows every colour that the user passes, and is one undo step. */
import { getActiveParser } from '../document/active-drawing';
import { refreshAllUI } from '../document/events';
import { recordUndoStep, withinStep } from '../document/history';
import { createParserSnapshot, drawingsIn, type StudioUndoSnapshot } from '../document/snapshot';
import { syncParserMutation } from '../document/sync';
import { discardPictures } from '../render/frame';

let beforePick: StudioUndoSnapshot | undefined;

/** Also for a picker that was left without a choice: what it previewed is on the drawing by then. */
export function finishColorPick(): void {
  const step = beforePick;
  if (!step) return;
  beforePick = undefined;
  if (recordUndoStep(step)) for (const drawing of drawingsIn(step)) syncParserMutation(drawing);
  refreshAllUI();
}

export function previewColor(label: string, recolor: () => void, bothDrawings = false): void {
  const drawing = getActiveParser();
  if (!drawing) return;
  if (beforePick?.label !== label) finishColorPick();
  beforePick ??= createParserSnapshot(label, drawing, bothDrawings);
  withinStep(recolor);
  discardPictures();
}
