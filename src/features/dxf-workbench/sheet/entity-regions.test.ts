import { expect, it } from 'vitest';
import type { Rect } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { compareDXFEntities, DXFParser, entityFingerprints } from '#engines/dxf';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { plateText } from '../fixtures/plates';
import { entityRegions, pixelsBesideIgnored } from './entity-regions';

/** Ten pixels to the unit. */
function regionsBetween(revA: DXFParser, revB: DXFParser, ignore: Rect[] = [], tolerance?: number) {
  const fingerprints = { A: entityFingerprints(revA), B: entityFingerprints(revB) };
  const raster = { dpi: 300, W: 2000, H: 1000, toMils: 39.37, boxMils: 5, fingerprints };
  const onRaster: Matrix = [10, 0, 0, -10, 0, 1000];
  const placement = { ...raster, toRaster: { A: onRaster, B: onRaster }, ignore };
  return entityRegions(compareDXFEntities(revA, revB, tolerance), placement);
}

const plateWith = (...more: string[]): DXFParser => new DXFParser(plateText({ more })).parse();

const regionsOfAdding = (entity: string, ignore: Rect[] = [], others: string[] = []) =>
  regionsBetween(plateWith(), plateWith(entity, ...others), ignore);

it('names the size of an added hole as finely as sizes are told apart', () => {
  expect(regionsOfAdding(record('CIRCLE', '8=HOLES 10=120 20=50 40=0.0625'))).toMatchObject([
    { gist: 'Circle ⌀0.125' },
  ]);
});

it('gives each row a fingerprint of its own, whichever way and however finely the files are compared', () => {
  const holes = (radius: number, x: number) =>
    [20, 40, 60].map((y) => record('CIRCLE', `8=HOLES 10=${x} 20=${y} 40=${radius}`));
  const turned = (label: string) => record('TEXT', `8=NOTES 10=120 20=${100 / 3} 40=4 50=-180 1=${label}`);
  const slot = (end: number) => record('ELLIPSE', `10=150 20=50 11=-7.1 21=-1e-16 40=0.3 41=0 42=${end}`);
  const revA = plateWith(...holes(2, 100), turned('M6'), slot(1));
  const revB = plateWith(...holes(2.5, 100), turned('M8'), slot(2), ...holes(1, 180));
  const printsOf = (a: DXFParser, b: DXFParser, tolerance?: number) =>
    regionsBetween(a, b, [], tolerance)
      .map(({ fingerprint }) => fingerprint)
      .sort();
  const saved = (drawing: DXFParser) => new DXFParser(drawing.toDXFString()).parse();

  const prints = printsOf(revA, revB);
  expect(new Set(prints).size).toBe(8);
  expect(printsOf(revB, revA)).toEqual(prints);
  expect(printsOf(revA, revB, 0.1)).toEqual(prints);
  expect(printsOf(saved(revA), saved(revB))).toEqual(prints);
});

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
