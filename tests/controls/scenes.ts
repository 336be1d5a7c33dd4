/** The states in which the controls are tried: each view, empty and with documents. */
import type { App } from '#tests/driver';
import { compareFiles, settled } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import type { ViewName } from '#ui/views';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';
import { numberedPdf } from '../../src/features/pdf-studio/fixtures/documents';

export interface Scene {
  name: string;
  view: ViewName;
  /** Where a right click brings up a menu. */
  surfaces: readonly string[];
  open?(app: App): Promise<unknown>;
}

/** Only the corner with the text, because many controls compare or export the pages again. */
const smallPdf = (name: string, pageCount: number) =>
  numberedPdf(name, pageCount, (document) => {
    for (const page of document.getPages()) page.setMediaBox(40, 640, 200, 150);
  });

export const SCENES: readonly Scene[] = [
  { name: 'Compare, empty', view: 'compare', surfaces: ['#vp'] },
  {
    name: 'Compare, with a pair',
    view: 'compare',
    surfaces: ['#vp'],
    open: async (app) => compareFiles(app.page, await smallPdf('a.pdf', 2), await smallPdf('b.pdf', 3)),
  },
  { name: 'PDF Studio, empty', view: 'edit', surfaces: ['#eview'] },
  {
    name: 'PDF Studio, with a document',
    view: 'edit',
    surfaces: ['#eview', '#thumbs .th', '#etabs .tab'],
    async open(app) {
      await app.drop([await smallPdf('sheets.pdf', 3)], '#view-edit');
      await app.page.locator('#thumbs .th').first().waitFor({ state: 'attached' });
    },
  },
  { name: 'DXF Studio, empty', view: 'dxf', surfaces: ['#dxf-canvas'] },
  {
    name: 'DXF Studio, with a pair',
    view: 'dxf',
    surfaces: ['#dxf-canvas'],
    open: (app) => new DxfStudio(app).open(plateFile('a.dxf'), plateFile('b.dxf', { holeX: 60 })),
  },
];

export const BOARD_SCENE: Scene = {
  name: 'Compare, with a board',
  view: 'compare',
  surfaces: ['#vp'],
  async open(app) {
    await app.page.evaluate(() => window.ACT.sampleGerber());
    await settled(app);
    await app.page.click('[data-rib-tab=cam]');
  },
};
