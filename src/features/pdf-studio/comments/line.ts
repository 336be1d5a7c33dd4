/** The pictures of lines from another viewer: an arrow, a dimension line with its caption, or a polyline. */

import { PDFBool, type PDFDict, type PDFDocument, type PDFRef, rgb, StandardFonts } from '@cantoo/pdf-lib';
import { type Box, boxOfPoints, distance, padBox, toDegrees } from '#core/geometry';
import { rotation, sequence, transformBox, translation } from '#core/matrix';
import { fixed } from '#core/numbers';
import { boxNumbers, numberAt, numbersAt, setEntries, textAt, valueAt } from '#engines/pdf/objects';
import { borderOf, OPACITY, opacityOf } from './appearance';
import { drawEnds, END_REACH, operands, pathOf } from './line-ends';
import { faceFor } from './text-box';
import { formOf } from './write';

const CAPTION_SIZE = 9;
const CAPTION_MARGIN = 3;
/** Of the letters, as a share of their size. */
const DESCENT = 0.3;
/** Everything is drawn in the line's own plane, where x runs along it from its start. `ink` is red, green and blue. */
export async function drawLine(writer: PDFDocument, dict: PDFDict, ink: readonly number[]): Promise<PDFRef> {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = numbersAt(dict, 'L');
  const length = distance({ x: x1, y: y1 }, { x: x2, y: y2 });
  const width = borderOf(dict) || 1;
  /** Of a dimension line above the points that it measures between. */
  const lift = numberAt(dict, 'LL');
  const strokes = lift === 0 ? [] : [0, length].map((x) => [x, 0, x, lift + Math.sign(lift) * numberAt(dict, 'LLE')]);
  const ends = [0, length].map((x) => ({ x, y: lift }));

  const words = valueAt(dict, 'Cap') === PDFBool.True ? textAt(dict, 'Contents').split(/[\r\n]/)[0] : '';
  const { advance, draw } = await faceFor(words, await writer.embedFont(StandardFonts.Helvetica));
  const room = CAPTION_SIZE * advance(words);
  const isAbove = textAt(dict, 'CP') === 'Top';
  const gap = words && !isAbove ? room / 2 + CAPTION_MARGIN : 0;
  strokes.push([0, lift, length / 2 - gap, lift], [length / 2 + gap, lift, length, lift]);

  // A line drawn from right to left has its caption the right way up all the same.
  const way = x2 < x1 ? -1 : 1;
  const below = isAbove ? -CAPTION_MARGIN : 0.36 * CAPTION_SIZE;
  const at = [way, 0, 0, way, (length - way * room) / 2, lift - way * below];
  const caption = await draw({
    lines: [words],
    indents: [0],
    size: CAPTION_SIZE,
    ink: rgb(ink[0], ink[1], ink[2]),
    area: { minX: 0, minY: -DESCENT * CAPTION_SIZE, maxX: room, maxY: CAPTION_SIZE },
  });
  const content = [
    `/${OPACITY} gs ${operands(ink)} RG ${fixed(width, 4)} w`,
    ...strokes.map(([fromX, fromY, toX, toY]) => `${operands([fromX, fromY])} m ${operands([toX, toY])} l S`),
    ...drawEnds(dict, ends, width),
    `${operands(at)} cm`,
    ...caption.operators,
  ];

  const margin = END_REACH * width + 2 * CAPTION_SIZE;
  const box: Box = {
    minX: Math.min(0, (length - room) / 2) - margin,
    minY: Math.min(0, lift) - margin,
    maxX: Math.max(length, (length + room) / 2) + margin,
    maxY: Math.max(0, lift) + margin,
  };
  const Matrix = sequence(rotation(toDegrees(Math.atan2(y2 - y1, x2 - x1))), translation(x1, y1));
  setEntries(dict, { Rect: boxNumbers(transformBox(Matrix, box)) });
  const resources = { ...caption.Resources, ...opacityOf(dict) };
  return formOf(writer, content.join('\n'), boxNumbers(box), resources, Matrix);
}

export function drawPolyline(writer: PDFDocument, dict: PDFDict, ink: readonly number[]): PDFRef {
  const numbers = numbersAt(dict, 'Vertices');
  const path = numbers.flatMap((x, i) => (i % 2 === 0 && i + 1 < numbers.length ? { x, y: numbers[i + 1] } : []));
  const width = borderOf(dict) || 1;
  const content = [
    `/${OPACITY} gs ${operands(ink)} RG ${fixed(width, 4)} w`,
    `${pathOf(path)} S`,
    ...drawEnds(dict, path, width),
  ];
  const box = boxNumbers(padBox(boxOfPoints(path), END_REACH * width));
  setEntries(dict, { Rect: box });
  return formOf(writer, content.join('\n'), box, opacityOf(dict));
}
