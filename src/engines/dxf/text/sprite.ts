import { clamp } from '#core/geometry';
import { encodePNG } from '#core/png';
import { canvasFont } from './fonts';

/** One run of text as a transparent image, for scripts that the standard PDF fonts cannot show. */
export interface TextSprite {
  pngBytes: Uint8Array;
  wPt: number;
  hPt: number;
  /** Without the side margins. */
  textWidthPt: number;
  /** From the image's bottom edge up to the baseline. */
  baselineOffsetPt: number;
}

const PIXELS_PER_POINT = 5.5;
/** Pixels. Below the least, glyphs come out thickened by hinting. */
const GLYPH_HEIGHT = { min: 32, max: 400 };
const MIN_TEXT_WIDTH = 4;
const MIN_SIDE = 12;
/** In glyph heights. */
const SIDE_MARGIN = 0.14;
const ABOVE_BASELINE = 1.02;
const BELOW_BASELINE = 0.34;
const DEFAULT_INK = '#0f172a';

let spriteContext: OffscreenCanvasRenderingContext2D | null = null;

function sharedContext(): OffscreenCanvasRenderingContext2D | null {
  if (typeof OffscreenCanvas === 'undefined') return null;
  spriteContext ??= new OffscreenCanvas(MIN_SIDE, MIN_SIDE).getContext('2d', { willReadFrequently: true });
  return spriteContext;
}

/** Null where there is no canvas to draw on. */
export function renderMultilingualTextSprite(
  text: string,
  fontSizePt: number,
  colorHex?: string,
  widthFactor = 1,
  bold = false,
): TextSprite | null {
  const ctx = sharedContext();
  if (!ctx) return null;
  const points = Math.max(1.5, fontSizePt || 6);
  const stretch = clamp(widthFactor || 0.88, 0.35, 2.2);
  const glyphHeight = clamp(Math.round(points * PIXELS_PER_POINT), GLYPH_HEIGHT.min, GLYPH_HEIGHT.max);
  const font = canvasFont(bold ? 600 : 400, glyphHeight);
  const margin = SIDE_MARGIN * glyphHeight;

  ctx.font = font;
  const textWidth = Math.max(MIN_TEXT_WIDTH, ctx.measureText(text).width) * stretch;
  const width = Math.max(MIN_SIDE, Math.ceil(textWidth + 2 * margin));
  const height = Math.max(MIN_SIDE, Math.ceil((ABOVE_BASELINE + BELOW_BASELINE) * glyphHeight));
  // Resizing clears the surface and resets the context, font included.
  ctx.canvas.width = width;
  ctx.canvas.height = height;
  ctx.font = font;
  ctx.fillStyle = colorHex || DEFAULT_INK;
  ctx.setTransform(stretch, 0, 0, 1, margin, 0);
  ctx.fillText(text, 0, ABOVE_BASELINE * glyphHeight);

  const pointsPerPixel = points / glyphHeight;
  return {
    pngBytes: encodePNG(ctx.getImageData(0, 0, width, height)),
    wPt: width * pointsPerPixel,
    hPt: height * pointsPerPixel,
    textWidthPt: textWidth * pointsPerPixel,
    baselineOffsetPt: BELOW_BASELINE * glyphHeight * pointsPerPixel,
  };
}
