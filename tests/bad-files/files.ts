/** Small sound files, and ways to spoil them. */
import type { NamedBytes } from '#bridge/native';
import { encodeUtf8 } from '#core/text';
import { buildZipArchive } from '#core/zip/write';
import { gerberText, TWO_PADS_AND_A_TRACK } from '#engines/cam/fixtures/boards';
import { drawing } from '../../src/features/compare/fixtures/drawings';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';
import { pictureNamed } from '../../src/features/pdf-studio/fixtures/documents';

export const textFile = (name: string, text: string): NamedBytes => ({ name, bytes: encodeUtf8(text) });

/** The first `share` of a file. */
export const cut = (name: string, { bytes }: NamedBytes, share: number): NamedBytes => ({
  name,
  bytes: bytes.slice(0, Math.floor(bytes.length * share)),
});

/**
 * The same bytes on every run. As 151 is odd, the first 256 bytes hold each value once (0, 151,
 * 46, 197 and so on), and the pattern then repeats.
 */
export const noise = (name: string): NamedBytes => ({
  name,
  bytes: Uint8Array.from({ length: 600 }, (_, at) => (at * 151) % 256),
});

export const COPPER = gerberText(TWO_PADS_AND_A_TRACK);
/**
 * One tool of 0.03 inch and one hole, at X1 Y1.
 */
const DRILL = 'M48\nINCH\nT1C0.03\n%\nT1\nX1.0Y1.0\nM30\n';

export const PDF_A = await drawing('a.pdf', [{}]);
export const PDF_B = await drawing('b.pdf', [{ squares: [{ x: 60, y: 60 }] }]);
export const DXF_A = plateFile('a.dxf');
export const DXF_B = plateFile('b.dxf', { holeX: 60 });
/**
 * Two revisions, each with a copper layer and a drill file. `replace` with a string changes only
 * the first `X15000`, so the copper differs in one coordinate while the drill files have equal
 * contents.
 */
export const BOARDS = [
  textFile('revA.gtl', COPPER),
  textFile('revA.drl', DRILL),
  textFile('revB.gtl', COPPER.replace('X15000', 'X16000')),
  textFile('revB.drl', DRILL),
];

/** Object 2 is the page tree, and 3 a blank page. */
export function barePdf(name: string, { kids = ['3 0 R'], side = 200 }): NamedBytes {
  // The position in this list decides the object number, and the references inside rely on it:
  // catalog 1, page tree 2, page 3.
  const objects = [
    '/Type/Catalog/Pages 2 0 R',
    `/Type/Pages/Kids[${kids.join(' ')}]/Count ${kids.length}`,
    `/Type/Page/Parent 2 0 R/MediaBox[0 0 ${side} 200]`,
  ];
  const body = objects.map((entries, index) => `${index + 1} 0 obj<<${entries}>>endobj\n`).join('');
  // No cross-reference table is written, so a reader has to find the objects by scanning the text.
  return textFile(name, `%PDF-1.4\n${body}trailer<</Root 1 0 R>>\n%%EOF`);
}

/** Its first page draws a form that draws ten forms, and so on, twelve deep. The second page is blank. */
export function endlessPdf(name: string): NamedBytes {
  // Closes the dictionary with its own `>>`. That is why the objects without a stream end in `>>`
  // below, and why the line that numbers them adds none.
  const stream = (entries: string, content: string) =>
    `${entries}/Length ${content.length}>>stream\n${content}\nendstream`;
  // Five objects come before the forms, so depth 0 is object 6 and its `/F` points to `depth + 7`,
  // object 7, the next form. The last one, object 17, names an object 18 that does not exist, but
  // it only fills a rectangle and never draws `/F`. Eleven levels of ten calls come to 10 ** 11
  // rectangles from a file of a few kilobytes.
  const forms = Array.from({ length: 12 }, (_, depth) =>
    stream(
      `/Subtype/Form/BBox[0 0 200 200]/Resources<</XObject<</F ${depth + 7} 0 R>>>>`,
      depth < 11 ? '/F Do '.repeat(10) : '0 0 9 9 re f',
    ),
  );
  const objects = [
    '/Type/Catalog/Pages 2 0 R>>',
    '/Type/Pages/Kids[3 0 R 4 0 R]/Count 2>>',
    '/Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Contents 5 0 R/Resources<</XObject<</F 6 0 R>>>>>>',
    '/Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]>>',
    stream('', '/F Do'),
    ...forms,
  ];
  const body = objects.map((object, index) => `${index + 1} 0 obj<<${object}\nendobj\n`).join('');
  return textFile(name, `%PDF-1.4\n${body}trailer<</Root 1 0 R>>\n%%EOF`);
}

/**
 * The files break at different depths. `circularPdf` has a page tree that lists itself as its
 * child, and `cutZip` loses the directory that a ZIP archive keeps at its end. `cutSession` stops
 * in the middle of its JSON, whereas `wrongSession` parses and is wrong only in its contents, with
 * a number where `pts` should hold points.
 */
export const UNREADABLE = {
  cutPdf: cut('cut.pdf', PDF_B, 0.5),
  pagelessPdf: barePdf('pageless.pdf', { kids: [] }),
  circularPdf: barePdf('circular.pdf', { kids: ['2 0 R'] }),
  cutPicture: cut('cut.png', pictureNamed('whole.png'), 0.5),
  emptyDxf: textFile('empty.dxf', ''),
  noiseDxf: noise('noise.dxf'),
  noiseGerber: noise('noise.gtl'),
  emptyDrill: textFile('empty.drl', ''),
  proseNetlist: textFile('prose.ipc', '404 Not Found'),
  cutZip: cut('cut.zip', { name: '', bytes: buildZipArchive([textFile('top.gtl', COPPER)]) }, 0.2),
  cutSession: textFile('cut.tavrick', '{"settings":{"dx":"40"},"files":{"A":'),
  wrongSession: textFile('wrong.tavrick', '{"settings":{"dx":"40"},"annotations":[{"kind":"cloud","pts":7}]}'),
};
