/*
 * Restores session markups into the shared `QV_MEASURE` state, then checks that state and what
 * `markupsForSession` would store again. Both tests write to the same state, so the second takes
 * its own snapshot first.
 */
import { expect, test } from 'vitest';
import { QV_MEASURE } from '../state';
import { markupsForSession, restoreMarkups } from './session';

const pin = { kind: 'pin', page: 2, x: 10, y: 20, pinNum: 7, label: 'R12' };
const badge = { id: 'b', number: 3, x: 1, y: 2, page: 1, label: 'M3', timestamp: '2026-03-04T09:15:02.517Z' };

test("a session's markups come back at its resolution, and numbering goes on after them", () => {
  const damaged = restoreMarkups(
    {
      annotations: [{ ...pin, _uncommitted: true }, { kind: 'fai', x: 0, y: 0, charNo: 4, dpi: 173 }, { kind: 'dist' }],
      tallyItems: [badge, null],
      calibration: { unit: 'mm', pxPerUnit: 10, calibrated: true },
    },
    600,
  );

  // The `dist` without points and the null badge are left out.
  expect(damaged).toBe(2);
  expect(QV_MEASURE.uncommittedAnns).toEqual([]);
  // One above the highest number restored: pin 7, balloon 4, badge 3.
  expect([QV_MEASURE.nextPinNum, QV_MEASURE.faiManager.nextBalloon, QV_MEASURE.tally.nextNum]).toEqual([8, 5, 4]);
  // The scale names no dpi, so it takes 600: 100 px at 300 dpi are 200 there, and 200 / 10 = 20
  // mm.
  expect(QV_MEASURE.calibrator.formatDistance(100, 300)).toBe('20.00 mm');
  expect(markupsForSession()).toMatchObject({
    annotations: [{ ...pin, dpi: 600 }, { dpi: 173 }],
    tallyItems: [{ ...badge, dpi: 600 }],
  });
});

test('a field that is missing or holds no scale changes nothing', () => {
  restoreMarkups({ annotations: [pin], calibration: { unit: 'in', pxPerUnit: 50, calibrated: true } }, 300);
  const before = structuredClone(markupsForSession());
  // A string is no list and a scale must be above zero, so both are skipped.
  restoreMarkups({ annotations: 'none', calibration: { unit: 'mm', pxPerUnit: 0, calibrated: true } }, 300);
  expect(markupsForSession()).toEqual(before);
});
