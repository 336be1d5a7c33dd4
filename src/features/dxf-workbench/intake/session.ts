/** The drawings of a review session, and of a run that may not ask anything. */

import { messageOf } from '#core/errors';
import { SLOTS, type Slot } from '#core/slots';
import { type DXFEntityDiff, type DXFParser, layersAsRead } from '#engines/dxf';
import { renderDXFSheet, reRenderActiveDXFLayers } from '../sheet/render';
import { setDXFSettings } from '../state/changes';
import { isUnsaved, markUnsaved, recordOf, writeDrawing } from '../state/drawing-record';
import { currentEntityDiff } from '../state/entity-diff';
import { setLayerStates, syncLayerSetsFromParsers } from '../state/layers';
import type { DXFFile } from '../state/slots';
import { type AlignmentMode, DXFState, defaultTolerance, drawingIn, loadedDrawings } from '../state/state';
import { loadDXFFiles, type SlotFiles, UnreadableDXF } from './load';

/** As a session file stores it. */
export interface DXFSession {
  nameA: string;
  nameB: string;
  rawA: string | null;
  rawB: string | null;
  /** The slots whose text is in no file but the session's. */
  unsaved: Slot[];
  compareTol: number;
  /** Somebody chose the tolerance. Not in sessions of version 1.1.0. */
  isTolChosen?: boolean;
  alignmentMode: AlignmentMode;
  hiddenLayers: string[];
  frozenLayers: string[];
  lockedLayers: string[];
  comparedLayers: string[];
  ignoreLockedLayers: boolean;
  ignoreText: boolean;
  ignoreDimensions: boolean;
}

/** A review is noted at each of its changes, and a large drawing takes long to write. */
const written = new WeakMap<DXFParser, { revision: number; content: string }>();

/** The layer lists carry the switches, so a drawing is stored with those of its file; unedited, as that very file. */
function storedText(drawing: DXFParser | null): string | null {
  if (!drawing) return null;
  const { revision, text } = recordOf(drawing);
  if (revision === 0 && text) return text.content;
  const known = written.get(drawing);
  if (known?.revision === revision) return known.content;
  const content = writeDrawing(drawing, layersAsRead(drawing));
  written.set(drawing, { revision, content });
  return content;
}

/** Nothing when no drawing is open. */
export function captureDXFSession(): DXFSession | null {
  if (loadedDrawings().length === 0) return null;
  const { parsedA, parsedB, nameA, nameB, compareTol, alignmentMode } = DXFState;
  return {
    nameA: parsedA ? nameA : '',
    nameB: parsedB ? nameB : '',
    rawA: storedText(parsedA),
    rawB: storedText(parsedB),
    unsaved: SLOTS.filter((slot) => isUnsaved(drawingIn(slot))),
    compareTol,
    isTolChosen: DXFState.chosenTol !== null,
    alignmentMode,
    hiddenLayers: [...DXFState.hiddenLayers],
    frozenLayers: [...DXFState.frozenLayers],
    lockedLayers: [...DXFState.lockedLayers],
    comparedLayers: [...DXFState.comparedLayers],
    ignoreLockedLayers: DXFState.ignoreLockedLayers,
    ignoreText: DXFState.ignoreText,
    ignoreDimensions: DXFState.ignoreDimensions,
  };
}

/** It was 0.05 mm, under which a hole could grow by a tenth unseen. */
const isFormerDefault = (tolerance: number): boolean => Math.abs(tolerance / defaultTolerance() - 25) < 1e-6;

/** Without a list of its own, a session leaves that switch as the drawings have it. */
function restoreLayers({ hiddenLayers, frozenLayers, lockedLayers, comparedLayers }: Partial<DXFSession>): void {
  const changes = syncLayerSetsFromParsers().map(({ name }) => {
    const visible = hiddenLayers && !hiddenLayers.includes(name);
    return [name, { visible, frozen: frozenLayers?.includes(name), locked: lockedLayers?.includes(name) }] as const;
  });
  setLayerStates(changes);
  DXFState.comparedLayers = new Set(comparedLayers);
}

/**
 * Fills both slots from a session and shows them. Answers false, with nothing changed, when the user keeps unsaved work
 * instead; throws, likewise, when a text is no DXF. The document in the `kept` slot stays, to be compared with.
 */
export async function restoreDXFSession(session: Partial<DXFSession>, kept?: Slot): Promise<boolean> {
  const fileOf = (name?: string, text?: string | null): DXFFile | null => (text ? { name, text } : null);
  const files: SlotFiles = { A: fileOf(session.nameA, session.rawA), B: fileOf(session.nameB, session.rawB) };
  if (kept) delete files[kept];
  const earlier = loadedDrawings();
  if (!(await loadDXFFiles(files))) return false;
  for (const drawing of (session.unsaved ?? []).map(drawingIn)) {
    // One that was open already is as in its file.
    if (drawing && !earlier.includes(drawing)) markUnsaved(drawing);
  }
  restoreLayers(session);
  const { compareTol: stored = 0, isTolChosen = !isFormerDefault(stored) } = session;
  // The default is nobody's choice, and must not be handed on to the next pair as one.
  const compareTol = isTolChosen ? stored : 0;
  const { alignmentMode = 'origin' } = session;
  const { ignoreLockedLayers = false, ignoreText = false, ignoreDimensions = false } = session;
  setDXFSettings({ compareTol, alignmentMode, ignoreLockedLayers, ignoreText, ignoreDimensions });
  await reRenderActiveDXFLayers();
  return true;
}

/** Compares two files on the Compare sheet with the default layers and no layer dialog. Throws on any failure. */
export async function compareDXFPair(revA: DXFFile, revB: DXFFile): Promise<DXFEntityDiff> {
  const loaded = await loadDXFFiles({ A: revA, B: revB }).catch((error) => {
    throw error instanceof UnreadableDXF ? new Error(`Could not open ${error.fileName}: ${messageOf(error)}`) : error;
  });
  if (loaded) await renderDXFSheet();
  const diff = loaded && currentEntityDiff();
  if (!diff) throw new Error('The open drawings have unsaved changes and were kept.');
  return diff;
}
