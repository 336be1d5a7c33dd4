import { releaseCanvas } from '#platform/canvas';

const MAX_PICTURES = 10;
/** 320 MB at four bytes a pixel: ten ordinary pages, or one close-up of a large sheet. */
const MAX_PIXELS = 80_000_000;

/** Rendered pages of the document on screen, oldest first. Every reload empties it. */
const pictures = new Map<string, HTMLCanvasElement>();

const pixelsHeld = (): number => [...pictures.values()].reduce((sum, { width, height }) => sum + width * height, 0);

export const cachedPicture = (key: string): HTMLCanvasElement | undefined => pictures.get(key);

export function cachePicture(key: string, picture: HTMLCanvasElement): void {
  pictures.set(key, picture);
  for (const [oldKey, oldest] of pictures) {
    if (oldKey === key || (pictures.size <= MAX_PICTURES && pixelsHeld() <= MAX_PIXELS)) break;
    pictures.delete(oldKey);
    releaseCanvas(oldest);
  }
}

export function clearPictures(): void {
  for (const picture of pictures.values()) releaseCanvas(picture);
  pictures.clear();
}
