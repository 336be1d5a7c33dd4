import { html, render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { element } from './mount';

const OVERSCAN_PX = 400;

interface WindowedListOptions<Item> {
  id?: string;
  className?: string;
  /** In pixels, any gap included. Rows are given exactly this height. */
  rowHeight: number | ((item: Item) => number);
  /** The one row that may be higher than that, where its content needs it. */
  isOpen?(item: Item, index: number): boolean;
  row(item: Item, index: number): unknown;
  /** Keeps a row's elements, and so the focus, with its item; the index unless given. */
  key?(item: Item, index: number): unknown;
  empty?(): unknown;
}

export interface WindowedList<Item> {
  /** The scrolling element; put it where it gets a height. */
  readonly element: HTMLElement;
  show(items: readonly Item[]): void;
  /** Scrolls just far enough to bring a row into sight. */
  reveal(index: number): void;
}

/** The index of the row that holds `offset`, given each row's top. */
function rowAt(tops: readonly number[], offset: number): number {
  let low = 0;
  let high = tops.length - 1;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (tops[middle] <= offset) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** A list of thousands of rows of which only those in sight exist. */
export function createWindowedList<Item>(options: WindowedListOptions<Item>): WindowedList<Item> {
  const { rowHeight, row, key = (_, index) => index } = options;
  const scroller = element('div', { className: `windowed-list ${options.className ?? ''}`, role: 'list' });
  if (options.id) scroller.id = options.id;
  let items: readonly Item[] = [];
  /** One more than there are rows: the last is the height of the whole. */
  let tops = [0];
  let openIndex = -1;
  /** As last seen. */
  let openHeight = 0;

  const leastHeight = (index: number): number => (typeof rowHeight === 'number' ? rowHeight : rowHeight(items[index]));

  function layOut(): void {
    tops = [0];
    for (const index of items.keys()) {
      tops.push(tops[index] + Math.max(leastHeight(index), index === openIndex ? openHeight : 0));
    }
  }

  function drawRows(): void {
    const height = tops[items.length];
    const top = Math.min(scroller.scrollTop, Math.max(0, height - scroller.clientHeight));
    const first = rowAt(tops, top - OVERSCAN_PX);
    const end = Math.min(items.length, rowAt(tops, top + scroller.clientHeight + OVERSCAN_PX) + 1);
    const indexes = Array.from({ length: end - first }, (_, offset) => first + offset);
    const rows = repeat(
      indexes,
      (index) => key(items[index], index),
      (index) => {
        const style = `${index === openIndex ? 'min-height' : 'height'}:${leastHeight(index)}px`;
        return html`<div role="listitem" ?data-open=${index === openIndex} .style=${style}>${row(items[index], index)}</div>`;
      },
    );
    const content = html`<div .style=${`height:${height}px;padding-top:${tops[first]}px`}>${rows}</div>`;
    const focused = scroller.contains(document.activeElement) ? document.activeElement : null;
    render(items.length > 0 ? content : options.empty?.(), scroller);
    // A row that changes places gives up the focus on the way.
    if (focused instanceof HTMLElement && focused.isConnected) focused.focus({ preventScroll: true });
  }

  function draw(): void {
    drawRows();
    const seen = scroller.querySelector<HTMLElement>('[data-open]')?.offsetHeight;
    if (!seen || seen === openHeight) return;
    openHeight = seen;
    layOut();
    drawRows();
  }

  scroller.addEventListener('scroll', draw, { passive: true });
  new ResizeObserver(() => requestAnimationFrame(draw)).observe(scroller);

  return {
    element: scroller,
    show(next) {
      const heldAt = scroller.contains(document.activeElement) ? tops[openIndex] : undefined;
      items = next;
      openIndex = options.isOpen ? items.findIndex(options.isOpen) : -1;
      layOut();
      // The row that is being typed in must not scroll out of existence.
      if (heldAt !== undefined && openIndex >= 0) scroller.scrollTop += tops[openIndex] - heldAt;
      draw();
    },
    reveal(index) {
      if (index < 0 || index >= items.length) return;
      // The height of an open row is known only once it has been drawn.
      for (let turns = index === openIndex ? 2 : 1; turns > 0; turns--) {
        const least = tops[index + 1] - scroller.clientHeight;
        scroller.scrollTop = Math.min(tops[index], Math.max(scroller.scrollTop, least));
        draw();
      }
    },
  };
}
