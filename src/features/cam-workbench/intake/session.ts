/** A CAM comparison as a review session keeps it: the layers in full, since many of them come out of archives. */

import * as v from 'valibot';
import type { Slot } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, IPC_CLASSES } from '#engines/cam';
import { scaleChanged, tracked } from '#features/compare';
import { showLooseLayers, stagedPicture } from '../sheets/loose-layers';
import type { SheetPage } from '../sheets/page-order';
import { showInPlaceOf } from '../sheets/session';
import { everyPageOf, type Sheets, shownSheets } from '../sheets/sheets';
import { compareStacks } from '../stack/stack-compare';
import { kindOf, looseLayers, setAside, setStacks, stackOf } from '../state/layers';
import { markUnreadable, problemOf } from '../state/readability';
import { CAMState, copySettings, perSlot, setCAMSettings } from '../state/state';

const mils = v.pipe(v.number(), v.finite(), v.minValue(0));
const unitsOverride = v.picklist(['AUTO', 'ENGLISH', 'METRIC']);
const digits = v.custom<`${number}.${number}`>((input) => typeof input === 'string' && /^\d\.\d$/.test(input));

const Settings = v.object({
  unitsOverrideA: unitsOverride,
  unitsOverrideB: unitsOverride,
  renderMode: v.picklist(['fill', 'outline', 'skeleton']),
  mirrorX: v.boolean(),
  autoMirrorBottom: v.boolean(),
  invertPolarity: v.boolean(),
  showOrigin: v.boolean(),
  showDrillRings: v.boolean(),
  pcbTheme: v.picklist(['standard', 'camDark', 'blueCAD', 'matteBlack']),
  ipcClass: v.picklist(IPC_CLASSES),
  zeroSuppression: v.picklist(['AUTO', 'L', 'T', 'D']),
  coordFormat: v.union([v.literal('AUTO'), digits]),
  coordMode: v.picklist(['AUTO', 'A', 'I']),
  stackCompareMode: v.picklist(['multipage', 'composite', 'single']),
  alignmentMode: v.picklist(['origin', 'center', 'autoalign']),
  runDFMOnCompare: v.boolean(),
  customRules: v.object({
    minClearanceMils: mils,
    minTraceWidthMils: mils,
    minAnnularRingMils: mils,
    minDrillDiaMils: mils,
    compareTolMils: mils,
  }),
});

const SavedLayer = v.object({
  name: v.string(),
  path: v.string(),
  text: v.string(),
  enabled: v.boolean(),
  problem: v.optional(v.string()),
});

/** An earlier session does not know every byte, and a file that could not be opened is saved without a checksum. */
const knownChecksum = v.pipe(
  v.nullish(v.number(), null),
  v.transform((crc32) => crc32 ?? Number.NaN),
);

const SavedSetAside = v.array(
  v.object({ name: v.string(), path: v.optional(v.string()), crc32: knownChecksum, wasLayer: v.optional(v.boolean()) }),
);

const position = v.pipe(v.number(), v.safeInteger(), v.minValue(0));

export const CAMSessionSchema = v.object({
  settings: Settings,
  activeLayerIndex: position,
  /** False for layers that were opened one by one. */
  stacked: v.boolean(),
  layers: v.pipe(
    v.object({ A: v.array(SavedLayer), B: v.array(SavedLayer) }),
    v.check(({ A, B }) => A.length + B.length > 0, 'Expected at least one layer'),
  ),
  /** What came with the layers and is none of them, or no longer. */
  setAside: v.optional(v.object({ A: SavedSetAside, B: SavedSetAside })),
  /** What the session's page numbers stand for, the absent pages too: each by the positions of its layers. */
  pages: v.optional(v.array(v.object({ A: v.array(position), B: v.array(position), isComposite: v.boolean() })), []),
});

type CAMSession = v.InferOutput<typeof CAMSessionSchema>;

function savedLayer(layer: CAMLayerEntry): v.InferOutput<typeof SavedLayer> {
  const { name, path, text, enabled } = layer;
  return { name, path, text, enabled, problem: problemOf(layer) };
}

/** Other files may have been staged since, by a script or a setup that is still open; the review is of what is shown. */
function reviewedLayers({ layout, pages }: Sheets, slot: Slot): CAMLayerEntry[] {
  const shown = pages.flatMap((page) => page[slot]);
  const held = layout === 'loose' ? Object.values(looseLayers[slot]) : stackOf(slot);
  const ids = new Set([...held, ...Object.values(looseLayers.A)].map(({ id }) => id));
  return shown.every(({ id }) => ids.has(id)) ? held : shown;
}

/** Nothing unless the slots show the user's CAM layers; the sample board is made anew instead. */
export function captureCAMSession(): CAMSession | undefined {
  const sheets = shownSheets();
  if (!sheets || stagedPicture()) return undefined;
  const stacked = sheets.layout !== 'loose';
  const layers = perSlot((slot) => reviewedLayers(sheets, slot));
  const positionsOn = (page: SheetPage) =>
    perSlot((slot) => page[slot].map((layer) => layers[slot].indexOf(layer)).filter((at) => at >= 0));
  return {
    settings: copySettings(v.keyof(Settings).options),
    activeLayerIndex: CAMState.activeLayerIndex,
    stacked,
    layers: perSlot((slot) => layers[slot].map(savedLayer)),
    setAside: perSlot((slot) => [...setAside[slot]]),
    pages: everyPageOf(sheets).map((page) => ({ ...page, ...positionsOn(page) })),
  };
}

function restoredLayer({ enabled, problem, ...file }: v.InferOutput<typeof SavedLayer>, index: number): CAMLayerEntry {
  const layer = { ...CAMJobStack.createLayerEntry(file, index), enabled };
  if (problem) markUnreadable(layer, problem);
  return layer;
}

/** Answers whether the slots now show the session's layers. */
export function restoreCAMSession(session: CAMSession): Promise<boolean> {
  const { settings, activeLayerIndex, stacked, layers } = session;
  const restored = perSlot((slot) => layers[slot].map(restoredLayer));
  const loose = perSlot((slot) => Object.fromEntries(restored[slot].map((layer) => [kindOf(layer), layer])));
  if (stacked) setStacks(restored);
  else setStacks({ A: [], B: [] }, loose);
  Object.assign(setAside, session.setAside);
  setCAMSettings(settings);
  CAMState.activeLayerIndex = activeLayerIndex;
  return tracked(stacked ? compareStacks({ quiet: true }) : showLooseLayers());
}

/** Once the session's review is in place: the layers were paired anew, and need not have come out in its order. */
export function followSessionPages({ pages }: CAMSession): void {
  const sheets = shownSheets();
  if (!sheets) return;
  const layersAt = (positions: Record<Slot, number[]>) =>
    perSlot((slot) => positions[slot].flatMap((at) => stackOf(slot).at(at) ?? []));
  showInPlaceOf(
    pages.map((page) => ({ ...page, ...layersAt(page) })),
    sheets,
  );
  scaleChanged.emit();
}
