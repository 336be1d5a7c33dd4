/** Finds what differs on layers that the screen does not show, by comparing the page again with them turned on. */
import { boxEncloses, padBox, rectToBox } from '#core/geometry';
import type { Slot } from '#core/slots';
import type { DiffRegion } from '#engines/raster';
import type { HiddenLayers, LayerView } from '../slots/document';
import { unshown } from './results';
import { type SheetLayout, showsOneFileTwice } from './sheet-layout';

/** Each costs a comparison of the page. With more, they are only turned on together. */
const MOST_SEEN_ALONE = 8;
/** The regions of one change may differ by a cell from one view to the next. */
const SAME_CHANGE_PX = 8;

interface View {
  layers: LayerView;
  finding: string;
}

/** Each layer alone, since one may cover another; and all together, since one may lie within another. */
function viewsOf({ A, B }: Record<Slot, HiddenLayers>): View[] {
  const names = [...new Set([...A.names, ...B.names])].sort();
  const views: View[] = (names.length > MOST_SEEN_ALONE ? [] : names).map((name) => ({
    layers: [name],
    finding: `The hidden layer "${name}" differs here`,
  }));
  if (names.length > 1) views.push({ layers: names, finding: 'A hidden layer differs here' });
  if (A.printsOtherwise || B.printsOtherwise) views.push({ layers: 'printed', finding: 'The print differs here' });
  return views;
}

/** `compare` answers what differs in a layout and not on screen. */
export async function layerChanges(
  layout: SheetLayout,
  hidden: Record<Slot, HiddenLayers>,
  compare: (turnedOn: SheetLayout) => Promise<DiffRegion[]>,
): Promise<DiffRegion[]> {
  const views = viewsOf(hidden);
  if (views.length === 0 || (await showsOneFileTwice(layout))) return [];
  const { A, B } = layout;
  const found: DiffRegion[] = [];
  for (const { layers, finding } of views) {
    const known = found.map((region) => padBox(rectToBox(region), SAME_CHANGE_PX));
    for (const region of await compare({ ...layout, A: A && { ...A, layers }, B: B && { ...B, layers } })) {
      if (known.some((box) => boxEncloses(box, rectToBox(region)))) continue;
      found.push({ ...region, ...unshown(region.note ? `${finding}. ${region.note}` : finding) });
    }
  }
  return found;
}
