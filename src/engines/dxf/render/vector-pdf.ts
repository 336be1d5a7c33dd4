import { type Box, clamp, type Size } from '#core/geometry';
import { fnv1a } from '#core/hash';
import { IDENTITY, type Matrix, multiply } from '#core/matrix';
import { MM_PER_INCH, POINTS_PER_INCH } from '#core/numbers';
import { DXF_PAGE, DXF_PAGE_MARGIN, fitToPage } from '../geometry/page-fit';
import type { DXFParser } from '../model/drawing';
import { UNITS } from '../model/units';
import { type Easel, PDF_RULES } from './easel';
import { gridLines } from './grid';
import { paintEntity } from './paint';
import type { PDFSurface } from './pdf-surface';
import { isLayerOn, isLightBackground, plottedWidth, strokeFor } from './style';
import { solidPen } from './surface';
import { BlockWalker } from './walk';

export interface VectorPDFOptions {
  /** The canvas that the page stands for, and its margin, in pixels. The page measures half as many points. */
  canvasW?: number;
  canvasH?: number;
  padding?: number;
  sharedBounds?: Box | null;
  hiddenLayers?: ReadonlySet<string> | null;
  lineWidth?: number;
  background?: string;
  showGrid?: boolean;
}

interface Settings {
  box: Box;
  canvas: Size;
  margin: number;
  hiddenLayers: string[];
  lineWidth: number;
  background: string;
  showGrid: boolean;
}

const POINTS_PER_PIXEL = 0.5;
const GRID_COLORS = { light: '#d6e0eb', dark: '#1f405c' };
const GRID_COLUMNS = 16;
/** Points. */
const MIN_GRID_STEP = 20;
const GRID_LINE_WIDTH = 0.25;
const MIN_LINE_WIDTH = 0.15;
const POINTS_PER_MM = POINTS_PER_INCH / MM_PER_INCH;
/** The lines of a sheet shrink with it, but no further than to this share. */
const MOST_SHRINKAGE = 0.45;

const settingsOf = (drawing: DXFParser, options: VectorPDFOptions): Settings => ({
  box: options.sharedBounds ?? drawing.bounds,
  canvas: { width: options.canvasW || DXF_PAGE.width, height: options.canvasH || DXF_PAGE.height },
  margin: options.padding ?? DXF_PAGE_MARGIN,
  hiddenLayers: [...(options.hiddenLayers ?? [])].sort(),
  lineWidth: options.lineWidth ?? 1,
  background: options.background || '#ffffff',
  showGrid: options.showGrid ?? false,
});

const pageSize = ({ width, height }: Size): Size => ({
  width: width * POINTS_PER_PIXEL,
  height: height * POINTS_PER_PIXEL,
});

/** How many points of that page stand for one inch of what is drawn. */
export function drawnPointsPerInch(drawing: DXFParser, options: VectorPDFOptions = {}): number {
  const { box, canvas, margin } = settingsOf(drawing, options);
  const inchesPerUnit = UNITS[drawing.unitName].toMM / MM_PER_INCH;
  return (fitToPage(box, canvas, margin).scale * POINTS_PER_PIXEL) / inchesPerUnit;
}

/** Notices changes of colour, layer and visibility, which do not all raise the drawing's mutation counter. */
function appearanceHash({ layers, entities }: DXFParser): number {
  let hash = fnv1a('');
  for (const { name, customHex, color, visible, frozen, linetype, lineweight } of layers.values()) {
    hash = fnv1a([name, customHex, color, visible, frozen, linetype, lineweight].join(':'), hash);
  }
  for (const { _id, customHex, color, trueColor, layer } of entities) {
    hash = fnv1a([_id, customHex, color, trueColor, layer].join(':'), hash);
  }
  return hash;
}

function paintPage(drawing: DXFParser, surface: PDFSurface, settings: Settings): void {
  const { canvas, margin, background } = settings;
  const page = pageSize(canvas);
  const fit = fitToPage(settings.box, canvas, margin);
  const canvasToPage: Matrix = [POINTS_PER_PIXEL, 0, 0, -POINTS_PER_PIXEL, 0, page.height];
  const easel: Easel = {
    surface,
    rules: PDF_RULES,
    matrix: multiply(canvasToPage, fit.matrix),
    sheetWidth: fit.boxWidth * fit.scale * POINTS_PER_PIXEL,
  };
  const isLight = isLightBackground(background);
  const shrinkage = (fit.scale * POINTS_PER_PIXEL) / (UNITS[drawing.unitName].toMM * POINTS_PER_MM);
  const millimetre = settings.lineWidth * clamp(shrinkage, MOST_SHRINKAGE, 1) * POINTS_PER_MM;

  surface.background(page, background);
  if (settings.showGrid) {
    const pen = solidPen(isLight ? GRID_COLORS.light : GRID_COLORS.dark, GRID_LINE_WIDTH);
    const step = Math.max(MIN_GRID_STEP, Math.round((fit.targetWidth * POINTS_PER_PIXEL) / GRID_COLUMNS));
    for (const line of gridLines(page, margin * POINTS_PER_PIXEL, step)) surface.stroke(line, IDENTITY, pen);
  }

  const walker = new BlockWalker(drawing, {
    isLayerShown: (layer) => isLayerOn(drawing, layer) && !settings.hiddenLayers.includes(layer),
  });
  for (const entity of drawing.entities) {
    walker.walk(entity, (placed) => {
      const width = plottedWidth(placed.style, drawing.layers.get(placed.style.layer)) * millimetre;
      paintEntity(easel, placed, { ...strokeFor(drawing, placed, isLight), width: Math.max(MIN_LINE_WIDTH, width) });
    });
  }
}

/** Asked again for an unchanged drawing, it answers the very same array: callers tell by that that nothing changed. */
export async function toVectorPDFBytes(drawing: DXFParser, options: VectorPDFOptions = {}): Promise<Uint8Array> {
  const settings = settingsOf(drawing, options);
  const key = JSON.stringify([settings, drawing._mutationRev, appearanceHash(drawing)]);
  // An array that was handed over to a worker is left empty.
  if (drawing._cachedPdfKey === key && drawing._cachedPdfBytes?.length) return drawing._cachedPdfBytes;

  const { writePDFPage } = await import('./pdf-page');
  const bytes = await writePDFPage(pageSize(settings.canvas), (surface) => paintPage(drawing, surface, settings));
  drawing._cachedPdfKey = key;
  drawing._cachedPdfBytes = bytes;
  return bytes;
}
