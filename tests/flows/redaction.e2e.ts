/** What is blacked out in Compare is in no export, unless the export says that it is. */

import type { NamedBytes } from '#bridge/native';
import { lerp, type Point, type Rect, rectBetween } from '#core/geometry';
import { decodeUtf8 } from '#core/text';
import { readZipArchive } from '#core/zip/read';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { COPPER, textFile } from '#tests/bad-files/files';
import { compareDropped, listenToNotices } from '#tests/bad-files/roads';
import { type App, expect, test } from '#tests/driver';
import { dragSheet, mostGreenIn, openPair, settled, shownRegions } from '#tests/driver/compare';
import { type Exports, OF_ANY_COMPARISON, takeSteps } from '#tests/driver/exports';
import { pdfPageTexts } from '#tests/pdf-text';
import { drawing } from '../../src/features/compare/fixtures/drawings';
import { plateFile } from '../../src/features/dxf-workbench/fixtures/plates';

/**
 * Looked for in the notices of each export. A file that comes with it is allowed to hold the
 * secret.
 */
const WARNING = 'Redactions do not apply to this file';

/**
 * What one kind of comparison brings to the shared test below: how it is opened, what is covered,
 * and what may or may not be found in its exports afterwards.
 */
interface Scene {
  open(app: App): Promise<unknown>;
  /** Opposite corners of the redaction, given the box of the first difference. */
  cover(difference: Rect): [Point, Point];
  /**
   * It must also match the note of the first difference before anything is covered, which shows
   * that the secret was there to be given away.
   */
  secret: RegExp;
  /** From the note of the second difference, which is not covered. */
  plain: string;
  /**
   * These run after the exports of OF_ANY_COMPARISON, in the order written, and the names in
   * warned have to follow that same order.
   */
  exports: Exports;
  /** The exports that cannot leave the secret out. */
  warned: string[];
}

/**
 * Leaves a margin of 30 px on every side of the box.
 */
const around = ({ x, y, w, h }: Rect): [Point, Point] => [
  { x: x - 30, y: y - 30 },
  { x: x + w + 30, y: y + h + 30 },
];

/**
 * The supplier line differs in its last digit alone, 0001 against 0002, yet the secret stands in
 * its middle. The finish below is the second difference and stays uncovered.
 */
const supplierNote = (name: string, part: string, finish: string) => {
  const supplier = { x: 40, y: 60, text: `Supplier:ACME-SECRET-GMBH-MUNICH-WORKS/part-${part}` };
  return drawing(name, [{ texts: [supplier, { x: 40, y: 180, text: finish }] }]);
};

/**
 * \P is the line break of MTEXT, so OFFER is the first line and the price the second. A different
 * holeX gives the second difference, a CIRCLE.
 */
const pricedPlate = (name: string, price: number, holeX: number) =>
  plateFile(name, { holeX, more: [record('MTEXT', '8=NOTES 10=100 20=98 40=4', [1, `OFFER\\PPRICE ${price} EUR`])] });

/**
 * The pads go in before M02, which ends a Gerber file; anything after it would not be drawn. With
 * no pads, D11 is selected but flashes nothing.
 */
const boardWith = (name: string, pads: string) => textFile(name, COPPER.replace('M02*', `D11*${pads}M02*`));

const SCENES: Record<string, Scene> = {
  'a PDF, far from the letter that differs': {
    open: async (app) =>
      openPair(app, await supplierNote('a.pdf', '0001', 'PAINT'), await supplierNote('b.pdf', '0002', 'DEBURR')),
    // Fixed x values cover the middle of the line instead of the digit that differs. A text that
    // is covered in part must be left out as a whole.
    cover: ({ y, h }) => [
      { x: 265, y: y - 30 },
      { x: 480, y: y + h + 30 },
    ],
    secret: /SECRET/,
    plain: 'DEBURR',
    exports: {},
    warned: ['session'],
  },
  'a DXF drawing, in the second line of a text': {
    open: (app) =>
      compareDropped(app, [pricedPlate('a.dxf', 1111, 50), pricedPlate('b.dxf', 9999, 60)], '#dxf-pre-start'),
    // Takes the lowest 30 percent of the text's box, where the second line with the price lies,
    // before the margin is added.
    cover: ({ x, y, w, h }) => around({ x, y: y + 0.7 * h, w, h: 0.3 * h }),
    secret: /(1111|9999) EUR/,
    plain: 'CIRCLE',
    exports: {
      'entity differences': [() => window.showDXFWorkbenchModal('inspector'), 'button:has-text("Export Vector Diff")'],
      'saved drawing': ['#modes [data-v=dxf]', () => window.ACT.dxfSave()],
      SVG: [() => window.ACT.dxfExportSVG()],
      'picture of the editor': [() => window.ACT.dxfExportPNG()],
      'PDF of the drawing': [() => window.ACT.dxfSendToPDFStudio(), '#eSaveAs'],
    },
    warned: [
      'session',
      'DXF drawing',
      'entity differences',
      'saved drawing',
      'SVG',
      'picture of the editor',
      'PDF of the drawing',
    ],
  },
  'a board': {
    // Both pads are missing from Rev B, which makes two differences. X12345 is told as 1234.5 and
    // is covered; X14444 is told as 1444.4 and has to stay in the reports.
    open: (app) =>
      compareDropped(
        app,
        [boardWith('revA.gtl', 'X12345Y13579D03*X14444Y7000D03*'), boardWith('revB.gtl', '')],
        '#cam-pre-start-cmp',
      ),
    cover: around,
    // Where a difference lies is told all the same.
    secret: /FLASH @ \(1234|X12345/,
    plain: '1444.4',
    exports: {
      apertures: [() => window.ACT.camWorkbench('apertures'), '#cam-exp-dcode-csv'],
      drills: [() => window.ACT.camWorkbench('drills'), '#cam-exp-tcode-csv'],
    },
    warned: ['session'],
  },
};

/** What a file says in words. A picture says nothing, and has to be black in the covered area. */
async function contentOf(app: App, { name, bytes }: NamedBytes, covered: Rect): Promise<string> {
  // Each member is checked by its own type, so a picture or report inside a package gets the same
  // test as one saved by itself.
  if (name.endsWith('.zip')) {
    const members = readZipArchive(bytes).members.map((member) => contentOf(app, member, covered));
    return (await Promise.all(members)).join('\n');
  }
  if (!/\.(pdf|png)$/.test(name)) return decodeUtf8(bytes);
  // A PDF is tested twice, by its picture here and by its text below, since text under a black box
  // could still be copied out.
  expect(await mostGreenIn(app, bytes, covered), name).toBeLessThan(110);
  return name.endsWith('.pdf') ? (await pdfPageTexts(bytes)).join('\n') : '';
}

for (const [title, scene] of Object.entries(SCENES)) {
  test(`no export gives away a secret in ${title}`, async ({ app, page }) => {
    await scene.open(app);
    const [difference] = await shownRegions(app);
    expect(difference.note).toMatch(scene.secret);
    const [from, to] = scene.cover(difference);
    await page.locator('.defect-item .badge').first().click();
    const note = page.locator('.defect-item input');
    // Puts the secret into a note edited by hand as well. Dropping the first character keeps it
    // from being the automatic note word for word.
    await note.fill(`Checked: ${(await note.inputValue()).slice(1)}`);
    await page.evaluate(() => window.fit());
    await app.press('#rib-redact');
    await dragSheet(app, [from, to]);
    await app.press('#qv-off-tool-btn');
    // The sides are swapped after the redaction, so the exports must leave the secret out
    // whichever slot it came from.
    await app.press('#rib-swap');
    await settled(app);

    // The corners may have snapped to something nearby.
    const covered = rectBetween(lerp(from, to, 0.25), lerp(from, to, 0.75));
    const warned: string[] = [];
    for (const [name, steps] of Object.entries({ ...OF_ANY_COMPARISON, ...scene.exports })) {
      // Listening starts anew for each export, so a warning given for an earlier file is not
      // counted for this one.
      const notices = await listenToNotices(app);
      const file = await app.saved(() => takeSteps(app, steps));
      // The notice that the export is done may come after the file. Reading the warnings sooner
      // could miss one.
      await expect.poll(notices).toMatch(/\b(saved|exported)\b/i);
      await page.keyboard.press('Escape');
      if ((await notices()).includes(WARNING)) warned.push(name);
      else {
        const content = await contentOf(app, file, covered);
        expect(content, name).not.toMatch(scene.secret);
        // An export that left everything out would pass the check above, so those that list
        // differences must still tell the uncovered one.
        if (/report|list|package/.test(name)) expect(content, name).toContain(scene.plain);
      }
    }
    // The match is exact: an export that warns without need fails, just like one that ought to
    // warn and does not.
    expect(warned).toEqual(scene.warned);
  });
}
