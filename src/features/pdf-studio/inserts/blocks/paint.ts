/*
 * Draws an engineering block as a small tile: a rounded card, a symbol and a caption. The symbol
 * is looked up by block id among SVG outlines, and a block without one gets its code written in
 * that place. The steps share the canvas state, so the card must be painted first: the symbol is
 * stroked in the colour that the card's border set.
 */
import type { Context2D } from '#core/context-2d';
import { setFont } from '#platform/fonts/metrics';
import { fillRoundRect, strokeRoundRect } from '../../paint/primitives';
import { DEFAULT_INK, type Drawing, WHITE } from '../drawing';
import type { EngineeringBlock } from './catalog';

/** In points, as are all places on the tile. */
const TILE = { w: 136, h: 52 };
/**
 * Also the margin kept free on each side of a text.
 */
const CORNER = 6;
const MAX_CAPTION_LENGTH = 26;
const CAPTION_INK = '#334155';

interface Lettering {
  text: string;
  x: number;
  /** Of the baseline. */
  y: number;
  /**
   * In points, although the font string says px, because the drawing is scaled as a whole.
   */
  size: number;
  family?: string;
  centred?: boolean;
}

/** Outlines are SVG path data. */
interface Artwork {
  stroked?: string;
  filled?: string;
  lettering?: Lettering[];
}

const ARTWORK = new Map<string, Artwork>([
  ['res', { stroked: 'M22 19 H42 L46 12 L53 26 L60 12 L67 26 L74 12 L81 26 L85 19 H114' }],
  ['cap', { stroked: 'M24 19 H62 M62 9 V29 M74 9 V29 M74 19 H112' }],
  ['gnd', { stroked: 'M68 6 V17 M50 17 H86 M56 22 H80 M62 27 H74' }],
  [
    'opamp',
    {
      stroked: 'M32 13 H52 M32 25 H52 M52 7 V31 L86 19 Z M86 19 H106',
      lettering: [
        { text: '+', x: 55, y: 16, size: 9 },
        { text: '−', x: 55, y: 26, size: 9 },
      ],
    },
  ],
  ['surf', { stroked: 'M46 18 L54 28 L68 8 H96', lettering: [{ text: '1.6', x: 72, y: 20, size: 9.5 }] }],
  ['weld', { stroked: 'M28 26 L42 18 H104 M64 18 V8 L76 18' }],
  [
    'datum',
    {
      stroked: 'M56 6 H80 V22 H56 Z M68 22 V28 M63 28 H73 L68 23 Z M48 28 H88',
      filled: 'M63 28 H73 L68 23 Z',
      lettering: [{ text: 'A', x: 68, y: 17.5, size: 10, centred: true }],
    },
  ],
]);

/**
 * An empty code still gives a visible tile, marked "STD-BLK".
 */
const codeArtwork = (code: string): Artwork => ({
  lettering: [
    { text: code || 'STD-BLK', x: TILE.w / 2, y: 21, size: 11, family: 'Consolas, monospace', centred: true },
  ],
});

/** A text too long for the tile is narrowed, so that none of it is lost. */
function write(context: Context2D, { text, x, y, size, family = 'Arial, sans-serif', centred }: Lettering): void {
  setFont(context, `bold ${size}px ${family}`);
  context.textAlign = centred ? 'center' : 'left';
  // The last argument is the greatest width allowed, 136 − 2 × 6 = 124 points; the canvas
  // condenses a longer text to fit.
  context.fillText(text, x, y, TILE.w - 2 * CORNER);
}

function paintCard(context: Context2D): void {
  context.fillStyle = WHITE;
  fillRoundRect(context, { x: 1, y: 1, w: TILE.w - 2, h: TILE.h - 2 }, CORNER);
  context.strokeStyle = DEFAULT_INK;
  context.lineWidth = 1.4;
  // The 1.4 wide stroke centred 1.5 from the edge covers 0.8 to 2.2, so the tile's edge does not
  // clip it.
  strokeRoundRect(context, { x: 1.5, y: 1.5, w: TILE.w - 3, h: TILE.h - 3 }, CORNER);
}

function paintArtwork(context: Context2D, { stroked, filled, lettering = [] }: Artwork): void {
  // The card left the fill white, which would hide both the filled shapes and the lettering.
  context.fillStyle = DEFAULT_INK;
  context.lineWidth = 1.6;
  context.lineCap = 'round';
  context.lineJoin = 'round';
  // An absent outline gives an empty path, so filling or stroking it paints nothing. The fill goes
  // first, leaving the strokes on top.
  context.fill(new Path2D(filled));
  context.stroke(new Path2D(stroked));
  for (const text of lettering) write(context, text);
}

function paintCaption(context: Context2D, caption: string): void {
  // Cutting by code points rather than string indexes keeps a surrogate pair whole. A caption over
  // 26 characters loses its end before any narrowing happens.
  const text = [...caption].slice(0, MAX_CAPTION_LENGTH).join('');
  context.fillStyle = CAPTION_INK;
  write(context, { text, x: TILE.w / 2, y: 45, size: 9.5, family: '"Segoe UI", Arial, sans-serif', centred: true });
}

export const blockDrawing = ({ id, name, label, sym }: EngineeringBlock): Drawing => ({
  ...TILE,
  paint(context) {
    paintCard(context);
    // The built-in "esd", "rohs" and "iso" blocks have no outline either, so "esd" shows
    // "JESD-625".
    paintArtwork(context, ARTWORK.get(id.trim()) ?? codeArtwork(sym));
    paintCaption(context, label || name);
  },
});
