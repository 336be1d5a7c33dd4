/** The review as a session file holds it. */
import { CAMState, captureCAMSession } from '#features/cam-workbench';
import { CMP, compareParams, hasNativeDXF } from '#features/compare';
import { captureDXFSession } from '#features/dxf-workbench';
import { markupsForSession } from '#features/markup';
import { unitSystem } from '#ui/unit-system';
import { PRODUCT_NAME } from '#ui/views';
import { DefectState } from '../checklist/state';
import { checksumOf } from './checksum';
import { pictureDpi } from './picture-sizes';

const FORMAT_VERSION = '1.1.0';

/**
 * Offsets, tolerance and resolution are written as text, which the session schema accepts as well
 * as numbers. The schema takes nudgeDpi only as a number, so that one must not be turned into
 * text.
 */
function settings() {
  const { tol, dpi, minpx, edge, dx, dy, nudgeDpi } = compareParams;
  const { degA, degB, rotA, rotB, mirrorXA, mirrorYA, mirrorXB, mirrorYB } = CMP;
  const { mode, tintA, tintB, tintC, opA, opB, opC } = CMP;
  return {
    dx: String(dx),
    dy: String(dy),
    nudgeDpi,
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
  // Null when no native DXF is being compared. Otherwise the side whose slot holds something else
  // is blanked in the captured record; on loading, a missing text is what tells that this side has
  // to come from another file.
  const drawings = hasNativeDXF() ? captureDXFSession() : null;
  if (drawings && !CMP.A?.isNativeDXF) Object.assign(drawings, { nameA: '', rawA: null });
  if (drawings && !CMP.B?.isNativeDXF) Object.assign(drawings, { nameB: '', rawB: null });
  return drawings;
}

/** Cheap, for it shares the drawings' texts and the checklist's records. */
export function captureSession() {
  // An empty name is stored as undefined, which JSON leaves out; reading the file back turns a
  // missing name into an empty one.
  const { names, paths } = CMP;
  // Pages whose list has become empty are dropped, and when none remain the whole entry is left
  // out.
  const unmatched = [...DefectState.unmatched].filter(([, records]) => records.length > 0);
  return {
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
      pictureDpiA: pictureDpi('A'),
      pictureDpiB: pictureDpi('B'),
    },
    settings: settings(),
    ignore: CMP.ignore,
    scannedPages: CMP.ownPlaces,
    done: { ...CMP.done },
    defects: DefectState.defects,
    defectsByPage: Object.fromEntries(DefectState.byPage),
    ...markupsForSession(),
    dxf: comparedDrawings(),
    cam: captureCAMSession(),
    unmatchedDefects: unmatched.length > 0 ? Object.fromEntries(unmatched) : undefined,
  };
}

/**
 * Derived from the function, so the type follows any change to what is captured.
 */
export type CapturedSession = ReturnType<typeof captureSession>;
