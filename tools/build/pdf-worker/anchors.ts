/** A place in the readable source of the PDF renderer's worker, and what stands there instead. */
type Anchor = [found: string, changed: string];

const before = (found: string, code: string): Anchor => [found, `${code} ${found}`];
const after = (found: string, code: string): Anchor => [found, `${found} ${code}`];

const MISSING_PAGE = 'new FormatError("It is missing from the file.")';

/** The places inside long functions that no wrapper reaches: a page that the file does not hold keeps its number, */
const PAGES: Anchor[] = [
  after(
    'if (!(currentNode instanceof Dict)) {',
    `if (currentPageIndex++ !== pageIndex) continue; throw ${MISSING_PAGE};`,
  ),
  [
    'addPageError(new FormatError("Page dictionary kid reference points to wrong type of object."));\n        break;',
    `addPageError(${MISSING_PAGE}); queueItem.posInKids++; continue;`,
  ],
];

/** what `drawing.js` needs, */
const DRAWING: Anchor[] = [
  before('warn(`getOperatorList - ignoring XObject:', 'noteLeftOut(self, reason);'),
  ['new Float32Array(pathBuffer)', 'withExtent(fn, pathBuffer, pathMinMax, stateManager.state.ctm)'],
  ['info(ex.message);\n      this.eof = true;', 'this.isBroken = true; this.eof = true;'],
];

/** and what `text.js` does. */
const TEXT: Anchor[] = [
  // The page would be told nothing else of a font that shows whether it is bold, slanted or a typewriter's.
  [
    'extra: this.fontExtraProperties ? this.#getExportData(EXPORT_DATA_EXTRA_PROPERTIES) : undefined',
    'extra: { name: this.name }',
  ],

  after(
    'textState.charSpacing = args[0];',
    'break; case OPS.setTextRenderingMode: textState.isHidden = args[0] === TextRenderingMode.INVISIBLE;',
  ),
  after('saveLastChar(" ");', 'textContentItem.blanks = (textContentItem.blanks ?? 0) + 1;'),
  before(
    'if (!category.isZeroWidthDiacritic && !compareWithLastPosition(scaledDim)) {',
    'if (startsCell(textContentItem, textState, glyphs.length)) flushTextContentItem();',
  ),
  [
    'const glyphs = font.charsToGlyphs(chars);\n      const scale',
    'const glyphs = asDrawn(font, font.charsToGlyphs(chars));\n      const scale',
  ],

  // Some programs write their texts upside down, with a negative font size. The worker adds up such a text backwards, but
  // its blanks forwards. A width has no direction, and neither have the gaps that it is compared with.
  ['const {\n        fontSize\n      } = textState;', 'const fontSize = Math.abs(textState.fontSize);'],
  ['textChunk.width += scaledDim;', 'textChunk.width += Math.abs(scaledDim);'],

  // Recognised words may touch or overlap, and still have a blank between them.
  before(
    'resetLastChars();\n        flushTextContentItem();\n        return true;\n      }\n      const textRiseDelta',
    'if (isWithoutGlyphs(textState.font) && shouldAddWhitepsace()) pushWhitespace({});',
  ),
  [
    'if (advanceX <= textOrientation * textContentItem.notASpace) {',
    'if (!isWithoutGlyphs(textState.font) && advanceX <= textOrientation * textContentItem.notASpace) {',
  ],

  // Numbers between the strings of one operation move the pen, so that its next string is not set apart.
  [
    'function buildTextContentItem({',
    `function buildTextContentItem(string) {
      noteStart(textContentItem, getCurrentTextTransform());
      readString(string);
      textContentItem.pen = getCurrentTextTransform();
      textContentItem.isRecognised = isWithoutGlyphs(textState.font);
      textContentItem.isHidden = textState.isHidden;
    }
    function readString({`,
  ],
  after(
    'const textOrientation = Math.sign(textContentItem.width || textContentItem.totalWidth);',
    'noteGap(textContentItem, textState, advanceX);',
  ),
  ['let text = textChunk.str.join("");', 'let text = lettersOf(textChunk).join("");'],
  after('width: Math.abs(textChunk.totalWidth),', '...notesOn(textChunk, bidiResult.dir),'),

  // A text block may end within marked content, as the drawing operations have it.
  ['textMarkedContentLevel = markedContentLevel;', ''],

  // The worker reads some signs as others that look alike, and so a micro sign as a Greek letter, which nobody types.
  ['/([\\u00a0\\u00b5', '/([\\u00a0'],
];

export const ANCHORS = [...PAGES, ...DRAWING, ...TEXT];
