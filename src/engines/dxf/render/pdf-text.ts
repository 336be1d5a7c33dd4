import type { PDFFont } from '@cantoo/pdf-lib';
import { clamp } from '#core/geometry';
import { multiply } from '#core/matrix';
import { sanitizeAsciiDXFText } from '../text/escape';
import { renderMultilingualTextSprite, type TextSprite } from '../text/sprite';
import { factor, isWritable, matrixOperands } from './pdf-content';
import { firstBaselineDrop, type TextBlock } from './surface';

/** The name of the standard font in the page's resources. */
export const FONT_NAME = 'Standard';

const LINE_SPACING = 1.2;
/** Points. */
const MIN_FONT_SIZE = 0.55;
const ALIGNMENT_SHIFT = { left: 0, center: -0.5, right: -1 };

/** Null when the standard font cannot show the line. */
function toWinAnsiVectorText(line: string): string | null {
  const text = line.replaceAll('⌀', 'Ø');
  return /^[ -~Øø°±µ×÷]*$/.test(text) ? text : null;
}

const asPrintableAscii = (line: string): string => sanitizeAsciiDXFText(line).replace(/[^ -~]/g, '?');

interface TextLine {
  text: string;
  block: TextBlock;
  /** From the anchor up to the baseline. */
  rise: number;
  widthFactor: number;
  /** The most the line may measure. */
  room: number;
}

export interface NamedSprite extends TextSprite {
  name: string;
}

/** Turns text into content-stream operators, and keeps the images that they name. */
export class PDFTextSetter {
  readonly sprites = new Map<string, NamedSprite>();

  constructor(private readonly font: PDFFont) {}

  set(block: TextBlock, color: string): string[] {
    const { lines, size, fitWidth } = block;
    if (!isWritable(size, ...block.frame)) return [];
    const lineStep = LINE_SPACING * size;
    const drop = firstBaselineDrop(block, lineStep);
    const widthFactor = clamp(block.widthFactor, 0.35, 2);
    const room = lines.length === 1 && fitWidth > 0 ? fitWidth : Infinity;
    return lines.flatMap((text, index) =>
      text.trim() === '' ? [] : this.setLine({ text, block, rise: -drop - index * lineStep, widthFactor, room }, color),
    );
  }

  private setLine(line: TextLine, color: string): string {
    const vectorText = toWinAnsiVectorText(line.text);
    if (vectorText !== null) return this.showText(vectorText, line);
    const sprite = this.spriteOf(line, color);
    return sprite ? this.showSprite(sprite, line) : this.showText(asPrintableAscii(line.text), line);
  }

  private showText(text: string, { block, rise, widthFactor, room }: TextLine): string {
    // The standard font is wider than drafting fonts, so the width factor sets the size and glyphs keep their shape.
    const naturalSize = block.size * Math.min(0.94, widthFactor * 0.92);
    const naturalWidth = this.font.widthOfTextAtSize(text, naturalSize);
    const width = Math.min(naturalWidth, room);
    const size = Math.max(MIN_FONT_SIZE, width < naturalWidth ? (naturalSize * width) / naturalWidth : naturalSize);
    const matrix = multiply(block.frame, [1, 0, 0, 1, ALIGNMENT_SHIFT[block.hMode] * width, rise]);
    return `BT /${FONT_NAME} ${factor(size)} Tf ${matrixOperands(matrix)} Tm ${this.font.encodeText(text)} Tj ET`;
  }

  private showSprite(sprite: NamedSprite, { block, rise, room }: TextLine): string {
    const width = sprite.wPt * Math.min(1, room / sprite.textWidthPt);
    const left = ALIGNMENT_SHIFT[block.hMode] * width;
    const matrix = multiply(block.frame, [width, 0, 0, sprite.hPt, left, rise - sprite.baselineOffsetPt]);
    return `q ${matrixOperands(matrix)} cm /${sprite.name} Do Q`;
  }

  private spriteOf({ text, block, widthFactor }: TextLine, color: string): NamedSprite | undefined {
    const key = [text, block.size.toFixed(2), color, widthFactor.toFixed(2)].join('|');
    if (!this.sprites.has(key)) {
      const sprite = renderMultilingualTextSprite(text, block.size, color, widthFactor);
      if (sprite) this.sprites.set(key, { ...sprite, name: `Text${this.sprites.size}` });
    }
    return this.sprites.get(key);
  }
}
