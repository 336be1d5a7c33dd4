/*
 * Tests the page operations on documents built in memory, reading the results back from the PDF
 * objects themselves. Many tests start from `drawingSet`, change pages, pass the result through
 * `reloaded` and then ask the small readers below which sheets, bookmarks, links and layers are
 * left. The word SECRET marks what belongs to sheet B, so one search through all objects shows
 * whether anything of a removed page stayed behind. The geometry tests instead use round page
 * sizes whose results can be worked out by hand, and the last test compares the colours of drawn
 * texts with their background.
 */
import { PDFDict, type PDFDocument, PDFName, type PDFRef, PDFStream, PDFString } from '@cantoo/pdf-lib';
import { describe, expect, test } from 'vitest';
import { contrastOf } from '#core/colour';
import { hexRgb } from '../colour';
import { createPdf, loadPdf, savePdf } from '../load-save';
import { dictAt, dictsAt, listAt, numberAt, numbersAt, setEntries, textAt, valueAt } from '../objects';
import { contentText } from '../page-content';
import { v2u } from '../page-frame';
import { deletePages, duplicatePages, setPageOrder } from './arrange';
import { plainTypesetter } from './as-shown';
import { extractPages, insertPages, PageSource } from './copy-pages';
import { insertCoverPage } from './cover-page';
import { cropPages, mirrorPages, shrinkIntoMargins } from './geometry';
import { holdPageLabels } from './page-labels';
import { readProperties, writeProperties } from './properties';
import { orderAfterMove, parseRanges } from './ranges';
import { stampTitleBlock } from './title-block';

/**
 * Saving and loading again shows what really reaches the file, so objects that live only in memory
 * cannot make a test pass. The objects are new ones afterwards: nodes and references taken before
 * the reload do not belong to the result.
 */
const reloaded = async (document: PDFDocument): Promise<PDFDocument> => loadPdf(await savePdf(document));

/**
 * Sheets A, B and C with one resource table, a bookmark each, one form, and a layer that is off.
 * A links to B outright and to C by name. All that belongs to B says SECRET.
 */
async function drawingSet(): Promise<PDFDocument> {
  const document = await createPdf();
  const { context, catalog } = document;
  const add = (dict: Parameters<typeof context.stream>[1] & object) => context.register(context.obj(dict));
  const at = (ref: PDFRef) => context.lookup(ref, PDFDict);
  const text = PDFString.of;
  const labels = ['A', 'SECRET', 'C'];
  const pages = labels.map(() => document.addPage([600, 800]));
  const layer = add({ Type: 'OCG', Name: text('Hidden') });
  const XObject: Record<string, PDFRef> = {};
  // The outline and the field are registered while still incomplete, because the bookmarks and
  // widgets name them as their parent. Their own lists of children follow once those exist.
  const [outline, field] = [add({ Count: 3 }), add({ T: text('sheet') })];
  const bookmarks = pages.map(({ ref }, i) =>
    add({ Title: text(`${labels[i]} mark`), Parent: outline, Dest: [ref, 'Fit'] }),
  );
  const widgets = pages.map(({ ref }, i) =>
    add({ Subtype: 'Widget', Parent: field, P: ref, T: text(`f${i}`), V: text(`${labels[i]} value`) }),
  );
  const links = [
    add({ Subtype: 'Link', Dest: [pages[1].ref, 'Fit'] }),
    add({ Subtype: 'Link', A: { S: 'GoTo', D: text('c') } }),
  ];
  for (const [i, { node }] of pages.entries()) {
    XObject[`X${i}`] = context.register(context.stream(`(${labels[i]} form)`, { Subtype: 'Form' }));
    const Contents = context.register(context.stream(`(${labels[i]} page) /OC /L BDC /X${i} Do EMC`));
    // The pages give up their own resources so that they inherit the one table set on the page
    // tree below. Each page can thus reach the forms of all three sheets, and removing B has to
    // deal with a table that the others still need.
    setEntries(node, { Contents, Resources: undefined, Annots: [widgets[i], ...(i === 0 ? links : [])] });
    setEntries(at(bookmarks[i]), { Prev: bookmarks[i - 1], Next: bookmarks[i + 1] });
  }
  setEntries(at(outline), { First: bookmarks[0], Last: bookmarks[2] });
  setEntries(at(field), { Kids: widgets });
  // Resources and rotation stand on the root of the page tree, not on the pages. An operation that
  // moves a page into another tree has to carry both along, or the page loses its drawings and its
  // quarter turn.
  setEntries(catalog.Pages(), { Resources: add({ XObject, Properties: { L: layer } }), Rotate: 90 });
  setEntries(catalog, {
    Outlines: outline,
    AcroForm: add({ Fields: [field] }),
    Names: add({ Dests: { Names: [text('c'), [pages[2].ref, 'Fit']] } }),
    OCProperties: add({ OCGs: [layer], D: { OFF: [layer], Order: [[text('Group'), layer]] } }),
  });
  return reloaded(document);
}

/**
 * Goes through every indirect object, not only those that the pages reach, so an orphan that was
 * merely unlinked is found too. Streams are read through `contentText`, since their own string
 * form would not reliably show the text.
 */
const everythingIn = ({ context }: PDFDocument): string =>
  context
    .enumerateIndirectObjects()
    .map(([, object]) => (object instanceof PDFStream ? contentText([object]) : `${object}`))
    .join('\n');

/**
 * The pattern wants the word before " page)", so the text of a form, such as "(A form)", does not
 * count. A page without such a text gives undefined.
 */
const sheetsOf = (document: PDFDocument): (string | undefined)[] =>
  document.getPages().map(({ node }) => /\((\w+) page\)/.exec(contentText(listAt(node, 'Contents')))?.[1]);

/**
 * Compares page nodes by identity and gives -1 for a holder that leads to no page of the document.
 * It reads `Dest` alone, so a link that still goes through an action or a name counts as -1.
 */
function landingsOf(document: PDFDocument, holders: (PDFDict | undefined)[]): number[] {
  return holders.map((holder) => document.getPages().findIndex(({ node }) => node === listAt(holder, 'Dest')[0]));
}

function bookmarksOf({ catalog }: PDFDocument): PDFDict[] {
  const items: PDFDict[] = [];
  // Walks the top level by its `Next` entries, so a broken chain shows up as missing bookmarks.
  // Bookmarks nested below others are not visited.
  for (let item = dictAt(dictAt(catalog, 'Outlines'), 'First'); item; item = dictAt(item, 'Next')) items.push(item);
  return items;
}

const layersOff = ({ catalog }: PDFDocument) => listAt(dictAt(dictAt(catalog, 'OCProperties'), 'D'), 'OFF');
const layerOfPage = (document: PDFDocument, index: number) =>
  valueAt(dictAt(document.getPage(index).node.Resources(), 'Properties'), 'L');

test('a page keeps its label wherever it goes, and plain numbers count anew', async () => {
  const document = await createPdf();
  const { catalog, context } = document;
  for (let page = 0; page < 5; page++) document.addPage();
  const P = PDFString.of;
  const Nums = [0, { P: P('S-101') }, 1, { P: P('S-102') }, 2, { S: 'D', P: P('E-'), St: 5 }];
  // The ranges sit in a kid of the tree, which makes the reader descend. Pages 0 and 1 have names
  // of their own, and the last range numbers pages 2 to 4 as E-5, E-6 and E-7.
  setEntries(catalog, { PageLabels: context.obj({ Kids: [{ Nums }] }) });
  const labels = () =>
    listAt(dictAt(catalog, 'PageLabels'), 'Nums').flatMap((range) =>
      range instanceof PDFDict ? textAt(range, 'P') + (numberAt(range, 'St') || '') : [],
    );
  // Keeps the order that `holdPageLabels` needs: labels are taken down before the pages change and
  // written afterwards. The catalog entry is replaced by then, so `labels` looks it up anew each
  // time.
  const change = (act: () => unknown) => {
    const restore = holdPageLabels(document);
    act();
    restore();
    return labels();
  };
  expect(change(() => deletePages(document, [1]))).toEqual(['S-101', 'E-5', 'E-6', 'E-7']);
  expect(change(() => setPageOrder(document, [2, 0, 1, 3]))).toEqual(['E-6', 'S-101', 'E-5', 'E-7']);
  // The new page was not there when the labels were held, so it gets an empty range. Without one,
  // it would have no label entry at the start of the list.
  expect(change(() => document.insertPage(0))).toEqual(['', 'E-6', 'S-101', 'E-5', 'E-7']);

  const plain = context.obj({ Nums: [0, { S: 'D' }] });
  setEntries(catalog, { PageLabels: plain });
  change(() => deletePages(document, [1]));
  // Plain numbering from 1 needs no repair after a deletion, so the very same object must still be
  // in place, not just an equal one.
  expect(dictAt(catalog, 'PageLabels')).toBe(plain);
});

test('page ranges', () => {
  // Page numbers count from 1 and the answers from 0, both ends included: "4-" runs to the last of
  // 10 pages and gives 3,9. Empty parts are skipped, and a range that starts at 0 is taken from
  // the first page, though a lone 0 is refused below.
  expect(parseRanges('1-3,4-, 5 ,,0 - 2,-', 10).join(' ')).toBe('0,2 3,9 4,4 0,1 0,9');
  for (const part of ['3-2', '11', '0']) expect(() => parseRanges(part, 10)).toThrow(`Range out of bounds: ${part}`);
  for (const part of ['2-3-4', 'a']) expect(() => parseRanges(`1,${part}`, 10)).toThrow(`Bad range: ${part}`);
  expect(orderAfterMove(5, [1, 2], 2)).toEqual([0, 1, 2, 3, 4]);
});

describe('within one document', () => {
  test('a deleted page leaves nothing behind, and the other bookmarks work', async () => {
    const document = await drawingSet();
    deletePages(document, [1]);
    const saved = await reloaded(document);
    expect(sheetsOf(saved)).toEqual(['A', 'C']);
    expect(everythingIn(saved)).not.toContain('SECRET');
    // The bookmark of B is gone, and that of C now lands on index 1, where C moved up. Sheet A
    // keeps its widget and its link to C, hence two annotations.
    expect(landingsOf(saved, bookmarksOf(saved))).toEqual([0, 1]);
    expect(listAt(saved.getPage(0).node, 'Annots')).toHaveLength(2);
  });

  test('bookmarks follow reordered pages, and layers stay off', async () => {
    const document = await drawingSet();
    // Each entry is the old index of the page that comes to stand there: C first, then A, then B.
    // The bookmarks stay in their own order, so they land on 1, 2 and 0.
    setPageOrder(document, [2, 0, 1]);
    expect(sheetsOf(document)).toEqual(['C', 'A', 'SECRET']);
    const saved = await reloaded(document);
    expect(landingsOf(saved, bookmarksOf(saved))).toEqual([1, 2, 0]);
    expect(layersOff(saved)).toEqual([layerOfPage(saved, 0)]);
  });

  test('a duplicate can be changed without its original', async () => {
    const document = await drawingSet();
    const note = document.context.obj({ Subtype: 'Text', Rect: [0, 0, 10, 10] });
    document.getPage(0).node.addAnnot(document.context.register(note));
    duplicatePages(document, [0, 2]);
    const saved = await reloaded(document);
    expect(sheetsOf(saved)).toEqual(['A', 'A', 'SECRET', 'C', 'C']);
    mirrorPages(saved, [1], 'vertically');
    const pages = saved.getPages().slice(0, 2);
    // The note comes last among the annotations. These pages are turned by 90 degrees, so a
    // vertical mirror reverses x in user space: the note from 0 to 10 on a page 600 wide goes to
    // 590 to 600. The original must stay at 0.
    expect(pages.map(({ node }) => numbersAt(dictsAt(node, 'Annots').at(-1), 'Rect')[0])).toEqual([0, 590]);
    expect(pages.map(({ node }) => contentText(listAt(node, 'Contents')).includes(' cm'))).toEqual([false, true]);
  });

  test('keywords of several words stay apart', async () => {
    const document = await createPdf();
    writeProperties(document, { title: 'Ü', author: '', subject: '', keywords: 'a b ,, c' });
    expect(readProperties(await reloaded(document))).toMatchObject({ title: 'Ü', keywords: 'a b, c' });
  });

  test('the XMP packet says the same, and keeps what else it holds', async () => {
    const document = await createPdf();
    // The packet holds keywords as an attribute, authors as a list under an unusual prefix, and an
    // element from a foreign namespace. A reader that looks for fixed prefixes or for elements
    // alone would miss some of it.
    const packet =
      '<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">' +
      '<rdf:Description rdf:about="uuid:1" xmlns:pdf="http://ns.adobe.com/pdf/1.3/" pdf:Keywords="old words">' +
      '<d:creator xmlns:d="http://purl.org/dc/elements/1.1/"><rdf:Seq><rdf:li>J. Smith</rdf:li><rdf:li>K. Jones</rdf:li></rdf:Seq></d:creator>' +
      '<part:Number xmlns:part="urn:part">4711</part:Number></rdf:Description></rdf:RDF></x:xmpmeta>';
    const metadata = (text: string) =>
      document.context.register(document.context.stream(text, { Type: 'Metadata', Subtype: 'XML' }));
    setEntries(document.catalog, { Metadata: metadata(packet) });
    const ownTitle = '<d:title xmlns:d="http://purl.org/dc/elements/1.1/">Sheet 1</d:title>';
    const page = document.addPage();
    // The page has a packet with a title of its own, which must outlive the new document title,
    // while the authors and keywords it shares with the document must go.
    setEntries(page.node, { Metadata: metadata(packet.replace('<part:', `${ownTitle}<part:`)) });
    expect(readProperties(document)).toMatchObject({ author: 'J. Smith, K. Jones', keywords: 'old words' });
    document.setAuthor('J. Smith');
    writeProperties(document, { title: 'A & B', author: '', subject: '', keywords: '' });
    const saved = await reloaded(document);
    const text = contentText([valueAt(saved.catalog, 'Metadata')]);
    expect(text).toContain('>A &amp; B<');
    expect(text).toContain('4711');
    const ofPage = contentText([valueAt(saved.getPages().at(-1)?.node, 'Metadata')]);
    expect(ofPage, 'a page keeps what only it says').toMatch(/Sheet 1.*4711/);
    expect(everythingIn(saved)).not.toMatch(/Smith|Jones|old words/);
  });

  test('an author who is removed is not named anywhere else any more, and others are', async () => {
    const document = await createPdf();
    const packet = (rights: string) =>
      '<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">' +
      '<rdf:Description rdf:about="" xmlns:p="urn:press" p:Credit="J. Li">' +
      '<p:Helpers><rdf:Bag><rdf:li>J. Li</rdf:li><rdf:li>K. Jones</rdf:li></rdf:Bag></p:Helpers>' +
      `<d:rights xmlns:d="http://purl.org/dc/elements/1.1/"><rdf:Alt><rdf:li>${rights}</rdf:li></rdf:Alt></d:rights>` +
      '</rdf:Description></rdf:RDF>';
    const metadata = (rights: string) =>
      document.context.register(document.context.stream(packet(rights), { Type: 'Metadata', Subtype: 'XML' }));
    setEntries(document.catalog, { Metadata: metadata('© 2024 J. Li') });
    setEntries(document.addPage().node, { Metadata: metadata('© J. Lindt Limited') });
    // Setting the author also makes sure that there is an info dictionary, which the typed lookup
    // on the next line requires.
    document.setAuthor('J. Li');
    const info = document.context.lookup(document.context.trailerInfo.Info, PDFDict);
    setEntries(info, {
      Manager: PDFString.of('J. Li'),
      LastSavedBy: PDFString.of('J. Li'),
      Company: PDFString.of('Lindt'),
    });
    const nothing = { title: '', subject: '', keywords: '' };
    // The new author still contains the old name, so the other entries keep it. Only when the
    // author is emptied, two writes later, must the name vanish from them.
    writeProperties(document, { ...nothing, author: 'J. Li, PE' });
    expect(textAt(info, 'Manager')).toBe('J. Li');
    writeProperties(document, { ...nothing, author: 'J. Li' });
    writeProperties(document, { ...nothing, author: '' });
    expect(['Manager', 'LastSavedBy', 'Company'].map((key) => textAt(info, key))).toEqual(['', '', 'Lindt']);
    for (const owner of [document.catalog, document.getPage(0).node]) {
      const text = contentText([valueAt(owner, 'Metadata')]);
      // The word boundary matters: the page's rights name a longer surname that begins with the
      // same letters, and that one has to survive.
      expect(text).not.toMatch(/J\. Li\b/);
      expect(text).toContain('K. Jones');
    }
    expect(contentText([valueAt(document.getPage(0).node, 'Metadata')])).toContain('Lindt Limited');
  });
});

describe('between documents', () => {
  test('an extract holds nothing of the other pages, and keeps its links and hidden layers', async () => {
    const part = await reloaded(await extractPages(new PageSource(await drawingSet()), [0, 2]));
    expect(everythingIn(part)).not.toContain('SECRET');
    expect(everythingIn(part)).toMatch(/A form[\s\S]*C form/);
    const [widget, ...links] = dictsAt(part.getPage(0).node, 'Annots');
    expect(valueAt(widget, 'P')).toBe(part.getPage(0).node);
    // The link to B is dropped with its page, so one link is left. It led to C by name and must
    // now state the page itself, at index 1 of the extract.
    expect(landingsOf(part, links)).toEqual([1]);
    expect(layersOff(part)).toEqual([layerOfPage(part, 0)]);
    expect(v2u(part.getPage(1)).R).toBe(90);
  });

  test('inserted pages keep their own rotation, layers and field values', async () => {
    const [target, source] = [await drawingSet(), await drawingSet()];
    // The source pages now have no rotation, while the target's page tree still says 90. They have
    // to keep 0 after insertion instead of inheriting the quarter turn.
    source.catalog.Pages().delete(PDFName.of('Rotate'));
    insertPages(target, 1, new PageSource(source));
    const saved = await reloaded(target);
    expect(saved.getPages().map((page) => v2u(page).R)).toEqual([90, 0, 0, 0, 90, 90]);
    // Each document brings its own hidden layer, so two are off: the target's, used by page 0, and
    // the copy, used by page 1. The form fields of both are called "sheet", and the second is
    // renamed so that they do not share a value.
    expect(layersOff(saved)).toEqual([layerOfPage(saved, 0), layerOfPage(saved, 1)]);
    expect(dictsAt(dictAt(saved.catalog, 'AcroForm'), 'Fields').map((field) => textAt(field, 'T'))).toEqual([
      'sheet',
      'sheet_2',
    ]);
  });
});

describe('geometry', () => {
  test('the top margin of a turned page trims its left edge', async () => {
    const document = await drawingSet();
    cropPages(document, [0], { top: 50, right: 0, bottom: 0, left: 0 });
    expect(numbersAt(document.getPage(0).node, 'CropBox')).toEqual([50, 0, 600, 800]);
    // The page now shows 550 points of height, since the first crop took 50 of 600. Margins of 540
    // leave exactly 10, which is already refused; counted from the uncropped page they would have
    // passed.
    expect(() => cropPages(document, [0], { top: 270, right: 0, bottom: 270, left: 0 })).toThrow(
      'larger than the page',
    );
  });

  test('a text box that shrinks takes its letters along', async () => {
    const document = await createPdf();
    const { node } = document.addPage([400, 400]);
    const box = document.context.obj({
      Subtype: 'FreeText',
      DA: PDFString.of('0 g /Helv 12 Tf'),
      Rect: [0, 0, 90, 20],
    });
    setEntries(node, { Annots: [box] });
    // A pad of 100 on a side of 400 gives the scale 1 - 200 / 400 = 0.5, so the letters go from 12
    // to 6.
    shrinkIntoMargins(document, [0], 100);
    expect(textAt(box, 'DA')).toBe('0 g /Helv 6.0000 Tf');
  });

  test('a dimension line stays on its side of the part, at its distance', async () => {
    const document = await createPdf();
    const { node } = document.addPage([400, 400]);
    const line = document.context.obj({ Subtype: 'Line', Rect: [0, 0, 400, 400], L: [0, 0, 400, 0], LL: 40 });
    setEntries(node, { Annots: [line] });
    shrinkIntoMargins(document, [0], 100);
    mirrorPages(document, [0], 'horizontally');
    // Shrinking about the centre puts the line from (100, 100) to (300, 100) and halves the
    // distance to 20. The mirror swaps the ends, so the line runs the other way and its left side
    // is the opposite one; the sign has to change for the dimension to stay above.
    expect([numbersAt(line, 'L'), numberAt(line, 'LL')]).toEqual([[300, 100, 100, 100], -20]);
  });

  test('margins take ink strokes and hatch patterns along', async () => {
    const document = await createPdf();
    const { node } = document.addPage([400, 400]);
    const ink = document.context.obj({ Subtype: 'Ink', Rect: [0, 0, 400, 400], InkList: [[0, 0, 400, 200]] });
    setEntries(node, { Annots: [ink], Resources: document.context.obj({ Pattern: { P: { PatternType: 2 } } }) });
    shrinkIntoMargins(document, [0], 100);
    expect(`${valueAt(ink, 'InkList')}`).toBe('[ [ 100 100 300 200 ] ]');
    // The resources are read from the node again, because moving replaces the table and the
    // pattern with copies. Halving about (200, 200) leaves a shift of 200 - 0.5 * 200 = 100 each
    // way.
    expect(numbersAt(dictAt(dictAt(node.Resources(), 'Pattern'), 'P'), 'Matrix')).toEqual([0.5, 0, 0, 0.5, 100, 100]);
  });
});

test.each(['#185abd', '#4caf50', '#808080', '#e53935', '#ffc107', '#ffffff', '#000000'])(
  'the small texts of a cover and a title block in %s can be read',
  async (color) => {
    const document = await createPdf();
    const field = 'text';
    const cover = { title: field, subtitle: field, author: field, org: field, date: field, color };
    await insertCoverPage(document, cover, plainTypesetter);
    // Collects the fill colour set right at the start of each text block, in drawing order. The
    // checks below therefore depend on the order in which the texts are drawn.
    const inksOn = (index: number) =>
      [
        ...contentText(listAt(document.getPage(index).node, 'Contents')).matchAll(
          /BT\s+([\d.]+) ([\d.]+) ([\d.]+) rg/g,
        ),
      ].map(([, ...channels]) => {
        const [red, green, blue] = channels.map(Number);
        return { red, green, blue };
      });
    const onPaper = (ink: typeof title) => contrastOf(ink, hexRgb('#fff'));
    const [title, subtitle, ...facts] = inksOn(0);
    // The title and subtitle are measured against the chosen colour, the six other texts against
    // white. The title may pass with less contrast than the rest.
    expect(contrastOf(title, hexRgb(color))).toBeGreaterThan(3);
    expect(contrastOf(subtitle, hexRgb(color))).toBeGreaterThan(4.5);
    expect(facts).toHaveLength(6);
    expect(Math.min(...facts.map(onPaper))).toBeGreaterThan(4.5);

    document.addPage([800, 600]);
    const block = { ...cover, company: field, dwgNo: field, rev: field, scale: field, tol: field, fingerprint: field };
    await stampTitleBlock(document, [1], block, plainTypesetter);
    // The first text is left out of the comparison with white paper. The fixed count of twelve
    // keeps the minimum from passing over texts that were not found.
    const [, ...cells] = inksOn(1);
    expect(cells).toHaveLength(12);
    expect(Math.min(...cells.map(onPaper))).toBeGreaterThan(4.5);
  },
);
