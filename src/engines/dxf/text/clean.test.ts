/*
 * Pins down how raw DXF text becomes plain text, which size its leading codes give, and how
 * symbols are written back as ASCII codes.
 */
import { expect, it } from 'vitest';
import { cleanDXFText, cleanParagraph } from './clean';
import { sanitizeAsciiDXFText } from './escape';
import { extractMTextFormatting } from './mtext-codes';

it.each([
  ['\\U+00B0C \\M+18AEE', '°C 基'],
  ['%%c25 %%p0.1%%D %%uA%%% %%065', '⌀25 ±0.1° A% %%065'],
  ['{\\fArial|b0;Hole}\\P2x\\~M6', 'Hole\n2x M6'],
  ['\\pxi-3,l3;\\LNote\\l', 'Note'],
  ['C:\\\\Plans \\{A\\}', 'C:\\Plans {A}'],
  ['\\S+0.05^-0.02; \\S^2;', '+0.05/-0.02 2'],
  ['1\\S1#2;', '1 1/2'],
  ['25{\\H0.7x;\\S0^-0.1;}', '25 0/-0.1'],
  ['{\\C1;}', ''],
  ['{\\Fgdt;n}12 {\\fAIGDT|b0;v\\H0.7x;x}\\P2x', '⌀12 ⌴↧\n2x'],
  ['1.^IDeburr^M^J2.^I10^ 3 x^2 \\SH7^J6;', '1. Deburr\n2. 10^3 x^2 H7/J6'],
])('cleans %s', (raw, text) => {
  expect(cleanDXFText(raw)).toBe(text);
});

it.each([
  ['\\A1;{\\H2x;\\W1.2;Note}', 5, 1.2],
  ['\\H.8;\\W5;Note', 0.8, 1],
  ['{\\W0.3;\\H0.001;\\~}{\\H2x; }{\\W0.8;4.4}', 2.5, 0.8],
  ['25{\\H0.7x;\\W0.5;\\S0^-0.1;}', 2.5, 1],
])('takes the size of %s only from leading codes', (raw, height, widthFactor) => {
  expect(extractMTextFormatting(raw, 2.5)).toEqual({ height, widthFactor });
});

it('breaks the line at a column break, in multi-line text only', () => {
  // The escaped backslash is consumed as a pair, so the N of New starts no line.
  expect(cleanParagraph('One\\NTwo C:\\\\New')).toBe('One\nTwo C:\\New');
  expect(cleanDXFText('RESET\\N')).toBe('RESET\\N');
});

it('spells out symbols and keeps letters', () => {
  expect(sanitizeAsciiDXFText('Ø5 ±0.1°\r\n50Ω\t→基板')).toBe('Ø5 %%p0.1%%d 50Ohm->基板');
});
