import { findEntityShift } from '#engines/dxf';
import { beginAligningSources, setCompareStatus } from '#features/compare';
import { showToast } from '#ui/toast';
import { setDXFSettings } from '../state/changes';
import { describeShift } from '../state/frame';
import { DXFState } from '../state/state';
import { shownComparison } from './doc-proxy';
import { slotsAreTurnedAlike } from './registration';
import { reRenderActiveDXFLayers } from './render';

/** Lays Rev B on Rev A by their entities, to the last digit. Answers false where these know no place for it. */
export async function alignDrawings(): Promise<boolean> {
  const comparison = shownComparison();
  const shift = comparison && slotsAreTurnedAlike() && findEntityShift(comparison.revA, comparison.revB);
  if (!shift) return false;
  beginAligningSources(() => {
    const { alignmentMode } = DXFState;
    return () => setDXFSettings({ alignmentMode });
  });
  setDXFSettings({ alignmentMode: 'entities' });
  await reRenderActiveDXFLayers();
  const notice = `Auto-Aligned by entities: ${describeShift({ dx: shift.x, dy: shift.y }, comparison.revA)}.`;
  setCompareStatus(notice);
  showToast(notice);
  return true;
}
