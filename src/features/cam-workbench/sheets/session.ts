/** Keeps the CAM state in step with what happens to the Compare slots. */
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import type { CAMLayerEntry } from '#engines/cam';
import { CMP, type DocumentChange, hasDocument, renumberPages, scaleChanged } from '#features/compare';
import { callOffRuns } from '../stack/run';
import { exchangeRevisions, heldLayers, setAside, setStacks, stackOf } from '../state/layers';
import { parseActiveLayers } from '../state/parsing';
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

/** The layers of the boards that stayed in their slot when the other one took a document of another kind. */
const boardsBeside = new WeakMap<object, readonly CAMLayerEntry[]>();

function rememberBoardBeside(changed: readonly Slot[]): void {
  for (const slot of SLOTS) {
    const document = CMP[slot];
    if (document && !changed.includes(slot)) boardsBeside.set(document, heldLayers(slot));
  }
}

/** Call before files are staged: a board that is still shown is to be compared with them, and not to make way. */
export function recallBoards(): void {
  if (SLOTS.every((slot) => heldLayers(slot).length === 0))
    setStacks(perSlot((slot) => boardsBeside.get(CMP[slot] ?? {}) ?? []));
}

export function followDocuments({ slots, newSources }: DocumentChange): void {
  if (CAMState._renderingStack) return;
  const isActive = CAMState._isActiveCAMSession;
  if (slots.some((slot) => CMP[slot])) {
    if (isActive) rememberBoardBeside(slots);
    if (newSources || isActive) endCAMSession();
  } else if (isActive) {
    if (hasDocument()) slots.forEach(dropRevision);
    else endCAMSession();
  }
}

const crossed = <T>({ A, B }: Record<Slot, T>): Record<Slot, T> => ({ A: B, B: A });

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
  })),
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
  parseActiveLayers();
  camChanged.emit();
}

const listed = (what: string, names: readonly string[]): string[] =>
  names.length > 0 ? [`${what} (${names.length}): ${names.join(', ')}`] : [];

/** Names the layers that no page shows, and the files beside them whose content the other revision lacks. */
export function layersLeftOut(): string[] {
  const pages = shownSheets()?.pages;
  if (!pages) return [];
  return SLOTS.flatMap((slot) => {
    const drawn = new Set(pages.flatMap((page) => page[slot].map(({ id }) => id)));
    const unticked = stackOf(slot).flatMap(({ id, name }) => (drawn.has(id) ? [] : name));
    const takenOut = setAside[slot].flatMap(({ name, checksum }) => (checksum === undefined ? name : []));
    const known = new Set(setAside[otherSlot(slot)].map(({ checksum }) => checksum));
    const changed = setAside[slot].flatMap(({ name, checksum }) =>
      known.has(checksum) || checksum === undefined ? [] : name,
    );
    return [
      ...listed(`CAM layers of Rev ${slot} not on the sheets`, [...unticked, ...takenOut]),
      ...listed(`Files of Rev ${slot} that are no CAM layers and have no equal in Rev ${otherSlot(slot)}`, changed),
    ];
  });
}
