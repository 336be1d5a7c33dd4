import { html, nothing, type TemplateResult } from 'lit-html';
import { createEvent, createRegistry, type Signal } from '#core/events';
import { element, mount } from './mount';
import { followCountedText } from './progress';
import { currentView, type ViewName, viewShown } from './views';
import './status-bar.css';

export interface StatusLine {
  readonly id: string;
  readonly changed: Signal;
  text(): string;
  set(text: string): void;
  /** A control for what the text advises. */
  offer?(): unknown;
}

/** The state of a view's status line; it needs no page, so logic can report to it. */
export function createStatusLine(id: string, initialText = '', offer?: () => unknown): StatusLine {
  const changed = createEvent();
  let text = initialText;
  return {
    id,
    changed,
    offer,
    text: () => text,
    set(next) {
      text = next;
      followCountedText(next);
      changed.emit();
    },
  };
}

const chips = createRegistry<{ order: number; view: () => unknown }>();
const chipsChanged = createEvent();

/** Adds a chip that follows the user from footer to footer. Lower orders stand further left. */
export function addStatusChip(order: number, view: () => unknown, signals: readonly Signal<unknown>[]): void {
  chips.add({ order, view });
  for (const signal of signals) signal.on(() => chipsChanged.emit());
  chipsChanged.emit();
}

function chipsView(): TemplateResult {
  const inOrder = chips.all().toSorted((a, b) => a.order - b.order);
  return html`<span id="qv-top-status" class="row">${inOrder.map((chip) => chip.view())}</span>`;
}

/** A view's footer: its status line, the shared chips, then `readout` (a position, a page size). */
export function createFooter(view: ViewName, status: StatusLine, readout: HTMLElement): HTMLElement {
  const footer = element('footer', { className: 'status-bar' });
  const footerView = () => html`
    <span id=${status.id} class="grow truncate" role="status" title=${status.text()}>${status.text()}</span>
    ${status.offer?.()} ${currentView() === view ? chipsView() : nothing} ${readout}
  `;
  mount(footer, footerView, [status.changed, chipsChanged, viewShown]);
  return footer;
}
