/*
 * Takes the user to the place of a DFM alert and rings it there. Locating turns the page, centres
 * the view and keeps the alert in a module variable, which the overlay painter reads whenever it
 * paints. Both find the page and the place through the same helpers, so the ring and the centre of
 * the view agree.
 */
import { clamp, type Point, TAU } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { CMP, centreOn, focusRegion, type OverlayFrame, qvRedrawOverlay, show, shownPage } from '#features/compare';
import { showToast } from '#ui/toast';
import { boardToSheet } from '../sheets/board-mapping';
import { shownSheets } from '../sheets/sheets';
import { CAMState, camChanged, type DFMAlert } from '../state/state';

const LEAST_ZOOM = 2;
const GREATEST_ZOOM = 6;
/** Sizes in screen pixels. Two strokes, so that it shows on copper and on bare board. */
const RING = {
  radius: 18,
  strokes: [
    { colour: '#000000', width: 5 },
    { colour: '#fbbf24', width: 2 },
  ],
};

let located: DFMAlert | undefined;

export const isLocated = (alert: DFMAlert): boolean => alert === located;

/** 0 where every layer is on the one page. */
function pageOf(alert: DFMAlert): number {
  // The result is a position among the shown sheets, not the alert's own page number: with pairs 1
  // and 3 shown, an alert of pair 3 is on page 2. A pair that is not shown gives -1 + 1, which is
  // 0 as well.
  const sheets = shownSheets();
  return sheets?.layout === 'pairs' ? sheets.stats.findIndex(({ pairIndex }) => pairIndex === alert.page) + 1 : 0;
}

function placeOnSheet(alert: DFMAlert): Point | undefined {
  const page = shownPage();
  if (!page || !Number.isFinite(alert.xIn) || !Number.isFinite(alert.yIn)) return undefined;
  const toSheet = boardToSheet(page.n, page.layout, alert.slot ?? 'B', alert.side);
  return transformPoint(toSheet, { x: alert.xIn, y: alert.yIn });
}

/** Among parallel tracks the middle of the view does not tell which one is meant. */
export function paintLocatedAlert(context: CanvasRenderingContext2D, frame: OverlayFrame): void {
  const { target, page, zoom, offsets } = frame;
  // Compared by identity. A new scan lists new objects, so the ring of an old alert disappears
  // without being reset.
  if (!located || target !== 'screen' || !CAMState.lastDFMViolations.includes(located)) return;
  const place = [0, page].includes(pageOf(located)) ? placeOnSheet(located) : undefined;
  if (!place) return;
  for (const offset of offsets) {
    context.beginPath();
    // Divided by the zoom to keep its size on screen: at zoom 3 the radius is 6 units.
    context.arc(place.x + offset, place.y, RING.radius / zoom, 0, TAU);
    for (const { colour, width } of RING.strokes) {
      context.strokeStyle = colour;
      context.lineWidth = width / zoom;
      context.stroke();
    }
  }
}

/** Turns to the alert's layer and centres its place. */
export async function locateAlert(alert: DFMAlert): Promise<void> {
  const zoom = clamp(CMP.view.k, LEAST_ZOOM, GREATEST_ZOOM);
  const pageOfLayer = pageOf(alert);
  if (pageOfLayer > 0 && pageOfLayer !== shownPage()?.n) await show(pageOfLayer);
  // Worked out only after the page has turned, since the matrix is taken from the page shown now.
  const place = placeOnSheet(alert);
  if (place) centreOn(place, zoom);
  else if (CMP.cur?.regions.length) focusRegion(0);
  located = alert;
  camChanged.emit();
  qvRedrawOverlay();
  showToast(`Located DFM Alert: ${alert.category} — ${alert.description}`);
}
