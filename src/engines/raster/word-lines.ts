import { boxIntersection, type Rect, rectToBox, wholePixels } from '#core/geometry';
import type { PixelDiff } from './diff';
import type { RasterImage } from './model';
import { channelDistance, packPixel, pixelsOf } from './pixels';

/** The letters of a word never run on for this share of it. A lone one may, but not for this many letter sizes. */
const LINE = { share: 0.97, letters: 0.8 };

/** Counts the rows of ink, or the columns, that run on for `least` pixels. Those side by side are one line. */
function countLines(
  image: RasterImage,
  area: Rect,
  isUpright: boolean,
  least: number,
  isInk: (pixel: number) => boolean,
) {
  const pixels = pixelsOf(image);
  const [rows, length] = isUpright ? [area.w, area.h] : [area.h, area.w];
  const [toNextRow, toNext] = isUpright ? [1, image.width] : [image.width, 1];
  let lines = 0;
  let isWithinLine = false;
  for (let row = 0; row < rows; row++) {
    const start = area.y * image.width + area.x + row * toNextRow;
    let run = 0;
    let longest = 0;
    for (let i = 0; i < length; i++) {
      run = isInk(pixels[start + i * toNext]) ? run + 1 : 0;
      longest = Math.max(longest, run);
    }
    if (longest >= least && !isWithinLine) lines++;
    isWithinLine = longest >= least;
  }
  return lines;
}

/** Whether a line along the words came or went with them: the edge of a frame, a strike, an underline. */
export function hasOtherLines(
  { A, B, background }: PixelDiff,
  region: Rect,
  words: Rect,
  size: number,
  tol: number,
): boolean {
  const isUpright = words.h > words.w;
  const [start, end] = isUpright ? [words.y, words.y + words.h] : [words.x, words.x + words.w];
  const { minX, minY, maxX, maxY } = rectToBox(region);
  const along = isUpright
    ? { minX, maxX, minY: Math.min(minY, start), maxY: Math.max(maxY, end) }
    : { minY, maxY, minX: Math.min(minX, start), maxX: Math.max(maxX, end) };
  const area = wholePixels(boxIntersection(along, rectToBox({ x: 0, y: 0, w: A.width, h: A.height })));
  const ground = packPixel(background);
  const least = Math.max(LINE.share * (end - start), LINE.letters * size);
  const [before, after] = [A, B].map((image) =>
    countLines(image, area, isUpright, least, (pixel) => channelDistance(pixel, ground) > tol),
  );
  return before !== after;
}
