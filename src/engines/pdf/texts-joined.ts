import { distance } from '#core/geometry';
import { hasUnnamedLetters, type PageContent, type RendererText, type TextGap } from './text-runs';

type PageText = RendererText & { readonly hasEOL: boolean };

/** In letter sizes. */
const TOUCHING_WITHIN = 0.02;

/** Such as "±", "." or "µ". A plain letter may itself stand for one: symbol fonts often have the diameter sign at "n". */
const isSign = ({ str }: PageText): boolean => !/[a-z\d]/i.test(str);

/** Whether a text begins right where the other ends, in letters of the same size. */
function touches({ transform: from, width, str, dir }: PageText, next: PageText): boolean {
  const [a, b, c, d, x, y] = from;
  const within = TOUCHING_WITHIN * Math.hypot(c, d);
  const along = width / Math.hypot(a, b);
  const [nextX, nextY] = next.transform.slice(4);
  const isAlike = [a, b, c, d].every((value, i) => Math.abs(value - next.transform[i]) < within);
  const isLeftToRight = dir === 'ltr' && next.dir === 'ltr';
  const isWithinWord = /\S$/.test(str) && /^\S/.test(next.str);
  // A value can be edited, but not together with a sign that its font does not name.
  const word = `${str.split(' ').at(-1)}${next.str.split(' ')[0]}`;
  const end = { x: x + along * a, y: y + along * b };
  const isBehind = isAlike && distance(end, { x: nextX, y: nextY }) < within;
  return isLeftToRight && isWithinWord && isBehind && !hasUnnamedLetters(word);
}

function joined<T extends PageText>(item: T, next: T): T {
  const blanks = item.str.split(' ').length - 1;
  const behind = ({ blank, from, to, ...gap }: TextGap): TextGap => ({
    ...gap,
    blank: blank + blanks,
    from: from + item.width,
    to: to + item.width,
  });
  return {
    ...item,
    str: item.str + next.str,
    width: item.width + next.width,
    gaps: [...(item.gaps ?? []), ...(next.gaps ?? []).map(behind)],
    fontName: isSign(item) ? next.fontName : item.fontName,
    hasEOL: next.hasEOL,
  };
}

/**
 * A value may change its font, as in a formula, whose figures, signs and decimal points come from three. The renderer hands
 * on each piece by itself. Here the value is one text, in the font of its letters, and the other pieces are empty. Letters
 * and figures of two fonts stay apart, as an edit sets a text in one face.
 */
export function withPiecesJoined<C extends PageContent<PageText>>(content: C): C {
  const isSetAlike = (item: PageText, next: PageText): boolean =>
    isSign(item) || isSign(next) || item.fontName === next.fontName;
  const edits = new Set(content.covered?.map(({ before }) => before));
  const items = [...content.items];
  let first = 0;
  for (const [i, item] of content.items.entries()) {
    // Texts in one font that touch are labels of their own, or the renderer would have joined them.
    const isNewFont = i > 0 && item.fontName !== content.items[i - 1].fontName;
    if (isNewFont && !edits.has(i) && touches(items[first], item) && isSetAlike(items[first], item)) {
      items[first] = joined(items[first], item);
      items[i] = { ...item, str: '', width: 0 };
    } else {
      first = i;
    }
  }
  return { ...content, items };
}
