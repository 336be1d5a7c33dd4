import { isSessionName, SESSION_EXTENSIONS } from '#core/file-kinds';
import { fileRoutes, jobBegun, verdictSources } from '#features/compare';
import { exportedDefectSources } from '#features/dxf-workbench';
import { setBatchRunner, setFileOpener } from '#platform/external-files';
import { halfDoneTests } from '#ui/held-input';
import { runBatch } from './batch';
import { isNoteHalfTyped } from './checklist/rows';
import { DefectState } from './checklist/state';
import { initChecklist } from './checklist/wiring';
import { addReviewCommands } from './commands';
import { describeVerdict } from './exports/review-snapshot';
import { addMarkupsPane } from './markups/pane';
import { openSession, returnTints } from './session/restore';
import { keepDisplacedReviews } from './session/set-aside';
import { guardUnsavedReview } from './session/unsaved';

export function initReview(): void {
  addReviewCommands();
  initChecklist();
  addMarkupsPane();
  guardUnsavedReview();
  keepDisplacedReviews();
  jobBegun.on(returnTints);
  verdictSources.add(describeVerdict);
  exportedDefectSources.add(() => DefectState.defects);
  fileRoutes.add({
    filter: { name: 'Orvane Pro Session', extensions: SESSION_EXTENSIONS },
    accepts: isSessionName,
    open: openSession,
  });
  halfDoneTests.add(isNoteHalfTyped);
  setFileOpener('reviewSession', openSession);
  setBatchRunner(runBatch);
}
