import { html, nothing } from 'lit-html';
import type { Signal } from '#core/events';
import { isSystemDialogOpen } from '#platform/modal-requests';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { button } from './controls';
import { type IconName, icon } from './icons/icon';
import { stepFocus } from './keys';
import { element, type Mounted, mount } from './mount';
import './modal.css';

const FOCUSABLE = 'button:enabled, input:enabled, select:enabled, textarea:enabled, a[href], [tabindex="0"]';

export interface ModalOptions {
  /** Opening a modal replaces an open one of the same id. */
  id: string;
  title: string | (() => string);
  subtitle?: string | (() => string);
  icon?: IconName;
  badge?: string | (() => string);
  /** In pixels; a small window makes it less. */
  width?: number;
  /** Keeps the card from jumping as its tabs change. */
  height?: number;
  className?: string;
  closeId?: string;
  /** Makes the close button a worded one. */
  closeLabel?: string;
  /** Stands at the side without a backdrop, leaves the drawing usable, and stays when another modal opens. */
  docked?: boolean;
  /** Waits for an answer: stays on top when another modal opens. */
  insistent?: boolean;
  /** Closes no other modal as it opens. One that lies beneath the others also stays when they open. */
  joins?: 'above' | 'beneath';
  /** Further controls in the title row. */
  header?(modal: Modal): unknown;
  body(modal: Modal): unknown;
  footer?(modal: Modal): unknown;
  signals?: readonly Signal<unknown>[];
  /** Whether the user has entered something that closing would lose. Only they may then close it, and not by a stray click. */
  holdsEntry?(): boolean;
  /** Runs once, however the modal goes. */
  onClose?(): void;
}

export interface Modal extends Pick<Mounted, 'refresh' | 'flush'> {
  readonly element: HTMLDialogElement;
  close(): void;
}

/** Lowest first. */
let stack: { modal: Modal; options: ModalOptions }[] = [];

/** The modal that holds the keyboard. */
export const topDialog = (): HTMLElement | undefined => stack.findLast(({ options }) => !options.docked)?.modal.element;

/** Shortcuts must then leave the drawing behind it alone. */
export const isModalOpen = (): boolean => topDialog() !== undefined;

/** Also by a dialog of the system: the file that is chosen there is meant for what was on screen before. */
export const isAnswerAwaited = (): boolean => isSystemDialogOpen() || stack.some(({ options }) => options.insistent);

export const findModal = (id: string): Modal | undefined => stack.find(({ options }) => options.id === id)?.modal;

const textOf = (text?: string | (() => string)) => (typeof text === 'function' ? text() : text);

const closeButton = ({ closeId: id, closeLabel: label }: ModalOptions, modal: Modal) =>
  label
    ? button({ id, label, className: 'btn primary', command: modal.close })
    : button({ id, icon: 'x', title: 'Close (Esc)', className: 'btn quiet', command: modal.close });

const modalView = (options: ModalOptions, modal: Modal) => html`
  <div class="modal-card">
    <header class="modal-header">
      ${options.icon ? icon(options.icon) : nothing}
      <div class="grow">
        <h2 id="${options.id}-heading">${textOf(options.title)}</h2>
        ${options.subtitle ? html`<p class="muted">${textOf(options.subtitle)}</p>` : nothing}
      </div>
      ${options.badge ? html`<span class="badge">${textOf(options.badge)}</span>` : nothing}
      ${options.header?.(modal)}
      ${closeButton(options, modal)}
    </header>
    <div class="modal-body">${options.body(modal)}</div>
    ${options.footer ? html`<footer class="modal-footer">${options.footer(modal)}</footer>` : nothing}
  </div>
`;

function createFrame(options: ModalOptions): HTMLDialogElement {
  const { id, docked, insistent, joins, className = '', width = 520, height } = options;
  const frame = element('dialog', { id, open: true, tabIndex: -1, className: `qv-modal ${className}` });
  frame.classList.toggle('qv-side-docked', docked === true);
  frame.classList.toggle('insistent', insistent === true);
  frame.classList.toggle('beneath', joins === 'beneath');
  frame.ariaModal = String(!docked);
  frame.setAttribute('aria-labelledby', `${id}-heading`);
  frame.style.setProperty('--modal-width', `${width}px`);
  if (height) frame.style.setProperty('--modal-height', `${height}px`);
  return frame;
}

/** Shows a modal panel; an element marked `autofocus` takes the focus. */
export function openModal(options: ModalOptions): Modal {
  for (const other of stack) {
    const givesWay = !options.joins && rank(other.options) === RANKS.plain && !other.options.holdsEntry?.();
    if (givesWay || other.options.id === options.id) other.modal.close();
  }
  const focusedBefore = document.activeElement;
  const frame = document.body.appendChild(createFrame(options));
  const modal: Modal = {
    element: frame,
    refresh: () => view.refresh(),
    flush: () => view.flush(),
    close() {
      if (!stack.some((entry) => entry.modal === modal)) return;
      stack = stack.filter((entry) => entry.modal !== modal);
      view.unmount();
      frame.remove();
      if (focusedBefore instanceof HTMLElement && !options.docked) focusedBefore.focus({ preventScroll: true });
      options.onClose?.();
    },
  };
  stack = [...stack, { modal, options }].sort((a, b) => rank(a.options) - rank(b.options));
  const view = mount(frame, () => modalView(options, modal), options.signals);
  frame.addEventListener('pointerdown', (event) => {
    if (event.target !== frame) return;
    // Cancelling the press leaves the caret where it was.
    if (options.holdsEntry?.()) event.preventDefault();
    else modal.close();
  });
  if (!options.docked && stack.at(-1)?.modal === modal)
    (frame.querySelector<HTMLElement>('[autofocus]') ?? frame).focus();
  return modal;
}

const RANKS = { docked: 0, beneath: 1, plain: 2, insistent: 3 };

function rank({ docked, insistent, joins }: ModalOptions): number {
  if (insistent) return RANKS.insistent;
  if (docked) return RANKS.docked;
  return joins === 'beneath' ? RANKS.beneath : RANKS.plain;
}

function onKey(event: KeyboardEvent): void {
  const top = stack.at(-1);
  if (!top || event.isComposing) return;
  if (event.key === 'Escape') {
    event.stopPropagation();
    top.modal.close();
  } else if (event.key === 'Tab' && !top.options.docked) {
    event.preventDefault();
    const reachable = [...top.modal.element.querySelectorAll<HTMLElement>(FOCUSABLE)];
    stepFocus(
      reachable.filter((control) => control.checkVisibility()),
      event.shiftKey ? -1 : 1,
    );
  }
}

/** Escape closes the top modal and goes no further; the views listen on the window, after this. */
export function initModals(): void {
  document.addEventListener('keydown', onKey);
  unsavedWorkTests.add(() => stack.some(({ options }) => options.holdsEntry?.()));
}
