import { type Box, boxSpan, emptyBox, includeBox } from '#core/geometry';
import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import { type BlockSource, type DXFBlock, type DXFLayer, isDefpointsLayer } from '../model/tables';
import { drawsSomething, entityBox, withPoints } from './entity-box';

/** CAD programs leave 1e20 in fields they never set. */
export const MAX_COORDINATE = 1e11;
const MIN_BOXES_TO_TRIM = 6;
/** How many times wider than the drawing a stray must make the bounds to be left out. */
const STRAY_STRETCH = 6;

const isUsable = ({ minX, minY, maxX, maxY }: Box): boolean =>
  Math.max(Math.abs(minX), Math.abs(minY), Math.abs(maxX), Math.abs(maxY)) < MAX_COORDINATE;

function joined(boxes: readonly Box[]): Box {
  const box = emptyBox();
  for (const other of boxes) includeBox(box, other);
  return box;
}

/**
 * The bounds without a lone dot far from everything else, such as a point forgotten at the origin. Only a mere dot may
 * be left off the page: anything larger could be the very change a review is about.
 */
function withoutStray(body: Box, dots: readonly Box[]): Box {
  const allDots = joined(dots);
  const whole = withPoints(body, allDots);
  // A stray is the outermost dot on some side.
  for (const side of ['minX', 'minY', 'maxX', 'maxY'] as const) {
    const outermost = dots.find((dot) => dot[side] === allDots[side]);
    const rest = withPoints(body, joined(dots.filter((dot) => dot !== outermost)));
    if (boxSpan(whole) > STRAY_STRETCH * boxSpan(rest)) return rest;
  }
  return whole;
}

/** The blocks without what they hold on layers that are off or frozen; nothing while every layer is shown. */
function shownBlocks(drawing: DXFParser): BlockSource | undefined {
  const layers = [...drawing.layers.values()];
  const hidden = new Set(layers.filter(({ visible, frozen }) => !visible || frozen).map(({ name }) => name));
  if ([...hidden].every(isDefpointsLayer)) return undefined;
  const shown = new Map<DXFBlock | null, DXFBlock>();
  for (const block of drawing.blockDefinitions()) {
    const { name, baseX, baseY, entities } = block;
    shown.set(block, { name, baseX, baseY, entities: entities.filter(({ layer }) => !hidden.has(layer)) });
  }
  return { _getBlock: (name) => shown.get(drawing._getBlock(name)) ?? null };
}

/** The box of a reference depends on its block, which may have changed without it. */
const needsBlock = ({ type }: DXFEntity): boolean => type === 'INSERT' || type === 'DIMENSION';

/** What an entity whose own box is `box` asks of the page. */
function inkBox(entity: DXFEntity, box: Box, shown: BlockSource | undefined): Box {
  if (entity.type === 'POINT') return { minX: entity.x, minY: entity.y, maxX: entity.x, maxY: entity.y };
  return shown && entity.type === 'INSERT' ? entityBox(entity, shown) : box;
}

interface LayerInUse {
  layer: DXFLayer;
  plots: boolean;
}

function meetLayer(drawing: DXFParser, name: string, met: Map<string, LayerInUse>): LayerInUse {
  const layer = drawing._ensureLayer(name);
  const inUse = { layer, plots: !drawing._isNonPlottingLayer(layer.name) };
  met.set(name, inUse);
  return inUse;
}

/** Recounts the layers, measures the entities and answers the bounds of those that plot. */
export function measureDrawing(drawing: DXFParser, keepBoxes: boolean): Box {
  for (const layer of drawing.layers.values()) layer.count = 0;
  const layersMet = new Map<string, LayerInUse>();
  const shown = shownBlocks(drawing);
  const body = emptyBox();
  const dots: Box[] = [];
  let measured = 0;
  for (const entity of drawing.entities) {
    const { layer, plots } = layersMet.get(entity.layer) ?? meetLayer(drawing, entity.layer, layersMet);
    layer.count++;
    const hasBlock = needsBlock(entity);
    const kept = keepBoxes && !hasBlock ? entity._cachedBBox : undefined;
    const ownBox = plots ? (kept ?? entityBox(entity, drawing)) : undefined;
    // Holding on to every box would slow reading down markedly. The others can be had later, without the drawing.
    entity._cachedBBox = keepBoxes || hasBlock ? ownBox : undefined;
    const box = ownBox && drawsSomething(entity, shown ?? drawing) && inkBox(entity, ownBox, shown);
    if (!box || !isUsable(box)) continue;
    measured++;
    if (boxSpan(box) === 0) dots.push(box);
    else includeBox(body, box);
  }
  if (measured === 0) return { minX: 0, minY: 0, maxX: 100, maxY: 100 };
  return measured < MIN_BOXES_TO_TRIM ? withPoints(body, joined(dots)) : withoutStray(body, dots);
}
