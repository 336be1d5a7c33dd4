/*
 * Builds tiny PNG and JPEG files from hex, reads the densities they state and checks these once
 * converted to dots per inch.
 */
import { expect, test } from 'vitest';
import { dotsPerInch } from './dot-density';
import { jpegDensities } from './jpeg';
import { pngDensity } from './png';

const bytesOf = (hex: string) => new Uint8Array(Buffer.from(hex.replaceAll(/\s/g, ''), 'hex'));

const PNG_START = '89504e470d0a1a0a 0000000d 49484452 00000001 00000001 0800000000 3a7e9b55';
/**
 * `segmentsOf` stops at this marker, so the cases need no picture data.
 */
const START_OF_SCAN = 'ffda 0002';
const jfif = (unit: string, x: string, y = x) => `ffd8 ffe0 0010 4a46494600 0102 ${unit} ${x} ${y} 0000`;
/** Little-endian; the fractions follow the entries. */
const exif = (unit: string) =>
  `ffd8 ffe1 0042 457869660000 49492a0008000000 0300
   1a01 0500 01000000 32000000  1b01 0500 01000000 32000000  2801 0300 01000000 ${unit}000000 00000000
   40420f00 10270000`;

// 118 dots to the centimetre × 2.54 is 299.72, which rounds to 300; 254 stays, since 250 is more
// than 1.27 away. The fax's 204 by 98 differs by far more than 1%.
test.each<[string, string, (number | undefined)[]]>([
  ['a PNG in dots to the metre', `${PNG_START} 00000009 70485973 00002e23 00002e23 01 78a53f76`, [300]],
  ['a PNG that states proportions only', `${PNG_START} 00000009 70485973 00000001 00000001 00 4f25c4d6`, []],
  ['a JPEG in dots to the inch', jfif('01', '00c8') + START_OF_SCAN, [200]],
  ['a JPEG in dots to the centimetre', jfif('02', '0076') + START_OF_SCAN, [300]],
  ['a JPEG that states proportions only', jfif('00', '0001') + START_OF_SCAN, []],
  ['a fax with dots that are not square', jfif('01', '00cc', '0062') + START_OF_SCAN, [undefined]],
  ['a photograph', exif('0200') + START_OF_SCAN, [100]],
  ['a photograph in dots to the centimetre', exif('0300') + START_OF_SCAN, [254]],
  ['a file that is cut off', jfif('01', '012c'), [300]],
  ['a file that is cut off at once', 'ffd8', []],
])('reads the resolution of %s', (_, hex, resolutions) => {
  const bytes = bytesOf(hex);
  // Both readers see every file, so each must find nothing in the other's format. A missing
  // density adds no entry, while uneven dots leave `undefined`.
  expect([...[pngDensity(bytes) ?? []].flat(), ...jpegDensities(bytes)].map(dotsPerInch)).toEqual(resolutions);
});
