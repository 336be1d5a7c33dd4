/*
 * Runs the exports in the real application and checks the files they save. openLongPair loads a
 * pair with more pages than the automatic scan covers, so the image, CSV, report and text tests
 * start from a comparison that is still partial. The other two tests build their own input: a
 * document whose pages cannot be fetched, and two folders with one file for each verdict under
 * test. Expected counts derive from PLANTED_CHANGES, so they follow the fixtures.
 */
import { encodeUtf8 } from '#core/text';
import { type App, expect, test } from '#tests/driver';
import { openPair, sendFile } from '#tests/driver/compare';
import { pdfPageTexts } from '#tests/pdf-text';
import { drawing } from '../fixtures/drawings';
import { PLANTED_CHANGES, revision } from '../fixtures/revisions';

/** Longer than the program scans by itself, so the exports must compare the remaining pages. */
async function openLongPair(app: App): Promise<void> {
  // Has to be set before the pair is opened, or the scan would start under the default limit.
  await app.page.evaluate(() => Object.assign(window.PREF, { scanMax: 1 }));
  await openPair(
    app,
    await revision('A', { pageCount: 3 }),
    await revision('B', { pageCount: 4, changedPages: [1, 3] }),
  );
}

/**
 * Changes planted on each changed page of Rev B.
 */
const COUNT = PLANTED_CHANGES.length;

test('the image, the table and the report cover what was found on every page', async ({ app }) => {
  await openLongPair(app);

  const png = await app.saved(() => app.press('#rib-export-img'));
  // A PNG file states its width at byte 16 and its height at byte 20, both big-endian, which is
  // what getUint32 reads by default.
  const header = new DataView(png.bytes.buffer);
  expect([png.name, header.getUint32(16), header.getUint32(20)]).toEqual(['tavrick_page1.png', 2480, 1750]);

  const csv = await app.saved(() => app.page.evaluate(() => window.ACT.saveCsv()));
  const rows = csv.text.split('\n').slice(1);
  // The first character of a row is its page number, which works while pages have one digit. Page
  // 2 is unchanged and adds no row; page 4 exists in Rev B alone and adds a single one.
  expect(rows.map((row) => row[0]).join('')).toBe(`${'1'.repeat(COUNT)}${'3'.repeat(COUNT)}4`);
  expect(rows[0]).toMatch(/^1,1,Changed,24\.\d\d,19\.\d\d,.*,No,,"Text changed: ""330"" → ""830"""$/);

  // Approves one difference; the next step flags another and adds to its note, so the report has
  // all three statuses to count.
  await app.page.evaluate(() => window.ACT.nextDiff().then(window.ACT.toggleReviewed));
  await app.page.evaluate(() => {
    window.DefectState.setStatus(1, 'Flagged');
    window.DefectState.defects[1].note += ' Hole too small';
  });
  const report = await app.saved(() => app.press('#rib-export-pdf'));
  const [summary, ...sheets] = await pdfPageTexts(report.bytes);
  // Pages 1 and 3 bring COUNT differences each and page 4 brings one. Taking off the approved and
  // the flagged one leaves 2 * COUNT - 1 open.
  expect(summary).toContain(
    `${2 * COUNT + 1} differences on 3 of 4 pages: 1 Approved, 1 Flagged, ${2 * COUNT - 1} Open.`,
  );
  expect(summary).toContain('Disposition REJECTED (REVISE)');
  expect(summary).toMatch(/Page 2\s+No differences.*Page 4\s+Only in Rev B/s);
  expect(sheets.join()).toContain('Text changed: "330" -> "830"');
  expect(sheets.join()).toContain('Hole too small');
  // Page 2 is named in the summary but gets no sheet, having no differences.
  expect(sheets.join()).not.toContain('Page 2');
});

test('a page that could not be drawn is never reported as free of differences', async ({ app }) => {
  await app.page.evaluate(
    async (file) => {
      // Keeps page 2 out of the automatic scan, so it is first compared by the export, after
      // getPage has been replaced.
      window.PREF.scanMax = 1;
      await window.compareLoadBytes('A', file.bytes, file.name, '');
      await window.compareLoadBytes('B', file.bytes, file.name, '');
      // Both slots hold the same file, so a failed page is the one thing the exports can have to
      // tell.
      Object.assign(window.CMP.B ?? {}, { getPage: () => Promise.reject(new Error('the page is damaged')) });
    },
    await sendFile(app.page, await revision('A', { pageCount: 2 })),
  );
  const [summary] = await pdfPageTexts((await app.saved(() => app.press('#rib-export-pdf'))).bytes);
  expect(summary).toContain('INCOMPLETE: 1 of 2 pages');
  expect(summary).not.toContain('No differences on');
  await expect(app.toast).toContainText('1 page could not be compared whole');

  const csv = await app.saved(() => app.page.evaluate(() => window.ACT.saveCsv()));
  // Without the m flag, $ matches the end of the file alone, so this row must also be the last.
  expect(csv.text).toMatch(/\n2,,Not compared,+the page is damaged$/);
});

test('the text compare lists the lines that differ and exports them', async ({ app }) => {
  await openLongPair(app);
  await app.press('#rib-text-diff');
  await expect(app.dialog.locator('.text-change').first()).toHaveText('-R1 330');
  const { text } = await app.saved(() => app.answer());
  expect(text).toContain('Page 3\n- R1 330\n+ R1 830\n+ DEBURR\n');
});

test('the batch compare gives every file of two folders a verdict', async ({ app }) => {
  const [a, b, moved] = await Promise.all([revision('A'), revision('B'), revision('A', { shift: { x: 5, y: 0 } })]);
  // Sets each text 30 below the one before. Swapping the two values gives the same lines in
  // another order, which is what "Text moved" stands for.
  const stack = (...values: string[]) =>
    drawing('stack.pdf', [{ texts: values.map((text, i) => ({ text, x: 60, y: 90 + 30 * i })) }]);
  const [stacked, exchanged] = await Promise.all([stack('12', '14'), stack('14', '12')]);
  const folder = (files: Record<string, Uint8Array>) =>
    Object.entries(files).map(([name, bytes]) => ({
      name: `${name}.pdf`,
      mimeType: 'application/pdf',
      buffer: Buffer.from(bytes),
    }));
  const original = folder({
    exchanged: stacked.bytes,
    broken: a.bytes,
    edited: a.bytes,
    gone: a.bytes,
    kept: a.bytes,
    moved: a.bytes,
  });
  // Differs from the original folder by one case per file: EDITED checks that names pair
  // regardless of case, and junk bytes make a file that cannot be read as a PDF.
  const revised = folder({
    exchanged: exchanged.bytes,
    broken: encodeUtf8('junk'),
    EDITED: b.bytes,
    kept: a.bytes,
    moved: moved.bytes,
    new: b.bytes,
  });

  const picks = [original, revised];
  // Listens before the button is pressed, because the pickers open one after the other: the first
  // takes the original folder, the second the revised.
  app.page.on('filechooser', (chooser) => chooser.setFiles(picks.shift() ?? []));
  await app.press('#qv-cmp-launch-batch');
  const { text } = await app.saved(() => app.answer());
  const [head, ...rows] = text.split('\n');
  expect(head).toContain('Folder A,Folder B');
  // Keeps the name, verdict and two line counts, and drops the details and folders. The rows are
  // expected by name, though the files were handed over in another order.
  expect(rows.map((row) => row.split(',', 4).join())).toEqual([
    'broken.pdf,Not compared,,',
    'edited.pdf,Text differs,1,2',
    'exchanged.pdf,Text moved,0,0',
    'gone.pdf,Only in A,,',
    'kept.pdf,Identical,,',
    'moved.pdf,Same text,0,0',
    'new.pdf,Only in B,,',
  ]);
});
