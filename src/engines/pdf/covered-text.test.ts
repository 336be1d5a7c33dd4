/*
 * Checks against the real renderer that covered texts stay unread after their page was shrunk,
 * mirrored, saved and loaded. Each round adds an edit, so the first mark has been moved twice by
 * the end and the second once.
 */
import { PDFName, PDFOperator, PDFOperatorNames, type PDFPage } from '@cantoo/pdf-lib';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import { coveredMark, uncoveredTexts } from './covered-text';
import { createPdf, loadPdf, savePdf } from './load-save';
import { mirrorPages, shrinkIntoMargins } from './pages/geometry';

const write = (page: PDFPage, text: string, y = 500): void => page.drawText(text, { x: 100, y, size: 10 });

function replace(page: PDFPage, text: string, length: number): void {
  // The mark has to stand behind the old text and before the new one, because it applies to the
  // texts that precede it.
  const mark = PDFName.of(coveredMark([length, 0, 0, -10, 100, 500]));
  page.pushOperators(
    PDFOperator.of(PDFOperatorNames.BeginMarkedContent, [mark]),
    PDFOperator.of(PDFOperatorNames.EndMarkedContent),
  );
  write(page, text);
}

test('a covered text is not read, wherever its page has moved, but what was set in its place is', async () => {
  let document = await createPdf();
  document.addPage([600, 800]);
  const steps: ((page: PDFPage) => void)[] = [
    (page) => {
      write(page, '10.5');
      write(page, '17', 488);
      replace(page, '12', 19.5);
    },
    (page) => {
      // This lands where the first edit was made, but that edit has moved away by now, so 12 must
      // survive the second mark.
      write(page, '13');
      replace(page, '9', 11.1);
    },
  ];
  for (const step of steps) {
    step(document.getPage(0));
    shrinkIntoMargins(document, [0], 35);
    mirrorPages(document, [0], 'horizontally');
    document = await loadPdf(await savePdf(document));
  }

  const pdf = await getDocument({ data: await savePdf(document), verbosity: 0 }).promise;
  // Without this option the renderer leaves the marks out, and nothing would count as covered.
  const { items } = await (await pdf.getPage(1)).getTextContent({ includeMarkedContent: true });
  expect(uncoveredTexts(items).flatMap(({ str }) => str || [])).toEqual(['17', '12', '9']);
  await pdf.destroy();
});
