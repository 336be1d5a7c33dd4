import { render } from 'lit-html';
import type { Signal } from '#core/events';
import { commandRan } from './commands';
import { languageChanged } from './i18n/language';

export interface Mounted {
  /** Renders again before the next paint; many calls cost one render. */
  refresh(): void;
  /** Renders now, for code that goes on to measure or focus the result. */
  flush(): void;
  unmount(): void;
}

/** Keeps `host` showing `view`: now, on each of `signals`, after every command and when the language changes. */
export function mount(host: HTMLElement, view: () => unknown, signals: readonly Signal<unknown>[] = []): Mounted {
  let stale = false;
  const flush = (): void => {
    stale = false;
    render(view(), host);
  };
  const refresh = (): void => {
    if (stale) return;
    stale = true;
    queueMicrotask(() => stale && flush());
  };
  const subscriptions = [...signals, commandRan, languageChanged].map((signal) => signal.on(refresh));
  flush();
  return {
    refresh,
    flush,
    unmount() {
      stale = false;
      for (const unsubscribe of subscriptions) unsubscribe();
    },
  };
}

/** An element that code holds on to: a render root, a canvas, a pane that gets moved about. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), properties);
}
