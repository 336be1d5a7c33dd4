import { PDFArray, PDFDocument, PDFName, PDFNull, PDFNumber } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { isEncryptedPdfError, loadPdf, savePdf } from './load-save';

async function documentWith(...contents: string[]): Promise<PDFDocument> {
  const document = await PDFDocument.create();
  const { context } = document;
  for (const content of contents) {
    document.addPage().node.set(PDFName.of('Contents'), context.register(context.stream(`% ${content}`)));
  }
  return document;
}

const textOf = (bytes: Uint8Array): string => new TextDecoder('latin1').decode(bytes);

test('a removed page leaves nothing in the file, even when something still points at it', async () => {
  const document = await documentWith('cover sheet', 'secret price');
  document.catalog.set(PDFName.of('OpenAction'), document.context.obj([document.getPage(1).ref, 'Fit']));
  document.removePage(1);

  const bytes = await savePdf(document);

  expect(textOf(bytes)).toContain('cover sheet');
  expect(textOf(bytes)).not.toContain('secret price');
  expect((await loadPdf(bytes)).catalog.lookup(PDFName.of('OpenAction'), PDFArray).get(0)).toBe(PDFNull);
});

test('pages keep their numbers in a tree that states neither a type nor a count', async () => {
  const document = await documentWith('first', 'second');
  const refs = document.getPages().map(({ ref }) => ref);
  document.getPage(0).node.delete(PDFName.of('Type'));
  document.catalog.Pages().delete(PDFName.of('Count'));

  const loaded = await loadPdf(await document.save());

  expect(loaded.getPages().map(({ ref }) => ref)).toEqual(refs);
  expect(loaded.catalog.Pages().Count().asNumber()).toBe(2);
});

test('a page that the tree lists twice is two pages, and the second outlives the first', async () => {
  const document = await documentWith('twice', 'once');
  document.catalog.Pages().Kids().push(document.getPage(0).ref);
  document.catalog.Pages().set(PDFName.of('Count'), PDFNumber.of(3));

  const loaded = await loadPdf(await document.save());
  loaded.removePage(0);
  const saved = await savePdf(loaded);

  expect((await loadPdf(saved)).getPageCount()).toBe(2);
  expect(textOf(saved)).toContain('% twice');
});

test('a round trip keeps the producer and the modification date', async () => {
  const original = await documentWith('sheet');
  original.setProducer('Plot server');
  original.setModificationDate(new Date('2020-02-03T04:05:06Z'));

  const again = await loadPdf(await savePdf(await loadPdf(await original.save())));

  expect(again.getProducer()).toBe('Plot server');
  expect(again.getModificationDate()).toEqual(new Date('2020-02-03T04:05:06Z'));
});

test('an encrypted file is refused without its password and saved in the clear with it', async () => {
  const original = await documentWith('sheet');
  original.setTitle('Bracket');
  original.encrypt({ userPassword: 'open', ownerPassword: 'owner' });
  const encrypted = await original.save();

  await expect(loadPdf(encrypted)).rejects.toSatisfy(isEncryptedPdfError);
  const copy = await savePdf(await loadPdf(encrypted, 'open'));
  expect((await loadPdf(copy)).getTitle()).toBe('Bracket');
  expect(textOf(copy)).toContain('% sheet');
});
