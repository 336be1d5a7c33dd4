/** The frame round a panel's content: its header and its resize handles. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { comparePane } from '#features/compare';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { icon } from '#ui/icons/icon';
import { mount } from '#ui/mount';
import { dragPanel, type ResizeHandle, resizePanel } from './drag';
import { layoutChanged, OrvaneDockManager, raise } from './layout';
import { placePane } from './layout-pass';
import { closePanel, dockPanel, toggleShade } from './operations';
import { type DockPanel, HOME_ZONE, type PanelId } from './panels';
import { paneElements } from './skeleton';

const FLASH = 'odock-flash';

const HANDLES: readonly { handle: ResizeHandle; title: string }[] = [
  { handle: 'right', title: 'Drag to resize width' },
  { handle: 'bottom', title: 'Drag to resize height' },
  { handle: 'corner', title: 'Drag corner to resize window' },
];

/**
 * Presses and double clicks on the header's buttons bubble up to the header, where they would
 * start a drag or shade the panel. `closest` also catches those that land on something inside a
 * button.
 */
const isOnButton = ({ target }: Event): boolean => target instanceof Element && target.closest('button') !== null;

/**
 * The handlers hold the layout's own panel object, not a copy, so a click acts on the zone and
 * shading the panel has at that moment.
 */
function header(panel: DockPanel): TemplateResult {
  const className = 'btn quiet small';
  const home = button({
    label: t('↵ Dock'),
    title: 'Return Panel to Main Right Sidebar Dock',
    className,
    command: () => dockPanel(panel.id, HOME_ZONE),
  });
  return html`<header
    class="odock-pane-header"
    title="Drag to move or dock anywhere · Double-click to shade/expand"
    @pointerdown=${(press: PointerEvent) => isOnButton(press) || dragPanel(panel, press)}
    @dblclick=${(event: MouseEvent) => isOnButton(event) || toggleShade(panel)}
  >
    ${icon('grip')} ${icon(panel.icon)}
    <b class="grow truncate">${t(panel.title)}</b>
    ${panel.zone === HOME_ZONE ? nothing : home}
    ${button({ label: panel.shaded ? '□' : '—', title: 'Minimize / Shade Panel Body', className, command: () => toggleShade(panel) })}
    ${button({ label: '×', title: 'Close / Return Panel', className: `${className} odock-close`, command: () => closePanel(panel) })}
  </header>`;
}

const resizeHandles = (panel: DockPanel): TemplateResult[] =>
  HANDLES.map(
    ({ handle, title }) =>
      html`<div class="odock-resize ${handle}" title=${title} @pointerdown=${(press: PointerEvent) => resizePanel(panel, handle, press)}></div>`,
  );

/**
 * Fills the pane that the skeleton made and adds its listeners. They sit on the pane itself, which
 * is moved between zones and not rebuilt, so one call per panel is enough; a second would add them
 * twice.
 */
export function buildPane(panel: DockPanel): void {
  const pane = paneElements()[panel.id];
  // A function, so that each `layoutChanged` draws the header from the panel's current state, such
  // as the return button that shows only away from home.
  const view = () =>
    html`${header(panel)}<div class="odock-pane-body">${comparePane(panel.id)}</div>${resizeHandles(panel)}`;
  pane.ariaLabel = panel.title;
  mount(pane, view, [layoutChanged]);
  // A press anywhere in a floating pane brings it to the front, except on a resize handle, which
  // stops the event. Only the stacking number changes, so placing this one pane is enough.
  pane.addEventListener('pointerdown', () => {
    if (panel.zone !== 'float') return;
    raise(OrvaneDockManager, panel);
    placePane(panel);
  });
  // Left on, the pulse would play again whenever the pane is moved or shown.
  pane.addEventListener('animationend', () => pane.classList.remove(FLASH));
}

/**
 * Adding a class that is already there does not restart its animation. A panel asked for again
 * during its pulse therefore has its running animations set back to the start.
 */
export function flashPane(id: PanelId): void {
  const pane = paneElements()[id];
  pane.classList.add(FLASH);
  for (const pulse of pane.getAnimations()) pulse.currentTime = 0;
}
