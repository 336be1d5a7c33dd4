import { decodeFromBase64DataUri, type PDFDocument, type PDFRef } from '@cantoo/pdf-lib';
import { isUprightJpeg } from '#core/jpeg';
import { loadImg } from '../paint/pictures';
import { embedPixels, readPixels, withCanvas } from './pixels';

/** Renderers, ours among them, skip an image much larger than this. */
const MAX_PIXELS = 40_000_000;

/** Embeds a picture as the screen shows it, judging its format by its bytes. */
export async function embedPicture(document: PDFDocument, dataUrl: string): Promise<PDFRef> {
  const picture = await loadImg(dataUrl);
  const shrink = Math.min(1, Math.sqrt(MAX_PIXELS / (picture.naturalWidth * picture.naturalHeight)));
  const bytes = decodeFromBase64DataUri(dataUrl);
  if (shrink === 1 && isUprightJpeg(bytes)) return (await document.embedJpg(bytes)).ref;

  const size = { w: Math.ceil(picture.naturalWidth * shrink), h: Math.ceil(picture.naturalHeight * shrink) };
  return withCanvas(size, async (context) => {
    context.imageSmoothingQuality = 'high';
    context.drawImage(picture, 0, 0, size.w, size.h);
    const isPhoto = bytes[0] === 0xff;
    if (isPhoto) return (await document.embedJpg(context.canvas.toDataURL('image/jpeg', 0.95))).ref;
    return embedPixels(document.context, readPixels(context));
  });
}
