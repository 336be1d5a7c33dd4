/*
 * Drives the window frame in a browser: the menus, the recent files, the Help dialogs and the
 * check at start-up. The tests mostly act through clicks and keys, and replace functions on
 * window.native where they need a certain answer from the file system or the update check. Small
 * helpers find a menu button, find a row by its exact label, and walk down a menu by a list of
 * labels.
 */
import type { UpdateAnswer } from '#bridge/native';
import { gerberText, TWO_PADS_AND_A_TRACK } from '#engines/cam/fixtures/boards';
import { type App, expect, test } from '#tests/driver';
import { openPair } from '#tests/driver/compare';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../features/pdf-studio/fixtures/documents';

const menuButton = (app: App, name: string) => app.page.locator(`.mb[data-menu-key=${name}]`);

/**
 * The exact match is made on an element inside the button, so a key hint beside the label does not
 * spoil it, and a longer label that contains the words does not count.
 */
const entry = (app: App, label: string) =>
  app.page.locator('.menu button').filter({ has: app.page.getByText(label, { exact: true }) });

async function choose(app: App, menu: string, ...labels: string[]): Promise<void> {
  await menuButton(app, menu).click();
  // Playwright refuses to click when a locator matches several elements; taking the last one lets
  // a label stand in more than one open menu.
  for (const label of labels) await entry(app, label).last().click();
}

test('the menu bar follows pointer and keys, and its rows follow the state', async ({ app }) => {
  const { keyboard } = app.page;
  await menuButton(app, 'File').click();
  await expect(entry(app, 'Save')).toBeDisabled();
  await expect(entry(app, 'Open Base (A)')).toContainText('Ctrl+O');
  // With one menu open, pointing at another is enough to switch. The click that follows lands on
  // the menu that is now open, and so closes it.
  await menuButton(app, 'Edit').hover();
  await expect(entry(app, 'Undo')).toBeVisible();
  await menuButton(app, 'Edit').click();
  await expect(app.page.locator('.menu')).toHaveCount(0);

  // By keyboard, Down opens Tools and Right moves on to Help. Escape then has to give the focus
  // back to the Help button, not to Tools where it began.
  await menuButton(app, 'Tools').focus();
  await keyboard.press('ArrowDown');
  await keyboard.press('ArrowRight');
  await expect(entry(app, 'Quick Guide')).toBeFocused();
  await keyboard.press('Escape');
  await expect(menuButton(app, 'Help')).toBeFocused();

  // The slanting way into a submenu crosses the entry below its own.
  await choose(app, 'View', 'Mode');
  // Passing over this row must not close the submenu before the click reaches Side by side.
  await entry(app, '4x Loupe').hover();
  await entry(app, 'Side by side').click();
  await choose(app, 'View', 'Mode');
  await expect(entry(app, 'Side by side')).toBeChecked();
  await keyboard.press('Escape');

  await choose(app, 'View', 'Full Screen');
  // The browser enters full screen some time after the click, so the test waits for it instead of
  // looking once.
  await app.page.waitForFunction(() => document.fullscreenElement);
  await menuButton(app, 'Settings').click();
  await expect(app.page.locator('#qv-settings-page-modal')).toBeVisible();
});

test('a board opened from loose files comes back from the recent list with all its layers and what lies beside them', async ({
  app,
  page,
}) => {
  await page.evaluate((text) => {
    const readFile = async (path: string) => ({ name: path.slice(1), path, bytes: new TextEncoder().encode(text) });
    const openFiles = () => Promise.all(['/a.gtl', '/a.gbl', '/a.gts', '/parts.xls'].map(readFile));
    // The first opening goes through the inner readFile and gets all four files. The readFile put
    // on the native object gives null for /a.gts, so a later read of that path fails while the
    // others succeed.
    Object.assign(window.native, {
      openFiles,
      readFile: async (path: string) => (path === '/a.gts' ? null : readFile(path)),
    });
  }, gerberText(TWO_PADS_AND_A_TRACK));
  await app.press('#rib-cam-compare');
  await app.press('#cam-pre-start-cmp');
  await expect(app.toast).toContainText('Loaded 3 CAM Layer(s)');

  // The entry is named after the first file and counts the rest: four files give a.gtl (+3).
  await choose(app, 'File', 'Open Recent', 'a.gtl (+3)');
  // The spreadsheet is no layer, yet it has to be remembered with the set and listed as left out.
  await expect(page.locator('#cam-pre-left-out')).toContainText('parts.xls');
  await app.press('#cam-pre-start-cmp');
  await expect(app.toast).toContainText(/Loaded 3 CAM Layer.*Could not read a.gts/);
});

test('a recent file opens in the view on screen, and is listed only while it can be opened', async ({ app }) => {
  await openPair(app, await numberedPdf('a.pdf'), await numberedPdf('b.pdf', 2));
  await app.saved(() => app.pressKeys('Control+s'));
  await choose(app, 'File', 'Open Recent');
  await expect(entry(app, 'review_session.tavrick')).toBeVisible();
  await app.pressKeys('Escape', 'Escape');
  await app.page.evaluate(async () => {
    // Nothing exists at this path. The entry is listed all the same, and the failure is expected
    // when it is chosen at the end of the test.
    window.addRecent('gone.pdf', '/nowhere/gone.pdf', 'A');
    // A drawing with an empty ENTITIES section, written as DXF's alternating lines of group code
    // and value.
    const text = '0\nSECTION\n2\nENTITIES\n0\nENDSEC\n0\nEOF\n';
    await window.DXFStudio.handleDroppedFiles([{ name: 'part.dxf', path: '/parts/part.dxf', text }]);
  });
  await app.showView('edit');
  await choose(app, 'File', 'Open Recent', 'b.pdf');
  await expect(new PdfStudio(app).status).toHaveText('Opened b.pdf');

  await app.showView('compare');
  // After the swap Rev A is b.pdf. Without it the name below would be a.pdf already, and the check
  // would pass even if nothing were opened.
  await app.press('#rib-swap');
  await choose(app, 'File', 'Open Recent', 'a.pdf');
  await expect.poll(() => app.page.evaluate(() => window.CMP.names.A)).toBe('a.pdf');

  // After a new start a.pdf must be gone from the list, while part.dxf and gone.pdf, which were
  // given paths, must still be there.
  await app.start();
  await choose(app, 'File', 'Open Recent');
  await expect(entry(app, 'a.pdf')).toHaveCount(0);
  await expect(entry(app, 'part.dxf')).toBeVisible();
  await entry(app, 'gone.pdf').click();
  await expect(app.toast).toContainText('Could not open gone.pdf');
});

test('while a recent file is on its way from a slow drive, no text is begun or typed on that it would cut short', async ({
  app,
  page,
}) => {
  const studio = new PdfStudio(app);
  const { bytes } = await numberedPdf('next.pdf');
  await studio.open(await numberedPdf('plan.pdf'));
  // The bytes cross into the page as a plain array of numbers and are made a Uint8Array again
  // there.
  await page.evaluate(
    (content) => {
      window.addRecent('next.pdf', '/net/next.pdf');
      window.native.readFile = async (path) => {
        // The read hangs until the page receives a "read" event, so the test decides when the slow
        // drive answers.
        await new Promise((resolve) => addEventListener('read', resolve, { once: true }));
        return { name: 'next.pdf', path, bytes: new Uint8Array(content) };
      };
    },
    [...bytes],
  );
  await studio.chooseTool('text');
  await studio.click({ x: 100, y: 300 });
  await page.keyboard.type('12.5');
  // From here the file is on its way. Neither the typing that follows nor the click at a new place
  // may add to the plan.
  await choose(app, 'File', 'Open Recent', 'next.pdf');
  await page.keyboard.type('REV');
  await studio.click({ x: 100, y: 500 });
  await page.keyboard.type('REV');
  await page.evaluate(() => dispatchEvent(new Event('read')));
  await expect(page).toHaveTitle('next.pdf - Orvane Pro');
  // The match covers the length of the array too, so a second text holding REV would fail it, as
  // would 12.5 with REV added.
  expect(await page.evaluate(() => window.TABS.list[0].ann[0])).toMatchObject([{ text: '12.5' }]);
});

test('Help searches the guide, quotes the licences and tells what an update check found', async ({ app }) => {
  await choose(app, 'Help', 'Quick Guide');
  // Typed without a click, so the search field must have the focus when the guide opens. The
  // capitals check that case is ignored, and the two words that both must occur in a topic.
  await app.page.keyboard.type('WHITEOUT covers');
  await expect(app.page.locator('.guide-topic dt')).toHaveText(['Redact or whiteout']);
  await app.page.keyboard.press('Escape');

  await choose(app, 'Help', 'About Orvane Pro');
  await app.page.locator('#modal').getByRole('button', { name: 'License' }).click();
  await app.page.getByText('@fontsource-variable/inter').click();
  await expect(app.page.locator('details[open]')).toContainText(/SIL Open Font License/i);
  await app.page.keyboard.press('Escape');

  // The 99.0 case has to come last: its dialog stays open for the check of the download button
  // after the loop.
  const cases: [UpdateAnswer, string][] = [
    [{ status: 'unconfigured' }, 'nothing was checked'],
    [{ status: 'failed', reason: 'No route.' }, 'Could not check for updates. No route.'],
    [{ status: 'ok', manifest: { version: '0.1' } }, 'up to date'],
    [{ status: 'ok', manifest: { version: '99.0', downloadUrl: 'https://site.test/' } }, 'Version 99.0 is available'],
  ];
  for (const [answer, said] of cases) {
    await app.page.keyboard.press('Escape');
    // The void drops what Object.assign returns; otherwise evaluate would try to send the native
    // object back to the test.
    await app.page.evaluate((given) => void Object.assign(window.native, { checkUpdate: async () => given }), answer);
    await choose(app, 'Help', 'Check for Updates...');
    await expect(app.page.locator('#qv-update-modal .notice')).toContainText(said);
  }
  await expect(app.page.locator('#qv-update-download')).toHaveAttribute('title', 'https://site.test/');
});

test('a browser that cannot open PDFs is told apart at the start', async ({ app, page }) => {
  // Removing withResolvers makes the page look like a browser older than Chrome 119. An init
  // script applies to pages loaded after it is added, hence the new start.
  await page.addInitScript(() => Reflect.deleteProperty(Promise, 'withResolvers'));
  await app.start();
  await expect(page.locator('.qv-modal')).toContainText('119 or later');
});
