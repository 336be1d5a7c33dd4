import { crc32 } from '#core/hash';
import { SLOTS, type Slot } from '#core/slots';
import { loadErrors, tracked } from '../analysis/activity';
import { clearRenderCache } from '../analysis/cache';
import { closeOtherPdfs } from '../analysis/painters';
import { dropScanResults } from '../analysis/scan';
import { blankSheet, forgetFraming, refreshPage } from '../analysis/show';
import { documentsChanged, jobBegun } from '../events';
import { CompareHistory } from '../history/history';
import { JobWatch } from '../new-job';
import { compareParams } from '../params';
import { returnToPreferences } from '../settings';
import { setCompareMode } from '../sheet/mode';
import { areTurnedAlike, CMP, hasDocument, hasPair } from '../state';
import { setCompareStatus } from '../status';
import { turnOffPointerTools } from '../tool-session';
import type { CompareSlotDocument } from './document';
import { compareDrawnAnew, exchangeSlots } from './exchange';
import { mayReplaceSlots } from './guards';
import { showsDarkSheets } from './sessions';

export interface SlotContent {
  document: CompareSlotDocument;
  name: string;
  path?: string;
  bytes?: Uint8Array;
}

/** `null` empties a slot; one that is not named stays as it is. */
export type SlotContents = Partial<Record<Slot, SlotContent | null>>;

export interface LoadOptions {
  /**
   * The same source files, only drawn again. The page, the view, the alignment, the review marks, the ignore zones and
   * the undo history all stay.
   */
  redrawn?: boolean;
  /** Slots that get the same drawing again, while other sources arrive beside it. */
  kept?: readonly Slot[];
  /** For pages that are drawn from several files, so that the recent list can open them all again. */
  sourcePaths?: Partial<Record<Slot, readonly string[]>>;
  /** More is about to be loaded before anything is compared. */
  skipStart?: boolean;
  /** Runs as soon as the slots hold the documents, before anything is compared. */
  onFilled?(): void;
}

const job = new JobWatch();

/** What each document shows. It stays the same when it is drawn again, or opened again. */
const drawings = new WeakMap<CompareSlotDocument, object>();
let drawingsByContent = new Map<string, object>();

function drawingFrom(bytes: Uint8Array): object {
  const content = `${bytes.length} ${crc32(bytes)}`;
  const drawing = drawingsByContent.get(content) ?? {};
  drawingsByContent.set(content, drawing);
  return drawing;
}

/** Call before the slots change, and the answer afterwards. It says whether a new job begins. */
function watchDrawings(kept: readonly Slot[]): () => boolean {
  const earlier = { A: CMP.A, B: CMP.B };
  const drawingIn = (slot: Slot): object[] => {
    const [document, bytes] = [CMP[slot], CMP.rawBytes[slot]];
    if (!document) return [];
    const same = kept.includes(slot) ? earlier[slot] : null;
    const drawing = drawings.get(document) ?? (same && drawings.get(same)) ?? (bytes ? drawingFrom(bytes) : {});
    drawings.set(document, drawing);
    return [drawing];
  };
  return () => {
    const present = SLOTS.map(drawingIn);
    const ends = job.follow(present);
    // The next job asks only for its own.
    if (ends) drawingsByContent = new Map([...drawingsByContent].filter(([, one]) => present.flat().includes(one)));
    return ends;
  };
}

/**
 * Where the drawings lay on each other has no meaning for the new ones, even in the same job. How both were turned is how
 * the user looks at the sheets, and a new one comes turned like the other.
 */
function startAfresh(slots: readonly Slot[], isNewJob: boolean): void {
  const keepsTurn = !isNewJob && areTurnedAlike();
  for (const slot of slots) {
    CMP[`rot${slot}`] = 0;
    if (keepsTurn) continue;
    CMP[`deg${slot}`] = 0;
    CMP[`mirrorX${slot}`] = false;
    CMP[`mirrorY${slot}`] = false;
  }
  Object.assign(compareParams, { dx: 0, dy: 0 });
  Object.assign(CMP, { n: 1, ownPlaces: {} });
  if (isNewJob) CMP.ignore = [];
  forgetFraming();
  CompareHistory.clear();
}

/** Fills and empties slots at once, so that nobody meets half of a pair. Nothing is compared yet. */
export function fillSlots(
  contents: SlotContents,
  { redrawn = false, kept = redrawn ? SLOTS : [] }: LoadOptions = {},
  isClosed = false,
): void {
  const slots = SLOTS.filter((slot) => contents[slot] || (contents[slot] === null && CMP[slot]));
  if (slots.length === 0) return;
  const previous = { A: CMP.A, B: CMP.B };
  const beginsJob = watchDrawings(kept);
  for (const slot of slots) {
    const content = contents[slot];
    CMP[slot] = content?.document ?? null;
    CMP.names[slot] = content?.name ?? '';
    CMP.paths[slot] = content?.path ?? '';
    CMP.rawBytes[slot] = content?.bytes ?? null;
    loadErrors.delete(slot);
  }
  CMP.gen++;
  dropScanResults();
  blankSheet();
  clearRenderCache();
  closeOtherPdfs([CMP.A, CMP.B]);
  for (const slot of slots) if (previous[slot] !== CMP[slot]) void previous[slot]?.destroy();
  const renewed = slots.filter((slot) => !redrawn || !CMP[slot]);
  const isNewJob = beginsJob();
  if (renewed.length > 0) startAfresh(isNewJob ? SLOTS : renewed, isNewJob);
  if (isNewJob) {
    turnOffPointerTools();
    returnToPreferences();
    jobBegun.emit();
  }
  const scaled = previous.A ? 'A' : 'B';
  const [before, after] = [previous[scaled], CMP[scaled]];
  const keepsScale = kept.includes(scaled) && after !== null && before?.picture?.dpi === after.picture?.dpi;
  const endsScale = slots.includes(scaled) && before !== null && !keepsScale;
  documentsChanged.emit({ slots, newSources: renewed.length > 0, endsScale, isClosed });
}

/** A mode left over from other drawings would hide the differences, or show paper as a board. */
function chooseFittingMode(): void {
  if (CMP.curtain.active) return;
  const natural = showsDarkSheets() ? 'over' : 'paper';
  const showsOneSide = CMP.mode === 'A' || CMP.mode === 'B';
  if (CMP.mode === 'over' || (showsOneSide && hasPair())) setCompareMode(natural);
}

/** Compares the slots, or previews the only one that is loaded. */
export async function start({ redrawn = false }: LoadOptions = {}): Promise<void> {
  if (!redrawn) chooseFittingMode();
  await refreshPage();
}

/** Closes a slot for the user. What the other slot holds is previewed. */
export async function emptySlot(slot: Slot): Promise<void> {
  if (!CMP[slot] || !(await mayReplaceSlots([slot]))) return;
  fillSlots({ [slot]: null }, {}, true);
  setCompareStatus(`Closed Rev ${slot}.`);
  await tracked(start());
}

export async function swapSlots(): Promise<void> {
  if (!hasDocument()) return;
  CompareHistory.push('Swap A and B');
  exchangeSlots();
  await compareDrawnAnew();
}
