/*
 * Checks that the app's own fonts cover its symbols, by running the browser with a font
 * configuration that offers few others. Each symbol is painted to a canvas through the interface
 * font and through the three renderers, and its picture is compared with that of a character that
 * has no glyph. Symbols whose pictures match are reported as missing.
 */
import { fileURLToPath } from 'node:url';
import { GDT_SYMBOLS } from '#engines/measure';
import { expect, test } from '#tests/driver';
import { browserPath } from '#tests/driver/browser';
import { PdfStudio } from '#tests/driver/pdf-studio';
import { numberedPdf } from '../fixtures/documents';
import { SUB_DIGITS, SUP_DIGITS } from '../text/formatting/transforms';
import { EQ_SYMBOL_TABS } from './equation/palettes';

const FONTCONFIG_FILE = fileURLToPath(new URL('fixtures/few-fonts.conf', import.meta.url));

test.use({ launchOptions: { executablePath: browserPath(), env: { ...process.env, FONTCONFIG_FILE } } });
test.skip(process.platform !== 'linux', 'Only fontconfig can be told to forget the installed fonts.');

const SYMBOLS = [
  ...GDT_SYMBOLS.map(({ symbol }) => symbol),
  ...'⌀ⓂⓁⓈΩµ±°Δ≤≥×÷✓✗©®™→☑☐✕⠿⇄⊞',
  ...EQ_SYMBOL_TABS.slice(1).flatMap(({ entries }) => entries.map(({ text }) => text)),
  ...SUP_DIGITS.values(),
  ...SUB_DIGITS.values(),
];

test('every symbol has a glyph on a machine without fonts', async ({ app, page }) => {
  await new PdfStudio(app).open(await numberedPdf('plan.pdf'));
  // Placing a frame makes the app load its symbol fonts. A canvas painted before that would show a
  // fallback.
  await app.press('#eGdtBtn');
  await page.click('#gdt-insert-btn');
  await expect(page.locator('#est')).toContainText('Placed');

  const missing = await page.evaluate((symbols) => {
    const inFont = (family: string) => (text: string) => {
      const canvas = document.createElement('canvas');
      Object.assign(canvas.getContext('2d') ?? {}, { font: `40px ${family}` });
      canvas.getContext('2d')?.fillText(text, 10, 60);
      return canvas;
    };
    // Lists the symbols that come out pixel for pixel like the missing-glyph box; an empty string
    // means that none did.
    const boxesIn = (paint: (text: string) => HTMLCanvasElement) => {
      // No font has this unassigned character.
      const box = paint('\u0378').toDataURL();
      return symbols.filter((symbol) => paint(symbol).toDataURL() === box).join('');
    };
    const { QE } = window;
    return {
      unaided: boxesIn(inFont('sans-serif')),
      interface: boxesIn(inFont(getComputedStyle(document.body).fontFamily)),
      formula: boxesIn((text) => QE.renderMathFormulaToCanvas(text, 18, '#000000', 2).cv),
      frame: boxesIn((symbol) => QE.renderGDTFrameToCanvas({ symbol }, 2).cv),
      table: boxesIn((text) => QE.renderTableToCanvas({ cells: [[text]] }, 2).cv),
    };
  }, SYMBOLS);
  // The plain sans-serif has to fail on these two symbols. If it did not, installed fonts would be
  // helping and the empty results would prove nothing.
  expect(missing).toEqual({ unaided: expect.stringContaining('⌖⏥'), interface: '', formula: '', frame: '', table: '' });
});
