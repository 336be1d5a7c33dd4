import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';
import { lazy } from '#ui/mount';
import { CMP } from '../state';
import { resizeCanvas, sheetElements } from './elements';

/** The browser shrinks a canvas by sampling it, which drops thin lines below half scale. */
const SAMPLED_WELL_FROM = 0.5;

/**
 * How far each halving leans from the mean of four pixels towards the one with the most ink. The mean alone halves the
 * strength of a hairline at every level, until a large drawing looks blank.
 */
const INK_BIAS = [0, 0.55, 0.7, 0.5];

/** The shifts of a half-size picture that sample each pixel of a block of four. */
const BLOCK_SHIFTS = [
  [0.25, 0.25],
  [-0.25, 0.25],
  [0.25, -0.25],
  [-0.25, -0.25],
];

function halved(source: HTMLCanvasElement, inkBias: number, onDarkGround: boolean): HTMLCanvasElement {
  const [width, height] = [source.width / 2, source.height / 2];
  const half = createCanvas(Math.ceil(width), Math.ceil(height));
  const context = contextOf(half);
  context.drawImage(source, 0, 0, width, height);
  if (inkBias === 0) return half;
  context.imageSmoothingEnabled = false;
  context.globalCompositeOperation = onDarkGround ? 'lighten' : 'darken';
  context.globalAlpha = inkBias;
  for (const [x, y] of BLOCK_SHIFTS) context.drawImage(source, x, y, width, height);
  return half;
}

/** Shows a smaller copy of a canvas in its place while the view is zoomed far out. */
class ZoomedOutCopy {
  /** Each is half the size of the one before; the first is half the original. */
  private levels: HTMLCanvasElement[] = [];
  private shownLevel = 0;
  private onDarkGround = false;

  constructor(
    private readonly original: HTMLCanvasElement,
    private readonly copy: HTMLCanvasElement,
  ) {}

  /** The original has been painted anew. */
  renew(onDarkGround: boolean): void {
    for (const canvas of [...this.levels, this.copy]) releaseCanvas(canvas);
    this.levels = [];
    this.shownLevel = 0;
    this.onDarkGround = onDarkGround;
    this.followZoom();
  }

  followZoom(): void {
    const { original, copy } = this;
    const scale = CMP.view.k * devicePixelRatio;
    const level = original.width > 0 && scale < SAMPLED_WELL_FROM ? Math.floor(Math.log2(1 / scale)) : 0;
    copy.hidden = level === 0;
    original.style.visibility = level === 0 ? '' : 'hidden';
    if (level === 0 || level === this.shownLevel) return;
    const picture = this.pictureAt(level);
    resizeCanvas(copy, picture.width, picture.height);
    contextOf(copy).drawImage(picture, 0, 0);
    copy.style.width = `${picture.width * 2 ** level}px`;
    copy.style.height = `${picture.height * 2 ** level}px`;
    this.shownLevel = level;
  }

  private pictureAt(level: number): HTMLCanvasElement {
    const { levels } = this;
    while (levels.length < level) {
      levels.push(halved(levels.at(-1) ?? this.original, INK_BIAS[levels.length] ?? 0, this.onDarkGround));
    }
    return levels[level - 1];
  }
}

export const zoomedOutCopies = lazy(() => {
  const { cv, lv, cvA, lvA } = sheetElements();
  return { sheet: new ZoomedOutCopy(cv, lv), underCurtain: new ZoomedOutCopy(cvA, lvA) };
});
