/*
 * Shows a toolbar over the page for the words and markups picked in order, and hides it while none
 * are picked. `barView` draws the separator choice, the buttons and one chip for each entry; all
 * of them act on the list of the current document, which this code does not keep itself. The first
 * call of `renderOrderedSelectionBar` builds and mounts the bar, and later calls flush that same
 * mount. When the bar changes size, `makeScrollRoom` shifts the scroll position by the difference,
 * so that the next pick finds the words where they were.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { lazy } from '#core/lazy';
import { parseDecimal } from '#core/numbers';
import { perform } from '#ui/commands';
import { button, selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import type { MarkupSubtype } from '../../comments/kinds';
import { studioChanged } from '../../document/events';
import { pageView } from '../../view/page-layers';
import { MARK_COLOURS } from '../selection/selection';
import type { OrderedSelectionEntry } from './entries';
import {
  clearOrderedSelection,
  copyOrderedSelection,
  moveOrderedSelectionItem,
  NUMBERED,
  orderedEntries,
  orderedState,
  removeOrderedSelectionItem,
  wordsSeenClosely,
} from './list';
import { markOrderedSelection } from './marks';
import { editOrderedSelectionInOrder } from './retype';
import './bar.css';

const JOINERS = [
  { value: ' ', label: 'Space (1 2 3 4)' },
  { value: '\n', label: 'Newline (Lines)' },
  { value: ', ', label: 'Comma (1, 2, 3)' },
  { value: NUMBERED, label: 'Numbered (1. 2. 3.)' },
];

/**
 * A text of 22 characters is shown whole, one of 23 as its first 20 and an ellipsis, so a cut chip
 * is shorter than the longest whole one.
 */
const CHIP_TEXT = { longest: 22, cutTo: 20 };

const action = (id: string, label: string, title: string, command: () => unknown, look = '') =>
  button({ id, label: t(label), title, command, className: `btn small ${look}` });

/**
 * The marks are placed by the letters as drawn, so the close looks have to be ready before the
 * list is marked. For Whiteout no colour is handed on, as `erase` chooses its own.
 */
const marking = (sub: MarkupSubtype | 'Whiteout') => async () => {
  await wordsSeenClosely();
  markOrderedSelection(sub, sub === 'Whiteout' ? undefined : MARK_COLOURS[sub]);
};

const chipButton = (sign: string, title: string, command: () => unknown) =>
  html`<button type="button" title=${title} aria-label=${title} @click=${() => perform(command, title)}>${sign}</button>`;

/**
 * `i` counts from 0 and is what moving and removing take, while `order` counts from 1 and is what
 * the reader sees. `all` is the array that `map` passes along; it tells the last chip, which gets
 * no "Move later".
 */
function chipView({ order, str }: OrderedSelectionEntry, i: number, all: readonly unknown[]): TemplateResult {
  const shown = str.length > CHIP_TEXT.longest ? `${str.slice(0, CHIP_TEXT.cutTo)}…` : str;
  return html`${i > 0 ? html`<span class="muted">→</span>` : nothing}
    <span class="chip" title='Selected #${order}: "${str}" (Click ◀/▶ to adjust order or × to remove)'>
      <b>#${order}</b><span>${shown}</span>
      ${i > 0 ? chipButton('◀', 'Move earlier', () => moveOrderedSelectionItem(i, i - 1)) : nothing}
      ${i < all.length - 1 ? chipButton('▶', 'Move later', () => moveOrderedSelectionItem(i, i + 1)) : nothing}
      ${chipButton('×', `Remove #${order}`, () => removeOrderedSelectionItem(i))}
    </span>`;
}

/**
 * A new separator is written straight into the state of the current document, and the next copy
 * reads it from there.
 */
const barView = (entries: readonly OrderedSelectionEntry[]): TemplateResult => html`
  <div class="row">
    <span class="row" title="Strict Click-Order Multi-Selection: Items stay in exact 1 → 2 → 3 → 4 order">
      <span class="badge tone-danger">1·2·3·4</span>
      <b>Ordered Selection (${entries.length})</b>
      <span class="badge">Order Locked</span>
    </span>
    ${selectField({
      id: 'osb-join-sel',
      label: 'Join:',
      title: 'Separator when copying ordered words',
      value: orderedState().multiSelJoiner,
      options: JOINERS,
      onChange: (multiSelJoiner) => Object.assign(orderedState(), { multiSelJoiner }),
    })}
    ${action('osb-copy', 'Copy in Order', 'Copy selected words in exact 1→2→3→4 order', copyOrderedSelection, 'primary')}
    ${action('osb-edit', 'Edit in Order', 'Edit selected words in exact 1→2→3→4 order', editOrderedSelectionInOrder, 'primary')}
    ${action('osb-hl', 'Highlight', 'Highlight all selected words in order', marking('Highlight'))}
    ${action('osb-ul', 'Underline', 'Underline all selected words in order', marking('Underline'))}
    ${action('osb-st', 'Strike', 'Strikeout all selected words in order', marking('StrikeOut'))}
    ${action('osb-del', 'Erase', 'Whiteout / Erase selected items', marking('Whiteout'), 'danger')}
    ${button({ id: 'osb-clear', label: '✕ Clear', className: 'btn small quiet', command: clearOrderedSelection })}
  </div>
  <div id="osb-chips" class="row">${entries.map(chipView)}</div>
`;

/** The page stays where it is between two picks, yet the words under the bar can be scrolled out from under it. */
function makeScrollRoom(bar: HTMLElement): void {
  const view = pageView();
  const roomBefore = parseDecimal(view.style.getPropertyValue('--bar-room')) ?? 0;
  // Measured from the top of the bar's offset parent to its lower edge, so a gap above the bar
  // counts as well.
  const room = bar.hidden ? 0 : bar.offsetTop + bar.offsetHeight;
  const { scrollTop } = view;
  view.style.setProperty('--bar-room', `${room}px`);
  // If the room grows from 40 to 70 pixels, the view scrolls 30 further; when the bar hides, the
  // same sum takes 70 off again.
  view.scrollTop = scrollTop + room - roomBefore;
}

const mountedBar = lazy(() => {
  const bar = element('div', { id: 'qv-ordered-sel-bar', className: 'floating-bar', role: 'toolbar' });
  bar.ariaLabel = 'Ordered Selection';
  pageView().prepend(bar);
  // Chips that wrap onto another row change the height without any call from here, and so does
  // hiding the bar; the observer catches both.
  new ResizeObserver(() => makeScrollRoom(bar)).observe(bar);
  const view = () => {
    // Set within the view, so that visibility and content come from the same list at each
    // rendering.
    bar.hidden = orderedEntries().length === 0;
    return barView(orderedEntries());
  };
  return mount(bar, view, [studioChanged]);
});

/** From the first call on, the bar follows the list by itself. */
export const renderOrderedSelectionBar = (): void => mountedBar().flush();
