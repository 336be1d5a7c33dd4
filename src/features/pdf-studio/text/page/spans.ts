/** How a text lies in its span of the text layer. */
import { alongRun } from '#engines/pdf/text-runs';
import { textWidth } from '#platform/fonts/metrics';
import { element } from '#ui/mount';
import type { TextItem } from './runs';

/** In pixels. */
const MEASURING_SIZE = 100;

/** In letter sizes, as is all below. */
const widthIn = ({ style }: HTMLElement, text: string): number =>
  textWidth(`${MEASURING_SIZE}px ${style.fontFamily}`, text) / MEASURING_SIZE;

/** What lies between the gaps of a text, each in an element as wide as it is drawn, and where the first one begins. */
function partsDrawn(span: HTMLElement, run: TextItem, start: number, end: number) {
  const { str, h, parts = [] } = run;
  const stretch = Number(span.style.getPropertyValue('--scale-x') || 1);
  const edgeAt = (letter: number): number => alongRun(run, letter, (_, text) => widthIn(span, text)) / h / stretch;
  const edges = parts.flatMap((part) => [part.start, part.end]).filter((letter) => letter > start && letter < end);
  const places = [...new Set([start, ...edges, end])];
  const elements = places.slice(1).map((next, i) => {
    const textContent = str.slice(places[i], next);
    const room = edgeAt(next) - edgeAt(places[i]) - widthIn(span, textContent);
    const part = element('span', { textContent });
    part.style.letterSpacing = `${room / textContent.length}em`;
    return part;
  });
  return { before: edgeAt(start), elements };
}

/** The span is that of the whole text, and gets a part of it. */
export function layOutText(span: HTMLElement, run: TextItem, start = 0, end = run.str.length): void {
  const { str, isRightToLeft, parts } = run;
  const text = str.slice(start, end);
  const drawn = parts && partsDrawn(span, run, start, end);
  span.style.paddingLeft = `${drawn?.before ?? widthIn(span, isRightToLeft ? str.slice(end) : str.slice(0, start))}em`;
  // The same text in a new node would no longer be selected.
  if (span.textContent === text && !(drawn && span.firstChild instanceof Text)) return;
  span.replaceChildren(...(drawn?.elements ?? [text]));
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
