import type { Context2D } from '#core/context-2d';
import { createEvent, createRegistry } from '#core/events';
import type { ImageAnn } from '../annotations/types';
import type { Painter } from './painter';

/** Draws a picture from its description (a formula, a tolerance frame, a table), so that it is sharp at every size. */
interface LivePicture {
  describes(picture: ImageAnn): boolean;
  /** Stretched into the record's box; the context is in page points. */
  paint(context: Context2D, picture: ImageAnn): void;
}

export const livePictures = createRegistry<LivePicture>();

export const livePainterOf = (picture: ImageAnn): LivePicture | undefined =>
  livePictures.all().find((live) => live.describes(picture));

/** A picture that was missing from the last drawing can be drawn now. */
export const pictureDecoded = createEvent();

export async function loadImg(source: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = source;
  await image.decode();
  return image;
}

/** Failures stay in here too, so that a broken picture is not tried again on every frame. */
const decodings = new WeakMap<ImageAnn, Promise<void>>();

/** Fills in `img` of a record that has only its `dataUrl`; fails when that cannot be decoded. */
export async function decodePicture(picture: ImageAnn): Promise<void> {
  if (picture.img || !picture.dataUrl) return;
  const decoding =
    decodings.get(picture) ??
    loadImg(picture.dataUrl).then((image) => {
      picture.img = image;
      pictureDecoded.emit();
    });
  decodings.set(picture, decoding);
  await decoding;
}

export const picturePainter: Painter<'image'> = {
  paint(context, picture) {
    const live = livePainterOf(picture);
    if (live) {
      live.paint(context, picture);
    } else if (picture.img) {
      context.imageSmoothingQuality = 'high';
      context.drawImage(picture.img, picture.x, picture.y, picture.w, picture.h);
    } else {
      // A picture that cannot be decoded stays invisible here; saving it reports the failure.
      decodePicture(picture).catch(() => {});
    }
  },
};
