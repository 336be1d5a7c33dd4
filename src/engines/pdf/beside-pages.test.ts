/*
 * Checks that a PDF loses the words hidden beside its pages and keeps what a reader uses. A
 * document is built with marker words in many places, saved and loaded, stripped, then saved and
 * loaded once more. The text of its remaining objects is searched for the markers, and the link
 * and bookmark that jumped by name must now hold the page itself.
 */
import { decodePDFRawStream, PDFDocument, PDFName, PDFRawStream, PDFString } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { removeAllBesidePages } from './beside-pages';
import { loadPdf, savePdf } from './load-save';
import { dictAt, dictsAt, listAt, setEntries } from './objects';

/**
 * Literal strings keep their letters when an object is printed, which the search for the marker
 * words relies on.
 */
const text = PDFString.of;

/** SECRET stands wherever a program can put it unseen, KEPT in what a reader uses. */
async function annotatedDocument(): Promise<PDFDocument> {
  const document = await PDFDocument.create();
  const { context, catalog } = document;
  const [first, second] = [document.addPage(), document.addPage()];
  const add = (entries: object) => context.register(context.obj({ ...entries }));
  const stream = (content: string, entries = {}) => context.register(context.stream(content, entries));
  const script = { S: 'JavaScript', JS: text('SECRET script') };
  const description = stream('SECRET description', { Type: 'Metadata' });
  const programData = { Editor: { Private: text('SECRET data') } };

  // Fonts and forms may have any name, also those of other entries.
  const form = stream('KEPT form', { Subtype: 'Form', PieceInfo: programData, Metadata: description });
  // The second link holds a script behind its jump, so the action has to stay while its Next goes.
  setEntries(first.node, {
    Resources: context.obj({ XObject: { JS: form, S: form, AA: form } }),
    Annots: context.obj([
      { Subtype: 'Link', A: script, Contents: text('KEPT link') },
      { Subtype: 'Link', A: { S: 'GoTo', D: text('SECRET heading'), Next: [script] } },
      { Subtype: 'Link', A: { S: 'URI', URI: text('KEPT address') }, AA: { E: add(script) } },
    ]),
    AA: context.obj({ O: script }),
    PieceInfo: context.obj(programData),
    EditorNotes: text('SECRET notes'),
  });
  // The tags hang on the catalogue and also on the bookmark, through SE and P. Dropping
  // StructTreeRoot alone would leave them reachable.
  const tags = add({ K: [{ S: 'Figure', Alt: text('SECRET figure') }] });
  const bookmark = add({ Title: text('KEPT title'), Dest: PDFName.of('SECRET'), SE: add({ S: 'H1', P: tags }) });
  const files = { Names: [text('SECRET file'), { EF: { F: stream('SECRET content', { Type: 'EmbeddedFile' }) } }] };
  // The link finds its page by this name, the bookmark by the one in Dests; both tables go, so
  // each jump must first be resolved to the page.
  const places = { Names: [text('SECRET heading'), { D: [second.ref, 'Fit'] }] };
  setEntries(catalog, {
    Outlines: add({ First: bookmark, Last: bookmark }),
    Dests: add({ SECRET: [second.ref, 'Fit'] }),
    Names: add({ JavaScript: { Names: [text('SECRET name'), script] }, EmbeddedFiles: files, Dests: places }),
    OpenAction: add(script),
    Metadata: description,
    StructTreeRoot: tags,
    AcroForm: add({ XFA: stream('SECRET xml'), Fields: [{ V: text('KEPT value') }] }),
  });
  document.setTitle('KEPT property');
  return loadPdf(await savePdf(document));
}

test('all that programs leave beside the pages goes, and links and bookmarks still jump', async () => {
  const document = await annotatedDocument();
  removeAllBesidePages(document);
  const saved = await loadPdf(await savePdf(document));

  // Streams are decoded, since a marker in compressed bytes would go unnoticed. Objects that
  // nothing refers to are listed too, so unlinking something is not enough if it is still saved.
  const objects = saved.context.enumerateIndirectObjects().map(([, object]) => {
    return object instanceof PDFRawStream ? [object.dict, Buffer.from(decodePDFRawStream(object).decode())] : object;
  });
  const words = objects
    .flat()
    .join('\n')
    .match(/SECRET( \w+)?|KEPT \w+/g);
  // The title property is missing here because it is written in hexadecimal, where the pattern
  // cannot match it; the next check reads it instead.
  expect([...new Set(words)].sort()).toEqual(['KEPT address', 'KEPT form', 'KEPT link', 'KEPT title', 'KEPT value']);
  expect(saved.getTitle()).toBe('KEPT property');

  const { node: target } = saved.getPage(1);
  const [, link] = dictsAt(saved.getPage(0).node, 'Annots');
  expect(listAt(dictAt(link, 'A'), 'D')[0]).toBe(target);
  expect(listAt(dictAt(dictAt(saved.catalog, 'Outlines'), 'First'), 'Dest')[0]).toBe(target);
});
