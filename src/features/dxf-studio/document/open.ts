import { messageOf } from '#core/errors';
import { SLOTS, type Slot } from '#core/slots';
import {
  currentEntityDiff,
  type DXFFile,
  DXFState,
  mayReplaceDXFSlots,
  notShownNotice,
  placeDrawings,
  readDXFFile,
  type SlotContents,
  slotsReplacedBy,
} from '#features/dxf-workbench';
import { addRecent } from '#platform/recent-files';
import { yieldToEventLoop } from '#platform/scheduling';
import { inputPause } from '#ui/held-input';
import { isAnswerAwaited } from '#ui/modal';
import { whileBusy } from '#ui/progress';
import { zoomExtents } from '../view/zoom';
import { dropPicks, firstLayerInUse, setActiveSlot } from './active-drawing';
import { ensureStandardBlocksOnParser } from './builtin-blocks';
import { announce } from './command-log';
import { refreshAllUI } from './events';
import { StudioState, type ViewMode } from './state';

/** A file from the open dialog, a page `File`, or a script's record with the text or the bytes. */
export interface OpenedFile {
  name?: string;
  path?: string | null;
  text?: string | (() => Promise<string>);
  bytes?: Uint8Array | (() => Promise<Uint8Array>);
  data?: Uint8Array;
  arrayBuffer?(): Promise<ArrayBuffer>;
}

async function contentOf(file: OpenedFile): Promise<Pick<DXFFile, 'text' | 'bytes'> | null> {
  if (typeof file.text === 'string') return { text: file.text };
  const bytes = typeof file.bytes === 'function' ? undefined : (file.bytes ?? file.data);
  if (bytes) return { bytes };
  if (file.arrayBuffer) return { bytes: new Uint8Array(await file.arrayBuffer()) };
  return file.text ? { text: await file.text() } : null;
}

/** Nothing for a file without content. Throws when it is no ASCII DXF. */
async function readInto(slot: Slot, file: OpenedFile) {
  const content = await contentOf(file);
  if (!content) return null;
  await yieldToEventLoop();
  const read = readDXFFile({ ...content, name: file.name || 'Drawing.dxf', path: file.path }, slot);
  ensureStandardBlocksOnParser(read.drawing);
  return read;
}

/** False when the user would rather keep unsaved work. */
async function install(contents: SlotContents, viewMode: ViewMode): Promise<boolean> {
  // What is being answered concerns the drawing that is still on screen.
  if (isAnswerAwaited()) await inputPause();
  if (!(await mayReplaceDXFSlots(slotsReplacedBy(contents)))) return false;
  await whileBusy(async () => {
    await yieldToEventLoop();
    DXFState._isActiveDXFSession = true;
    placeDrawings(contents);
    for (const slot of SLOTS) addRecent(contents[slot]?.name ?? '', contents[slot]?.path, slot);
    StudioState.viewMode = viewMode;
    dropPicks();
    // Under the veil, rather than in the first frame.
    if (viewMode === 'overlay') currentEntityDiff();
  });
  return true;
}

async function openOne(file: OpenedFile, slot: Slot): Promise<void> {
  const read = await whileBusy(() => readInto(slot, file));
  if (!read || !(await install({ [slot]: read }, 'single'))) return;
  const { drawing, name } = read;
  setActiveSlot(slot);
  StudioState.currentLayer = firstLayerInUse(drawing);
  refreshAllUI();
  zoomExtents();
  const counts = `${drawing.entities.length} entities, ${drawing.layers.size} layers`;
  announce(
    `Opened AutoCAD DXF "${name}" (${counts}, units: ${drawing.unitName.toUpperCase()}).`,
    `Loaded ${name} (${counts}).`,
    notShownNotice(drawing),
  );
}

async function openPair(first: OpenedFile, second: OpenedFile): Promise<void> {
  const [A, B] = await whileBusy(async () => [await readInto('A', first), await readInto('B', second)]);
  if (!A || !B || !(await install({ A, B }, 'overlay'))) return;
  refreshAllUI();
  zoomExtents();
  announce(
    `Loaded ${A.name} (Rev A) & ${B.name} (Rev B) for Native Vector Compare.`,
    `Loaded ${A.name} & ${B.name} into DXF Studio.`,
    notShownNotice(B.drawing) || notShownNotice(A.drawing),
  );
}

/** One file opens into `slot`, else into the active one; of several, the first two become Rev A and Rev B. */
export async function handleDroppedFiles(files?: ArrayLike<OpenedFile> | null, slot?: Slot | null): Promise<void> {
  if (!files) return;
  try {
    if (files.length > 1) await openPair(files[0], files[1]);
    else if (files.length === 1) await openOne(files[0], slot === 'A' || slot === 'B' ? slot : StudioState.activeSlot);
  } catch (error) {
    announce(`Could not open DXF file: ${messageOf(error)}`);
  }
}
