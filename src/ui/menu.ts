import { html, nothing, render } from 'lit-html';
import { clamp } from '#core/geometry';
import { type CommandRef, perform } from './commands';
import { type IconName, icon } from './icons/icon';
import { stepFocus } from './keys';
import { element } from './mount';
import { viewShown } from './views';
import './menu.css';

const EDGE_MARGIN = 4;
const FAR_EDGE_MARGIN = 6;
const MAX_COLUMNS = 4;
/** The way to a submenu leads across the items below its own; it stays open this long while they are crossed. */
const SUBMENU_GRACE_MS = 250;

export interface MenuItem {
  /** The label. */
  l: string;
  ic?: IconName;
  /** The tooltip. */
  title?: string;
  /** The action. */
  a?: CommandRef | (() => unknown);
  /** Disabled. */
  dis?: boolean;
  checked?: boolean;
  /** The key shown at the right, in the menu bar's menus. */
  key?: string;
  sub?: readonly MenuEntry[];
}

/** An item, a heading or a separator. */
export type MenuEntry = MenuItem | { h: string } | '-';

interface MenuOptions {
  id?: string;
  /** A press on this element does not dismiss the menu: its owner deals with it. */
  owner?: Element;
  /** The pointer does not take the focus: a field that lost it would hide its selection and commit its text. */
  leavesFocus?: boolean;
  onClose?(): void;
  /** The left or right arrow key was pressed with nowhere to go inside the menu. */
  onSideStep?(step: 1 | -1): void;
}

/** Said in place of a choice that no longer means what it did. */
export const MENU_OUTDATED = 'The page has changed since the menu was opened. Please choose again.';

/** The open menu, then each submenu opened from it. */
let panels: HTMLElement[] = [];
let options: MenuOptions = {};
let graceTimer: number | undefined;
let focusedBefore: Element | null = null;

export const isMenuOpen = (): boolean => panels.length > 0;

function closeFrom(depth: number): void {
  clearTimeout(graceTimer);
  for (const panel of panels.splice(depth)) panel.remove();
  panels.at(-1)?.querySelector('[aria-expanded=true]')?.setAttribute('aria-expanded', 'false');
}

export function closeMenu(): void {
  if (!isMenuOpen()) return;
  const hadFocus = panels.some((panel) => panel.contains(document.activeElement));
  closeFrom(0);
  if (hadFocus && focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
  options.onClose?.();
}

const itemsOf = (panel: HTMLElement | undefined) => [...(panel?.querySelectorAll<HTMLElement>('button:enabled') ?? [])];

/** For a menu that was opened by the keyboard. */
export function focusFirstItem(): void {
  itemsOf(panels.at(-1))[0]?.focus();
}

function entryView(entry: MenuEntry, depth: number): unknown {
  if (entry === '-') return html`<hr />`;
  if ('h' in entry) return html`<div class="menu-heading">${entry.h}</div>`;
  const point = (item: EventTarget | null): void => {
    closeFrom(depth + 1);
    if (!(item instanceof HTMLElement)) return;
    if (!options.leavesFocus) item.focus();
    if (!entry.sub || entry.dis) return;
    item.ariaExpanded = 'true';
    const { left, right, top } = item.getBoundingClientRect();
    openPanel(entry.sub, (width) => (right + width < innerWidth ? right : left - width), top - EDGE_MARGIN);
  };
  const hover = ({ currentTarget, pointerType }: PointerEvent): void => {
    clearTimeout(graceTimer);
    const crossesOpenSubmenu = pointerType === 'mouse' && panels.length > depth + 1;
    if (crossesOpenSubmenu) graceTimer = window.setTimeout(() => point(currentTarget), SUBMENU_GRACE_MS);
    else point(currentTarget);
  };
  const choose = (event: MouseEvent): void => {
    if (entry.sub) {
      point(event.currentTarget);
      if (event.detail === 0) focusFirstItem();
      return;
    }
    closeMenu();
    if (entry.a) void perform(entry.a, entry.l);
  };
  const leading = entry.checked ? 'check' : entry.ic;
  return html`<button
    type="button"
    role=${entry.checked === undefined ? 'menuitem' : 'menuitemcheckbox'}
    aria-checked=${entry.checked ?? nothing}
    aria-haspopup=${entry.sub ? 'menu' : nothing}
    title=${entry.title || nothing}
    ?disabled=${entry.dis}
    @pointerenter=${hover}
    @pointerleave=${() => clearTimeout(graceTimer)}
    @click=${choose}
  >${leading ? icon(leading) : html`<span class="icon"></span>`}<span class="grow">${entry.l}</span>${
    entry.key ? html`<span class="menu-key">${entry.key}</span>` : nothing
  }${entry.sub ? icon('chevronRight') : nothing}</button>`;
}

const hasSubmenu = (entry: MenuEntry): boolean => typeof entry === 'object' && 'sub' in entry;

/** A menu taller than the window runs on in further columns, where a scrolled one would hide its end. */
function spreadOverColumns(panel: HTMLElement): void {
  const overflows = (): boolean => panel.scrollHeight > panel.clientHeight || panel.scrollWidth > panel.clientWidth;
  for (let count = 2; count <= MAX_COLUMNS && overflows(); count++) panel.style.columnCount = String(count);
}

function openPanel(entries: readonly MenuEntry[], leftFor: (width: number) => number, top: number): HTMLElement {
  const panel = document.body.appendChild(element('div', { className: 'menu', role: 'menu' }));
  if (options.leavesFocus) {
    panel.classList.add('leaves-focus');
    panel.addEventListener('pointerdown', (press) => press.preventDefault());
  }
  const depth = panels.length;
  panels = [...panels, panel];
  render(
    entries.map((entry) => entryView(entry, depth)),
    panel,
  );
  if (!entries.some(hasSubmenu)) spreadOverColumns(panel);
  // The page may be zoomed by the interface scale; positions are in window pixels.
  const { width, height } = panel.getBoundingClientRect();
  const zoom = panel.currentCSSZoom;
  panel.style.left = `${clamp(leftFor(width), EDGE_MARGIN, innerWidth - width - FAR_EDGE_MARGIN) / zoom}px`;
  panel.style.top = `${clamp(top, EDGE_MARGIN, innerHeight - height - FAR_EDGE_MARGIN) / zoom}px`;
  return panel;
}

export function openMenu(x: number, y: number, entries: readonly MenuEntry[], menuOptions: MenuOptions): void {
  closeMenu();
  options = menuOptions;
  focusedBefore = document.activeElement;
  openPanel(entries, () => x, y).id = options.id ?? '';
}

/** The context menu, at a point of the window. */
export const showCtx = (x: number, y: number, entries: readonly MenuEntry[]): void =>
  openMenu(x, y, entries, { id: 'ctxmenu' });

function onKey(event: KeyboardEvent): void {
  if (!isMenuOpen()) return;
  // An open menu has the keyboard to itself; Enter and Space still press its focused item.
  event.stopImmediatePropagation();
  const focused = document.activeElement;
  const depth = Math.max(
    0,
    panels.findIndex((panel) => panel.contains(focused)),
  );
  if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
    closeFrom(depth + 1);
    stepFocus(itemsOf(panels[depth]), event.key === 'ArrowDown' ? 1 : -1);
  } else if (event.key === 'Home' || event.key === 'End') {
    closeFrom(depth + 1);
    itemsOf(panels[depth])
      .at(event.key === 'Home' ? 0 : -1)
      ?.focus();
  } else if (event.key === 'ArrowRight' && focused?.ariaHasPopup === 'menu' && panels[depth].contains(focused)) {
    focused.dispatchEvent(new PointerEvent('pointerenter'));
    focusFirstItem();
  } else if (event.key === 'ArrowLeft' && depth > 0) {
    panels[depth - 1].querySelector<HTMLElement>('[aria-expanded=true]')?.focus();
    closeFrom(depth);
  } else if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') {
    options.onSideStep?.(event.key === 'ArrowRight' ? 1 : -1);
  } else if (event.key === 'Escape' || event.key === 'Tab') {
    closeMenu();
  }
  const pressesItem = (event.key === 'Enter' || event.key === ' ') && panels[depth]?.contains(focused);
  if (!pressesItem) event.preventDefault();
}

export function initMenus(): void {
  const onPress = ({ target }: PointerEvent): void => {
    const inside = target instanceof Node && [...panels, options.owner].some((part) => part?.contains(target));
    if (!inside) closeMenu();
  };
  window.addEventListener('pointerdown', onPress, { capture: true });
  window.addEventListener('keydown', onKey, { capture: true });
  window.addEventListener('blur', closeMenu);
  viewShown.on(closeMenu);
}
