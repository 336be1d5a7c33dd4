import type { Context2D } from '#core/context-2d';
import { SYMBOL_FONT } from '#core/symbol-font';

const MAX_REMEMBERED = 4000;

/** Every pointer frame asks for the box of every record, and so for the same widths again. */
const widths = new Map<string, number>();
let scratch: Context2D | null = null;

/**
 * Unhinted advances, so that a text measured at one scale fits its box at every other.
 * A symbol that the font lacks comes from the bundled ones.
 */
export function setFont(context: Context2D, font: string): void {
  context.textRendering = 'geometricPrecision';
  context.font = `${font}, ${SYMBOL_FONT}`;
}

/** The advance of one line in a CSS font. */
export function textWidth(font: string, text: string): number {
  const key = `${font}\n${text}`;
  const known = widths.get(key);
  if (known !== undefined) return known;
  scratch ??= new OffscreenCanvas(1, 1).getContext('2d');
  if (!scratch) return 0;
  setFont(scratch, font);
  const { width } = scratch.measureText(text);
  if (widths.size >= MAX_REMEMBERED) widths.clear();
  widths.set(key, width);
  return width;
}

const MEASURING_SIZE = 100;

/** In letter sizes, and letter by letter, since a PDF sets its text without kerning or ligatures unless it says so. */
export function advanceOf(family: string, text: string, style = ''): number {
  const font = `${style}${MEASURING_SIZE}px ${family}`;
  return [...text].reduce((sum, letter) => sum + textWidth(font, letter), 0) / MEASURING_SIZE;
}

/** How far a text rises above its baseline, in letter sizes. */
export function ascentOf(family: string, text: string, style = ''): number {
  scratch ??= new OffscreenCanvas(1, 1).getContext('2d');
  if (!scratch) return 0;
  setFont(scratch, `${style}${MEASURING_SIZE}px ${family}`);
  return scratch.measureText(text).actualBoundingBoxAscent / MEASURING_SIZE;
}

/** The ink of a text, in letter sizes: its width, and how far it reaches above and below the baseline. */
export function inkOf(family: string, text: string): { width: number; top: number; bottom: number } {
  scratch ??= new OffscreenCanvas(1, 1).getContext('2d');
  if (!scratch) return { width: 0, top: 0, bottom: 0 };
  setFont(scratch, `${MEASURING_SIZE}px ${family}`);
  const ink = scratch.measureText(text);
  return {
    width: (ink.actualBoundingBoxLeft + ink.actualBoundingBoxRight) / MEASURING_SIZE,
    top: ink.actualBoundingBoxAscent / MEASURING_SIZE,
    bottom: ink.actualBoundingBoxDescent / MEASURING_SIZE,
  };
}

/** They stand on level stems, which are as wide as their feet unless these have serifs. */
const ON_STEMS = /[FHPTYfhmnr]/;

/** Nothing when none of the letters tells it. */
export function hasSerifs(family: string, letters: readonly string[]): boolean | undefined {
  const letter = letters.find((sign) => ON_STEMS.test(sign));
  const size = 2 * MEASURING_SIZE;
  const context = letter && new OffscreenCanvas(2 * size, 2 * size).getContext('2d', { willReadFrequently: true });
  if (!context) return undefined;
  context.font = `${size}px ${family}`;
  context.fillText(letter, size / 2, size);
  const inkAt = (height: number): number => {
    const { data } = context.getImageData(0, Math.round(size * (1 - height)), 2 * size, 1);
    return data.filter((value, i) => i % 4 === 3 && value > 127).length;
  };
  return inkAt(0.02) > 1.6 * inkAt(0.2);
}

export const widestLine = (font: string, lines: readonly string[]): number =>
  lines.reduce((widest, line) => Math.max(widest, textWidth(font, line)), 0);

/** A newly loaded font file changes what a family name measures. */
export function forgetTextWidths(): void {
  widths.clear();
  scratch = null;
}
