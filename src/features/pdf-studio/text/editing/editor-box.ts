/** The on-page editor's elements: a bar, and a text area that looks like the text it will leave. */
import { html, render, type TemplateResult } from 'lit-html';
import { clamp, type Point } from '#core/geometry';
import { cssFam } from '#platform/fonts/catalog';
import { widestLine } from '#platform/fonts/metrics';
import { button } from '#ui/controls';
import { insertAtCaret } from '#ui/dialog/symbol-bar';
import { trackDrag } from '#ui/drag';
import { element } from '#ui/mount';
import { standsForPageText } from '../../annotations/types';
import { currentDocument, K } from '../../document/state';
import { pagePointOf, pageStage, pageWrap } from '../../view/page-layers';
import { WHITE } from '../page/ink';
import type { InlineText } from './draft';
import './editor-box.css';

const SYMBOLS = ['Ω', 'µ', '±', '⌀', '°', 'Δ', '✓', '✗'];
const PLACEHOLDER = 'Type text here...';

/** In screen pixels. */
const EDGE_MARGIN = 4;
const ROOM_AT_RIGHT = 140;
const LEAST_DRAG = 4;
const MIN_FONT_SIZE = 10;
/** In font sizes: room for the caret. */
const CARET_ROOM = 0.5;

interface Actions {
  commit(): unknown;
  cancel(): unknown;
  /** Whether a point of the page is on another text than the one being edited. */
  isNextAt(at: Point): boolean;
}

export interface EditorBox {
  readonly textarea: HTMLTextAreaElement;
  /** Places, styles and sizes the box from the state, at the present zoom. */
  restyle(): void;
  remove(): void;
}

function barView(state: InlineText, textarea: HTMLTextAreaElement, { commit, cancel }: Actions): TemplateResult {
  const quiet = 'btn quiet small';
  const symbolButton = (sym: string) =>
    button({
      label: sym,
      title: `Insert ${sym}`,
      className: `${quiet} qv-inline-sym`,
      data: { sym },
      command: () => insertAtCaret(textarea, sym),
    });
  return html`
    <span
      class="qv-inline-drag-lbl muted"
      title=${isPageText(state) ? 'Drag to move this bar' : 'Drag to reposition text box on page'}
      >⠿ ${state.mode === 'pdfItem' ? 'Edit PDF Text' : 'Type on PDF'}</span
    >
    ${SYMBOLS.map(symbolButton)}
    ${button({
      id: 'qv-inline-eq-btn',
      label: 'π Eq',
      title: 'Open the Equation Builder (Alt+=)',
      className: quiet,
      command: 'eEquation',
    })}
    ${button({
      id: 'qv-inline-text-ok',
      label: '✓ Done',
      title: 'Apply Text to PDF Page (Ctrl+Enter)',
      className: 'btn primary small',
      command: commit,
    })}
    ${button({ id: 'qv-inline-text-cancel', label: '✕', title: 'Cancel (Esc)', className: quiet, command: cancel })}
  `;
}

/** Page text is edited on its own paper, or light letters could not be read. Plain white is the style sheet's. */
function backdropOf({ bgBox, bgColor, pdfItem }: InlineText): string {
  if (bgBox) return bgColor;
  return pdfItem?.pdfBgColor && pdfItem.pdfBgColor !== WHITE ? pdfItem.pdfBgColor : '';
}

const shownSize = ({ size }: InlineText): number => Math.max(MIN_FONT_SIZE, size * K());

function dress(textarea: HTMLTextAreaElement, state: InlineText): void {
  const size = shownSize(state);
  const font = `${state.italic ? 'italic ' : ''}${state.bold ? 'bold ' : ''}${size}px ${cssFam(state.fam)}`;
  const lines = (textarea.value || PLACEHOLDER).split('\n');
  Object.assign(textarea.style, {
    font,
    lineHeight: String(state.lineHeight),
    textDecorationLine: [state.underline && 'underline', state.strike && 'line-through'].filter(Boolean).join(' '),
    textAlign: state.align,
    color: state.color,
    background: backdropOf(state),
    // The next value of a table may be a few pixels away, and a click there must reach it.
    width: `${Math.ceil(widestLine(font, lines) + CARET_ROOM * size)}px`,
    height: `${Math.floor(lines.length * state.lineHeight * size)}px`,
    rotate: state.angle ? `${state.angle}deg` : '',
  });
}

/** Level text keeps clear of the page's edges while it is typed; it still lands on its own point. */
function place(box: HTMLElement, state: InlineText): void {
  let [left, top] = [Math.round(state.x * K()), Math.round(state.y * K())];
  if (!state.angle) {
    // Page text that is shown larger than it is reaches as far over the row above as over the one below.
    const excess = isPageText(state) ? (shownSize(state) - state.size * K()) * state.lineHeight : 0;
    left = clamp(left, EDGE_MARGIN, pageWrap().clientWidth - ROOM_AT_RIGHT);
    top = Math.max(EDGE_MARGIN, Math.round(state.y * K() - excess / 2));
  }
  Object.assign(box.style, { left: `${left}px`, top: `${top}px` });
}

/** The next text to be clicked is mostly close to this one, so the bar lies at the head of the view, on the other side. */
function keepClear(bar: HTMLElement, box: HTMLElement): void {
  const stage = pageStage().getBoundingClientRect();
  bar.classList.toggle('at-right', box.getBoundingClientRect().left < stage.left + stage.width / 2);
}

/** The page's own text, also one that an edit has replaced, is mostly a single line. */
const isPageText = ({ mode, ann }: InlineText): boolean =>
  mode === 'pdfItem' || (ann !== null && standsForPageText(ann));

function onKey(event: KeyboardEvent, state: InlineText, { commit, cancel }: Actions): void {
  const { key, ctrlKey, metaKey, shiftKey } = event;
  const commits =
    (key === 'Tab' && !ctrlKey) || (key === 'Enter' && (ctrlKey || metaKey || (isPageText(state) && !shiftKey)));
  if (event.isComposing || !(commits || key === 'Escape')) return;
  event.preventDefault();
  event.stopPropagation();
  if (commits) commit();
  else cancel();
}

/** For a click that is meant for what the editor covers. Beside the page it only ends the edit. */
function handOnClick(click: MouseEvent, { commit }: Actions): void {
  const beneath = document
    .elementsFromPoint(click.clientX, click.clientY)
    .find((layer) => pageWrap().contains(layer) && !layer.closest('.qv-inline-text-box'));
  if (!beneath) commit();
  for (const type of ['pointerdown', 'pointerup']) beneath?.dispatchEvent(new PointerEvent(type, click));
}

/** The page's own text keeps its place, so there the bar itself can be moved out of the way. */
function dragBar(
  press: PointerEvent,
  bar: HTMLElement,
  state: InlineText,
  { restyle }: EditorBox,
  actions: Actions,
): void {
  if (press.target instanceof Element && press.target.closest('button')) return;
  const { x, y } = state;
  const { offsetLeft, offsetTop } = bar;
  const { vp } = currentDocument();
  trackDrag(press, {
    threshold: LEAST_DRAG,
    move(delta) {
      if (isPageText(state)) {
        Object.assign(bar.style, { left: `${offsetLeft + delta.x}px`, top: `${offsetTop + delta.y}px`, right: 'auto' });
      } else if (vp) {
        state.x = clamp(x + delta.x / K(), 0, vp.width - state.size);
        state.y = clamp(y + delta.y / K(), 0, vp.height - state.size);
        restyle();
      }
    },
    end(moved, release) {
      if (!moved) handOnClick(release, actions);
    },
  });
}

export function showEditorBox(state: InlineText, text: string, actions: Actions): EditorBox {
  const box = element('div', { id: 'qv-inline-text-box', className: 'qv-inline-text-box' });
  const bar = element('div', { id: 'qv-inline-drag-bar', className: 'floating-bar qv-inline-text-bar' });
  const textarea = element('textarea', {
    id: 'qv-inline-textarea',
    ariaLabel: 'Text',
    placeholder: PLACEHOLDER,
    rows: 1,
    wrap: 'off',
    spellcheck: false,
    value: text,
  });
  const shown: EditorBox = {
    textarea,
    restyle() {
      dress(textarea, state);
      place(box, state);
      keepClear(bar, box);
    },
    remove() {
      box.remove();
      bar.remove();
    },
  };
  render(barView(state, textarea, actions), bar);
  // The text keeps the keyboard.
  bar.addEventListener('mousedown', (event) => event.preventDefault());
  bar.addEventListener('pointerdown', (press) => dragBar(press, bar, state, shown, actions));
  textarea.addEventListener('input', shown.restyle);
  textarea.addEventListener('click', (event) => {
    // Page text may be close to its neighbours or shown larger than it is, and an empty field has room for its hint.
    if ((isPageText(state) || textarea.value === '') && actions.isNextAt(pagePointOf(event)))
      handOnClick(event, actions);
  });
  textarea.addEventListener('keydown', (event) => onKey(event, state, actions));
  box.append(textarea);
  pageWrap().append(box);
  pageStage().append(bar);
  shown.restyle();
  textarea.focus({ preventScroll: true });
  if (state.mode !== 'new') textarea.select();
  return shown;
}
