import { createRegistry } from '#core/events';
import type { Slot } from '#core/slots';
import type { DXFParser } from '#engines/dxf';
import { confirmGuarded } from '#ui/dialog/dialog';
import { isUnsaved, recordOf } from './drawing-record';
import { drawingIn, drawingName, loadedDrawings } from './state';

/** An editor adds its answer to "is something being drawn on this that is not yet in it?". */
export const unfinishedWorkTests = createRegistry<(drawing: DXFParser) => boolean>();

export const hasWorkToLose = (drawing: DXFParser): boolean =>
  isUnsaved(drawing) || unfinishedWorkTests.all().some((hasUnfinishedWork) => hasUnfinishedWork(drawing));

export const hasUnsavedDrawing = (): boolean => loadedDrawings().some(isUnsaved);

/**
 * Asks before unsaved edits in these slots are lost. Every loader awaits it. The user's yes holds until the next edit,
 * so that the steps of one load do not each ask again.
 */
export async function mayReplaceDXFSlots(slots: readonly Slot[]): Promise<boolean> {
  const atRisk = slots.flatMap((slot) => {
    const drawing = drawingIn(slot);
    if (!drawing || !hasWorkToLose(drawing)) return [];
    const record = recordOf(drawing);
    return record.abandonedRevision === record.revision ? [] : { record, label: `${drawingName(slot)} (Rev ${slot})` };
  });
  if (atRisk.length === 0) return true;
  const labels = atRisk.map(({ label }) => label).join(' and ');
  const question = `You have unsaved changes. Replacing ${labels} will lose them.`;
  if (!(await confirmGuarded('Unsaved Drawing', question, 'Replace without saving'))) return false;
  for (const { record } of atRisk) record.abandonedRevision = record.revision;
  return true;
}
