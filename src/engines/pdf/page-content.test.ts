import { PDFDocument, PDFName, PDFRef, PDFStream } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { loadPdf, savePdf } from './load-save';
import { listAt } from './objects';
import { contentText, isolateContent } from './page-content';

test.each([
  ['a save left open', '2 0 0 2 0 0 cm q/GS gs q', 'q q q ... Q Q Q'],
  ['a restore too many', 'q Q Q 2 0 0 2 0 0 cm', 'q q ... Q'],
  [
    'letters that are no operators',
    '/q gs (a \\) (q) q ) Tj % q\nq BI /W 1 ID q (EI \0q\0EI Q 0 0 9 9 re f',
    'q ... Q',
  ],
])('content with %s is closed off', async (_name, content, expected) => {
  const made = await PDFDocument.create();
  made.addPage().node.set(PDFName.of('Contents'), made.context.register(made.context.flateStream(content)));
  const page = (await loadPdf(await savePdf(made))).getPage(0);
  isolateContent(page);

  const streams = page.node.normalizedEntries().Contents?.asArray() ?? [];
  const text = contentText(streams.map((ref) => page.doc.context.lookup(ref)));
  expect(text.replace(content, '...').trim().split(/\s+/).join(' ')).toBe(expected);
});

test('what is drawn on a page stays off another that shares its list of streams, and joins no missing one', async () => {
  const made = await PDFDocument.create();
  const streams = [made.context.register(made.context.stream('0 0 9 9 re f')), PDFRef.of(99)];
  const list = made.context.register(made.context.obj(streams));
  for (const page of [made.addPage(), made.addPage()]) page.node.set(PDFName.of('Contents'), list);
  const [first, second] = (await loadPdf(await savePdf(made))).getPages();
  isolateContent(first);
  first.drawText('APPROVED');
  const [drawn, other] = [first, second].map(({ node }) => listAt(node, 'Contents'));
  expect([drawn, other].map((streams) => contentText(streams).includes('Tj'))).toEqual([true, false]);
  expect(drawn.filter((stream) => !(stream instanceof PDFStream))).toEqual([]);
});
