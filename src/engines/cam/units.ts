import { fixed, MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';

const MICRONS_PER_INCH = 25_400;

export const MM_PER_MIL = 0.0254;

const PER_INCH: [word: string, count: number][] = [
  ['MM', MM_PER_INCH],
  ['METRIC', MM_PER_INCH],
  ['MIL', MILS_PER_INCH],
  ['MILS', MILS_PER_INCH],
  ['UM', MICRONS_PER_INCH],
  ['MICRON', MICRONS_PER_INCH],
  ['MICRONS', MICRONS_PER_INCH],
];
const SOURCE_UNITS = new Map([...PER_INCH, ['THOU', MILS_PER_INCH]]);
const TARGET_UNITS = new Map([...PER_INCH, ['ENGLISH', MILS_PER_INCH]]);

type UnitWord = string | null | undefined;

const toInches = (value: number, fromUnit?: UnitWord): number =>
  value / (SOURCE_UNITS.get((fromUnit || 'IN').toUpperCase()) ?? 1);

const fromInches = (inches: number, toUnit?: UnitWord): number =>
  inches * (TARGET_UNITS.get((toUnit || 'MILS').toUpperCase()) ?? 1);

const convert = (value: number, fromUnit?: UnitWord, toUnit?: UnitWord): number =>
  fromInches(toInches(value, fromUnit), toUnit);

function format(inches: number, system?: UnitWord, precision?: number): string {
  switch (system?.toLowerCase()) {
    case 'metric':
    case 'mm':
      return `${fixed(inches * MM_PER_INCH, precision ?? 3)} mm`;
    case 'um':
    case 'micron':
      return `${fixed(inches * MICRONS_PER_INCH, 1)} µm`;
    case 'in':
    case 'inch':
      return `${fixed(inches, precision ?? 4)} in`;
    default:
      return `${fixed(inches * MILS_PER_INCH, precision ?? 2)} mil`;
  }
}

function formatDual(inches: number, primarySystem?: UnitWord): string {
  const mils = format(inches, 'english');
  const millimetres = format(inches, 'metric');
  return primarySystem?.toLowerCase() === 'metric' ? `${millimetres} (${mils})` : `${mils} (${millimetres})`;
}

/** Unit words are read in any case; an unknown one means inches. */
export const UnitConverter = { toInches, fromInches, convert, format, formatDual };
