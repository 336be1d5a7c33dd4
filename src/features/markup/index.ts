export { markupAutomation } from './automation';
export { pageFingerprint } from './fingerprint';
export { initMarkup } from './init';
export { invalidateSnapIndex, snapSources } from './pointer/snap';
export {
  AnnotationSchema,
  annotationAt,
  boundsOf,
  type CompareAnnotation,
  isOnPage,
  TallyItemSchema,
} from './records/annotation';
export { clearMarkups, deleteAnnotation, hasRedactions, NOT_REDACTED, withdrawApprovals } from './records/edits';
export { resizedAnnotation } from './records/resized';
export { markupsForSession, restoreMarkups } from './records/session';
export { setAnnotationText, setBadgeText } from './records/typed-text';
export { reformatAllMeasurementAnnotations } from './scale/calibration';
export { redactionsOn } from './sheet';
export { markupsChanged, QV_MEASURE, type ToolName, toolChanged } from './state';
