import type { PDFPageProxy } from 'pdfjs-dist';
import { invert, type Matrix, multiply, toMatrix } from '#core/matrix';
import type { ExportedPage } from '#features/dxf-workbench';
import { fontSizeOf } from '../annotations/geometry';
import { type Ann, standsForPageText, type TextAnn } from '../annotations/types';
import { placeLines } from '../paint/text';
import { contentOf } from '../text/page/page-text';
import { isPlacedText } from '../text/page/placed-text';
import { readableTexts } from '../text/page/readable';
import { readItems } from '../text/page/runs';
import { currentDocument } from './state';

/** The lines of an edited text, as the renderer would tell them of the page's own. */
function linesOf(text: TextAnn, toUser: Matrix) {
  const height = fontSizeOf(text);
  return placeLines(text).map(({ line, x, baseline, width }) => ({
    str: line,
    transform: multiply(toUser, [height, 0, 0, -height, x, baseline]),
    width,
    height,
  }));
}

/** With pending text edits in place of the texts that they cover. */
function asEdited(page: PDFPageProxy, records: readonly Ann[]): ExportedPage['page'] {
  const { transform } = page.getViewport({ scale: 1 });
  return {
    getViewport: (options) => page.getViewport(options),
    getOperatorList: () => page.getOperatorList(),
    async getTextContent() {
      const content = await contentOf(page);
      const readable = readableTexts(readItems(content, transform), records);
      const own = content.items.map((item, i) => ({ ...item, str: readable.get(i) ?? item.str }));
      const toUser = invert(toMatrix(transform));
      return { items: [...own, ...records.filter(isPlacedText).flatMap((text) => linesOf(text, toUser))] };
    },
  };
}

/** The page on screen with its pending markups and measurements, for the DXF export. */
export async function pageForDXFExport(): Promise<ExportedPage | undefined> {
  const { doc, name, cur, ann, meas } = currentDocument();
  if (!doc) return undefined;
  const records = ann[cur] ?? [];
  const annotations = [...records.filter((record) => !standsForPageText(record)), ...(meas[cur] ?? [])];
  const [page, layers] = await Promise.all([doc.getPage(cur + 1), doc.getOptionalContentConfig()]);
  return { documentName: name, pageNumber: cur + 1, page: asEdited(page, records), layers, annotations };
}
