/*
 * Connects markups to the rest of the program by subscribing to signals and adding to the
 * registries of the compare view. `initMarkup` runs the steps: commands and calibration, history,
 * the compare view, the upkeep of records when drawings change, repainting, and last the input
 * listeners and controls. Little is computed here; the handlers read `QV_MEASURE` and
 * `FiducialAligner` when a signal arrives.
 */
import { boxOfPoints, boxToRect } from '#core/geometry';
import {
  activePointerTool,
  compareChanged,
  documentsChanged,
  ignoreZoneDrawn,
  jobBegun,
  markedPageTests,
  overlayPainters,
  pagesRenumbered,
  painted,
  pictureResized,
  pointerTools,
  providePositionText,
  provideToolSession,
  qvRedrawOverlay,
  redactedAreaProviders,
  renumbered,
  scaleChanged,
  screenFilterChanged,
  sheetElements,
  sheetsTurned,
  slotsSwapped,
} from '#features/compare';
import { oncePerFrame } from '#platform/scheduling';
import { halfDoneTests } from '#ui/held-input';
import { QVNotePreview } from '#ui/note-card';
import { fontsArrived, loadSymbolFonts } from '#ui/symbol-fonts';
import { currentView, viewLeaving } from '#ui/views';
import { registerMarkupCommands } from './commands';
import { addContextMenuEntries } from './controls/context-menu';
import { listenToKeys } from './controls/keys';
import { addMarkupButtons } from './controls/ribbon';
import { addUnitsBadge } from './controls/units-badge';
import { FiducialAligner, fiducialPointerTool } from './fiducial/aligner';
import { hideNoteCard } from './notes/hover-card';
import { renderViewportHUD } from './paint/hud';
import { paintMarkupOverlay } from './paint/overlay';
import { releaseLayer } from './paint/placed-layer';
import { cursorMoved } from './pointer/cursor';
import { listenToPointer } from './pointer/listeners';
import { followShownPage } from './pointer/page-changes';
import { positionText } from './pointer/readout';
import { isOnPage } from './records/annotation';
import { endMarkups, followRefit, followSwap, followTurn, rewriteAnnotations, rewritePlaces } from './records/edits';
import { joinHistory } from './records/history';
import { notePlaced } from './records/placed';
import { resized, resizedAnnotation } from './records/resized';
import { initCalibration, relabelled } from './scale/calibration';
import { redactionsOn } from './sheet';
import { markupsChanged, QV_MEASURE, toolChanged } from './state';
import { markupToolSession } from './tools/save-points';
import { markupPointerTool } from './tools/selection';

/**
 * Fiducial picking is not an `activeTool`, so it has to be asked for separately.
 */
const isPicking = (): boolean => QV_MEASURE.activeTool !== null || FiducialAligner.active;

function keepCanvasesCurrent(): void {
  // Pointer moves can come faster than frames, so these wrappers gather the requests into one
  // redraw per frame.
  const scheduleRedrawOverlay = oncePerFrame(qvRedrawOverlay);
  const scheduleViewportHUD = oncePerFrame(renderViewportHUD);
  overlayPainters.add(paintMarkupOverlay);
  // Tally badges are kept apart from the annotations, so a page with nothing but a badge needs
  // both lists to count as marked.
  markedPageTests.add((page) =>
    [...QV_MEASURE.annotations, ...QV_MEASURE.tally.items].some((part) => isOnPage(part, page)),
  );
  markupsChanged.on(qvRedrawOverlay);
  // An export paints the labels of pages that were never on screen.
  markupsChanged.on(() => QV_MEASURE.annotations.length > 0 && loadSymbolFonts());
  fontsArrived.on(releaseLayer);
  fontsArrived.on(scheduleRedrawOverlay);
  screenFilterChanged.on(scheduleRedrawOverlay);
  // Without a tool in hand, a moving pointer leaves the overlay as it is and costs no redraw.
  cursorMoved.on(() => isPicking() && scheduleRedrawOverlay());
  for (const change of [cursorMoved, painted, markupsChanged, screenFilterChanged]) {
    // The loupe shows the picture under the pointer, so it has to follow new paint, markups and
    // screen filters as well as the pointer.
    change.on(() => (QV_MEASURE.loupeEnabled || QV_MEASURE.crosshairEnabled) && scheduleViewportHUD());
  }
  // Redrawn at once here, and not in the next frame. The signal at the end reaches the compare
  // view, and through it the handler that makes the note preview give way to an active tool.
  toolChanged.on(() => {
    sheetElements().vp.style.cursor = isPicking() ? 'crosshair' : '';
    qvRedrawOverlay();
    renderViewportHUD();
    compareChanged.emit();
  });
}

function joinCompareView(): void {
  pointerTools.add(markupPointerTool);
  pointerTools.add(fiducialPointerTool);
  provideToolSession(markupToolSession);
  providePositionText(positionText);
  redactedAreaProviders.add((page) => redactionsOn(page.n, page).map((area) => boxToRect(boxOfPoints(area))));
  // A drawn zone is listed as uncommitted beside the markups and noted as placed.
  ignoreZoneDrawn.on((zone) => {
    QV_MEASURE.uncommittedIgnores.push(zone.id);
    notePlaced(zone);
  });
  viewLeaving.on(hideNoteCard);
  compareChanged.on(() => activePointerTool() && QVNotePreview.makeWay());
  // Closes the fiducial card along with the view that its points are picked on.
  viewLeaving.on(fiducialPointerTool.turnOff);
}

function keepMarkupsOnDrawings(): void {
  jobBegun.on(endMarkups);
  documentsChanged.on(followRefit);
  scaleChanged.on(followRefit);
  // Badges and annotations must grow by the same factor, or they would drift apart on the new
  // raster. An annotation is resized first, as its label is made from the resized record.
  pictureResized.on(({ growth }) => {
    QV_MEASURE.tally.items = QV_MEASURE.tally.items.map((badge) => resized(badge, growth));
    rewriteAnnotations((annotation) => relabelled(resizedAnnotation(annotation, growth), true));
  });
  pagesRenumbered.on((numberOf) => rewritePlaces((item) => renumbered(item, numberOf)));
  slotsSwapped.on(followSwap);
  sheetsTurned.on(followTurn);
}

export function initMarkup(): void {
  registerMarkupCommands();
  initCalibration();
  joinHistory();
  joinCompareView();
  keepMarkupsOnDrawings();
  followShownPage();
  keepCanvasesCurrent();
  listenToPointer();
  listenToKeys();
  addMarkupButtons();
  addUnitsBadge();
  addContextMenuEntries();
  // Points of an unfinished shape count as half-done work, but not while another view is shown.
  halfDoneTests.add(() => currentView() === 'compare' && QV_MEASURE.points.length > 0);
}
