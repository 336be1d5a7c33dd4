/*
 * Compares encodeUtf8 with a plain TextEncoder on random text, ASCII and beyond, so that both its
 * paths run.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { encodeUtf8 } from './text';

it('encodes any text whole', () => {
  const anyText = fc.oneof(fc.string(), fc.string({ unit: 'binary' }));
  fc.assert(
    fc.property(anyText, (text) => {
      expect(encodeUtf8(text)).toEqual(new TextEncoder().encode(text));
    }),
  );
});
