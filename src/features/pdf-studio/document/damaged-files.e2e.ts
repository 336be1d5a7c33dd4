/*
 * Builds small PDFs with one deliberate flaw each and checks how the studio treats them: repaired
 * unseen, opened with a notice, or refused. The tests start from threePages, which writes the same
 * three-page document and lets a Slips object replace or add fragments, so a test differs from a
 * sound file only in what it passes. The objects refer to each other by fixed numbers, from the
 * catalogue as 1 to the spare object 9, so their order in the array matters. Saved results are
 * read back with separate readers rather than through the studio.
 */
import { deflateSync } from 'node:zlib';
import { handWritten, stream } from '#engines/pdf/fixtures/hand-written';
import { expect, test } from '#tests/driver';
import { compareFiles } from '#tests/driver/compare';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../fixtures/documents';
import { checkPdf, renderPage, textOfPage } from '../fixtures/readers';

const FONT = '/Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>';

/**
 * Fragments of raw PDF syntax. A catalog or kids value replaces the sound one, while page,
 * resources and content are added to what the second page already has.
 */
interface Slips {
  catalog?: string;
  kids?: string;
  /** More entries of the second page, and of its resources. */
  page?: string;
  resources?: string;
  content?: string;
  /** The first page has these resources and this content too. */
  shared?: boolean;
  /** Object 9. */
  extra?: string;
}

/** Pages that read ONE, TWO and THREE. */
function threePages(name: string, slips: Slips) {
  // The spare object defaults to null, so number 9 exists in every file but holds nothing unless a
  // test fills it.
  const { catalog = '/Type/Catalog/Pages 2 0 R', page = '', resources = '', content = '', extra = 'null' } = slips;
  const leaf = (contents: number, entries = '', tables = '') =>
    `<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 200]/Contents ${contents} 0 R/Resources<<${FONT}${tables}>>${entries}>>`;
  const text = (word: string, more = '') => stream('', `BT /F 24 Tf 20 150 Td (${word}) Tj ET ${more}`);
  // The count stays 3 whatever the kids are, so a broken kid does not change the number of pages
  // that the tree declares.
  const tree = `<</Type/Pages/Kids[${slips.kids ?? '3 0 R 4 0 R 5 0 R'}]/Count 3>>`;
  const pages = [leaf(6, '', slips.shared ? resources : ''), leaf(7, page, resources), leaf(8)];
  // Added content comes after the text has ended, so each page still begins with its word.
  const contents = [text('ONE', slips.shared ? content : ''), text('TWO', content), text('THREE')];
  return {
    name,
    bytes: handWritten([`<<${catalog}>>`, tree, ...pages, ...contents, extra]),
  };
}

async function showSecondPage({ app }: PdfStudio): Promise<void> {
  // Thumbnails are numbered from 0, so 1 is the second page.
  await app.page.locator('.th[data-i="1"]').click();
  await app.page.locator('#etl').getByText('TWO').waitFor({ state: 'attached' });
}

test('a page with a slip in its syntax keeps its place when it is extracted and merged', async ({ app }) => {
  const studio = new PdfStudio(app);
  // PDF numbers have no exponent form, so 3e2 is the slip. Read as 300 by 200 it would equal the
  // MediaBox.
  const file = threePages('plot.pdf', { page: '/ArtBox[0 0 3e2 2e2]' });
  await studio.open(file);
  await showSecondPage(studio);
  expect(textOfPage((await app.saved(() => app.press('[data-op=extract]'))).path, 1)).toBe('TWO');

  // The file is merged into itself, so its three pages must appear twice, with the flawed page
  // second and fifth.
  await app.choose([file], () => app.press('[data-op=merge]'));
  await expect(studio.status).toHaveText('Merged 1 file(s) at the end');
  const { path } = await studio.saveAs();
  expect([1, 2, 3, 4, 5, 6].map((page) => textOfPage(path, page)).join(' ')).toBe('ONE TWO THREE ONE TWO THREE');
});

test('a file with an untyped catalogue and a list for a table takes markups', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  // The catalogue lacks its type, and the second page has an array where a dictionary of XObjects
  // belongs.
  await studio.open(threePages('export.pdf', { catalog: '/Pages 2 0 R', resources: '/XObject[]' }));
  await showSecondPage(studio);
  await studio.chooseTool('whiteout');
  // The word's baseline at 150 lies 50 below the top of a page 200 high, so a box from 20 to 60
  // covers it. The page is otherwise empty and must come out entirely white.
  await studio.drag({ x: 10, y: 20 }, { x: 100, y: 60 });
  await expect(page.locator('#enotice')).toBeHidden();
  const { path } = await studio.saveAs();
  checkPdf(path);
  expect(renderPage(path, 2).rgb.every((channel) => channel === 255)).toBe(true);
});

test('a file that cannot be written says so on opening, and is refused as a source of pages', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  // The third kid is a dictionary written in place, where the page tree needs a reference to an
  // object.
  const file = threePages('odd.pdf', { kids: '3 0 R 4 0 R <</MediaBox[0 0 300 200]>>' });
  // In the second file the middle kid refers to object 9, which is null here. Both files can still
  // be opened and count three pages.
  for (const damaged of [file, threePages('gap.pdf', { kids: '3 0 R 9 0 R 5 0 R' })]) {
    await studio.open(damaged);
    await expect(page.locator('#enotice')).toContainText('no markup or change can be saved');
    await expect(page.locator('#eInfoPages')).toHaveText('3');
  }

  // Opening a sound file must also take away the notice that the damaged one left.
  await studio.open(await numberedPdf('plan.pdf'));
  await expect(page.locator('#enotice')).toBeHidden();
  await app.choose([file], () => app.press('[data-op=insertpdf]'));
  await expect(studio.status).toHaveText(/^Error: Could not read odd.pdf: This PDF is damaged/);
});

/**
 * The matrix stretches the image over the full width but only the lowest 99 points, clear of the
 * word at 150, so showSecondPage can still wait for its text.
 */
const scanOf = (entries: string, data: string): Slips => ({
  resources: '/XObject<</I 9 0 R>>',
  content: '300 0 0 99 0 0 cm /I Do',
  extra: stream(`/Subtype/Image/Width 300/Height 200${entries}`, data),
});

/**
 * The dictionary is valid and only the data is not: a JPEG stream cannot begin with these letters.
 */
const BAD_JPEG = scanOf('/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/DCTDecode', 'no JPEG');
/** Its one segment is a region that belongs to no page. */
const BAD_MASK = scanOf('/ImageMask true/Filter[/ASCIIHexDecode/JBIG2Decode]', '00000000 26 00 01 00000004 00000000>');

test('a page whose image cannot be decoded says so, and is neither flattened nor redacted', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(threePages('scan.pdf', BAD_JPEG));
  // Opening shows the first page, which is sound. The notice comes only once the second page is
  // shown.
  await expect(page.locator('#enotice')).toBeHidden();
  await showSecondPage(studio);
  await expect(page.locator('#enotice')).toContainText('Page 2 has an image that cannot be decoded');

  await studio.chooseTool('whiteout');
  // The box ends 60 below the top and the image begins at 200 - 99 = 101, so they do not touch.
  // The page is refused all the same, here and for the redaction below.
  await studio.drag({ x: 150, y: 20 }, { x: 200, y: 60 });
  await app.press('[data-op=flatten]');
  await app.answer();
  await expect(studio.status).toHaveText(/^Error: Page 2 has an image that cannot be decoded/);
  // A refused flatten must not use up the markup. Pages are counted from 0 here, so 1 is the
  // second.
  expect(await page.evaluate(() => window.QE.E.ann[1]), 'the markup is still pending').toHaveLength(1);
  await studio.chooseTool('redact');
  await studio.drag({ x: 10, y: 20 }, { x: 100, y: 60 });
  await app.press('#eSaveAs');
  await expect(studio.status).toHaveText(/^Could not save: Page 2 has an image that cannot be decoded/);
});

test('a page of which the file holds only a part says so', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  // The starting points are scattered, for example 6 * 37 = 222 gives 22, so that the text does
  // not compress below the 200 bytes kept of it. A more regular outline could fit whole and would
  // no longer be cut short.
  const outline = Array.from({ length: 99 }, (_, i) => `${i} 0 m ${(i * 37) % 200} 200 l S`).join(' ');
  const begun = deflateSync(outline).subarray(0, 200).toString('hex');
  // Filters apply in order: the hex digits become bytes first, then those are inflated. The hex
  // layer is complete, so only the compressed data breaks off.
  const form = '/Subtype/Form/BBox[0 0 300 200]/Filter[/ASCIIHexDecode/FlateDecode]';
  const cutShort = { resources: '/XObject<</I 9 0 R>>', content: '/I Do', extra: stream(form, `${begun}>`) };
  await studio.open(threePages('outline.pdf', cutShort));
  await expect(page.locator('#enotice')).toBeHidden();
  await showSecondPage(studio);
  const notice = 'Page 2 has damaged content, which is drawn only as far as it can be read.';
  await expect(page.locator('#enotice')).toHaveText(notice);
});

test('a lost image of any kind is reported for each page that draws it', async ({ app, page }) => {
  // Two grey pixels of one byte each, matching the hex data 00 and 80. With the hex filter alone
  // the image is sound; with DCT after it, the same two bytes would have to be a JPEG.
  const inline = (entries: string): Slips => ({ content: `BI /W 2/H 1/BPC 8/CS/G${entries} ID 0080> EI` });
  // The sound inline image guards against false reports, and the shared one checks that a single
  // broken object is reported for both pages that draw it.
  const cases: [kind: string, slips: Slips, pages: number[]][] = [
    ['stencil mask', BAD_MASK, [2]],
    ['inline', inline('/F[/AHx/DCT]'), [2]],
    ['sound inline', inline('/F/AHx'), []],
    ['on two pages', { ...BAD_JPEG, shared: true }, [1, 2]],
  ];
  for (const [kind, slips, wanted] of cases) {
    // Each case begins from a fresh start, so no result of the comparison before it can be
    // counted.
    await app.start();
    const { pages } = await compareFiles(page, threePages('a.pdf', {}), threePages('b.pdf', slips));
    const reported = pages.filter(({ problem }) => problem?.includes('Rev B has an image that cannot be decoded'));
    expect(reported.map(({ n }) => n).sort(), kind).toEqual(wanted);
  }
});
