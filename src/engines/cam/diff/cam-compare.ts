/*
 * Compares two revisions of a layer and gathers the result in one object. compare first settles
 * one box for both revisions, then compares their features, runs the design rule checks on one of
 * them and draws both at the same size. If both drawings succeed, comparePixels sorts their pixels
 * into classes; otherwise estimatePicture makes up regions and pixel counts from the feature
 * differences and alerts found before. Both return the same type, so a caller can tell them apart
 * by imageData, which is null for an estimate.
 */
import { type Box, clamp, type Size } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { MILS_PER_INCH } from '#core/numbers';
import { runDFMChecks } from '../dfm/run';
import type { DFMRules, DFMViolation } from '../dfm/violations';
import { CANVAS_MARGIN, type CanvasRenderOptions, type DrawingSurface, PCBRenderer } from '../draw/canvas';
import { boardToCanvas, fitBoard } from '../draw/page-fit';
import type { ExcellonParser } from '../formats/excellon/parser';
import { GerberParser } from '../formats/gerber/parser';
import type { IPCD356Parser } from '../formats/netlist/parser';
import { orUnitSquare } from '../geometry/bounds';
import { contentBounds, type LayerParses } from '../stack/entries';
import { comparePrimitives, type PrimitiveCompareOptions } from './match';
import { classifyCopper, clearanceWarnings, copperMask, PIXEL, paintClasses } from './pixel-classes';
import type { CAMPrimitive, PrimitiveDiff } from './primitives';
import { type CAMRasterRegion, copperRegions, regionKind } from './raster-regions';

export interface RasterCompareOptions extends PrimitiveCompareOptions, CanvasRenderOptions {
  drillA?: ExcellonParser | null;
  drillB?: ExcellonParser | null;
  ipcA?: IPCD356Parser | null;
  ipcB?: IPCD356Parser | null;
  dfmRules?: DFMRules;
  /** For the warnings in the picture only. */
  minClearanceMils?: number;
}

interface PixelStats {
  missingCopperPx: number;
  addedCopperPx: number;
  clearanceWarningPx: number;
  commonPx: number;
  isIdentical: boolean;
}

interface Picture {
  /** Every pixel in the colour of its class; null where no canvas can be made. */
  imageData: ImageData | null;
  regions: CAMRasterRegion[];
  stats: PixelStats;
}

export interface CAMRasterCompareResult extends Picture, Size {
  sharedBoundsInches: Box;
  primitiveDiff: PrimitiveDiff;
  dfmViolations: DFMViolation[];
  stats: PixelStats & { dfmViolationCount: number };
}

type Revision = Partial<LayerParses>;

const DEFAULT_CLEARANCE_MILS = 4;
const MAX_TOLERANCE_PIXELS = 4;
const MIN_CLEARANCE_PIXELS = 2;
/** Without a canvas, every feature and alert counts as so many pixels. */
const NOMINAL = { featurePixels: 64, warningPixels: 32, radiusInches: 0.02, leastRadiusPixels: 8 };

const createSurface = ({ width, height }: Size): DrawingSurface | undefined =>
  typeof OffscreenCanvas === 'undefined' ? undefined : new OffscreenCanvas(width, height);

/**
 * Gives undefined where there is no canvas, which sends compare to the estimate.
 */
function drawRevision(size: Size, revision: Revision, options: CanvasRenderOptions): ImageData | undefined {
  const surface = createSurface(size);
  if (!surface) return undefined;
  const renderer = new PCBRenderer(surface);
  // The caller's options are spread first, so that the fill mode, the drill rings and this
  // revision's own netlist take precedence over them.
  const look = { ...options, renderMode: 'fill', showDrillRings: true, ipcParsed: revision.parsedIPC } as const;
  renderer.render(revision.parsedGbr, revision.parsedDrl, look);
  const pixels = renderer.ctx.getImageData(0, 0, size.width, size.height);
  // getImageData has copied the pixels by now, so the canvas can give up its memory before the
  // next revision is drawn.
  surface.width = surface.height = 0;
  return pixels;
}

function comparePixels(a: ImageData, b: ImageData, bounds: Box, options: RasterCompareOptions): Picture {
  // Pixels per inch: 1200 pixels across a box 6 inches wide make 200. A box without width counts
  // as one inch, to avoid dividing by zero.
  const dpi = a.width / (bounds.maxX - bounds.minX || 1);
  const pixels = (mils: number): number => (mils * dpi) / MILS_PER_INCH;
  // Rounded down, so the pixels never allow more than was asked for: at 200 dpi 9 mil is 1.8
  // pixels and gives 1. No tolerance gives 0.
  const tolerance = clamp(Math.floor(pixels(options.compareTolMils ?? 0)), 0, MAX_TOLERANCE_PIXELS);
  // A clearance of 0 takes the default as well. At 200 dpi the default 4 mil is 0.8 pixels, which
  // rounds to 1 and is raised to 2.
  const clearance = Math.max(
    MIN_CLEARANCE_PIXELS,
    Math.round(pixels(options.minClearanceMils || DEFAULT_CLEARANCE_MILS)),
  );

  // Both masks have to be made before paintClasses writes over the pixels of a.
  const [copperA, copperB] = [a, b].map((image) => copperMask(image.data, image));
  const classes = classifyCopper(copperA, copperB, tolerance);
  const warnings = clearanceWarnings(copperA, copperB, clearance);
  // Rev A's picture has served its purpose and becomes the class image.
  paintClasses(a.data, classes, warnings);
  const [missingCopperPx, addedCopperPx, commonPx] = [PIXEL.missing, PIXEL.added, PIXEL.common].map((wanted) =>
    classes.values.reduce((count, pixel) => count + Number(pixel === wanted), 0),
  );
  // Clearance warnings have no say in this: a layer with warnings can still be identical.
  const isIdentical = missingCopperPx + addedCopperPx === 0;
  return {
    imageData: a,
    regions: copperRegions(classes, warnings, dpi),
    stats: { missingCopperPx, addedCopperPx, clearanceWarningPx: warnings.length, commonPx, isIdentical },
  };
}

/**
 * Gives each removed or added feature a square region around its centre and a fixed number of
 * pixels, so the counts grow with the number of features and not with their area.
 */
function estimatePicture(size: Size, bounds: Box, diff: PrimitiveDiff, violations: DFMViolation[]): Picture {
  const fit = fitBoard(bounds, { width: size.width, height: size.height, margin: CANVAS_MARGIN });
  const { featurePixels } = NOMINAL;
  const region = ({ xIn, yIn, rIn }: CAMPrimitive, isRemoved: boolean): CAMRasterRegion => {
    const centre = transformPoint(boardToCanvas(fit), { x: xIn, y: yIn });
    // A feature without a radius takes 0.02 inches. At 200 pixels per inch that is 4 pixels,
    // raised to 8, so the region becomes 16 pixels wide.
    const reach = Math.max(NOMINAL.leastRadiusPixels, (rIn || NOMINAL.radiusInches) * fit.scale);
    const [x, y] = [centre.x, centre.y].map((middle) => Math.max(0, Math.round(middle - reach)));
    const side = Math.round(2 * reach);
    // A removed feature has its pixels on side A, an added one on side B.
    const [sa, sb] = isRemoved ? [featurePixels, 0] : [0, featurePixels];
    const dpi = size.width / (fit.area.w / fit.scale);
    return {
      x,
      y,
      w: side,
      h: side,
      ...regionKind(isRemoved),
      sa,
      sb,
      sw: 0,
      pixelCount: featurePixels,
      dpi,
      subBoxes: [],
    };
  };
  // Trace to pad alerts alone stand in for clearance pixels; alerts of other categories show up
  // only in dfmViolationCount.
  const padAlerts = violations.filter(({ category }) => category === 'TRACE_TO_PAD_CLEARANCE');
  return {
    imageData: null,
    regions: [...diff.removed.map((lost) => region(lost, true)), ...diff.added.map((gained) => region(gained, false))],
    stats: {
      missingCopperPx: featurePixels * diff.removed.length,
      addedCopperPx: featurePixels * diff.added.length,
      clearanceWarningPx: NOMINAL.warningPixels * padAlerts.length,
      commonPx: featurePixels * diff.unchangedCount,
      isIdentical: diff.totalDiffs === 0,
    },
  };
}

/** The comparisons and checks of one layer. Only `compare` uses the raster size. */
export class CAMCompare {
  constructor(
    readonly width = 1200,
    readonly height = 900,
  ) {}

  /**
   * Borrows its parameters from the function it calls, so the two signatures stay in step.
   */
  comparePrimitives(...args: Parameters<typeof comparePrimitives>): PrimitiveDiff {
    return comparePrimitives(...args);
  }

  runDFMChecks(...args: Parameters<typeof runDFMChecks>): DFMViolation[] {
    return runDFMChecks(...args);
  }

  /** The feature comparison, the DFM alerts and a pixel comparison, in one result. */
  compare(
    camA?: GerberParser | null,
    camB?: GerberParser | null,
    options: RasterCompareOptions = {},
  ): CAMRasterCompareResult {
    const size = { width: this.width, height: this.height };
    const revisions: Revision[] = [
      { parsedGbr: camA, parsedDrl: options.drillA, parsedIPC: options.ipcA },
      { parsedGbr: camB, parsedDrl: options.drillB, parsedIPC: options.ipcB },
    ];
    // Both revisions are drawn to this one box; with a box for each, the same copper would fall on
    // different pixels. It comes from the contents of both unless the caller sets it.
    const sharedBoundsInches = options.sharedBoundsInches ?? orUnitSquare(contentBounds(revisions));
    const primitiveDiff = comparePrimitives(camA, camB, options);
    // The rules are checked on revision B. A takes its place when B is missing or has no commands,
    // and an empty layer when A is missing too.
    const checked = camB?.commands.length ? camB : (camA ?? new GerberParser('', { allowEmpty: true }).parse());
    const dfmViolations = runDFMChecks(checked, options.drillB ?? options.drillA, options.dfmRules);

    const [a, b] = revisions.map((revision) => drawRevision(size, revision, { ...options, sharedBoundsInches }));
    const picture =
      a && b
        ? comparePixels(a, b, sharedBoundsInches, options)
        : estimatePicture(size, sharedBoundsInches, primitiveDiff, dfmViolations);
    const stats = { ...picture.stats, dfmViolationCount: dfmViolations.length };
    // stats has to follow the spread picture, whose own stats lack the number of alerts.
    return { ...size, ...picture, sharedBoundsInches, primitiveDiff, dfmViolations, stats };
  }
}
