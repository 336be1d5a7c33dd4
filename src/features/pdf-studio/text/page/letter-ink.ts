/** Tells the ink of a run's letters from the lines and the other texts around them, in a picture of the page. */
import { type Box, boxCentre, boxCorners, boxOfPoints, clamp, type Point, toRadians } from '#core/geometry';
import { type Band, boundsOfRun, distanceToRun, intoRun, pointOnRun, type Run } from './runs';

/** Part of the page in pixels. */
export interface Patch {
  /** Red, green, blue and opacity of each pixel. */
  readonly data: ArrayLike<number>;
  readonly width: number;
  readonly height: number;
  /** Its top left corner, in points of the page. */
  readonly x: number;
  readonly y: number;
  /** Pixels per point. */
  readonly scale: number;
}

/** What each pixel of a patch is. */
const PAPER = 0;
export const OTHER = 1;
export const LETTER = 2;

/** In the sum of the three channels. */
const LEAST_CONTRAST = 36;
const SAME_INK_WITHIN = 120;

/* In letter sizes, as are all the shares below. */
/** Capitals and figures. Rows may be closer than whole letters are high, and these still lie apart. */
const CORE: Band = { above: 0.75, below: 0.05 };
/** No stroke of a letter is as long, and most lines are longer. */
const LINE_LENGTH = 1.3;
const DIRECTIONS = 32;
/** How far the letters of a run reach, and how tall the largest is. */
const REACH = { above: 1.15, below: 0.45, before: 0.25, tallest: 1.25 };
/** What hangs on a line counts as a letter only above the baseline: below it are the junctions of wires. */
const LOWEST_ON_LINE = 0.02;
/**
 * Plotters write a hidden text under letters made of strokes, which may be much wider. Letters beyond the ends of the run
 * are counted in until it has all of its own.
 */
export const OVERRUN = { sizes: 0.5, shareOfRun: 0.4 };
const SAME_LINE_WITHIN = 0.1;
const MAX_LETTER_GAP = 0.9;
const LEAST_LETTER_HEIGHT = 0.4;
const MAX_COLOUR_SAMPLES = 40_000;

/** Joins the pixels of one kind that touch. */
function piecesOf({ width, height }: Patch, isPart: Uint8Array): number[][] {
  const left = isPart.slice();
  const pieces: number[][] = [];
  for (let start = left.indexOf(1); start >= 0; start = left.indexOf(1, start + 1)) {
    left[start] = 0;
    const pixels = [start];
    for (const pixel of pixels) {
      const x = pixel % width;
      const y = (pixel - x) / width;
      for (let ny = Math.max(0, y - 1); ny <= Math.min(height - 1, y + 1); ny++) {
        for (let nx = Math.max(0, x - 1); nx <= Math.min(width - 1, x + 1); nx++) {
          const next = ny * width + nx;
          if (left[next] === 0) continue;
          left[next] = 0;
          pixels.push(next);
        }
      }
    }
    pieces.push(pixels);
  }
  return pieces;
}

const STEPS = Array.from({ length: DIRECTIONS }, (_, i) => toRadians((180 * i) / DIRECTIONS)).map((angle) => ({
  x: Math.cos(angle),
  y: Math.sin(angle),
}));

/** How far ink goes straight on from a pixel, up to `most`. */
function reachFrom(ink: Uint8Array, { width, height }: Patch, pixel: number, step: Point, most: number): number {
  const x = pixel % width;
  const y = (pixel - x) / width;
  for (let count = 1; count <= most; count++) {
    const px = Math.round(x + count * step.x);
    const py = Math.round(y + count * step.y);
    if (px < 0 || py < 0 || px >= width || py >= height || ink[py * width + px] === 0) return count - 1;
  }
  return most;
}

/** Whether ink runs straight on through a pixel for at least `length` pixels. */
const isOnLine = (ink: Uint8Array, patch: Patch, pixel: number, length: number): boolean =>
  STEPS.some((step) => {
    const ahead = reachFrom(ink, patch, pixel, step, length);
    return ahead + 1 + reachFrom(ink, patch, pixel, { x: -step.x, y: -step.y }, length - ahead) >= length;
  });

const contrast = ({ data }: Patch, pixel: number, colour: readonly number[]): number =>
  Math.abs(data[4 * pixel] - colour[0]) +
  Math.abs(data[4 * pixel + 1] - colour[1]) +
  Math.abs(data[4 * pixel + 2] - colour[2]);

const pointAt = ({ x, y, width, scale }: Patch, pixel: number): Point => ({
  x: x + ((pixel % width) + 0.5) / scale,
  y: y + (Math.floor(pixel / width) + 0.5) / scale,
});

/** The pixels around a band of the run. */
function pixelsAround({ x, y, width, height, scale }: Patch, run: Run, band: Band): number[] {
  const area = boundsOfRun(run, band);
  const [left, right] = [area.x - x, area.x + area.w - x].map((at) => clamp(Math.round(at * scale), 0, width));
  const [top, bottom] = [area.y - y, area.y + area.h - y].map((at) => clamp(Math.round(at * scale), 0, height));
  const pixels: number[] = [];
  for (let row = top; row < bottom; row++) for (let at = left; at < right; at++) pixels.push(row * width + at);
  return pixels;
}

const hexOf = (channels: readonly number[]): string =>
  `#${channels.map((channel) => Math.round(channel).toString(16).padStart(2, '0')).join('')}`;

/** Under the letters the paper is the commonest colour; beside them there may be another fill. */
function coloursOf(patch: Patch, run: Run): { paper: number[]; ink: number[] } {
  const pixels = pixelsAround(patch, run, CORE);
  const stride = Math.ceil(pixels.length / MAX_COLOUR_SAMPLES);
  const samples = pixels
    .filter((_, i) => i % stride === 0)
    .map((pixel) => [0, 1, 2].map((channel) => patch.data[4 * pixel + channel]));
  const alike = new Map<string, number[][]>();
  for (const colour of samples) {
    const key = colour.map((channel) => channel >> 3).join();
    const group = alike.get(key) ?? [];
    alike.set(key, group);
    group.push(colour);
  }
  const commonest = [...alike.values()].reduce((most, group) => (group.length > most.length ? group : most), []);
  const paper = [0, 1, 2].map((i) => commonest.reduce((sum, colour) => sum + colour[i], 0) / (commonest.length || 1));
  const distance = (colour: readonly number[]) =>
    colour.reduce((sum, channel, i) => sum + Math.abs(channel - paper[i]), 0);
  const ink = samples.reduce((most, colour) => (distance(colour) > distance(most) ? colour : most), paper);
  return { paper, ink };
}

interface Piece {
  readonly pixels: readonly number[];
  /** In the run's own plane. */
  readonly extent: Box;
}

/** Letters that lie over one another, as the parts of an "i" do, count as one. */
function countLetters(pieces: readonly Piece[]): number {
  let [count, end] = [0, -Infinity];
  for (const { extent } of pieces.toSorted((a, b) => a.extent.minX - b.extent.minX)) {
    if (extent.minX >= end) count++;
    end = Math.max(end, extent.maxX);
  }
  return count;
}

/** Letters made of strokes may have shifted along the line, so there only what lies on another text is that text's. */
function isOnLineOf(run: Run, other: Run): boolean {
  const isAlike = (run.angle ?? 0) === (other.angle ?? 0);
  return isAlike && Math.abs(intoRun(run, { x: other.x, y: other.base }).y) < SAME_LINE_WITHIN * run.h;
}

export interface Letters {
  /** What each pixel of the patch is. */
  readonly marks: Uint8Array;
  readonly paper: string;
}

/** `count` is the number of the run's letters. `others` are the texts nearby, which keep theirs. */
export function findLetters(patch: Patch, run: Run, others: readonly Run[], count: number): Letters {
  const { h, w } = run;
  const { paper, ink: letterColour } = coloursOf(patch, run);
  const ink = new Uint8Array(patch.width * patch.height);
  for (let pixel = 0; pixel < ink.length; pixel++) {
    if (contrast(patch, pixel, paper) >= LEAST_CONTRAST) ink[pixel] = 1;
  }

  // Letters that touch a line are one piece with it, so the lines are taken out first.
  const overrun = OVERRUN.sizes * h + OVERRUN.shareOfRun * w;
  const near = new Uint8Array(ink.length);
  const onLine = new Uint8Array(ink.length);
  const lineLength = Math.ceil(LINE_LENGTH * h * patch.scale);
  for (const pixel of pixelsAround(patch, run, { ...REACH, before: overrun, after: overrun })) {
    if (ink[pixel] === 0) continue;
    if (isOnLine(ink, patch, pixel, lineLength)) onLine[pixel] = 1;
    else near[pixel] = 1;
  }
  const touches = ({ pixels }: Piece, isMet: (next: number) => boolean): boolean =>
    pixels.some((pixel) => [-1, 1, -patch.width, patch.width].some((step) => isMet(pixel + step)));
  /** Cut off where the area that was searched ends. */
  const goesOn = (piece: Piece) => touches(piece, (next) => ink[next] === 1 && !near[next] && !onLine[next]);

  const isOwn = (piece: Piece): boolean => {
    const { minY, maxY } = piece.extent;
    const { x, y } = boxCentre(piece.extent);
    if (maxY - minY > REACH.tallest * h || goesOn(piece)) return false;
    if (y > LOWEST_ON_LINE * h && touches(piece, (next) => onLine[next] === 1)) return false;
    const centre = pointOnRun(run, x, y);
    const distance = distanceToRun(run, centre, CORE);
    return others.every((other) => {
      const distanceToOther = distanceToRun(other, centre, CORE);
      return distance <= distanceToOther || (distanceToOther > 0 && isOnLineOf(run, other));
    });
  };
  const candidates = piecesOf(patch, near)
    .map((pixels) => ({ pixels, extent: boxOfPoints(pixels.map((pixel) => intoRun(run, pointAt(patch, pixel)))) }))
    .filter(isOwn);

  const [from, to] = [-REACH.before * h, w];
  const within = (start: number, end: number): Piece[] =>
    candidates.filter(({ extent }) => boxCentre(extent).x >= start && boxCentre(extent).x <= end);
  let letters = within(from, to);
  while (letters.length > 0 && countLetters(letters) < count) {
    const { minX, maxX } = boxOfPoints(letters.flatMap(({ extent }) => boxCorners(extent)));
    const gapTo = ({ extent }: Piece): number => Math.max(minX - extent.maxX, extent.minX - maxX);
    const next = candidates
      .filter((piece) => !letters.includes(piece) && gapTo(piece) <= MAX_LETTER_GAP * h)
      .filter(({ extent }) => extent.maxY - extent.minY >= LEAST_LETTER_HEIGHT * h)
      .filter(({ pixels }) => pixels.some((pixel) => contrast(patch, pixel, letterColour) < SAME_INK_WITHIN))
      .sort((a, b) => gapTo(a) - gapTo(b))[0];
    if (!next) break;
    const grown = within(Math.min(minX, next.extent.minX), Math.max(maxX, next.extent.maxX));
    letters = [...new Set([...letters, ...grown, next])];
  }

  const marks = ink.map((isInk) => (isInk ? OTHER : PAPER));
  for (const { pixels } of letters) for (const pixel of pixels) marks[pixel] = LETTER;
  return { marks, paper: hexOf(paper) };
}
