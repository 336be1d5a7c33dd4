import { clamp } from '#core/geometry';
import { toPlainInks } from './inks';
import { type ComparedPixels, ONLY_A, type RasterImage, type Rgb, type Substrate, UNCHANGED } from './model';
import { channelDistance, packPixel, parseHexColor, pixelsOf } from './pixels';

/** The view modes that show both revisions in one picture. */
export type OverlayMode = 'paper' | 'over' | 'diff';

/** How the ink of only A, only B and both (C) is drawn: hex colours, and opacities in percent. */
export interface InkColors {
  tintA: string;
  tintB: string;
  tintC: string;
  opA: number;
  opB: number;
  opC: number;
}

export interface InkStyle extends InkColors {
  showA: boolean;
  showB: boolean;
  showC: boolean;
  /** For print: white, whatever ground the view mode or the sheet itself has. */
  onPaper?: boolean;
}

export const DEFAULT_COLORS: Readonly<InkColors> = {
  tintA: '#e11414',
  tintB: '#00a53c',
  tintC: '#94a3b8',
  opA: 100,
  opB: 100,
  opC: 42,
};

export const DEFAULT_INK_STYLE: Readonly<InkStyle> = {
  ...DEFAULT_COLORS,
  showA: true,
  showB: true,
  showC: true,
};

const PAPER: Rgb = [255, 255, 255];
const DARK_BACKDROP: Rgb = [12, 16, 23];
/** The least coverage a differing pixel is drawn with: a changed hairline or pale fill must not be faint. */
const DIFFERENCE_FLOOR = 0.45;

/** Line work fades much faster than the flat colour that a percentage suggests, so its ink is laid on repeatedly. */
const COATS = 3;

function overlayBackdrop(mode: OverlayMode, { background, isDarkSubstrate }: Substrate, onPaper = false): Rgb {
  if (onPaper) return PAPER;
  if (isDarkSubstrate) return background;
  return mode === 'paper' ? PAPER : DARK_BACKDROP;
}

/** The pixel to draw for each amount of ink. */
function inkRamp(backdrop: Rgb, tint: string, percent: number, coverage: (ink: number) => number): Uint32Array {
  const colour = parseHexColor(tint);
  const opacity = 1 - (1 - clamp(percent / 100, 0, 1)) ** COATS;
  return Uint32Array.from({ length: 256 }, (_, ink) => {
    const blend = (channel: number): number =>
      Math.round(backdrop[channel] + (colour[channel] - backdrop[channel]) * opacity * coverage(ink));
    return packPixel([blend(0), blend(1), blend(2)]);
  });
}

/** A CAD sheet's shared lines arrive in the common tint already. That is full ink, or they would be dimmed twice. */
function onDarkGround({ background }: Substrate, { tintC }: InkColors): (ink: number) => number {
  const fullInk = channelDistance(packPixel(parseHexColor(tintC)), packPixel(background));
  return (ink) => Math.min(1, ink / Math.max(1, fullInk));
}

/** Most pixels are the same on both sides, and the same as the one before. */
function drawShared(
  out: Uint32Array,
  a: Uint32Array,
  b: Uint32Array,
  from: number,
  ramp: Uint32Array,
  background: number,
): number {
  let i = from;
  let pixel = -1;
  let drawn = 0;
  for (; i < out.length && a[i] === b[i]; i++) {
    if (a[i] !== pixel) {
      pixel = a[i];
      drawn = ramp[channelDistance(pixel, background)];
    }
    out[i] = drawn;
  }
  return i;
}

/** Fills `target`, which is as wide as the raster, with the overlay's rows from `firstRow` on. */
export type OverlayComposer = (target: RasterImage, firstRow?: number) => void;

export function createOverlayComposer(pair: ComparedPixels, mode: OverlayMode, style: InkStyle): OverlayComposer {
  const backdrop = overlayBackdrop(mode, pair, style.onPaper);
  const fullInk = Math.max(...pair.background.map((channel) => Math.max(channel, 255 - channel)));
  const coverage = (ink: number): number => Math.min(1, ink / fullInk);
  const emphasised = (ink: number): number => DIFFERENCE_FLOOR + (1 - DIFFERENCE_FLOOR) * coverage(ink);
  const commonOpacity = style.showC && mode !== 'diff' ? style.opC : 0;
  const common = inkRamp(
    backdrop,
    style.tintC,
    commonOpacity,
    pair.isDarkSubstrate ? onDarkGround(pair, style) : coverage,
  );
  const removed = style.showA ? inkRamp(backdrop, style.tintA, style.opA, emphasised) : undefined;
  const added = style.showB ? inkRamp(backdrop, style.tintB, style.opB, emphasised) : undefined;
  const background = packPixel(pair.background) | 0;
  const plain = toPlainInks(pair.background, pair.inks);

  return (target, firstRow = 0) => {
    const out = pixelsOf(target);
    const start = firstRow * pair.A.width;
    const [a, b] = [pixelsOf(pair.A).subarray(start), pixelsOf(pair.B).subarray(start)];
    const classes = pair.classes.subarray(start);
    for (
      let i = drawShared(out, a, b, 0, common, background);
      i < out.length;
      i = drawShared(out, a, b, i + 1, common, background)
    ) {
      const ramp = classes[i] === UNCHANGED ? common : classes[i] === ONLY_A ? removed : added;
      const isTinted = ramp !== undefined && ramp !== common;
      const inkA = channelDistance(isTinted ? a[i] : plain.A(a[i]), background);
      const inkB = channelDistance(isTinted ? b[i] : plain.B(b[i]), background);
      out[i] = ramp ? ramp[Math.max(inkA, inkB)] : common[Math.min(inkA, inkB)];
    }
  };
}
