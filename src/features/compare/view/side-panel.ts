import { html, type TemplateResult } from 'lit-html';
import { createEvent, createRegistry } from '#core/events';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import { element, lazy, mount } from '#ui/mount';
import { createSidePanel, type SidePanel } from '#ui/side-panel';
import { tabStrip } from '#ui/tabs';
import { showToast } from '#ui/toast';

export interface ComparePane {
  /** The tab's code: "d", "t", "cam", "m". */
  id: string;
  title: string;
  phrase?: string;
  tooltip?: string;
  icon?: IconName;
  /** Lower orders stand further left. */
  order: number;
  /** A render root of its own, so that it can be moved about. It gets a column's height. */
  element: HTMLElement;
}

const panes = createRegistry<ComparePane>();
const lentPanes = new Set<string>();
let chosenPane = 'd';

/** A pane was added, lent or taken back, or another tab chosen. */
export const panesChanged = createEvent();

/** Somebody wants a pane in front. Whoever has borrowed it brings it there. */
export const paneActivated = createEvent<string>();

/** Buttons of the tab bar, in front of the collapse button. */
export const sidePanelTools = createRegistry<() => unknown>();

export const comparePanes = (): ComparePane[] => panes.all().toSorted((a, b) => a.order - b.order);

const housedPanes = (): ComparePane[] => comparePanes().filter(({ id }) => !lentPanes.has(id));

/** The pane in front of the side panel. */
export function activeComparePane(): string | undefined {
  const housed = housedPanes();
  return (housed.find(({ id }) => id === chosenPane) ?? housed.at(0))?.id;
}

export const compareSidePanel: () => SidePanel = lazy(() => createSidePanel(0));

function housePanes(): void {
  const { content } = compareSidePanel();
  for (const pane of housedPanes()) {
    if (pane.element.parentElement !== content) content.append(pane.element);
    pane.element.hidden = pane.id !== activeComparePane();
  }
  panesChanged.emit();
}

export function addComparePane(pane: ComparePane): void {
  pane.element.classList.add('compare-pane');
  panes.add(pane);
  housePanes();
}

export function activateComparePane(id: string): void {
  if (!lentPanes.has(id)) chosenPane = id;
  housePanes();
  paneActivated.emit(id);
}

/** While a pane is lent the side panel has no tab for it and leaves placing and showing its element to the borrower. */
export function lendComparePane(id: string, lent: boolean): void {
  if (lent) lentPanes.add(id);
  else lentPanes.delete(id);
  housePanes();
}

function collapse(): void {
  compareSidePanel().toggle(true);
  showToast('Sidebar closed — Full PDF page expanded (Click edge tab or press ] to reopen).');
}

function tabBar(): TemplateResult {
  const tabs = housedPanes().map(({ id, title, phrase, tooltip }) => ({
    key: id,
    label: t(title, phrase),
    title: tooltip,
    data: { t: id },
  }));
  return html`
    ${tabStrip({ tabs, active: activeComparePane() ?? '', onSelect: activateComparePane, className: 'grow' })}
    ${sidePanelTools.all().map((tool) => tool())}
    ${button({
      icon: 'next',
      title: 'Collapse Sidebar to view full PDF page ([ or Ctrl+B)',
      className: 'btn quiet small qv-sidebar-collapse-btn',
      command: collapse,
    })}
  `;
}

export function mountSidePanelTabs(): void {
  const bar = element('div', { className: 'pane-tabs' });
  compareSidePanel().content.prepend(bar);
  mount(bar, tabBar, [panesChanged]);
}
