export { reviewAutomation } from './automation';
export { classifySeverity, pixelMeasure } from './checklist/classify';
export { setChecklistFilter } from './checklist/filter';
export { checklistBars } from './checklist/panel';
export type { DefectRecord, Severity } from './checklist/record';
export { checklistChanged, DefectState } from './checklist/state';
export { autoDismissCosmeticNoise } from './checklist/statuses';
export { initReview } from './init';
