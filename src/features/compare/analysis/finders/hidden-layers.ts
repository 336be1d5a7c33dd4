/** Finds what differs on layers that the screen does not show, by comparing the page again with them turned on. */
import { boxEncloses, padBox, rectToBox } from '#core/geometry';
import type { Slot } from '#core/slots';
import { type DiffRegion, leaveOutDifferences, matchPageText } from '#engines/raster';
import { runPixelDiff } from '#platform/pixel-diff';
import type { HiddenLayers, LayerView } from '../../slots/document';
import { drawPair } from '../draw-pair';
import { noisyAreas } from '../render-page';
import { showsOneFileTwice } from '../sheet-layout';
import type { Finder, PagePair } from './finder';
import { unshown } from './rows';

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

/** What differs with other layers turned on, and not on screen. */
async function compareWith(layers: LayerView, pair: PagePair, signal: AbortSignal): Promise<DiffRegion[]> {
  const { n, layout, job, options, words } = pair;
  const { A, B } = layout;
  const turnedOn = { ...layout, A: A && { ...A, layers }, B: B && { ...B, layers } };
  const drawn = await drawPair(n, turnedOn, signal);
  leaveOutDifferences([drawn.A, drawn.B], pair, job.tol);
  const withLayers = { ...options, images: noisyAreas(layout, drawn.imageAreas) };
  return matchPageText(await runPixelDiff(drawn.A, drawn.B, withLayers), words.A, words.B, withLayers);
}

export const findHiddenLayerChanges: Finder = async (pair, found, signal) => {
  const { layout, hiddenLayers } = pair;
  const views = viewsOf(hiddenLayers);
  if (!layout.A || !layout.B || views.length === 0 || (await showsOneFileTwice(layout))) return undefined;
  const onLayers: DiffRegion[] = [];
  for (const { layers, finding } of views) {
    const known = onLayers.map((region) => padBox(rectToBox(region), SAME_CHANGE_PX));
    for (const region of await compareWith(layers, pair, signal)) {
      if (known.some((box) => boxEncloses(box, rectToBox(region)))) continue;
      const note = region.note ? `${finding}. ${region.note}` : finding;
      onLayers.push({ ...region, ...unshown(note), fingerprint: finding, goesByInk: true });
    }
  }
  return { rows: [...found, ...onLayers] };
};
