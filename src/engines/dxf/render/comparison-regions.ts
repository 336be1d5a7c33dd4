/*
 * Turns the changed entities of one side into rectangles on the canvas, each with the details that
 * describe its entity. The stepped boxes of an entity decide its rectangle; without any, its
 * padded world box does. `worldBox` itself stays in drawing units.
 */
import { type Box, boxToRect, emptyBox, includeBox, padBox, type Rect, rectToBox } from '#core/geometry';
import { type Matrix, transformBox, transformPoint } from '#core/matrix';
import { MM_PER_INCH } from '#core/numbers';
import { describeDXFEntity } from '../compare/describe';
import { computeStandaloneEntityBBox } from '../compare/standalone-box';
import { computeSteppedDiffBoxes, type SteppedBoxOptions, type SteppedDiffBox } from '../compare/stepped-boxes';
import type { DXFParser } from '../model/drawing';
import type { DXFEntity, EntityType } from '../model/entities';

/** One changed entity, in whole canvas pixels. */
export interface DXFComparisonRegion extends Rect {
  /**
   * Empty when no stepped boxes came out; the rectangle itself then serves as the outline.
   */
  subBoxes: SteppedDiffBox[];
  boxSizeMils: number;
  kind: 'r' | 'a';
  type: 'removed' | 'added';
  /** Stand in for the pixel counts of a raster difference. */
  sa: number;
  sb: number;
  dpi: number;
  dxfEntity: DXFEntity;
  dxfLayer: string;
  dxfType: EntityType;
  dxfSummary: string;
  worldBox: Box;
}

export interface RegionLayout extends SteppedBoxOptions {
  /** From Rev A's frame to the canvas. */
  matrix: Matrix;
  scale: number;
  boxSizeMils: number;
}

const NOMINAL_PIXEL_COUNT = 120;
const KINDS = {
  removed: { kind: 'r', sa: NOMINAL_PIXEL_COUNT, sb: 0 },
  added: { kind: 'a', sa: 0, sb: NOMINAL_PIXEL_COUNT },
} as const;
/** Pixels. */
const MARGIN_WITHOUT_BOXES = 3;

function rectAround(subBoxes: readonly SteppedDiffBox[]): Rect {
  const box = emptyBox();
  for (const subBox of subBoxes) includeBox(box, rectToBox(subBox));
  const { x, y, w, h } = boxToRect(box);
  return { x: Math.floor(x), y: Math.floor(y), w: Math.ceil(w), h: Math.ceil(h) };
}

/**
 * A flat line at pixel y 80 becomes y 77 with height 6. A corner left of or above the canvas is
 * moved to 0, while the size stays as it was.
 */
function rectOnCanvas(worldBox: Box, matrix: Matrix): Rect {
  const { x, y, w, h } = boxToRect(padBox(transformBox(matrix, worldBox), MARGIN_WITHOUT_BOXES));
  return { x: Math.max(0, Math.round(x)), y: Math.max(0, Math.round(y)), w: Math.round(w), h: Math.round(h) };
}

export function regionsOf(
  entities: readonly DXFEntity[],
  type: DXFComparisonRegion['type'],
  drawing: DXFParser | null | undefined,
  layout: RegionLayout,
): DXFComparisonRegion[] {
  const { matrix, scale, boxSizeMils } = layout;
  return entities.flatMap((entity) => {
    // `_diffBBox` wins over `_bbox`, and a box is computed only when the entity carries neither.
    const worldBox = entity._diffBBox ?? entity._bbox ?? computeStandaloneEntityBBox(entity, drawing);
    // An entity without a finite box gets no region, so the result can be shorter than `entities`.
    if (!Number.isFinite(worldBox.minX)) return [];
    const subBoxes = computeSteppedDiffBoxes(entity, (x, y) => transformPoint(matrix, { x, y }), layout);
    return {
      ...(subBoxes.length > 0 ? rectAround(subBoxes) : rectOnCanvas(worldBox, matrix)),
      ...KINDS[type],
      subBoxes,
      boxSizeMils,
      type,
      dpi: scale * MM_PER_INCH,
      dxfEntity: entity,
      dxfLayer: entity.layer || '0',
      dxfType: entity.type,
      dxfSummary: entity._summary ?? describeDXFEntity(entity),
      worldBox,
    };
  });
}
