import { expect, it } from 'vitest';
import { UnitConverter } from './units';

it('converts and formats by unit words in any case, with inches for words it does not know', () => {
  const { toInches, fromInches, convert, format, formatDual } = UnitConverter;
  expect([toInches(1, 'thou'), toInches(254, 'um'), toInches(1000, 'english')]).toEqual([0.001, 0.01, 1000]);
  expect([fromInches(1, 'thou'), fromInches(1, 'english'), convert(25.4, 'MM')]).toEqual([1, 1000, 1000]);
  expect([format(0.001, 'um', 3), format(2, 'in', 0)]).toEqual(['25.4 µm', '2 in']);
  expect([formatDual(0.004), formatDual(0.004, 'METRIC')]).toEqual(['4.00 mil (0.102 mm)', '0.102 mm (4.00 mil)']);
});
