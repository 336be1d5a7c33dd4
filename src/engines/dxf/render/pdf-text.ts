import type { PDFFont } from '@cantoo/pdf-lib';
import { multiply } from '#core/matrix';
import { sanitizeAsciiDXFText } from '../text/escape';
import { FONT_SIZE } from '../text/lettering';
import { renderMultilingualTextSprite, type TextSprite } from '../text/sprite';
import { factor, isWritable, matrixOperands } from './pdf-content';
import { firstBaselineDrop, stretchOf, type TextBlock } from './surface';

/** The name of the standard font in the page's resources. */
export const FONT_NAME = 'Standard';

/** Of the standard font, in font sizes. */
const CAPITAL_HEIGHT = 0.718;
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
}

export interface NamedSprite extends TextSprite {
  name: string;
}

/** Turns text into content-stream operators, and keeps the images that they name. */
export class PDFTextSetter {
  readonly sprites = new Map<string, NamedSprite>();

  constructor(private readonly font: PDFFont) {}

  set(block: TextBlock, color: string): string[] {
    const { lines, height, frame, lineStep } = block;
    if (!isWritable(height, ...frame)) return [];
    const drop = firstBaselineDrop(block);
    return lines.flatMap((text, index) =>
      text.trim() === '' ? [] : this.setLine({ text, block, rise: -drop - index * lineStep }, color),
    );
  }

  private setLine(line: TextLine, color: string): string {
    const vectorText = toWinAnsiVectorText(line.text);
    if (vectorText !== null) return this.showText(vectorText, line);
    const sprite = this.spriteOf(line, color);
    return sprite ? this.showSprite(sprite, line) : this.showText(asPrintableAscii(line.text), line);
  }

  private showText(text: string, { block, rise }: TextLine): string {
    const size = block.height / CAPITAL_HEIGHT;
    const width = this.font.widthOfTextAtSize(text, size);
    const stretch = stretchOf(block, () => width);
    const matrix = multiply(block.frame, [stretch, 0, 0, 1, ALIGNMENT_SHIFT[block.hMode] * stretch * width, rise]);
    return `BT /${FONT_NAME} ${factor(size)} Tf ${matrixOperands(matrix)} Tm ${this.font.encodeText(text)} Tj ET`;
  }

  private showSprite(
    { name, wPt, hPt, textWidthPt, baselineOffsetPt }: NamedSprite,
    { block, rise }: TextLine,
  ): string {
    const stretch = stretchOf(block, () => textWidthPt);
    const left = ALIGNMENT_SHIFT[block.hMode] * textWidthPt - (wPt - textWidthPt) / 2;
    const matrix = multiply(block.frame, [stretch * wPt, 0, 0, hPt, stretch * left, rise - baselineOffsetPt]);
    return `q ${matrixOperands(matrix)} cm /${name} Do Q`;
  }

  private spriteOf({ text, block }: TextLine, color: string): NamedSprite | undefined {
    const key = [text, block.height.toFixed(2), color].join('|');
    if (!this.sprites.has(key)) {
      const sprite = renderMultilingualTextSprite(text, block.height * FONT_SIZE, color);
      if (sprite) this.sprites.set(key, { ...sprite, name: `Text${this.sprites.size}` });
    }
    return this.sprites.get(key);
  }
}
