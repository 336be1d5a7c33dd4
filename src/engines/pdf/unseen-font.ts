import { type PDFContext, PDFHexString, type PDFRef } from '@cantoo/pdf-lib';

export const UNSEEN_FONT = 'Unseen';

const MAX_LETTERS = 255;
const UNITS = 1000;

const RIGHT_TO_LEFT = /[\p{Script=Hebrew}\p{Script=Arabic}](?:[\p{Script=Hebrew}\p{Script=Arabic}\d\s.,]*[^\s.,])?/gu;
const reversed = (text: string): string => [...text].reverse().join('');

/** Readers take the letters of a line as they stand from left to right. */
const asDrawn = (line: string): string =>
  line.replace(RIGHT_TO_LEFT, (run) => reversed(run).replace(/\d[\d.,]*/g, reversed));

const hex = (value: number, digits: number): string => value.toString(16).padStart(digits, '0');

const utf16 = (letter: string): string =>
  Array.from({ length: letter.length }, (_, unit) => hex(letter.charCodeAt(unit), 4)).join('');

/**
 * For a line that had to be written as a picture: set over it in this font, it can be searched and copied, and nothing of
 * it shows. Widths are in letter sizes.
 */
export function embedUnseenFont(
  context: PDFContext,
  line: string,
  widthOf: (letter: string) => number,
): { font: PDFRef; codes: PDFHexString } {
  const drawn = [...asDrawn(line)];
  const letters = [...new Set(drawn)].slice(0, MAX_LETTERS);
  const widths = letters.map((letter) => Math.round(UNITS * widthOf(letter)));
  const stream = (content: string): PDFRef => context.register(context.flateStream(content));
  const toUnicode = [
    '/CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /Unseen def /CMapType 2 def',
    '1 begincodespacerange <00> <ff> endcodespacerange',
    ...letters.map((letter, i) => `1 beginbfchar <${hex(i + 1, 2)}> <${utf16(letter)}> endbfchar`),
    'endcmap CMapName currentdict /CMap defineresource pop end end',
  ].join('\n');
  const font = context.obj({
    Type: 'Font',
    Subtype: 'Type3',
    FontBBox: [0, 0, 0, 0],
    FontMatrix: [1 / UNITS, 0, 0, 1 / UNITS, 0, 0],
    FontDescriptor: { Type: 'FontDescriptor', FontName: UNSEEN_FONT, Flags: 4, ItalicAngle: 0 },
    CharProcs: Object.fromEntries(widths.map((width, i) => [`g${i + 1}`, stream(`${width} 0 d0`)])),
    Encoding: { Type: 'Encoding', Differences: [1, ...letters.map((_, i) => `g${i + 1}`)] },
    FirstChar: 1,
    LastChar: letters.length,
    Widths: widths,
    Resources: {},
    ToUnicode: stream(toUnicode),
  });
  const codes = drawn.map((letter) => hex(letters.indexOf(letter) + 1, 2)).join('');
  return { font: context.register(font), codes: PDFHexString.of(codes) };
}
