/*
 * Feeds short drill programs to the Excellon reader and checks the holes, slots, tool table and
 * reported lines. The cases use the drill fixture, except the one on forced settings, which builds
 * ExcellonParser with options. Many depend on state carried between lines: the tool, position,
 * motion and plunge left by one decide what the next does.
 */
import { describe, expect, it } from 'vitest';
import { drill } from '../../fixtures/boards';
import { ExcellonParser } from './parser';

describe('Excellon reader', () => {
  // With LZ the integer digits are counted from the left: in format 2:4, X0125 has four digits,
  // two of them integer, so it reads 1.25, and Y-005 reads -0.5. With TZ the decimals are counted
  // from the right: 32100 with three gives 32.1.
  it.each([
    ['M48 METRIC,TZ,000.000 T1C0.8 % T1 X32100Y3740', 32.1, 3.74, 0.8],
    ['M48 ;FILE_FORMAT=2:4 INCH,LZ T1F00S00C0.012 % T01 X0125Y-005', 1.25, -0.5, 0.012],
    ['M48 ;Format:4.2 METRIC T1C800 % G93X5Y5 T1X150Y25', 1.5, 0.25, 0.8],
    ['% T1C.015F0S0 X15000Y2500', 1.5, 0.25, 0.015],
    ['M48 T1C32 % ICI,ON T1 G00X1.0Y1.0 G05 X0.5', 1.5, 1, 0.032],
    [';T01\tHolesize\t1.\t=\t12.0\tPLATED\tMILS % T01 X015000Y002500', 1.5, 0.25, 0.012],
    [`M48 INCH T1C0.1 % T1 ${'G00X0100000Y0100000 '.repeat(6)}G05 X0150000Y0025000`, 1.5, 0.25, 0.1],
    ['% T1C.015F0S0 X0125Y005', 1.25, 0.5, 0.015],
    ['M48 INCH T1C0.1 % N1T1 N2X1.5Y0.25', 1.5, 0.25, 0.1],
    ['M48 T1C3.2 % M71 T1 X1.5Y0.25', 1.5, 0.25, 3.2],
    ['M48 METRIC T1C3.2;(0.126\tinch) % T1;first X1500Y250', 1.5, 0.25, 3.2],
    [`M48 METRIC T1C3.2 % T1 ${'G00X0.5Y0.5 '.repeat(6)}G05 X15Y0.25`, 15, 0.25, 3.2],
  ])('reads the hit of %j', (lines, x, y, diameter) => {
    expect(drill(lines).hits).toMatchObject([{ tool: 1, diameter, x, y }]);
  });

  it('takes the next commented tool at each stop of a program without tool codes', () => {
    const tools = ';Holesize\t1.=12.0\tMILS ;Holesize\t2.=40.0\tMILS';
    // M00 moves on to the next tool only because holes were drilled before it, so X3. gets the 40
    // mil tool.
    const { hits } = drill(`${tools} % G90 X1.Y1. X2. M00 X3. M30`);
    expect(hits.map(({ diameter }) => diameter)).toEqual([0.012, 0.012, 0.04]);
  });

  it('tells of the lines that it does not obey, and of tools without a size', () => {
    const neutral = 'M48 FMAT,2 T1C0.1 T2C0.2 % G90 G93X0Y0 T1 X1.Y1. T0 M30';
    expect(drill(neutral).passedOver.size).toBe(0);
    const lines = ['G93X0Y0.5', 'M02X1.', 'M97,REV', 'G32X1.Y1.A0.3', 'X1.Y1.G84X0.3'];
    expect([...drill(`${neutral} T1 ${lines.join(' ')} T3 X2. R9999999X1.`).passedOver]).toEqual([
      ...lines,
      'tool sizes not in the file',
      'repeats and arcs beyond 200,000 holes',
    ]);
  });

  it('keeps forced settings against the file', () => {
    const options = { units: 'IN', forceUnits: true, forceFormat: true };
    const layer = new ExcellonParser(';FILE_FORMAT=3:3\nMETRIC,LZ\nG91\nX1\nX125', options).parse();
    // X125 with four decimals is 0.0125. Obeying G91 would add the earlier 0.0001, and three
    // decimals would give 0.125.
    expect([layer.units, layer.hits[1].x]).toEqual(['INCH', 0.0125]);
  });

  it('makes slots of G85 and of cuts with the tool down, and drills again afterwards', () => {
    // G01X9. cuts nothing: M16 has lifted the tool, and in a program that uses M15 a G01 cuts only
    // while it is down.
    const layer = drill('T1 X1.Y1.G85X2. G00X3.Y3. M15 G01X4. Y5. M16 G01X9. G05 X7.Y7.');
    expect(layer.slots.map(({ x1, y1, x2, y2 }) => [x1, y1, x2, y2])).toEqual([
      [1, 1, 2, 1],
      [3, 3, 4, 3],
      [4, 3, 4, 5],
    ]);
    expect(layer.hits).toMatchObject([{ x: 7, y: 7 }]);
  });

  it('plunges and lifts after the move on the same line', () => {
    expect(drill('T1 G00X1.Y1.M15 G01X2.M16 G01X9.').slots).toMatchObject([{ x1: 1, x2: 2 }]);
  });

  it.each(['A1.0', 'I-1.0J0.'])('follows a routed arc given by %s', (centre) => {
    // Both forms put the centre at the origin, so each chord must end at distance 1 in the first
    // quadrant.
    const { slots } = drill(`G00X1.Y0. M15 G03X0.Y1.${centre} M16`);
    expect(slots.length).toBeGreaterThan(7);
    for (const { x2, y2 } of slots) expect([Math.hypot(x2, y2), x2 >= 0 && y2 >= 0]).toEqual([expect.closeTo(1), true]);
  });

  it('schedules each tool with its repeats and travel, and no tool for a closing T0', () => {
    // R2 adds holes at 1.5 and 2, a travel of 1 inch. The huge repeat is refused whole, not cut
    // short.
    expect(drill('M48 INCH T02C0.040 T01C0.032 % T01 X1.Y1. R2X0.5 R99999999X1 T0 M30').getToolTable()).toMatchObject([
      { tCode: 'T01', diaMils: 32, diaMM: 0.813, hits: 3, travelIn: 1, travelMM: 25.4 },
      { tCode: 'T02', hits: 0 },
    ]);
  });
});
