import type { SheetRaster } from '#engines/raster';
import type { HiddenLayers, PageGround } from '../../slots/document';
import type { PagePlace, RasterisedPage } from '../render-page';

export interface PainterFile {
  bytes: Uint8Array;
  password: string | undefined;
}

export interface PaintJob {
  n: number;
  place: PagePlace;
  ground: PageGround;
  raster: SheetRaster;
  /** For the picture. */
  memory: ArrayBuffer;
}

export interface PaintedPage extends RasterisedPage {
  /** What the drawing showed to be missing from the picture. */
  omission: string | null;
  hiddenLayers?: HiddenLayers;
}

export type PainterRequest =
  | { type: 'start'; baseURI: string }
  | { type: 'hold'; file: PainterFile | null }
  | { type: 'paint'; job: PaintJob }
  | { type: 'cancel' };

/** Only `paint` is answered. */
export type PainterReply = { type: 'painted'; page: PaintedPage } | { type: 'failed'; message: string };
