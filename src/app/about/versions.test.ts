/*
 * Pins down how version strings are ordered, previews and unreadable ones included.
 */
import { expect, test } from 'vitest';
import { isLaterVersion } from './versions';

test.each([
  ['1.10.0', '1.9.0', true],
  ['v2', '1.9.9', true],
  ['1.0', '1.0.0', false],
  ['0.9.12', '1.0.0', false],
  ['1.0.0', '1.0.0-rc.1', true],
  ['1.0.0-rc.1', '1.0.0', false],
  ['latest', '1.0.0', undefined],
])('%s offered to %s is later: %s', (offered, running, expected) => {
  expect(isLaterVersion(offered, running)).toBe(expected);
});
