import type { Slot } from '#core/slots';
import { loadErrors, tracked } from '../analysis/activity';
import { clearRenderCache } from '../analysis/cache';
import { closeOtherPdfs } from '../analysis/painters';
import { dropScanResults } from '../analysis/scan';
import { blankSheet, forgetFraming, refreshPage } from '../analysis/show';
import { documentsChanged } from '../events';
import { CompareHistory } from '../history/history';
import { compareParams } from '../params';
import { setCompareMode } from '../sheet/mode';
import { CMP, hasDocument, hasPair } from '../state';
import { setCompareStatus } from '../status';
import type { CompareSlotDocument, PageGround } from './document';
import { compareSwapped, exchangeSlots } from './exchange';
import { mayReplaceSlots } from './guards';
import { showsDarkSheets } from './sessions';

export interface SlotContent {
  document: CompareSlotDocument | null;
  name: string;
  path: string;
  bytes: Uint8Array | null;
}

export interface LoadOptions {
  /**
   * The same source files, only drawn again. The page, the view, the alignment, the review marks, the ignore zones and
   * the undo history all stay.
   */
  redrawn?: boolean;
  /** Other sources arrive in the other slot alone. */
  keepsSource?: boolean;
  /** For pages that are drawn from several files, so that the recent list can open them all again. */
  sourcePaths?: Partial<Record<Slot, readonly string[]>>;
  /** For pages that the program drew itself. */
  ground?: PageGround;
}

/** What belonged to the drawings that were there before must not be applied to the new ones. */
function startAfresh(slot: Slot): void {
  CMP[`deg${slot}`] = 0;
  CMP[`rot${slot}`] = 0;
  CMP[`mirrorX${slot}`] = false;
  CMP[`mirrorY${slot}`] = false;
  Object.assign(compareParams, { dx: 0, dy: 0 });
  Object.assign(CMP, { n: 1, ignore: [] });
  forgetFraming();
  CompareHistory.clear();
}

/** Puts a document, or none, into a slot. Nothing is compared yet. */
export function installInSlot(
  slot: Slot,
  content: SlotContent,
  skipStart: boolean,
  { redrawn = false, keepsSource = redrawn }: LoadOptions,
): void {
  const previous = CMP[slot];
  CMP[slot] = content.document;
  CMP.names[slot] = content.name;
  CMP.paths[slot] = content.path;
  CMP.rawBytes[slot] = content.bytes;
  CMP.gen++;
  loadErrors.delete(slot);
  dropScanResults();
  blankSheet();
  clearRenderCache();
  closeOtherPdfs([CMP.A, CMP.B]);
  if (previous !== content.document) void previous?.destroy();
  if (!redrawn) startAfresh(slot);
  const isSameSize = previous?.picture?.dpi === content.document?.picture?.dpi;
  const endsScale = previous !== null && !(keepsSource && isSameSize);
  documentsChanged.emit({ slot, name: content.name, newSources: !redrawn, endsScale, skipStart });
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

/** Unloads a slot. What the other slot holds is previewed, unless more is about to be loaded. */
export async function emptySlot(slot: Slot, skipStart = false): Promise<void> {
  if (!CMP[slot] || (!skipStart && !(await mayReplaceSlots([slot])))) return;
  installInSlot(slot, { document: null, name: '', path: '', bytes: null }, skipStart, {});
  setCompareStatus(`Closed Rev ${slot}.`);
  if (!skipStart) await tracked(start());
}

export async function swapSlots(): Promise<void> {
  if (!hasDocument()) return;
  CompareHistory.push('Swap A and B');
  exchangeSlots();
  await compareSwapped();
}
