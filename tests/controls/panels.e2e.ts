/*
 * Takes the docks, floating bars and launchpads through tours, each a scene with an ordered list
 * of stops. A stop names a surface, a control that it must offer and, where needed, a way to
 * arrange what its controls act on. walkTour enters the scene, arranges the stops in turn and
 * works the controls found there. The stops of a tour share one record of worked controls, so one
 * met again under the same key is skipped.
 */
import { expect, test } from '#tests/driver';
import {
  BOARD,
  COMPARED_PAIR,
  DXF_PAIR,
  EMPTY_COMPARE,
  EMPTY_DXF_STUDIO,
  EMPTY_PDF_STUDIO,
  PDF_DOCUMENT,
} from './scenes';
import { inDrawing, onPage, onSheet } from './selections';
import { panel } from './surfaces';
import { type Tour, walkTour } from './tour';

const INSPECTED = ['LINE', 'CIRCLE', 'ARC', 'ELLIPSE', 'POINT', 'TEXT', 'DIMENSION', 'INSERT', 'LWPOLYLINE'] as const;

const EMPTY_TOURS: readonly Tour[] = [
  {
    scene: EMPTY_COMPARE,
    stops: [
      { surface: panel('.odock-pane-body'), offers: 'odock-pane-vis' },
      { surface: panel('#empty'), offers: 'qv-cmp-launch-batch' },
    ],
  },
  { scene: EMPTY_PDF_STUDIO, stops: [{ surface: panel(':is(#eempty, #etools)'), offers: 'cTab' }] },
  { scene: EMPTY_DXF_STUDIO, stops: [{ surface: panel(':is(.dxf-dock, #dxf-empty)'), offers: 'dxf-empty-pair' }] },
];

/**
 * `offers` is matched against part of a key, which begins with the id of the enclosing pane if
 * there is one. So 'odock-pane-cam' is met by any enabled control inside that pane.
 */
const TOURS: readonly Tour[] = [
  {
    scene: COMPARED_PAIR,
    stops: [
      { surface: panel('#odock-pane-diffs'), offers: 'qv-sdn-note-input', arrange: onSheet.difference },
      { surface: panel('#odock-pane-markups'), offers: 'odock-pane-markups', arrange: onSheet.pin },
      { surface: panel('#odock-pane-markups'), offers: 'qv-side-bom-csv', arrange: onSheet.badge },
      { surface: panel(':is(#odock-pane-text, #odock-pane-vis, .odock-sidebar-tabs)'), offers: 'odock-pane-vis' },
      { surface: panel(':is(#c-floating-hud, #odock-minimap)'), offers: 'cHudPrevPg', arrange: onSheet.secondPage },
      {
        surface: panel('#odock-layout-popover:not([hidden])'),
        offers: 'odock-pop-close',
        // Also brings back a popover that a control has hidden: the selector then finds nothing,
        // the attempt fails and this runs again.
        arrange: ({ page }) => page.evaluate(() => window.ACT.toggleLayoutPopover()),
      },
    ],
  },
  { scene: BOARD, stops: [{ surface: panel('#odock-pane-cam'), offers: 'odock-pane-cam' }] },
  {
    scene: PDF_DOCUMENT,
    stops: [
      { surface: panel('#selbar:not([hidden])'), offers: 'sbCopy', arrange: onPage.text },
      { surface: panel('#etools'), offers: 'Resolve', arrange: onPage.comment },
      { surface: panel('#etools'), offers: 'Reopen', arrange: onPage.resolvedComment },
      { surface: panel('#qv-inline-table-drag'), offers: 'Add Row Below', arrange: onPage.table },
      { surface: panel('#qv-ordered-sel-bar:not([hidden])'), offers: 'osb-edit', arrange: onPage.wordsInOrder },
      { surface: panel('#fbar:not([hidden])'), offers: 'fNext', arrange: onPage.search },
      { surface: panel('#e-floating-hud'), offers: 'eHudNext' },
    ],
  },
  {
    scene: DXF_PAIR,
    stops: [
      { surface: panel('#dxf-props-body'), offers: 'MODIFIED', arrange: inDrawing.nothing },
      ...INSPECTED.map((type) => ({
        surface: panel('#dxf-props-body'),
        offers: 'dxf-prop-layer',
        arrange: inDrawing.entity(type),
      })),
      { surface: panel(':is(.dxf-dock, #view-dxf .floating-bar)'), offers: 'Rename Layer' },
    ],
  },
];

test.slow();

for (const tour of TOURS) {
  test(`every control of the docks and floating bars works: ${tour.scene.name}`, async ({ app }) => {
    // Compared by name over the whole tour: a control disabled at one stop passes if it was
    // enabled at another.
    expect(await walkTour(app, tour), 'controls that were never enabled').toEqual([]);
  });
}

for (const tour of EMPTY_TOURS) {
  test(`every control of the launchpad and the docks works: ${tour.scene.name}`, async ({ app }) => {
    // The answer is dropped, since controls may stay disabled while nothing is open. A missing
    // offer or a faulty step still fails the test.
    await walkTour(app, tour);
  });
}
