import { findBoardShift } from '#engines/cam';
import { beginAligningSources, hasPair, setCompareStatus } from '#features/compare';
import { showToast } from '#ui/toast';
import { describeMoves } from '../sheets/basis';
import { shownSheets } from '../sheets/sheets';
import { enabledLayers } from '../state/layers';
import { parsed } from '../state/parsing';
import { CAMState, perSlot, setCAMSettings } from '../state/state';
import { reRenderActiveCAMLayers } from './stack-compare';

/** Lays Rev B on Rev A by their pads and holes. Answers false where these know no better place than their files give. */
export async function alignBoards(): Promise<boolean> {
  if (!hasPair() || !shownSheets()?.stacks) return false;
  const layers = perSlot((slot) => enabledLayers(slot).map((layer) => parsed(layer, slot)));
  if (!findBoardShift(layers.A, layers.B)) return false;
  beginAligningSources(() => {
    const { alignmentMode } = CAMState;
    return () => setCAMSettings({ alignmentMode });
  });
  setCAMSettings({ alignmentMode: 'autoalign' });
  await reRenderActiveCAMLayers({ quiet: true });
  const notice = `Auto-Aligned by pads and holes: ${describeMoves().join('. ')}.`;
  setCompareStatus(notice);
  showToast(notice);
  return true;
}
