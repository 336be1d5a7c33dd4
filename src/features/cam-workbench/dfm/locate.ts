import { clamp } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { CMP, centreOn, focusRegion, show, shownPage } from '#features/compare';
import { showToast } from '#ui/toast';
import { boardToSheet } from '../sheets/board-mapping';
import { shownSheets } from '../sheets/sheets';
import type { DFMAlert } from '../state/state';

const LEAST_ZOOM = 2;
const GREATEST_ZOOM = 6;

/** Turns to the alert's layer and centres its place. */
export async function locateAlert(alert: DFMAlert): Promise<void> {
  const zoom = clamp(CMP.view.k, LEAST_ZOOM, GREATEST_ZOOM);
  const sheets = shownSheets();
  const pageOfLayer =
    sheets?.layout === 'pairs' ? sheets.stats.findIndex(({ pairIndex }) => pairIndex === alert.page) + 1 : 0;
  if (pageOfLayer > 0 && pageOfLayer !== shownPage()?.n) await show(pageOfLayer);
  const page = shownPage();
  if (page && Number.isFinite(alert.xIn) && Number.isFinite(alert.yIn)) {
    const toSheet = boardToSheet(page.n, page.layout, alert.slot ?? 'B', alert.side);
    centreOn(transformPoint(toSheet, { x: alert.xIn, y: alert.yIn }), zoom);
  } else if (CMP.cur?.regions.length) {
    focusRegion(0);
  }
  showToast(`Located DFM Alert: ${alert.category} — ${alert.description}`);
}
