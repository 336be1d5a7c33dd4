import { PDFDocument, PDFInvalidObject } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { decodeUtf8, encodeUtf8 } from '#core/text';
import { emptyPage } from './empty-page';
import { handWritten, stream } from './fixtures/hand-written';
import { loadPdf, savePdf } from './load-save';
import { setEntries } from './objects';
import { extractPages, PageSource } from './pages';

/** The page draws object 5, which needs object 6. */
const fileWith = (...objects: string[]): Uint8Array =>
  handWritten([
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 99 99]/Contents 4 0 R/Resources<</XObject<</A 5 0 R>>>>>>',
    stream('', '/A Do'),
    ...objects,
  ]);

const NEEDED = stream('', 'NEEDED');
const USES_IT = '/Resources<</XObject<</B 6 0 R>>>>';

const extracted = (document: PDFDocument) => extractPages(new PageSource(document), [0]);
const written = async (document: PDFDocument): Promise<string> => decodeUtf8(await savePdf(document));

test.each([
  ['an exponent', [stream(`/Matrix[1 0 0 1 1e-05 0]${USES_IT}`, '/B Do')], '[ 1 0 0 1 1e-05 0 ]'],
  ['blanks in a name', ['<</BaseFont/Times New Roman/FontFile 6 0 R/Name(a \\) b)/Last>>'], ''],
  ['a wrong length', [`<</Length 3${USES_IT}>>stream\n(upstream) /B Do\nendstream`], '(upstream) /B Do'],
  [
    'a slip in a stream of objects',
    ['<</Font 9 0 R>>', stream('/Type/ObjStm/N 2/First 9', '8 0 9 12 <</LW 1e-3>><</F 6 0 R>>')],
    '',
  ],
])('what an object with %s needs is saved and extracted, and can be removed', async (_, [drawn, ...others], kept) => {
  const document = await loadPdf(fileWith(drawn, NEEDED, ...others));
  for (const file of [await written(await extracted(document)), await written(document)]) {
    expect(file).toContain('NEEDED');
    expect(file).toContain(kept);
  }
  emptyPage(document, 0);
  expect(await written(document)).not.toContain('NEEDED');
});

test('an object beyond mending keeps what it needs, and is neither copied nor trusted to let go of it', async () => {
  const document = await loadPdf(fileWith('<</Title(one ( open)/Next 6 0 R>>', NEEDED));
  expect(await written(document)).toContain('NEEDED');
  await expect(extracted(document)).rejects.toThrow('cannot be copied');
  expect(() => emptyPage(document, 0)).toThrow('might keep the removed content');
});

test('a text that could not be decrypted is not passed off as plain', async () => {
  const original = await PDFDocument.create();
  const slip = PDFInvalidObject.of(encodeUtf8('<</Size 1e2/Name(text)>>'));
  setEntries(original.addPage().node, { Extra: original.context.register(slip) });
  original.encrypt({ userPassword: 'open', ownerPassword: 'owner' });
  await expect(loadPdf(await original.save(), 'open')).rejects.toThrow('cannot be decrypted');
});
