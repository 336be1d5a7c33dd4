import { expect, it } from 'vitest';
import { gistOf } from './gist';

it.each([
  ['TEXT Wording [NOTES]: "COVER, REVISION A" → "COVER, REVISION B" @ (1.00, 4.00)', 'A → B'],
  ['Text changed: "4x M6 DEEP" → "4x M8 DEEP"', 'M6 → M8'],
  ['TEXT Wording [0]: "M6" → "M6 TYP" @ (0.00, 0.00)', 'M6 → M6 TYP'],
  ['Text added: "M6"', '"M6"'],
  ['Text moved: "M6"', 'Text moved: "M6"'],
])('%s is short', (found, gist) => expect(gistOf(found)).toBe(gist));
