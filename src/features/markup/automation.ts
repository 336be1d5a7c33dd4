/*
 * Collects the operations that scripts may call on the markup tools and hands them out as one
 * object. The caller of `markupAutomation` decides where that object is put. Most entries are the
 * tools' own functions under a script name, while two merely emit an event to which other code
 * listens. `QV_MEASURE` is not copied: the live state object itself gains the extra members, so a
 * script and the tools share one state.
 */
import { createMeasureEngine } from '#engines/measure';
import { painted, scaleChanged } from '#features/compare';
import { FiducialAligner } from './fiducial/aligner';
import { editCompareAnnotation } from './notes/edit-dialogs';
import { renderSingleAnnotation } from './paint/overlay';
import { snapIndex } from './pointer/snap';
import { reformatAllMeasurementAnnotations, syncNativeCalibratorScale } from './scale/calibration';
import { findCompareAnnotationAt } from './sheet';
import { QV_MEASURE, settingsStore } from './state';
import { toolCancel, toolDone, toolOff, toolRewind } from './tools/save-points';
import { setActiveTool } from './tools/selection';
import { eraseCompareAt } from './tools/stroke';
import { setCompareToolSize, updateCompareToolOptionsUI } from './tools/style';

/** Scripts find the tools' operations and the snap index on the state object itself. */
const stateForScripts = () =>
  Object.assign(Object.defineProperty(QV_MEASURE, 'osnap', { get: snapIndex }), {
    setTool: setActiveTool,
    toolDone,
    toolCancel,
    toolRewind,
    toolOff,
    hitAt: findCompareAnnotationAt,
    editAnnotation: editCompareAnnotation,
    renderSingleAnnotation,
  });

/**
 * Each call makes a new measure engine from the same `settingsStore`, but extends and returns the
 * same `QV_MEASURE`.
 */
export const markupAutomation = () => ({
  FiducialAligner,
  MeasureEngine: createMeasureEngine(settingsStore),
  QV_MEASURE: stateForScripts(),
  // Paints nothing itself; it runs the listeners that wait for a finished paint.
  qvAfterPaint: () => painted.emit(),
  qvEraseCompareAt: eraseCompareAt,
  qvReformatMeasurements: reformatAllMeasurementAnnotations,
  qvSetActiveTool: setActiveTool,
  qvSetCompareToolSize: setCompareToolSize,
  qvSyncNativeCalibrator: syncNativeCalibratorScale,
  qvToolCancel: toolCancel,
  qvToolDone: toolDone,
  qvToolOff: toolOff,
  qvToolRewind: toolRewind,
  // Emits the event of a changed scale, and whatever listens to it does the updating.
  qvUpdateCalBadge: () => scaleChanged.emit(),
  qvUpdateCompareToolOptionsUI: updateCompareToolOptionsUI,
});
