import { PDFName, PDFOperator, PDFOperatorNames, type PDFPage } from '@cantoo/pdf-lib';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import { coveredMark, readCovered } from './covered-text';
import { uncoveredTexts } from './edited-text';
import { createPdf, loadPdf, savePdf } from './load-save';
import { mirrorPages, shrinkIntoMargins } from './pages/geometry';

const write = (page: PDFPage, text: string, y = 500): void => page.drawText(text, { x: 100, y, size: 10 });

function cover(page: PDFPage, length: number, x = 100, y = 500): void {
  const mark = PDFName.of(coveredMark([length, 0, 0, -10, x, y]));
  page.pushOperators(
    PDFOperator.of(PDFOperatorNames.BeginMarkedContent, [mark]),
    PDFOperator.of(PDFOperatorNames.EndMarkedContent),
  );
}

test('a covered text is not read, wherever its page has moved, but what was set in its place is', async () => {
  let document = await createPdf();
  document.addPage([600, 800]);
  const steps: ((page: PDFPage) => void)[] = [
    (page) => {
      write(page, '10.5');
      write(page, '17', 488);
      write(page, 'aa 3.2 bb cc', 300);
      // The "3.2", which with the measure below begins a little before that.
      cover(page, 13.9, 113.9, 300);
      cover(page, 19.5);
      write(page, '12');
      // The next cell, into which a long value ran over.
      page.drawText('412 PCS', { x: 120, y: 200, size: 10 });
      cover(page, 30, 100, 200);
    },
    (page) => {
      write(page, '13');
      cover(page, 11.1);
      write(page, '9');
    },
  ];
  for (const step of steps) {
    step(document.getPage(0));
    shrinkIntoMargins(document, [0], 35);
    mirrorPages(document, [0], 'horizontally');
    document = await loadPdf(await savePdf(document));
  }

  const pdf = await getDocument({ data: await savePdf(document), verbosity: 0 }).promise;
  const { items, styles } = await (await pdf.getPage(1)).getTextContent({ includeMarkedContent: true });
  const content = { items: items.filter((item) => 'str' in item), styles, covered: readCovered(items) };
  const texts = uncoveredTexts(content, (_, text) => text.length);
  expect(texts.flatMap(({ str }) => str.trim() || [])).toEqual(['17', 'aa', 'bb cc', '12', '412 PCS', '9']);
  await pdf.loadingTask.destroy();
});
