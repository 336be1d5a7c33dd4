import type { Rect } from '#core/geometry';
import { scaleRect } from '#core/geometry';
import { yieldToEventLoop } from '#platform/scheduling';
import type { MeasureScale } from '../annotations/labels';
import type { Ann } from '../annotations/types';
import { paintBounds, paintShape } from '../paint/paint-shape';
import { embedPixels, inkedPart, readPixels, tilesOf, withCanvas } from './pixels';
import type { Sheet } from './sheet';

/** Pixels per point. */
export const SPRITE_DENSITY = 4;

/** Small enough that most tiles of a thin outline across a large sheet are empty, and left out. */
const TILE_EDGE = 2048;

/** The whole pixels that cover as much of `area` as lies on the sheet. */
function pixelsOn(sheet: Sheet, area: Rect, density: number): Rect {
  const x = Math.floor(Math.max(0, area.x) * density);
  const y = Math.floor(Math.max(0, area.y) * density);
  const right = Math.ceil(Math.min(sheet.bounds.w, area.x + area.w) * density);
  const bottom = Math.ceil(Math.min(sheet.bounds.h, area.y + area.h) * density);
  return { x, y, w: right - x, h: bottom - y };
}

/** Puts a record on the sheet as a transparent picture of just what the screen showed. */
export async function drawSprite(sheet: Sheet, ann: Ann, scale: MeasureScale, density = SPRITE_DENSITY): Promise<void> {
  const surroundings = { scale, page: { width: sheet.bounds.w, height: sheet.bounds.h } };
  for (const tile of tilesOf(pixelsOn(sheet, paintBounds(ann, surroundings), density), TILE_EDGE)) {
    await yieldToEventLoop();
    await withCanvas(tile, async (context) => {
      context.translate(-tile.x, -tile.y);
      paintShape(context, ann, density, surroundings);
      const inked = inkedPart(readPixels(context));
      if (!inked) return;
      const image = await embedPixels(sheet.page.doc.context, context.getImageData(inked.x, inked.y, inked.w, inked.h));
      sheet.image(image, scaleRect({ ...inked, x: tile.x + inked.x, y: tile.y + inked.y }, 1 / density));
    });
  }
}
