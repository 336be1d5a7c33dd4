/*
 * Runs small boards, written as Gerber, drill and IPC-D-356 text, through staging and the planning
 * of a stack comparison, and checks what comes out. The helpers build file texts, and `plan`
 * stages both revisions, applies settings and returns the sheets together with the layer pairs.
 * The design rule tests hand those pairs on to `checkPairs`, while the others look at counts,
 * regions, stated changes and notices. State is shared between tests through `CAMState`, the unit
 * system and the shown sheets, so a test that changes the last two sets them back.
 */
import { describe, expect, it } from 'vitest';
import { testPoint } from '#engines/cam/fixtures/boards';
import { setUnitSystem } from '#ui/unit-system';
import { checkPairs } from '../dfm/checks';
import { stageUploadedCAMFiles } from '../intake/staging';
import { followSwap } from '../sheets/session';
import { setShownSheets, shownSheets } from '../sheets/sheets';
import { activeParse, ensureParsed } from '../state/parsing';
import { describePassedOver } from '../state/passed-over';
import { settingsOfClass } from '../state/rules';
import { type CAMSettings, CAMState, setCAMSettings } from '../state/state';
import { planStackCompare } from './plan';
import type { Run } from './run';

/**
 * File name to file text. The name matters as much as the text, because many tests rely on it for
 * the layer, the span or the plating.
 */
type Files = Record<string, string>;

/** Coordinates in mils. D10 is a 20 mil pad and D11 a 2 mil line. */
const gerber = (...body: string[]): string =>
  ['%FSLAX26Y26*%', '%MOIN*%', '%ADD10C,0.020*%', '%ADD11C,0.002*%', ...body, 'M02*'].join('\n');
/**
 * The format 2.6 in inches has six decimals, so one mil is 1000 units: `at(900, 500)` gives
 * X900000Y500000, which is 0.9 by 0.5 inch.
 */
const at = (x: number, y: number): string => `X${x * 1000}Y${y * 1000}`;
const pad = (x: number, y: number): string => `D10*${at(x, y)}D03*`;
const line = `D11*${at(0, 500)}D02*${at(900, 500)}D01*`;
/**
 * Two pads that span the board. With a radius of 10 mil the far one reaches 4.01 inches, the
 * figure that later tests expect as the right bound.
 */
const corners = [pad(0, 0), pad(4000, 3000)];
/**
 * A filled square between G36 and G37: one move to the start, then four draws, the last of which
 * closes the outline.
 */
const pour = (side: number): string =>
  `G36*${at(0, 0)}D02*${at(side, 0)}D01*${at(side, side)}D01*${at(0, side)}D01*${at(0, 0)}D01*G37*`;
/**
 * `inches` is the tool diameter. `place` may hold several lines, each a hole or a command, and has
 * decimal points unless a test is about unstated digits.
 */
const drill = (inches: string, place = 'X0.0Y0.0'): string => `M48\nINCH\nT01C${inches}\n%\nT01\n${place}\nM30`;

const RUN: Run = { step: async () => undefined };

/** Each board is a new job, so it starts without the settings of the last. */
async function plan(revA: Files, revB: Files, settings: Partial<CAMSettings> = {}) {
  const listed = (files: Files) => Object.entries(files).map(([name, text]) => ({ name, text }));
  await stageUploadedCAMFiles(listed(revA), 'A', true);
  await stageUploadedCAMFiles(listed(revB), 'B', true);
  setCAMSettings(settings);
  const result = await planStackCompare(RUN);
  // Planning may give no result. Throwing here fails the test at its cause and spares the callers
  // a check.
  if (!result) throw new Error('Nothing was compared.');
  return { ...result.sheets, pairs: result.pairs };
}

describe('design rules', () => {
  // The same board goes into both slots, so the alerts concern the design and not a difference.
  // Order and number count in the comparisons below, so an alert told twice fails.
  const alertsOn = async (board: Files, settings?: Partial<CAMSettings>) =>
    (await checkPairs((await plan(board, board, settings)).pairs, RUN)).map(
      (alert) => `${alert.layerLabel} ${alert.category}`,
    );

  // The 18 mil hole leaves a ring of (20 − 18) / 2 = 1 mil on both copper layers. The 4 mil hole
  // lies away from the pads and is told once, on the first layer. The 2 mil line is on the legend,
  // where no trace width is checked.
  it('checks copper alone, against every drill file, and tells of a small hole once', async () => {
    const board = {
      'b.gtl': gerber(pad(0, 0)),
      'b.gbl': gerber(pad(0, 0)),
      'b.gto': gerber(line),
      'b-NPTH.drl': drill('0.004', 'X1.0Y1.0'),
      'b-PTH.drl': drill('0.018'),
    };
    expect(await alertsOn(board)).toEqual([
      'L1 (GTL) MIN_DRILL_SIZE',
      'L1 (GTL) ANNULAR_RING',
      'L2 (GBL) ANNULAR_RING',
    ]);
  });

  // Each of the four copper layers has the same pad over the 18 mil hole, so a layer without an
  // alert is one that the span in the file name leaves out.
  it.each([
    ['drill_1_2.drl', ['L1 (GTL)', 'L2 (GIN)']],
    ['b-front-in1.drl', ['L1 (GTL)', 'L2 (GIN)']],
    ['b-in1-in2.drl', ['L2 (GIN)', 'L3 (GIN)']],
    ['b-in2-back.drl', ['L3 (GIN)', 'L4 (GBL)']],
  ])('checks the span of %s only on the layers that it joins', async (name, layers) => {
    const copper = gerber(pad(0, 0));
    const board = { 'b.gtl': copper, 'b-In1.g2': copper, 'b-In2.g3': copper, 'b.gbl': copper, [name]: drill('0.018') };
    expect(await alertsOn(board)).toEqual(layers.map((layer) => `${layer} ANNULAR_RING`));
  });

  // The hole at 0.5 inch is in both files and the one at 0.9 inch in `all.drl` alone. The counts
  // of 1, 1, 1 are one pad and two distinct holes, though the files list three.
  it('takes a hole in two drill files for one, and says so once', async () => {
    const board = {
      'b.gtl': gerber(pad(500, 0)),
      'all.drl': drill('0.010', 'X0.5Y0.0\nX0.9Y0.0'),
      'via.drl': drill('0.010', 'X0.5Y0.0'),
    };
    expect(await alertsOn(board)).toEqual(['L1 (GTL) COINCIDENT_DRILL']);
    const { stats } = await plan(board, board);
    expect(stats.map(({ unchangedCount }) => unchangedCount)).toEqual([1, 1, 1]);
  });

  // The outline runs from −100 to 1000 mil across, and the note starts at 2000. Both are 2 mil
  // wide, as is the line on the bottom copper, but only that line lies on the board and is told.
  it('passes over the title block beside the board', async () => {
    const edge = [at(-100, -100), at(1000, -100), at(1000, 700), at(-100, 700)];
    const outline = edge.map((from, index) => `D11*${from}D02*${edge[(index + 1) % 4]}D01*`).join('');
    const note = `D11*${at(2000, 0)}D02*${at(2500, 0)}D01*`;
    const board = { 'b.gtl': gerber(pad(0, 0), note), 'b.gbl': gerber(line, note), 'b.gko': gerber(outline) };
    expect(await alertsOn(board)).toEqual(['L2 (GBL) MIN_TRACE_WIDTH']);
  });

  // A hole of 10 mil passes the default rules and fails those of class 1. With no copper in the
  // stack, the drill layer itself carries the alert.
  it('applies the whole of a class, also to a stack of drills alone', async () => {
    const board = { 'b.drl': drill('0.010') };
    expect(await alertsOn(board)).toEqual([]);
    expect(await alertsOn(board, settingsOfClass('class1'))).toEqual(['L1 (DRL) MIN_DRILL_SIZE']);
  });
});

describe('differences', () => {
  // All three pads lie on the pour, yet it keeps a region of its own. The two that are 25 mil
  // apart share one, so `sb` is 2 × 120 = 240, and the third stays single.
  it('joins neighbours, but nothing to a pour', async () => {
    const { stats } = await plan(
      { 't.gtl': gerber(...corners) },
      { 't.gtl': gerber(...corners, pour(2000), pad(500, 500), pad(525, 500), pad(900, 900)) },
    );
    expect(stats[0].regions.map(({ dxfType, sb }) => [dxfType, sb])).toEqual([
      ['REGION', 120],
      ['FLASH', 240],
      ['FLASH', 120],
    ]);
  });

  // Test points count in 0.0001 inch: from 20,000 to 20,500 is 50 mil, and 30,000 is 3000 mil. U3
  // keeps its place but changes its net, so it is missing from CLK on one side and a possible
  // short on the other. U1 and U4 stay the same and give no region.
  it('says what has become of a test point and its net', async () => {
    const nets = (...points: [string, string, number][]) => ({
      'n.ipc': `${points.map(([net, part, x]) => testPoint(net, part, '1', x, 5000)).join('\n')}\n999`,
    });
    const { stats } = await plan(
      nets(['GND', 'U1', 10_000], ['GND', 'U2', 20_000], ['CLK', 'U3', 30_000], ['CLK', 'U4', 60_000]),
      nets(['GND', 'U1', 10_000], ['GND', 'U2', 20_500], ['GND', 'U3', 30_000], ['CLK', 'U4', 60_000]),
    );
    expect(stats[0].regions.map(({ kind, dxfSummary }) => `${kind} ${dxfSummary}`)).toEqual([
      'r Net "GND" pin U2-1 moved by 50.0 mil (1.270 mm)',
      'r Net "CLK" node U3-1 missing at (3000.0, 500.0) mil',
      'a Net "GND" pin U2-1 moved by 50.0 mil (1.270 mm)',
      'a Net reassignment / potential short at (3000.0, 500.0) mil: "CLK" → "GND"',
    ]);
  });

  // One pad moves on four copper layers, which makes a removal and an addition on each: eight
  // fingerprints, all different because the role of the layer enters the hash. Exchanged
  // revisions, metric units, the composite mode and mirroring must not alter them. They are sorted
  // because only the set matters.
  it('makes the same differences of a change in whichever way it is shown, and others of that on each layer', async () => {
    const board = (x: number) => {
      const copper = gerber(...corners, pad(x, 1000));
      return { 'b.gtl': copper, 'b-In1.g2': copper, 'b-In2.g3': copper, 'b.gbl': copper };
    };
    const fingerprints = async (...given: Parameters<typeof plan>) =>
      (await plan(...given)).stats.flatMap(({ regions }) => regions.map(({ fingerprint }) => fingerprint)).toSorted();
    const known = await fingerprints(board(1000), board(2000));
    expect(new Set(known).size).toBe(8);
    expect(await fingerprints(board(2000), board(1000))).toEqual(known);
    setUnitSystem('metric', true);
    const settings = { stackCompareMode: 'composite', mirrorX: true } as const;
    expect(await fingerprints(board(1000), board(2000), settings)).toEqual(known);
    // The unit system outlives the test, so it is set back for those that follow.
    setUnitSystem('english', true);
  });

  // Rev A is positive with CLK and Rev B negative with GND. After the swap the stated sides must
  // be exchanged, and the words must run from GND to CLK, which is the direction that the netlist
  // comparison worked out beforehand.
  it('names the sides as they lie once the revisions have changed them', async () => {
    const board = (polarity: string, net: string) => ({
      'b.gtl': gerber(`%TF.FilePolarity,${polarity}*%`, ...corners),
      'b.ipc': testPoint(net, 'U1', '1', 5000, 5000),
    });
    const { pairs: _, ...sheets } = await plan(board('Positive', 'CLK'), board('Negative', 'GND'));
    setShownSheets(sheets);
    followSwap();
    const [copper, nets] = shownSheets()?.stats ?? [];
    expect(copper.statedChanges).toEqual([{ subject: 'Polarity', a: 'negative', b: 'positive' }]);
    const words = nets.regions.flatMap(({ features }) => features.map((feature) => feature.words?.shown));
    expect(words).toContainEqual(expect.stringContaining('"GND" → "CLK"'));
    setShownSheets(null);
  });

  it('compares the files as they were read for the plan, however late', async () => {
    const board = { 't.gtl': gerber(...corners) };
    const { stats } = await plan(board, board);
    // The counts are getters that work from parses taken during planning. Rev B is read anew as
    // metric before they are looked at here, and the two corner pads must still match.
    setCAMSettings({ unitsOverrideB: 'METRIC' });
    ensureParsed();
    expect(stats[0]).toMatchObject({ unchangedCount: 2, addedCount: 0 });
  });

  // The pads form 25 columns and 20 rows, 100 mil apart. If each were a region, 300 would be
  // listed and a last box would hold the other 200: 300 × 120 + 200 × 120 = 500 × 120. Nothing
  // past the limit may drop out of the sum.
  it('accounts for every change of a heavily changed layer', async () => {
    const pads = Array.from({ length: 500 }, (_, index) =>
      pad(100 + (index % 25) * 100, 100 + Math.floor(index / 25) * 100),
    );
    const [{ regions, removedCount }] = (
      await plan({ 't.gtl': gerber(...corners, ...pads) }, { 't.gtl': gerber(...corners) })
    ).stats;
    expect(removedCount).toBe(500);
    expect(regions.reduce((sum, { sa }) => sum + sa, 0)).toBe(500 * 120);
  });

  // The bottom pad is at x = 0 on the board, so only mirroring brings its region to the far right
  // of the page. Rev B has no such layer, which shows as a dash for its name.
  it('mirrors the regions of a bottom layer, and lists a layer that one side lacks', async () => {
    const { stats } = await plan(
      { 't.gtl': gerber(...corners), 't.gbl': gerber(pad(0, 0)) },
      { 't.gtl': gerber(...corners) },
    );
    expect(stats[1]).toMatchObject({ nameB: '—', removedCount: 1 });
    expect(stats[1].regions[0].x).toBeGreaterThan(4000);
  });

  // One revision tells by its file name that the layer is a bottom one, or the numbering does by
  // its last copper. Equal x values show that both sides are mirrored alike. The pad moves up by
  // 100 mil, and y grows downwards on the page, so the added region has the smaller y.
  it.each([
    ['a mask that only Rev A names', { 'b.gbs': gerber(pad(0, 0)) }, { 'b.gbr': gerber(pad(0, 100)) }],
    ['a mask that only Rev B names', { 'b.gbr': gerber(pad(0, 0)) }, { 'b.gbs': gerber(pad(0, 100)) }],
    ['the last copper of a numbered stack', { 'lyr4.art': gerber(pad(0, 0)) }, { 'lyr4.art': gerber(pad(0, 100)) }],
  ])('mirrors %s on both sides', async (_, revA, revB) => {
    const others = Object.fromEntries([1, 2, 3].map((number) => [`lyr${number}.art`, gerber(...corners)]));
    const { stats } = await plan({ ...others, ...revA }, { ...others, ...revB });
    const [removed, added] = stats[3].regions;
    expect([stats[3].addedCount, added.x, added.y < removed.y]).toEqual([1, removed.x, true]);
    expect(removed.x).toBeGreaterThan(4000);
  });

  // The outlines are centred at x = 2 and x = 11 inches, hence the offset of −9. If the note at y
  // = 5000 mil counted, the middle of Rev B would rise from 1500 to 2500 mil and the offset in y
  // would be −1 inch.
  it('centres Rev B by the outlines, not by what is written beside them', async () => {
    const outline = (x: number, ...notes: string[]) => {
      const corner = (dx: number, dy: number) => at(x + dx, dy);
      const edges = [corner(4000, 0), corner(4000, 3000), corner(0, 3000), corner(0, 0)].map((to) => `${to}D01*`);
      return {
        'b.gko': gerber('D11*', `${corner(0, 0)}D02*`, ...edges, ...notes),
        'b.gto': gerber(...notes, pad(x, 0)),
      };
    };
    const notes = [`${at(9000, 5000)}D02*`, `${at(9050, 5000)}D01*`];
    const { framing } = await plan(outline(0), outline(9000, ...notes), { alignmentMode: 'center' });
    expect(framing.offsets.B).toEqual({ dxIn: expect.closeTo(-9), dyIn: expect.closeTo(0) });
  });

  // Rev B lies 50 inches to the right. A frame formed before centring would reach 54.01 inches
  // instead of 4.01.
  it('forms the frame after centring Rev B', async () => {
    const { stats, framing } = await plan(
      { 't.gtl': gerber(...corners) },
      { 't.gtl': gerber(pad(50_000, 0), pad(54_000, 3000)) },
      { alignmentMode: 'center' },
    );
    expect(stats[0]).toMatchObject({ addedCount: 0, removedCount: 0 });
    expect(framing.bounds.maxX).toBeCloseTo(4.01);
  });

  // A mirror that both revisions state gives no notice, whereas an aperture block or a clash of
  // units does even when both have it. G71 says millimetres while the shared header says inches;
  // G70 agrees with the header. The G04 remark makes the texts differ without changing the
  // picture.
  it.each([
    ['%MIA1B0*%', '%MIA1B0*%', null],
    ['%IPPOS*%', '%IPNEG*%', 'Not drawn exactly as plotted: t.gtl (%IPNEG).'],
    ['%ABD20*%%AB*%', '%ABD20*%%AB*%', 'Not drawn exactly as plotted: t.gtl (%ABD20).'],
    ['G70*', 'G71*', 'Not drawn exactly as plotted: t.gtl (both inches and millimetres stated).'],
    ['G71*', 'G71*', 'Not drawn exactly as plotted: t.gtl (both inches and millimetres stated).'],
  ])('weighs %s against %s, neither of which is applied', async (inA, inB, problem) => {
    const { stats } = await plan({ 't.gtl': gerber(inA, line) }, { 't.gtl': gerber(inB, 'G04 Rev B*', line) });
    expect(stats[0].problem).toBe(problem);
  });

  // The second row holds an M02 in its middle and more data after it, so an end mark counts only
  // where the data end. The third has an M00 between its holes and a remark after M30, neither of
  // which may mislead. With both revisions cut there is no problem for the pair, but the
  // passed-over text for Rev A still tells of it.
  it.each([
    ['t.gtl', gerber(pad(0, 0), pad(100, 0)), 'M02*'],
    ['t.gtl', `${gerber(pad(0, 0))}\n${pad(100, 0)}M00*\x1a`, 'M00*'],
    ['t.drl', `${drill('0.01', 'X0.0Y0.0\nM00\nX0.1Y0.0')}\n; at X0 Y0`, 'M30'],
    ['t.ipc', `P  UNITS CUST 0\n${testPoint('A', 'U1', '1', 0)}\n${testPoint('A', 'U1', '2', 100)}\n999`, '999'],
  ])('doubts %s without its end mark, unless both revisions are written so', async (name, whole, mark) => {
    const problemOf = async (a: string, b: string) => (await plan({ [name]: a }, { [name]: b })).stats[0].problem;
    const cut = whole.slice(0, whole.lastIndexOf(mark));
    const notice = `${name} has no end mark and may be cut off.`;
    expect(await problemOf(whole, cut)).toBe(notice);
    expect(await problemOf(cut, `${cut}\n`)).toBeNull();
    expect(describePassedOver(CAMState.layersA)).toBe(notice);
  });

  // The rows all mean the same two holes: 125000 with five decimals, 01250 with three, and 03175
  // as 31.75 mm are each 1.25 inches. The metric tool of 0.254 mm is likewise 0.01 inch, so size
  // and place both match Rev A.
  it.each([
    ['five decimals', 'M72', 'X125000Y50000\nX250000Y5000'],
    ['three decimals', 'INCH', 'X01250Y00500\nX02500Y00050'],
    ['two decimals of a millimetre', 'METRIC', 'X03175Y01270\nX06350Y00127'],
  ])('finds the unstated %s of a drill file by the pads', async (_, units, holes) => {
    const copper = gerber(pad(0, 0), pad(1250, 500), pad(2500, 50));
    const tool = units === 'METRIC' ? '0.254' : '0.01';
    const { stats } = await plan(
      { 't.gtl': copper, 't.drl': drill('0.01', 'X1.25Y0.5\nX2.5Y0.05') },
      { 't.gtl': copper, 't.drl': drill(tool, holes).replace('INCH', units) },
    );
    expect(stats[1]).toMatchObject({ unchangedCount: 2, addedCount: 0 });
  });

  // At first there are no pads to weigh the digits against. The copper then joins the staged drill
  // file, and the next plan must not reuse the earlier reading: 125000 has to come out as 1.25.
  it('reads a drill file anew when the pads arrive after it', async () => {
    const holes = { 't.drl': drill('0.01', 'X125000Y50000\nX250000Y5000').replace('INCH', 'M72') };
    await plan(holes, holes);
    await stageUploadedCAMFiles([{ name: 't.gtl', text: gerber(pad(1250, 500), pad(2500, 50)) }], 'A', false);
    await planStackCompare({ step: async () => undefined });
    expect(activeParse('A', 'drill')?.hits.map(({ x }) => x)).toEqual([1.25, 2.5]);
  });

  // Here leading zeros are kept and trailing ones left off, with three whole digits: 00125 is
  // 001.25, 0025 is 002.5 and 00100125 is 001.00125. This reading puts all three holes on pads.
  it('takes the drill format that fits most pads', async () => {
    const copper = gerber(pad(1250, 500), pad(2500, 50), pad(1001.25, 1000));
    const holes = 'X00125Y0005\nX0025Y00005\nX00100125Y001';
    const board = { 't.gtl': copper, 't.drl': drill('0.01', holes) };
    await plan(board, board);
    expect(activeParse('A', 'drill')?.hits.map(({ x }) => x)).toEqual([1.25, 2.5, 1.00125]);
  });

  // The pads lie at the middles of the slots: from 1.00 to 1.02 inches the middle is 1.01. Without
  // pads, the stated 2:5 format of the other drill file settles the scale, and without either it
  // is a guess. The shift lengthens one slot of Rev B by 0.2 mil, so the two texts differ.
  it.each([
    ['on pads', pad(1010, 2000) + pad(1510, 500), {}, null],
    [
      'along no pads, like the drill file beside it',
      line,
      { 'holes.drl': drill('0.01', 'X125000Y50000').replace('%', ';FORMAT=2:5\n%') },
      null,
    ],
    ['along no pads', line, {}, expect.stringContaining('rout.drl is a guess')],
  ])('reads slots %s, and says so when their scale is a guess', async (_, copper, beside, problem) => {
    const board = (shift: number) => ({
      't.gtl': gerber(copper),
      ...beside,
      'rout.drl': `%\nG90\nT01\nX00100000Y00200000G85X001020${shift}0Y00200000\nX00150000Y00050000G85X00152000Y00050000\nM30`,
    });
    const { stats } = await plan(board(0), board(2));
    const { parsedDrl } = CAMState.layersA.find(({ name }) => name === 'rout.drl') ?? {};
    if (!problem) expect(parsedDrl?.slots[0].x1).toBeCloseTo(1);
    expect(stats.at(-1)?.problem).toEqual(problem);
  });

  // With five decimals 00150000 is 1.5 and meets the second pad. With no pads to meet, it is read
  // with four, as 15, and the notice calls that a guess.
  it.each([
    ['on an inner layer', pad(1000, 2000) + pad(1500, 500), 1.5, false],
    ['nowhere', line, 15, true],
  ])('reads a drill file without a header whose pads are %s', async (_, copper, x, isGuess) => {
    const board = { 'lyr1.art': gerber(copper), 't.drl': '%\nG90\nT01\nX00100000Y00200000\nX00150000Y00050000\nM30' };
    await plan(board, board);
    expect(activeParse('A', 'drill')?.hits[1].x).toBeCloseTo(x);
    expect(describePassedOver(CAMState.layersA)?.includes('t.drl is a guess that fits no pads')).toBe(isGuess);
  });

  // The copper is the same throughout, so only the stated attributes can differ. Blind holes that
  // end on another layer are a change, but plated through holes from 1 to 2 and from 1 to 4 are
  // not. The polarity row closes the first attribute and opens a second within one string.
  it.each([
    ['blind holes that go deeper', 'Plated,1,2,Blind', 'Plated,1,3,Blind', ['Drilled layers']],
    ['holes that go through one more layer', 'Plated,1,2,PTH', 'Plated,1,4,PTH', []],
    ['holes that lose their plating', 'Plated,1,2,PTH,Drill', 'NonPlated,1,2,NPTH,Drill', ['Plating']],
    ['an inner layer that takes another place', 'Copper,L2,Inr', 'Copper,L3,Inr', ['Copper layer']],
    [
      'a mask that is stated the other way round',
      'Other,M*%%TF.FilePolarity,Negative',
      'Other,M*%%TF.FilePolarity,Positive',
      ['Polarity'],
    ],
  ])('tells of %s, though they plot alike', async (_, inA, inB, subjects) => {
    const stated = (use: string) => ({ 'b.gbr': `%TF.FileFunction,${use}*%\n${gerber(...corners)}` });
    const { stats } = await plan(stated(inA), stated(inB));
    expect(stats[0].statedChanges.map(({ subject }) => subject)).toEqual(subjects);
  });

  // The stated functions pair the files although their names are exchanged, so the second pair
  // tells the same change with a and b reversed. Where both names are of inner layers, the words
  // give their numbers to tell them apart.
  it.each([
    ['L1,Top', 'L2,Bot', 'F_Cu.gbr', 'B_Cu.gbr', 'top copper', 'bottom copper'],
    ['L2,Inr', 'L3,Inr', 'In1_Cu.gbr', 'In2_Cu.gbr', 'copper layer 1', 'copper layer 2'],
    ['L1,Top', 'L2,Inr', 'F_Cu.gbr', 'In1_Cu.gbr', 'top copper', 'inner copper'],
  ])('tells that the files of %s and %s have exchanged their names', async (useA, useB, nameA, nameB, a, b) => {
    const [first, second] = [useA, useB].map((use) => `%TF.FileFunction,Copper,${use}*%\n${gerber(...corners)}`);
    const { stats } = await plan({ [nameA]: first, [nameB]: second }, { [nameA]: second, [nameB]: first });
    const subject = 'Layer in the file name';
    expect(stats.map(({ statedChanges }) => statedChanges)).toEqual([[{ subject, a, b }], [{ subject, a: b, b: a }]]);
  });

  // The holes decide which files belong together: x = 0 is in `nonplated.drl`, and x = 1 and 2 are
  // in `plated.drl`. Merged, the three are compared as one pair with both names of Rev A joined.
  it.each([
    ['merges into one file', { 'all.txt': [0, 1, 2] }, ['nonplated.drl + plated.drl = all.txt 3']],
    [
      'calls by other names',
      { 'drill-1.drl': [1, 2], 'drill-2.drl': [0] },
      ['nonplated.drl = drill-2.drl 1', 'plated.drl = drill-1.drl 2'],
    ],
  ])('compares the same holes that a revision %s', async (_, revB, expected) => {
    const holes = (files: Record<string, number[]>) =>
      Object.fromEntries(
        Object.entries(files).map(([name, xs]) => [name, drill('0.03', xs.map((x) => `X${x}.0Y1.0`).join('\n'))]),
      );
    const { stats } = await plan(holes({ 'plated.drl': [1, 2], 'nonplated.drl': [0] }), holes(revB));
    expect(stats.map(({ nameA, nameB, unchangedCount }) => `${nameA} = ${nameB} ${unchangedCount}`)).toEqual(expected);
  });

  // Pairing these by their holes would hide the exchange. They are paired by the plating in their
  // names instead, so no hole matches and both counts are 0.
  it('tells of drill files that have exchanged their names', async () => {
    const [first, second] = ['X1.0Y1.0', 'X2.0Y2.0'].map((place) => drill('0.03', place));
    const { stats } = await plan(
      { 'a-PTH.drl': first, 'a-NPTH.drl': second },
      { 'b-PTH.drl': second, 'b-NPTH.drl': first },
    );
    expect(stats.map(({ unchangedCount }) => unchangedCount)).toEqual([0, 0]);
  });

  // The one file has both holes, and a name that states a plating is compared with its like alone,
  // which matches one. The N before "-PTH" ends another word and does not mean unplated. `all.drl`
  // states nothing, so it takes both files and matches two.
  it.each([
    ['unplated.drl', 1],
    ['TouCAN-PTH.drl', 1],
    ['all.drl', 2],
  ])('goes by %s for the plating of holes that one revision has in fewer files', async (name, unchangedCount) => {
    const [first, second] = ['X1.0Y1.0', 'X2.0Y2.0'].map((place) => drill('0.03', place));
    const { stats } = await plan(
      { 'a-PTH.drl': first, 'a-NPTH.drl': second },
      { [name]: drill('0.03', 'X1.0Y1.0\nX2.0Y2.0') },
    );
    expect(stats[0].unchangedCount).toBe(unchangedCount);
  });

  // In1 counts the inner layers alone and L2 counts from the top copper, so both names mean the
  // second copper layer.
  it('takes inner layers that another program has numbered for the same', async () => {
    const inner = `%TF.FileFunction,Copper,L2,Inr*%\n${gerber(...corners)}`;
    const { stats } = await plan({ 'board-In1_Cu.gbr': inner }, { 'board.L2.gbr': inner });
    expect(stats[0].statedChanges).toEqual([]);
  });

  // Rev B is drawn 1213 mil to the left, so its offset must be +1.213 inches, and the mirrored
  // bottom layer has to match under it too. In the reworked board each pad moves by 7 × index²
  // mil, from 0 to 1372, so no single shift fits and the boards are not said to lie apart.
  it('lays boards from different origins on each other, bottom layers too', async () => {
    const places = [0, 90, 230, 400, 1130].flatMap((x) => [0, 170, 500].map((y) => [x, y + x / 7] as const));
    const board = (dx: number, dy: number) => {
      const copper = gerber(...places.map(([x, y]) => pad(Math.round(x + dx), Math.round(y + dy))));
      return { 'b.gtl': copper, 'b.gbl': copper };
    };
    expect((await plan(board(0, 0), board(-1213, 77))).boardsLieApart?.()).toBe(true);
    const aligned = await plan(board(0, 0), board(-1213, 77), { alignmentMode: 'autoalign' });
    expect(aligned.stats.map(({ addedCount }) => addedCount)).toEqual([0, 0]);
    expect(aligned.framing.offsets.B.dxIn).toBeCloseTo(1.213);
    expect(aligned.boardsLieApart?.()).toBe(false);
    const reworked = { 'b.gtl': gerber(...places.map(([x, y], index) => pad(x + 7 * index ** 2, Math.round(y)))) };
    expect((await plan(board(0, 0), reworked)).boardsLieApart?.(), 'no shift lays it on Rev A').toBe(false);
  });

  // Both grids end at x = 1900 mil. At a pitch of 100 mil the nine columns fit the twenty in
  // twelve places, all equally well by the pads, and the offset has to stay at zero.
  it.each([
    ['loses', 20, 9],
    ['gains', 9, 20],
  ])('leaves a board in its place that %s much of a regular grid of pads', async (_, columnsA, columnsB) => {
    const row = (columns: number, y: number) =>
      Array.from({ length: columns }, (__, index) => pad(2000 - (columns - index) * 100, y));
    const board = (columns: number) => ({
      'b.gtl': gerber(...[0, 100, 200, 300, 400].flatMap((y) => row(columns, y))),
    });
    const { framing } = await plan(board(columnsA), board(columnsB), { alignmentMode: 'autoalign' });
    expect(framing.offsets.B).toEqual({ dxIn: 0, dyIn: 0 });
  });

  // With the six decimals that the header states, 4000000 is 4 inches, and the pad's radius makes
  // it 4.01. Other digits would move this bound.
  it('keeps the digits that a file states when only the coordinate mode is forced', async () => {
    await plan({ 't.gtl': gerber(...corners) }, { 't.gtl': gerber(...corners) }, { coordMode: 'A' });
    expect(activeParse('A', 'gerber')?.bounds.maxX).toBeCloseTo(4.01);
  });
});
