import { PDFDict, type PDFObject, type PDFPage, PDFStream, PDFString } from '@cantoo/pdf-lib';
import { type Box, boxToRect } from '#core/geometry';
import { determinant, IDENTITY, type Matrix, multiply, transformBox, transformPoint } from '#core/matrix';
import { fixed } from '#core/numbers';
import { BADGES } from '../badges';
import { movedMark } from '../covered-text';
import {
  boxNumbers,
  dictAt,
  dictsAt,
  listAt,
  numberAt,
  numbersAt,
  numbersOf,
  setEntries,
  textAt,
  valueAt,
} from '../objects';
import { prepareContent } from './as-shown';

const POINT_LISTS = ['QuadPoints', 'Vertices', 'L', 'CL'];

/** Moves a rectangle entry, if there is one. */
export function moveBox(owner: PDFDict, key: string, matrix: Matrix): void {
  const numbers = numbersAt(owner, key);
  if (numbers.length !== 4) return;
  const [minX, minY, maxX, maxY] = numbers;
  setEntries(owner, { [key]: boxNumbers(transformBox(matrix, { minX, minY, maxX, maxY })) });
}

function movedPoints(flat: readonly number[], matrix: Matrix): number[] {
  const moved: number[] = [];
  for (let at = 0; at + 1 < flat.length; at += 2) {
    const { x, y } = transformPoint(matrix, { x: flat[at], y: flat[at + 1] });
    moved.push(x, y);
  }
  return moved;
}

/** A copy of a form or a pattern, with `matrix` applied after its own; other pages may use the original. */
function movedCopy(original: PDFStream | PDFDict, matrix: Matrix): PDFObject {
  const copy = original.clone();
  const dict = copy instanceof PDFStream ? copy.dict : copy;
  const own = numbersAt(dict, 'Matrix');
  const [a, b, c, d, e, f] = own.length === 6 ? own : IDENTITY;
  setEntries(dict, { Matrix: [...multiply(matrix, [a, b, c, d, e, f])] });
  return dict.context.register(copy);
}

/** The insets of a shape within its rectangle: left, bottom, right, top. */
function movedInsets([left, bottom, right, top]: readonly number[], [scaleX, , , scaleY]: Matrix): number[] {
  const [newLeft, newRight] = (scaleX < 0 ? [right, left] : [left, right]).map((inset) => inset * Math.abs(scaleX));
  const [newBottom, newTop] = (scaleY < 0 ? [top, bottom] : [bottom, top]).map((inset) => inset * Math.abs(scaleY));
  return [newLeft, newBottom, newRight, newTop];
}

/** A dimension line stands off its points by lengths, to the left of its way if they are positive. */
function moveLeaders(line: PDFDict, matrix: Matrix): void {
  const turned = determinant(matrix);
  const scale = Math.sqrt(Math.abs(turned));
  for (const key of ['LL', 'LLE', 'LLO']) {
    const length = numberAt(line, key) * scale;
    if (length !== 0) setEntries(line, { [key]: key === 'LL' && turned < 0 ? -length : length });
  }
}

const FONT_SIZE = /-?[\d.]+(?=\s+Tf)/;

/** Other viewers letter a text box by this size when it brings no picture, and cut off what its shrunken box cannot hold. */
function scaleLettering(textBox: PDFDict, matrix: Matrix): void {
  const scale = Math.sqrt(Math.abs(determinant(matrix)));
  const defaults = textAt(textBox, 'DA');
  if (textAt(textBox, 'Subtype') !== 'FreeText' || scale === 1 || /[()\\]/.test(defaults)) return;
  const scaled = defaults.replace(FONT_SIZE, (size) => fixed(Number(size) * scale, 4));
  if (scaled !== defaults) setEntries(textBox, { DA: PDFString.of(scaled) });
}

function moveAnnotation(annotation: PDFDict, matrix: Matrix): void {
  moveBox(annotation, 'Rect', matrix);
  const lists = POINT_LISTS.filter((key) => valueAt(annotation, key));
  for (const key of lists) setEntries(annotation, { [key]: movedPoints(numbersAt(annotation, key), matrix) });
  moveLeaders(annotation, matrix);
  scaleLettering(annotation, matrix);
  const strokes = listAt(annotation, 'InkList').map((stroke) => movedPoints(numbersOf(stroke), matrix));
  if (strokes.length > 0) setEntries(annotation, { InkList: strokes });
  const insets = numbersAt(annotation, 'RD');
  if (insets.length === 4) setEntries(annotation, { RD: movedInsets(insets, matrix) });

  // An appearance is fitted to the rectangle, which scales it but cannot mirror it. Notes and stamps stay readable.
  const appearance = valueAt(dictAt(annotation, 'AP'), 'N');
  if (determinant(matrix) < 0 && lists.length + strokes.length > 0 && appearance instanceof PDFStream) {
    setEntries(annotation, { AP: annotation.context.obj({ N: movedCopy(appearance, matrix) }) });
  }
}

/** Hatches and gradients are anchored to the page, not to what they fill. */
function movePatterns({ node }: PDFPage, matrix: Matrix): void {
  const resources = node.Resources()?.clone();
  const patterns = dictAt(resources, 'Pattern')?.clone();
  if (!resources || !patterns) return;
  for (const name of patterns.keys()) {
    const pattern = patterns.lookup(name);
    if (pattern instanceof PDFStream || pattern instanceof PDFDict) patterns.set(name, movedCopy(pattern, matrix));
  }
  setEntries(resources, { Pattern: patterns });
  setEntries(node, { Resources: resources });
}

const operands = (numbers: readonly number[]): string => numbers.map((value) => fixed(value, 6)).join(' ');

function clipTo(box: Box): string {
  const { x, y, w, h } = boxToRect(box);
  return `${operands([x, y, w, h])} re W n\n`;
}

/**
 * Moves everything on a page, its annotations too, by a map of user space that scales, mirrors and shifts.
 * What lay outside `clip` stays hidden. Whatever is drawn afterwards is not moved.
 */
export function moveContent(page: PDFPage, matrix: Matrix, clip?: Box): void {
  const { context } = page.doc;
  const stream = (operators: string) => context.register(context.stream(operators));
  prepareContent(page);
  const begin = `/${movedMark(matrix)} BMC\nq\n${operands(matrix)} cm\n${clip ? clipTo(clip) : ''}`;
  page.node.wrapContentStreams(stream(begin), stream('\nQ\nEMC\n'));
  movePatterns(page, matrix);
  for (const annotation of dictsAt(page.node, 'Annots')) moveAnnotation(annotation, matrix);
  for (const badge of dictsAt(page.node, BADGES)) for (const key of ['Place', 'Reach']) moveBox(badge, key, matrix);
}
