/*
 * Drives language changes in a real browser and looks for text that is wrong, left behind or too
 * wide. The first test opens documents, switches through the visible select for a few languages
 * and through the page's own function for the rest, and compares the result with English text
 * taken at the start. It then works in each view under a translated interface, and restarts the
 * app. The second test measures Compare's ribbon, tab by tab, for content larger than its box.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '#tests/driver';
import { openPair } from '#tests/driver/compare';
import { DxfStudio } from '#tests/driver/dxf-studio';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { drawing } from '../../compare/fixtures/drawings';
import { LANGUAGES } from './languages';

/** Labels from the top bar, each view and the docks, with the phrase that each must show. */
const LABELS = [
  ['#modes [data-v=edit]', 'studioTab'],
  ['#menubar [data-menu-key=File]', 'menuFile'],
  ['#rib-openA', 'openA'],
  ['#rib-rev-cloud', 'revCloud'],
  ['#rib-cam-tables', 'camTables'],
  ['#qv-audit-btn', 'execAuditPdf'],
  ['#eSave', 'savePdf'],
  ['#view-edit [data-op=crop]', 'cropMargins'],
  ['[data-dxf-tool=fillet]', 'filletTool'],
  ['#dxf-dock-all-off', 'allOff'],
] as const;

/**
 * The whole text of these regions is compared before and after, so a leftover shows even in a
 * label that LABELS does not name.
 */
const TRANSLATED_PARTS = '#menubar, #modes, .qv-ribbon-container, .launchpad, .odock-pane, #dxf-layer-dock';

/** Goes to each language and back to English within one frame, which spares laying out 45 scripts. */
const faultsOfRoundTrips = (page: Page, codes: string[]): Promise<string[]> =>
  page.evaluate(
    async ({ codes, labels, parts }) => {
      // Returns the text of all the regions joined into one string, which makes two states
      // comparable with a single test.
      const textIn = async (code: string): Promise<string> => {
        window.applyWorkspaceLanguage(code, true);
        // Awaiting a settled promise lets microtasks already queued run, but gives the browser no
        // chance to paint.
        await Promise.resolve();
        return [...document.querySelectorAll(parts)].map((part) => part.textContent).join();
      };
      const english = await textIn('en');
      const faults: string[] = [];
      for (const code of codes) {
        await textIn(code);
        for (const [selector, key] of labels) {
          // A selector that finds nothing gives undefined, which is no phrase either, so a missing
          // element is reported like a wrong label.
          const shown = document.querySelector(selector)?.textContent.trim();
          if (shown !== window.I18N_DICTIONARY[code][key]) faults.push(`${code}: ${selector} reads "${shown}"`);
        }
        // Returning to English after each language means that a leftover is first reported under
        // the language that caused it.
        if ((await textIn('en')) !== english) faults.push(`${code}: English did not come back as it was`);
      }
      // Faults are gathered rather than thrown, so that one run names every language that fails.
      return faults;
    },
    { codes, labels: LABELS, parts: TRANSLATED_PARTS },
  );

test('every language and back leaves all three views as they were, and working', async ({ app, page }) => {
  const pdfStudio = new PdfStudio(app);
  const dxfStudio = new DxfStudio(app);
  // The revised sheet has two squares that the empty first sheet lacks, which gives the checklist
  // items to approve further down.
  const revised = await drawing('b.pdf', [
    {
      squares: [
        { x: 60, y: 60 },
        { x: 200, y: 60 },
      ],
    },
  ]);
  await app.showView('edit');
  await pdfStudio.open(revised);
  await app.showView('compare');
  await openPair(app, await drawing('a.pdf', [{}]), revised);
  const interfaceText = () => page.locator(TRANSLATED_PARTS).allTextContents();
  const english = await interfaceText();

  await page.locator('#top-settings-btn').click();
  const choice = page.locator('#set-page-lang-sel');
  await choice.selectOption('fr');
  await expect(app.toast).toHaveText('Workspace language updated: FR');
  await choice.selectOption('ja');
  await expect(page.locator('#eFontFam')).toHaveValue('Noto Sans JP');
  // Outside English the tab shows the translated name followed by the English one in brackets.
  await expect(page.locator('#modes [data-v=compare]')).toHaveText(/ \(Compare\)$/);
  await choice.selectOption('en');
  expect(await interfaceText()).toEqual(english);

  // Dropping the first entry relies on English heading the list: 46 languages leave 45 round
  // trips.
  const otherCodes = LANGUAGES.slice(1).map(({ code }) => code);
  expect(await faultsOfRoundTrips(page, otherCodes)).toEqual([]);

  // Tamil stays in force from here, so the steps below use translated controls.
  await choice.selectOption('ta');
  await page.locator('#qv-settings-close-btn').click();
  await page.locator('.defect-item select').first().selectOption('Approved');
  await expect(page.locator('.defect-item.status-approved')).toHaveCount(1);

  await app.showView('edit');
  await pdfStudio.chooseTool('rect');
  await pdfStudio.drag({ x: 50, y: 100 }, { x: 120, y: 150 });
  await expect(page.locator('#eUndo')).toBeEnabled();

  await page.evaluate(() => window.DXFStudio.createNewBlankDXF('mm'));
  await app.showView('dxf');
  await app.press('[data-dxf-tool=point]');
  await dxfStudio.click({ x: 40, y: 60 });
  await expect(page.locator('#dxf-st-undo')).toBeEnabled();
  // A layer's name is the drawing's, even where it spells a label.
  await expect(page.locator('#dxf-layer-list-body')).toContainText('TEXT');

  // An unanswered dialog would hold up the page, so the handler has to be in place before the
  // restart.
  page.on('dialog', (leaving) => leaving.accept());
  await app.start();
  await expect(page.locator('#qv-lang-sel')).toHaveValue('en');
  await expect(page.locator('#modes [data-v=edit]')).toHaveText('PDF Studio');
});

test("Compare's ribbon neither scrolls nor spills in the smallest window, or in a wordy language", async ({
  app: { page },
}) => {
  // English is measured at the narrow width, the two longer-worded languages at 1500 pixels.
  for (const [code, width] of [
    ['en', 980],
    ['de', 1500],
    ['ta', 1500],
  ] as const) {
    await page.setViewportSize({ width, height: 600 });
    await page.evaluate((language) => window.applyWorkspaceLanguage(language, true), code);
    await expect(page.locator('html')).toHaveAttribute('lang', code);
    for (const tab of await page.locator('#view-compare .qv-tab-btn').all()) {
      await tab.click();
      const boxes = page.locator('#view-compare .qv-ribbon-panel.active, #view-compare .active .tb');
      // Lists each box whose content exceeds it: a scrollWidth of 1010 in a clientWidth of 980
      // counts. A box without an id gives an empty string, which still makes the list non-empty
      // and fails the test.
      const overfull = () =>
        boxes.evaluateAll((all) =>
          all
            .filter((box) => box.scrollWidth > box.clientWidth || box.scrollHeight > box.clientHeight)
            .map(({ id }) => id),
        );
      // Polling allows the layout to settle after the click instead of judging the first
      // measurement.
      await expect.poll(overfull, { message: code }).toEqual([]);
    }
  }
});
