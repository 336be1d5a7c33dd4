/*
 * Checks the netlist reader and the comparison on short texts put together line by line. The
 * reader's cases cover the fields of single records, the choice of unit and the net table; the
 * comparison's cases cover the wording and order of its messages.
 */
import { describe, expect, it } from 'vitest';
import { netlist, testPoint } from '../../fixtures/boards';
import { IPCD356Parser } from './parser';

describe('netlist reader', () => {
  it.each([
    [
      '317GND              VIA        MD0120PA00X+005875Y-007930X0240Y0000R000S3',
      { net: 'GND', refDes: 'VIA', pin: '', midPoint: true, xIn: 0.5875, yIn: -0.793, rectWIn: 0.024 },
    ],
    [
      '317 +24V_VIN         J1    -1   D0320PA00X+010000Y+010000X0750Y0750R000',
      { type: 'THRU', net: '+24V_VIN', refDes: 'J1', pin: '1', holeDiaIn: 0.032, plated: true, rectHIn: 0.075 },
    ],
    [
      '367                       -     D  24UA01X 010000Y  10000',
      { type: 'TOOL', net: 'N/C', holeDiaIn: 0.0024, plated: false, access: 'A01', xIn: 1, yIn: 1, rectWIn: 0.04 },
    ],
  ])('reads %s', (line, record) => {
    // The comment line and the 378 line must yield nothing, because the expected list has exactly
    // one record.
    expect(netlist('C  comment', line, '378GND            L01 X0100 X+1Y+1', '999').records).toMatchObject([record]);
  });

  it('takes its unit from the units line, not from a name', () => {
    // The same digits give 25400 / 1000 / 25.4 = 1 inch in millimetre units and 25400 / 10000 =
    // 2.54 inches otherwise. The title contains "metric", which must not count after a UNITS line.
    const point = testPoint('A', 'J1', '1', 25_400);
    expect(netlist('P  UNITS CUST 1', point).records[0].xIn).toBe(1);
    expect(netlist('P  UNITS CUST 0', 'P  TITLE parametric', point).records[0].xIn).toBe(2.54);
  });

  it('lists the largest nets first', () => {
    // The via counts as a node and a through hole, but is left out of the pin list.
    const table = netlist(testPoint('A', 'J1', '1', 0), testPoint('B', 'U1', '2', 1), testPoint('B', 'VIA', '', 2));
    expect(table.getNetTable()).toMatchObject([{ net: 'B', totalNodes: 2, pins: 'U1-2', thruCount: 2 }, { net: 'A' }]);
  });
});

describe('netlist comparison', () => {
  it('describes every kind of difference', () => {
    const before = netlist(
      testPoint('VCC', 'U1', '1', 0),
      testPoint('VCC', 'U1', '2', 1000),
      testPoint('GND', 'U1', '3', 2000),
      testPoint('OLD', 'R1', '1', 3000),
    );
    // Against the tolerance of 2 mil, U1-1 moves by 3 mil and is reported, while U1-3 moves by 1
    // mil and is not. U1-2 stays in place but changes net, so it gives three messages.
    const after = netlist(
      testPoint('VCC', 'U1', '1', 30),
      testPoint('GND', 'U1', '2', 1000),
      testPoint('GND', 'U1', '3', 2010),
      testPoint('NEW', 'R2', '1', 4000),
    );
    expect(IPCD356Parser.compareNetlists(before, after).map(({ desc }) => desc)).toEqual([
      'Net "VCC" pin U1-1 moved by 3.0 mil (0.076 mm)',
      'Net "VCC" node U1-2 missing at (100.0, 0.0) mil',
      'Net "GND" added node U1-2 at (100.0, 0.0) mil',
      'Net "OLD" removed in Rev B (had 1 nodes)',
      'Net "NEW" added in Rev B (1 nodes)',
      'Net reassignment / potential short at (100.0, 0.0) mil: "VCC" → "GND"',
    ]);
  });

  it('sees no short in two nets that have always shared a place', () => {
    // At each point the other net is found as well, so only the check for the point's own net
    // keeps the list empty.
    const backToBack = netlist(testPoint('A', 'C1', '1', 0), testPoint('B', 'C2', '1', 0));
    expect(IPCD356Parser.compareNetlists(backToBack, backToBack)).toEqual([]);
  });
});
