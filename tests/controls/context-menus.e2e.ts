/*
 * Walks the context menus of the three views on prepared scenes. A tour joins a scene with its
 * stops, and a stop names a surface, an entry that its menu offers and, where one is needed, a
 * function that arranges the selection beforehand. `walkTour` does the work and answers a list,
 * which must be empty for the scenes with content. For the empty scenes it only has to finish.
 */
import { boxCentre, rectToBox } from '#core/geometry';
import { type App, expect, test } from '#tests/driver';
import { sheetToWindow, shownRegions } from '#tests/driver/compare';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { COMPARED_PAIR, DXF_PAIR, EMPTY_DXF_STUDIO, EMPTY_PDF_STUDIO, openSheets, PDF_DOCUMENT } from './scenes';
import { inDrawing, ON_PAGE, ON_SHEET, onPage, onSheet } from './selections';
import { contextMenu } from './surfaces';
import { type Tour, walkTour } from './tour';

/**
 * Finds the centre of the first region shown, in window coordinates. Without a region it falls
 * back to `ON_SHEET`, so the tour then fails on the missing entry and not here.
 */
async function firstDifference(app: App) {
  const [region] = await shownRegions(app);
  return sheetToWindow(app, region ? boxCentre(rectToBox(region)) : ON_SHEET);
}

/**
 * Points 2 units inside the corner of the selected markup, so a selection at 100, 50 gives 102,
 * 52, clear of its edge. A selection without an `x`, or none at all, gives `ON_PAGE`.
 */
async function selectedMarkup(app: App) {
  const corner = await app.page.evaluate(() => {
    const { sel } = window.QE.E;
    return sel && 'x' in sel ? { x: sel.x + 2, y: sel.y + 2 } : undefined;
  });
  return new PdfStudio(app).toWindow(corner ?? ON_PAGE);
}

/**
 * The place is given as a function and not as a point, because where the sheet lies in the window
 * depends on the view at that moment.
 */
const sheet = contextMenu('#vp', (app) => sheetToWindow(app, ON_SHEET));
const page = contextMenu('#eview', (app) => new PdfStudio(app).toWindow(ON_PAGE));
const thumbnail = contextMenu('#thumbs .th');
const canvas = contextMenu('#dxf-canvas');

/** What needs a selection comes first, before the general entries have turned, swapped or deleted the pages. */
const TOURS: readonly Tour[] = [
  {
    scene: COMPARED_PAIR,
    stops: [
      { surface: contextMenu('#vp', firstDifference), offers: 'Zoom to this difference', arrange: onSheet.difference },
      { surface: sheet, offers: 'Edit label', arrange: onSheet.pin },
      { surface: sheet, offers: 'Redo action', arrange: onSheet.undonePin },
      { surface: sheet, offers: 'Rewind', arrange: onSheet.cancelledPin },
      { surface: sheet, offers: 'Delete this ignore area', arrange: onSheet.ignoreZone },
    ],
  },
  {
    scene: PDF_DOCUMENT,
    stops: [
      { surface: page, offers: 'Copy text', arrange: onPage.text },
      { surface: page, offers: 'Edit text / formatting', arrange: onPage.stamp },
      { surface: contextMenu('#eview', selectedMarkup), offers: 'Open Table Studio', arrange: onPage.table },
      { surface: page, offers: 'Reply to note', arrange: onPage.comment },
      { surface: page, offers: 'Reopen note', arrange: onPage.resolvedComment },
      { surface: page, offers: 'POLY: Done', arrange: onPage.polygonBegun },
      { surface: thumbnail, offers: 'pages selected', arrange: onPage.pages },
      { surface: contextMenu('#etabs .tab'), offers: 'Close other tabs', arrange: openSheets },
    ],
  },
  {
    scene: DXF_PAIR,
    stops: [
      { surface: canvas, offers: 'Explode', arrange: inDrawing.entity('LWPOLYLINE') },
      { surface: canvas, offers: 'Close Loop', arrange: inDrawing.polylineBegun },
    ],
  },
];

const EMPTY_TOURS: readonly Tour[] = [
  { scene: EMPTY_PDF_STUDIO, stops: [{ surface: contextMenu('#eview'), offers: 'Fit page' }] },
  { scene: EMPTY_DXF_STUDIO, stops: [{ surface: canvas, offers: 'Draw Line' }] },
];

// Triples the time limit for the tests in this file, as each one walks a whole tour.
test.slow();

for (const tour of TOURS) {
  test(`every entry of the context menus runs: ${tour.scene.name}`, async ({ app }) => {
    // Comparing with an empty list, and not just its length, makes a failure print the entries
    // that were left over.
    expect(await walkTour(app, tour), 'entries that were never enabled').toEqual([]);
  });
}

for (const tour of EMPTY_TOURS) {
  test(`the context menu does no harm: ${tour.scene.name}`, async ({ app }) => {
    // The answer is ignored on purpose: with nothing open, entries that stay disabled are no
    // failure.
    await walkTour(app, tour);
  });
}
