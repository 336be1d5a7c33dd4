/** A clear feature erases only what was plotted before it, so the same features in another order are another board. */
import type { GerberCommand } from '../formats/gerber/types';
import { commandBox } from '../geometry/aperture-shape';
import { indexBoxes } from '../geometry/box-index';
import { type Patch, patchesMeet, patchesOf } from '../geometry/overlap';
import { type Frame, halfDiagonal, type Partners } from './frame';

/** The features of Rev B that follow one of the other polarity which they preceded in Rev A. */
function latecomers(commands: readonly GerberCommand[], partners: Partners): number[] {
  const furthest = { DARK: -1, CLEAR: -1 };
  const late: number[] = [];
  commands.forEach(({ polarity }, index) => {
    const before = partners[index];
    if (before < 0) return;
    if (before < furthest[polarity === 'DARK' ? 'CLEAR' : 'DARK']) late.push(index);
    furthest[polarity] = Math.max(furthest[polarity], before);
  });
  return late;
}

/** Of every dark and clear feature that overlap and have changed places, the position in Rev B of the smaller. */
export function reorderedFeatures(
  commands: readonly GerberCommand[],
  findPartners: () => Partners,
  frame: Frame,
): number[] {
  if (commands.every(({ polarity }) => polarity === 'DARK')) return [];
  const partners = findPartners();
  const late = latecomers(commands, partners);
  if (late.length === 0) return [];

  const boxes = commands.map(commandBox);
  const search = indexBoxes(boxes, (box) => box);
  const patches: Patch[][] = [];
  const patchesAt = (index: number): Patch[] => {
    patches[index] ??= patchesOf(commands[index], frame.step / frame.size(1));
    return patches[index];
  };
  const reordered = new Set<number>();
  for (const index of late) {
    for (const other of search(boxes[index])) {
      const wasLater = other < index && partners[other] > partners[index];
      const smaller = halfDiagonal(boxes[other]) < halfDiagonal(boxes[index]) ? other : index;
      if (!wasLater || commands[other].polarity === commands[index].polarity || reordered.has(smaller)) continue;
      if (patchesAt(index).some((a) => patchesAt(other).some((b) => patchesMeet(a, b)))) reordered.add(smaller);
    }
  }
  return [...reordered];
}
