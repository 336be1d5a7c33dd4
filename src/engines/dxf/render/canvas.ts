import { type Box, clamp, normalizeDegrees, padBox, type Size } from '#core/geometry';
import { IDENTITY, invert, type Matrix, multiply, sequence, transformBox, translation } from '#core/matrix';
import { positiveOr } from '#core/numbers';
import { DXF_PAGE_MARGIN, fitToPage } from '../geometry/page-fit';
import type { DXFParser } from '../model/drawing';
import type { ComparisonMarks, DXFEntity } from '../model/entities';
import { CanvasSurface, type DrawingCanvas } from './canvas-surface';
import { CANVAS_RULES, type Easel } from './easel';
import { pageGrid } from './grid';
import { paintEntity } from './paint';
import { isLayerOn, isLightBackground, type PenSet, penFor } from './style';
import { solidPen } from './surface';
import { BlockWalker, isChangedPart, type Placement } from './walk';

export interface CanvasRenderOptions {
  /** The box that is fitted into the page; the drawing's own bounds without it. */
  sharedBounds?: Box | null;
  /** The page as displayed, after its turn; the canvas's size without them. */
  pageWidth?: number;
  pageHeight?: number;
  /** Degrees clockwise, a multiple of 90. */
  rotation?: number;
  mirrorX?: boolean;
  mirrorY?: boolean;
  /** Where the page's top left corner lies on the canvas; negative for a crop. */
  offsetX?: number;
  offsetY?: number;
  /** Applied last: a further turn, mirror or shift of the page on the canvas. */
  transform?: Matrix;
  padding?: number;
  background?: string;
  showGrid?: boolean;
  lineWidth?: number;
  /** Thickens every stroke, for a raster that will be seen much reduced. */
  strokeScale?: number;
  hiddenLayers?: ReadonlySet<string> | null;
  /** These entities are drawn last, in `diffHighlightColor`, and the others in `commonColor`. */
  diffEntityIds?: ReadonlySet<string | undefined> | null;
  diffHighlightColor?: string | null;
  commonColor?: string | null;
  /** Uses `commonColor` even when no entity is highlighted, as for the side of a pair that only lacks something. */
  alwaysCommon?: boolean;
}

const DEFAULT_BACKGROUND = '#0c1017';
/** Pixels. */
const BASE_WIDTH = { min: 0.95, max: 1.65 };
const CULLING_MARGIN = 24;
const DIMENSION_STROKE_SCALE = 0.78;
const ENTITIES_PER_STEP = 500;

/** Crowded drawings get thinner lines. */
function densityFactor(primitives: number): number {
  if (primitives > 2000) return 0.78;
  return primitives > 600 ? 0.88 : 0.96;
}

/** The unturned page, and the way from it to the canvas. */
function pageOnCanvas(canvas: Size, options: CanvasRenderOptions): { page: Size; toCanvas: Matrix } {
  const width = positiveOr(options.pageWidth, canvas.width);
  const height = positiveOr(options.pageHeight, canvas.height);
  const turn = normalizeDegrees(options.rotation || 0);
  const turns: Partial<Record<number, Matrix>> = {
    90: [0, 1, -1, 0, width, 0],
    180: [-1, 0, 0, -1, width, height],
    270: [0, -1, 1, 0, 0, height],
  };
  return {
    page: turn % 180 === 90 ? { width: height, height: width } : { width, height },
    toCanvas: sequence(
      turns[turn] ?? IDENTITY,
      options.mirrorX ? [-1, 0, 0, 1, width, 0] : IDENTITY,
      options.mirrorY ? [1, 0, 0, -1, 0, height] : IDENTITY,
      translation(options.offsetX || 0, options.offsetY || 0),
      options.transform ?? IDENTITY,
    ),
  };
}

function visibleWindow({ width, height }: Size, toCanvas: Matrix): Box {
  return transformBox(invert(toCanvas), padBox({ minX: 0, minY: 0, maxX: width, maxY: height }, CULLING_MARGIN));
}

type Draw = (entity: DXFEntity, colorOf: (placement: Placement) => string | undefined) => void;

/** Taken before the first pause, in which another comparison may rewrite them. */
const marksOf = ({ _commonSubSegments, _diffSubSegments, _diffSubIndices }: DXFEntity): ComparisonMarks => ({
  _commonSubSegments,
  _diffSubSegments,
  _diffSubIndices,
});

function* drawInPasses(entities: readonly DXFEntity[], options: CanvasRenderOptions, draw: Draw): Generator<void> {
  const changedIds = options.diffEntityIds?.size ? options.diffEntityIds : undefined;
  const highlight = options.diffHighlightColor || undefined;
  const common = ((options.alwaysCommon || (changedIds && highlight)) && options.commonColor) || undefined;
  const asCommon = () => common;
  const changed = new Map(
    entities.filter(({ _id }) => changedIds?.has(_id)).map((entity) => [entity, marksOf(entity)]),
  );
  let drawn = 0;

  for (const entity of entities) {
    const marks = changed.get(entity);
    if (marks) for (const piece of marks._commonSubSegments ?? []) draw(piece, asCommon);
    else draw(entity, asCommon);
    if (++drawn % ENTITIES_PER_STEP === 0) yield;
  }
  for (const [entity, marks] of changed) {
    const pieces = marks._commonSubSegments?.length ? marks._diffSubSegments : undefined;
    for (const part of pieces?.length ? pieces : [entity]) {
      draw(part, (placement) => (isChangedPart(marks, placement) ? highlight : common));
    }
    if (++drawn % ENTITIES_PER_STEP === 0) yield;
  }
}

/** Draws a few entities at each step. The picture is whole, and the context free for others, after the last. */
export function* renderInSteps(
  drawing: DXFParser,
  canvas: DrawingCanvas,
  options: CanvasRenderOptions = {},
): Generator<void> {
  const ctx = canvas.getContext('2d');
  if (!ctx) return;
  const background = options.background || DEFAULT_BACKGROUND;
  ctx.fillStyle = background;
  ctx.fillRect(0, 0, canvas.width, canvas.height);

  const { page, toCanvas } = pageOnCanvas(canvas, options);
  const margin = options.padding ?? DXF_PAGE_MARGIN;
  const fit = fitToPage(options.sharedBounds ?? drawing.bounds, page, margin);
  const surface = new CanvasSurface(ctx);
  const matrix = multiply(toCanvas, fit.matrix);
  const easel: Easel = { surface, rules: CANVAS_RULES, matrix, sheetWidth: fit.boxWidth * fit.scale };
  const wantedWidth = positiveOr(options.lineWidth, 1) * densityFactor(drawing.getTotalPrimitiveCount());
  const pens: PenSet = {
    isLightBackground: isLightBackground(background),
    baseWidth: clamp(wantedWidth, BASE_WIDTH.min, BASE_WIDTH.max) * positiveOr(options.strokeScale, 1),
    dimensionScale: DIMENSION_STROKE_SCALE,
  };

  if (options.showGrid) {
    const { lines, color, width } = pageGrid(page, margin, pens.isLightBackground);
    for (const line of lines) surface.stroke(line, toCanvas, solidPen(color, width));
  }

  const walker = new BlockWalker(drawing, {
    isLayerShown: (layer) => isLayerOn(drawing, layer) && !options.hiddenLayers?.has(layer),
    window: visibleWindow(canvas, matrix),
  });
  yield* drawInPasses(drawing.entities, options, (entity, colorOf) =>
    walker.walk(entity, (placed) => paintEntity(easel, placed, penFor(drawing, placed, pens, colorOf(placed)))),
  );
  surface.finish();
}

export function renderToCanvas(drawing: DXFParser, canvas: DrawingCanvas, options?: CanvasRenderOptions): void {
  Array.from(renderInSteps(drawing, canvas, options));
}
