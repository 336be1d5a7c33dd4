/*
 * Feeds small Gerber and drill texts through `runDFMChecks` and compares what it reports. The
 * helpers take mils and write coordinates in tenths of a mil, while apertures are written in
 * inches, so 20 mil is `C,0.02` and a position of 100 mil is `X1000`. Most cases compare the full
 * list of descriptions, so a surplus alert fails them just as a lacking one does. The later ones
 * look at positions, the cap on each check, and the limit on effort.
 */
import { describe, expect, it } from 'vitest';
import { drill, gerber, TWO_PADS_AND_A_TRACK } from '../fixtures/boards';
import { runDFMChecks } from './run';

/**
 * Keeps the descriptions alone, in the order in which the checks ran. Without `holes` the drill
 * text is empty.
 */
const alerts = (body: string, holes = ''): string[] =>
  runDFMChecks(gerber(body), drill(holes)).map(({ description }) => description);

/** Through points in mils. */
const track = (widthMils: number, ...points: [number, number][]): string =>
  `%ADD20C,${widthMils / 1000}*%D20*${points.map(([x, y], index) => `X${x * 10}Y${y * 10}D0${index ? 1 : 2}*`).join('')}`;
/**
 * One flash at the origin. Tracks select D20, so a body can join both without either taking the
 * other's aperture.
 */
const pad = (aperture: string): string => `%ADD10${aperture}*%D10*X0Y0D03*`;
/** 200 mil square, around the pad. */
const POUR = 'G36*X-1000Y-1000D02*X1000D01*Y1000*X-1000*Y-1000*G37*';
/** Its upper edge is at 18 mil. */
const FILL = [0, 2.5, 5, 7.5, 10, 12.5, 15, 16.5].map((y) => track(3, [0, y], [100, y])).join('');
/**
 * Lines from -97 to 83 in steps of 15, each 10 wide, which leaves 5 mil between neighbours. The
 * line at 23 starts at 18, only 3 mil from the edge of a 30 mil pad, so the mesh stays silent only
 * because pad and lines are one conductor.
 */
const MESH = Array.from({ length: 13 }, (_, line) => 15 * line - 97)
  .map((at) => track(10, [at, -100], [at, 100]) + track(10, [-100, at], [100, at]))
  .join('');
/**
 * The pad ends at 10 and the track begins at 15 - 3 = 12, hence a gap of 2 mil wherever no pour
 * joins them.
 */
const PAD_AND_TRACK = pad('C,0.02') + track(6, [-90, 15], [90, 15]);

/**
 * These three match a part of the text, for rows where only the kind of alert and its measure
 * matter.
 */
const width = (mils: string) => expect.stringContaining(`Trace width ${mils} mil`);
const padGap = (mils: string) => expect.stringContaining(`Trace-to-pad clearance ${mils} mil`);
const traceGap = (mils: string) => expect.stringContaining(`Trace-to-trace clearance ${mils} mil`);

describe('DFM checks', () => {
  // Each row holds a name, a Gerber body and the whole list expected. Gaps run from edge to edge:
  // past the corner of the 40 mil square at (20, 20), the centre line x + y = 46 lies 6 / √2 =
  // 4.24 away, and less half the width of 6 that gives 1.24. Many of the silent rows have gaps
  // just as small, but between copper that is joined elsewhere.
  it.each([
    ['a narrow track', track(3.94, [0, 0], [100, 0]), ['Trace width 3.94 mil (0.100 mm) < 4.0 mil minimum (D20)']],
    ['a narrow track of many pieces', track(3, [0, 0], [50, 0], [100, 50], [100, 100]), [width('3.00')]],
    ['the narrow strokes of a fill', FILL, []],
    ['a track within the slack', track(3.96, [0, 0], [100, 0]), []],
    [
      'an acute corner',
      pad('C,0.02') + track(6, [0, 0], [300, 0], [200, 100]),
      ['Acute trace corner (45.0° < 75°) creates copper acid trap risk'],
    ],
    ['a wide track over the edge of a pad', pad('C,0.04') + track(20, [-100, 26], [100, 26]), []],
    ['a wide track beside a pad', pad('C,0.04') + track(20, [-100, 33], [100, 33]), [padGap('3.00')]],
    ['a track along an oblong pad', pad('R,0.06X0.012') + track(6, [-100, 18], [100, 18]), []],
    ['a track by the corner of a pad', pad('R,0.04X0.04') + track(6, [-54, 100], [100, -54]), [padGap('1.24')]],
    ['a track that turns just outside its pad', pad('C,0.04') + track(6, [0, 0], [25, 0], [100, 75]), []],
    [
      'a track that turns halfway between two pads',
      `${pad('C,0.01575')}%ADD11C,0.01181*%D11*X-157Y157D03*${track(4.72, [0, 0], [-9.8, 9.8], [-15.7, 15.7])}`,
      [],
    ],
    ['a track over a pad in its own pour', POUR + pad('C,0.02') + track(20, [-200, 0], [50, 0]), []],
    [
      'a track whose round end reaches the painted half of a pad',
      `${pad('C,0.02')}G36*X50Y-50D02*X120D01*Y50*X50*G37*${track(8, [15, 0], [100, 0])}`,
      [],
    ],
    [
      'a pad whose pour comes round to the track',
      `${pad('C,0.02')}G36*X-50Y0D02*X-50Y-500D01*X500*Y150*X400*Y-400*X50*Y0*G37*${track(6, [-100, 16], [450, 16])}`,
      [],
    ],
    [
      'tracks on two pours that are drawn at once',
      `G36*X0Y0D02*X1000D01*Y30*X0*X0Y500D02*X1000D01*Y530*X0*G37*${track(6, [0, 3], [100, 3])}${track(6, [50, 50], [50, 9.5])}`,
      [traceGap('0.50')],
    ],
    ['a slit between a pad and its own track', pad('C,0.04') + track(6, [-100, 25], [90, 25], [90, 0], [0, 0]), []],
    ['a track over the centre of a pad of its own', pad('C,0.02') + track(6, [-100, 0], [100, 0]), []],
    ['a pad in a mesh', pad('C,0.03') + MESH, []],
    ['a track beside a fill', FILL + track(6, [0, 24], [100, 24]), [traceGap('3.00')]],
    [
      'a pour with a clear place elsewhere',
      `${POUR}%LPC*%G36*X800Y800D02*X900D01*Y900*X800*G37*%LPD*%${PAD_AND_TRACK}`,
      [],
    ],
    [
      'a pour that is cleared there',
      `${POUR}%LPC*%G36*X-500Y-500D02*X500D01*Y500*X-500*G37*%LPD*%${PAD_AND_TRACK}`,
      [padGap('2.00')],
    ],
    ['lettering', pad('C,0.02') + track(6, [0, 100], [50, 20], [100, 100]) + track(6, [50, 100], [50, 109]), []],
    ['an arc whose chord crosses a pad', `${pad('C,0.04')}${track(6, [-100, 0])}G02X1000I1000D01*`, []],
    ['close wide tracks', track(40, [0, 1000], [500, 1000]) + track(40, [0, 1042], [500, 1042]), [traceGap('2.00')]],
    ['a jog', track(6, [0, 0], [100, 0], [100, 8], [200, 8]), []],
    ['a hairpin', track(6, [0, 0], [100, 0], [100, 9], [0, 9]), []],
    [
      'the rim of a pour',
      `G36*X-30D02*X1030D01*Y90*X-30*G37*${track(6, [0, 0], [100, 0])}${track(6, [0, 9], [100, 9])}`,
      [],
    ],
    ['clear strokes', `%LPC*%${track(1, [0, 0], [100, 0], [0, 9])}`, []],
  ])('judges %s', (_, body, expected) => {
    // An empty expectation demands silence from all checks, not just from the one the row is
    // about.
    expect(alerts(body)).toEqual(expected);
  });

  // The point lies on the centre line of the track, at 1044.5 mil, and not on its edge at 1040.5.
  // A single result also shows that crossing the other track raises nothing.
  it('places a clearance alert on the track, opposite the pad, also where it crosses the track of that pad', () => {
    expect(runDFMChecks(gerber(TWO_PADS_AND_A_TRACK + track(8, [1044.5, 850], [1044.5, 1250])))).toMatchObject([
      { severity: 'Error', measuredMils: 3, ruleMils: 4, xIn: expect.closeTo(1.0445, 6), yIn: expect.closeTo(1, 6) },
    ]);
  });

  it('places an alert about a thin track on its middle', () => {
    expect(runDFMChecks(gerber(track(3, [0, 0], [100, 0])))).toMatchObject([{ xIn: expect.closeTo(0.05, 6), yIn: 0 }]);
  });

  // 0.1 mm is 3.937 mil, and the first row above reports 3.94 on a board in inches. Here it must
  // pass, while 0.09 mm, or 3.54 mil, must not.
  it('takes 0.1 mm for 4 mil on a metric board', () => {
    const found = [0.1, 0.09].map((mm) => runDFMChecks(gerber(`%ADD20C,${mm}*%D20*X0Y0D02*X50000D01*`, 'MM')).length);
    expect(found).toEqual([0, 1]);
  });

  // The ring is the pad's radius less the offset and the hole's radius: `X10` is 1 mil off, so 10
  // - 1 - 6 = 3, and `X50` gives 10 - 5 - 6 = -1, a breakout. A hole of 22 mil swallows the pad,
  // which has no track and so counts as a mark. One of 20.2 mil misses by 0.1, no more than the
  // rounding of its file, and is reported as 0.
  it.each([
    ['T1C0.012 X0Y0', []],
    ['T1C0.022 X0Y0', []],
    ['T1C0.012 X10Y0', ['Narrow annular ring: 3.00 mil (0.076 mm) < 3.5 mil rule']],
    ['T1C0.012 X50Y0', ['Pad breakout! -1.00 mil (-0.025 mm) < 3.5 mil rule']],
    ['T1C0.0202 X0Y0', ['Narrow annular ring: 0.00 mil (0.000 mm) < 3.5 mil rule']],
    ['T1C0.02001 X0Y0', ['Narrow annular ring: 0.00 mil (0.000 mm) < 3.5 mil rule']],
    [';TYPE=NON_PLATED T1C0.012 X50Y0', []],
    ['T1C0.006 X1.Y1.', ['Drill hole T1 (6.0 mil / 0.152 mm) < 8.0 mil minimum']],
    ['T1C0.02 X1.Y1. T2C0.02 X1.0005', ['Coincident/overlapping drill hits (T2 & T1) at (1000.5, 1000.0) mil']],
  ])('judges the holes %s against a 20 mil pad', (holes, expected) => {
    // The holes at one inch lie off the pad, so no ring is measured for them.
    expect(alerts(pad('C,0.02'), holes)).toEqual(expected);
  });

  // Narrow tracks fill their own list up to 250, the last of them marked, and the gap of 8 - 6 = 2
  // mil still follows as number 251.
  it('finds an error behind thousands of warnings, and marks the list that was cut', () => {
    const narrow = Array.from({ length: 3100 }, (_, row) => track(3, [0, 20 * row], [100, 20 * row])).join('');
    const found = runDFMChecks(gerber(narrow + track(6, [500, 0], [600, 0]) + track(6, [500, 8], [600, 8])));
    expect(found).toHaveLength(251);
    expect(found.slice(-2)).toMatchObject([
      { truncated: true },
      { category: 'TRACE_TO_TRACE_CLEARANCE', measuredMils: 2 },
    ]);
  });

  // With 4000 pads on one spot the effort allowed is 5 million steps plus 1000 for each command,
  // about 9 million, and a single scan line already costs 4001. The hits are 1.5 mil apart, beyond
  // the 1 mil that counts as coincident, so the one notice stands alone.
  it('gives up on copper that all lies in one place, and says so', () => {
    const found = alerts(pad('C,20') + 'D03*'.repeat(3999), 'T1C0.01 X0.0Y0.0 R3999X0.0015');
    expect(found).toEqual([expect.stringContaining('not checked whole')]);
  }, 30_000);
});
