import { html, type TemplateResult } from 'lit-html';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { type IconName, icon } from '#ui/icons/icon';
import { refreshAllUI } from '../document/events';

export type Dock = 'layers' | 'props';

const HEADERS: Record<Dock, { icon: IconName; title: string; phrase: string; minimize: string }> = {
  layers: { icon: 'layers', title: 'Layers', phrase: 'dxfLayersHead', minimize: 'Minimize Layers Dock' },
  props: { icon: 'gear', title: 'Inspector & Diffs', phrase: 'dxfPropsHead', minimize: 'Minimize Inspector Dock' },
};

const shown: Record<Dock, boolean> = { layers: true, props: true };

export const isDockShown = (dock: Dock): boolean => shown[dock];

export function toggleDock(dock: Dock): void {
  shown[dock] = !shown[dock];
  refreshAllUI();
}

/** Without `show`, each dock flips. */
export function toggleDocks(show?: boolean): void {
  shown.layers = show ?? !shown.layers;
  shown.props = show ?? !shown.props;
  refreshAllUI();
}

export function dockHeader(dock: Dock, { badge, action }: { badge?: unknown; action?: unknown }): TemplateResult {
  const header = HEADERS[dock];
  return html`
    <div class="dxf-dock-header">
      <span class="dxf-dock-grip" aria-hidden="true">⋮⋮</span>
      ${icon(header.icon)}<b class="truncate">${t(header.title, header.phrase)}</b>${badge}
      <span class="grow"></span>${action}
      ${button({
        label: '—',
        title: header.minimize,
        className: 'btn quiet small',
        data: { 'dxf-pane': dock, 'dxf-pos': 'hide' },
        command: ['dxfToggleDock', dock],
      })}
    </div>
  `;
}
