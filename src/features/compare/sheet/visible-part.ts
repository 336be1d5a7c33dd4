import { lazy } from '#core/lazy';
import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';
import { CMP } from '../state';
import { resizeCanvas, sheetElements } from './elements';
import { drawScreenLayer } from './screen-layer';

/** The browser shrinks a canvas by sampling it, which drops thin lines below half scale. */
const SAMPLED_WELL_FROM = 0.5;

interface Halving {
  /** How far it leans from the mean of four pixels towards the one with the most ink among the first `samples`. */
  inkBias: number;
  samples: number;
}

/**
 * The mean alone halves the strength of a hairline each time, until a large drawing looks blank. The first halving leaves
 * the lines smooth, and has the most pixels to look at.
 */
const FIRST: Halving = { inkBias: 0.5, samples: 2 };
const FURTHER: Halving = { inkBias: 1, samples: 4 };

/** The shifts of a half-size picture that sample each pixel of a block of four. Each row and column has one of the first two. */
const BLOCK_SHIFTS = [
  [0.25, 0.25],
  [-0.25, -0.25],
  [-0.25, 0.25],
  [0.25, -0.25],
];

function drawHalved(
  half: HTMLCanvasElement,
  source: HTMLCanvasElement,
  { inkBias, samples }: Halving,
  onDarkGround: boolean,
): void {
  const [width, height] = [source.width / 2, source.height / 2];
  resizeCanvas(half, Math.ceil(width), Math.ceil(height));
  const context = contextOf(half);
  context.reset();
  context.drawImage(source, 0, 0, width, height);
  context.imageSmoothingEnabled = false;
  context.globalCompositeOperation = onDarkGround ? 'lighten' : 'darken';
  context.globalAlpha = inkBias;
  for (const [x, y] of BLOCK_SHIFTS.slice(0, samples)) context.drawImage(source, x, y, width, height);
}

/** How many times a sheet is halved to be shown at the present zoom. */
function levelInView(): number {
  const scale = CMP.view.k * devicePixelRatio;
  return scale < SAMPLED_WELL_FROM ? Math.floor(Math.log2(1 / scale)) : 0;
}

/** Shows the visible part of a canvas, since the browser would copy the whole of a large sheet to show any of it. */
class VisiblePart {
  /** Each is half the size of the one before; the first is half the original. They are kept for the memory they have. */
  private readonly halves: HTMLCanvasElement[] = [];
  /** So many of them show the original as it is now. */
  private drawn = 0;
  private onDarkGround = false;

  constructor(
    private readonly original: HTMLCanvasElement,
    private readonly shown: HTMLCanvasElement,
  ) {}

  /** The smallest copy of the whole, if the view needs one. */
  get smallestCopy(): HTMLCanvasElement | undefined {
    this.pictureAt(levelInView());
    return this.halves[this.drawn - 1];
  }

  /** The original has been painted anew. It shows from the next `followView` on. */
  renew(onDarkGround: boolean): void {
    this.drawn = 0;
    this.onDarkGround = onDarkGround;
  }

  followView(): void {
    const { original, shown } = this;
    shown.hidden = original.width === 0 || original.height === 0;
    if (shown.hidden) {
      for (const half of this.halves) releaseCanvas(half);
      return;
    }
    const level = levelInView();
    const picture = this.pictureAt(level);
    drawScreenLayer(shown, devicePixelRatio, (context) => {
      context.drawImage(picture, 0, 0, picture.width * 2 ** level, picture.height * 2 ** level);
    });
  }

  private pictureAt(level: number): HTMLCanvasElement {
    const { halves, original } = this;
    for (; this.drawn < level; this.drawn++) {
      halves[this.drawn] ??= createCanvas(0, 0);
      const larger = halves[this.drawn - 1] ?? original;
      drawHalved(halves[this.drawn], larger, this.drawn === 0 ? FIRST : FURTHER, this.onDarkGround);
    }
    return halves[level - 1] ?? original;
  }
}

export const visibleParts = lazy(() => {
  const { cv, lv, cvA, lvA } = sheetElements();
  return { sheet: new VisiblePart(cv, lv), underCurtain: new VisiblePart(cvA, lvA) };
});
