/*
 * Gathers the measuring tools of the neighbouring modules into one object and does no measuring
 * itself. The calibrator is the one member that needs something from the host, so it alone is
 * adapted here; the rest are passed on as they are. The property names are what callers depend on.
 */
import { CalibrationManager, type KeyValueStore } from './calibration';
import { parseEngineeringDimension } from './dimension-parser';
import { computeDocumentSHA256 } from './fingerprint';
import { FAIManager } from './first-article';
import { buildGDTControlFrameCompartments, GDT_SYMBOLS } from './gdt';
import { applyHomographyPt, computeHomography4Pt } from './homography';
import { drawLeaderCallout } from './leader';
import { OSNAPManager } from './object-snap';
import { calcIPC2141Impedance, calcIPC2152Current } from './pcb-calculators';
import { calc3PointAngle, calc3PointCircle, calcDistance, calcPolygonArea, calcPolylineLength } from './plane-geometry';
import { drawRevisionCloud } from './revision-cloud';
import { drawEngineeringStamp, STAMP_TEMPLATES } from './stamp';
import { TallyManager } from './tally';
import { clampPan, clampZoom } from './zoom';

/** Builds `MeasureEngine`, the library as automation scripts see it. Its calibrators keep their scale in `store`. */
export function createMeasureEngine(store: KeyValueStore) {
  // With `new`, a bound class ignores the null and puts `store` before the caller's arguments, so
  // scripts construct it with none. Instances are ordinary CalibrationManagers that share the one
  // store. A bound class has no `prototype`, so it cannot be extended with `extends`.
  const StoringCalibrationManager: new () => CalibrationManager = CalibrationManager.bind(null, store);
  return {
    CalibrationManager: StoringCalibrationManager,
    clampZoom,
    clampPan,
    OSNAPManager,
    TallyManager,
    calcDistance,
    calcPolylineLength,
    calcPolygonArea,
    drawRevisionCloud,
    drawLeaderCallout,
    computeDocumentSHA256,
    drawEngineeringStamp,
    STAMP_TEMPLATES,
    calc3PointAngle,
    calc3PointCircle,
    parseEngineeringDimension,
    FAIManager,
    GDT_SYMBOLS,
    buildGDTControlFrameCompartments,
    calcIPC2141Impedance,
    calcIPC2152Current,
    computeHomography4Pt,
    applyHomographyPt,
  };
}
