/** Keeps the CAM state in step with what happens to the Compare slots. */
import { crossed, otherSlot, SLOTS, type Slot } from '#core/slots';
import type { CAMLayerEntry } from '#engines/cam';
import { CMP, type DocumentChange, hasDocument, renumberPages, scaleChanged } from '#features/compare';
import { callOffRuns } from '../stack/run';
import { exchangeRevisions, heldLayers, type SetAsideFile, setAside, setStacks } from '../state/layers';
import { type CAMLayerCompareStat, CAMState, camChanged, perSlot } from '../state/state';
import { type PageContent, reorderPages } from './page-order';
import { everyPageOf, type Sheets, setShownSheets, shownSheets } from './sheets';

export function endCAMSession(): void {
  const wasActive = CAMState._isActiveCAMSession;
  callOffRuns();
  CAMState.lastDFMViolations = [];
  setShownSheets(null);
  setStacks({ A: [], B: [] });
  if (wasActive) scaleChanged.emit();
}

/** What lies on the `earlier` pages stays with their layers, whichever number those have on these sheets. */
export function showInPlaceOf(earlier: readonly PageContent[], sheets: Sheets): void {
  const { absent, numbers = [] } = reorderPages(earlier, everyPageOf({ ...sheets, absent: [] })) ?? {};
  setShownSheets({ ...sheets, absent });
  if (numbers.some((number, index) => number !== index + 1)) renumberPages((page) => numbers[page - 1] ?? page);
}

/** A closed revision must not come back with the next redraw. */
function dropRevision(slot: Slot): void {
  CAMState.lastDFMViolations = CAMState.lastDFMViolations.filter((alert) => alert.slot !== slot);
  setStacks({ [slot]: [] });
}

/** A board may stay in its slot when the other one takes a document of another kind. */
const boardsDrawn = new WeakMap<object, { layers: CAMLayerEntry[]; beside: readonly SetAsideFile[] }>();

const boardInSlot = (slot: Slot) => boardsDrawn.get(CMP[slot] ?? {});

/** The content of the board that a slot shows, layer by layer. It is known as soon as the slot holds the board. */
export const boardText = (slot: Slot): string | undefined =>
  boardInSlot(slot)
    ?.layers.map(({ text }) => text)
    .join('');

/** Call with each document that is drawn from the layers that its revision holds now. */
export const noteDrawn = (document: object, slot: Slot): void =>
  void boardsDrawn.set(document, { layers: heldLayers(slot), beside: setAside[slot] });

/** Call before files are staged: a board that is still shown is to be compared with them, and not to make way. */
export function recallBoards(): void {
  if (SLOTS.some((slot) => heldLayers(slot).length > 0)) return;
  setStacks(perSlot((slot) => boardInSlot(slot)?.layers ?? []));
  Object.assign(
    setAside,
    perSlot((slot) => boardInSlot(slot)?.beside ?? []),
  );
}

export function followDocuments({ slots, newSources }: DocumentChange): void {
  if (slots.some(boardInSlot)) return;
  const isActive = CAMState._isActiveCAMSession;
  if (slots.some((slot) => CMP[slot])) {
    if (newSources || isActive) endCAMSession();
  } else if (isActive) {
    if (hasDocument()) slots.forEach(dropRevision);
    else endCAMSession();
  }
}

const crossedStat = (stat: CAMLayerCompareStat): CAMLayerCompareStat => ({
  ...stat,
  nameA: stat.nameB,
  nameB: stat.nameA,
  addedCount: stat.removedCount,
  removedCount: stat.addedCount,
  regions: stat.regions.map((region) => ({
    ...region,
    kind: region.kind === 'r' ? 'a' : 'r',
    sa: region.sb,
    sb: region.sa,
    features: region.features.map(({ words, ...feature }) => ({
      ...feature,
      words: words && { shown: words.swapped, swapped: words.shown },
    })),
  })),
  statedChanges: stat.statedChanges.map(({ subject, a, b }) => ({ subject, a: b, b: a })),
});

export function followSwap(): void {
  callOffRuns();
  exchangeRevisions();
  CAMState.lastDFMViolations = CAMState.lastDFMViolations.map((alert) => ({
    ...alert,
    slot: alert.slot && otherSlot(alert.slot),
  }));
  const sheets = shownSheets();
  if (!sheets) return;
  setShownSheets({
    layout: sheets.layout,
    framing: { ...sheets.framing, offsets: crossed(sheets.framing.offsets) },
    pages: sheets.pages.map(crossed),
    stats: sheets.stats.map(crossedStat),
    boardsLieApart: sheets.boardsLieApart,
    isCounted: sheets.isCounted,
    reading: { ...sheets.reading, options: crossed(sheets.reading.options) },
    absent: sheets.absent?.map((page) => ({ ...page, ...crossed(page) })),
    stacks: sheets.stacks && crossed(sheets.stacks),
  });
}

/** With a page for each pair, the pair on screen is the active one. */
export function followPage(): void {
  const sheets = shownSheets();
  const index = CMP.n - 1;
  if (sheets?.layout !== 'pairs' || sheets.pages.length < 2 || index === CAMState.activeLayerIndex) return;
  CAMState.activeLayerIndex = index;
  camChanged.emit();
}
