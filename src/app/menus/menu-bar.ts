/*
 * Draws the menu bar and drops its menus down, by mouse or keyboard. A button either runs a
 * command at once or opens a list, and the one open menu is kept in `dropped`. Each change of it
 * goes through setDropped, which emits menuBarChanged so that the bar can be drawn again with the
 * right aria-expanded.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { createEvent } from '#core/events';
import { perform } from '#ui/commands';
import { t } from '#ui/i18n/language';
import { stepFocus } from '#ui/keys';
import { closeMenu, focusFirstItem, openMenu } from '#ui/menu';
import { MENUS, type Menu } from './menus';
import { entriesOf } from './rows';
import './menu-bar.css';

/** The menu that is dropped down. Pointing at its neighbours then opens those. */
let dropped: Menu | undefined;

export const menuBarChanged = createEvent();

const buttons = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('#menubar .mb')];

function setDropped(menu: Menu | undefined): void {
  dropped = menu;
  menuBarChanged.emit();
}

function dropNeighbour(menu: Menu, step: 1 | -1): void {
  // Wraps at both ends: from the first menu, (0 - 1) % length is -1, which at() reads as the last;
  // from the last, length % length is 0.
  const neighbour = MENUS.at((MENUS.indexOf(menu) + step) % MENUS.length) ?? menu;
  // Menus that only run a command are stepped over. This ends at the latest at the starting menu,
  // which has rows itself.
  if ('rows' in neighbour) dropDown(neighbour, true);
  else dropNeighbour(neighbour, step);
}

function dropDown(menu: Menu, byKey: boolean): void {
  if (!('rows' in menu)) return;
  // Buttons are matched to menus by position, which holds because menuBar renders them from MENUS
  // in order.
  const owner = buttons()[MENUS.indexOf(menu)];
  const { left, bottom } = owner.getBoundingClientRect();
  openMenu(left, bottom, entriesOf(menu.rows), {
    id: 'menudrop',
    owner,
    onClose() {
      setDropped(undefined);
      // Focus goes back to the button only after opening by key; a mouse user's focus never left
      // the text.
      if (byKey) owner.focus();
    },
    onSideStep: (step) => dropNeighbour(menu, step),
  });
  // Set after openMenu: if opening closes a menu still down, that one's onClose clears `dropped`
  // and must not wipe the new value.
  setDropped(menu);
  if (byKey) focusFirstItem();
}

function press(menu: Menu, byKey: boolean): void {
  if ('command' in menu) void perform(menu.command, menu.name);
  else if (dropped === menu) closeMenu();
  else dropDown(menu, byKey);
}

function onKey(menu: Menu, event: KeyboardEvent): void {
  if (event.key === 'ArrowDown') dropDown(menu, true);
  else if (event.key === 'Enter' || event.key === ' ') press(menu, true);
  else if (event.key === 'ArrowLeft') stepFocus(buttons(), -1);
  else if (event.key === 'ArrowRight') stepFocus(buttons(), 1);
  else return;
  // Otherwise Enter would also click the button, and that second press would close the menu again.
  event.preventDefault();
  // Keeps the key from the window listener that dispatches shortcuts.
  event.stopPropagation();
}

/** A press leaves the focus where it is: the text being typed or selected may be what the menu is opened for. */
const keepFocus = (event: MouseEvent): void => event.preventDefault();

/**
 * Only the first button is a tab stop; the arrow keys reach the others. Pointing at a button opens
 * it only while another menu is down.
 */
const buttonView = (menu: Menu, index: number) => html`<button
  type="button"
  class="mb"
  role="menuitem"
  tabindex=${index === 0 ? 0 : -1}
  data-menu-key=${menu.name}
  aria-haspopup=${'rows' in menu ? 'menu' : nothing}
  aria-expanded=${'rows' in menu ? dropped === menu : nothing}
  @mousedown=${keepFocus}
  @click=${() => press(menu, false)}
  @pointerenter=${() => dropped && dropped !== menu && dropDown(menu, false)}
  @keydown=${(event: KeyboardEvent) => onKey(menu, event)}
>${t(menu.name)}</button>`;

export const menuBar = (): TemplateResult => html`<div id="menubar" role="menubar">${MENUS.map(buttonView)}</div>`;
