/*
 * Paints two revisions on one canvas, tinted by what changed or one of them in its own colours,
 * and returns the placement and the changed regions. Everything is fitted in Rev A's frame: B's
 * geometry is first brought there by its frame matrix, then both share one fit, so equal points
 * coincide or sit alike in two panels. The diff drives tints and regions, and its entities must be
 * the very objects held by the drawings, because they are looked up by identity. Background, grid,
 * divider, entities and outlines are painted in that order.
 */
import { type Box, boxContains, emptyBox, includeBox, isEmptyBox, type Size } from '#core/geometry';
import { IDENTITY, type Matrix, multiply, sequence, transformBox, transformPoint, translation } from '#core/matrix';
import { positiveOr } from '#core/numbers';
import { compareDXFEntities, type DXFEntityDiff, frameOfB } from '../compare/compare';
import { frameMatrix } from '../compare/normalize';
import { DEFAULT_BOX_MILS } from '../compare/stepped-boxes';
import { DXF_PAGE_MARGIN, fitToPage, type PageFit } from '../geometry/page-fit';
import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import { UNITS } from '../model/units';
import { CanvasSurface, type DrawingCanvas, type DrawingContext } from './canvas-surface';
import { backgroundOf, type ComparisonDrawingOptions, type Tints, tintsOf } from './comparison-options';
import { type DXFComparisonRegion, type RegionLayout, regionsOf } from './comparison-regions';
import { CANVAS_RULES, type PaintRules } from './easel';
import { gridLines } from './grid';
import { segmentOutline } from './outlines';
import { type Ink, RevisionPainter } from './revision-painter';
import { isLightBackground } from './style';
import { type Surface, solidPen } from './surface';

export interface DXFComparisonDrawing {
  /** In Rev A's unit. */
  sharedBounds: Box;
  scale: number;
  /** Pixels from the left and bottom edges to the fitted box. */
  offsetX: number;
  offsetY: number;
  /**
   * How many of Rev A's units make one of Rev B's, as 10 for centimetres against millimetres.
   */
  bToA: number;
  /**
   * Removed entities first, then added ones; filled in even when no outlines are drawn.
   */
  regions: DXFComparisonRegion[];
  /**
   * Null when one revision is missing and no diff was given.
   */
  diff: DXFEntityDiff | null;
}

type Revision = DXFParser | null | undefined;

interface Scene {
  a?: RevisionPainter;
  b?: RevisionPainter;
  diff: DXFEntityDiff | null;
  tints: Tints;
  options: ComparisonDrawingOptions;
}

const RULES: PaintRules = {
  ...CANVAS_RULES,
  minCircleRadius: 0.5,
  dimensionSolidOpacity: CANVAS_RULES.solidOpacity,
  dimensionText: { ...CANVAS_RULES.dimensionText, min: 3, max: 18 },
  minTextHeight: 1.1,
};
const BLANK_SHEET: Box = { minX: 0, minY: 0, maxX: 200, maxY: 150 };
const DIVIDER = { width: 24, color: '#1e293b' };
const GRID = {
  columns: 18,
  minStep: 36,
  width: 0.75,
  light: 'rgba(148, 163, 184, 0.24)',
  dark: 'rgba(56, 189, 248, 0.1)',
};
const AXES = { length: 28, width: 1.2, x: 'rgba(239, 68, 68, 0.55)', y: 'rgba(34, 197, 94, 0.55)' };
const BOX_LINE_WIDTH = 1.15;
/** Percent. */
const COMMON_OPACITY = { overlay: 42, side: 72, differencesOnly: 15 };
const OWN_COLORS: Ink = { opacity: 1 };

/**
 * B's box counts only after `bToA`, so 1 cm reaches as far as 10 mm. When neither drawing has an
 * extent, the blank sheet is used, copied because the box is handed out to the caller.
 */
function unitedBounds(revA: Revision, revB: Revision, bToA: Matrix): Box {
  const box = emptyBox();
  if (revA) includeBox(box, revA.bounds);
  if (revB && !isEmptyBox(revB.bounds)) includeBox(box, transformBox(bToA, revB.bounds));
  return isEmptyBox(box) ? { ...BLANK_SHEET } : box;
}

function drawGrid(surface: Surface, canvas: Size, fit: PageFit, margin: number, isLight: boolean): void {
  const pen = solidPen(isLight ? GRID.light : GRID.dark, GRID.width);
  // A target 900 wide gives a step of 50; one of 400 would give 22 and is held at 36.
  const step = Math.max(GRID.minStep, Math.round(fit.targetWidth / GRID.columns));
  for (const line of gridLines(canvas, margin, step)) surface.stroke(line, IDENTITY, pen);
}

/**
 * Marks Rev A's zero point, or nothing when that falls outside the panel. The y axis runs to
 * smaller pixel values because canvas y points down.
 */
function drawOrigin(surface: Surface, panel: Size, fit: PageFit): void {
  const { x, y } = transformPoint(fit.matrix, { x: 0, y: 0 });
  if (!boxContains({ minX: 0, minY: 0, maxX: panel.width, maxY: panel.height }, { x, y })) return;
  surface.stroke(segmentOutline(x, y, x + AXES.length, y), IDENTITY, solidPen(AXES.x, AXES.width));
  surface.stroke(segmentOutline(x, y, x, y - AXES.length), IDENTITY, solidPen(AXES.y, AXES.width));
}

/**
 * Keeps the drawing's own order and gives a changed entity one ink as a whole.
 */
function drawPanel(painter: RevisionPainter, changed: readonly DXFEntity[], color: string, scene: Scene): void {
  const changedSet = new Set(changed);
  const common: Ink = { color: scene.tints.common, opacity: (scene.options.opC ?? COMMON_OPACITY.side) / 100 };
  for (const entity of painter.drawing.entities) {
    painter.draw([entity], changedSet.has(entity) ? { color, opacity: 1 } : common);
  }
}

function drawOverlay(a: RevisionPainter, b: RevisionPainter, diff: DXFEntityDiff, { tints, options }: Scene): void {
  // Mode `diff` fixes the opacity at 15 percent and ignores `opC`.
  const percent = options.mode === 'diff' ? COMMON_OPACITY.differencesOnly : (options.opC ?? COMMON_OPACITY.overlay);
  const common = options.showCommon === false ? undefined : { color: tints.common, opacity: percent / 100 };
  const drawChanges = (painter: RevisionPainter, changed: DXFEntity[], side: 'before' | 'after', color: string) => {
    // Paired entities are taken out of the singles and drawn after them, so one that is listed in
    // both places is drawn once.
    const paired = new Set(diff.modifiedPairs.map((pair) => pair[side]));
    for (const entity of [...changed.filter((single) => !paired.has(single)), ...paired]) {
      painter.drawChanged(entity, { color, opacity: 1 }, common);
    }
  };
  // Unchanged geometry comes from Rev A alone, as B's copy would only repeat it, and goes first so
  // that the changes lie over it.
  if (common) a.draw(diff.unchanged, common);
  if (options.showLayerA !== false) drawChanges(a, diff.removed, 'before', tints.removed);
  if (options.showLayerB !== false) drawChanges(b, diff.added, 'after', tints.added);
}

function drawEntities(scene: Scene): void {
  const { a, b, diff, tints } = scene;
  const { mode, blinkPhase } = scene.options;
  // The order of the cases settles what happens without a revision: with no B, A is drawn whatever
  // the mode, and mode `A` with no A draws nothing. A blink phase other than 0 or 1 falls through
  // to the overlay when both are there.
  if (mode === 'A' || (mode === 'blink' && blinkPhase === 0) || !b) {
    a?.draw(a.drawing.entities, OWN_COLORS);
  } else if (mode === 'B' || (mode === 'blink' && blinkPhase === 1) || !a || !diff) {
    b.draw(b.drawing.entities, OWN_COLORS);
  } else if (mode === 'side') {
    drawPanel(a, diff.removed, tints.removed, scene);
    drawPanel(b, diff.added, tints.added, scene);
  } else {
    drawOverlay(a, b, diff, scene);
  }
}

function outlineRegions(ctx: DrawingContext, regions: readonly DXFComparisonRegion[], tints: Tints): void {
  ctx.lineWidth = BOX_LINE_WIDTH;
  for (const region of regions) {
    ctx.strokeStyle = tints[region.type];
    ctx.beginPath();
    for (const { x, y, w, h } of region.subBoxes.length > 0 ? region.subBoxes : [region]) ctx.rect(x, y, w, h);
    ctx.stroke();
  }
}

/** Draws both revisions onto one canvas and marks what changed. Without `givenDiff`, it compares them itself. */
export function renderNativeDXFComparison(
  canvas: DrawingCanvas | null | undefined,
  revA: Revision,
  revB: Revision,
  givenDiff?: DXFEntityDiff | null,
  options: ComparisonDrawingOptions = {},
): DXFComparisonDrawing | null {
  const ctx = canvas?.getContext('2d');
  if (!canvas || !ctx || !(revA || revB)) return null;
  const { width, height } = canvas;
  const background = backgroundOf(options);
  const isLight = isLightBackground(background);
  const tints = tintsOf(options, isLight);
  const diff = givenDiff ?? (revA && revB ? compareDXFEntities(revA, revB, options) : null);

  const frame = frameOfB(revA, revB, options);
  const sharedBounds = options.sharedBounds ?? unitedBounds(revA, revB, frameMatrix(frame));
  const margin = options.padding ?? DXF_PAGE_MARGIN;
  const panel = { width: options.mode === 'side' ? Math.floor((width - DIVIDER.width) / 2) : width, height };
  const fit = fitToPage(sharedBounds, panel, margin);
  // A lone revision in `side` mode is still fitted to the width of one panel, but gets no divider
  // and no shift.
  const hasTwoPanels = options.mode === 'side' && revA && revB;
  // `multiply` applies its right-hand matrix first: the fit, then the shift in pixels.
  const toPanelB = multiply(translation(hasTwoPanels ? panel.width + DIVIDER.width : 0, 0), fit.matrix);

  ctx.fillStyle = background;
  ctx.fillRect(0, 0, width, height);
  const surface = new CanvasSurface(ctx);
  if (options.showGrid !== false) {
    drawGrid(surface, canvas, fit, margin, isLight);
    drawOrigin(surface, panel, fit);
    // Gives the context back before the divider is filled on it directly.
    surface.finish();
  }
  if (hasTwoPanels) {
    ctx.fillStyle = DIVIDER.color;
    ctx.fillRect(panel.width, 0, DIVIDER.width, height);
  }

  const sheetWidth = fit.boxWidth * fit.scale;
  const painterOf = (drawing: Revision, matrix: Matrix) =>
    drawing ? new RevisionPainter(drawing, { surface, rules: RULES, matrix, sheetWidth }, options, isLight) : undefined;
  // `sequence` applies its matrices from the left, so B is brought into A's frame before it is
  // fitted and moved to its panel.
  const [a, b] = [painterOf(revA, fit.matrix), painterOf(revB, sequence(frameMatrix(frame), toPanelB))];
  drawEntities({ a, b, diff, tints, options });
  surface.finish();

  const layout: RegionLayout = {
    matrix: fit.matrix,
    scale: fit.scale,
    boxSizeMils: positiveOr(options.boxSizeMils, DEFAULT_BOX_MILS),
    toMils: UNITS[revA?.unitName ?? 'mm'].toMils,
    canvasW: width,
    canvasH: height,
  };
  const regions = [
    ...regionsOf(diff?.removed ?? [], 'removed', revA, layout),
    ...regionsOf(diff?.added ?? [], 'added', revB, layout),
  ];
  if (options.showDiffBoxes !== false && options.mode !== 'A' && options.mode !== 'B')
    outlineRegions(ctx, regions, tints);

  // Canvas y grows downward, so the box's lowest y is its bottom edge here. For a box from 0,0
  // that fills a canvas of 200 by 100, the corner is 0,100 and both offsets are 0.
  const corner = transformPoint(fit.matrix, { x: sharedBounds.minX, y: sharedBounds.minY });
  return {
    sharedBounds,
    scale: fit.scale,
    offsetX: corner.x,
    offsetY: height - corner.y,
    bToA: frame.ratio,
    regions,
    diff,
  };
}
