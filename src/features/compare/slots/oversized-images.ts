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
