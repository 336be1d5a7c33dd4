export { markupAutomation } from './automation';
export { FiducialAligner } from './fiducial/aligner';
export { pageFingerprint } from './fingerprint';
export { initMarkup } from './init';
export { invalidateSnapIndex, type SnapSource, snapSources } from './pointer/snap';
export {
  type AnnotationKind,
  type AnnotationOf,
  AnnotationSchema,
  annotationAt,
  annotationCentre,
  type CompareAnnotation,
  isOnPage,
  TallyItemSchema,
} from './records/annotation';
export { clearMarkups, deleteAnnotation, deleteBadge, hasMarkups } from './records/edits';
export { markupsForSession, restoreMarkups } from './records/session';
export { setAnnotationText, setBadgeText } from './records/typed-text';
export { redactionsOn } from './sheet';
export { markupsChanged, QV_MEASURE, type ToolName, toolChanged } from './state';
