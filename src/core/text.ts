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

/** Two wordings without the words that they begin and end with alike. One word is always left of each. */
export function differingWords(was: readonly string[], is: readonly string[]): string {
  const spare = Math.min(was.length, is.length) - 1;
  let head = 0;
  while (head < spare && was[head] === is[head]) head++;
  let tail = 0;
  while (tail < spare - head && was.at(-1 - tail) === is.at(-1 - tail)) tail++;
  return [was, is].map((words) => words.slice(head, words.length - tail).join(' ')).join(' → ');
}
