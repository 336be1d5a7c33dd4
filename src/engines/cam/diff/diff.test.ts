/*
 * Tests the comparison of two board revisions, by features and by pixels. Most feature tests build
 * small Gerber, drill or netlist texts, hand them to comparePrimitives and look at what was
 * removed, added or left unchanged. The raster tests feed hand-made pixel maps to the classifying
 * functions, and one runs the whole of CAMCompare without a canvas. The short strings at the top
 * are joined into bodies, and their order matters, since later features paint over earlier ones.
 */
import { describe, expect, it } from 'vitest';
import { drill, gerber, netlist, roundedPad, TWO_PADS_AND_A_TRACK, testPoint } from '../fixtures/boards';
import { ExcellonParser } from '../formats/excellon/parser';
import { IPCD356Parser } from '../formats/netlist/parser';
import { CAMCompare } from './cam-compare';
import { comparePrimitives } from './match';
import { classifyCopper, clearanceWarnings, type PixelMap } from './pixel-classes';
import { copperRegions } from './raster-regions';

const FLASH = 'D10*X1.0Y1.0D03*';
const STROKE = 'D10*X0Y0D02*X5.0D01*';
const ROUND = '%ADD10C,1*%D10*';
/**
 * A triangle with corners (0, 0), (9, 0) and (9, 9), so places above the line y = x lie outside
 * it.
 */
const POUR = '%LPD*%G36*X0Y0D02*X9.0D01*Y9.0*X0Y0*G37*';
/**
 * Discs 1 wide and 0.8 apart, so they overlap.
 */
const TWO_DISCS = `${ROUND}X0Y0D03*X0.8D03*`;
/**
 * Leaves the polarity clear; a body that goes on with copper has to set %LPD*% again.
 */
const clearance = (place: string): string => `%LPC*%${ROUND}${place}D03*`;
const thermal = (gap: number): string => `%AMT*7,0,0,2,1.5,${gap},0*%%ADD10T*%${FLASH}`;
const bar = (degrees: number): string => `%AMB*21,1,2,1,0,0,${degrees}*%%ADD10B*%${FLASH}`;

/**
 * Compares against nothing, so the first feature of the body comes back as added.
 */
const fingerprintOf = (body: string, options = {}): number =>
  comparePrimitives(null, gerber(body), options).added[0].fingerprint;

function counts(before: string, after: string): number[] {
  const { removed, added } = comparePrimitives(gerber(before, 'MM'), gerber(after, 'MM'));
  return [removed.length, added.length];
}

describe('feature comparison', () => {
  it('knows a changed feature among others by its shape and place, from either side and wherever its board is laid', () => {
    const known = fingerprintOf(ROUND + FLASH);
    expect(comparePrimitives(gerber(ROUND + FLASH)).removed[0].fingerprint).toBe(known);
    expect(fingerprintOf(ROUND + FLASH, { offsetBInches: { dxIn: 1.2345678 }, compareTolMils: 5 })).toBe(known);
    // Another place, a hole and another outline. The set has four members only if these differ
    // from the known feature and from each other.
    const others = [`${ROUND}X1.0Y1.0001D03*`, `%ADD10C,1X0.5*%${FLASH}`, `%ADD10R,1X1*%${FLASH}`].map((body) =>
      fingerprintOf(body),
    );
    expect(new Set([known, ...others]).size).toBe(4);
  });

  // Each row changes one thing. In the row at the pour's edge the centre (5, 5.502) lies about
  // 0.355 outside the slanted side, so a disc of radius 0.5 still cuts into the pour and the order
  // of the two matters.
  it.each([
    ['a widened macro pad', roundedPad(0.6) + FLASH, roundedPad(0.7) + FLASH],
    ['a macro pad turned the other way', bar(45), bar(-45)],
    ['a changed thermal gap', thermal(0.3), thermal(0.4)],
    ['a hexagon made an octagon', `%ADD10P,1X6*%${FLASH}`, `%ADD10P,1X8*%${FLASH}`],
    ['a mirrored flash', bar(30), `%LMX*%${bar(30)}`],
    ['a hole in a pad', ROUND + FLASH, `%ADD10C,1X0.5*%${FLASH}`],
    ['a track that only changes its width', ROUND + STROKE, `%ADD10C,0.98*%${STROKE}`],
    ['a square pen for a round one', ROUND + STROKE, `%ADD10R,1X1*%${STROKE}`],
    ['a change of polarity', POUR + ROUND + STROKE, `${POUR}%LPC*%${ROUND}${STROKE}`],
    ['a move just beyond the tolerance', ROUND + FLASH, `${ROUND}X1.007Y1.0D03*`],
    ['an arc about another centre', `${ROUND}G03X2.0I1.0J1.0D01*`, `${ROUND}G03X2.0I1.0J2.0D01*`],
    ['a circle that the quadrant mode makes a dot', `${ROUND}G75*G03X0Y0I1.0D01*`, `${ROUND}G74*G03X0Y0I1.0D01*`],
    ['a clearance that the pour now covers', POUR + clearance('X6.0Y2.0'), clearance('X6.0Y2.0') + POUR],
    ['the same at its edge, and a hair aside', POUR + clearance('X5.0Y5.502'), clearance('X5.0Y5.506') + POUR],
    ['a track now cut by a clearance', `${clearance('X2.0Y0')}%LPD*%${STROKE}`, ROUND + STROKE + clearance('X2.0Y0')],
    ['one moved corner of a pour', 'G36*X9.0D01*Y9.0*X5.0Y8.0*X0Y9.0*G37*', 'G36*X9.0D01*Y9.0*X5.1Y8.0*X0Y9.0*G37*'],
    ['a corner of a pour that only moves in y', 'G36*X9.0D01*Y9.0*X0Y5.0*G37*', 'G36*X9.0D01*Y9.0*X0Y5.1*G37*'],
  ])('finds %s', (_, before, after) => {
    // A changed feature counts once as removed and once as added.
    expect(counts(before, after)).toEqual([1, 1]);
  });

  // Here the files differ but the copper does not, or by no more than the tolerance. The clearance
  // at (2, 7) lies about 3.5 from the pour, so drawing it first changes nothing. The patch is
  // covered by the two discs together, though by neither alone: its corner (0.7, 0.2) is outside
  // the first and inside the second.
  it.each([
    ['a renamed macro', roundedPad(0.6) + FLASH, roundedPad(0.6, 'MACRO17') + FLASH],
    [
      'the same pad with its corners in another order',
      roundedPad(0.6) + FLASH,
      roundedPad(0.6, 'RoundRect', true) + FLASH,
    ],
    ['a new order of features that do not touch', POUR + clearance('X2.0Y7.0'), clearance('X2.0Y7.0') + POUR],
    ['a clearance that moved over an empty place', POUR + clearance('X1.0Y15.0'), POUR + clearance('X2.0Y15.0')],
    ['a pad that is gone from under a pour', `${POUR}${ROUND}X5.0Y3.0D03*`, POUR],
    ['a track drawn in two pieces', ROUND + STROKE, `${ROUND}X0Y0D02*X2.0D01*X5.0D01*`],
    ['a patch under two pads', TWO_DISCS, `G36*X0.1Y0.2D02*X0.7D01*Y-0.2*X0.1*G37*${TWO_DISCS}`],
    ['a line drawn backwards', ROUND + STROKE, `${ROUND}X5.0D02*X0D01*`],
    ['a move across a rounding boundary', `${ROUND}X0.003D03*`, `${ROUND}X0.004D03*`],
    ['a pour moved within the tolerance', 'G36*X9.0D01*Y0.003*X0*G37*', 'G36*X9.0D01*Y0.004*X0*G37*'],
  ])('passes over %s', (_, before, after) => {
    expect(counts(before, after)).toEqual([0, 0]);
  });

  // Four differences are the hole and the slot, each removed and added. The last row shows that a
  // file silent on plating does not differ from one that says non-plated.
  it.each([
    [';TYPE=PLATED', ';TYPE=NON_PLATED', 4],
    ['; #@! TA.AperFunction,Plated,PTH,ComponentDrill', '; #@! TA.AperFunction,NonPlated,NPTH,ComponentDrill', 4],
    [';T01 Holesize 1. = 40.0 PLATED MILS', ';T01 Holesize 1. = 40.0 NON_PLATED MILS', 4],
    [';TYPE=NON_PLATED', '; no word on plating', 0],
  ])('compares the plating of holes and slots: %s, then %s', (before, after, differences) => {
    const [drillA, drillB] = [before, after].map((comment) =>
      new ExcellonParser(`M48\nINCH\n${comment}\nT1C0.04\n%\nT1\nX1.0Y1.0\nX2.0Y1.0G85X3.0Y1.0\nM30`).parse(),
    );
    expect(comparePrimitives(null, null, { drillA, drillB }).totalDiffs).toBe(differences);
  });

  it.each(['D0400P', 'D0320U'])('finds a test point whose hole became %s', (hole) => {
    // Netlist records go by column, so the padding puts the hole field at column 33.
    const [ipcA, ipcB] = ['D0320P', hole].map((field) =>
      new IPCD356Parser(`${'317GND'.padEnd(32)}${field}A00X+010000Y+010000\n999`).parse(),
    );
    expect(comparePrimitives(null, null, { ipcA, ipcB }).totalDiffs).toBe(2);
  });

  // The outline runs in to (4, 4), round a square hole and back out the same way. The pad has
  // radius 1 and the hole's corners are about 0.71 from its centre, so the pad fills the hole and
  // its loss shows.
  it('finds a pad that is gone from the hole of a pour, though the outline leads through it', () => {
    const pierced = 'G36*X0Y0D02*X9.0D01*Y9.0*X0*Y0*X4.0Y4.0*Y5.0*X5.0*Y4.0*X4.0*X0Y0*G37*';
    expect(counts(`${pierced}%ADD10C,2*%D10*X4.5Y4.5D03*`, pierced)).toEqual([1, 0]);
  });

  it('counts equal features, and boxes an added circle by its whole extent', () => {
    // The arc ends where it starts and so is a full circle. From X1.5, I0.5 puts the centre at X2;
    // the radius of 0.5 and 0.006 more for the stroke give 2.506 on the right and 0.494 at the
    // bottom.
    const after = gerber(`${TWO_PADS_AND_A_TRACK}G02I0.5D01*`);
    expect(comparePrimitives(gerber(`${TWO_PADS_AND_A_TRACK}D11*Y2.0D03*`), after)).toMatchObject({
      removed: [{ kind: 'FLASH', xIn: 1.5, rIn: 0.03 }],
      added: [{ kind: 'DRAW', xIn: 2, maxXIn: expect.closeTo(2.506, 6), minYIn: expect.closeTo(0.494, 6) }],
      unchangedCount: 3,
      totalDiffs: 2,
    });
  });

  it('compares across units and under an offset, holes and nodes included', () => {
    // X50.8 mm is 2 inches, and the offset of -1 brings it to 1, where the first file has its pad.
    // The second slot is also drawn from its other end. The four unchanged features are the pad,
    // the hole, the slot and the node.
    const diff = comparePrimitives(
      gerber('%ADD10C,0.1*%D10*X1.0Y1.0D03*'),
      gerber('%ADD10C,2.54*%D10*X50.8Y25.4D03*', 'MM'),
      {
        offsetBInches: { dxIn: -1 },
        drillA: drill('M48 INCH T1C0.1 % T1 X1.Y1. X1.Y0.G85X2.'),
        drillB: drill('M48 METRIC T1C2.54 % T1 X50.8Y25.4 X76.2Y0.G85X50.8'),
        ipcA: netlist(testPoint('A', 'U1', '1', 0)),
        ipcB: netlist(testPoint('A', 'U1', '1', 10_000)),
      },
    );
    expect([diff.totalDiffs, diff.unchangedCount]).toEqual([0, 4]);
  });

  it('finds swapped pins and a changed drill size', () => {
    const { added } = comparePrimitives(null, null, {
      drillA: drill('T1C0.030 X1.Y1.'),
      drillB: drill('T1C0.031 X1.Y1.'),
      ipcA: netlist(testPoint('A', 'U1', '3', 0)),
      ipcB: netlist(testPoint('A', 'U1', '4', 0)),
    });
    expect(added.map(({ kind }) => kind)).toEqual(['DRILL_HIT', 'IPC_NODE']);
  });
});

describe('raster comparison', () => {
  /** Upright bars, each three pixels wide, from the given columns. */
  const bars = (...columns: number[]): PixelMap => ({
    width: 100,
    height: 10,
    values: Uint8Array.from({ length: 1000 }, (_, at) =>
      Number(columns.some((x) => at % 100 >= x && at % 100 < x + 3)),
    ),
  });

  it('groups the pixels that differ beyond the tolerance, and warns of new copper beside old', () => {
    // With a tolerance of 1 the bar that moved from 10 to 11 is no difference. The bars at 50 and
    // 90 remain, each 3 by 10 = 30 pixels.
    const [before, after] = [bars(10, 50), bars(11, 90)];
    expect(copperRegions(classifyCopper(before, after, 1), [], 1000)).toMatchObject([
      { kind: 'r', x: 50, y: 0, w: 3, h: 10, sa: 30, sb: 0 },
      { kind: 'a', x: 90, pixelCount: 30 },
    ]);
    // Old copper ends at column 12 and a new bar starts at 14, within the clearance of 2; the bar
    // at 50 is too far off. Index 214 is row 2, column 14 of a map 100 wide.
    expect(clearanceWarnings(bars(10), bars(10, 14, 50), 2)).toEqual([214, 414, 614]);
  });

  it('estimates from the features where there is no canvas', () => {
    const result = new CAMCompare().compare(gerber(TWO_PADS_AND_A_TRACK), null);
    // Three features at 64 pixels each make 192.
    expect(result).toMatchObject({ imageData: null, stats: { missingCopperPx: 192, isIdentical: false } });
    expect(result.regions.map(({ type }) => type)).toEqual(['removed', 'removed', 'removed']);
  });
});
