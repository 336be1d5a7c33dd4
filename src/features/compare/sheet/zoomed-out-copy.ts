import { contextOf, createCanvas } from '#platform/canvas';
import { CMP } from '../state';
import { resizeCanvas, sheetElements } from './elements';

/** The browser shrinks a canvas by sampling it, which drops thin lines below half scale. */
const SAMPLED_WELL_FROM = 0.5;

/** Each level is half the size of the one before; the first is half the sheet. */
let levels: HTMLCanvasElement[] = [];
let shownLevel = 0;

function halved(source: HTMLCanvasElement): HTMLCanvasElement {
  const half = createCanvas(Math.ceil(source.width / 2), Math.ceil(source.height / 2));
  contextOf(half).drawImage(source, 0, 0, source.width / 2, source.height / 2);
  return half;
}

function levelCanvas(level: number): HTMLCanvasElement {
  while (levels.length < level) levels.push(halved(levels.at(-1) ?? sheetElements().cv));
  return levels[level - 1];
}

/** Shows the copy that suits the zoom in place of the sheet, or the sheet itself. */
export function showZoomedOutCopy(): void {
  const { cv, lv } = sheetElements();
  const scale = CMP.view.k * devicePixelRatio;
  const level = cv.width > 0 && scale < SAMPLED_WELL_FROM ? Math.floor(Math.log2(1 / scale)) : 0;
  lv.hidden = level === 0;
  cv.style.visibility = level === 0 ? '' : 'hidden';
  if (level === 0 || level === shownLevel) return;
  const copy = levelCanvas(level);
  resizeCanvas(lv, copy.width, copy.height);
  contextOf(lv).drawImage(copy, 0, 0);
  lv.style.width = `${copy.width * 2 ** level}px`;
  lv.style.height = `${copy.height * 2 ** level}px`;
  shownLevel = level;
}

export function dropZoomedOutCopies(): void {
  for (const level of levels) resizeCanvas(level, 0, 0);
  levels = [];
  shownLevel = 0;
}
