/** The things that menus and docks act on. Each is made anew, whatever the controls before have left behind. */
import type { Point } from '#core/geometry';
import type { EntityType } from '#engines/dxf';
import type { App } from '#tests/driver';
import { clickSheet, dragSheet, settled } from '#tests/driver/compare';

/** Clear of the text and of the differences: on Compare's raster, and on PDF Studio's page however it is turned. */
export const ON_SHEET: Point = { x: 200, y: 100 };
export const ON_PAGE: Point = { x: 30, y: 30 };

/**
 * Gives the tools the same ground each time, since a control before may have left another tool,
 * mode or zoom. The wait comes last, so that the click or drag that follows meets a settled sheet.
 */
async function plainSheet(app: App): Promise<void> {
  await app.page.evaluate(() => {
    window.ACT.cToolOff();
    window.setCompareMode('overlay');
    window.ACT.cFit();
  });
  await settled(app);
}

export const onSheet = {
  /** The tool stays in hand, so that its work can be finished, cancelled and rewound. */
  async pin(app: App) {
    await plainSheet(app);
    await app.page.evaluate(() => window.qvSetActiveTool('pin'));
    await clickSheet(app, ON_SHEET);
  },
  async badge(app: App) {
    await plainSheet(app);
    await app.page.evaluate(() => window.qvSetActiveTool('tally'));
    await clickSheet(app, ON_SHEET);
  },
  async undonePin(app: App) {
    await onSheet.pin(app);
    await app.page.evaluate(() => window.ACT.cUndo());
  },
  async cancelledPin(app: App) {
    await onSheet.pin(app);
    await app.page.evaluate(() => window.ACT.cToolCancel());
  },
  async ignoreZone(app: App) {
    await plainSheet(app);
    await app.page.evaluate(() => window.ACT.ignore());
    // Two points, the corners of a square about ON_SHEET: from (160, 60) to (240, 140).
    await dragSheet(
      app,
      [-40, 40].map((by) => ({ x: ON_SHEET.x + by, y: ON_SHEET.y + by })),
    );
  },
  secondPage: ({ page }: App) => page.evaluate(() => window.show(2)),
  async difference(app: App) {
    // Back to the first page, which `secondPage` or a control may have left. It comes before
    // plainSheet so that the wait in there covers the change of page too.
    await app.page.evaluate(() => window.show(1));
    await plainSheet(app);
    await app.page.evaluate(() => window.DefectState.jumpTo(0));
  },
};

export const onPage = {
  stamp: ({ page }: App) =>
    page.evaluate(({ x, y }) => {
      window.QE.setTool('select');
      // Reaches from (20, 20) to (100, 50), so that ON_PAGE lies inside the stamp and a menu
      // called up there can meet it.
      window.QE.addAnn({ t: 'stamp', x: x - 10, y: y - 10, w: 80, h: 30, fs: 12, text: 'HOLD', color: '#d62d2d' });
    }, ON_PAGE),
  async table(app: App) {
    await app.page.evaluate(() => window.QE.openTableStudio());
    await app.page.click('#qv-table-modal .primary');
    await app.page.locator('#qv-inline-table-drag').waitFor();
  },
  comment: ({ page }: App) =>
    page.evaluate(async ({ x, y }) => {
      const { QE } = window;
      // With the old comments gone, the new one is the first, and `resolvedComment` can rely on
      // index 0. It is also unresolved, so that toggling it there resolves it however often the
      // stop is arranged.
      if (QE.E.comments.length > 0) await QE.clearComments(true);
      await QE.addNote(QE.E.cur, x, y, 'Deburr');
    }, ON_PAGE),
  async resolvedComment(app: App) {
    await onPage.comment(app);
    await app.page.evaluate(() => window.QE.toggleRes(window.QE.E.comments[0]));
  },
  async wordsInOrder(app: App) {
    await onPage.text(app);
    await app.page.dispatchEvent('#sbAddOrder', 'click');
    await app.page.locator('#osb-copy').waitFor();
  },
  search: ({ page }: App) =>
    page.evaluate(() => {
      window.ACT.find();
      return window.QE.runFind('sheet');
    }),
  async text({ page }: App) {
    const run = page.locator('#etl span').first();
    await run.selectText();
    // selectText sets the selection by script, without any pointer event, so the release of the
    // button that would end a real selection is sent by hand.
    await run.dispatchEvent('mouseup');
  },
  pages: ({ page }: App) => page.evaluate(() => window.ACT.op('selAll')),
  polygonBegun: ({ page }: App) =>
    page.evaluate(() => {
      window.QE.setTool('poly');
      // Three corners are put straight into the state without clicks, and the shape is left
      // unfinished.
      window.QE.E.polyPts = [
        [20, 20],
        [60, 20],
        [60, 60],
      ];
    }),
};

export const inDrawing = {
  nothing: ({ page }: App) => page.evaluate(() => window.ACT.dxfDeselect()),
  entity:
    (wanted: EntityType) =>
    ({ page }: App) =>
      page.evaluate((type) => {
        // Runs in the page and cannot see `wanted`, which is therefore handed over as `type`. The
        // first entity of that type in the active slot is taken: slot A reads `parsedA`.
        const { DXFStudio, DXFState, ACT } = window;
        ACT.dxfTool('select');
        ACT.dxfUnlockLayers();
        const { selectedIds, activeSlot } = DXFStudio.StudioState;
        const id = DXFState[`parsed${activeSlot}`]?.entities.find((entity) => entity.type === type)?._id;
        // Cleared even if no entity was found, so that the stop fails for want of its offer
        // instead of passing on an earlier selection.
        selectedIds.clear();
        if (id) selectedIds.add(id);
        // The set was changed directly, so the panels are told to catch up.
        DXFStudio.refreshAllUI();
      }, wanted),
  async polylineBegun(app: App) {
    await app.page.evaluate(() => {
      // The command and three points, with nothing typed to end it, so the polyline stays open for
      // the controls that act on one in progress.
      for (const typed of ['PL', '20,20', '40,20', '40,30']) window.DXFStudio.executeCommandLine(typed);
    });
  },
};
