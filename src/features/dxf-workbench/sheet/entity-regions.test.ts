import { expect, it } from 'vitest';
import type { Rect } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { compareDXFEntities, DXFParser, entityFingerprints } from '#engines/dxf';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { plateText } from '../fixtures/plates';
import { entityRegions, pixelsBesideIgnored } from './entity-regions';

/** Ten pixels to the unit. */
function regionsOfAdding(entity: string, ignore: Rect[] = [], others: string[] = []) {
  const [revA, revB] = [plateText(), plateText({ more: [entity, ...others] })].map((text) =>
    new DXFParser(text).parse(),
  );
  const fingerprints = { A: entityFingerprints(revA), B: entityFingerprints(revB) };
  const raster = { dpi: 300, W: 2000, H: 1000, toMils: 39.37, boxMils: 5, fingerprints };
  const onRaster: Matrix = [10, 0, 0, -10, 0, 1000];
  return entityRegions(compareDXFEntities(revA, revB), { ...raster, toRaster: { A: onRaster, B: onRaster }, ignore });
}

it.each([
  ['', 0],
  [', among thousands of changes too', 4000],
])('ignores an outline only when all of it lies in ignored areas%s', (_, count) => {
  const ring = record('CIRCLE', '8=HOLES 10=100 20=50 40=30');
  const others = Array.from({ length: count }, (_other, i) => record('CIRCLE', `8=HOLES 10=${i / 100} 20=2 40=1`));
  expect(regionsOfAdding(ring, [{ x: 950, y: 450, w: 100, h: 100 }], others)).toHaveLength(count + 1);
  expect(regionsOfAdding(ring, [{ x: 600, y: 100, w: 800, h: 800 }], others)).toHaveLength(count);
});

it('ignores a text only when all its lines lie in an ignored area, not just the middle one', () => {
  const notes = record('MTEXT', '8=NOTES 10=20 20=60 40=5 1=S235\\PDATE\\PH7');
  const [{ x, y, w, h }] = regionsOfAdding(notes);
  const line = h / 3;
  expect(regionsOfAdding(notes, [{ x: x - 9, y: y + line, w: w + 18, h: line }])).toHaveLength(1);
  expect(regionsOfAdding(notes, [{ x: x - 9, y, w: w + 18, h: 2 * line }])).toHaveLength(1);
  expect(regionsOfAdding(notes, [{ x: x + 5, y: y + 5, w: w - 10, h: h - 10 }])).toHaveLength(0);
});

it('keeps the last word of a text that is longer than its estimate, though the rest is ignored', () => {
  const [text] = regionsOfAdding(record('TEXT', '8=NOTES 10=20 20=60 40=5 1=GROUND-H7'));
  const lastWord = { ...text, x: text.x + text.w + 5, w: 20 };
  const farOff = { ...text, x: text.x + 3 * text.w };
  expect(pixelsBesideIgnored([lastWord, farOff], [], [text])).toEqual([lastWord]);
  expect(pixelsBesideIgnored([lastWord], [{ ...lastWord }], [text])).toEqual([]);
});

it.each([
  ['lies beside the sheet', record('POINT', '8=HOLES 10=9000 20=-9000')],
  ['names a missing block', record('INSERT', '8=HOLES 2=GONE 10=20 20=20')],
])('lists a change that %s, on the sheet', (_, entity) => {
  const [{ x, y, w, h }] = regionsOfAdding(entity);
  expect(Math.min(x, y, 2000 - x - w, 1000 - y - h)).toBeGreaterThanOrEqual(0);
  expect(Math.min(w, h)).toBeGreaterThan(0);
});
