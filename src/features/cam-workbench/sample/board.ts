/** A small board in two revisions. Rev B adds a track that passes 3 mil from a pad. */

import type { Slot } from '#core/slots';

/**
 * Writes inches in the 2.4 format that the copper header declares, as ten-thousandths padded to
 * six digits: x = 1.0445 becomes X010445. Coordinates must not be negative, since the zeros would
 * be put before the minus sign.
 */
const gerberPoint = (x: number, y: number): string =>
  [x, y].map((inches, axis) => `${'XY'[axis]}${String(Math.round(inches * 10_000)).padStart(6, '0')}`).join('');

/**
 * D03 exposes whichever aperture was selected last, so a line such as D11* has to come before the
 * flashes that use it.
 */
const flash = (x: number, y: number): string => `${gerberPoint(x, y)}D03*`;

/**
 * The first point is a move without exposure (D02) and each later one draws to it (D01), so three
 * points give two joined segments.
 */
const track = (...points: [x: number, y: number][]): string[] =>
  points.map(([x, y], index) => `${gerberPoint(x, y)}${index === 0 ? 'D02' : 'D01'}*`);

/**
 * The added track is 0.008 wide and centred on x = 1.0445, so its left edge is at 1.0405. The
 * square pad at (1, 1) is 0.075 wide and ends at 1.0375, which leaves 0.003 between the two edges.
 */
export function generateSampleGerberCopper(isRevB = false): string {
  const addedTrack = [
    'G04 Added trace with a 3.0-mil spacing violation, below the 4.0-mil DRC threshold*',
    'D13*',
    ...track([1.0445, 0.85], [1.0445, 1.25]),
  ];
  // Apertures are defined before they are selected, and M02 ends the data, so Rev B's track has to
  // go in ahead of it. D13 is defined in both revisions, which keeps the added records their only
  // difference.
  return [
    'G04 Orvane Pro 1.0 synthetic PCB copper layer*',
    '%FSLAX24Y24*%',
    '%MOIN*%',
    '%ADD10C,0.0120*%',
    '%ADD11C,0.0600*%',
    '%ADD12R,0.0750X0.0750*%',
    '%ADD13C,0.0080*%',
    'D12*',
    flash(1, 1),
    'D11*',
    ...[flash(1.5, 1), flash(2, 1), flash(1, 1.5), flash(1.5, 1.5), flash(2, 1.5)],
    'D10*',
    ...track([1, 1], [1.5, 1], [1.5, 1.5]),
    ...track([2, 1], [2, 1.5]),
    ...track([1, 1.5], [1.5, 1.5]),
    ...(isRevB ? addedTrack : []),
    'M02*',
  ].join('\n');
}

/**
 * Tool sizes and hole positions match the test points of the netlist below: 0.032 along y = 1 and
 * 0.040 along y = 1.5. Change them together.
 */
export function generateSampleExcellonDrill(): string {
  const row = (y: string): string[] => ['1.0000', '1.5000', '2.0000'].map((x) => `X${x}Y${y}`);
  const header = ['M48', 'INCH', 'T01C0.032', 'T02C0.040', '%'];
  return [...header, 'T01', ...row('1.0000'), 'T02', ...row('1.5000'), 'M30'].join('\n');
}

/** Lengths in inches. */
const TEST_POINTS = [
  { net: '+24V_VIN', refDes: 'J1', pin: 1, hole: 0.032, x: 1, y: 1, pad: 0.075 },
  { net: '+24V_VIN', refDes: 'U1', pin: 1, hole: 0.032, x: 1.5, y: 1, pad: 0.06 },
  { net: '+24V_VIN', refDes: 'C1', pin: 1, hole: 0.04, x: 1.5, y: 1.5, pad: 0.06 },
  { net: 'GND', refDes: 'J1', pin: 2, hole: 0.04, x: 1, y: 1.5, pad: 0.06 },
  { net: '+5V_VOUT', refDes: 'U1', pin: 2, hole: 0.032, x: 2, y: 1, pad: 0.06 },
  { net: '+5V_VOUT', refDes: 'C2', pin: 1, hole: 0.04, x: 2, y: 1.5, pad: 0.06 },
];

/**
 * One step is 0.001 mm or 0.0001 inch, so a hole of 0.032 becomes 0813 in metric and 0320 in
 * inches.
 */
export function generateSampleIPCD356Netlist(isMetric = false): string {
  const stepsPerInch = isMetric ? 25_400 : 10_000;
  const digits = (inches: number, count: number) => String(Math.round(inches * stepsPerInch)).padStart(count, '0');
  const records = TEST_POINTS.map(({ net, refDes, pin, hole, x, y, pad }) => {
    // The record has fixed columns. Padding fills short names but does not cut long ones, so a net
    // name over 17 characters would shift all that follows.
    const names = `317 ${net.padEnd(17)}${refDes.padEnd(6)}-${pin}   `;
    return `${names}D${digits(hole, 4)}PA00X+${digits(x, 6)}Y+${digits(y, 6)}X${digits(pad, 4)}Y${digits(pad, 4)}R000`;
  });
  // The UNITS record has to agree with the step size chosen above, or the same digits would be
  // read at another scale.
  return [
    `C  IPC-D-356A Netlist Sample (${isMetric ? 'Metric MM' : 'English Mils'})`,
    'P  JOB   ORVANE_PRO_SAMPLE_PCB',
    `P  UNITS CUST ${isMetric ? 1 : 0}`,
    ...records,
    '999',
  ].join('\n');
}

/** Copper, drill and netlist of one revision. */
export const sampleBoardFiles = (slot: Slot, isMetric = false): { name: string; text: string }[] => [
  { name: `Sample_Top_Copper_Rev${slot}.gtl`, text: generateSampleGerberCopper(slot === 'B') },
  { name: `Sample_NC_Drill_Rev${slot}.drl`, text: generateSampleExcellonDrill() },
  { name: `Sample_Netlist_Rev${slot}.ipc`, text: generateSampleIPCD356Netlist(isMetric) },
];
