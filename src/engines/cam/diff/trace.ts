/** Which changed features leave a trace in the picture. */
import { boxEncloses, emptyBox, includeBox, padBox } from '#core/geometry';
import type { GerberCommand } from '../formats/gerber/types';
import { commandBox, loadedShape } from '../geometry/aperture-shape';
import { indexBoxes } from '../geometry/box-index';
import { type Cover, coverOf, isCovered } from '../geometry/coverage';
import { exposedParts, type Patch, patchesMeet, patchesOf, patchOf } from '../geometry/overlap';
import type { Plotted, TraceTest } from './frame';

/** A hatched pour has thousands of strokes, each in reach of most others. Features under so many count as seen. */
const MOST_COVERS = 200;

const patchesInInches = ({ items, frame }: Plotted<GerberCommand>, index: number): Patch[] =>
  exposedParts(items[index], frame.step / frame.size(1)).map(({ points, radius }) =>
    patchOf(
      points.map(({ x, y }) => frame.point(x, y)),
      frame.size(radius),
    ),
  );

/** A clear feature that comes before all dark ones in its place erases nothing. */
function erasureTest({ items, frame }: Plotted<GerberCommand>): TraceTest {
  const search = indexBoxes(items, commandBox);
  const patchesAt = (index: number): Patch[] => patchesOf(items[index], frame.step / frame.size(1));
  return (index) => {
    const own = patchesAt(index);
    return search(commandBox(items[index])).some(
      (other) =>
        other < index &&
        items[other].polarity === 'DARK' &&
        patchesAt(other).some((patch) => own.some((clear) => patchesMeet(patch, clear))),
    );
  };
}

/** A dark feature shows unless its whole place is dark in the other revision too, whatever is drawn there. */
function darkeningTest(own: Plotted<GerberCommand>, other: Plotted<GerberCommand>): TraceTest {
  const boxes = other.items.map((command) => other.frame.box(commandBox(command)));
  const search = indexBoxes(boxes, (box) => box);
  const covers: Cover[][] = [];
  const coversAt = (index: number): Cover[] => {
    const command = other.items[index];
    if (command.op === 'FLASH' && loadedShape(command).parts.some(({ exposure }) => !exposure)) return [];
    covers[index] ??= patchesInInches(other, index).map(coverOf);
    return covers[index];
  };
  return (index, tolerance) => {
    const box = own.frame.box(commandBox(own.items[index]));
    const near = search(box);
    const lastClear = near.findLastIndex((position) => other.items[position].polarity === 'CLEAR');
    const over = near.slice(lastClear + 1);
    if (over.length > MOST_COVERS) return true;
    const reach = emptyBox();
    for (const position of over) includeBox(reach, boxes[position]);
    if (!boxEncloses(padBox(reach, tolerance), box)) return true;
    const under = over.flatMap(coversAt);
    const patches = patchesInInches(own, index);
    return patches.length === 0 || patches.some((patch) => !isCovered(patch, under, tolerance));
  };
}

/** What a test needs of the whole layer is made ready when the first feature asks. */
function onDemand(prepare: () => TraceTest): TraceTest {
  let test: TraceTest | undefined;
  return (index, tolerance) => {
    test ??= prepare();
    return test(index, tolerance);
  };
}

export function traceTest(own: Plotted<GerberCommand>, other: Plotted<GerberCommand>): TraceTest {
  const tests = { CLEAR: onDemand(() => erasureTest(own)), DARK: onDemand(() => darkeningTest(own, other)) };
  return (index, tolerance) => tests[own.items[index].polarity](index, tolerance);
}
