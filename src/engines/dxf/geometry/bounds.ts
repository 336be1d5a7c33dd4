import { type Box, emptyBox, includeBox } from '#core/geometry';
import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import { entityBox } from './entity-box';

/** CAD programs leave 1e20 in fields they never set. */
export const MAX_COORDINATE = 1e11;
const MIN_BOXES_TO_TRIM = 6;
/** How many times wider than the drawing a stray must make the bounds to be left out. */
const STRAY_STRETCH = 6;

const isUsable = ({ minX, minY, maxX, maxY }: Box): boolean =>
  Math.max(Math.abs(minX), Math.abs(minY), Math.abs(maxX), Math.abs(maxY)) < MAX_COORDINATE;

const spanOf = (box: Box): number => Math.max(box.maxX - box.minX, box.maxY - box.minY);

/** Only a mere dot may be left off the page: anything larger could be the very change a review is about. */
const isDot = (entity: DXFEntity, box: Box): boolean => entity.type === 'POINT' || spanOf(box) === 0;

function joined(boxes: readonly Box[], start: Box): Box {
  const box = { ...start };
  for (const other of boxes) includeBox(box, other);
  return box;
}

/** The bounds without a lone dot far from everything else, such as a point forgotten at the origin. */
function withoutStray(body: Box, dots: readonly Box[]): Box {
  const whole = joined(dots, body);
  // A stray is the outermost dot on some side.
  for (const side of ['minX', 'minY', 'maxX', 'maxY'] as const) {
    const outermost = dots.find((dot) => dot[side] === whole[side]);
    if (!outermost) continue;
    const rest = joined(
      dots.filter((dot) => dot !== outermost),
      body,
    );
    if (spanOf(whole) > STRAY_STRETCH * spanOf(rest)) return rest;
  }
  return whole;
}

/** The box of a reference depends on its block, which may have changed without it. */
const keptBox = (entity: DXFEntity): Box | undefined =>
  entity.type === 'INSERT' || entity.type === 'DIMENSION' ? undefined : entity._cachedBBox;

/** Recounts the layers, measures the entities and answers the bounds of those that plot. */
export function measureDrawing(drawing: DXFParser, keepBoxes: boolean): Box {
  for (const layer of drawing.layers.values()) layer.count = 0;
  const plots = new Map<string, boolean>();
  const body = emptyBox();
  const dots: Box[] = [];
  let measured = 0;
  for (const entity of drawing.entities) {
    const layer = drawing.layers.get(entity.layer) ?? drawing._ensureLayer(entity.layer);
    if (layer.count++ === 0) plots.set(layer.name, !drawing._isNonPlottingLayer(layer.name));
    const kept = keepBoxes ? keptBox(entity) : undefined;
    entity._cachedBBox = plots.get(layer.name) ? (kept ?? entityBox(entity, drawing)) : undefined;
    const box = entity._cachedBBox;
    if (!box || !isUsable(box)) continue;
    measured++;
    if (isDot(entity, box)) dots.push(box);
    else includeBox(body, box);
  }
  if (measured === 0) return { minX: 0, minY: 0, maxX: 100, maxY: 100 };
  return measured < MIN_BOXES_TO_TRIM ? joined(dots, body) : withoutStray(body, dots);
}
