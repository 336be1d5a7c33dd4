import { expect, it } from 'vitest';
import { parseBOM } from './bom-csv';

it.each([
  ['C1,GRM21,"10uF, 16V",0805,450,850', [{ value: '10uF, 16V', pkg: '0805', xMil: 450, yMil: 850 }]],
  ['U1,REF3025,2.5V,SOT23,10,-20,partial\r\n', [{ refDes: 'U1', yMil: -20, status: 'partial' }]],
  [
    'RefDes,Part,Value\n\n,orphan\nJ1, "2"" header" ,\'1x2\'',
    [{ refDes: 'J1', partNumber: '2" header', value: '1x2' }],
  ],
  ['J1,0.1" pitch,"open\nJ2', [{ partNumber: '0.1" pitch' }, { refDes: 'J2' }]],
  ['Designator,Value,Package,Type,X,Y\n', []],
])('reads %j', (text, items) => {
  expect(parseBOM(text)).toMatchObject(items);
});
