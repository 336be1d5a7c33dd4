import { expect, test } from 'vitest';
import type { DiffRegion } from '#engines/raster';
import { defect } from '../fixtures/defects';
import { classifySemanticCategory, classifySeverity, isListed, isNoise } from './classify';
import type { DefectRecord } from './record';

test.each([
  [{ w: 50, h: 10, pixels: 30 }, 'MINOR', 'Dimension'],
  [{ w: 60, h: 60 }, 'CRITICAL', 'Geometry'],
  [{ w: 16, h: 16, onlyA: 70, onlyB: 50 }, 'MAJOR', 'Component'],
  [{ x: 610, y: 730, w: 4, h: 4 }, 'COSMETIC', 'Title Block'],
  [{ w: 24, h: 16, pixels: 200, dpi: 300, note: 'Colour only' }, 'COSMETIC', 'Component'],
  [{ w: 300, h: 16, pixels: 900, dpi: 300, note: 'Colour only' }, 'MINOR', 'Dimension'],
  [null, 'MINOR', 'Geometry'],
])('%j is %s and %s', (region, severity, category) => {
  expect([classifySeverity(region), classifySemanticCategory(region)]).toEqual([severity, category]);
});

test.each<[Partial<DefectRecord>, boolean]>([
  [{ pixels: 10 }, true],
  [{ severity: 'COSMETIC', _startNote: 'Colour only' }, true],
  [{ pixels: 10, _startNote: 'Text changed: "1.5" → "15"' }, false],
  [{ severity: 'MINOR', pixels: 25 }, false],
])('triage takes %j for noise: %s', (details, expected) => {
  expect(isNoise(defect(details))).toBe(expected);
});

test.each([
  ['[HOLES] CIRCLE radius 2', true],
  ['Colour only', false],
  [undefined, false],
])('of few pixels, a difference noted %j is listed: %s', (note, expected) => {
  const region: DiffRegion = { x: 0, y: 0, w: 6, h: 6, dpi: 300, kind: 'a', subBoxes: [], onlyA: 0, onlyB: 12, note };
  expect(isListed(region, 50)).toBe(expected);
});
