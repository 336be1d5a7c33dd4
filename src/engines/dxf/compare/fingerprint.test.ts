import { expect, test } from 'vitest';
import { dxfFile, record } from '../fixtures/dxf-text';
import { DXFParser } from '../model/drawing';
import type { UnitKey } from '../model/units';
import { entityFingerprints } from './fingerprint';

interface Around {
  before?: string[];
  unit?: UnitKey;
}

/** Of the last entity: a reference to a block that holds a hole of that radius. */
function fingerprintOf(radius: number, x: number, { before = [], unit }: Around = {}): number | undefined {
  const drawing = new DXFParser(
    dxfFile({
      blocks: [
        record('BLOCK', '2=BOSS 10=0 20=0'),
        record('CIRCLE', `8=0 10=0 20=0 40=${radius}`),
        record('ENDBLK', ''),
      ],
      entities: [...before, record('INSERT', `8=0 2=BOSS 10=${x} 20=0`)],
    }),
  ).parse();
  if (unit) drawing.setUnit(unit);
  return drawing.entities.map(entityFingerprints(drawing)).at(-1);
}

test('a fingerprint tells of the entity, its block and its real size, and of nothing else in the drawing', () => {
  const plain = fingerprintOf(3, 10);
  expect(fingerprintOf(3, 10, { before: [record('TEXT', '8=NOTES 10=0 20=0 40=2 1=STEEL')] })).toBe(plain);
  expect(fingerprintOf(3, 10.001)).not.toBe(plain);
  expect(fingerprintOf(3.001, 10)).not.toBe(plain);
  expect(fingerprintOf(3, 10, { unit: 'mm' })).toBe(plain);
  expect(fingerprintOf(3, 10, { unit: 'in' })).not.toBe(plain);
});
