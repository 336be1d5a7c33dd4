/*
 * Tries the byte search on bare dictionaries: 9000 by 5000 is exactly the cap and passes, a
 * referenced side counts as too large, and similar font keys are ignored.
 */
import { expect, test } from 'vitest';
import { encodeUtf8 } from '#core/text';
import { mentionsOversizedImage } from './oversized-images';

test.each([
  ['<</Subtype/Image/Width 8000/Height 6000>>', true],
  ['<< /Height\n6000 /ColorSpace /DeviceGray /Width 8000 >>', true],
  ['<</Width 12 0 R/Height 13 0 R>>', true],
  ['<</Width 9000/Height 5000>>', false],
  ['<</Type/Font/Widths 90000 0 R/CapHeight 70000>>', false],
])('%s may be above 45 megapixels: %s', (dictionary, expected) => {
  expect(mentionsOversizedImage(encodeUtf8(dictionary), 45_000_000)).toBe(expected);
});
