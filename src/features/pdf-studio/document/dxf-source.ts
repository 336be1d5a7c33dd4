import type { PDFPageProxy } from 'pdfjs-dist';
import { invert, toMatrix, transformPoint } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { asRendererText, type Lettered, readItems } from '#engines/pdf/text-runs';
import type { ExportedPage } from '#features/dxf-workbench';
import { contentOf } from '#platform/page-text';
import { fontSizeOf, turnOfText } from '../annotations/geometry';
import { measuredValue } from '../annotations/labels';
import { measureScale } from '../annotations/scale';
import { type Ann, isMeasurement, isTextCover, standsForPageText, type TextAnn } from '../annotations/types';
import { placeLines } from '../paint/text';
import { isPlacedText } from '../text/page/placed-text';
import { withEdits } from '../text/page/readable';
import { currentDocument } from './state';

/**
 * Lines are laid out along the unturned text, then each starting point is turned with it. The
 * angle is passed on so that the letters follow.
 */
const linesOf = (text: TextAnn): Lettered[] =>
  placeLines(text).map(({ line, x: along, baseline, width }) => {
    const { x, y: base } = transformPoint(turnOfText(text), { x: along, y: baseline });
    return { str: line, x, base, w: width, h: fontSizeOf(text), angle: text.angle };
  });

/** With pending text edits in place of the words that they cover. */
function asEdited(page: PDFPageProxy, records: readonly Ann[]): ExportedPage['page'] {
  const transform = toMatrix(page.getViewport({ scale: 1 }).transform);
  return {
    getViewport: (options) => page.getViewport(options),
    getOperatorList: () => page.getOperatorList(),
    async getTextContent() {
      // Covered words are exchanged first; text that was newly placed covers nothing and is
      // appended after them.
      const own = withEdits(readItems(await contentOf(page), transform), records.filter(isTextCover));
      const texts: Lettered[] = [...own, ...records.filter(isPlacedText).flatMap(linesOf)];
      return { items: texts.map((text) => asRendererText(text, invert(transform))) };
    },
  };
}

/** The page on screen with its pending markups and measurements, for the DXF export. */
export async function pageForDXFExport(): Promise<ExportedPage | undefined> {
  const { doc, name, cur, ann, meas, calPtsPerInch } = currentDocument();
  if (!doc) return undefined;
  // Records are kept by page index from 0, whereas getPage counts from 1. A page without any has
  // no entry.
  const records = ann[cur] ?? [];
  const measurements = (meas[cur] ?? []).filter(isMeasurement);
  // Markups that stand for page text are left out, as asEdited already delivers them and they
  // would appear twice.
  const annotations = [
    ...records.filter((record) => !standsForPageText(record)),
    ...measurements.map((record) => ({ ...record, text: measuredValue(record, measureScale()) })),
  ];
  const [page, layers] = await Promise.all([doc.getPage(cur + 1), doc.getOptionalContentConfig()]);
  // The scale turns paper size into real size: at 72 points to the inch, a calibration of 1.44
  // gives 72 / 1.44 = 50.
  return {
    documentName: name,
    pageNumber: cur + 1,
    page: asEdited(page, records),
    trueScale: POINTS_PER_INCH / calPtsPerInch,
    layers,
    annotations,
  };
}
