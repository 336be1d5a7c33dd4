import { expect, it } from 'vitest';
import { gistOf } from './gist';

it.each([
  ['TEXT Wording [NOTES]: "COVER, REVISION A" → "COVER, REVISION B" @ (1.00, 4.00)', 'A → B'],
  ['Text changed: "4x M6 DEEP" → "4x M8 DEEP"', 'M6 → M8'],
  ['TEXT Wording [0]: "M6" → "M6 TYP" @ (0.00, 0.00)', 'M6 → M6 TYP'],
  ['CIRCLE [0]: CIRCLE Center (5.00, 7.00) Ø=9.00  →  CIRCLE Center (6.00, 7.00) Ø=9.00', '5.00 → 6.00'],
  ['LINE [0]: LINE (0.0, 90.0) → (32.0, 90.0) L=32.0  →  LINE (0.0, 89.5) → (32.0, 89.5) L=32.0', '90.0 → 89.5'],
  [
    'LINE [0]: LINE (0.0, 0.0) → (3.0, 0.0) L=3.0  →  LINE (0.0, 1.0) → (4.0, 2.0) L=4.1',
    '0.0 3.0 0.0 L=3.0 → 1.0 4.0 2.0 L=4.1',
  ],
  ['Text added: "M6"', '"M6"'],
  ['[0] LINE (0.00, 0.00) → (5.00, 0.00) L=5.00', '[0] LINE (0.00, 0.00) → (5.00, 0.00) L=5.00'],
])('%s is short', (found, gist) => expect(gistOf(found)).toBe(gist));
