/** Menus and panels as the walk sees them: controls known by name, which come and go with the state. */
import type { Point } from '#core/geometry';
import type { App } from '#tests/driver';

export interface Control {
  name: string;
  /** The heading of a menu that it stands under. Under another, the same entry acts on something else. */
  group: string;
  disabled: boolean;
}

/** Answers the controls on offer just now, and works the one that is `wanted` if it is among them and enabled. */
export type Surface = (app: App, wanted?: Control) => Promise<Control[]>;

interface MenuVisit {
  selector: string;
  event: 'click' | 'contextmenu';
  /** In the window; the middle of the element when left out. */
  point?: Point;
  wanted?: Control;
}

/** Runs in the page. */
function visitMenu({ selector, event, point, wanted }: MenuVisit): Control[] {
  const target = document.querySelector(selector);
  if (!target) return [];
  const close = () => window.dispatchEvent(new Event('blur'));
  const { x, y, width, height } = target.getBoundingClientRect();
  const at = { clientX: point?.x ?? x + width / 2, clientY: point?.y ?? y + height / 2 };
  close();
  target.dispatchEvent(new MouseEvent(event, { ...at, bubbles: true, cancelable: true }));

  const controls: Control[] = [];
  const searchTopPanel = (path: string): HTMLButtonElement | undefined => {
    let group = '';
    for (const row of [...document.querySelectorAll('.menu')].at(-1)?.children ?? []) {
      if (!(row instanceof HTMLButtonElement)) {
        group = row.textContent.replace(/\d+/g, '…');
      } else if (row.ariaHasPopup && !row.disabled) {
        row.click();
        const found = searchTopPanel(`${path}${row.textContent} > `);
        if (found) return found;
      } else {
        const name = path + row.textContent;
        controls.push({ name, group, disabled: row.disabled });
        if (name === wanted?.name && group === wanted.group && !row.disabled) return row;
      }
    }
    return undefined;
  };
  searchTopPanel('')?.click();
  close();
  return controls;
}

export const dropDown =
  (name: string): Surface =>
  ({ page }, wanted) =>
    page.evaluate(visitMenu, { selector: `.mb[data-menu-key=${name}]`, event: 'click' as const, wanted });

export const contextMenu =
  (selector: string, where?: (app: App) => Promise<Point>): Surface =>
  async (app, wanted) =>
    app.page.evaluate(visitMenu, { selector, event: 'contextmenu' as const, point: await where?.(app), wanted });

/** Runs in the page. Presses a button, or gives a field another value as a user would. */
function visitPanel({ selector, wanted }: { selector: string; wanted?: Control }): Control[] {
  const operate = (control: HTMLElement): void => {
    if (control instanceof HTMLSelectElement) {
      control.selectedIndex = control.selectedIndex > 0 ? 0 : 1;
    } else if (control instanceof HTMLInputElement && control.type === 'color') {
      control.value = '#336699';
    } else if (control instanceof HTMLInputElement && control.type !== 'checkbox' && control.type !== 'radio') {
      control.value = String((Number(control.value) || 0) + 1);
    } else if (control instanceof HTMLTextAreaElement) {
      control.value += '1';
    } else {
      control.click();
      return;
    }
    for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }));
  };
  // The rows of a list have the same controls, which differ in a number or a quoted name; the last stands for all.
  const nameOf = (control: HTMLElement): string =>
    control.id ||
    (control.title || control.ariaLabel || (control.closest('label') ?? control).textContent)
      .replace(/'.*'|\d+/g, '…')
      .replace(/\s+/g, ' ')
      .trim() ||
    control.className;
  const elements = [
    ...document.querySelectorAll<HTMLElement>(`${selector} :is(button, select, input, textarea, .card[tabindex])`),
  ];
  const controls = elements.map((control) => ({
    name: nameOf(control),
    group: control.closest('.odock-pane')?.id ?? '',
    disabled: control.matches(':disabled'),
  }));
  const index = controls.findLastIndex(
    ({ name, group, disabled }) => name === wanted?.name && group === wanted.group && !disabled,
  );
  if (index >= 0) operate(elements[index]);
  return controls;
}

export const panel =
  (selector: string): Surface =>
  ({ page }, wanted) =>
    page.evaluate(visitPanel, { selector, wanted });
