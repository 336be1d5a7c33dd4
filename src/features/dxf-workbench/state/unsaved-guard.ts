import type { Slot } from '#core/slots';
import { confirmUnbidden } from '#ui/dialog/dialog';
import { isUnsaved, recordOf } from './drawing-record';
import { drawingIn, drawingName, loadedDrawings } from './state';

export const hasUnsavedDrawing = (): boolean => loadedDrawings().some(isUnsaved);

/**
 * Asks before unsaved edits in these slots are lost. Every loader awaits it. The user's yes holds until the next edit,
 * so that the steps of one load do not each ask again.
 */
export async function mayReplaceDXFSlots(slots: readonly Slot[]): Promise<boolean> {
  const atRisk = slots.flatMap((slot) => {
    const drawing = drawingIn(slot);
    if (!drawing || !isUnsaved(drawing)) return [];
    const record = recordOf(drawing);
    return record.abandonedRevision === record.revision ? [] : { record, label: `${drawingName(slot)} (Rev ${slot})` };
  });
  if (atRisk.length === 0) return true;
  const labels = atRisk.map(({ label }) => label).join(' and ');
  const question = `You have unsaved changes. Replacing ${labels} will lose them.`;
  if (!(await confirmUnbidden('Unsaved Drawing', question, 'Replace without saving'))) return false;
  for (const { record } of atRisk) record.abandonedRevision = record.revision;
  return true;
}
