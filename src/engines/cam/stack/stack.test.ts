/*
 * Checks the path from a file's name and text to a pair of layers: typing, the entry with its
 * parse and bounds, pairing across two revisions, and the name shared by a board's files. Most
 * cases are table rows, where names separated by spaces stand for a whole stack, so no name in
 * them may contain a space. The pairing cases build real entries, so a change in typing can also
 * fail them.
 */
import { describe, expect, it } from 'vitest';
import { gerberText } from '../fixtures/boards';
import { CAMJobStack, detectLayerType, isCAMText, sharedName } from '../index';

const { createLayerEntry, pairLayerStacks, parseLayerEntry } = CAMJobStack;
const x2 = (fileFunction: string): string => `%TF.FileFunction,${fileFunction}*%`;

describe('layer typing', () => {
  // Each row gives a pair key and the names that must lead to it. In "stop-light_Top", "light"
  // parts "stop" from the side, so "stop" is no mask. In "top_mask_b" the written side wins over
  // the lone letter, while "mask_b" has only the letter to go by. In "artwork_b" no role stands
  // before the letter, so it gives no side.
  it.each([
    [
      'COPPER_TOP',
      'Mainboard.GTL copper_top.gbr mainboard_Top.gbr silk-road-F_Cu.gbr EtchLayerTop.gdo stop-light_Top.gbr cu_t.gbr component_side.gbr',
    ],
    [
      'COPPER_BOT',
      'keyboard.GBL copper_bottom.gbr top-hat-B_Cu.gbr driver.bottom.gbr x.sol copper_b.ger SolderSide.gbr',
    ],
    [
      'MASK_TOP',
      'soldermask_top.gbr Rev_B_Mask_Top.gbr driver.topmask.gbr x.StopTop mask_prm.art mask_f.ger top_mask_b.gbr',
    ],
    [
      'MASK_BOT',
      'laptop-B_Mask.gbr SoldermaskBottom.gdo mask.bot sm004128.pho sm0228.pho x_sms_C.art mask_b.ger bmask.gbr',
    ],
    ['PASTE_TOP', 'TopPasteMask.gbr smd001123.pho solderpaste_top.gbr paste_t.ger'],
    ['SILK_BOT', 'x-B_SilkS.gbr silkscreen_bottom.gbr SSB.art ssbot.art ssb004129.pho'],
    ['MECH_1', 'x-Edge_Cuts.gbr profile.gbr board.gbr border.ger x.gko x.Outline'],
    ['DRAWING_FAB', 'x-F_Fab.gbr driver.fab.gbr fab_b.gbr'],
    ['DRAWING_DRILL', 'DRILL.art drill_legend.art'],
    ['COPPER_L1', 'art001.pho l1.gbr top_l1.gbr laptop-In1_Cu.gbr'],
    ['COPPER_L5', 'signal_05.gbr x.ly5 x.gl5 drill-press_L5.gbr mech-arm_L5.gbr'],
    ['DRILL_1_4', 'drill_1_4.drl'],
    ['GBR_artwork', 'c:\\jobs\\artwork_rev_b.gbr artwork_b.gbr'],
  ])('types by name: %s', (pairKey, names) => {
    // The name is passed as the message, as one row tries many names and a failure must show which
    // one broke.
    for (const name of names.split(' ')) expect(detectLayerType(name).pairKey, name).toBe(pairKey);
  });

  // What the text states outranks the name: a ".gtl" that declares the bottom copper becomes GBL,
  // and a ".drl" holding Gerber is not a drill file.
  it.each([
    ['design.g3', '', { name: 'Inner Copper G3 (Layer 4)', layerIndex: 4, color: '#10b981' }],
    ['design.gm2', '', { name: 'Mechanical / Outline GM2', sortOrder: 852 }],
    ['a.gtl', x2('Copper,L4,Bot'), { code: 'GBL', name: 'Layer 4 — Bottom Copper', sortOrder: 500, layerIndex: 4 }],
    ['a.gbr', 'G04 #@! TF.FileFunction,Legend,Bot*', { code: 'GBO' }],
    ['film 7.art', 'G04 Layer:  BOARD GEOMETRY/OUTLINE*\nG04  Layer:  PIN/SOLDERMASK_BOTTOM*', { code: 'GBS' }],
    ['assembly_top.art', 'G04 Layer: PACKAGE GEOMETRY/SILKSCREEN_TOP*', { category: 'mech' }],
    ['film 8.art', 'G04 Layer: ETCH/TOP*\nG04 Layer: REF DES/SILKSCREEN_TOP*', { category: 'copper' }],
    ['a.gbr', x2('Drillmap'), { category: 'mech' }],
    ['a.drl', gerberText(''), { category: 'mech' }],
    ['Ctl.TXT', 'M48\nINCH,LZ', { category: 'drill' }],
    ['a.drl', '; #@! TF.FileFunction,Plated,2,3,Buried\nM48', { drillSpan: { from: 2, to: 3 } }],
    ['nets.txt', 'P  JOB x', { category: 'netlist' }],
  ])('types %s holding %j', (name, text, meta) => {
    // Only the listed fields are compared, so a row names just what it is about.
    expect(detectLayerType(name, text)).toMatchObject(meta);
  });

  it('tells fabrication data from the reports beside it', () => {
    expect([gerberText(''), 'M48\nT1C0.1\nX1Y1', 'G00X1Y1\nM15\nG01X2', 'X1Y2D02*'].every(isCAMText)).toBe(true);
    // "M48" within a line of a parts list and "D10" in a table of apertures must not pass for
    // commands.
    expect(['Qty;Part\n2;M48 bolt', 'D10 ROUND 0.15mm', ''].some(isCAMText)).toBe(false);
  });
});

describe('layer entries', () => {
  // The facts are units, zeros and format. The letter names the zeros left out, so Excellon's TZ,
  // which keeps the trailing ones, gives L.
  it.each([
    ['a.drl', 'M48\nINCH,TZ\n;FILE_FORMAT=2:4', ['IN', 'L', '2.4']],
    ['a.gtl', '%FSTAX35Y35*MOMM*%', ['MM', 'T', '3.5']],
    ['a.ipc', 'P  UNITS CUST 0', ['MILS', null, null]],
  ])('notes what the header of %s states', (name, text, facts) => {
    const entry = createLayerEntry({ name, text });
    expect([entry.explicitUnits, entry.explicitZeroSupp, entry.explicitFormat]).toEqual(facts);
  });

  // `toBe` compares identity, so a second parse with equal content would fail here. The last step
  // keeps the key "mm" and drops only the result, which must be enough to parse again.
  it('parses again only under a new key or after the parse was dropped', () => {
    const entry = createLayerEntry({ name: 'a.gtl', text: 'X10000Y0D03*' });
    const first = parseLayerEntry(entry, {}, 'in')?.parsedGbr;
    expect(parseLayerEntry(entry, {}, 'in')?.parsedGbr).toBe(first);
    expect(parseLayerEntry(entry, { units: 'MM' }, 'mm')?.parsedGbr?.units).toBe('MM');
    entry.parsedGbr = null;
    expect(parseLayerEntry(entry, { units: 'MM' }, 'mm')?.parsedGbr?.commands).toHaveLength(1);
  });

  it('unites the bounds of what holds anything, in inches', () => {
    const files = [
      { name: 'a.gtl', text: gerberText('G36*X50.8Y50.8D02*X76.2D01*Y76.2*G37*', 'MM') },
      { name: 'a.drl', text: 'M48\nT1C1.0\n%\nT1\nX4.Y2.5' },
      { name: 'a.gbl', text: '' },
    ];
    // The region runs from 50.8 to 76.2 mm, which is 2 to 3 inches both ways. The hole of diameter
    // 1 at 4, 2.5 reaches from 3.5 to 4.5 across and from 2 to 3 upwards, so it sets only `maxX`.
    const bounds = CAMJobStack.computeUnifiedBoundsInches(files.map((file) => parseLayerEntry(createLayerEntry(file))));
    expect(bounds).toEqual({ minX: 2, minY: 2, maxX: 4.5, maxY: expect.closeTo(3) });
  });
});

describe('pairing', () => {
  /** A name may carry a file function after a colon. */
  const stack = (names: string) =>
    names.split(' ').map((word) => {
      const [name, fileFunction] = word.split(':');
      return createLayerEntry({ name, text: fileFunction ? x2(fileFunction) : '' });
    });

  // Rows read Rev A, Rev B, then the pairs as "a=b", with a side left blank where no partner was
  // found. Rev A's layers come first in stack order, then those only Rev B has. "a.drl" and
  // "a.gto" share a name but not a category, and "foo.gtl" and "bar.gbl" lie on different sides,
  // so `compatible` keeps them apart even in stacks of one size. "foo.gbr" has no type and takes
  // the layer left over. In the last row Rev B's inner layers 1 and 2 count as 2 and 3, as Rev A
  // states them.
  it.each([
    [
      'Drill_RevA.drl Top_RevA.gtl',
      'Top_RevB.gtl Drill_RevB.drl',
      'Top_RevA.gtl=Top_RevB.gtl Drill_RevA.drl=Drill_RevB.drl',
    ],
    ['C.GTL C.GBL C.GTS', 'C.GTL C.G1 C.G2 C.GBL C.GTS', 'C.GTL=C.GTL C.GBL=C.GBL C.GTS=C.GTS =C.G1 =C.G2'],
    ['b.gbr:Copper,L2,Bot', 'i.gbr:Copper,L2,Inr z.gbr:Copper,L4,Bot', 'b.gbr=z.gbr =i.gbr'],
    ['D-PTH.drl D-NPTH.drl', 'E-NPTH.drl E-PTH.drl', 'D-NPTH.drl=E-NPTH.drl D-PTH.drl=E-PTH.drl'],
    ['C.GND C.PWR', 'C.PWR', 'C.GND= C.PWR=C.PWR'],
    ['a.drl', 'a.gto', 'a.drl= =a.gto'],
    ['foo.gtl', 'bar.gbl', 'foo.gtl= =bar.gbl'],
    ['foo.gbr', 'bar.gto', 'foo.gbr=bar.gto'],
    ['t.gts b.gbs', 'mask.gbr t.gts', 't.gts=t.gts b.gbs=mask.gbr'],
    [
      'F_Cu.gbr In1_Cu.gbr:Copper,L2,Inr In2_Cu.gbr:Copper,L3,Inr',
      'F_Cu.gbr In1_Cu.gbr In2_Cu.gbr',
      'F_Cu.gbr=F_Cu.gbr In1_Cu.gbr=In1_Cu.gbr In2_Cu.gbr=In2_Cu.gbr',
    ],
  ])('pairs %s with %s', (namesA, namesB, expected) => {
    const pairs = pairLayerStacks(stack(namesA), stack(namesB));
    expect(pairs.map(({ layerA, layerB }) => `${layerA?.name ?? ''}=${layerB?.name ?? ''}`).join(' ')).toBe(expected);
  });

  // Two names with "_b" are equally sure, so Rev A's side stands. "copper_a" involves no guess and
  // scores 3 against 2 for "copper_b", so its side is kept.
  it.each([
    ['mask_b.gbr', 'mask_b.gbr', 'bottom'],
    ['copper_a.gbr', 'copper_b.gbr', 'top'],
  ])('knows the letter of a side from that of a revision: %s with %s', (nameA, nameB, side) => {
    expect(pairLayerStacks(stack(nameA), stack(nameB))).toMatchObject([{ side }]);
  });

  it('numbers the pairs of the sample stack and leaves disabled layers out', () => {
    const [revA, revB] = [false, true].map((isRevB) =>
      CAMJobStack.generateSampleMultiLayerStack(4, isRevB).map(createLayerEntry),
    );
    // Index 1 is layer 2. The numbers still run from 1 without a gap, as they are given after the
    // disabled layers are gone.
    revA[1].enabled = revB[1].enabled = false;
    expect(pairLayerStacks(revA, revB).map(({ pairIndex, code }) => `${pairIndex} ${code}`)).toEqual([
      '1 GTL',
      '2 L3',
      '3 GBL',
    ]);
  });
});

// The shared part ends before the separator that leads to the layer's word, and a point within it,
// as in "v1.2", does not cut it short.
it.each([
  ['EVB_Rev_K-F_Cu.gbr EVB_Rev_K-B_Cu.gbr EVB_Rev_K-PTH.drl', 'EVB_Rev_K'],
  ['board_v1.2.GTL board_v1.2.GBL', 'board_v1.2'],
  ['main_Top.gbr main.drl', 'main'],
  ['top.gbr topmask.gbr', ''],
])('calls a board by what the names of its layers share: %s', (names, expected) => {
  expect(sharedName(names.split(' '))).toBe(expected);
});
