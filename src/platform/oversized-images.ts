/** The renderer leaves out an image above its cap without a word, so the file itself is searched for them. */
import { MAX_IMAGE_PIXELS, passwordOf } from './pdf-renderer';

const TOO_LARGE = `has an image of more than ${MAX_IMAGE_PIXELS / 1e6} megapixels, which cannot be drawn`;

const WIDTH_KEY = [...'/Width'].map((letter) => letter.charCodeAt(0));

/** An image's height stands within this many bytes of its width, unless a palette is written between them. */
const DICTIONARY_REACH = 4096;

/** A side may be given as a reference to another object, whose number says nothing about its length. */
const SIDE = /\/(Width|Height)\s+(\d+)(\s+\d+\s+R)?/g;

/**
 * Whether a PDF may hold an image of more than `cap` pixels. An image's dictionary is never compressed or encrypted,
 * so it can be read without parsing the file. It errs towards yes.
 */
export function mentionsOversizedImage(bytes: Uint8Array, cap: number): boolean {
  const decoder = new TextDecoder('latin1');
  for (let at = bytes.indexOf(WIDTH_KEY[1]); at >= 0; at = bytes.indexOf(WIDTH_KEY[1], at + 1)) {
    if (!WIDTH_KEY.every((byte, i) => bytes[at - 1 + i] === byte)) continue;
    const largest: Record<string, number> = { Width: 0, Height: 0 };
    const around = decoder.decode(bytes.subarray(Math.max(0, at - DICTIONARY_REACH), at + DICTIONARY_REACH));
    for (const [, side, length, reference] of around.matchAll(SIDE)) {
      if (reference) return true;
      largest[side] = Math.max(largest[side], Number(length));
    }
    if (largest.Width * largest.Height > cap) return true;
  }
  return false;
}

type PageTest = (pageNumber: number) => boolean;

async function findOversizedPages(bytes: Uint8Array): Promise<PageTest> {
  if (!mentionsOversizedImage(bytes, MAX_IMAGE_PIXELS)) return () => false;
  try {
    const { pagesWithOversizedImages } = await import('#engines/pdf/oversized-pages');
    // A file that only restricts editing opens with the empty password.
    const pages = await pagesWithOversizedImages(bytes, passwordOf(bytes) ?? '', MAX_IMAGE_PIXELS);
    return (pageNumber) => pages.has(pageNumber);
  } catch {
    return () => true;
  }
}

const searches = new WeakMap<Uint8Array, Promise<PageTest>>();

/** What to say of a page that has one, after its name. Each file is searched once. */
export async function oversizedImageOn(bytes: Uint8Array, pageNumber: number): Promise<string | null> {
  const search = searches.get(bytes) ?? findOversizedPages(bytes);
  searches.set(bytes, search);
  return (await search)(pageNumber) ? TOO_LARGE : null;
}
