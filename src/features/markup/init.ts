import { boxOfPoints, boxToRect } from '#core/geometry';
import { compareChanged, qvRedrawOverlay, redactedAreaProviders, slotsSwapped } from '#features/compare';
import { rewriteAnnotations } from './records/edits';
import { joinHistory } from './records/history';
import { withSlotsSwapped } from './records/redaction';
import { initCalibration } from './scale/calibration';
import { redactionsOn } from './sheet';
import { markupsChanged, toolChanged } from './state';

export function initMarkup(): void {
  initCalibration();
  joinHistory();
  redactedAreaProviders.add((page) => redactionsOn(page.n, page).map((area) => boxToRect(boxOfPoints(area))));
  slotsSwapped.on(() => rewriteAnnotations(withSlotsSwapped));
  markupsChanged.on(qvRedrawOverlay);
  toolChanged.on(() => compareChanged.emit());
}
