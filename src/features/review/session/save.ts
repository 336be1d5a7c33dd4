import { SESSION_EXTENSIONS } from '#core/file-kinds';
import { encodeUtf8 } from '#core/text';
import { CAMState, captureCAMSession } from '#features/cam-workbench';
import { CMP, compareParams, hasNativeDXF } from '#features/compare';
import { captureDXFSession } from '#features/dxf-workbench';
import { markupsForSession } from '#features/markup';
import { saveFile } from '#ui/save-file';
import { unitSystem } from '#ui/unit-system';
import { PRODUCT_NAME } from '#ui/views';
import { DefectState } from '../checklist/state';
import { checksumOf } from './checksum';
import { beginSavingReview } from './unsaved';

const FORMAT_VERSION = '1.1.0';

function settings() {
  const { dx, dy, tol, dpi, minpx, edge } = compareParams;
  const { degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB } = CMP;
  const { mode, tintA, tintB, tintC, opA, opB, opC } = CMP;
  return {
    dx: String(dx),
    dy: String(dy),
    ...{ degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB },
    tolerance: String(tol),
    dpi: String(dpi),
    ...{ mode, tintA, tintB, tintC, opA, opB, opC },
    unitSystem: unitSystem(),
    ipcClass: CAMState.ipcClass,
    minpx,
    edge,
  };
}

/** Only drawings that are being compared go into the file, not whatever else DXF Studio has open. */
function comparedDrawings() {
  const drawings = hasNativeDXF() ? captureDXFSession() : null;
  if (drawings && !CMP.A?.isNativeDXF) Object.assign(drawings, { nameA: '', rawA: null });
  if (drawings && !CMP.B?.isNativeDXF) Object.assign(drawings, { nameB: '', rawB: null });
  return drawings;
}

function sessionText(): string {
  const { names, paths } = CMP;
  const unmatched = [...DefectState.unmatched].filter(([, records]) => records.length > 0);
  const session = {
    app: PRODUCT_NAME,
    version: FORMAT_VERSION,
    timestamp: new Date().toISOString(),
    files: {
      A: names.A || undefined,
      B: names.B || undefined,
      pathA: paths.A,
      pathB: paths.B,
      crcA: checksumOf('A'),
      crcB: checksumOf('B'),
    },
    settings: settings(),
    ignore: CMP.ignore,
    done: CMP.done,
    defects: DefectState.defects,
    defectsByPage: Object.fromEntries(DefectState.byPage),
    ...markupsForSession(),
    dxf: comparedDrawings(),
    cam: captureCAMSession(),
    unmatchedDefects: unmatched.length > 0 ? Object.fromEntries(unmatched) : undefined,
  };
  return JSON.stringify(session, null, 2);
}

export async function saveSessionFile(): Promise<void> {
  const markSaved = beginSavingReview();
  const filters = [{ name: 'Orvane Project', extensions: SESSION_EXTENSIONS }];
  const file = { name: 'review_session.tavrick', bytes: encodeUtf8(sessionText()), filters };
  if (await saveFile(file, { saved: 'Saved project session (.tavrick).' })) markSaved();
}
