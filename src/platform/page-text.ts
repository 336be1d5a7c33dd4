/** The text of a PDF page, with what edits have covered. */
import type { PDFPageProxy } from 'pdfjs-dist';
import type { TextContent, TextItem } from 'pdfjs-dist/types/src/display/api';
import { withoutCopies } from '#engines/pdf/copied-text';
import { readCovered } from '#engines/pdf/covered-text';
import { uncoveredTexts } from '#engines/pdf/edited-text';
import type { PageContent } from '#engines/pdf/text-runs';
import { inStandardFace } from './fonts/standard-face';

export async function contentOf(
  page: PDFPageProxy,
): Promise<PageContent<TextItem> & Pick<TextContent, 'lang' | 'styles'>> {
  const { items: all, ...content } = await page.getTextContent({ includeMarkedContent: true });
  const items = withoutCopies(all);
  return { ...content, items: items.filter((item) => 'str' in item), covered: readCovered(items) };
}

/** As the page reads: without the words that an edit has covered. */
export const readableContent = async (page: PDFPageProxy): Promise<{ items: TextItem[] }> => ({
  items: uncoveredTexts(await contentOf(page), inStandardFace),
});
