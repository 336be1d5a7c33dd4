/** White letters of at least this contrast can be read, as the accessibility guidelines have it for large ones. */
const LEAST_CONTRAST = 3;
const CHANNEL_WEIGHTS = [0.2126, 0.7152, 0.0722];

/** Whether white letters cannot be read on a fill of "#abc" or "#aabbcc". Anything else counts as dark. */
export function isLightColour(colour: string): boolean {
  const digits = /^#[0-9a-f]{3}$/i.test(colour) ? colour.replace(/[0-9a-f]/gi, '$&$&') : colour;
  if (!/^#[0-9a-f]{6}$/i.test(digits)) return false;
  const luminance = CHANNEL_WEIGHTS.reduce((sum, weight, i) => {
    const share = Number.parseInt(digits.slice(1 + 2 * i, 3 + 2 * i), 16) / 255;
    return sum + weight * (share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4);
  }, 0);
  return 1.05 / (luminance + 0.05) < LEAST_CONTRAST;
}
