// @ts-nocheck
/** How the PDF renderer puts letters together to texts. Joined to its worker as `drawing.js` is, and called by `anchors.ts`. */

/**
 * The worker joins all letters on a line that are less than about a letter apart, and so the cells of a narrow table.
 * This parts them where several blanks stand between them, except after a sentence, and where a plotter has placed its
 * hidden labels one by one. A plotter that places its words so writes the blanks between them too. Recognised words are
 * stretched one by one. `length` is that of the string that is being read.
 */
export function startsCell(item, { textMatrix, font, fontSize, pen, isHidden }, length) {
  const { initialized, str, blanks = 0 } = item;
  item.blanks = 0;
  item.isAfterBlank = blanks > 0;
  if (!initialized || !pen) return false;
  if (blanks > 0) return isWithoutGlyphs(font) || (blanks > 1 && !/[.:!?]$/.test(str.at(-1)));
  if (isHidden !== true) return false;
  const [a, b, , , x, y] = textMatrix;
  const gap = ((x - pen[0]) * a + (y - pen[1]) * b) / (a * a + b * b) / fontSize;
  // Signs such as brackets are placed by themselves, but closer. A label may end just where the next begins.
  return gap > 0.09 || (str.length > 1 && (gap < -0.05 || (gap !== 0 && length > 1)));
}

/** Recognisers set their words over a scan in a font that has no glyphs. */
export const isWithoutGlyphs = ({ name }) => /glyphless/i.test(name);

/**
 * Over a scan some recognisers write each word in a font without glyphs, with a blank behind it, and stretch both together
 * to the width of the drawn word. There all are equally wide, and the letters take the room of the blank. Hebrew and Arabic
 * letters come in the order of reading, and the worker turns them round, as drawn ones come from left to right.
 */
export function asDrawn(font, glyphs) {
  const letters = glyphs.length - 1;
  if (letters < 1 || glyphs[letters].unicode !== ' ' || !isWithoutGlyphs(font)) return glyphs;
  const word = glyphs.slice(0, letters);
  if (word.some(({ unicode }) => /[\u0590-\u08ff]/.test(unicode))) word.reverse();
  const widthOf = ({ width }, at) => (at < letters ? (width * glyphs.length) / letters : 0);
  return [...word, glyphs[letters]].map((glyph, at) => Object.create(glyph, { width: { value: widthOf(glyph, at) } }));
}

/** A string that begins away from the end of the last one is apart: it may be the next cell of a table. */
export function noteStart(item, [a, b, c, d, x, y]) {
  const { pen, blanks } = item;
  if (!pen || blanks > 0) return;
  const jump = ((x - pen[4]) * a + (y - pen[5]) * b) / Math.hypot(a, b) / Math.hypot(c, d);
  if (jump > 0.1) item.isApart = true;
}

/** Gaps are noted in letter sizes, and where they begin and end in the units of the page. */
export function noteGap(item, { charSpacing, textHScale, fontSize }, gap) {
  const { initialized, str, isAfterBlank: isBlank, isApart = false, totalWidth, textAdvanceScale } = item;
  item.isApart = false;
  if (!initialized) return;
  const width = gap / Math.abs(fontSize);
  const from = totalWidth + item.width * textAdvanceScale;
  item.gaps ??= [];
  item.gaps.push({
    at: str.length,
    width,
    isBlank,
    isApart,
    from,
    to: from + gap * textAdvanceScale,
  });
  item.spacingSet = (charSpacing * textHScale) / fontSize;
  item.unit = Math.abs(fontSize) * item.textAdvanceScale;
}

/**
 * The worker puts a blank wherever two letters are a tenth of their size apart, and so between all letters of a text that
 * is set wider. This leaves such blanks out: most gaps of the text are alike, and those between its words are wider, or
 * have a blank in the file. Single letters may also be column numbers or the like, so the gaps of a short text, or wide
 * ones, must be what the file gives as its letter spacing, or alike in the text before. All in letter sizes. The gaps that
 * stay are handed on with the text.
 */
export function lettersOf(item) {
  const { str, gaps = [], spacingSet, spacingBefore } = item;
  item.gaps = [];
  const withinWords = gaps.filter(({ isBlank }) => !isBlank);
  // Letters that touch are not noted.
  const touching = Math.max(0, str.filter((letter) => letter !== ' ').length - 1 - gaps.length);
  const widths = [...withinWords.map(({ width }) => width), ...Array(touching).fill(0)].sort((a, b) => a - b);
  const spacing = widths[widths.length >> 1] ?? 0;
  const isLong = widths.length > 2;
  const isKnown = [spacingSet, spacingBefore].some((known) => Math.abs(known - spacing) < 0.02);
  const isSpaced = spacing > 0.06 && (isKnown || (isLong && spacing < 0.2));
  if (isSpaced || isLong) item.spacingBefore = isSpaced ? spacing : 0;
  item.spacing = isSpaced ? spacing * item.unit : 0;
  const leftOut = new Set(withinWords.flatMap(({ at, width }) => (isSpaced && width < spacing + 0.1 ? at : [])));
  const isLeft = (letter, at) => letter !== ' ' || !leftOut.has(at);
  // Letters that are spaced by placing each say nothing of the words.
  const areLettersApart = gaps.some(({ at, isApart }) => isApart && leftOut.has(at));
  item.gapsLeft = gaps
    .filter(({ at }) => str[at] === ' ' && at < str.length - 1 && !leftOut.has(at))
    .map(({ isApart, ...gap }) => ({ ...gap, isApart: isApart && !areLettersApart }))
    .map(({ at, from, to, isBlank, isApart }) => {
      const blank = str.slice(0, at).filter((letter, i) => letter === ' ' && isLeft(letter, i)).length;
      return { blank, from, to, isBlank, isApart };
    });
  return str.filter(isLeft);
}

/** What the worker hands on with a text beyond what it does by itself. */
export const notesOn = ({ isRecognised, isHidden, spacing, gapsLeft }, direction) => ({
  isRecognised,
  isHidden,
  spacing,
  gaps: direction === 'ltr' ? gapsLeft : [],
});

wrap(TextState, 'translateTextMatrix', function (move) {
  move();
  this.pen = this.textMatrix.slice(4);
});
