/** The zone of a sheet, such as "B2", by the letters and numbers along its frame. */
import type { Point, Size } from '#core/geometry';
import { type Lettered, pointOnRun } from '#engines/pdf/text-runs';

type Axis = 'x' | 'y';

interface Label extends Point {
  readonly str: string;
  /** Its place in the alphabet, or its number. */
  readonly rank: number;
}

const LABEL = /^(?:[A-Z]|[1-9]\d?)$/;
/** Of the height of a capital, which is about 0.7 letter sizes. */
const MIDDLE = -0.35;
/** In shares of the page. */
const FRAME_WIDTH = 0.12;
const ALIGNED_WITHIN = 0.005;
/** Some frames leave out the letters I and O. */
const LONGEST_STEP = 2;
const LEAST_LABELS = 3;
/** Of the side of the page, from the first label to the last. The rows of a parts list count on as well. */
const LEAST_SPAN = 0.5;

function labelOf(text: Lettered): Label[] {
  const str = text.str.trim();
  if (!LABEL.test(str)) return [];
  const rank = /\d/.test(str) ? Number(str) : str.charCodeAt(0);
  return [{ ...pointOnRun(text, text.w / 2, MIDDLE * text.h), str, rank }];
}

const isNumber = ({ str }: Label): boolean => /\d/.test(str);

/** Whether they count on in one direction. */
function areInOrder(labels: readonly Label[]): boolean {
  const steps = labels.slice(1).map(({ rank }, i) => rank - labels[i].rank);
  return steps.every((step) => step * steps[0] > 0 && Math.abs(step) <= LONGEST_STEP);
}

/** The labels along the outermost line of the frame that has them. */
function labelsAlong(axis: Axis, labels: readonly Label[], { width, height }: Size): readonly Label[] {
  const across = axis === 'x' ? 'y' : 'x';
  const [length, depth] = axis === 'x' ? [width, height] : [height, width];
  const toEdge = (label: Label): number => Math.min(label[across], depth - label[across]) / depth;
  const outermostFirst = labels.filter((label) => toEdge(label) < FRAME_WIDTH).sort((a, b) => toEdge(a) - toEdge(b));
  for (const first of outermostFirst) {
    const line = outermostFirst
      .filter(
        (label) =>
          Math.abs(label[across] - first[across]) < ALIGNED_WITHIN * depth && isNumber(label) === isNumber(first),
      )
      .sort((a, b) => a[axis] - b[axis]);
    const span = line[line.length - 1][axis] - line[0][axis];
    if (line.length >= LEAST_LABELS && span > LEAST_SPAN * length && areInOrder(line)) return line;
  }
  return [];
}

/** Empty where the frame has no zones. */
export function zoneAt(texts: readonly Lettered[], page: Size, at: Point): string {
  const labels = texts.flatMap(labelOf);
  const nearest = (axis: Axis): Label | undefined =>
    [...labelsAlong(axis, labels, page)].sort((a, b) => Math.abs(a[axis] - at[axis]) - Math.abs(b[axis] - at[axis]))[0];
  const [column, row] = [nearest('x'), nearest('y')];
  if (!column || !row || isNumber(column) === isNumber(row)) return '';
  return isNumber(row) ? column.str + row.str : row.str + column.str;
}
