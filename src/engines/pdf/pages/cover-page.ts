import { type PDFDocument, rgb, StandardFonts } from '@cantoo/pdf-lib';
import { isLightColour } from '#core/colour';
import { hexRgb, readableOn } from '../colour';
import { insertPage } from './arrange';
import { type TextStyle, type Typesetter, writeFitting } from './as-shown';
import { PAPER_SIZES } from './paper';

type Cover = Record<'title' | 'subtitle' | 'author' | 'org' | 'date' | 'color', string>;

const BAND_HEIGHT = 230;
const STRIPE_HEIGHT = 8;
const TITLE_LEFT = 48;
const FACTS_LEFT = 64;
const CAPTION_TO_VALUE = 18;

const STRIPE_RED = rgb(0.9, 0.22, 0.27);
const WHITE = rgb(1, 1, 1);
const PALE_BLUE = rgb(0.88, 0.93, 1);
const SLATE = rgb(0.1, 0.14, 0.2);
const LIGHT_SLATE = rgb(0.25, 0.3, 0.38);

/** The cover is A4, whatever the size of the other pages. */
export async function insertCoverPage(document: PDFDocument, cover: Cover, typesetter: Typesetter): Promise<void> {
  const bold = await document.embedFont(StandardFonts.HelveticaBold);
  const regular = await document.embedFont(StandardFonts.Helvetica);
  const oblique = await document.embedFont(StandardFonts.HelveticaOblique);
  const accent = hexRgb(cover.color);
  const isLight = isLightColour(cover.color);
  const [width, height] = PAPER_SIZES.a4;
  const page = insertPage(document, 0, [width, height]);

  const written: unknown[] = [];
  const write = (text: string, x: number, y: number, style: TextStyle): void => {
    written.push(writeFitting(typesetter, page, text, { x, y }, width - TITLE_LEFT - x, style));
  };

  page.drawRectangle({ x: 0, y: height - BAND_HEIGHT, width, height: BAND_HEIGHT, color: accent });
  page.drawRectangle({
    x: 0,
    y: height - BAND_HEIGHT - STRIPE_HEIGHT,
    width,
    height: STRIPE_HEIGHT,
    color: STRIPE_RED,
  });
  page.drawRectangle({ x: TITLE_LEFT, y: 64, width: 4, height: height - 340, color: accent });
  write(cover.title, TITLE_LEFT, height - 115, { size: 22, font: bold, color: isLight ? SLATE : WHITE });
  write(cover.subtitle, TITLE_LEFT, height - 148, {
    size: 13,
    font: oblique,
    color: isLight ? readableOn(accent, LIGHT_SLATE, SLATE) : readableOn(accent, PALE_BLUE, WHITE),
  });

  const facts = [
    { caption: 'PREPARED BY:', value: cover.author, y: 210, size: 12, color: SLATE },
    { caption: 'ORGANIZATION / DEPARTMENT:', value: cover.org, y: 158, size: 12, color: SLATE },
    { caption: 'DATE:', value: cover.date, y: 106, size: 11, color: LIGHT_SLATE },
  ];
  for (const { caption, value, y, size, color } of facts) {
    write(caption, FACTS_LEFT, y, { size: 10, font: bold, color: readableOn(WHITE, accent, SLATE) });
    write(value, FACTS_LEFT, y - CAPTION_TO_VALUE, { size, font: regular, color });
  }
  await Promise.all(written);
}
