/** A small board whose Rev B has one track too close to a pad. Lengths are inches. */
import { fixed, MM_PER_INCH } from '#core/numbers';

type Place = readonly [x: number, y: number];

/** The square pad ends at 1.0375 and the track is 8 mils wide, which leaves 3 mils between them. */
export const NEW_TRACK_X = 1.0445;

const SQUARE_PAD: Place = [1, 1];
const ROUND_PADS: readonly Place[] = [[1.5, 1], [2, 1], [1, 1.5], [1.5, 1.5], [2, 1.5]];
/**
 * Each inner list is one connected line through its places, so a list of three places gives two
 * segments.
 */
const TRACKS: readonly (readonly Place[])[] = [[[1, 1], [1.5, 1], [1.5, 1.5]], [[2, 1], [2, 1.5]], [[1, 1.5], [1.5, 1.5]]];
const PAD_COLUMNS = [1, 1.5, 2];

/**
 * These repeat the board's pads and holes and must change with them: the square pad is 0.075 wide
 * and the round ones 0.06, and holes are 0.032 in the row at y = 1 and 0.04 in the row at 1.5.
 */
const TEST_POINTS = [
  { net: '+24V_VIN', part: 'J1', pin: 1, hole: 0.032, x: 1, y: 1, size: 0.075 },
  { net: '+24V_VIN', part: 'U1', pin: 1, hole: 0.032, x: 1.5, y: 1, size: 0.06 },
  { net: '+24V_VIN', part: 'C1', pin: 1, hole: 0.04, x: 1.5, y: 1.5, size: 0.06 },
  { net: 'GND', part: 'J1', pin: 2, hole: 0.04, x: 1, y: 1.5, size: 0.06 },
  { net: '+5V_VOUT', part: 'U1', pin: 2, hole: 0.032, x: 2, y: 1, size: 0.06 },
  { net: '+5V_VOUT', part: 'C2', pin: 1, hole: 0.04, x: 2, y: 1.5, size: 0.06 },
];

/**
 * English steps are 0.0001 inch and metric ones 0.001 mm, so one inch is 10000 or 25400 steps.
 */
const STEPS_PER_INCH = { english: 10_000, metric: MM_PER_INCH * 1000 };

/**
 * Rounding removes what floating-point products leave behind the point. Padding only lengthens: a
 * number with more digits than the count is not cut.
 */
const digits = (steps: number, count: number): string => String(Math.round(steps)).padStart(count, '0');

/**
 * Six digits match the 2.4 format that the file header declares: the place (1, 1.5) becomes
 * X010000Y015000.
 */
const gerberPlace = ([x, y]: Place): string =>
  `X${digits(x * STEPS_PER_INCH.english, 6)}Y${digits(y * STEPS_PER_INCH.english, 6)}`;

const flash = (place: Place): string => `${gerberPlace(place)}D03*`;

/**
 * The first place only moves there (D02); each later one draws a line from the place before it
 * (D01).
 */
const track = (places: readonly Place[]): string[] =>
  places.map((place, index) => `${gerberPlace(place)}${index === 0 ? 'D02' : 'D01'}*`);

/**
 * A D10 to D13 line selects the aperture for all that follows, so each must stay ahead of its own
 * shapes. The added track comes last, just before the end mark M02.
 */
export function generateSampleGerberCopper(isRevB = false): string {
  const newTrack = [
    'G04 Added trace with a 3.0-mil spacing violation below the 4.0-mil DRC threshold*',
    'D13*',
    ...track([[NEW_TRACK_X, 0.85], [NEW_TRACK_X, 1.25]]),
  ];
  return [
    'G04 Orvane Pro 1.0 Synthetic PCB Copper Layer*',
    '%FSLAX24Y24*%',
    '%MOIN*%',
    '%ADD10C,0.0120*%',
    '%ADD11C,0.0600*%',
    '%ADD12R,0.0750X0.0750*%',
    '%ADD13C,0.0080*%',
    'D12*',
    flash(SQUARE_PAD),
    'D11*',
    ...ROUND_PADS.map(flash),
    'D10*',
    ...TRACKS.flatMap(track),
    ...(isRevB ? newTrack : []),
    'M02*',
  ].join('\n');
}

export function generateSampleExcellonDrill(): string {
  // One row of holes shares a y, and the tool chosen before the row drills all three of them.
  const row = (y: number) => PAD_COLUMNS.map((x) => `X${fixed(x, 4)}Y${fixed(y, 4)}`);
  return ['M48', 'INCH', 'T01C0.032', 'T02C0.040', '%', 'T01', ...row(1), 'T02', ...row(1.5), 'M30'].join('\n');
}

export function generateSampleIPCD356Netlist(isMetric = false): string {
  // A hole of 0.032 inch becomes 0320 in English steps; in metric it is 812.8 steps, rounded to
  // 0813.
  const field = (inches: number, count: number) => digits(inches * STEPS_PER_INCH[isMetric ? 'metric' : 'english'], count);
  const records = TEST_POINTS.map(({ net, part, pin, hole, x, y, size }) => {
    // The fields stand in fixed columns, so the net and part names are padded. A net name over 17
    // characters would push the rest of the record to the right.
    const identity = `317 ${net.padEnd(17)}${part.padEnd(6)}-${pin}   `;
    return `${identity}D${field(hole, 4)}PA00X+${field(x, 6)}Y+${field(y, 6)}X${field(size, 4)}Y${field(size, 4)}R000`;
  });
  return [
    `C  IPC-D-356A Netlist Sample (${isMetric ? 'Metric MM' : 'English Mils'})`,
    'P  JOB   ORVANE_PRO_SAMPLE_PCB',
    `P  UNITS CUST ${isMetric ? 1 : 0}`,
    ...records,
    '999',
  ].join('\n');
}

/** The finding that the sample was drawn to have. */
export const verifyClearanceViolation = () => ({
  ruleMils: 4,
  measuredMils: 3,
  hasViolation: true,
  netA: 'PAD_J1_PIN1 (1.0000, 1.0000)',
  netB: `TRACE_NET_CLK (X=${NEW_TRACK_X})`,
  description: '4-mil clearance spacing violation: 3.0 mils (0.076 mm) measured (< 4.0 mils / 0.102 mm minimum)',
});
