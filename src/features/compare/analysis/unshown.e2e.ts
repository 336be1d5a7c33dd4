/*
 * Builds tiny PDF files as text and compares them in the app, to check that changes are listed
 * which the drawn sheet shows poorly or not at all: in annotations, hidden layers, print and page
 * size. Small helpers yield pieces of page content, `sheet` puts them into a file, and two tables
 * give the regions expected for each pair. `expectListed` runs a table row by row. One further
 * test wants no regions for a file that was merely saved differently, which needs the `qpdf`
 * program on the path.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { NamedBytes } from '#bridge/native';
import { encodeUtf8 } from '#core/text';
import { expect, test } from '#tests/driver';
import { compareFiles, openPair, shownRegions } from '#tests/driver/compare';

/**
 * Whatever is left out gets the default in `sheet`, so `{}` is a page with nothing but its frame.
 */
interface Sheet {
  content?: string;
  /** The content of the form `/Form`. */
  form?: string;
  /**
   * Dictionary entries without the `/Rect`: `sheet` gives every annotation the same one, so they
   * all lie in one place.
   */
  annotations?: string[];
  /**
   * Width and height in points, as they go into the `/MediaBox`.
   */
  size?: string;
}

/**
 * The length counts characters, while the file is encoded as UTF-8. The two agree only for ASCII,
 * so the text must not contain anything else.
 */
const stream = (entries: string, text: string): string =>
  `<<${entries}/Length ${text.length}>>stream\n${text}\nendstream`;

/**
 * Sets what a layer does in print, apart from the catalog's `/OFF` list: /Mark is on that list but
 * has `ON`, /Guide is not on it but has `OFF`.
 */
const PRINTS = (state: string): string => `/Usage<</Print<</PrintState/${state}>>>>`;

/**
 * A small page with a frame. Of its layers, /Notes and /Cover are off, /Mark is off but prints, /Guide is on but does
 * not print, /Plain is on, and /Unless shows while /Plain is off. Object 5, the form, can serve as an appearance.
 */
function sheet(name: string, { content = '', form = '', annotations = [], size = '288 216' }: Sheet): NamedBytes {
  // The outer dictionary is left open on purpose. The page adds its `/XObject` entry before
  // closing it; the form closes it at once, and so cannot call itself.
  const resources = `/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>/Properties<</Notes 6 0 R
    /Cover 7 0 R/Mark 8 0 R/Guide 9 0 R/Plain 10 0 R/Unless<</Type/OCMD/OCGs[10 0 R]/P/AllOff>>>>`;
  // The place in this array gives the object number, counted from 1, and the references are
  // written out by hand. The page is 3, its content 4, the form 5 and the layers 6 to 10. An
  // object put in between would shift all later ones, and `/Size` is one more than the last
  // number.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R/OCProperties<</OCGs[6 0 R 7 0 R 8 0 R 9 0 R 10 0 R]/D<</OFF[6 0 R 7 0 R 8 0 R]>>>>>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${size}]/Contents 4 0 R${resources}/XObject<</Form 5 0 R>>>>
      /Annots[${annotations.map((entries) => `<</Rect[60 140 220 200]${entries}>>`).join('')}]>>`,
    stream('', `10 10 268 196 re S ${content}`),
    stream(`/Subtype/Form/BBox[0 0 288 216]${resources}>>`, form),
    ...['(Notes)', '(Cover)', `(Mark)${PRINTS('ON')}`, `(Guide)${PRINTS('OFF')}`, '(Plain)'].map(
      (layer) => `<</Type/OCG/Name${layer}>>`,
    ),
  ];
  // There is no cross-reference table, so a reader has to find the objects by their `n 0 obj`
  // lines.
  const body = objects.map((object, index) => `${index + 1} 0 obj\n${object}\nendobj\n`).join('');
  return { name, bytes: encodeUtf8(`%PDF-1.6\n${body}trailer\n<</Root 1 0 R/Size 11>>\n%%EOF\n`) };
}

/**
 * The layer must be a key of `/Properties` in `sheet`. `q` and `Q` keep a colour set inside, such
 * as the white of `COVER`, from reaching what follows, and the space at the end lets pieces be
 * joined or nested.
 */
const on = (layer: string, content: string): string => `/OC/${layer} BDC q ${content} Q EMC `;
const text = (words: string): string => `BT /F 12 Tf 40 60 Td (${words}) Tj ET`;
const bar = (y: number): string => `40 ${y} 80 2 re f `;
const annotated = (...annotations: string[]): Sheet => ({ annotations });
/**
 * Only the right edge depends on the width: 200 puts it at x 220, and 220 puts it at 240. Texts
 * and bars start at x 40, y 60 or higher, and so lie within the frame.
 */
const frame = (width: number): string => `20 20 ${width} 150 re S `;
/**
 * White from 20 20 to 220 170, which would hide `bar(60)` if the layer were shown.
 */
const COVER = on('Cover', '1 g 20 20 200 150 re f');
const PICTURED = '/AP<</N 5 0 R>>';

/**
 * Each note starts with the region's kind: `a` for added, `c` for changed, `r` for removed. They
 * must stand in sorted order, because the regions found are sorted before they are compared.
 */
type Change = [what: string, before: Sheet, after: Sheet, notes: string[]];

/**
 * Flags `/F 36` are Print (4) plus NoView (32), so that stamp never shows on screen. The bar in
 * the circle's row, at 130 168 and 20 by 4, lies around 140 170, the centre of the annotation's
 * rectangle, so one change encloses the other.
 */
const CHANGES: Change[] = [
  ['a stamp', {}, annotated('/Subtype/Stamp/Name/NotApproved/F 4'), ['a Stamp annotation added: "NotApproved"']],
  [
    'another stamp',
    annotated('/Subtype/Stamp/Name/Approved'),
    annotated('/Subtype/Stamp/Name/Draft'),
    ['c Stamp annotation changed: "Approved" → "Draft"'],
  ],
  ['a circle', annotated('/Subtype/Circle/C[1 0 0]'), {}, ['r Circle annotation removed']],
  [
    'the text behind an icon',
    annotated(`/Subtype/Text/Contents(OK)${PICTURED}`),
    annotated(`/Subtype/Text/Contents(Hold)${PICTURED}`),
    ['c Text annotation changed: "OK" → "Hold"'],
  ],
  [
    'the picture of a stamp that only prints',
    { ...annotated(`/Subtype/Stamp/F 36${PICTURED}`), form: bar(60) },
    { ...annotated(`/Subtype/Stamp/F 36${PICTURED}`), form: bar(70) },
    ['c Stamp annotation changed'],
  ],
  [
    'a drawn annotation, once',
    {},
    { ...annotated(`/Subtype/Ink${PICTURED}`), form: bar(60) },
    ['a Ink annotation added'],
  ],
  [
    'a circle that brings no picture, around another change',
    {},
    { ...annotated('/Subtype/Circle/C[1 0 0]/BS<</W 2>>'), content: '130 168 20 4 re f' },
    ['a', 'a Circle annotation added'],
  ],
  [
    'a highlight that brings no picture',
    {},
    annotated('/Subtype/Highlight/C[1 1 0]/QuadPoints[60 200 220 200 60 140 220 140]'),
    ['a Highlight annotation added'],
  ],
  [
    'text on a hidden layer',
    { content: on('Mark', text('HOLE 3.0')) },
    { content: on('Mark', text('HOLE 3.2')) },
    ['c The hidden layer "Mark" differs here. Text changed: "3.0" → "3.2"'],
  ],
  [
    'a hidden line within a change that shows',
    { content: on('Notes', bar(60)) },
    { content: frame(200) },
    ['a', 'r The hidden layer "Notes" differs here'],
  ],
  [
    'hidden text within a change that shows',
    { content: on('Notes', text('HOLE 3.0')) },
    { content: `${on('Notes', text('HOLE 3.2'))} ${frame(200)}` },
    ['a', 'c The hidden layer "Notes" differs here. Text changed: "3.0" → "3.2"'],
  ],
  [
    'a hidden layer in a form, under another',
    { content: `/Form Do ${COVER}` },
    { content: `/Form Do ${COVER}`, form: on('Notes', bar(60)) },
    ['a The hidden layer "Notes" differs here'],
  ],
  ['a layer within a layer', {}, { content: on('Notes', on('Cover', bar(60))) }, ['a A hidden layer differs here']],
  ['what a shown layer hides', { content: on('Unless', bar(60)) }, {}, ['r The hidden layer "Plain" differs here']],
  ['what no longer prints', { content: bar(60) }, { content: on('Guide', bar(60)) }, ['r The print differs here']],
];

/** Changes that lie in one place, or one within the other. */
const LAYERED: Change[] = [
  [
    'hidden text within a frame that another hidden layer changed',
    { content: on('Notes', frame(200)) + on('Cover', text('HOLE 4.0')) },
    { content: on('Notes', frame(220)) + on('Cover', text('HOLE 5.0')) },
    ['c The hidden layer "Cover" differs here. Text changed: "4.0" → "5.0"', 'c The hidden layer "Notes" differs here'],
  ],
  [
    'one change on two hidden layers',
    { content: on('Notes', text('HOLE 4.0')) + on('Cover', text('HOLE 4.0')) },
    { content: on('Notes', text('HOLE 5.0')) + on('Cover', text('HOLE 5.0')) },
    [
      'c The hidden layer "Cover" differs here. Text changed: "4.0" → "5.0"',
      'c The hidden layer "Notes" differs here. Text changed: "4.0" → "5.0"',
    ],
  ],
  [
    'a layer within a layer, and what no longer prints, within a changed frame',
    { content: on('Notes', frame(200)) + bar(100) },
    { content: on('Notes', frame(220) + on('Cover', bar(60))) + on('Guide', bar(100)) },
    ['a A hidden layer differs here', 'c The hidden layer "Notes" differs here', 'r The print differs here'],
  ],
  [
    'text that shows, over a hidden frame',
    { content: text('HOLE 4.0') + on('Notes', frame(200)) },
    { content: text('HOLE 5.0') + on('Notes', frame(200)) },
    ['c Text changed: "4.0" → "5.0"'],
  ],
];

async function expectListed(page: Page, changes: readonly Change[]): Promise<void> {
  for (const [what, before, after, notes] of changes) {
    const { pages } = await compareFiles(page, sheet('a.pdf', before), sheet('b.pdf', after));
    // The remark that starts with "It cannot" is cut off. A region without a note leaves its kind
    // alone, as in `a`.
    const listed = pages[0].regions.map(({ kind, note = '' }) =>
      `${kind} ${note.replace(/\. It cannot.*/, '')}`.trim(),
    );
    // A soft check lets the remaining rows run after one has failed, and `what` tells which it
    // was.
    expect.soft([listed.sort(), pages[0].problem], what).toEqual([notes, null]);
  }
}

test('a change that the sheet cannot show is listed', ({ app }) => expectListed(app.page, CHANGES));
// The last row has the same hidden frame on both sides, which must not be listed beside the
// changed text.
test('each layer has its own changes listed, and once', ({ app }) => expectListed(app.page, LAYERED));

test('the same stamps and hidden layers raise nothing, however the file is saved', async ({ app }, info) => {
  // Holds hidden and print-only layers, and annotations with and without a picture of their own.
  const original = sheet('a.pdf', {
    content: on('Notes', text('HOLE 3.0')) + on('Mark', bar(100)) + on('Guide', bar(120)),
    form: text('VOID'),
    annotations: [
      '/Subtype/Stamp/Name/Draft/OC 6 0 R',
      '/Subtype/FreeText/Contents(3.0)',
      `/Subtype/Stamp/F 36${PICTURED}`,
    ],
  });
  const path = info.outputPath('a.pdf');
  writeFileSync(path, original.bytes);
  for (const options of [['--object-streams=generate'], ['--encrypt', '', 'owner', '256', '--']]) {
    // `qpdf` has to repair the handwritten file. Without `--warning-exit-0` its warnings would
    // give a failing exit code, on which `execFileSync` throws. The final `-` sends the result to
    // standard output.
    const bytes = execFileSync('qpdf', ['--no-warn', '--warning-exit-0', ...options, path, '-']);
    const { pages } = await compareFiles(app.page, original, { name: 'b.pdf', bytes });
    expect(pages, options[0]).toMatchObject([{ regions: [], problem: null }]);
  }
});

test('pages of different sizes are called so, in the status line and in the list', async ({ app, page }) => {
  await openPair(app, sheet('a.pdf', {}), sheet('b.pdf', { size: '400 216' }));
  // At 72 points to the inch, 288 × 216 points are 4 × 3 inches, or 102 × 76 mm, and 400 points
  // are 141 mm.
  const sizes = 'The page sizes differ (Rev A 102 × 76 mm, Rev B 141 × 76 mm)';
  await expect(page.locator('#st')).toContainText(sizes);
  expect(await shownRegions(app)).toMatchObject([{ note: expect.stringContaining(sizes) }]);

  // The same sheet turned upright has equal sides in another order, and still counts as a
  // different size.
  const { pages } = await compareFiles(app.page, sheet('a.pdf', {}), sheet('b.pdf', { size: '216 288' }));
  expect(pages[0].regions.map(({ note }) => note).join()).toContain('Rev B 76 × 102 mm');
});
