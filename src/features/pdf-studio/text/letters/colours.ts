import { clamp, type Point, type Rect } from '#core/geometry';
import { invert, scaling, sequence, translation } from '#core/matrix';
import { DEFAULT_RUN_SIZE, frameOf, MIN_WORD_WIDTH, type Run } from '#engines/pdf/text-runs';
import { parseHexColor } from '#engines/raster';
import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';
import { currentDocument } from '../../document/state';
import { pageCanvas } from '../../view/page-layers';
import { BLACK, readInk, WHITE } from '../page/ink';
import { type Band, boundsOfRun, type TextItem } from '../page/runs';
import type { Patch } from './pixels';

export interface TextColours {
  readonly fg: string;
  readonly bg: string;
}

/** A run, a word or an entry of the ordered selection; one without a baseline is placed by its top `y`. */
export type Sampled = Partial<TextItem> & { readonly y?: number; readonly color?: string };

const SAMPLED_BAND: Band = { above: 0.9, below: 0.22, before: 1, after: 1 };
/** In pixels. A long run at a high zoom covers millions, and its beginning tells as much. */
const MAX_PATCH_SIDE = 600;
/** In points. */
const NEAR = 3;
/** In the sum of the three channels. On a page that is shown small a hairline is pale. */
const LEAST_SHOWN = 60;

function areaOf({ x = 0, y = 0, base, w, h, angle, mirrored }: Sampled): Rect {
  const size = h || DEFAULT_RUN_SIZE;
  const width = Math.max(MIN_WORD_WIDTH, w || DEFAULT_RUN_SIZE);
  const run = { x, base: base ?? y + SAMPLED_BAND.above * size, w: width, h: size, angle, mirrored };
  return boundsOfRun(run, SAMPLED_BAND);
}

/** Read from a copy: reading the page canvas itself would take it off the graphics card for good. */
function patchOnScreen(area: Rect, maxSide = Infinity): Patch | undefined {
  const { vp } = currentDocument();
  const raster = pageCanvas();
  if (!vp || raster.width === 0 || raster.height === 0) return undefined;
  const scale = raster.width / vp.width;
  const left = clamp(Math.floor(area.x * scale), 0, raster.width - 1);
  const top = clamp(Math.floor(area.y * scale), 0, raster.height - 1);
  const patch = createCanvas(
    clamp(Math.ceil(area.w * scale), 1, Math.min(maxSide, raster.width - left)),
    clamp(Math.ceil(area.h * scale), 1, Math.min(maxSide, raster.height - top)),
  );
  try {
    const context = contextOf(patch, { willReadFrequently: true });
    context.drawImage(raster, -left, -top);
    const { data, width, height } = context.getImageData(0, 0, patch.width, patch.height);
    return { data, width, height, x: left / scale, y: top / scale, scale };
  } catch {
    return undefined;
  } finally {
    releaseCanvas(patch);
  }
}

/** Whether anything shows on the page within a few points. */
export function isDrawnNear({ x, y }: Point): boolean {
  const patch = patchOnScreen({ x: x - NEAR, y: y - NEAR, w: 2 * NEAR, h: 2 * NEAR });
  return patch !== undefined && readInk(patch.data).fg !== undefined;
}

/** In letter sizes: above the line that a text may stand on, also on a page that is shown small. */
const MIDDLE = { above: 0.6, below: -0.2 };

/** How far along a run the page on screen is bare paper, from a point behind it on. The sheet ends at its edge. */
export function endOfPaper(run: Run, from: number): number {
  const { vp } = currentDocument();
  const raster = pageCanvas();
  if (!vp || raster.width === 0 || raster.height === 0) return Infinity;
  const scale = raster.width / vp.width;
  const height = Math.max(1, Math.round((MIDDLE.above + MIDDLE.below) * run.h * scale));
  const strip = createCanvas(Math.ceil(Math.hypot(raster.width, raster.height)), height);
  try {
    const context = contextOf(strip, { willReadFrequently: true });
    const fromStart = translation(-from, MIDDLE.above * run.h);
    context.transform(...sequence(scaling(1 / scale), invert(frameOf(run)), fromStart, scaling(scale)));
    context.drawImage(raster, 0, 0);
    const { data, width } = context.getImageData(0, 0, strip.width, height);
    const isOnSheet = (at: number): boolean => data[4 * Math.floor(at / 4) + 3] === 255;
    const paper = parseHexColor(readInk(data.filter((_, at) => isOnSheet(at))).bg);
    let end = width;
    for (let i = 0; i < data.length; i += 4) {
      const contrast = paper.reduce((sum, channel, j) => sum + Math.abs(channel - data[i + j]), 0);
      if (contrast > LEAST_SHOWN || !isOnSheet(i)) end = Math.min(end, (i / 4) % width);
    }
    return from + end / scale;
  } catch {
    return Infinity;
  } finally {
    releaseCanvas(strip);
  }
}

/** The ink and the paper of some text of the page on screen. What is found is kept on the item. */
export function samplePdfTextColors(item?: Sampled | null): TextColours {
  const known = { fg: item?.pdfColor || item?.color || BLACK, bg: item?.pdfBgColor || WHITE };
  if (!item || (item.pdfColor && item.pdfBgColor)) return known;
  const patch = patchOnScreen(areaOf(item), MAX_PATCH_SIDE);
  if (!patch) return known;
  const { fg, bg } = readInk(patch.data);
  const { parentItem } = item;
  if (!fg) return parentItem && parentItem !== item ? samplePdfTextColors(parentItem) : { fg: known.fg, bg };
  const found = { pdfColor: fg, pdfBgColor: bg };
  Object.assign(item, found);
  if (parentItem && !parentItem.pdfColor) Object.assign(parentItem, found);
  return { fg, bg };
}
