/*
 * Writes text runs into PDF pages, as real text when the given font can encode every character and
 * otherwise as a picture with unseen words over it. loadTypesetter hands out the measuring and
 * writing functions, and both choose between the two forms with the same canEncodeAll test, so a
 * measured width belongs to the form that gets drawn. Finished pictures are shared per document,
 * while position, rotation and opacity are applied at each drawing.
 */
import {
  beginText,
  degrees,
  drawImage,
  endText,
  type PDFDocument,
  type PDFFont,
  type PDFPage,
  type PDFRef,
  type RGB,
  type Rotation,
  rgb,
  rotateAndSkewTextRadiansAndTranslate,
  setFontAndSize,
  showText,
  toDegrees,
  toRadians,
} from '@cantoo/pdf-lib';
import { rotation, transformPoint } from '#core/matrix';
import { canEncodeAll, safeText } from '#engines/pdf/encodable-text';
import { type TextStyle, type Typesetter, widthOf } from '#engines/pdf/pages/as-shown';
import { embedUnseenFont, UNSEEN_FONT } from '#engines/pdf/unseen-font';
import { MULTILINGUAL_FALLBACK_FONTS } from '#platform/fonts/catalog';
import { setFont, textWidth } from '#platform/fonts/metrics';
import { loadSymbolFonts } from '#ui/symbol-fonts';
import { embedPixels, readPixels, withCanvas } from './pixels';
import { SPRITE_DENSITY } from './sprites';

interface TextRun {
  size: number;
  /** Where the baseline starts, in user space. */
  x: number;
  y: number;
  color: RGB;
  opacity?: number;
  rotate?: Rotation;
  /** The sprite's only: a standard face has its own weight and slant. */
  bold?: boolean;
  italic?: boolean;
}

/** The baseline, as a share of the sprite's height from its top. */
const BASELINE = 0.76;

interface Sprite {
  image: PDFRef;
  /** Set over the picture, or they would be lost to everything that reads them. */
  words: ReturnType<typeof embedUnseenFont>;
}

/** A text that is drawn on many pages is embedded once. */
const embeddedSprites = new WeakMap<PDFDocument, Map<string, Promise<Sprite>>>();

function spriteOnce(document: PDFDocument, key: string, embed: () => Promise<Sprite>): Promise<Sprite> {
  const sprites = embeddedSprites.get(document) ?? new Map<string, Promise<Sprite>>();
  // Nothing is awaited between looking up and storing the promise, so a second request made while
  // the first is still embedding gets the same sprite.
  const sprite = sprites.get(key) ?? embed();
  embeddedSprites.set(document, sprites.set(key, sprite));
  return sprite;
}

type Look = Pick<TextRun, 'size' | 'bold' | 'italic'>;

function spriteFont({ size, bold, italic }: Look): string {
  const style = bold ? 'bold ' : italic ? 'italic ' : '';
  return `${style}${Math.max(8, size * SPRITE_DENSITY)}px ${MULTILINGUAL_FALLBACK_FONTS}`;
}

async function drawTextSprite(document: PDFDocument, page: PDFPage, text: string, run: TextRun): Promise<void> {
  await loadSymbolFonts();
  const em = run.size * SPRITE_DENSITY;
  const font = spriteFont(run);
  // Should the measured width be zero, each UTF-16 unit counts as 0.85 em, so the canvas still has
  // room.
  const advance = textWidth(font, text) || text.length * em * 0.85;
  // At size 10 an em is 40 pixels, so an advance of 100 gives a canvas of 124 by 66, with the text
  // 4.8 pixels in from the left.
  const size = { w: Math.max(16, Math.ceil(advance + 0.6 * em)), h: Math.max(16, Math.ceil(1.65 * em)) };
  const inset = 0.12 * em;
  const { red, green, blue } = run.color;
  const ink = `rgb(${[red, green, blue].map((share) => Math.round(255 * share)).join(' ')})`;
  // The key holds what the pixels depend on: font with size and style, ink and text. Anything else
  // that changes the painting must join it.
  const { image, words } = await spriteOnce(document, `${font}|${ink}|${text}`, () =>
    withCanvas(size, async (context) => {
      setFont(context, font);
      context.fillStyle = ink;
      context.fillText(text, inset, BASELINE * size.h);
      return {
        image: await embedPixels(document.context, readPixels(context)),
        words: embedUnseenFont(document.context, text, (letter) => textWidth(font, letter) / em),
      };
    }),
  );

  const rotate = run.rotate ?? degrees(0);
  // The image turns about its lower left corner, so the offset from the baseline start to that
  // corner has to turn too. Unrotated at size 10 it is -4.8 and -15.84 pixels, or -1.2 and -3.96
  // points.
  const corner = transformPoint(rotation(toDegrees(rotate)), { x: -inset, y: (BASELINE - 1) * size.h });
  const opacity = document.context.obj({ Type: 'ExtGState', ca: run.opacity ?? 1 });
  page.pushOperators(
    ...drawImage(page.node.newXObject('Image', image), {
      x: run.x + corner.x / SPRITE_DENSITY,
      y: run.y + corner.y / SPRITE_DENSITY,
      width: size.w / SPRITE_DENSITY,
      height: size.h / SPRITE_DENSITY,
      rotate,
      xSkew: degrees(0),
      ySkew: degrees(0),
      graphicsState: page.node.newExtGState('GS', opacity),
    }),
    beginText(),
    setFontAndSize(page.node.newFontDictionary(UNSEEN_FONT, words.font), run.size),
    rotateAndSkewTextRadiansAndTranslate(toRadians(rotate), 0, 0, run.x, run.y),
    showText(words.codes),
    endText(),
  );
}

/** Writes one run as real text when the standard face has all its characters, else as a picture of it. */
async function drawPdfTextOrSprite(
  document: PDFDocument,
  page: PDFPage,
  font: PDFFont,
  text: string,
  options: Partial<TextRun> = {},
): Promise<void> {
  if (text === '') return;
  const run: TextRun = { size: 10, x: 0, y: 0, color: rgb(0, 0, 0), ...options };
  const writeAsText = (): void => page.drawText(safeText(font, text), { ...run, font });
  // The sprite's operators are pushed in one call at its very end, so a failure in loading or
  // embedding leaves no half-drawn picture beneath the fallback text.
  if (canEncodeAll(font, text)) writeAsText();
  else await drawTextSprite(document, page, text, run).catch(writeAsText);
}

/** For what is stamped into the pages, in any script. */
export async function loadTypesetter(): Promise<Typesetter> {
  // Measuring is synchronous and cannot wait for fonts, so they are loaded before the typesetter
  // is handed out.
  await loadSymbolFonts();
  const lookOf = ({ font: { name }, size }: TextStyle): Look => ({
    size,
    bold: name.includes('Bold'),
    italic: /Oblique|Italic/.test(name),
  });
  return {
    widthOf: (text, style) =>
      canEncodeAll(style.font, text)
        ? widthOf(text, style)
        : textWidth(spriteFont(lookOf(style)), text) / SPRITE_DENSITY,
    write: (page, text, x, y, style) =>
      drawPdfTextOrSprite(page.doc, page, style.font, text, { ...style, ...lookOf(style), x, y }),
  };
}
