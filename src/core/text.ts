/** Most long texts are ASCII, for which the browser fills an array in a third of the time that it takes to make one. */
export function encodeUtf8(text: string): Uint8Array {
  const encoder = new TextEncoder();
  const bytes = new Uint8Array(text.length);
  return encoder.encodeInto(text, bytes).read === text.length ? bytes : encoder.encode(text);
}

/** Lenient; drops a leading byte-order mark. */
export const decodeUtf8 = (bytes: Uint8Array): string => new TextDecoder().decode(bytes);

const naturalOrder = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** Orders "L2" before "l10". */
export const compareNatural = (a: string, b: string): number => naturalOrder.compare(a, b);

/** "1 page", "3 pages". */
export const counted = (count: number, one: string, many = `${one}s`): string => `${count} ${count === 1 ? one : many}`;
