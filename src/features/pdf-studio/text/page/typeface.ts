/** The generic family that a font of the page belongs to. */
import type { RendererText } from '#engines/pdf/text-runs';
import { hasSerifs } from '#platform/fonts/metrics';

/** In this order: a "Sans Serif" has none, and "RomanS" is a plotter's plain face. */
const FAMILIES: readonly (readonly [family: string, names: RegExp])[] = [
  ['monospace', /courier|mono(?!type)|consol|typewriter/i],
  [
    'sans-serif',
    /sans|arial|helvet|gothic|grotes|verdana|tahoma|calibri|segoe|roboto|univers|myriad|isocp|simplex|romans/i,
  ],
  ['serif', /serif|times|roman|georgia|garamond|cambria|minion|palatino|bookman|mincho|song/i],
];

/** Common PDF printers say of every font that it has serifs, so its name goes first, and then the look of its letters. */
export function familyOf(fontName: string, name: string, texts: readonly RendererText[]): string | undefined {
  const byName = FAMILIES.find(([, names]) => names.test(name))?.[0];
  const isLoaded = [...document.fonts].some(({ family }) => family === fontName);
  if (byName || !isLoaded) return byName;
  const letters = texts.filter((text) => text.fontName === fontName).flatMap(({ str }) => [...str]);
  const serifs = hasSerifs(`"${fontName}"`, letters);
  return serifs === undefined ? undefined : serifs ? 'serif' : 'sans-serif';
}
