/** From 0 to 1. */
type Channels = Readonly<Record<'red' | 'green' | 'blue', number>>;

/** White letters of at least this contrast can be read, as the accessibility guidelines have it for large ones. */
const LEAST_CONTRAST = 3;
const WHITE: Channels = { red: 1, green: 1, blue: 1 };

const linear = (share: number): number => (share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4);

const luminanceOf = ({ red, green, blue }: Channels): number =>
  0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);

/** From 1 to 21, as the accessibility guidelines reckon it. */
export function contrastOf(one: Channels, other: Channels): number {
  const [a, b] = [luminanceOf(one) + 0.05, luminanceOf(other) + 0.05];
  return Math.max(a, b) / Math.min(a, b);
}

/** Whether white letters cannot be read on a fill of "#abc" or "#aabbcc". Anything else counts as dark. */
export function isLightColour(colour: string, leastContrast = LEAST_CONTRAST): boolean {
  const digits = /^#[0-9a-f]{3}$/i.test(colour) ? colour.replace(/[0-9a-f]/gi, '$&$&') : colour;
  if (!/^#[0-9a-f]{6}$/i.test(digits)) return false;
  const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(digits.slice(at, at + 2), 16) / 255);
  return contrastOf(WHITE, { red, green, blue }) < leastContrast;
}

/** For the bold number on a pin, which is white also on the usual amber. */
export const inkOnPin = (fill: string): string => (isLightColour(fill, 1.8) ? '#0f172a' : '#ffffff');
