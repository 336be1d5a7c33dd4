/*
 * Exercises the measuring engine through the object that createMeasureEngine returns, so the
 * wiring of the store is tested along with the arithmetic. One in-memory map stands behind every
 * calibrator made here, and what one calibration test saves is still there for the next. Expected
 * values are mostly literals worked out from the formulas. Only the grid search is checked against
 * random input, with a plain scan of all points as its reference.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { encodeUtf8 } from '#core/text';
import { createMeasureEngine } from './measure-engine';

/**
 * Outlives each calibrator, which is what lets the first test imitate a restart: a second instance
 * can learn the scale only from here.
 */
const stored = new Map<string, string>();
const engine = createMeasureEngine({
  getItem: (key) => stored.get(key),
  setItem: (key, text) => stored.set(key, text),
});
const at = (x: number, y: number) => ({ x, y });

describe('calibration', () => {
  test('survives a restart, and reads the same length on a finer raster', () => {
    // 200 px for 20 mm gives 10 px per mm at 300 dpi. At 600 dpi the same millimetre takes 20 px,
    // so 508 px is again 25.40 mm, and an area divides by 20 squared: 10,000 / 400 = 25 mm².
    expect(new engine.CalibrationManager().setCalibration(200, 20, 'mm', 300)).toBe(true);
    const scale = new engine.CalibrationManager();
    scale.loadSaved();
    expect([scale.formatDistance(254), scale.formatDistance(508, 600)]).toEqual(['25.40 mm', '25.40 mm']);
    expect(scale.formatArea(10_000, 600)).toBe('25.00 mm²');
  });

  test('refuses lengths that make no scale, and stored text that is none', () => {
    const scale = new engine.CalibrationManager();
    expect([scale.setCalibration(150, 0), scale.setCalibration(0, 5), scale.setCalibration(-1, 5)]).not.toContain(true);
    // Broken JSON, JSON that is no object, and a scale that would divide by zero. Each has to
    // leave the default of 72 px per inch in millimetres, about 2.83 px per mm.
    for (const text of ['{', 'null', '{"pxPerUnit":0}']) {
      stored.set('qv_calibration', text);
      scale.loadSaved();
      expect(scale).toMatchObject({ unit: 'mm', pxPerUnit: 72 / 25.4, calibrated: false });
    }
  });
});

describe('object snap', () => {
  test('captures strictly inside the radius as seen on screen', () => {
    const index = new engine.OSNAPManager(10);
    index.addRect(0, 0, 100, 100);
    // At zoom 2 the radius of 10 screen pixels reaches 5 units. The centre is 4.99 away here and
    // exactly 5 away in the next line, where the cursor's own point comes back.
    expect(index.snap(54.99, 50, 2)).toEqual({ x: 50, y: 50, type: 'center' });
    expect(index.snap(55, 50, 2)).toEqual({ x: 55, y: 50, type: null });
  });

  test('finds through the grid what a scan of every feature finds', () => {
    const point = fc.record({ x: fc.integer({ min: -400, max: 400 }), y: fc.integer({ min: -400, max: 400 }) });
    // At 0.05 the reach is 200 units, or 4 cells each way, the widest search that still uses the
    // grid. The minimum of 65 points matters too, since up to 64 are scanned as a list.
    const zoom = fc.constantFrom(0.05, 0.2, 1);
    fc.assert(
      fc.property(fc.array(point, { minLength: 65, maxLength: 120 }), point, zoom, (points, cursor, k) => {
        const index = new engine.OSNAPManager(10);
        for (const { x, y } of points) index.addPoint(x, y);
        const nearest = Math.min(...points.map((each) => engine.calcDistance(each, cursor)));
        const found = engine.calcDistance(index.snap(cursor.x, cursor.y, k), cursor);
        // Compares distances, not points, because equally near points may be met in another order.
        // With nothing in reach the cursor itself is returned, hence the 0.
        expect(found).toBeCloseTo(nearest < 10 / k - 1e-9 ? nearest : 0);
      }),
    );
  });
});

test('tally badges close ranks, and their schedule holds no formula', () => {
  const tally = new engine.TallyManager();
  // The empty label becomes "Inspection Item #1", while the other two are kept as typed.
  const [, second, third] = ['', 'gone', '=1+"2"'].map((label) => tally.addItem(120.5, 88.25, 1, label));
  // The same place at another resolution, with the label that it was given by its number.
  tally.addItem(482, 353, 1, '', 288);
  // The third badge becomes number 2 and the fourth number 3. Only the generated label follows its
  // number. The variable `third` still holds the old record, whose timestamp the renumbered copy
  // keeps.
  tally.removeItem(second.id);
  expect(tally.nextNum).toBe(4);
  expect(tally.toCSV().split('\r\n')).toEqual([
    'Number,Page,X,Y,Description,Timestamp',
    expect.stringContaining('1,1,120.50,88.25,"Inspection Item #1",'),
    `2,1,120.50,88.25,"'=1+""2""",${third.timestamp}`,
    expect.stringContaining('3,1,120.50,88.25,"Inspection Item #3",'),
  ]);
});

test('angles take the short way round, and circles need three points off a line', () => {
  // The two directions are about 174.29° and -174.29°, so they differ by 348.58° and the short way
  // is 11.42°.
  expect(engine.calc3PointAngle(at(-10, 1), at(0, 0), at(-10, -1)).degrees).toBe(11.42);
  expect(engine.calc3PointCircle(at(0, 0), at(10, 0), at(0, 10))).toMatchObject({ cx: 5, cy: 5, valid: true });
  // Points on one line give the midpoint of the first and the third, not the second point.
  expect(engine.calc3PointCircle(at(0, 0), at(1, 1), at(4, 4))).toMatchObject({ cx: 2, cy: 2, r: 0, valid: false });
});

test('the trace calculators agree with figures worked by hand', () => {
  expect(engine.calcIPC2141Impedance()).toEqual({ z0Ohms: 54.1, delayPsPerIn: 138.3, traceThicknessMils: 1.37 });
  expect(engine.calcIPC2141Impedance({ mode: 'stripline' })).toMatchObject({ z0Ohms: 34, delayPsPerIn: 173.6 });
  // Text is read as a number. A conductor of 0.8 * 50 + 1.37 = 41.37 against 5.98 * 1 makes the
  // logarithm negative, so the floor of 5 ohms applies.
  expect(engine.calcIPC2141Impedance({ traceWidthMils: '50', dielectricHeightMils: 1 }).z0Ohms).toBe(5);
  expect(engine.calcIPC2152Current()).toEqual({ maxCurrentAmps: 1.2, areaSqMils: 13.7, resistanceMilliohms: 49.54 });
  // The internal factor is half the external one: 0.598 A against 1.196 A before rounding.
  expect(engine.calcIPC2152Current({ isInternal: true }).maxCurrentAmps).toBe(0.6);
});

test('a homography takes each corner to its target, and is the identity when there is none', () => {
  const square = [at(0, 0), at(10, 0), at(10, 10), at(0, 10)];
  const keystone = [at(2, 1), at(9, 2), at(14, 12), at(-1, 9)];
  const map = engine.computeHomography4Pt(square, keystone);
  for (const [corner, { x, y }] of square.entries()) {
    expect(engine.calcDistance(engine.applyHomographyPt(map, x, y), keystone[corner])).toBeCloseTo(0);
  }
  // Four source points on one line do not determine a homography.
  const line = [0, 1, 2, 3].map((x) => at(x, 0));
  expect(engine.computeHomography4Pt(line, keystone)).toEqual([1, 0, 0, 0, 1, 0, 0, 0, 1]);
});

test('a control frame tells a missing prefix or modifier from an empty one', () => {
  // Datums are trimmed and a missing one leaves no gap. A prefix or modifier that is left out gets
  // its default, but an empty string removes it, as the next case shows.
  expect(engine.buildGDTControlFrameCompartments({ datumA: ' A ', datumC: 'C' })).toEqual(['⌖', '⌀0.05 Ⓜ', 'A', 'C']);
  expect(engine.buildGDTControlFrameCompartments({ diaPrefix: '', modifier: '' })).toEqual(['⌖', '0.05']);
});

test('the fingerprint is the start of the SHA-256 digest', async () => {
  // The first 8 bytes of the digest, as 16 capital hex digits.
  expect(await engine.computeDocumentSHA256(encodeUtf8('abc').slice())).toBe('BA7816BF8F01CFEA');
});
