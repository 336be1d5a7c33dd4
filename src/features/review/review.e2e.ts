/*
 * Drives the running app through whole reviews and checks that statuses, notes, ignore areas and
 * markups stay with the right drawings. The usual path is to open a pair, review some differences,
 * disturb the view or the files, and then read the list, the audit text or the saved file. Session
 * tests save, often restart the app, and load the bytes they were given, so what reappears must
 * come from the file. Steps within a test build on each other, and list positions count from zero
 * while the labels shown count from one.
 */
import { createHash } from 'node:crypto';
import { type App, expect, test } from '#tests/driver';
import {
  approveAll,
  auditText,
  clickSheet,
  dragSheet,
  openFiles,
  openPair,
  settled,
  shownRegions,
} from '#tests/driver/compare';
import { drawing } from '../compare/fixtures/drawings';
import { plateFile } from '../dxf-workbench/fixtures/plates';
import { openSheets, review, row, statuses } from './fixtures/checklist';

/**
 * A point is 1/72 inch, so at 300 dpi at(60, 60) is pixel (250, 250). The factor fits no other
 * resolution, and the tests that choose one do not call at() afterwards.
 */
const PIXELS_PER_POINT = 300 / 72;
/**
 * Far enough apart for one drag to enclose a single square: (45, 45) to (95, 95) takes in the
 * first and leaves the one at 160 alone.
 */
const SQUARES = [60, 160, 260].map((x) => ({ x, y: 60 }));

const at = (x: number, y: number) => ({ x: x * PIXELS_PER_POINT, y: y * PIXELS_PER_POINT });
/**
 * Keys are the page and the zero-based place of a difference, so "1:2" is the third on page 1.
 * Keys whose value is false are dropped.
 */
const marks = (app: App) => app.page.evaluate(() => Object.keys(window.CMP.done).filter((key) => window.CMP.done[key]));
const isDirty = (app: App) => app.page.evaluate(() => window.isDirty());

async function loadSample(app: App, button: string, notice: string): Promise<void> {
  await app.page.evaluate(() => window.ACT.sampleDrawings());
  await app.page.locator(`#qv-modal-btn-${button}`).click();
  // The notice marks the end of loading; callers go on to review differences that must exist by
  // then.
  await expect(app.toast).toContainText(notice, { timeout: 60_000 });
}

/**
 * Waits for the sheet to settle, or the next step could still read the page just left.
 */
async function turnPage(app: App, button: 'next' | 'prev'): Promise<void> {
  await app.press(`#rib-${button}-page`);
  await settled(app);
}

async function choose(app: App, selector: string, value: string): Promise<void> {
  await (await app.reach(selector)).selectOption(value);
  await settled(app);
}

/**
 * Gives back the file that the press saves, so a test can inspect its text or load it again.
 */
const saveSession = (app: App) => app.saved(() => app.press('#rib-session-save'));

const loadSession = (app: App, file: { name: string; bytes: Uint8Array }) =>
  app.choose([file], () => app.press('#rib-session-load'));

test('an approval goes along when only Rev B is mirrored, and does not pass to its twin', async ({ app, page }) => {
  // The two squares trade places when Rev B is mirrored. The approved one, first until then, is
  // listed second, and the one now standing in its old place must stay open.
  await openSheets(app, [{ squares: [60, 280].map((x) => ({ x, y: 60 })) }]);
  await review(app, 0, 'Approved');
  await page.evaluate(() => window.toggleCompareSlotMirror('B', 'x'));
  expect(await statuses(app)).toEqual(['Open', 'Approved']);
  // Swapping the revisions moves nothing on the sheet, so the list has to read the same.
  await app.press('#rib-swap');
  await settled(app);
  expect(await statuses(app)).toEqual(['Open', 'Approved']);
});

test('statuses, notes and marks stay with their own differences', async ({ app, page }) => {
  await openSheets(app, [{ squares: SQUARES }]);
  await row(app, 0).locator('select').selectOption('Approved');
  await row(app, 2).locator('select').selectOption('Flagged');
  // The point (270, 70) lies within the third square, which starts at (260, 60). The click selects
  // it, and the note typed next must turn up in its row.
  await clickSheet(app, at(270, 70));
  await page.locator('#qv-sdn-note-input').pressSequentially('too big, "really"');
  await expect(row(app, 2).locator('input')).toHaveValue('too big, "really"');

  await app.press('#rib-ignore');
  // Encloses only the first square, the approved one. The two left in the list keep their own
  // statuses instead of moving up into its approval.
  await dragSheet(app, [at(45, 45), at(95, 95)]);
  await settled(app);
  expect(await statuses(app)).toEqual(['Open', 'Flagged']);
  // The only approval is hidden with its square, and a flag does not count as a mark.
  expect(await marks(app)).toEqual([]);

  // With the area cleared the approval has to return. Mirroring both revisions then reverses the
  // order from left to right: Approved, Open, Flagged becomes Flagged, Open, Approved.
  await app.press('#rib-ign-clear');
  await choose(app, '#rib-dpi', '150');
  await page.evaluate(() => window.toggleCompareSlotMirror('AB', 'x'));
  expect(await statuses(app)).toEqual(['Flagged', 'Open', 'Approved']);
  await app.press('#rib-swap');
  await settled(app);
  expect(await marks(app)).toEqual(['1:2']);

  // Approving the whole page changes open differences only, so the flagged one stays as it is.
  await approveAll(app);
  expect(await statuses(app)).toEqual(['Flagged', 'Approved', 'Approved']);
  await app.press('#markAll');
  await expect(app.toast).toContainText('no difference to approve on this page. #1 stays flagged.');
  // Two undos take back two steps, first the single "Ignored", then the approval of the whole
  // page. The press of #markAll in between changed nothing and must not have left a step of its
  // own, or the second undo would still show Approved in the middle.
  await review(app, 1, 'Ignored');
  await app.press('#rib-c-undo');
  expect(await statuses(app)).toEqual(['Flagged', 'Approved', 'Approved']);
  await app.press('#rib-c-undo');
  expect(await statuses(app)).toEqual(['Flagged', 'Open', 'Approved']);

  // Only the third difference passes this filter, so the next button has to skip the other two.
  await page.locator('#qv-defect-filter').selectOption('Approved');
  await page.locator('#nextD').click();
  await expect(row(app, 2)).toHaveClass(/active/);

  const csv = await app.saved(() => page.locator('#qv-export-csv-btn').click());
  // Expects a byte order mark, CRLF between lines, none after the last, and quotes doubled inside
  // a quoted note. The type is "removed" because the swap put the squares into Rev A.
  expect(csv.text).toMatch(
    /^\uFEFFDefect_ID,.*\r\n1,removed,.*,Flagged,"too big, ""really"""\r\n.*\r\n.*,Approved,""$/,
  );

  // The notice names b.pdf first, as the revisions were swapped when the new pair displaced them.
  // The filter must go back to ALL, or the new open differences would be hidden by the old choice.
  await openSheets(app, [{ squares: SQUARES }]);
  await expect(app.toast).toContainText('An earlier review of b.pdf and a.pdf was not saved.');
  await expect(page.locator('#qv-defect-filter')).toHaveValue('ALL');
  await expect(row(app, 2)).toBeVisible();
});

test('a review that other drawings displace can still be saved, with its own drawings', async ({ app, page }) => {
  await loadSample(app, 'dxf', 'Native DXF Vector Compare');
  await review(app, 0, 'Flagged', 'not lost');
  await loadSample(app, 'schematic', 'differences found.');
  const notice = page.locator('.review-set-aside');
  await expect(notice).toContainText('Enclosure_Carrier_RevA.dxf and Enclosure_Carrier_RevB.dxf was not saved');
  // The sample on screen has not been reviewed; it is the review set aside that still counts as
  // unsaved work.
  expect(await isDirty(app)).toBe(true);
  const session = await app.saved(() => notice.getByRole('button', { name: 'Save' }).click());
  await expect(notice).toBeHidden();
  expect(await isDirty(app)).toBe(false);

  // The schematic is open at this point, so the DXF drawings have to come out of the session
  // itself.
  await loadSession(app, session);
  await expect(app.toast).toContainText('Session restored', { timeout: 60_000 });
  // A note starts with text the app wrote and ends with what was typed, parted by " | ". Only the
  // typed end is checked.
  expect(await page.evaluate(() => window.DefectState.defects[0])).toMatchObject({
    status: 'Flagged',
    note: expect.stringMatching(/ \| not lost$/),
  });
  // A fresh approval makes the restored review unsaved again, so loading once more sets it aside.
  // Discarding it must leave nothing to save.
  await review(app, 1, 'Approved');
  await loadSession(app, session);
  await notice.getByRole('button', { name: 'Discard' }).click();
  expect(await isDirty(app)).toBe(false);
});

test('a revision that was closed by mistake comes back with its review, and a newer one keeps the ignored areas', async ({
  app,
  page,
}) => {
  // Rev A is blank, so each square in Rev B is one difference.
  const [a, b] = [await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares: SQUARES }])];
  await openPair(app, a, b);
  await app.press('#rib-ignore');
  // Encloses the third square, which leaves two differences to review.
  await dragSheet(app, [at(250, 50), at(290, 90)]);
  await settled(app);
  await review(app, 0, 'Approved');
  await review(app, 1, 'Flagged', 'ask');
  const notice = page.locator('.review-set-aside');
  // Closes and reopens one side at a time. Two statuses afterwards also prove that the ignore area
  // came back, as the third square would otherwise be listed as open.
  for (const [slot, file] of [
    ['B', b],
    ['A', a],
  ] as const) {
    await page.getByTitle(`Close Rev ${slot}`).click();
    await expect(notice).toBeVisible();
    await openFiles(app, [file], slot);
    expect(await statuses(app)).toEqual(['Approved', 'Flagged']);
    await expect(notice).toBeHidden();
  }
  expect(await isDirty(app)).toBe(true);
  // The new revision has the squares at 160 and 260. The ignore area is kept and hides the latter,
  // while the former starts as open: areas carry over to a newer file, approvals do not.
  await openFiles(app, [await drawing('c.pdf', [{ squares: SQUARES.slice(1) }])], 'B');
  expect(await statuses(app)).toEqual(['Open']);
  await expect(page.locator('#left-out')).toContainText('Ignore area on every page');
});

test('a review is set aside once when one revision after the other is replaced', async ({ app, page }) => {
  await openSheets(app, [{ squares: SQUARES }]);
  await app.press('#rib-redact');
  await dragSheet(app, [at(200, 140), at(240, 160)]);
  await review(app, 0, 'Flagged', 'ask');
  // Between the two rounds the new Rev A stands against the old Rev B. That halfway pair has no
  // review of its own and must not be set aside as a second one.
  for (const slot of ['A', 'B'] as const) {
    const texts = [{ x: 60, y: 150, text: `New ${slot}` }];
    await openFiles(app, [await drawing(`new-${slot}.pdf`, [{ texts }])], slot);
  }
  const notice = page.locator('.review-set-aside');
  await expect(notice).toContainText('The review of a.pdf and b.pdf was not saved.');
  // A count such as "1 of 2" would mean that more than one review is waiting.
  await expect(notice).not.toContainText('1 of');
  const { name } = await app.saved(() => notice.getByRole('button', { name: 'Save' }).click());
  expect(name).toBe('review_session.tavrick');
  expect(await isDirty(app)).toBe(false);
});

test('the next pair leaves nothing to save of a review that was saved', async ({ app, page }) => {
  await openSheets(app, [{ squares: SQUARES }]);
  // Puts a stamp, a distance measurement and an ignore area into the session, three kinds of work
  // that could each be taken for unsaved after loading.
  await app.press('#rib-stamp-app');
  await clickSheet(app, at(200, 200));
  await app.press('#rib-dist');
  for (const x of [60, 160]) await clickSheet(app, at(x, 150));
  await app.press('#rib-ignore');
  await dragSheet(app, [at(45, 45), at(95, 95)]);
  await settled(app);
  const session = await saveSession(app);
  await loadSession(app, session);
  await expect(app.toast).toContainText('Session restored');
  // Checked after each file, because the halfway pair could also leave something to save.
  for (const slot of ['A', 'B'] as const) {
    await openFiles(app, [await drawing(`new-${slot}.pdf`, [{}])], slot);
    expect(await isDirty(app), `after the new Rev ${slot}`).toBe(false);
  }
  await expect(page.locator('.review-set-aside')).toBeHidden();
});

test('ignore areas, a calibration and a nudge are work to save, and opening or auto-aligning is none', async ({
  app,
}) => {
  // Starts clean, does the work, expects it to count as unsaved, then saves so that the next call
  // starts clean too. The first check also covers whatever the test did before the call.
  const expectWork = async (work: () => Promise<unknown>) => {
    expect(await isDirty(app)).toBe(false);
    await work();
    await settled(app);
    expect(await isDirty(app)).toBe(true);
    await saveSession(app);
    expect(await isDirty(app)).toBe(false);
  };
  // The shift gives auto-align something to correct. That neither opening nor aligning is work to
  // save is shown by the first check inside the next expectWork.
  await openSheets(app, [{ squares: SQUARES, shift: { x: 3, y: 0 } }]);
  await app.press('#rib-autoalign');
  await settled(app);
  await expectWork(() => app.press('[data-nudge=x1]'));
  await app.press('#rib-ignore');
  await expectWork(() => dragSheet(app, [at(40, 40), at(112, 76)]));
  await app.press('#rib-calibrate');
  await expectWork(async () => {
    // Clicks at x = 50 and x = 100, two points 50 pt apart, which the answer then declares to be
    // 20 mm.
    for (const x of [200, 400]) await clickSheet(app, at(x / 4, 150));
    await app.answer({ val: 20, unit: 'mm' });
  });
  // Leaves a nudge unsaved on purpose. The next pair must not inherit it, nor may undo and redo
  // bring it back as work on the new drawings.
  await app.press('[data-nudge=x1]');
  await openSheets(app, [{ squares: SQUARES, shift: { x: 3, y: 0 } }]);
  for (const button of ['#rib-autoalign', '#rib-c-undo', '#rib-c-redo']) {
    await app.press(button);
    await settled(app);
    expect(await isDirty(app), `${button}, after unsaved work on the drawings before`).toBe(false);
  }
});

test('the audit report speaks for every page, also those nobody has turned to', async ({ app, page }) => {
  // With no drawings loaded the report must already say that the review is pending.
  expect(await auditText(app)).toContain('PENDING REVIEW');
  await page.evaluate(() => window.savePrefs({ scanMax: 1 }));
  await loadSample(app, 'schematic', 'differences found.');
  await turnPage(app, 'next');
  await review(app, 0, 'Flagged');
  // The report is read from page 1 although the flag is on page 2, so it has to gather pages that
  // are not on screen.
  await turnPage(app, 'prev');
  expect(await auditText(app)).toMatch(/Composite .* - Page 2 of 2/);
  await turnPage(app, 'next');
  // Takes the flag back, which leaves page 2 open. Approving page 1 in full is then not enough for
  // a release, and the notice must name the page that holds it up.
  await review(app, 0, 'Open');
  await turnPage(app, 'prev');
  await approveAll(app);
  expect(await auditText(app)).toContain('PENDING REVIEW');
  await expect(app.toast).toContainText('PENDING REVIEW, open differences on page 2');
  await turnPage(app, 'next');
  await app.press('#rib-ignore');
  await dragSheet(app, [at(40, 40), at(112, 76)]);
  await settled(app);
  await approveAll(app);
  // The s flag lets the dots run across lines, so the parts must appear in this order:
  // disposition, ignore area, final status.
  expect(await auditText(app)).toMatch(
    /DISPOSITION: APPROVED & VERIFIED FOR RELEASE.*Ignore area on every page: .* mil.*Status: APPROVED FOR FAB/s,
  );
});

test('a note whose difference the present settings hide is not passed over in silence', async ({ app, page }) => {
  await openSheets(app, [{ squares: SQUARES }]);
  await review(app, 0, 'Approved', 'only with the new gasket');
  await page.evaluate(() => window.ACT.cFit());
  await app.press('#rib-ignore');
  // Covers the first square, whose difference carries the note. It vanishes from the list, and
  // both the panel and the audit report must still count it.
  await dragSheet(app, [at(45, 45), at(95, 95)]);
  await settled(app);
  await expect(page.locator('#qv-hidden-flags')).toContainText('hide 1 note.');
  expect(await auditText(app)).toContain('Page 1: the present settings hide 1 note.');
});

test('a review comes back whole from its session, and only onto its own drawings', async ({ app, page }) => {
  await loadSample(app, 'schematic', 'differences found.');
  await app.press('#rib-tally');
  // Three badges take the numbers 1 to 3, so the restored tally has to go on with 4.
  for (const x of [100, 200, 300]) await clickSheet(app, at(x, 500));
  await app.press('#rib-dist');
  // A distance takes two clicks, so four make the two markups named in the notice.
  for (const x of [100, 200, 300, 400]) await clickSheet(app, at(x, 450));
  await app.press('#qv-off-tool-btn');
  await review(app, 1, 'Flagged', 'first');
  await turnPage(app, 'next');
  await review(app, 0, 'Flagged', 'second');
  expect(await isDirty(app)).toBe(true);
  const session = await saveSession(app);
  await expect(app.toast).toHaveText('Saved project session (.tavrick).');
  expect(await isDirty(app)).toBe(false);

  await app.start();
  await loadSession(app, session);
  // The notice counts the differences of the whole document, hence the pages are joined before
  // counting.
  const saved = Object.values(JSON.parse(session.text).defectsByPage).flat();
  await expect(app.toast).toContainText(` ${saved.length} defects & 2 markups loaded.`, { timeout: 60_000 });
  // Lists flagged differences as page/id and the typed end of the note; the empty array drops the
  // rest. The second row of page 1 gives "1/2 first".
  const flags = () =>
    page.evaluate(() =>
      [...window.DefectState.byPage.values()]
        .flat()
        .flatMap(({ page, id, status, note }) =>
          status === 'Flagged' ? `${page}/${id} ${note.split(' | ').at(-1)}` : [],
        ),
    );
  expect(await flags()).toEqual(['1/2 first', '2/1 second']);
  expect(await page.evaluate(() => window.QV_MEASURE.tally.nextNum)).toBe(4);

  // A null among the badges must be refused with its place in the file named, and before anything
  // on screen is replaced: both flags are still there afterwards.
  await loadSession(app, {
    name: 'broken.tavrick',
    bytes: new TextEncoder().encode('{"done":{},"tallyItems":[null]}'),
  });
  await expect(app.toast).toContainText(/Could not parse session file: .*"tallyItems.0/);
  expect(await flags()).toHaveLength(2);

  const [revA, revB] = [await drawing('a.pdf', [{}]), await drawing('b.pdf', [{ squares: SQUARES }])];
  await openPair(app, revA, revB);
  await approveAll(app);
  await app.press('#rib-stamp-app');
  await clickSheet(app, at(200, 200));
  const stamps = () => page.evaluate(() => window.QV_MEASURE.annotations.length);
  const ofFiles = await saveSession(app);
  // The bytes are the same under another name. The session must recognise the drawing by its
  // content and restore approvals and stamp without asking.
  await openPair(app, { ...revA, name: 'renamed.pdf' }, revB);
  await loadSession(app, ofFiles);
  await expect(app.toast).toContainText('Session restored');
  expect(await statuses(app)).toEqual(['Approved', 'Approved', 'Approved']);
  expect(await stamps()).toBe(1);

  await app.start();
  // After a restart the session and both drawings arrive in one drop, so they have to be sorted
  // out whatever their order.
  await app.drop([ofFiles, revA, revB], '#vp');
  await expect(app.toast).toContainText('Session restored');
  await expect(page).toHaveTitle(/^a.pdf vs b.pdf/);
  expect(await statuses(app)).toEqual(['Approved', 'Approved', 'Approved']);

  // A full turn leaves the blank page looking the same, but it is another file. Cancelling must
  // change nothing, and agreeing restores the session without its approvals and stamp.
  await openPair(app, await drawing('other.pdf', [{ rotate: 360 }]), revB);
  await loadSession(app, ofFiles);
  await expect(app.dialog).toContainText('made for a.pdf and b.pdf');
  await app.dialog.locator('#dC').click();
  expect(await marks(app)).toEqual([]);
  await loadSession(app, ofFiles);
  await app.answer();
  await expect(app.toast).toContainText('Session restored');
  expect(await statuses(app)).toEqual(['Open', 'Open', 'Open']);
  expect(await stamps()).toBe(0);

  // The added text makes a fourth difference. None of the four may take over an approval given to
  // other sheets.
  await openSheets(app, [{ squares: SQUARES, texts: [{ x: 60, y: 150, text: 'later' }] }]);
  await loadSession(app, ofFiles);
  await expect(app.dialog).toContainText('approved differences will be open again');
  await app.answer();
  await expect(app.toast).toContainText('Session restored');
  expect(await statuses(app)).toEqual(['Open', 'Open', 'Open', 'Open']);
});

test('a session that cannot be loaded says why', async ({ app }) => {
  const load = (session: object) =>
    loadSession(app, { name: 'a.tavrick', bytes: new TextEncoder().encode(JSON.stringify(session)) });
  // One line with only its end point given, (5, 5), as a minimal readable DXF. A session with a
  // single side must load.
  const line = '0\nSECTION\n2\nENTITIES\n0\nLINE\n11\n5\n21\n5\n0\nENDSEC\n0\nEOF\n';
  await load({ dxf: { nameA: 'a.dxf', rawA: line, unsaved: ['A'] } });
  await expect(app.toast).toContainText('Session restored');
  // This session names a drawing without containing it. Cancelling the dialog must say that the
  // open drawings were kept.
  await load({ files: { A: 'Sample_Schematic_RevA.pdf' } });
  await app.dialog.locator('#dC').click();
  await expect(app.toast).toHaveText('Could not restore the session: the open drawings were kept.');
  await load({ dxf: { rawA: 'no drawing' } });
  await expect(app.toast).toContainText('Could not parse session file: Invalid or binary DXF format.');
});

test('a DXF review survives other units, resolution and layers, and a restart', async ({ app, page }) => {
  await loadSample(app, 'dxf', 'Native DXF Vector Compare');
  await review(app, 0, 'Flagged', 'pad too small, reject');
  await review(app, 1, 'Approved');
  // Collects only what was reviewed, without ids or places, so the comparison holds even if the
  // list is numbered anew.
  const reviewed = () =>
    page.evaluate(() =>
      window.DefectState.defects.flatMap(({ status, dxfSummary, note }) =>
        status === 'Open' ? [] : { status, dxfSummary, note },
      ),
    );
  const expected = await reviewed();
  await choose(app, '#rib-cam-units', 'metric');
  await choose(app, '#rib-dpi', '200');
  // Switches off the layer of the last difference that shares no layer with a reviewed one. Hiding
  // a reviewed layer would remove the very entries that are compared next.
  await page.evaluate(async () => {
    const { defects } = window.DefectState;
    const kept = defects.filter(({ status }) => status !== 'Open').map(({ dxfLayer }) => dxfLayer);
    window.DXFState.applyLayerStateToParsers(
      defects.findLast(({ dxfLayer }) => !kept.includes(dxfLayer))?.dxfLayer ?? '',
      { visible: false },
    );
    await window.UIRibbon.reRenderActiveDXFLayers();
  });
  expect(await reviewed()).toEqual(expected);

  expect(await auditText(app)).toMatch(/DXF layers off, frozen or not chosen \(1\): \w+/);

  // Counted after the layer was switched off; the restored session must arrive at the same number.
  const count = (await shownRegions(app)).length;
  const session = await saveSession(app);
  await app.start();
  await loadSession(app, session);
  await expect(app.toast).toContainText(`Session restored: ${count} defects`, { timeout: 60_000 });
  expect(await reviewed()).toEqual(expected);

  // Once something is redacted, the package must leave out the DXF, and the notice has to say so.
  await app.press('#rib-redact');
  await dragSheet(app, [
    { x: 600, y: 600 },
    { x: 900, y: 800 },
  ]);
  await app.saved(() => app.press('#rib-export-qa-zip'));
  await expect(app.toast).toContainText('Left out: the DXF drawing (it would show what is redacted).');

  await openSheets(app, [{ squares: SQUARES }]);
  // The pair is now two PDFs, so nothing of the earlier DXF may remain in the session.
  expect(JSON.parse((await saveSession(app)).text).dxf).toBeNull();
});

test('the sample board is rejected, however it is drawn', async ({ app }) => {
  await loadSample(app, 'gerber', 'clearance violation flagged.');
  // The sample brings its own flagged violation, but that is not the user's work and leaves
  // nothing to save.
  expect(await isDirty(app)).toBe(false);
  // Outline drawing and mirroring change the picture, yet the report must still reject the board
  // with exactly one rule alert.
  await choose(app, '#rib-cam-render', 'outline');
  await app.press('#rib-cam-mirror');
  await settled(app);
  expect(await auditText(app)).toMatch(
    /DISPOSITION: REJECTED.*4-mil clearance.*Rule Alerts \(1\).*REJECTED \(REVISE\)/s,
  );
});

test('a CAM stack comes back from its session with its reviews on their layers', async ({ app, page }) => {
  await page.evaluate(async () => {
    const { generateSampleGerberCopper: copper } = window.UIRibbon.SampleGenerator;
    for (const slot of ['A', 'B'] as const) {
      // Both layers of a slot get the same copper, so a review restored onto the wrong layer could
      // not be told by its shape, only by the layer's name.
      const files = ['board.gtl', 'board.gbl'].map((name) => ({ name, text: copper(slot === 'B') }));
      await window.stageUploadedCAMFiles(files, slot, true);
    }
    await window.stageUploadedCAMFiles([{ name: 'board.gto', text: copper() }], 'B');
    // The layer board.gto exists only in Rev B and is switched off before comparing. The report
    // must list it as not on the sheets.
    for (const layer of window.CAMState.layersB) layer.enabled = layer.name !== 'board.gto';
    await window.executeConfiguredCAMCompare();
  });
  await turnPage(app, 'next');
  await review(app, 0, 'Flagged', 'bottom only');
  // Staged after the comparison and never compared. The session still has to bring back the stack
  // that was reviewed.
  await page.evaluate(() => window.stageUploadedCAMFiles([{ name: 'never-compared.gtl', text: 'M02*' }], 'A', true));
  const session = await saveSession(app);
  await app.start();
  await loadSession(app, session);
  await expect(app.toast).toContainText('Session restored', { timeout: 60_000 });
  // The order matters: the open difference belongs to board.gtl, and the flag with its note must
  // follow under board.gbl.
  expect(await auditText(app)).toMatch(
    /board\.gtl.*\[Open\].*board\.gbl.*\[Flagged\] [^|]*\| bottom only.*Rev B not on the sheets \(1\): board\.gto/s,
  );
});

test('layers opened one by one come back from their session', async ({ app, page }) => {
  // Loads each side through the single-file entrance instead of staging a stack, so the session
  // has to restore layers that came in this way.
  await page.evaluate(async () => {
    Object.assign(window, { __autoConfirmCAM: true });
    for (const slot of ['A', 'B'] as const) {
      const text = window.UIRibbon.SampleGenerator.generateSampleGerberCopper(slot === 'B');
      await window.compareLoadBytes(slot, new TextEncoder().encode(text), `${slot}.gbl`);
    }
  });
  await review(app, 0, 'Approved');
  const before = await statuses(app);
  const session = await saveSession(app);
  await app.start();
  await loadSession(app, session);
  await expect(app.toast).toContainText('Session restored', { timeout: 60_000 });
  expect(await statuses(app)).toEqual(before);
});

test('the session of a drawing against a PDF takes the PDF that is open', async ({ app, page }) => {
  const print = await drawing('print.pdf', [{ squares: SQUARES }]);
  await openPair(app, plateFile('plate.dxf'), print);
  const digest = createHash('sha256').update(print.bytes).digest('hex');
  // The first 16 hex digits stand for 8 bytes of the PDF's own digest. Finding them would mean
  // that the report was signed over the PDF alone and not over both drawings.
  expect(await auditText(app), 'signed over both').not.toContain(digest.slice(0, 16).toUpperCase());
  await review(app, 0, 'Flagged', 'wrong print');
  const session = await saveSession(app);
  await app.start();
  // Only the PDF is opened by hand. The session has to supply the DXF for Rev A and leave the open
  // print as Rev B.
  await openFiles(app, [print], 'B');
  await loadSession(app, session);
  await expect(app.toast).toContainText('Session restored', { timeout: 60_000 });
  expect(await page.evaluate(() => window.CMP.names)).toEqual({ A: 'plate.dxf', B: 'print.pdf' });
  expect((await statuses(app))[0]).toBe('Flagged');
});

test('"All" leaves it open that a new sheet has put the others beside their neighbours', async ({ app, page }) => {
  // The sheets differ only in height, squares at y = 40 or y = 120. Rev B has the new one in
  // front, so page 1 of Rev A meets a sheet it does not belong to.
  const [sheet, inserted] = [40, 120].map((y) => ({ squares: [40, 80, 120, 160, 200].map((x) => ({ x, y })) }));
  await openPair(app, await drawing('a.pdf', [sheet]), await drawing('b.pdf', [inserted, sheet]));
  await approveAll(app);
  // Approving the page may not settle the warning that the pages hardly match; it must be the one
  // entry left open.
  const open = await page.evaluate(() => window.DefectState.defects.filter(({ status }) => status === 'Open'));
  expect(open.map(({ note }) => note)).toEqual([expect.stringContaining('These two pages hardly match')]);
  await expect(page.locator('#align-scans')).toBeHidden();
});

test('five thousand differences are listed a screenful at a time', async ({ app, page }) => {
  await openSheets(app, [{ squares: SQUARES }]);
  await page.evaluate(() => {
    // A real region serves as the pattern, so the made-up ones have its other properties and
    // differ only in place and size.
    const [model] = window.CMP.cur?.regions ?? [];
    // Lays out 100 to a line: index 4999 lands at x = 99 * 14 = 1386 and y = 49 * 18 = 882. Boxes
    // 8 wide and high on this grid never touch.
    const place = (index: number) => ({ x: (index % 100) * 14, y: Math.floor(index / 100) * 18, w: 8, h: 8 });
    window.DefectState.initFromRegions(Array.from({ length: 5000 }, (_, index) => ({ ...model, ...place(index) })));
  });
  // Stepping back from the start goes round to the last difference, and the list has to scroll
  // there.
  await page.locator('#prevD').click();
  await expect(row(app, 4999)).toBeInViewport();
  // Counts the elements in the page, not the differences: only rows near the visible part may
  // exist.
  expect(await page.locator('.defect-item').count()).toBeLessThan(40);
});
