/** Reading DXF files into the slots: all of them or, when one is unreadable or the user says no, none. */

import { messageOf } from '#core/errors';
import { SLOTS, type Slot } from '#core/slots';
import { CMP, fillSlots } from '#features/compare';
import { addRecent } from '#platform/recent-files';
import { yieldToEventLoop } from '#platform/scheduling';
import { qvProgress, unlessCancelled, whileBusy } from '#ui/progress';
import { type DXFFile, placeDrawings, readDXFFile, type SlotContents, slotsReplacedBy } from '../state/slots';
import { drawingIn, hasDrawingPair } from '../state/state';
import { mayReplaceDXFSlots } from '../state/unsaved-guard';

export const DXF_FILTER = { name: 'AutoCAD DXF', extensions: ['dxf'] };

export class UnreadableDXF extends Error {
  constructor(
    readonly fileName: string,
    cause: unknown,
  ) {
    super(messageOf(cause), { cause });
  }
}

/** A slot that is not named stays as it is; `null` empties it. */
export type SlotFiles = Partial<Record<Slot, DXFFile | null>>;

/** Characters or bytes. A smaller file is read before a progress card could be made out. */
const SLOW_FILE_SIZE = 1_000_000;

const READING_PROGRESS = { A: 0.1, B: 0.3 };

function announceReading({ name, text, bytes }: DXFFile, slot: Slot): Promise<void> {
  const size = text?.length ?? bytes?.length ?? 0;
  if (size > SLOW_FILE_SIZE) qvProgress(`Reading ${name || `Rev ${slot}`}`, READING_PROGRESS[slot]);
  return yieldToEventLoop();
}

async function readFiles(files: SlotFiles, signal: AbortSignal): Promise<SlotContents> {
  const contents: SlotContents = {};
  for (const slot of SLOTS) {
    const file = files[slot];
    if (file) await announceReading(file, slot);
    signal.throwIfAborted();
    try {
      contents[slot] = file && readDXFFile(file, slot);
    } catch (error) {
      throw new UnreadableDXF(file?.name ?? '', error);
    }
  }
  return contents;
}

/** Nothing is drawn yet. Answers false when the user keeps unsaved work instead; throws `UnreadableDXF`. */
export async function loadDXFFiles(files: SlotFiles): Promise<boolean> {
  const stop = new AbortController();
  const contents = await whileBusy(() => unlessCancelled(readFiles(files, stop.signal), () => stop.abort()));
  if (!(await mayReplaceDXFSlots(slotsReplacedBy(contents)))) return false;
  placeDrawings(contents);
  for (const slot of SLOTS) {
    const content = contents[slot];
    if (content) addRecent(content.name, content.path, slot, files[slot]?.bytes);
    // What Compare still shows there would be compared with the new drawing.
    if (content === null) fillSlots({ [slot]: null });
  }
  return true;
}

/** Without a named slot a first drawing goes to A, a second to B, and a third starts a new pair. */
export function placeOneFile(file: DXFFile, named: Slot | null): { slot: Slot; files: SlotFiles } {
  if (named) return { slot: named, files: { [named]: file } };
  const completesPair = CMP.A !== null && drawingIn('A') !== null && !hasDrawingPair();
  return completesPair ? { slot: 'B', files: { B: file } } : { slot: 'A', files: { A: file, B: null } };
}

/** A Rev A that is opened over a pair is mostly the next job's. Nobody wants to set it up against the old Rev B. */
export const awaitsRevB = ({ A, B }: SlotFiles): boolean => Boolean(A) && B === undefined && hasDrawingPair();
