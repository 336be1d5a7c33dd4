import { html, nothing, type TemplateResult } from 'lit-html';
import { classMap } from 'lit-html/directives/class-map.js';
import { guard } from 'lit-html/directives/guard.js';
import { keyed } from 'lit-html/directives/keyed.js';
import { lazy } from '#core/lazy';
import { perform } from '#ui/commands';
import { mount } from '#ui/mount';
import { pageRendered, studioChanged } from '../document/events';
import { currentDocument } from '../document/state';
import { showThumbnailMenu } from '../menus/thumbnail-menu';
import { goto, selectPages } from './navigation';
import { thumbnailStrip } from './page-layers';
import { repaintThumbnails, THUMBNAIL_WIDTH } from './thumbnail-painter';
import { refit } from './zoom';
import './thumbnails.css';

const PLACEHOLDER_HEIGHT = 134;

/** Set while cards are dragged: the one under the pointer, and the card they would land before. */
let drag: { card: number; over: number | null } | null = null;

function setDrag(next: typeof drag): void {
  drag = next;
  cards().refresh();
}

const span = (from: number, to: number): number[] =>
  Array.from({ length: Math.abs(to - from) + 1 }, (_, i) => Math.min(from, to) + i);

function onClick(event: MouseEvent, index: number): void {
  const { pages, cur } = currentDocument();
  if (event.ctrlKey || event.metaKey) {
    selectPages(pages.has(index) ? [...pages].filter((page) => page !== index) : [...pages, index]);
  } else if (event.shiftKey) {
    selectPages(span(cur, index));
  } else {
    void goto(index);
  }
}

function onDragStart(event: DragEvent, index: number): void {
  event.dataTransfer?.setData('text/plain', String(index));
  if (!currentDocument().pages.has(index)) selectPages([index]);
  setDrag({ card: index, over: null });
}

function setOver(over: number | null): void {
  if (drag && drag.over !== over) setDrag({ ...drag, over });
}

function onDragOver(event: DragEvent, index: number): void {
  if (!drag) return;
  event.preventDefault();
  setOver(index);
}

/** A click that slips is a drag that moves nothing. The page that it has selected must not be another than the one shown. */
function showDragged(card: number): void {
  const { pages, cur } = currentDocument();
  if (!pages.has(cur)) void goto(card);
}

/** Files dropped on a card are left to the window's drop handler. */
async function onDrop(event: DragEvent, index: number): Promise<void> {
  if (!drag) return;
  const { card } = drag;
  event.preventDefault();
  event.stopPropagation();
  setDrag(null);
  // Also when several are selected, a click that slips must not put the others before this one.
  if (index === card) return goto(card);
  await perform(['eMovePagesBefore', index]);
  showDragged(card);
}

/** After a drop there is nothing left to end. */
function onDragEnd(): void {
  if (!drag) return;
  const { card } = drag;
  setDrag(null);
  showDragged(card);
}

function card(index: number): unknown {
  const document = currentDocument();
  const marks = { cur: index === document.cur, sel: document.pages.has(index), over: index === drag?.over };
  // Long documents have hundreds of cards, and few of them change at a time.
  return guard(
    Object.values(marks),
    () => html`<div
      class="th ${classMap(marks)}"
      data-i=${index}
      role="button"
      aria-current=${marks.cur ? 'page' : nothing}
      draggable="true"
      @click=${(event: MouseEvent) => onClick(event, index)}
      @contextmenu=${(event: MouseEvent) => showThumbnailMenu(event, index)}
      @dragstart=${(event: DragEvent) => onDragStart(event, index)}
      @dragover=${(event: DragEvent) => onDragOver(event, index)}
      @dragleave=${() => setOver(null)}
      @dragend=${onDragEnd}
      @drop=${(event: DragEvent) => onDrop(event, index)}
    ><canvas width=${THUMBNAIL_WIDTH} height=${PLACEHOLDER_HEIGHT}></canvas><span>Page ${index + 1}</span></div>`,
  );
}

/** Pages land before the card they are dropped on, so the place after the last one needs a target of its own. */
const endOfStrip = (pageCount: number): TemplateResult => html`<div
  class="thumbs-end ${classMap({ over: drag?.over === pageCount })}"
  @dragover=${(event: DragEvent) => onDragOver(event, pageCount)}
  @dragleave=${() => setOver(null)}
  @drop=${(event: DragEvent) => onDrop(event, pageCount)}
></div>`;

function stripView(): TemplateResult | typeof nothing {
  const document = currentDocument();
  if (document.n === 0) return nothing;
  return html`
    <div class="qv-thumbs-header section-label">PAGES (${document.n})</div>
    ${keyed(document, span(0, document.n - 1).map(card))}
    ${endOfStrip(document.n)}
  `;
}

const cards = lazy(() => mount(thumbnailStrip(), stripView, [studioChanged]));

/** After a reload: every picture is drawn anew as it comes into sight, or only that of page `only`. */
export function rebuildThumbnails(only?: number): void {
  cards().flush();
  repaintThumbnails(only);
}

export const thumbnailsShown = (): boolean => !thumbnailStrip().hidden;

export function toggleThumbs(): Promise<void> {
  const strip = thumbnailStrip();
  strip.hidden = strip.classList.toggle('qv-collapsed');
  studioChanged.emit();
  return refit();
}

export function keepCurrentThumbnailInSight(): void {
  let shown: Element | undefined;
  pageRendered.on(() => {
    const current = thumbnailStrip().querySelectorAll('.th')[currentDocument().cur];
    if (current !== shown) current?.scrollIntoView({ block: 'nearest' });
    shown = current;
  });
}
