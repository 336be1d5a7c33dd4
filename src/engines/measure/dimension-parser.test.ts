/*
 * Runs drawing callouts from text to verdict to CSV row. The first table checks the parser alone:
 * prefix, nominal, limits and unit. The next two go through `addBalloon`, which parses the
 * requirement, converts the typed measurement to its unit and settles the status once, on adding.
 * PENDING there means that the requirement or the measurement leaves room for doubt, so those rows
 * matter as much as PASS and FAIL. The last test fills one manager and compares its whole export.
 */
import { expect, test } from 'vitest';
import { parseEngineeringDimension } from './dimension-parser';
import { FAIManager } from './first-article';

// Columns are text, prefix, nominal, lower limit, upper limit and unit. Limits are absolute: "⌀12
// mm -6/-17 µm" gives 12 - 0.017 = 11.983 and 12 - 0.006 = 11.994, both below the nominal. A pair
// such as ".248-.252" has its middle, 0.25, as nominal.
test.each([
  ['25.40 ±0.05 mm', '', 25.4, 25.35, 25.45, 'mm'],
  ['⌀10.00 +0.10/-0.05', '⌀', 10, 9.95, 10.1, 'mm'],
  ['R5 +/- 0.5', 'R', 5, 4.5, 5.5, 'mm'],
  ['-5 ±0.1', '', -5, -5.1, -4.9, 'mm'],
  ['1.250 ±.005', '', 1.25, 1.245, 1.255, 'mm'],
  ['.250 ±.005 in', '', 0.25, 0.245, 0.255, 'in'],
  ['.500" ±.005"', '', 0.5, 0.495, 0.505, 'in'],
  ['R.250', 'R', 0.25, 0.15, 0.35, 'mm'],
  ['25.4mm ±0.05', '', 25.4, 25.35, 25.45, 'mm'],
  ['45° ±0.5°', '', 45, 44.5, 45.5, '°'],
  ["30° ±30'", '', 30, 29.5, 30.5, '°'],
  ["45°30' ±0°15'", '', 45.5, 45.25, 45.75, '°'],
  ['90° +1°/−0°0′36″', '', 90, 89.99, 91, '°'],
  ['10 mm ±50 µm', '', 10, 9.95, 10.05, 'mm'],
  ['1in +2mil/-1mil', '', 1, 0.999, 1.002, 'in'],
  ['1.5 ±.00005 in', '', 1.5, 1.49995, 1.50005, 'in'],
  ['12,5 ±0,1', '', 12.5, 12.4, 12.6, 'mm'],
  ['1.234,5 ±0,5', '', 1234.5, 1234, 1235, 'mm'],
  ['⌀1,234.5 ±0.5', '⌀', 1234.5, 1234, 1235, 'mm'],
  ['1.250,2 places', '', 1.25, 1.15, 1.35, 'mm'],
  ['10 +0.02/0', '', 10, 10, 10.02, 'mm'],
  ['10 0/−0.02', '', 10, 9.98, 10, 'mm'],
  ['Ø20 +0.05/+0.02', 'Ø', 20, 20.02, 20.05, 'mm'],
  ['12 + 0.1 / -0.05', '', 12, 11.95, 12.1, 'mm'],
  ['.248-.252', '', 0.25, 0.248, 0.252, 'mm'],
  ['10kΩ ±5%', '', 10, 9.5, 10.5, 'kΩ'],
  ['4X ⌀6.6', '⌀', 6.6, 6.5, 6.7, 'mm'],
  ['4 x ⌀6.6 ±0.05', '⌀', 6.6, 6.55, 6.65, 'mm'],
  ['4-R2', 'R', 2, 1.9, 2.1, 'mm'],
  ['10 +0.02', '', 10, 10, 10.02, 'mm'],
  ['10mm -0.02', '', 10, 9.98, 10, 'mm'],
  ['R5 - 4 places', 'R', 5, 4.9, 5.1, 'mm'],
  ['10 +0.02 - 4 places', '', 10, 10, 10.02, 'mm'],
  ['M10 -6H', '', 10, 9.9, 10.1, 'mm'],
  ['R3 MAX', 'R', 3, 0, 3, 'mm'],
  ['12 min.', '', 12, 12, Infinity, 'mm'],
  ['1-1/2 ±1/16 in', '', 1.5, 1.4375, 1.5625, 'in'],
  ['1/4-20 UNC', '', 0.25, 0.15, 0.35, 'mm'],
  ['2 X 45°', '', 2, 1.9, 2.1, '°'],
  ['Dia. 100mil', 'Dia.', 100, 96.062992, 103.937008, 'mil'],
  ['⌀12 mm -6/-17 µm', '⌀', 12, 11.983, 11.994, 'mm'],
  ["45° +30/-15'", '', 45, 44.75, 45.5, '°'],
  ['⌖ ⌀.010 in A B-C', '', 0.01, 0, 0.01, 'in'],
  ['Ra 63 µin', '', 63, 0, 63, 'µin'],
  ['1000', '', 1000, 999.9, 1000.1, 'mm'],
  ['-5', '', -5, -5, -5, 'mm'],
  ['TBD', '', 0, 0, 0, 'mm'],
])('reads the callout %s', (text, prefix, nominal, minLimit, maxLimit, unit) => {
  // `toMatchObject` looks at the listed fields only. `isUnderstood` goes unchecked, so "M10 -6H"
  // may show fallback limits of 10 ± 0.1 here although no verdict would rest on them.
  expect(parseEngineeringDimension(text)).toMatchObject({ raw: text, prefix, nominal, minLimit, maxLimit, unit });
});

test.each([
  ['25.45', 'PASS'],
  ['25,42 mm', 'PASS'],
  ['25 13/32', 'PASS'],
  ['25.46', 'FAIL'],
  ['25.34', 'FAIL'],
  ['1.001 in', 'PASS'],
  ['1.003 inches', 'FAIL'],
  ['+0.02', 'PENDING'],
  ['25.4°', 'PENDING'],
  ['25.42 / 25.48', 'PENDING'],
  ['n/a', 'PENDING'],
])('a measured %s against 25.40 ±0.05 is %s', (actual, status) => {
  expect(new FAIManager().addBalloon(0, 0, 1, '25.40 ±0.05 mm', 'B2', actual).status).toBe(status);
});

// Neighbouring rows mark where doubt begins. "20 +3/0" is judged, as 3 is within 2 + 20/10, while
// the 25 of "Ø50 +25/0" exceeds 2 + 50/10 and may be micrometres. Against "1.000 ±.005", 25.42 mm
// is PENDING because 25.42 / 25.4 ≈ 1.0008 would fit if the size were in inches.
test.each([
  ["45°10' ±10'", "45°20'", 'PASS'],
  ["45°10' ±10'", "45°21'", 'FAIL'],
  ['4X ⌀6.6 ±0.1 mm THRU ALL', '6.6', 'PASS'],
  ['R5 - 4 places', '5', 'PASS'],
  ['Torque 12 Nm ±1 Nm (2X)', '12', 'PASS'],
  ['R3 MAX', '2', 'PASS'],
  ['⏥ 0.05', '0.12', 'FAIL'],
  ['[⏥|0.05]', '0.05', 'PASS'],
  ['FLATNESS 0.05', '0.14', 'FAIL'],
  ['⌖ ⌀0.2 A B C', '0.29', 'FAIL'],
  ['⌖ ⌀0.2 Ⓜ A B C', '0.29', 'PENDING'],
  ['⏥ 0.05', '0.002 in', 'PENDING'],
  ['Ra 1.6', '1.69', 'FAIL'],
  ['Ra 1.6', '0.0017 mm', 'PENDING'],
  ['1.250 in', '1.3', 'FAIL'],
  ['Ø10.02 10.00', '10.03', 'FAIL'],
  ['Ø20 H7 (+0.021/0)', '20.01', 'PASS'],
  ['Ø20 g6 -0.007 -0.020', '20', 'FAIL'],
  ['25 ＋0.1 ‐0.2', '24.85', 'PASS'],
  ['Ø50 +25/0', '50.03', 'PENDING'],
  ['20 +3/0', '22', 'PASS'],
  ['1,500 ±2', '1500', 'PENDING'],
  ['1.000 ±.005', '25.42 mm', 'PENDING'],
  ['1/2', '0.55', 'FAIL'],
  ['1.250', '1.3', 'PENDING'],
  ['0.2', '0.29', 'PENDING'],
  ['(25)', '25.05', 'PENDING'],
  ['M10', '9.95', 'PENDING'],
  ['45°', '45.05', 'PENDING'],
  ['12 mm +6 µm/-17', '11', 'PENDING'],
  ['⌀25 ±5 µm', '25.1', 'PENDING'],
  ['10.000 ±5 mil', '10.1', 'PENDING'],
  ['⌀10 H7', '10.09', 'PENDING'],
  ['10 ±50 µm', '10.3', 'PENDING'],
  ["30 ±30'", '40', 'PENDING'],
  ['10 MHz ±50 ppm', '11', 'PENDING'],
  ['10 ±0.1 / ±0.01', '10.05', 'PENDING'],
  ['5 MIN 6 MAX', '7', 'PENDING'],
  ['≤ 0.05', '0.1', 'PENDING'],
  ['TBD', '0', 'PENDING'],
])('against %s a measured %s is %s', (requirement, actual, status) => {
  expect(new FAIManager().addBalloon(0, 0, 1, requirement, 'B2', actual).status).toBe(status);
});

test('the first-article schedule quotes its texts and keeps them from being formulas', () => {
  const inspection = new FAIManager();
  // Leans on the defaults of `addBalloon` for page, requirement, zone and measurement; 119.5 is
  // rounded to 120.
  inspection.addBalloon(119.5, 88);
  // The value is out of limits, which is decided before any remark beside it is considered, so
  // "hot" does not turn FAIL into PENDING.
  inspection.addBalloon(1, 2, 3, '-5 ±0.1', '', '5 "hot"');
  inspection.addBalloon(3, 4, 3, '10 H7', '', '10');
  // Each may be ten thousand, or ten.
  for (const size of ['10,000 ±5', '10.000 ±0,5', '10 000 ±5']) inspection.addBalloon(5, 6, 3, size, '', '10');
  // The header is dropped. "10 H7" keeps its nominal but has blank limits, as the fit class is not
  // resolved; where the thousands are in doubt the nominal is blank too.
  expect(inspection.toAS9102CSV().split('\n').slice(1)).toEqual([
    '1,1,"B2",120,88,"25.40 ±0.05 mm",25.4,0.05,0.05,25.35,25.45,mm,"","PENDING"',
    `2,3,"A1",1,2,"'-5 ±0.1",-5,0.1,0.1,-5.1,-4.9,mm,"5 ""hot""","FAIL"`,
    '3,3,"A1",3,4,"10 H7",10,,,,,mm,"10","PENDING"',
    '4,3,"A1",5,6,"10,000 ±5",,,,,,mm,"10","PENDING"',
    '5,3,"A1",5,6,"10.000 ±0,5",,,,,,mm,"10","PENDING"',
    '6,3,"A1",5,6,"10 000 ±5",,,,,,mm,"10","PENDING"',
  ]);
});
