/** Draws sheets as vector pages and puts them into the Compare slots. */

import { SLOTS, type Slot } from '#core/slots';
import { backdropOf, type CAMLayerEntry, type CAMLayerSlide, layerPages, themeNamed } from '#engines/cam';
import {
  CMP,
  type CompareSlotDocument,
  drawnDocument,
  loadSlots,
  type PageGround,
  type SlotContent,
  scaleChanged,
  setCompareMode,
} from '#features/compare';
import { CAMState } from '../state/state';
import { noteDrawn, showInPlaceOf } from './session';
import { areOfShownFiles, boardsShownAlready, everyPageOf, type Framing, type Sheets, shownSheets } from './sheets';

export type SlotFiles = Partial<Record<Slot, SlotContent & SlotTitle>>;

export interface SlotTitle {
  name: string;
  path: string;
  /** Of all the files that a revision was read from, those beside its layers too. */
  sourcePaths?: string[];
}

/** Layers opened by themselves make one picture in the theme's colours, not a layer each in its own. */
function asOneLayer(layers: readonly CAMLayerEntry[]): CAMLayerSlide {
  const holding = (parse: 'parsedGbr' | 'parsedDrl' | 'parsedIPC') => layers.find((layer) => layer[parse]);
  const parses = {
    parsedGbr: holding('parsedGbr')?.parsedGbr,
    parsedDrl: holding('parsedDrl')?.parsedDrl,
    parsedIPC: holding('parsedIPC')?.parsedIPC,
  };
  return { entry: { ...layers[0], ...parses } };
}

/** With the side on which it is drawn, whatever its own file says. */
function lyingAs({ bottomLayers }: Framing, layer: CAMLayerEntry): CAMLayerEntry {
  return { ...layer, layerMeta: { ...layer.layerMeta, side: bottomLayers.has(layer.id) ? 'bottom' : 'top' } };
}

/**
 * The commonest colour of a filled board is its copper, so the picture cannot tell what is bare. Pads and tracks are
 * one copper, except on a page of several layers, where like colours stand for other things.
 */
function groundOf({ layout, pages }: Sheets): PageGround {
  const theme = themeNamed(CAMState.pcbTheme);
  const hasLayersApart = layout === 'pairs' || pages.every((page) => SLOTS.every((slot) => page[slot].length <= 1));
  return {
    background: backdropOf(theme, CAMState.invertPolarity),
    substrate: theme.substrate,
    inks: hasLayersApart ? [theme.trace, theme.pad] : undefined,
  };
}

function documentOf(sheets: Sheets, slot: Slot): CompareSlotDocument {
  const { layout, framing, pages } = sheets;
  const { pcbTheme, renderMode, invertPolarity, showOrigin, showDrillRings, highlightNet } = CAMState;
  const slides = pages.map((page) => {
    const layers = page[slot].map((layer) => lyingAs(framing, layer));
    return layout === 'loose' ? asOneLayer(layers) : { entries: layers };
  });
  const drawing = layerPages(slides, {
    pcbTheme,
    renderMode,
    invertPolarity,
    showOrigin,
    showDrillRings,
    highlightNet,
    mirrorX: framing.mirrorX,
    autoMirrorBottom: framing.mirrorBottom,
    sharedBoundsInches: framing.bounds,
    offsetInches: framing.offsets[slot],
  });
  const document = drawnDocument(drawing, groundOf(sheets));
  noteDrawn(document, slot);
  return document;
}

/** A document for each revision that has a title. */
export function drawSheets(sheets: Sheets, titles: Partial<Record<Slot, SlotTitle>>): SlotFiles {
  const files: SlotFiles = {};
  for (const slot of SLOTS) {
    const title = titles[slot];
    if (title) files[slot] = { ...title, document: documentOf(sheets, slot) };
  }
  return files;
}

let lastTurn: Promise<void> = Promise.resolve();

/** Sheets enter the slots in the order they were drawn. Answers the function that lets the next ones in. */
async function takeTurn(): Promise<() => void> {
  const earlier = lastTurn;
  let endTurn = (): void => undefined;
  lastTurn = new Promise((resolve) => {
    endTurn = resolve;
  });
  await earlier;
  return endTurn;
}

/**
 * Loads the drawn pages, and settles once the first is compared. `onInstalled` runs when they are in their slots. The sheets become current in the instant that the slots
 * take them, so a load that fails or is declined leaves the earlier ones whole. Answers whether they were taken.
 */
export async function presentSheets(sheets: Sheets, { A, B }: SlotFiles, onInstalled?: () => void): Promise<boolean> {
  const endTurn = await takeTurn();
  const redrawn = areOfShownFiles(sheets);
  const kept = redrawn ? SLOTS : boardsShownAlready(sheets);
  let isTaken = false;

  function takeSheets(): void {
    isTaken = true;
    showInPlaceOf(everyPageOf(shownSheets()), sheets);
    if (!redrawn) CMP.n = 1;
    if (!redrawn && CMP.mode === 'paper') setCompareMode('over');
    scaleChanged.emit();
    onInstalled?.();
    endTurn();
  }

  try {
    const sourcePaths = { A: A?.sourcePaths, B: B?.sourcePaths };
    await loadSlots({ A: A ?? null, B: B ?? null }, { redrawn, kept, sourcePaths, onFilled: takeSheets });
    return isTaken;
  } finally {
    endTurn();
  }
}
