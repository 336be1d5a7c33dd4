/*
 * Turns the colour numbers of DXF records into hex strings for a dark or a light background, and
 * hex strings back into numbers. To colour an entity, resolveColor first looks for an exact
 * colour, which goes through contrastAdjustHex, and otherwise takes an index to aciToHex, which
 * computes what the background's palette lacks. Unreadable colours yield a fallback instead of an
 * error.
 */
import { parseWhole } from '#core/numbers';
import type { EntityStyle } from './entities';
import { ACI, ACI_PALETTE_DARK, ACI_PALETTE_LIGHT } from './palettes';
import type { DXFLayer } from './tables';

type NumberLike = number | string | null | undefined;
type Channels = [red: number, green: number, blue: number];

/** Channels closer together than this make a grey. */
const GREY_SPREAD = 28;
const TOO_PALE_FOR_PAPER = 235;
const TOO_DARK_FOR_SCREEN = 22;

const wholeOf = (value: NumberLike): number => parseWhole(String(value)) ?? 0;

const channelsOf = (rgb: number): Channels => [(rgb >> 16) & 0xff, (rgb >> 8) & 0xff, rgb & 0xff];

const hexOf = (rgb: number): string => `#${(rgb & 0xffffff).toString(16).padStart(6, '0')}`;

const paletteFor = (isDarkBg: boolean) => (isDarkBg ? ACI_PALETTE_DARK : ACI_PALETTE_LIGHT);

const inkFor = (isDarkBg: boolean): string => paletteFor(isDarkBg)[ACI.WHITE];

/** Hue in degrees, saturation and lightness in percent. */
function hslToHex(hue: number, saturation: number, lightness: number): string {
  const light = lightness / 100;
  const reach = (saturation / 100) * Math.min(light, 1 - light);
  // Offsets 0, 8 and 4 read red, green and blue off one curve over twelve sectors of 30 degrees.
  // Hue 0 at 80 and 56 percent gives red 0.56 + 0.352, or 233, and the others 0.208, or 53:
  // #e93535.
  const channel = (offset: number): number => {
    const sector = (offset + hue / 30) % 12;
    return Math.round(255 * (light - reach * Math.max(-1, Math.min(sector - 3, 9 - sector, 1))));
  };
  return hexOf((channel(0) << 16) | (channel(8) << 8) | channel(4));
}

export function aciToHex(aci: NumberLike, isDarkBg = true): string {
  // The sign is dropped because a DXF layer that is switched off stores its colour negated. Zero
  // and unreadable text both end up as plain ink.
  const code = Math.abs(wholeOf(aci)) || ACI.WHITE;
  const palette = paletteFor(isDarkBg);
  if (code in palette) return palette[code];
  if (code >= ACI.BYLAYER) return inkFor(isDarkBg);
  // Codes 10 to 249 go round the colour wheel in tens, the odd ones paler.
  const [evenLightness, oddLightness] = isDarkBg ? [56, 68] : [30, 40];
  return hslToHex(15 * Math.floor((code - 10) / 10), 80, code % 2 === 0 ? evenLightness : oddLightness);
}

export function trueColorToHex(trueColor: NumberLike): string | null {
  const rgb = wholeOf(trueColor);
  return rgb > 0 ? hexOf(rgb) : null;
}

export function hexToTrueColor(hex: unknown): number | null {
  if (typeof hex !== 'string') return null;
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(hex.trim())?.[1];
  if (!digits) return null;
  return Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
}

/** The lowest code wins a tie. */
export function hexToNearestACI(hex: unknown): number {
  const rgb = hexToTrueColor(hex);
  if (rgb === null) return ACI.WHITE;
  const wanted = channelsOf(rgb);
  let nearest: number = ACI.WHITE;
  let leastDistance = Infinity;
  for (const [code, entry] of Object.entries(ACI_PALETTE_DARK)) {
    const channels = channelsOf(hexToTrueColor(entry) ?? 0);
    const distance = channels.reduce((sum, value, i) => sum + (value - wanted[i]) ** 2, 0);
    // Integer keys are listed in ascending order, so the strict comparison is what keeps the
    // lowest code on a tie.
    if (distance < leastDistance) {
      leastDistance = distance;
      nearest = Number(code);
    }
  }
  return nearest;
}

/** A grey that would vanish into the background becomes plain ink; every other colour stays as it came. */
export function contrastAdjustHex(hex: unknown, isDarkBg = true): string {
  if (typeof hex !== 'string' || !hex) return inkFor(isDarkBg);
  const rgb = hexToTrueColor(hex);
  if (rgb === null) return hex;
  const [red, green, blue] = channelsOf(rgb);
  // On a dark background #000033 has a luminance below 4 but a spread of 51, so it stays, while
  // #151515 has no spread and becomes ink.
  if (Math.max(red, green, blue) - Math.min(red, green, blue) >= GREY_SPREAD) return hex;
  const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  const vanishes = isDarkBg ? luminance < TOO_DARK_FOR_SCREEN : luminance > TOO_PALE_FOR_PAPER;
  return vanishes ? inkFor(isDarkBg) : hex;
}

const exactColor = ({ customHex, trueColor }: Pick<EntityStyle, 'customHex' | 'trueColor'>): string | null =>
  customHex || (trueColor ? trueColorToHex(trueColor) : null);

/** The colour an entity is shown in. ACI colours need no contrast fix: each background has its palette. */
export function resolveColor(entity: EntityStyle, layer: DXFLayer | undefined, isLightBg: boolean): string {
  const ownAci = entity.color === ACI.BYLAYER ? null : entity.color;
  // A layer's exact colour counts only for an entity without an index of its own, so colour 1
  // survives on a layer with a custom hex. Index 0 falls through to the layer just as BYLAYER
  // does.
  const exact = exactColor(entity) ?? (!ownAci && layer ? exactColor(layer) : null);
  return exact ? contrastAdjustHex(exact, !isLightBg) : aciToHex(ownAci || layer?.color, !isLightBg);
}
