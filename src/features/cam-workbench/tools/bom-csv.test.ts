/*
 * Feeds `parseBOM` whole texts in differing layouts and compares the parts it answers. Nothing is
 * shared between the cases but `PLACED`, the one part that every placement text must come to,
 * whatever its separator, unit or decimal sign.
 */
import { expect, it } from 'vitest';
import { parseBOM } from './bom-csv';

// `REF3025` shrinks to the heading word "ref", but a heading row needs two known columns, so that
// line is still read as a part. The row with "orphan" has no designator and yields nothing.
it.each([
  ['C1,GRM21,"10uF, 16V",0805,450,850', [{ value: '10uF, 16V', pkg: '0805', xMil: 450, yMil: 850 }]],
  ['U1,REF3025,2.5V,SOT23,10,-20,partial\r\n', [{ refDes: 'U1', yMil: -20, status: 'partial' }]],
  [
    'RefDes,Part,Value\n\n,orphan\nJ1, "2"" header" ,\'1x2\'',
    [{ refDes: 'J1', partNumber: '2" header', value: '1x2' }],
  ],
  ['J1,0.1" pitch,"open\nJ2', [{ partNumber: '0.1" pitch' }, { refDes: 'J2' }]],
  ['Designator,Value,Package,Type,X,Y\n', []],
  [
    'REFDES,COMP_DEVICE_TYPE,COMP_VALUE,COMP_TOL,COMP_PACKAGE,SYM_X,SYM_Y\nC1,CAP,100n,10%,C_0402,1000,-500',
    [{ refDes: 'C1', partNumber: 'CAP', value: '100n', pkg: 'C_0402', xMil: 1000, yMil: -500 }],
  ],
])('reads %j', (text, items) => {
  expect(parseBOM(text)).toMatchObject(items);
});

/**
 * Places pass through inches on their way to mils, so they are compared with a tolerance.
 */
const PLACED = { refDes: 'C1', value: '100n', pkg: 'C_0402', xMil: expect.closeTo(1000), yMil: expect.closeTo(-500) };

// The first text names no unit: 25.4 would lie beyond 20 inches, so millimetres are taken, and
// 25.4 mm make 1000 mils.
it.each([
  ['Ref,Val,Package,PosX,PosY,Rot,Side\n"C1","100n","C_0402",25.400000,-12.700000,90.000000,bottom', PLACED],
  [
    '### Footprint positions ###\n## Unit = inches, Angle = deg.\n# Ref     Val       Package     PosX       PosY       Rot  Side\nC1        100n      C_0402    1.0000    -0.5000    0.0000  bottom\n## End',
    PLACED,
  ],
  [
    'Pick and Place Locations\r\n\r\nUnits used:,mm\r\n\r\n"Designator","Comment","Layer","Footprint","Center-X(mm)","Center-Y(mm)","Rotation"\r\n"C1","100n","BottomLayer","C_0402","25.4000","-12.7000","90"',
    PLACED,
  ],
  ['Designator;Footprint;Mid X;Mid Y;Ref X;Ref Y;TB;Comment\nC1;C_0402;1000mil;-500mil;0mil;0mil;B;100n', PLACED],
  [
    'Pick and Place Locations\nUnits used: mil\n\nDesignator Comment Layer       Footprint Center-X(mil) Center-Y(mil) Rotation\nC1         100n    BottomLayer C_0402    1000.000      -500.000      90',
    PLACED,
  ],
  ['Comment\tReference\tFootprint\tX (mm)\tY (mm)\tLayer\n100n\tC1\tC_0402\t25,4\t-12,7\tBottom', PLACED],
])('places the part of %j', (text, item) => {
  expect(parseBOM(text)).toEqual([{ ...item, partNumber: '—', status: 'Populated (bottom)' }]);
});

// The designators make the two parts; the quantity column is not read. In the last text "Part"
// goes to the value, which picks its column before the part number does.
it.each([
  ['Designator,Footprint,Quantity,Value,LCSC Part #\n"C1, C2",0201,2,27p,C85899', '27p', 'C85899', '0201'],
  [
    '"Id";"Designator";"Footprint";"Quantity";"Designation";"Supplier and ref";\n1;"C1,C2";"0201";2;"27p";;;',
    '27p',
    '—',
    '0201',
  ],
  ['Qty;Value;Device;Package;Parts;Description;\n"2";"27p";"C-EU0201";"0201";"C1, C2";"";', '27p', 'C-EU0201', '0201'],
  ['Qty Value Package Parts  Description\n2   27p   0201    C1, C2 CAPACITOR, 5%', '27p', '—', '0201'],
  ['Item\tQuantity\tReference\tPart\tPCB Footprint\n\n1\t2\tC1,C2\t27p\t0201', '27p', '—', '0201'],
])('lists every part of %j, none of them placed', (text, value, partNumber, pkg) => {
  const rest = { value, partNumber, pkg, xMil: undefined, yMil: undefined, status: 'Populated' };
  expect(parseBOM(text)).toEqual(['C1', 'C2'].map((refDes) => ({ refDes, ...rest })));
});

it('lists a range part by part, and says which parts are not to be fitted', () => {
  // R9-R11 counts 11 - 9 + 1 = 3 parts, while U1-A has no number after the dash and stays one
  // name. An empty DNP field falls back to "Populated".
  const items = parseBOM('"Reference","Value","Qty","DNP"\n"R9-R11,U1-A","1k","3","DNP"\n"C1","1n","1",""');
  expect(items.map(({ refDes, status }) => `${refDes} ${status}`)).toEqual([
    'R9 DNP',
    'R10 DNP',
    'R11 DNP',
    'U1-A DNP',
    'C1 Populated',
  ]);
});

it('reads a placement file without headings, and takes no prose for parts', () => {
  const [part, ...others] = parseBOM('C1 25.40 -12.70  90 100n C_0402\n');
  expect([part, others]).toEqual([{ ...PLACED, partNumber: '—', status: 'Populated' }, []]);
  // Here "parts" and "side" pass for headings, and no rows follow them.
  expect(parseBOM('All parts are on the top side, none below')).toEqual([]);
});
