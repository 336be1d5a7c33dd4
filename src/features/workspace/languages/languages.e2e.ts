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
  ['#rib-openA', 'openA'],
  ['#rib-rev-cloud', 'revCloud'],
  ['#rib-cam-tables', 'camTables'],
  ['#qv-audit-btn', 'execAuditPdf'],
  ['#eSave', 'savePdf'],
  ['#view-edit [data-op=crop]', 'cropMargins'],
  ['[data-dxf-tool=fillet]', 'filletTool'],
  ['#dxf-dock-all-off', 'allOff'],
] as const;

const interfaceText = (page: Page) =>
  page.locator('#modes, .qv-ribbon-container, .launchpad, .odock-pane, #dxf-layer-dock').allTextContents();

const wrongLabels = (page: Page, language: string) =>
  page.evaluate(
    ({ code, labels }) =>
      labels.filter(
        ([selector, key]) =>
          document.querySelector(selector)?.textContent.trim() !== window.I18N_DICTIONARY[code]?.[key],
      ),
    { code: language, labels: LABELS },
  );

test('every language and back leaves all three views as they were, and working', async ({ app, page }) => {
  const pdfStudio = new PdfStudio(app);
  const dxfStudio = new DxfStudio(app);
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
  const english = await interfaceText(page);

  await page.locator('#top-settings-btn').click();
  const choice = page.locator('#set-page-lang-sel');
  for (const { code } of LANGUAGES.slice(1)) {
    await choice.selectOption(code);
    await expect(app.toast).toHaveText(`Workspace language updated: ${code.toUpperCase()}`);
    expect(await wrongLabels(page, code), code).toEqual([]);
    if (code === 'ja') {
      await expect(page.locator('#eFontFam')).toHaveValue('Noto Sans JP');
      await expect(page.locator('#modes [data-v=compare]')).toHaveText(/ \(Compare\)$/);
    }
    await choice.selectOption('en');
    expect(await interfaceText(page), code).toEqual(english);
  }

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

  page.on('dialog', (leaving) => leaving.accept());
  await app.start();
  await expect(page.locator('#qv-lang-sel')).toHaveValue('en');
  await expect(page.locator('#modes [data-v=edit]')).toHaveText('PDF Studio');
});
