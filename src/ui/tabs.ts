/*
 * Renders a row of tabs from plain data and reports each choice through `onSelect`. It keeps no
 * state: the caller owns `active` and has to render again with the new key before another tab
 * looks chosen. Clicks and arrow keys both go through `perform` to the same callback.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { perform } from './commands';
import { type DataAttributes, dataset } from './dataset';
import { type IconName, icon } from './icons/icon';
import { stepFocus } from './keys';

export interface Tab<Key extends string> {
  key: Key;
  label: string;
  id?: string;
  icon?: IconName;
  title?: string;
  count?: number;
  hidden?: boolean;
  className?: string;
  data?: DataAttributes;
}

interface TabStrip<Key extends string> {
  id?: string;
  tabs: readonly Tab<Key>[];
  active: Key;
  onSelect(key: Key): unknown;
  /** For tabs that can be dragged. */
  onPress?(key: Key, press: PointerEvent): void;
  className?: string;
  tabClassName?: string;
}

/** The one row of tabs, for ribbons, panels and dialogs. The arrow keys move along it. */
export function tabStrip<Key extends string>(strip: TabStrip<Key>): TemplateResult {
  const onKey = (event: KeyboardEvent): void => {
    const step = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : 0;
    // Other keys, and arrows with Alt, leave before `stopPropagation`, so handlers further out
    // still get them.
    if (step === 0 || event.altKey || !(event.currentTarget instanceof HTMLElement)) return;
    event.stopPropagation();
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]:not([hidden])')];
    // Must leave out the same tabs as the selector above, since a button's index is used to find
    // its key. With A, hidden B and C, button C has index 1, and `shown[1]` is C where
    // `strip.tabs[1]` would be B.
    const shown = strip.tabs.filter((tab) => !tab.hidden);
    const next = stepFocus(buttons, step);
    if (next) void perform(() => strip.onSelect(shown[buttons.indexOf(next)].key));
  };
  const tabView = (tab: Tab<Key>) => {
    const active = tab.key === strip.active;
    return html`<button
      type="button"
      role="tab"
      id=${tab.id ?? nothing}
      class="tab ${strip.tabClassName ?? ''} ${tab.className ?? ''}${active ? ' active on' : ''}"
      aria-selected=${active}
      tabindex=${active ? 0 : -1}
      title=${tab.title ?? nothing}
      ?hidden=${tab.hidden}
      ${dataset(tab.data)}
      @pointerdown=${(press: PointerEvent) => strip.onPress?.(tab.key, press)}
      @click=${() => perform(() => strip.onSelect(tab.key), tab.label)}
    >${tab.icon ? icon(tab.icon) : nothing}<span>${tab.label}</span>${
      tab.count === undefined ? nothing : html`<span class="badge">${tab.count}</span>`
    }</button>`;
  };
  return html`<div id=${strip.id ?? nothing} class="tabs ${strip.className ?? ''}" role="tablist" @keydown=${onKey}>${strip.tabs.map(tabView)}</div>`;
}
