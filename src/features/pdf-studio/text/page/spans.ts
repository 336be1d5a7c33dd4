/** How a text lies in its span of the text layer. */
import { textWidth } from '#platform/fonts/metrics';
import { element } from '#ui/mount';
import type { TextItem } from './runs';

/** In pixels. */
const MEASURING_SIZE = 100;

/** In letter sizes, as is all below. */
const widthIn = ({ style }: HTMLElement, text: string): number =>
  textWidth(`${MEASURING_SIZE}px ${style.fontFamily}`, text) / MEASURING_SIZE;

/** Each letter that a plotter has drawn in an element as wide as that, and where the first one begins. */
function lettersDrawn(span: HTMLElement, { str, h, parts = [] }: TextItem, start: number, end: number) {
  const stretch = Number(span.style.getPropertyValue('--scale-x') || 1);
  const edgeAt = (letter: number): number => {
    const part = parts.findLast((part) => part.start <= letter);
    return part ? (part.x + (letter < part.end ? 0 : part.w)) / h / stretch : 0;
  };
  const edges = parts.flatMap((part) => [part.start, part.end]).filter((letter) => letter > start && letter < end);
  const places = [...new Set([start, ...edges, end])];
  const letters = places.slice(1).map((next, i) => {
    const textContent = str.slice(places[i], next);
    const room = edgeAt(next) - edgeAt(places[i]) - widthIn(span, textContent);
    const letter = element('span', { textContent });
    letter.style.letterSpacing = `${room / textContent.length}em`;
    return letter;
  });
  return { before: edgeAt(start), letters };
}

/** The span is that of the whole text, and gets a part of it. */
export function layOutText(span: HTMLElement, run: TextItem, start = 0, end = run.str.length): void {
  const { str, isRightToLeft, written } = run;
  const text = str.slice(start, end);
  const drawn = written && lettersDrawn(span, run, start, end);
  span.style.paddingLeft = `${drawn?.before ?? widthIn(span, isRightToLeft ? str.slice(end) : str.slice(0, start))}em`;
  // The same text in a new node would no longer be selected.
  if (span.textContent === text && !(drawn && span.firstChild instanceof Text)) return;
  span.replaceChildren(...(drawn?.letters ?? [text]));
}

/** The node that a letter of a span is in, and its place there. */
export function letterAt(span: HTMLElement, offset: number): [node: Node, offset: number] {
  const walker = document.createTreeWalker(span, NodeFilter.SHOW_TEXT);
  let left = offset;
  for (let node = walker.nextNode(); node instanceof Text; node = walker.nextNode()) {
    if (left <= node.length) return [node, left];
    left -= node.length;
  }
  return [span, span.childNodes.length];
}

/** The other way round. */
export function offsetIn(span: Element, node: Node, offset: number): number {
  const before = new Range();
  before.selectNodeContents(span);
  before.setEnd(node, offset);
  return before.toString().length;
}
