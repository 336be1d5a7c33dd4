/** Putting drawings into the two slots. Nothing here draws or compares. */
import { SLOTS, type Slot } from '#core/slots';
import { DXFParser, decodeDXFBytes } from '#engines/dxf';
import { JobWatch, jobSettings, SETTING_OWNERS } from '#features/compare';
import { announceChange } from './changes';
import { isUneditedCopyOf, rememberText } from './drawing-record';
import { dxfSlotReplaced } from './events';
import { syncLayerSetsFromParsers } from './layers';
import { type DXFSettings, DXFState, drawingIn, INITIAL_DXF_SETTINGS } from './state';

/** A file as the open dialog hands it over, or with its text already decoded; the text wins. */
export interface DXFFile {
  name?: string;
  path?: string | null;
  bytes?: Uint8Array;
  text?: string;
}

export interface SlotDrawing {
  drawing: DXFParser;
  name: string;
  path?: string;
}

/** A slot that is not named stays as it is; `null` empties it. */
export type SlotContents = Partial<Record<Slot, SlotDrawing | null>>;

/** Reads a file meant for a slot, changing nothing yet. Throws when it is no ASCII DXF. */
export function readDXFFile(file: DXFFile, slot: Slot): SlotDrawing {
  const text = file.text ?? decodeDXFBytes(file.bytes);
  const present = drawingIn(slot);
  const drawing = present && isUneditedCopyOf(present, text) ? present : new DXFParser(text).parse();
  rememberText(drawing, text);
  return { drawing, name: file.name || `Rev${slot}.dxf`, path: file.path ?? '' };
}

/** The slots that `placeDrawings` would change: for a new drawing the sample pair goes whole. */
export function slotsReplacedBy(contents: SlotContents): Slot[] {
  const endsSample = DXFState._isSampleDXF && Boolean(contents.A || contents.B);
  return SLOTS.filter((slot) => endsSample || contents[slot] !== undefined);
}

/** Its rules are chosen before the drawings are put on the Compare sheet. */
const job = new JobWatch();

/**
 * Fills or empties slots without asking; see `mayReplaceDXFSlots`. The choice of compared layers starts again from the
 * layer tables.
 */
export function placeDrawings(contents: SlotContents): void {
  const replaced = slotsReplacedBy(contents).map((slot) => ({ slot, previous: drawingIn(slot) }));
  for (const { slot } of replaced) {
    DXFState[`parsed${slot}`] = contents[slot]?.drawing ?? null;
    DXFState[`name${slot}`] = contents[slot]?.name ?? '';
  }
  if (job.follow(SLOTS.map((slot) => [drawingIn(slot) ?? []].flat()))) {
    Object.assign(DXFState, jobSettings<DXFSettings>(SETTING_OWNERS.drawings, INITIAL_DXF_SETTINGS));
    DXFState.layerMapping = {};
  }
  DXFState._isSampleDXF = false;
  DXFState.keptDiff = null;
  DXFState.comparedLayers = new Set();
  syncLayerSetsFromParsers();
  for (const change of replaced) if (change.previous !== drawingIn(change.slot)) dxfSlotReplaced.emit(change);
  announceChange('slot');
}

export function exchangeDrawings(): void {
  const { parsedA, parsedB, nameA, nameB } = DXFState;
  Object.assign(DXFState, { parsedA: parsedB, parsedB: parsedA, nameA: nameB, nameB: nameA });
  announceChange('swap');
}
