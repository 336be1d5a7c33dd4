import { SLOTS, type Slot } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, type CAMLayerPair } from '#engines/cam';
import { CMP } from '#features/compare';
import { compareLayer } from '../stack/compare-layer';
import { callOffRuns } from '../stack/run';
import { hasLooseLayer, kindOf, looseLayers, stackOf } from '../state/layers';
import { parsed } from '../state/parsing';
import { describeUnreadable } from '../state/readability';
import { presentReading } from '../state/reading';
import { CAMState, perSlot } from '../state/state';
import type { SheetPage } from './page-order';
import { drawSheets, presentSheets, type SlotTitle } from './present';
import { bottomLayersOf, NO_OFFSET, type Sheets, shownSheets } from './sheets';

/** Such a page holds one layer of a kind at most, whatever the files are called. */
function pairsOn(page: SheetPage): CAMLayerPair[] {
  const byKind = new Map([...page.B, ...page.A].map((layer) => [kindOf(layer), layer.layerMeta]));
  return [...byKind].map(([kind, { name, code, category, side }], index) => {
    const { A, B } = perSlot((slot) => page[slot].find((layer) => kindOf(layer) === kind) ?? null);
    return { pairIndex: index + 1, label: name, code, category, side, layerA: A, layerB: B, moreA: [], moreB: [] };
  });
}

/** Shows the parsed layers of each revision as one picture, both in one frame. Answers whether the slots took it. */
export async function showOnePage(
  page: SheetPage,
  titles: Partial<Record<Slot, SlotTitle>>,
  mirrorBottom = false,
): Promise<boolean> {
  const bounds = CAMJobStack.computeUnifiedBoundsInches([...page.A, ...page.B]);
  const pairs = pairsOn(page);
  const framing = {
    bounds,
    mirrorX: CAMState.mirrorX,
    mirrorBottom,
    bottomLayers: bottomLayersOf(pairs),
    offsets: perSlot(() => NO_OFFSET),
  };
  const stats = pairs.map((pair) => compareLayer(pair, framing));
  const sheets: Sheets = { layout: 'loose', framing, pages: [page], stats, reading: presentReading() };
  callOffRuns();
  return presentSheets(sheets, drawSheets(sheets, titles));
}

/** Rev B shares Rev A's drill file and netlist until it has its own. */
function layersOnPage(slot: Slot): CAMLayerEntry[] {
  if (!hasLooseLayer(slot)) return [];
  const own = looseLayers[slot];
  const shared = own.gerber ? looseLayers.A : {};
  return [own.gerber, own.drill ?? shared.drill, own.netlist ?? shared.netlist].flatMap((layer) => layer ?? []);
}

/** Shows the layers that were opened outside the stacks. */
export async function showLooseLayers({ mirrorBottom = shownSheets()?.framing.mirrorBottom } = {}): Promise<boolean> {
  const page = perSlot(layersOnPage);
  const ownerOf = (layer: CAMLayerEntry): Slot => (page.A.includes(layer) ? 'A' : 'B');
  const problem = describeUnreadable([...page.A, ...page.B].map((layer) => parsed(layer, ownerOf(layer))));
  if (problem) throw new Error(problem);
  const titles = perSlot((slot) => page[slot].map(({ name, path }) => ({ name, path })).at(0));
  return showOnePage(page, titles, mirrorBottom);
}

/** The one picture on screen, when it is made of staged layers, as that of the sample board is. */
export function stagedPicture(): SheetPage | undefined {
  const sheets = shownSheets();
  const page = sheets?.layout === 'loose' ? sheets.pages[0] : undefined;
  return page && SLOTS.every((slot) => page[slot].every((layer) => stackOf(slot).includes(layer))) ? page : undefined;
}

/** Keeps the page and its names, and with them the review. */
export function redrawPicture(page: SheetPage): Promise<boolean> {
  for (const slot of SLOTS) for (const layer of page[slot]) parsed(layer, slot);
  return showOnePage(
    page,
    perSlot((slot) => ({ name: CMP.names[slot], path: CMP.paths[slot] })),
  );
}
