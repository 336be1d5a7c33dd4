/** The bar that floats over selected page text. */
import { html } from 'lit-html';
import { clamp } from '#core/geometry';
import { lazy } from '#core/lazy';
import { button } from '#ui/controls';
import { trackDrag } from '#ui/drag';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import { element, mount } from '#ui/mount';
import { pageRendered, pageStretched } from '../../document/events';
import { press } from '../../tools/pointer-router';
import { toolChosen } from '../../tools/switching';
import { pageStage, pageView, pageWrap } from '../../view/page-layers';
import { editFromSelection } from '../editing/edit-items';
import { addSelectedTextInOrder } from '../ordered/list';
import { textArrived } from '../page/page-text';
import { repeatTextSelection } from './drag-selection';
import { copySel, markFromSelection, selInfo } from './selection';
import './selection-bar.css';

/** In screen pixels. */
const EDGE_MARGIN = 6;
const GAP = 10;
const LEAST_DRAG = 4;
const ROOM_ABOVE = 50;

const bar = lazy(() =>
  element('div', {
    id: 'selbar',
    className: 'floating-bar',
    role: 'toolbar',
    ariaLabel: 'Selected text',
    hidden: true,
  }),
);

function hideSelBar(): void {
  bar().hidden = true;
}

function showSelBar(): void {
  const selected = selInfo()?.r.getBoundingClientRect();
  bar().hidden = !selected;
  if (!selected) return;
  const { width, height } = bar().getBoundingClientRect();
  // Centres the bar over the selection, then keeps it 6 pixels from either side of the window. For
  // a bar 200 wide, a selection 50 wide at left 100 gives 25; at left 20 it would give -55, so the
  // bar goes to 6. The bar has to be shown before it is measured, as a hidden element has no size.
  const left = clamp(selected.left + (selected.width - width) / 2, EDGE_MARGIN, innerWidth - width - EDGE_MARGIN);
  const above = selected.top - GAP - height;
  // The bar goes above the selection only if more than 50 pixels stay free over it. With a bar 40
  // high, a selection whose top is at 120 puts it at 70; one at 90 would give 40, so it goes below
  // instead, but not past the lower edge of the window.
  const top = above > ROOM_ABOVE ? above : Math.min(selected.bottom + GAP, innerHeight - height - EDGE_MARGIN);
  // The page may be zoomed by the interface scale; positions are in window pixels.
  const zoom = bar().currentCSSZoom;
  Object.assign(bar().style, { left: `${left / zoom}px`, top: `${top / zoom}px` });
}

const action = (id: string, icon: IconName, label: string, run: () => unknown, title?: string) =>
  button({
    id,
    icon,
    label: t(label),
    title,
    className: 'btn quiet small',
    command: () => {
      // Hidden before the command runs, so that it does not stay over a dialog that the command
      // opens. Hiding it leaves the selection alone, which the command still has to read.
      hideSelBar();
      return run();
    },
  });

const barView = () => html`
  ${action(
    'sbAddOrder',
    'listOrdered',
    '+Select in Order',
    addSelectedTextInOrder,
    'Add selected word/text to Ordered Multi-Select List (1→2→3→4)',
  )}
  ${action('sbCopy', 'copy', 'Copy', copySel, 'Copy the selected text')}
  ${action('sbHl', 'highlight', 'Highlight', () => markFromSelection('Highlight'))}
  ${action('sbUl', 'underline', 'Underline', () => markFromSelection('Underline'))}
  ${action('sbSt', 'strike', 'Strikeout', () => markFromSelection('StrikeOut'))}
  ${action('sbEd', 'edittext', 'Edit text', editFromSelection)}
`;

/** The bar lies over other text, and a press that becomes a drag is meant for that. */
function handOnDrag(event: PointerEvent): void {
  trackDrag(event, {
    threshold: LEAST_DRAG,
    move() {
      // Once handed on, the drag goes on sending moves here. The hidden bar marks that, so the
      // press is passed on once.
      if (bar().hidden) return;
      hideSelBar();
      // This is the first press, not the latest move, so the new gesture begins where the pointer
      // went down.
      press(event);
    },
  });
}

export function initSelectionBar(): void {
  mount(pageStage().appendChild(bar()), barView);
  // A press on the bar must leave the text selected.
  bar().addEventListener('mousedown', (event) => event.preventDefault());
  bar().addEventListener('pointerdown', handOnDrag);
  pageWrap().addEventListener('mouseup', (event) => event.button === 0 && showSelBar());
  pageWrap().addEventListener('pointerdown', hideSelBar);
  pageView().addEventListener('scroll', hideSelBar);
  // Only ever hides: while a drag is changing the selection the bar stays away until the button is
  // let go. A hidden bar also ends the check before the selection is read.
  document.addEventListener('selectionchange', () => bar().hidden || selInfo() || hideSelBar());
  // The bar has a fixed place in the window and does not follow the text, so it goes when the page
  // is drawn anew or stretched.
  for (const signal of [pageRendered, pageStretched, toolChosen]) signal.on(hideSelBar);
  textArrived.on(() => {
    // Must come first, as the bar is placed by the selection that this may restore or clear.
    repeatTextSelection();
    showSelBar();
  });
}
