/*
 * Drives the studio through the life of its documents: opening, switching tabs, saving, reloading,
 * unlocking and recovering after a crash. The tests act through the real controls, but reach into
 * window.QE, window.TABS and window.native where they need a quick change or must play the part of
 * the disk. Stubs for the disk have to be in place before the step that reads them. The recovery
 * tests go further and keep the saved copies in session storage, which survives the restart that
 * stands for a crash.
 */
import { fileURLToPath } from 'node:url';
import { PDFDocument } from '@cantoo/pdf-lib';
import type { Page } from '@playwright/test';
import type { NamedBytes } from '#bridge/native';
import { encodeUtf8 } from '#core/text';
import { dxfFile, record } from '#engines/dxf/fixtures/dxf-text';
import { generateSampleMechanicalDXF } from '#engines/dxf/sample';
import type { NativeBridge } from '#platform/native';
import { expect, test } from '#tests/driver';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { DAMAGED_PDF, numberedPdf, pictureNamed } from '../fixtures/documents';

const BOX = { t: 'rect', x: 100, y: 100, w: 80, h: 40 } as const;

/**
 * The circle gives the drawing something to show, so that it opens and the other entity can be
 * reported as left out.
 */
const dxfWith = (type: string): string => dxfFile({ entities: [record('CIRCLE', '40=5'), record(type)] });

/**
 * Sets the pending markups directly, replacing those of all pages, and so must ask for the tabs to
 * be drawn again. A test that needs an undo step uses addAnn instead.
 */
const addBox = (page: Page) =>
  page.evaluate((box) => {
    window.QE.E.ann = { 0: [box] };
    window.TABS.render();
  }, BOX);

/**
 * Changes the document's bytes through the writer, in contrast to addBox, which leaves a pending
 * markup. The result says whether the change was made.
 */
const retitle = (page: Page, title: string) =>
  page.evaluate((text) => window.QE.mutate((writer) => writer.setTitle(text), 'Retitled'), title);

/**
 * Opens with a path, without which there is no file to save over and no check for changes on disk.
 * The bytes cross into the page as plain numbers and become an array of bytes again there.
 */
const openAt = (page: Page, { name, bytes }: NamedBytes, path: string) =>
  page.evaluate((file) => window.QE.openBytes(new Uint8Array(file.bytes), file.name, file.path), {
    name,
    path,
    bytes: [...bytes],
  });

test('tabs keep their own work through a failed open, and ask before it is lost', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await app.showView('edit');
  // With nothing open, only the first of several dropped files is taken. The tab strip stays
  // hidden while there is one document.
  await app.drop([await numberedPdf('a.pdf', 3), await numberedPdf('ignored.pdf')], '#eempty');
  await expect(studio.status).toHaveText('Opened a.pdf');
  await expect(app.toast).toContainText('Not opened: 1 more file.');
  await expect(page.locator('#etabs')).toBeHidden();
  await app.press('#eUndo');
  await expect(studio.status).toHaveText('Nothing to undo');
  // Leaves the first tab on page 2, so that coming back to it can show that each tab keeps its own
  // place.
  await app.press('#eHudNext');

  await studio.open(pictureNamed('scan.PNG'));
  await addBox(page);
  await studio.tabs.first().click();
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 2 / 3');
  // The failed open must leave both tabs, the unsaved mark and the current document as they were.
  await studio.pick(DAMAGED_PDF);
  await expect(studio.status).toContainText('Could not open damaged.pdf: ');
  await expect(studio.tabs.locator('span')).toHaveText(['a.pdf', 'scan.pdf •']);
  await expect(page).toHaveTitle('a.pdf - Orvane Pro');

  await app.pressKeys('Control+Tab');
  await expect(page.locator('#eInfoAnnots')).toHaveText('1');
  await app.pressKeys('Control+w');
  await expect(app.dialog).toContainText('scan.pdf has unsaved changes. Close it anyway?');
  // The cancelling button has the focus, so a hasty Enter does not throw work away.
  await expect(app.dialog.locator('#dC')).toBeFocused();
  await app.press('#dC');
  await expect(studio.tabs).toHaveCount(2);
  await studio.tabs.last().locator('.x').click();
  await app.answer();
  await expect(page).toHaveTitle('a.pdf - Orvane Pro');
  // This document has no changes, so it closes without a question.
  await app.pressKeys('Control+w');
  await expect(page.locator('#eempty')).toBeVisible();
  expect(await page.evaluate(() => window.isDirty())).toBe(false);
});

test('a file from outside is shown, but of several none takes the place of a tab chosen meanwhile', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('plan.pdf'));
  const { bytes } = await numberedPdf('any.pdf');
  await page.evaluate(
    (content) => {
      // Holds back the second file until the test dispatches the event, which leaves time to
      // choose a tab while the opening is under way.
      const chosen = new Promise((resolve) => addEventListener('chosen', resolve));
      window.native.readFile = async (path) => {
        if (path === 'second.pdf') await chosen;
        return { name: path, path, bytes: new Uint8Array(content) };
      };
    },
    [...bytes],
  );
  // The promise is discarded on purpose: waiting for it here would block the test, since the
  // second file is released only later.
  const handOver = (...names: string[]) =>
    page.evaluate((paths) => void window.openExternal(...paths.map((path) => ({ name: path, path }))), names);
  await handOver('first.pdf', 'second.pdf', 'third.pdf');
  await expect(page).toHaveTitle(/^first/);
  await studio.tabs.first().click();
  await page.evaluate(() => dispatchEvent(new Event('chosen')));
  // The late files still get their tabs, 1 + 3 = 4, but the chosen one stays in front.
  await expect(studio.tabs).toHaveCount(4);
  await expect(page).toHaveTitle(/^plan/);
  // A file handed over alone does come to the front, even though a tab was chosen before.
  await handOver('alone.pdf');
  await expect(page).toHaveTitle(/^alone/);
});

test('files are taken also when they are let go just as they reach another element', async ({ app, page }) => {
  await app.showView('edit');
  // The drag is sent over the DevTools protocol, so the browser itself finds the element under the
  // pointer and raises the events.
  const browser = await page.context().newCDPSession(page);
  const drag = async (type: 'dragEnter' | 'drop', selector: string) => {
    const { x, y } = (await page.locator(selector).boundingBox()) ?? { x: 0, y: 0 };
    // The file dragged is this test's own source. It is of no kind that the studio opens, so the
    // refusal proves that the drop arrived.
    const data = { items: [], files: [fileURLToPath(import.meta.url)], dragOperationsMask: 1 };
    await browser.send('Input.dispatchDragEvent', { type, x: x + 4, y: y + 4, data });
  };
  await drag('dragEnter', '#eempty h3');
  await expect(page.locator('body')).toHaveClass(/dragging-files/);
  // The drop lands on another element than the one entered, with no drag event sent for it in
  // between.
  await drag('drop', '#eempty small');
  await expect(page.locator('#est')).toHaveText('Drop a PDF, a DXF drawing or an image here.');
  await expect(page.locator('body')).not.toHaveClass(/dragging-files/);
});

test('a save asks once before overwriting, stays with its tab, and counts only when it was written', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  await studio.open(await numberedPdf('other.pdf'));
  await openAt(page, await numberedPdf('report.pdf', 3), '/plans/report.pdf');
  await retitle(page, 'Rev B');

  await app.press('#eSave');
  await expect(app.dialog).toContainText('Save over the original?');
  // Changes tabs while the question is still open. The save must go on with the document it was
  // asked for, not with the one now on screen.
  await page.evaluate(() => void window.TABS.switchTo(0));
  const written = await PDFDocument.load((await app.saved(() => app.answer())).bytes);
  // The title and three pages identify report.pdf; other.pdf was never retitled.
  expect([written.getTitle(), written.getPageCount()]).toEqual(['Rev B', 3]);
  await expect(page).toHaveTitle('other.pdf - Orvane Pro');
  expect((await studio.saveAs()).name).toBe('other_edited.pdf');

  await studio.tabs.last().click();
  await expect(page).toHaveTitle('report.pdf - Orvane Pro');
  await retitle(page, 'Rev C');
  await app.failWrites();
  // No question is answered here: the consent given for the first save still holds for this
  // document.
  await app.press('#eSave');
  await expect(studio.status).toHaveText('Could not save: No space left on device');
  await expect(page).toHaveTitle('report.pdf * - Orvane Pro');
  // The last successful save was at Rev B. Undoing Rev C returns to exactly that state, so the
  // mark for unsaved work goes, which it would not if the failed save had counted.
  await app.press('#eUndo');
  await expect(studio.status).toHaveText('Undone page operation');
  await expect(page).toHaveTitle('report.pdf - Orvane Pro');
});

test('markups stay editable until they are in a file', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await app.showView('edit');
  // The name already ends in _edited, and the names suggested below must not repeat the ending.
  await openAt(page, await numberedPdf('plan_edited.pdf'), '/plans/plan_edited.pdf');
  await addBox(page);
  const boxes = page.locator('#eInfoAnnots');

  await app.press('#eSave');
  // Refusing to overwrite is the first of the ways in which a save can come to nothing. The
  // question is therefore put again at the next attempt.
  await app.press('#dC');
  await app.idle();
  await expect(boxes).toHaveText('1');
  await app.failWrites();
  await app.press('#eSave');
  await app.answer();
  await expect(studio.status).toHaveText('Could not save: No space left on device');
  await expect(boxes).toHaveText('1');
  // Every save is cancelled from now on.
  const asked = await page.evaluateHandle(() => {
    const names: string[] = [];
    window.native.saveFile = async ({ name }) => {
      names.push(name);
      return null;
    };
    // Pictures are saved as a set, of which the first name is enough to compare.
    window.native.saveMany = async ({ files }) => {
      names.push(files[0].name);
      return null;
    };
    return names;
  });
  const cancelled = ['plan_edited.pdf', 'plan_edited_pages.pdf', 'plan_edited.txt', 'plan_edited_p1.png'];
  // The names add up from step to step: after the third control the list must hold the first
  // three. This also shows that each control asks for a file just once.
  for (const [i, control] of ['#eSaveAs', '[data-op=extract]', '[data-op=text]', '[data-op=png]'].entries()) {
    await app.press(control);
    if (control.includes('png')) await app.answer();
    await expect.poll(() => asked.jsonValue()).toEqual(cancelled.slice(0, i + 1));
    // The markup could be lost after the cancelled save returns, so the studio has to come to rest
    // before the count is read.
    await app.idle();
    await expect(boxes).toHaveText('1');
  }
});

test('a drawing opens as a PDF and is never saved over; a broken one says so', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.pick({ name: 'broken.dxf', bytes: new Uint8Array(40) });
  await expect(studio.status).toContainText('Could not open DXF (broken.dxf): ');

  const drawing = { name: 'plan.dxf', bytes: encodeUtf8(generateSampleMechanicalDXF(false, 'mm')) };
  await studio.open(drawing);
  // The same drawing again, now with a path. A plain save must still propose a new PDF, since
  // writing to that path would replace the drawing.
  await openAt(page, drawing, '/plans/plan.dxf');
  await expect(studio.tabs.locator('span')).toHaveText(['plan.pdf', 'plan.pdf']);
  expect((await app.saved(() => app.press('#eSave'))).name).toBe('plan_edited.pdf');

  const incomplete = (type: string) => ({ name: `${type}.dxf`, bytes: encodeUtf8(dxfWith(type)) });
  // Both files are added at one drop, and the message has to name what was left out for each
  // separately.
  await app.drop([incomplete('REGION'), incomplete('IMAGE')], '#ewrap');
  await expect(app.toast).toHaveText('Added REGION.pdf. Not shown: 1 REGION. Added IMAGE.pdf. Not shown: 1 IMAGE.');
});

test('a file changed by another program is offered for reloading, and never saved over unasked', async ({
  app,
  page,
}) => {
  await app.showView('edit');
  const newer = [...(await numberedPdf('plan.pdf', 4)).bytes];
  // The time must be set before opening, as that is when it is noted. A noted time of 0 means
  // unknown and never leads to an offer.
  await page.evaluate(() => Object.assign(window.native, { mtime: async () => 1000 }));
  await openAt(page, await numberedPdf('plan.pdf'), '/plans/plan.pdf');
  await addBox(page);
  // 2000 is later than the noted 1000, so the next timed check makes the offer without any action
  // here.
  await page.evaluate((bytes) => {
    window.native.mtime = async () => 2000;
    window.native.readFile = async (path) => ({ name: 'plan.pdf', path, bytes: new Uint8Array(bytes) });
  }, newer);

  const offer = 'plan.pdf was changed by another program. Reloading discards your unsaved changes here.';
  await expect(app.dialog).toContainText(offer);
  await app.press('#dC');
  // Switches off the usual question before overwriting, so the one that follows can only be due to
  // the change on disk.
  await page.evaluate(() => window.savePrefs({ confirmSave: false }));
  await app.press('#eSave');
  await expect(app.dialog).toContainText('The file on disk has changed since it was opened or saved here.');
  await app.press('#dC');

  // The change to 2000 has been seen and is not offered twice. It takes a later time to bring the
  // offer back.
  await page.evaluate(() => Object.assign(window.native, { mtime: async () => 3000 }));
  await expect(app.dialog).toContainText(offer);
  await app.answer();
  // Four pages show that the newer content was read, and the hidden tab strip that it replaced the
  // old document.
  await expect(page.locator('#eHudPageLabel')).toHaveText('Page 1 / 4');
  await expect(page.locator('#etabs')).toBeHidden();
});

test('a file that is written again while it is being opened is offered for reloading', async ({ app, page }) => {
  await app.showView('edit');
  await page.evaluate(() => {
    let time = 1000;
    window.native.mtime = async () => {
      // Plays a program that writes while the opening is still showing its progress.
      if (document.querySelector('#busy')?.checkVisibility()) time = 2000;
      return time;
    };
  });
  await openAt(page, await numberedPdf('plan.pdf'), '/plans/plan.pdf');
  // From here the time is steady at 2000. The offer comes only if opening noted the 1000 from
  // before the read; had it noted the time afterwards, the change would go unseen.
  await page.evaluate(() => Object.assign(window.native, { mtime: async () => 2000 }));
  await expect(app.dialog).toContainText('plan.pdf was changed by another program.');
});

test('a PDF that only restricts editing is offered as an editable copy, markups included', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  await studio.open(
    await numberedPdf('datasheet.pdf', 2, (pdf) => pdf.encrypt({ ownerPassword: 'owner', userPassword: '' })),
  );
  await expect(app.dialog).toContainText('Make an editable copy?');
  // The offer is declined first, since it has to return when a save is refused.
  await app.press('#dC');

  // Goes through addAnn so that the box becomes a step in the history, which the copy is to take
  // over.
  await page.evaluate((box) => window.QE.addAnn({ ...box }), BOX);
  await app.press('#eSave');
  await expect(studio.status).toContainText('Could not save: ');
  await app.answer();
  await expect(page).toHaveTitle('datasheet_unlocked.pdf * - Orvane Pro');
  await expect(page.locator('#eInfoAnnots')).toHaveText('1');
  expect(await retitle(page, 'Editable')).toBe(true);
  // The title was changed in the copy and the box was drawn in the protected file. Undoing both
  // shows that the history went along.
  for (const _step of ['title', 'box']) await page.evaluate(() => window.ACT.eUndo());
  await expect(studio.status).toHaveText('Undone: Add rect');
});

/** A recovery folder that outlives a restart of the page. */
function keepRecoveryInSession(): void {
  const folder: Partial<NativeBridge> = {
    async recWrite(documents) {
      // JSON would write a byte array as an object with numbered keys, so the bytes are stored as
      // a plain list and turned back on reading.
      const entries = documents.map((entry) => ({ ...entry, bytes: [...entry.bytes], at: Date.now() }));
      sessionStorage.setItem('recovery', JSON.stringify(entries));
      return entries.length;
    },
    recList: async () =>
      JSON.parse(sessionStorage.getItem('recovery') ?? '[]', (key, value) =>
        key === 'bytes' ? new Uint8Array(value) : value,
      ),
    recClear: async () => sessionStorage.removeItem('recovery'),
    // Without a stored time this gives 0, as if there were no file on disk.
    mtime: async () => Number(sessionStorage.getItem('time')),
  };
  // Adds these methods to the bridge at the moment it is assigned, so it must be installed before
  // the page's own scripts run. The property has no getter: reading window.native gives undefined
  // in these tests.
  Object.defineProperty(window, 'native', { set: (native: NativeBridge) => Object.assign(native, folder) });
}

test('unsaved work survives a crash and a dismissed offer, and goes only when the user cancels', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  // Forces an autosave instead of waiting for one, then returns what the storage holds.
  const autosaved = () =>
    page.evaluate(async () => {
      await window.autosave();
      return sessionStorage.getItem('recovery');
    });
  await page.addInitScript(keepRecoveryInSession);
  // The init script takes effect only with the next load of the page.
  await app.start();
  // Has no unsaved work, and so must be missing from the list that is offered later.
  await studio.open(await numberedPdf('clean.pdf'));
  await studio.open(await numberedPdf('plan.pdf'));
  await addBox(page);
  // The path lets the copy be compared with the file on disk, and the scale is restored along with
  // the box.
  await page.evaluate(() => Object.assign(window.QE.E, { calPtsPerInch: 1.44, path: '/plans/plan.pdf' }));
  await expect.poll(autosaved).toContain('plan.pdf');

  await app.start();
  await expect(app.dialog.locator('li')).toHaveText(['plan.pdf']);
  // An autosave while the offer is open, with no document restored yet, must not replace the copy
  // with nothing.
  expect(await autosaved()).toContain('plan.pdf');
  // Escape only puts the offer off. The cancelling button, used at the end, is what deletes the
  // copy.
  await page.keyboard.press('Escape');
  expect(await autosaved()).toContain('plan.pdf');

  // Another program has saved the file since.
  await page.evaluate(() => sessionStorage.setItem('time', String(Date.now() + 1)));
  await app.start();
  await expect(app.dialog.locator('li')).toHaveText(['plan.pdf (older than the saved file)']);
  await app.answer();
  await expect(studio.status).toHaveText('Restored 1 file(s). Save them with Ctrl+S.');
  expect(await page.evaluate(() => [window.QE.E.ann, window.QE.E.calPtsPerInch])).toMatchObject([{ 0: [BOX] }, 1.44]);
  await expect(app.dialog).toContainText('plan.pdf was changed by another program.');

  await app.start();
  await app.press('#dC');
  await expect.poll(() => page.evaluate(() => sessionStorage.getItem('recovery'))).toBeNull();
});

test('saving or closing a document withdraws its recovery copy at once', async ({ app, page }) => {
  const studio = new PdfStudio(app);
  // Picks the file names out of the stored text; with nothing stored the list is empty.
  const copies = () => page.evaluate(() => sessionStorage.getItem('recovery')?.match(/\w+\.pdf/g) ?? []);
  await page.addInitScript(keepRecoveryInSession);
  await app.start();
  for (const name of ['closed.pdf', 'saved.pdf']) {
    await studio.open(await numberedPdf(name));
    await addBox(page);
  }
  await expect.poll(() => page.evaluate(() => window.autosave()).then(copies)).toEqual(['closed.pdf', 'saved.pdf']);

  // The document opened last is the current one, so this saves saved.pdf and leaves the other copy
  // alone.
  await studio.saveAs();
  await expect.poll(copies).toEqual(['closed.pdf']);
  await studio.tabs.first().click({ button: 'middle' });
  await app.answer();
  await expect.poll(copies).toEqual([]);

  await studio.chooseTool('rect');
  await studio.drag({ x: 100, y: 300 }, { x: 200, y: 400 });
  await app.saved(async () => {
    // The keys follow each other without a pause. Closing has to wait for the save, or it would
    // ask about work that is just being written.
    for (const key of ['Control+s', 'Control+w']) await page.keyboard.press(key);
  });
  await expect(studio.tabs, 'closed as soon as it is saved').toHaveCount(0);
});
