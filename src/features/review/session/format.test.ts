import { expect, test } from 'vitest';
import { defect } from '../fixtures/defects';
import { parseSession, savedRecords } from './format';

const parsed = (session: unknown) => parseSession(JSON.stringify(session));

test.each<[unknown, string]>([
  [{}, 'not an Orvane Pro session'],
  [[], 'the file'],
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
  [{ calibration: { pxPerUnit: -3 } }, 'calibration.pxPerUnit'],
  [{ settings: { dx: 'left' } }, 'settings.dx'],
  [{ settings: { tintA: 'url(x)' } }, 'settings.tintA'],
  [{ defects: [{ ...defect(), status: 'Fine, really' }] }, 'defects.0.status'],
  [{ defectsByPage: { first: [] } }, 'defectsByPage.first'],
  [{ done: { '1:0': 'yes' } }, 'done.1:0'],
])('%j is refused', (session, reason) => {
  expect(() => parsed(session)).toThrow(reason);
});

test('settings may be text or numbers, and a missing one stays missing', () => {
  const { settings } = parsed({ settings: { dx: '-1.5', dpi: 600, tolerance: null } });
  expect(settings).toMatchObject({ dx: -1.5, dpi: 600, tolerance: undefined, dy: undefined, degB: 0 });
});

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
