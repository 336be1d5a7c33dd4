import { decodePDFRawStream, PDFDocument, PDFName, PDFRawStream, PDFString } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { loadPdf, savePdf } from '#engines/pdf/load-save';
import { emptyPage } from './empty-page';
import { dictAt, listAt } from './objects';

/** The first page says SECRET in every way a PDF can; the second has a form of its own and shares the logo. */
async function entangledDocument(): Promise<PDFDocument> {
  const document = await PDFDocument.create();
  const { context, catalog } = document;
  const [first, second] = [document.addPage(), document.addPage()];
  const add = (dict: Parameters<typeof context.stream>[1] & object) => context.register(context.obj(dict));
  const stream = (content: string) => context.register(context.flateStream(content, { Subtype: 'Form' }));
  const text = PDFString.of;

  const forms = { Price: stream('/Inner Do'), Inner: stream('(SECRET form)'), Logo: stream('(KEPT logo)') };
  const masking = (content: string) => ({ SMask: { G: stream(content) } });
  const shared = add({
    XObject: { ...forms, Terms: stream('(KEPT terms)'), Stencil: stream('(KEPT stencil)') },
    ExtGState: { Hide: masking('(SECRET mask)'), Fade: masking('/Stencil Do') },
    Properties: { Span: { ActualText: text('SECRET span') }, Part: { ActualText: text('KEPT span') } },
    Font: { Drawn: { CharProcs: { a: stream('(SECRET glyph)') } } },
  });
  const content = stream('(SECRET content) /Price Do /Logo Do /Hide gs /P /Span BDC /Drawn 9 Tf');
  for (const page of [first, second]) page.node.set(PDFName.of('Resources'), shared);
  catalog.Pages().set(PDFName.of('Resources'), shared);
  first.node.set(PDFName.of('Contents'), content);
  second.node.set(PDFName.of('Contents'), stream('/Terms Do/Logo Do /Fade gs /P /Part BDC'));
  first.node.set(PDFName.of('Thumb'), stream('(SECRET thumbnail)'));

  const widget = add({ Subtype: 'Widget', P: first.ref, AP: { N: stream('(SECRET appearance)') } });
  const note = add({ Subtype: 'Text', Contents: text('SECRET note') });
  const keptField = add({ Subtype: 'Widget', V: text('KEPT value') });
  first.node.set(PDFName.of('Annots'), context.obj([widget, note]));
  second.node.set(PDFName.of('Annots'), context.obj([keptField]));
  const fields = [add({ V: text('SECRET value'), Kids: [widget] }), keptField];
  catalog.set(PDFName.of('AcroForm'), add({ Fields: fields, XFA: stream('SECRET xml') }));

  const tags = [
    add({ ActualText: text('SECRET tag'), K: [{ Pg: first.ref, Stm: content }, { Obj: note }] }),
    add({ Alt: text('KEPT tag'), Pg: second.ref, K: 0 }),
  ];
  catalog.set(PDFName.of('StructTreeRoot'), add({ K: tags }));
  catalog.set(PDFName.of('Outlines'), add({ First: add({ Dest: [first.ref, 'Fit'] }) }));
  return loadPdf(await savePdf(document));
}

test('nothing of an emptied page stays in the file, and nothing of the other pages leaves it', async () => {
  const document = await entangledDocument();
  emptyPage(document, 0);
  const saved = await loadPdf(await savePdf(document));

  const objects = saved.context.enumerateIndirectObjects().map(([, object]) => {
    return object instanceof PDFRawStream ? Buffer.from(decodePDFRawStream(object).decode()) : object;
  });
  const words = objects.join('\n').match(/(SECRET|KEPT) \w+/g);
  expect([...new Set(words)].sort()).toEqual([
    'KEPT logo',
    'KEPT span',
    'KEPT stencil',
    'KEPT tag',
    'KEPT terms',
    'KEPT value',
  ]);

  const [bookmarked] = listAt(dictAt(dictAt(saved.catalog, 'Outlines'), 'First'), 'Dest');
  expect(bookmarked).toBe(saved.getPage(0).node);
});
