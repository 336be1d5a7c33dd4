import { clamp } from '#core/geometry';
import { safeGet, safeSet } from '#platform/storage';
import { trackDrag } from './drag';
import { element } from './mount';
import './side-panel.css';

const DEFAULT_WIDTH = 330;
const LEAST_WIDTH = 220;
const LEAST_STORED_WIDTH = 200;
const DRAG_THRESHOLD = 4;

export interface SidePanel {
  /** The `aside` to place at the right of a view's main area. */
  readonly element: HTMLElement;
  /** Where the content goes: a column. */
  readonly content: HTMLElement;
  isCollapsed(): boolean;
  /** Collapses or expands; flips when not told which. */
  toggle(collapsed?: boolean): void;
}

/** A panel with a resize handle on its left edge. Its width is kept under "asideW" and `index`. */
export function createSidePanel(
  index: number,
  id?: string,
  { startWidth = DEFAULT_WIDTH, reopenTitle = 'Show the panel' } = {},
): SidePanel {
  const storageKey = `asideW${index}`;
  const panel = element('aside', { className: 'side-panel' });
  if (id) panel.id = id;
  const content = element('div', { className: 'side-panel-content' });
  const handle = element('div', {
    className: 'qv-resize',
    title: 'Drag to resize. Double-click or Ctrl+B to collapse/expand.',
  });
  const reopen = element('button', { className: 'qv-sidebar-reopen-tab', title: reopenTitle, textContent: '◀ Panel' });
  panel.append(content, handle, reopen);

  const stored = Number(safeGet(storageKey));
  const applyWidth = (width: string): void => panel.style.setProperty('--side-panel-width', width);
  const announceResize = (): void => void window.dispatchEvent(new Event('resize'));
  const toggle = (collapsed?: boolean): void => {
    panel.classList.toggle('qv-collapsed', collapsed);
    announceResize();
  };
  // Until the user chooses a width, the panel grows with its text.
  applyWidth(stored >= LEAST_STORED_WIDTH ? `${stored}px` : `calc(${startWidth}px * var(--ui-scale, 1))`);

  reopen.addEventListener('click', () => toggle(false));
  handle.addEventListener('dblclick', () => toggle());
  handle.addEventListener('pointerdown', (press) => {
    press.preventDefault();
    let widthAtPress: number | undefined;
    let width = 0;
    trackDrag(press, {
      threshold: DRAG_THRESHOLD,
      move(delta) {
        panel.classList.remove('qv-collapsed');
        widthAtPress ??= panel.offsetWidth;
        width = Math.round(clamp(widthAtPress - delta.x, LEAST_WIDTH, innerWidth / 2));
        applyWidth(`${width}px`);
      },
      end(moved) {
        if (!moved) return;
        safeSet(storageKey, String(width));
        announceResize();
      },
    });
  });

  return { element: panel, content, toggle, isCollapsed: () => panel.classList.contains('qv-collapsed') };
}
