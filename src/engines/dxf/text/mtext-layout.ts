import { DEFAULT_WIDTH_FACTOR } from '../model/entities';

/** The width of an average character, in text heights. */
const AVERAGE_CHARACTER_WIDTH = 0.56;
const MIN_CHARACTERS_PER_LINE = 6;

function wrapLine(line: string, limit: number): string[] {
  if (line.length <= limit) return [line];
  const lines: string[] = [];
  let current = '';
  for (const token of line.match(/\s+|\S+/g) ?? []) {
    if (current.length + token.length > limit && current.trim() !== '') {
      lines.push(current.trimEnd());
      current = token.trimStart();
    } else {
      current += token;
    }
  }
  return current === '' ? lines : [...lines, current];
}

/** Breaks at blanks only, and by character count, so that every renderer and font gives the same lines. */
export function wrapMTextLines(
  text: string,
  boxWidthWorld: number,
  charHeightWorld: number,
  widthFactor = DEFAULT_WIDTH_FACTOR,
): string[] {
  const lines = text.split('\n');
  if (!(boxWidthWorld > 0 && charHeightWorld > 0)) return lines;
  const characterWidth = charHeightWorld * AVERAGE_CHARACTER_WIDTH * (widthFactor || DEFAULT_WIDTH_FACTOR);
  const limit = Math.max(MIN_CHARACTERS_PER_LINE, Math.floor(boxWidthWorld / Math.max(1e-4, characterWidth)));
  return lines.flatMap((line) => wrapLine(line, limit));
}
