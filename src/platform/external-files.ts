/** Where the features say how they take what the shell hands over. */

import type { NativeFile } from '#bridge/native';
import { createEvent } from '#core/events';
import { isCadOrCamName, isSessionName } from '#core/file-kinds';
import type { Slot } from '#core/slots';

export interface IncomingFile extends NativeFile {
  slot: Slot | null;
  /** It was opened together with others, of which the user is at work on one. */
  isBehind?: boolean;
}

type Destination =
  | 'reviewSession'
  /** DXF drawings, CAM layers and archives of them. */
  | 'cadOrCam'
  | 'compareSlot'
  | 'pdfStudio';

/** Shows its own view. Settles once the file is taken in, not when a dialog about it closes: the next file waits. */
type FileOpener = (file: IncomingFile) => Promise<unknown>;

/** Takes both revisions or neither. */
type PairOpener = (revA: NativeFile, revB: NativeFile) => Promise<unknown>;

/** Answers the path of the QA package. Asks nothing but where to save, and throws on any failure. */
type BatchRunner = (revA: NativeFile, revB: NativeFile) => Promise<string>;

const openers = new Map<Destination, FileOpener>();
let pairOpener: PairOpener | undefined;
let batchRunner: BatchRunner | undefined;

/** The program was started for CAM work, and the Compare view is on screen. */
export const camViewRequested = createEvent();

export function setFileOpener(destination: Destination, open: FileOpener): void {
  openers.set(destination, open);
}

export function setPairOpener(open: PairOpener): void {
  pairOpener = open;
}

export function setBatchRunner(run: BatchRunner): void {
  batchRunner = run;
}

function destinationOf({ name, slot }: IncomingFile): Destination {
  if (isSessionName(name)) return 'reviewSession';
  if (isCadOrCamName(name)) return 'cadOrCam';
  return slot ? 'compareSlot' : 'pdfStudio';
}

export async function openIncomingFile(file: IncomingFile): Promise<void> {
  const open = openers.get(destinationOf(file));
  if (!open) throw new Error('No view opens files of this kind.');
  await open(file);
}

export async function openIncomingPair(revA: NativeFile, revB: NativeFile): Promise<void> {
  if (!pairOpener) throw new Error('No view compares files.');
  await pairOpener(revA, revB);
}

export async function compareInBatch(revA: NativeFile, revB: NativeFile): Promise<string> {
  if (!batchRunner) throw new Error('No view runs batch comparisons.');
  return batchRunner(revA, revB);
}
