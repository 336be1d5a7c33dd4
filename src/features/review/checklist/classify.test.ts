import { expect, test } from 'vitest';
import { classifySemanticCategory, classifySeverity } from './classify';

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
