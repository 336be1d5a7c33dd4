/** Finds what differs on layers that the screen does not show, by comparing the page again with them turned on. */
import type { Slot } from '#core/slots';
import { type DiffRegion, leaveOutMarked, markDifferences, matchPageText } from '#engines/raster';
import { runPixelDiff } from '#platform/pixel-diff';
import type { HiddenLayers, LayerView } from '../../slots/document';
import { drawPair } from '../draw-pair';
import { noisyAreas } from '../render-page';
import { showsOneFileTwice } from '../sheet-layout';
import type { Finder } from './finder';
import { unshown } from './rows';

/** Each costs a comparison of the page. With more, they are only turned on together. */
const MOST_SEEN_ALONE = 8;

interface View {
  layers: LayerView;
  finding: string;
  isOneLayer?: boolean;
}

/** Each layer alone, since one may cover another; and all together, since one may lie within another. */
function viewsOf({ A, B }: Record<Slot, HiddenLayers>): View[] {
  const names = [...new Set([...A.names, ...B.names])].sort();
  const views: View[] = (names.length > MOST_SEEN_ALONE ? [] : names).map((name) => ({
    layers: [name],
    finding: `The hidden layer "${name}" differs here`,
    isOneLayer: true,
  }));
  if (names.length > 1) views.push({ layers: names, finding: 'A hidden layer differs here' });
  if (A.printsOtherwise || B.printsOtherwise) views.push({ layers: 'printed', finding: 'The print differs here' });
  return views;
}

export const findHiddenLayerChanges: Finder = async (pair, found, signal) => {
  const { n, layout, hiddenLayers, options, words } = pair;
  const { A, B } = layout;
  const views = viewsOf(hiddenLayers);
  if (!A || !B || views.length === 0 || (await showsOneFileTwice(layout))) return undefined;
  const onScreen = new Uint8Array(pair.classes.length);
  markDifferences(onScreen, pair, options);
  const known = onScreen.slice();
  const onLayers: DiffRegion[] = [];
  for (const { layers, finding, isOneLayer } of views) {
    const drawn = await drawPair(n, { ...layout, A: { ...A, layers }, B: { ...B, layers } }, signal);
    // Each layer has changes of its own, also where another has some. All together only add what none shows alone.
    leaveOutMarked([drawn.A, drawn.B], isOneLayer ? onScreen : known);
    const withLayers = { ...options, images: noisyAreas(layout, drawn.imageAreas) };
    const diff = await runPixelDiff(drawn.A, drawn.B, withLayers);
    const regions = matchPageText(diff, words.A, words.B, withLayers);
    markDifferences(known, diff, withLayers);
    for (const region of regions) {
      const note = region.note ? `${finding}. ${region.note}` : finding;
      onLayers.push({ ...region, ...unshown(note), fingerprint: finding, goesByInk: true });
    }
  }
  return { rows: [...found, ...onLayers] };
};
