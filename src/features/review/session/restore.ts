import type { NativeFile } from '#bridge/native';
import { messageOf } from '#core/errors';
import { isSessionName, SESSION_EXTENSIONS } from '#core/file-kinds';
import { decodeUtf8 } from '#core/text';
import { DEFAULT_COLORS, type InkColors } from '#engines/raster';
import { followSessionPages, setIPCClass } from '#features/cam-workbench';
import {
  CMP,
  CompareHistory,
  compareParams,
  hasDocument,
  qvRedrawOverlay,
  refreshPage,
  setCompareColors,
  setCompareMode,
  shownPage,
  storeAnalysisSettings,
  zonesOnPresentFit,
} from '#features/compare';
import { UnreadableDXF } from '#features/dxf-workbench';
import { reformatAllMeasurementAnnotations, restoreMarkups, withdrawApprovals } from '#features/markup';
import { native } from '#platform/native';
import { addRecent } from '#platform/recent-files';
import { showToast } from '#ui/toast';
import { setUnitSystem } from '#ui/unit-system';
import { setView } from '#ui/views';
import { clearAllPages, restoreRecords } from '../checklist/listing';
import { type DefectRecord, isCleared } from '../checklist/record';
import { renderChecklist } from '../checklist/state';
import { bringUpDrawings, type Footing } from './drawings';
import { parseSession, type Session, savedRecords } from './format';
import { hasResizedPictures, onPresentPages } from './picture-sizes';
import { beginReplacingReview } from './set-aside';
import { markReviewSaved } from './unsaved';

const LONG_NOTICE_MS = 8000;

type Tints = Pick<InkColors, 'tintA' | 'tintB' | 'tintC'>;

const shownTints = (): Tints => ({ tintA: CMP.tintA, tintB: CMP.tintB, tintC: CMP.tintC });

/** Colours are the user's, so a session only borrows their place. */
let borrowed: { own: Tints; given: Tints } | undefined;

function borrowTints(given: Tints): void {
  borrowed = { own: borrowed?.own ?? shownTints(), given };
  setCompareColors(given);
}

/** Unless the user has chosen others since. */
export function returnTints(): void {
  if (borrowed && JSON.stringify(borrowed.given) === JSON.stringify(shownTints())) setCompareColors(borrowed.own);
  borrowed = undefined;
}

function applySettings(settings: NonNullable<Session['settings']>, keepsRules: boolean): void {
  const { dx, dy, nudgeDpi, dpi, tolerance: tol, minpx, edge, mode, unitSystem, ipcClass } = settings;
  const { degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB, opA, opB, opC } = settings;
  storeAnalysisSettings({ dx, dy, nudgeDpi, dpi, tol, minpx, edge });
  Object.assign(CMP, { degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB });
  const { tintA, tintB, tintC } = DEFAULT_COLORS;
  borrowTints({
    tintA: settings.tintA ?? tintA,
    tintB: settings.tintB ?? tintB,
    tintC: settings.tintC ?? tintC,
  });
  setCompareColors({ opA, opB, opC });
  if (mode) setCompareMode(mode);
  if (unitSystem) setUnitSystem(unitSystem, true);
  if (ipcClass && !keepsRules) setIPCClass(ipcClass);
}

const reopened = (records: DefectRecord[]): DefectRecord[] =>
  records.map((record) => ({
    ...record,
    status: isCleared(record.status) ? 'Open' : record.status,
    _reviewed: undefined,
  }));

/** An approval was given to what the files showed then; in any other file the same place may show something else. */
function applyChecklist(session: Session, footing: Footing): void {
  if (!session.done && !session.defects && !session.defectsByPage) return;
  const trusted = (records: DefectRecord[]) => (footing === 'own' ? records : reopened(records));
  clearAllPages();
  for (const [page, { listed, unmatched }] of savedRecords(session)) {
    restoreRecords(page, trusted(listed), trusted(unmatched));
  }
}

function apply(session: Session, footing: Footing): void {
  if (session.settings) applySettings(session.settings, Boolean(session.cam));
  if (session.ignore) CMP.ignore = zonesOnPresentFit(session.ignore);
  CMP.ownPlaces = session.scannedPages ?? {};
  restoreMarkups(session, compareParams.dpi);
  if (footing !== 'own') withdrawApprovals();
  if (hasResizedPictures(session)) reformatAllMeasurementAnnotations(true);
  // Last, for until the next comparison anything that lists the page would match the records to the old regions.
  applyChecklist(session, footing);
  if (session.cam) followSessionPages(session.cam);
  CompareHistory.clear();
  markReviewSaved();
  renderChecklist();
  qvRedrawOverlay();
}

export async function restoreSessionFromText(text: string): Promise<void> {
  let session: Session | undefined;
  try {
    session = parseSession(text);
    const setReviewAside = beginReplacingReview();
    const footing = await bringUpDrawings(session);
    const displaced = footing && setReviewAside();
    if (footing) apply(await onPresentPages(session), footing);
    // Drawings that were loaded for the session are shown even when the user then declined it.
    if (hasDocument() && (footing || !shownPage())) await refreshPage();
    if (!footing) return;
    const defects = [...savedRecords(session).values()].flatMap(({ listed }) => listed);
    const counts = `${defects.length} defects & ${session.annotations?.length ?? 0} markups`;
    const restored = `Session restored: ${counts} loaded.`;
    if (displaced) showToast(`${restored} ${displaced}`, LONG_NOTICE_MS);
    else showToast(restored);
  } catch (error) {
    const isUnreadable = !session || error instanceof UnreadableDXF;
    const failure = isUnreadable ? 'Could not parse session file' : 'Could not restore the session';
    showToast(`${failure}: ${messageOf(error)}`, LONG_NOTICE_MS);
  }
}

export function openSession({ name, path, bytes }: NativeFile): Promise<void> {
  setView('compare');
  // A ".json" file counts as a session only in the session dialog, so the list could not open it again.
  if (isSessionName(name)) addRecent(name, path, null, bytes);
  return restoreSessionFromText(decodeUtf8(bytes));
}

export async function loadSessionFile(): Promise<void> {
  const [file] = await native.openFiles({
    title: 'Open Orvane Pro Session (.tavrick / .orvane)',
    filters: [{ name: 'Orvane Pro Session', extensions: SESSION_EXTENSIONS }],
  });
  if (file) await openSession(file);
}
