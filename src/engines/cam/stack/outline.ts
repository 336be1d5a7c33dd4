import { type Box, emptyBox, includeBox } from '#core/geometry';
import { commandBox } from '../geometry/aperture-shape';
import { boxInInches } from '../geometry/bounds';
import type { CAMLayerEntry } from './entries';

/** Of the whole drawing. Lettering is made of shorter strokes, and so are the corners, which reach no further. */
const LEAST_SIDE_SHARE = 0.05;

const longerSide = ({ minX, minY, maxX, maxY }: Box): number => Math.max(maxX - minX, maxY - minY);

function boxAround(boxes: readonly Box[]): Box {
  const around = emptyBox();
  for (const box of boxes) includeBox(around, box);
  return around;
}

/** The edges of the board in inches, without the notes beside them. Nothing when no layer shows the outline. */
export function outlineBounds(layers: readonly CAMLayerEntry[]): Box | undefined {
  const outline = layers.find(({ layerMeta, parsedGbr }) => layerMeta.code === 'GKO' && parsedGbr?.commands.length);
  if (!outline?.parsedGbr) return undefined;
  const lines = outline.parsedGbr.commands.map(commandBox);
  const whole = boxAround(lines);
  const sides = lines.filter((line) => longerSide(line) >= LEAST_SIDE_SHARE * longerSide(whole));
  return boxInInches(sides.length > 0 ? boxAround(sides) : whole, outline.parsedGbr);
}
