/*
 * Tests the path of a formula from source text to parsed nodes, to laid-out marks, and separately
 * to plain Unicode. Layout is tested with a made-up glyph measure, so the expected positions
 * follow from the ratios in the layout code and not from installed fonts.
 */
import { expect, test } from 'vitest';
import { layOutMath } from './layout';
import { parseMathTokens } from './parse';
import { exprToPlainUnicode } from './plain-text';
import { tokenizeMathTextRuns } from './symbols';

/**
 * Raw strings keep the backslashes of the formulas as typed.
 */
const tex = String.raw;
const text = (content: string) => ({ type: 'text', text: content });

/** With glyphs half as wide as they are high. */
const setAt = (formula: string, size: number) =>
  layOutMath(parseMathTokens(formula), size, (run) => (run.text.length * run.size) / 2);

// Without braces a command or script takes one character, so x^10 raises only the 1. Unknown
// commands stay as text, and unclosed braces still parse.
test.each([
  [tex`2\pi r \pix \Sigma`, [text(tex`2π r \pix ∑`)]],
  [
    tex`\frac12 x^10`,
    [{ num: [text('1')], den: [text('2')] }, text(' x'), { type: 'sup', body: [text('1')] }, text('0')],
  ],
  [tex`\sum_{k=0}^{n} x`, [{ sym: '∑', sub: [text('k=0')], sup: [text('n')] }, text(' x')]],
  [tex`\int _a`, [{ sym: '∫', sub: null, sup: null }, text(' '), { type: 'sub' }]],
  [tex`\sqrt {a{b}c`, [{ type: 'sqrt', body: [text('a{b}c')] }]],
  ['x}^', [text('x}'), { type: 'sup', body: [] }]],
])('parses %s', (formula, nodes) => {
  expect(parseMathTokens(formula)).toMatchObject(nodes);
});

// A star marks a slanted run. Known function names stand upright, but "sinx" counts as one
// variable, while the Greek letter after "sinh" ends the name.
test.each([
  ['cos(φ)', 'cos(|*φ|)'],
  ['2sin x', '2|sin |*x'],
  ['Vmax', '*V|max'],
  ['sinx+sinhθ', '*sinx|+|sinh|*θ'],
])('slants only the variables of %s', (formula, expected) => {
  const runs = tokenizeMathTextRuns(formula).map((run) => (run.italic ? `*${run.text}` : run.text));
  expect(runs.join('|')).toBe(expected);
});

test('a fraction centres its parts on its bar, and what follows clears it', () => {
  const { marks, width, ascent } = setAt(tex`\frac{a}{bbbb}c`, 100);
  const [numerator, bar, denominator, next] = marks.map((mark) => ('run' in mark ? mark.at : mark.line[0]));
  const rounded = [numerator, bar, denominator, next].map(({ x, y }) => [Math.round(x), Math.round(y)]);
  // The parts are set at 78. The denominator is 4 × 39 = 156 wide, so the bar's box is 156 + 42 =
  // 198 and the next glyph starts at 198 + 14 = 212. The numerator counts as 50.7 wide, the least
  // a list may be, and starts at (198 − 50.7) / 2 ≈ 74.
  expect(rounded).toEqual([
    [74, -67],
    [7, -32],
    [21, 47],
    [212, 0],
  ]);
  expect([width, ascent].map(Math.round)).toEqual([262, 138]);
});

test('the limits of a sum stand clear of its sign and inside its box', () => {
  const { marks, ascent, descent } = setAt(tex`\sum_{k}^{n}`, 100);
  // The sign's own mark comes first and is skipped; the upper limit precedes the lower.
  const [, upper, lower] = marks.flatMap((mark) => ('run' in mark ? mark.at.y : []));
  expect([upper, lower, -ascent, descent].map(Math.round)).toEqual([-126, 111, -182, 132]);
});

// Layout calls itself for nested lists, so this guards against exhausting the stack.
test('a formula nested without end is still set', () => {
  expect(setAt(tex`\sqrt{`.repeat(10_000), 18).width).toBeGreaterThan(0);
});

// Scripts without Unicode forms keep their ^ or _, and brackets preserve the grouping that a
// fraction bar or raised text showed.
test.each([
  ['x^2 + V_{in}', 'x² + Vᵢₙ'],
  ['e^{jπ}', 'e^(jπ)'],
  ['e^{-t / (R·C)}', 'e^(-t / (R·C))'],
  ['T_J + θ_{JC} + x^(n+1) + e^{x^2}', 'T_J + θ_(JC) + x^(n+1) + e^(x²)'],
  [tex`x = \frac{-b ± \sqrt{b^2 - 4ac}}{2a}`, 'x = (-b ± √(b² - 4ac))/(2a)'],
  [tex`\sum_{k=x_{0}}^{n} \int_{a} \alpha`, '∑[k=x₀..n] ∫ₐ α'],
])('the plain text of %s says the same', (formula, plain) => {
  expect(exprToPlainUnicode(formula)).toBe(plain);
});
