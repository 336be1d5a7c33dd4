// @ts-nocheck
/**
 * What the PDF renderer leaves out or draws wrongly. This is joined to the end of its worker, so the worker's own classes
 * are in reach, and their methods are wrapped by name. The exported functions are called from the places in `anchors.ts`.
 */

/** Limits for a page of a few kilobytes whose forms draw each other until the memory is full. */
export const limits = {
  /** Past so many operations on a page no further form is drawn, */
  operations: 3_000_000,
  /** and past so many forms the text of no further one is read. */
  textForms: 100_000,
};

/** Hands each call of a method to `change`: what the method does by itself, and the arguments. */
function wrap({ prototype }, method, change) {
  const original = prototype[method];
  if (typeof original !== 'function') throw new Error(`The PDF renderer has no ${method} any more.`);
  prototype[method] = function (...args) {
    return change.call(this, () => original.apply(this, args), ...args);
  };
}

/** Files a mark among the objects of the page, where `undrawnOn` and `lackOn` find it. */
function mark(evaluator, what) {
  evaluator._sendImgData(`${what}_${evaluator.idFactory.createObjId()}`, null);
}

/** The worker files most images that it cannot decode as null, but leaves no trace of a mask or a small inline image. */
wrap(PartialEvaluator, 'buildPaintImageXObject', async function (build, { image, isInline, operatorList }) {
  if (await isCutShort(image)) mark(this, 'short');
  const before = operatorList.length;
  let isLost = true;
  try {
    await build();
    isLost = isInline && operatorList.length === before;
  } finally {
    if (isLost) mark(this, 'lost');
  }
});

/** A scan that is cut short is drawn as far as it goes, and the rest is left blank or grey. */
async function isCutShort(image) {
  if (image instanceof JpegStream) return isJpegCutShort(image.bytes);
  return image instanceof CCITTFaxStream && isFaxCutShort(image);
}

/** The data of a JPEG ends with a marker of its own. */
function isJpegCutShort(bytes) {
  for (let at = bytes.length - 2; at >= 0; at--) {
    if (bytes[at] === 0xff && bytes[at + 1] === 0xd9) return false;
    if (bytes[at] === 0xff && bytes[at + 1] === 0xda) return true;
  }
  return false;
}

/**
 * Fax data should end with a marker too, but need not. Without one it is read for black and for white ink: rows that are
 * the same both times were not in it. The last row may be missing for the want of a few bits.
 */
async function isFaxCutShort({ bytes, dict, params }) {
  const tail = [...bytes.subarray(-16)].map((byte) => byte.toString(2).padStart(8, '0')).join('');
  if (/(0{11}1){2}/.test(tail)) return false;
  const read = async (BlackIs1) => {
    const [width, height] = [dict.get('W', 'Width'), dict.get('H', 'Height')];
    const rows = await JBig2CCITTFaxImage.instance.decode(bytes, width, height, null, { ...params, BlackIs1 });
    return rows.slice(-Math.ceil(rows.length / 200));
  };
  const [black, white] = [await read(true), await read(false)];
  return black.every((byte, at) => byte === white[at]);
}

/** Compressed data that breaks off is read as far as it goes, and an image would have its rest blank without a word. */
for (const kind of [DecodeStream, FlateStream]) {
  wrap(kind, 'getImageData', async function (read, length) {
    const bytes = await read();
    const isBroken = this.isBroken || this.stream?.isBroken;
    if (isBroken && bytes.length < length) throw new FormatError('The data of the image breaks off.');
    return bytes;
  });
}

/** A reference to an object that the file does not hold is no error by the standard, and the worker draws on without it. */
export function noteLeftOut(evaluator, reason) {
  if (String(reason).includes('should be a stream')) mark(evaluator, 'missing');
}

wrap(Page, 'getOperatorList', async function (read, { handler, pageIndex = this.pageIndex, pageProxyId = pageIndex }) {
  const parts = this.pageDict.has('Contents') ? [this.content].flat() : [];
  if (parts.some((part) => !(part instanceof BaseStream))) {
    handler.send('obj', [`missing_${this._localIdFactory.createObjId()}`, pageProxyId, 'Image', null]);
  }
  return read();
});

/** Letters can cut out what is drawn behind them, but their shapes are known only from a font in the file. */
wrap(PartialEvaluator, 'handleText', function (read, _, { font, textRenderingMode }) {
  if (!font.data && textRenderingMode & TextRenderingMode.ADD_TO_PATH_FLAG) mark(this, 'cutout');
  return read();
});

wrap(
  PartialEvaluator,
  'buildFormXObject',
  async function (build, _resources, _form, _mask, { handedOver = 0, length }) {
    if (handedOver + length < limits.operations) return build();
    if (!this.isEndless) mark(this, 'endless');
    this.isEndless = true;
  },
);

wrap(PartialEvaluator, 'getTextContent', async function (read) {
  this.textForms = (this.textForms ?? 0) + 1;
  if (this.textForms <= limits.textForms) await read();
});

wrap(OperatorList, 'flush', function (send) {
  this.handedOver = (this.handedOver ?? 0) + this.length;
  return send();
});

/**
 * The path of an operation, with an extent that a canvas draws. It leaves out a filled shape without any width or height,
 * which is to be drawn as the thinnest line and is made a quarter of a point wide. And it leaves out a line of no length,
 * which with round ends is a dot, as CAD programs write decimal points and dotted lines.
 */
export function withExtent(operation, path, [minX, minY, maxX, maxY], [a, b, c, d]) {
  const [isUpright, isLevel] = [minX === maxX, minY === maxY];
  if (!isUpright && !isLevel) return new Float32Array(path);
  const { moveTo, lineTo } = DrawOPS;
  const point = 1 / Math.sqrt(Math.abs(a * d - b * c));
  if (isUpright && isLevel) {
    // Each move takes three places, so the first code of another kind stands at such a step too.
    if (path.every((code, at) => at % 3 !== 0 || code === moveTo)) return new Float32Array(path);
    // A canvas needs a millionth, and packed coordinates must still tell the ends apart where the dot is moved to.
    const length = Math.max(point / 256, Math.max(8, Math.abs(minX)) / 2 ** 21);
    return new Float32Array([moveTo, minX, minY, lineTo, minX + length, minY]);
  }
  if (operation !== OPS.fill && operation !== OPS.eoFill) return new Float32Array(path);
  const [x, y] = isUpright ? [point / 8, 0] : [0, point / 8];
  const [left, right, bottom, top] = [minX - x, maxX + x, minY - y, maxY + y];
  return new Float32Array([moveTo, left, bottom, lineTo, right, bottom, lineTo, right, top, lineTo, left, top]);
}

/**
 * The worker hands over the memory of each path and of its box by itself, which for a drawing's short lines takes longer
 * than to read and draw them. This puts those that go together into one piece of memory.
 */
function joinPaths({ fnArray, argsArray }) {
  const paths = argsArray.filter((args, at) => fnArray[at] === OPS.constructPath && args[1][0]);
  const all = new Float32Array(paths.reduce((sum, [, [path], box]) => sum + path.length + box.length, 0));
  let end = 0;
  const place = (numbers) => {
    all.set(numbers, end);
    end += numbers.length;
    return all.subarray(end - numbers.length, end);
  };
  for (const args of paths) {
    args[1][0] = place(args[1][0]);
    args[2] = place(args[2]);
  }
}

const { get: listTransfers } = Object.getOwnPropertyDescriptor(OperatorList.prototype, '_transfers');
Object.defineProperty(OperatorList.prototype, '_transfers', {
  get() {
    joinPaths(this);
    return [...new Set(listTransfers.call(this))];
  },
});
