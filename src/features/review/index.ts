export { reviewAutomation } from './automation';
export { classifySeverity, pixelMeasure } from './checklist/classify';
export { setChecklistFilter } from './checklist/filter';
export { autoDismissCosmeticNoise, doubtOnNoise, mayDismissNoise } from './checklist/many-at-once';
export { checklistBars } from './checklist/panel';
export type { DefectRecord, Severity } from './checklist/record';
export { checklistChanged, DefectState } from './checklist/state';
export { initReview } from './init';
