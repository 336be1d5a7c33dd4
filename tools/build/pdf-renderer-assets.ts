import { readdirSync, readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const PACKAGE = new URL('../../node_modules/pdfjs-dist/', import.meta.url);
const FOLDERS = ['cmaps', 'iccs', 'standard_fonts', 'wasm'];

const IMAGE_METHOD = 'async buildPaintImageXObject(';

/**
 * The worker files most images that it cannot decode as null, which `undrawnOn` finds. Of a stencil mask or a
 * small inline image it leaves no trace, and it has no option or event for them. This has them filed in the same way.
 */
const REPORTING_METHOD = `/* Changed for Orvane Pro: reports every image that is left out. */
${IMAGE_METHOD}job) {
  if (isCutShort(job.image)) this._sendImgData('short_' + this.idFactory.createObjId(), null);
  const before = job.operatorList.totalLength;
  let isLost = true;
  try {
    await this.buildImageOperators(job);
    isLost = job.isInline && job.operatorList.totalLength === before;
  } finally {
    if (isLost) this._sendImgData('lost_' + this.idFactory.createObjId(), null);
  }
}
async buildImageOperators(`;

/**
 * A scan that is cut short is drawn as far as it goes, and the rest is left blank or grey. A JPEG ends with a marker of its
 * own. Fax data should, but need not: without one its rows are counted.
 */
const CUT_SHORT_FUNCTION = `
function isCutShort(image) {
  if (image instanceof JpegStream) {
    const { bytes } = image;
    for (let at = bytes.length - 2; at >= 0; at--) {
      if (bytes[at] === 0xff && bytes[at + 1] === 0xd9) return false;
      if (bytes[at] === 0xff && bytes[at + 1] === 0xda) return true;
    }
  }
  if (image instanceof CCITTFaxStream) {
    const { bytes, dict, params } = image;
    const tail = [...bytes.subarray(-16)].map((byte) => byte.toString(2).padStart(8, '0')).join('');
    if (/(0{11}1){2}/.test(tail)) return false;
    let [at, count] = [0, 0];
    const decoder = new CCITTFaxDecoder({ next: () => bytes[at++] ?? -1 }, params);
    const expected = ((params.Columns + 7) >> 3) * dict.get('H', 'Height');
    while (count < expected && decoder.readNextChar() !== -1) count++;
    // The last row may be missing for the want of a few bits.
    return count < 0.995 * expected;
  }
  return false;
}
`;

/** Where `f` builds the operators of what a page draws by name, and where `b` begins with those of the page itself. */
const DRAWN_OBJECT_READ = 's=c.fetch(s)}if(!(s instanceof BaseStream))';
const DRAWN_OBJECT_CHECKED = `${DRAWN_OBJECT_READ}reportMissing(f);if(!(s instanceof BaseStream))`;
const CONTENT_READ = 'const q=Promise.all([p,g]).then(async([i])=>{';
const CONTENT_CHECKED = `${CONTENT_READ}if(lacksContent(this))reportMissing(b);`;

/** A reference to an object that the file does not hold is no error by the standard, and the worker draws on without it. */
const MISSING_FUNCTIONS = `
function reportMissing(evaluator) {
  evaluator._sendImgData('missing_' + evaluator.idFactory.createObjId(), null);
}
function lacksContent({ pageDict, content }) {
  return pageDict.has('Contents') && [content].flat().some((part) => !(part instanceof BaseStream));
}
`;

const FORM_METHOD = 'async buildFormXObject(';
const TEXT_METHOD = 'async getTextContent({stream:';

/** Past so many operations on a page no further form is drawn, and past so many forms the text of no further one is read. */
const MOST_OPERATIONS = 3_000_000;
const MOST_TEXT_FORMS = 100_000;

/**
 * Forms that draw forms that draw forms make a page of a few kilobytes go on until the memory is full. This leaves out
 * the forms that come too late, and files that as `endless`.
 */
const BOUNDED_FORM_METHOD = `${FORM_METHOD}resources, form, mask, operatorList, ...others) {
  if (operatorList.totalLength < ${MOST_OPERATIONS}) {
    return this.buildFormContent(resources, form, mask, operatorList, ...others);
  }
  if (!this.isEndless) this._sendImgData('endless_' + this.idFactory.createObjId(), null);
  this.isEndless = true;
}
async buildFormContent(`;

const BOUNDED_TEXT_METHOD = `async getTextContent(request) {
  this.textCount = (this.textCount ?? 0) + 1;
  if (this.textCount <= ${MOST_TEXT_FORMS}) await this.readTextContent(request);
}
async readTextContent({stream:`;

/** Where the worker packs the path `e`, which the box `t` is around. */
const PACKED_PATH = '[new Float32Array(e)],t.slice()]';
const PACKED_DOT = '[withWidth(r,withLength(new Float32Array(e),t),t,w.state.ctm)],t.slice()]';

/** Where it has moved the packed path `f` of the operation `o` to its place on the page, and its box `c` too. */
const PLACED_PATH = 'Util.applyTransformToBezier(f,l,e);e+=6}';
const PLACED_DOT = `${PLACED_PATH}o[1][0]=withLength(f,c)`;

/**
 * A line of no length with round ends is a dot, as CAD programs write decimal points and dotted lines. A canvas leaves
 * out any path whose box is a single point, or less than a millionth wide, so the dot gets the least length that is more
 * and that its packed coordinates can hold.
 */
const DOT_FUNCTION = `
function withLength(path, [minX, minY, maxX, maxY]) {
  const [MOVE, LINE] = [0, 1];
  if (minX !== maxX || minY !== maxY) return path;
  // Each move takes three places, so the first code of another kind stands at such a step too.
  if (path.every((code, at) => at % 3 !== 0 || code === MOVE)) return path;
  return new Float32Array([MOVE, minX, minY, LINE, minX + Math.max(8, Math.abs(minX)) / 2 ** 21, minY]);
}
`;

/**
 * A canvas leaves out a filled shape without any width or height, which is to be drawn as the thinnest line. That is made
 * a quarter of a point wide. 22 and 23 are the operations that only fill.
 */
const HAIRLINE_FUNCTION = `
function withWidth(operation, path, [minX, minY, maxX, maxY], [a, b, c, d]) {
  const [MOVE, LINE] = [0, 1];
  if (![22, 23].includes(operation) || (minX === maxX) === (minY === maxY)) return path;
  const reach = 0.125 / Math.sqrt(Math.abs(a * d - b * c));
  const [x, y] = minX === maxX ? [reach, 0] : [0, reach];
  const [left, right, bottom, top] = [minX - x, maxX + x, minY - y, maxY + y];
  return new Float32Array([MOVE, left, bottom, LINE, right, bottom, LINE, right, top, LINE, left, top]);
}
`;

const LETTERS_PREPARED = 'PartialEvaluator.buildFontPaths(n,a,this.handler,this.options)}return a}';
/** Letters can cut out what is drawn behind them, but their shapes are known only from a font in the file. */
const LETTERS_CHECKED = `PartialEvaluator.buildFontPaths(n,a,this.handler,this.options)}else if(t.textRenderingMode&C)this._sendImgData('cutout_'+this.idFactory.createObjId(),null);return a}`;

const PREDICTOR_CLASS = 'class PredictorStream extends DecodeStream{';

/**
 * The worker has the browser inflate an image, many times faster than its own script does, but not where each row is
 * given by its difference from the last, as in every PNG.
 */
const FAST_PREDICTOR_CLASS = `${PREDICTOR_CLASS}
async getImageData(length) {
  if (this.bufferLength === 0 && this.stream instanceof FlateStream) {
    const rows = await this.stream.asyncGetBytes();
    if (rows) this.stream = new Stream(rows);
  }
  return super.getImageData(length);
}
`;

const PEN_MOVED = 'n[5]=n[1]*e+n[3]*t+n[5]}translateTextLineMatrix';
const PEN_NOTED = 'n[5]=n[1]*e+n[3]*t+n[5];this.pen=n.slice(4)}translateTextLineMatrix';
const SPACING_SET = 'O.charSpacing=j[0];break;';
/** 38 sets how letters are painted, and 3 is not at all. */
const HIDING_SET = `${SPACING_SET}case 38:O.isHidden=j[0]===3;break;`;
const BLANK_READ = 'saveLastChar(" ");continue}';
const BLANK_COUNTED = 'saveLastChar(" ");w.blanks=(w.blanks??0)+1;continue}';
const LETTER_READ = 'if(!l.isZeroWidthDiacritic&&!compareWithLastPosition(m)){';
const LETTER_CUT_OFF = `if(startsCell(w,O,r.length))flushTextContentItem();${LETTER_READ}`;

/**
 * Some programs write their texts upside down, with a negative font size. The worker adds up such a text backwards, but
 * its blanks forwards. A width has no direction, and neither have the gaps that it is compared with.
 */
const SIZE_TAKEN = 'const{fontSize:s}=O;';
const SIZE_WITHOUT_SIGN = 'const s=Math.abs(O.fontSize);';
const LETTER_ADDED = 'd.width+=m';
const LETTER_WITHOUT_SIGN = 'd.width+=Math.abs(m)';

/**
 * The worker joins all letters on a line that are less than about a letter apart, and so the cells of a narrow table.
 * This parts them where several blanks stand between them, except after a sentence, and where a plotter has placed its
 * hidden labels one by one. A plotter that places its words so writes the blanks between them too. Recognised words are
 * stretched one by one. `length` is that of the string that is being read.
 */
const CELL_FUNCTION = `
function startsCell(item, { textMatrix, font, fontSize, pen, isHidden }, length) {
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
`;

const LETTERS_TAKEN = 'const r=n.charsToGlyphs(e),s=';
const DRAWN_WORD_TAKEN = 'const r=asDrawn(n,n.charsToGlyphs(e)),s=';

/**
 * Over a scan some recognisers write each word in a font without glyphs, with a blank behind it, and stretch both together
 * to the width of the drawn word. There all are equally wide, and the letters take the room of the blank. Hebrew and Arabic
 * letters come in the order of reading, and the worker turns them round, as drawn ones come from left to right.
 */
const RECOGNISED_WORD_FUNCTION = `
const isWithoutGlyphs = ({ name }) => /glyphless/i.test(name);
function asDrawn(font, glyphs) {
  const letters = glyphs.length - 1;
  if (letters < 1 || glyphs[letters].unicode !== ' ' || !isWithoutGlyphs(font)) return glyphs;
  const word = glyphs.slice(0, letters);
  if (word.some(({ unicode }) => /[\\u0590-\\u08ff]/.test(unicode))) word.reverse();
  const widthOf = ({ width }, at) => (at < letters ? (width * glyphs.length) / letters : 0);
  return [...word, glyphs[letters]].map((glyph, at) => Object.create(glyph, { width: { value: widthOf(glyph, at) } }));
}
`;

const BACKWARDS = 'resetLastChars();flushTextContentItem();return!0}const h=';
const TOUCHING = 'o<=c*w.notASpace&&resetLastChars();';
/** Recognised words may touch or overlap, and still have a blank between them. */
const BACKWARDS_AFTER_BLANK = `if(isWithoutGlyphs(O.font)&&shouldAddWhitepsace())pushWhitespace({});${BACKWARDS}`;
const TOUCHING_AFTER_BLANK = `isWithoutGlyphs(O.font)||${TOUCHING}`;

const STRING_READ = 'function buildTextContentItem({chars:e,extraSpacing:t}){';
/** Numbers between the strings of one operation move the pen, so that its next string is not set apart. */
const STRING_PLACED = `function buildTextContentItem(string){noteStart(w,getCurrentTextTransform());readString(string);w.pen=getCurrentTextTransform();w.isRecognised=isWithoutGlyphs(O.font);w.isHidden=O.isHidden}
function readString({chars:e,extraSpacing:t}){`;

const GAP_MEASURED = 'c=Math.sign(w.width||w.totalWidth);';
const GAP_NOTED = `${GAP_MEASURED}noteGap(w,O,o);`;
const TEXT_JOINED = 'function runBidiTransform(e){let t=e.str.join("");';
const SPACED_LETTERS_JOINED = 'function runBidiTransform(e){let t=lettersOf(e).join("");';
const TEXT_GIVEN = 'return{str:n.str,dir:n.dir,width:Math.abs(e.totalWidth),';
const SPACING_GIVEN = `${TEXT_GIVEN}isRecognised:e.isRecognised,isHidden:e.isHidden,spacing:e.spacing,gaps:n.dir==='ltr'?e.gapsLeft:[],`;

/**
 * The worker puts a blank wherever two letters are a tenth of their size apart, and so between all letters of a text that
 * is set wider. This leaves such blanks out: most gaps of the text are alike, and those between its words are wider, or
 * have a blank in the file. Single letters may also be column numbers or the like, so the gaps of a short text, or wide
 * ones, must be what the file gives as its letter spacing, or alike in the text before. All in letter sizes.
 *
 * The gaps that stay are handed on with the text. A string that begins away from the end of the last one is apart: it may
 * be the next cell of a table.
 */
const SPACING_FUNCTIONS = `
function noteStart(item, [a, b, c, d, x, y]) {
  const { pen, blanks } = item;
  if (!pen || blanks > 0) return;
  const jump = ((x - pen[4]) * a + (y - pen[5]) * b) / Math.hypot(a, b) / Math.hypot(c, d);
  if (jump > 0.1) item.isApart = true;
}
function noteGap(item, { charSpacing, textHScale, fontSize }, gap) {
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
function lettersOf(item) {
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
`;

const TRANSFERS_LISTED = 'const e=[],{fnArray:t,argsArray:n,length:a}=this;';
const PATHS_JOINED = 'const{fnArray:t,argsArray:n,length:a}=this,e=joinPaths(n.slice(0,a).filter((_,r)=>t[r]===Kt));';
const PATH_TRANSFERRED = 'case Kt:{const[,[t],a]=n[r];t&&e.push(t.buffer,a.buffer);break}';

/**
 * The worker hands over the memory of each path and of its box by itself, which for a drawing's short lines takes longer
 * than to read and draw them. This puts those that go together into one piece of memory.
 */
const JOINING_FUNCTION = `
function joinPaths(operations) {
  const drawn = operations.filter(([, [path]]) => path);
  const all = new Float32Array(drawn.reduce((sum, [, [path], box]) => sum + path.length + box.length, 0));
  let end = 0;
  const place = (numbers) => {
    all.set(numbers, end);
    return all.subarray(end, (end += numbers.length));
  };
  for (const operation of drawn) {
    operation[1][0] = place(operation[1][0]);
    operation[2] = place(operation[2]);
  }
  return end > 0 ? [all.buffer] : [];
}
`;

/** The worker reads some signs as others that look alike, and so a micro sign as a Greek letter, which nobody types. */
const ALIKE_SIGNS = '[\\u00a0\\u00b5';
const OTHER_ALIKE_SIGNS = '[\\u00a0';

function workerSource(): string {
  let source = readFileSync(new URL('legacy/build/pdf.worker.min.mjs', PACKAGE), 'utf8');
  for (const [method, changed] of [
    [IMAGE_METHOD, REPORTING_METHOD],
    [DRAWN_OBJECT_READ, DRAWN_OBJECT_CHECKED],
    [CONTENT_READ, CONTENT_CHECKED],
    [FORM_METHOD, BOUNDED_FORM_METHOD],
    [TEXT_METHOD, BOUNDED_TEXT_METHOD],
    [PACKED_PATH, PACKED_DOT],
    [PLACED_PATH, PLACED_DOT],
    [LETTERS_PREPARED, LETTERS_CHECKED],
    [PREDICTOR_CLASS, FAST_PREDICTOR_CLASS],
    [PEN_MOVED, PEN_NOTED],
    [SPACING_SET, HIDING_SET],
    [BLANK_READ, BLANK_COUNTED],
    [LETTER_READ, LETTER_CUT_OFF],
    [SIZE_TAKEN, SIZE_WITHOUT_SIGN],
    [LETTER_ADDED, LETTER_WITHOUT_SIGN],
    [LETTERS_TAKEN, DRAWN_WORD_TAKEN],
    [BACKWARDS, BACKWARDS_AFTER_BLANK],
    [TOUCHING, TOUCHING_AFTER_BLANK],
    [STRING_READ, STRING_PLACED],
    [GAP_MEASURED, GAP_NOTED],
    [TEXT_JOINED, SPACED_LETTERS_JOINED],
    [TEXT_GIVEN, SPACING_GIVEN],
    [ALIKE_SIGNS, OTHER_ALIKE_SIGNS],
    [TRANSFERS_LISTED, PATHS_JOINED],
    [PATH_TRANSFERRED, ''],
  ]) {
    const parts = source.split(method);
    if (parts.length !== 2) throw new Error(`The PDF renderer has changed: it has no single "${method}".`);
    source = parts.join(changed);
  }
  return [
    source,
    CUT_SHORT_FUNCTION,
    MISSING_FUNCTIONS,
    DOT_FUNCTION,
    HAIRLINE_FUNCTION,
    CELL_FUNCTION,
    RECOGNISED_WORD_FUNCTION,
    SPACING_FUNCTIONS,
    JOINING_FUNCTION,
  ].join('');
}

type Asset = [path: string, read: () => string | Uint8Array];

/** The files the PDF renderer fetches for itself, by the path under which the page serves them. */
function assets(): Map<Asset[0], Asset[1]> {
  const paths = FOLDERS.flatMap((folder) => readdirSync(new URL(folder, PACKAGE)).map((file) => `${folder}/${file}`));
  return new Map([
    ['pdfjs/pdf.worker.min.mjs', workerSource],
    ...paths.map((path): Asset => [`pdfjs/${path}`, () => readFileSync(new URL(path, PACKAGE))]),
  ]);
}

/** Bundles the renderer's worker, character maps, fonts and decoders, so that nothing is fetched at run time. */
export function pdfRendererAssets(): Plugin {
  return {
    name: 'pdf-renderer-assets',
    configureServer(server) {
      const served = assets();
      server.middlewares.use((request, response, next) => {
        const path = request.url?.slice(1) ?? '';
        const read = served.get(path);
        if (!read) return next();
        if (path.endsWith('js')) response.setHeader('Content-Type', 'text/javascript');
        response.end(read());
      });
    },
    generateBundle() {
      for (const [fileName, read] of assets()) this.emitFile({ type: 'asset', fileName, source: read() });
    },
  };
}
