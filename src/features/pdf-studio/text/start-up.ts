/*
 * Sets up the text features once at start. `initText` builds their bars and page text, adds one
 * painter to the overlay's layers, and ties text state to the events of the studio. The painter
 * holds nothing itself: each call reads the current page, tool, hovered text, picks and hits
 * afresh.
 */
import { pagesReplaced, studioChanged } from '../document/events';
import { currentDocument } from '../document/state';
import { overlayLayers } from '../paint/overlay';
import { type OverlayView, paintFindHits, paintHoverBox, paintOrderedSelection } from '../paint/overlay-marks';
import { activeTool } from '../tools/state';
import { textStyleChanged } from '../tools/styling';
import { toolChosen } from '../tools/switching';
import { pageWrap } from '../view/page-layers';
import { restyleTextEditor } from './editing/text-editor';
import { F, hitsOnPage } from './find/find';
import { initFindBar } from './find/find-bar';
import { renderOrderedSelectionBar } from './ordered/bar';
import { orderedEntries, orderedState } from './ordered/list';
import { initPageText, pageText } from './page/page-text';
import { endOutdatedSelection } from './page/readable';
import { type Band, boundsOfRun } from './page/runs';
import { initSelectionBar } from './selection/selection-bar';
import { showHovered } from './text-tools';

const HOVER_BAND: Band = { above: 0.85, below: 0.3, before: 1, after: 1 };

/**
 * Picks of other pages stay in the list and are only left out here. A hovered text gets its box
 * under two tools alone. With no hits, `F.hits[F.i]` is undefined.
 */
function paintTextMarks(view: OverlayView): void {
  const { cur } = currentDocument();
  const { hov } = pageText();
  const tool = activeTool();
  const picked = orderedEntries().filter(({ page }) => page === cur);
  if (hov && (tool === 'multisel' || tool === 'edittext')) paintHoverBox(view, boundsOfRun(hov, HOVER_BAND), tool);
  paintOrderedSelection(view, picked);
  paintFindHits(view, hitsOnPage(cur), F.hits[F.i]);
}

/**
 * The hovered text would outlast a change of tool or the pointer leaving the page, so both clear
 * it.
 */
export function initText(): void {
  initPageText();
  initSelectionBar();
  initFindBar();
  renderOrderedSelectionBar();
  overlayLayers.add(paintTextMarks);
  textStyleChanged.on(restyleTextEditor);
  studioChanged.on(endOutdatedSelection);
  toolChosen.on(() => showHovered(null));
  pageWrap().addEventListener('pointerleave', () => showHovered(null));
  // The list emptied belongs to the document whose pages were replaced, which the event hands
  // over.
  pagesReplaced.on((document) => {
    orderedState(document).multiSel = [];
  });
}
