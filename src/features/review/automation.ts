import { crc32 } from '#core/hash';
import { extractZipArchive } from '#core/zip/read';
import { buildZipArchive } from '#core/zip/write';
import { markupsChanged } from '#features/markup';
import { classifySemanticCategory, classifySeverity } from './checklist/classify';
import { clearAllPages, initFromRegions } from './checklist/listing';
import { autoDismissCosmeticNoise, markAllApproved } from './checklist/many-at-once';
import { highlightItem, jumpTo, selectByRegion, stepDefect } from './checklist/navigation';
import { DefectState, renderChecklist } from './checklist/state';
import { setStatus, setStatusByRegion } from './checklist/statuses';
import { generateExecutiveAuditReport } from './exports/audit-report';
import { buildDefectsCSVBytes, exportDefectsCSV } from './exports/defect-csv';
import { exportQAPackageZip } from './exports/qa-package';
import { showBOMAndMeasurementsModal } from './markups/schedule-dialog';
import { promptSampleDrawings } from './samples/dialog';
import { loadSampleDXF, loadSampleGerber, loadSampleSchematic, SampleGenerator } from './samples/loaders';
import { loadSessionFile, restoreSessionFromText } from './session/restore';
import { saveSessionFile } from './session/save';

const checklistOperations = {
  autoDismissCosmeticNoise,
  classifySemanticCategory,
  classifySeverity,
  clearAllPages,
  highlightItem,
  initFromRegions,
  jumpTo,
  markAllApproved,
  next: () => stepDefect(1),
  prev: () => stepDefect(-1),
  renderChecklist,
  /** The list on screen is its page's own, so there is nothing left to store. */
  saveCurrentPageState: () => DefectState.defects,
  selectByRegion,
  setStatus,
  setStatusByRegion,
};

/** The names by which scripts know this feature, page-wide and as members of `UIRibbon`. */
export const reviewAutomation = () => ({
  DefectState: Object.assign(DefectState, checklistOperations),
  SampleGenerator,
  buildDefectsCSVBytes,
  buildZipArchive,
  computeCRC32: crc32,
  exportDefectsCSV,
  exportQAPackageZip,
  extractZipArchive,
  generateExecutiveAuditReport,
  loadSampleDXF,
  loadSampleGerber,
  loadSampleSchematic,
  loadSessionFile,
  promptSampleDrawings,
  qvUpdateMarkupsSidebar: () => markupsChanged.emit(),
  restoreSessionFromText,
  saveSessionFile,
  showBOMAndMeasurementsModal,
});
