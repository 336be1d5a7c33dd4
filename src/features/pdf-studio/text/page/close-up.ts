import type { PDFPageProxy } from 'pdfjs-dist';
import { boxesOverlap, clamp, type Rect, rectToBox, scaleRect, wholePixels } from '#core/geometry';
import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';
import { whileAlive } from '../../document/renderer-life';
import { patchOnScreen } from './colours';
import { OVERRUN, type Patch } from './letter-ink';
import { inStandardFace } from './measure';
import { pageText } from './page-text';
import { type Band, boundsOfRun, type Run, wordsOf } from './runs';

/** In letter sizes: far enough to tell a line from a stroke of a letter. */
const SURROUNDINGS: Band = { above: 2.2, below: 1.5 };
const WORD: Band = { above: 1, below: 0 };
/** In pixels. */
const LETTER_HEIGHT = 36;
/** In a smaller picture letters run together with what is beside them. */
const LEAST_LETTER_HEIGHT = 16;
const SCALE_RANGE = { min: 2, max: 12 };
const MAX_WIDTH = 6000;

/** What a run of the page's text and its surroundings look like. */
interface CloseUp {
  /** From the screen, until a sharper one has been drawn. */
  patch: Patch | undefined;
  /** The words that it shows, those of the run included. */
  readonly words: readonly Run[];
  isFinal: boolean;
  readonly ready: Promise<void>;
}

async function draw(page: PDFPageProxy, area: Rect, scale: number): Promise<Patch> {
  const { x, y, w, h } = wholePixels(rectToBox(scaleRect(area, scale)));
  const canvas = createCanvas(w, h);
  try {
    const canvasContext = contextOf(canvas, { willReadFrequently: true });
    const viewport = page.getViewport({ scale, offsetX: -x, offsetY: -y });
    await page.render({ canvas: null, canvasContext, viewport, background: '#ffffff' }).promise;
    return {
      data: canvasContext.getImageData(0, 0, w, h).data,
      width: w,
      height: h,
      x: x / scale,
      y: y / scale,
      scale,
    };
  } finally {
    releaseCanvas(canvas);
  }
}

const closeUps = new WeakMap<Run, CloseUp>();

/** Looks at a run while its page is on screen; by the time it is covered another may be there. */
export function lookClosely(run: Run): CloseUp {
  const known = closeUps.get(run);
  if (known) return known;
  const { doc, page, titems } = pageText();
  const reach = SURROUNDINGS.below * run.h + OVERRUN.shareOfRun * run.w;
  const area = boundsOfRun(run, { ...SURROUNDINGS, before: reach, after: reach });
  const scale = clamp(LETTER_HEIGHT / run.h, SCALE_RANGE.min, Math.min(SCALE_RANGE.max, MAX_WIDTH / area.w));
  const onScreen = patchOnScreen(area);
  const closeUp: CloseUp = {
    patch: onScreen && onScreen.scale * run.h >= LEAST_LETTER_HEIGHT ? onScreen : undefined,
    words: titems
      .filter((item) => boxesOverlap(rectToBox(boundsOfRun(item, WORD)), rectToBox(area)))
      .flatMap((item) => wordsOf(item, inStandardFace, 0)),
    isFinal: false,
    ready: Promise.resolve(doc && page && whileAlive(doc, draw(page, area, scale)))
      .then((patch) => {
        closeUp.patch = patch || closeUp.patch;
        closeUp.isFinal = true;
      })
      .catch(() => {}),
  };
  closeUps.set(run, closeUp);
  return closeUp;
}
