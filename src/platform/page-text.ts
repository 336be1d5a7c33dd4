/** The text of a PDF page, with what edits have covered. */
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import type { TextContent, TextItem } from 'pdfjs-dist/types/src/display/api';
import { withoutCopies } from '#engines/pdf/copied-text';
import { readCovered } from '#engines/pdf/covered-text';
import { uncoveredTexts } from '#engines/pdf/edited-text';
import { withoutHiddenLayers } from '#engines/pdf/hidden-layers';
import type { PageContent } from '#engines/pdf/text-runs';
import { inStandardFace } from './fonts/standard-face';
import { loadPdfRenderer } from './pdf-renderer';

async function textsShown(
  page: PDFPageProxy,
  document: PDFDocumentProxy,
  items: TextContent['items'],
): Promise<TextContent['items']> {
  const layers = await document.getOptionalContentConfig();
  if ([...layers].every(([, { visible }]) => visible)) return items;
  const { OPS, AnnotationMode } = await loadPdfRenderer();
  const operators = await page.getOperatorList({ annotationMode: AnnotationMode.DISABLE });
  return withoutHiddenLayers(items, operators, OPS, (layer) => layers.isVisible(layer));
}

/** Given the page's document, without the text of layers that are off. */
export async function contentOf(
  page: PDFPageProxy,
  document?: PDFDocumentProxy,
): Promise<PageContent<TextItem> & Pick<TextContent, 'lang' | 'styles'>> {
  const { items: all, ...content } = await page.getTextContent({ includeMarkedContent: true });
  const items = withoutCopies(document ? await textsShown(page, document, all) : all);
  return { ...content, items: items.filter((item) => 'str' in item), covered: readCovered(items) };
}

/** As the page reads: without the words that an edit has covered. */
export const readableContent = async (page: PDFPageProxy): Promise<{ items: TextItem[] }> => ({
  items: uncoveredTexts(await contentOf(page), inStandardFace),
});
