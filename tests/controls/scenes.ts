/** The states in which the controls are tried: each view, empty and with documents. */
import { record } from '#engines/dxf/fixtures/dxf-text';
import type { App } from '#tests/driver';
import { compareFiles, sendFile, settled } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import type { ViewName } from '#ui/views';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';
import { numberedPdf } from '../../src/features/pdf-studio/fixtures/documents';

export interface Scene {
  name: string;
  view: ViewName;
  open?(app: App): Promise<unknown>;
}

/** Only the corner with the text, because many controls compare or export the pages again. */
const smallPdf = (name: string, pageCount: number, note = '') =>
  numberedPdf(name, pageCount, (document) => {
    for (const page of document.getPages()) page.setMediaBox(40, 640, 200, 150);
    document.getPage(0).drawText(note, { x: 60, y: 660, size: 12 });
  });

/** Opens a file in a tab of its own, as if it lay on the disk. */
export async function openSheets({ page }: App): Promise<void> {
  const file = await sendFile(page, await smallPdf('sheets.pdf', 3));
  await file.evaluate(({ name, bytes }) => {
    const path = `/plans/${name}`;
    window.native.readFile = async () => ({ name, path, bytes: bytes.slice() });
    return window.QE.openBytes(bytes, name, path);
  });
}

/** With the plate's own, one of each kind for which the inspector has fields. */
const MORE_ENTITIES = [
  record('LINE', '10=20 20=40 11=80 21=40'),
  record('ARC', '10=100 20=70 40=8 50=0 51=120'),
  record('ELLIPSE', '10=140 20=70 11=10 21=0 40=0.5'),
  record('INSERT', '2=Bolt 10=150 20=30'),
  record('DIMENSION', '70=1 10=80 20=30 11=50 21=30 13=20 23=40 14=80 24=40'),
  record('POINT', '10=170 20=70'),
];

export const EMPTY_COMPARE: Scene = { name: 'Compare, empty', view: 'compare' };
export const EMPTY_PDF_STUDIO: Scene = { name: 'PDF Studio, empty', view: 'edit' };
export const EMPTY_DXF_STUDIO: Scene = { name: 'DXF Studio, empty', view: 'dxf' };

export const COMPARED_PAIR: Scene = {
  name: 'Compare, with a pair',
  view: 'compare',
  open: async (app) => compareFiles(app.page, await smallPdf('a.pdf', 2), await smallPdf('b.pdf', 3, 'Deburr')),
};

export const PDF_DOCUMENT: Scene = { name: 'PDF Studio, with a document', view: 'edit', open: openSheets };

export const DXF_PAIR: Scene = {
  name: 'DXF Studio, with a pair',
  view: 'dxf',
  open: (app) =>
    new DxfStudio(app).open(
      plateFile('a.dxf', { more: MORE_ENTITIES }),
      plateFile('b.dxf', { holeX: 60, more: MORE_ENTITIES }),
    ),
};

export const SCENES = [EMPTY_COMPARE, COMPARED_PAIR, EMPTY_PDF_STUDIO, PDF_DOCUMENT, EMPTY_DXF_STUDIO, DXF_PAIR];

export const BOARD: Scene = {
  name: 'Compare, with a board',
  view: 'compare',
  async open(app) {
    await app.page.evaluate(() => window.ACT.sampleGerber());
    await settled(app);
    await app.page.click('[data-rib-tab=cam]');
  },
};
