/*
 * Checks what the session parser refuses and how it says so, what it makes of loosely typed
 * settings, and how saved defect lists are sorted by page. Sessions are mostly written as objects
 * and sent through JSON by one helper, so the parser meets text as it would from a file.
 */
import { expect, test } from 'vitest';
import { defect } from '../fixtures/defects';
import { parseSession, savedRecords } from './format';

const parsed = (session: unknown) => parseSession(JSON.stringify(session));

// Each row pairs a session with a part of the expected message, since toThrow looks for the text
// anywhere in it. Some rows therefore name only the path of the faulty entry.
test.each<[unknown, string]>([
  [{}, 'not an Orvane Pro session'],
  [[], 'not an Orvane Pro session'],
  [{ ignore: [{ x: 0, y: 0, w: 1 }] }, 'The entry "ignore.0.h" is missing.'],
  [{ name: 'some-package', files: ['dist'] }, 'files'],
  [{ tallyItems: [null] }, 'tallyItems.0'],
  [
    {
      annotations: [
        {
          kind: 'cloud',
          pts: [
            { x: 0, y: 0 },
            { x: 1e12, y: 0 },
          ],
        },
      ],
    },
    'annotations.0',
  ],
  [{ calibration: { pxPerUnit: -3 } }, '"calibration.pxPerUnit" is out of range.'],
  [{ settings: { dx: 'left' } }, '"settings.dx" holds a value that cannot be used.'],
  [{ settings: { tintA: 'url(x)' } }, 'settings.tintA'],
  [{ defects: [{ ...defect(), status: 'Fine, really' }] }, 'defects.0.status'],
  [{ defectsByPage: { first: [] } }, 'defectsByPage.first'],
  [{ done: { '1:0': 'yes' } }, 'done.1:0'],
])('%j is refused', (session, reason) => {
  expect(() => parsed(session)).toThrow(reason);
});

// An opening brace is what tells a damaged session from some other file.
test('text that is no JSON is refused in plain words, and a byte-order mark is no fault', () => {
  expect(() => parseSession('{"settings":{"dx":')).toThrow('it is cut off or damaged.');
  expect(() => parseSession('%PDF-1.7')).toThrow('not an Orvane Pro session');
  expect(parseSession('\uFEFF{"settings":{"dx":4}}').settings?.dx).toBe(4);
});

// A null tolerance and an absent dy both come out undefined, while an absent rotation becomes 0.
test('settings may be text or numbers, and a missing one stays missing', () => {
  const { settings } = parsed({ settings: { dx: '-1.5', dpi: 600, tolerance: null } });
  expect(settings).toMatchObject({ dx: -1.5, dpi: 600, tolerance: undefined, dy: undefined, degB: 0 });
});

// In the first case page 3 has no list of its own, so the loose list fills it. In the second it
// has one, and the note "kept" wins.
test('the list that was on screen goes under its own page, and only where that page has none', () => {
  const [first, third] = [defect({ note: 'one' }), defect({ page: 3, note: 'three' })];
  const notes = (session: unknown) =>
    [...savedRecords(parsed(session))].map(([page, { listed }]) => [page, listed[0].note]);
  expect(notes({ defects: [third], defectsByPage: { 1: [first] } })).toEqual([
    [1, 'one'],
    [3, 'three'],
  ]);
  expect(notes({ defects: [third], defectsByPage: { 3: [{ ...third, note: 'kept' }] } })).toEqual([[3, 'kept']]);
});
