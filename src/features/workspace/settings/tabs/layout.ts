/*
 * Builds the preset cards and a row for each dock panel, both drawn from the state of
 * `OrvaneDockManager`. The controls do not write to that state themselves: they call
 * `applyPreset`, `dockPanel` or `setPanelVisibility`. Marks, chips and checkboxes are computed
 * while the templates are built, so they follow a change once the tab is rendered again.
 */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { perform } from '#ui/commands';
import { button, fieldChecked, type Option } from '#ui/controls';
import { icon } from '#ui/icons/icon';
import { allPanels, OrvaneDockManager } from '../../docking/layout';
import { applyPreset, dockPanel, setPanelVisibility } from '../../docking/operations';
import type { DockPanel, Zone } from '../../docking/panels';
import { card, choiceGrid, section } from '../rows';

/**
 * `value` is both the argument for `applyPreset` and what is compared with `activePreset`; when
 * none of them matches, no card is marked.
 */
const PRESET_CARDS = [
  {
    value: 'classic-tabbed',
    label: 'Single Right Dock (Tabbed — Default)',
    description: 'Clean single full-height right sidebar with all 5 tabs in one dock (No Split)',
  },
  {
    value: 'dock-left-split',
    label: 'Left + Right Inspector',
    description: 'Diffs & CAM on Left Side + Visibility, Text & Markups on Right Side',
  },
  {
    value: 'dock-right-split',
    label: 'Right Up / Down Split',
    description: 'Diffs on Top-Right + CAM/DFM, Visibility & Markups on Bottom-Right',
  },
  {
    value: 'dock-quad',
    label: 'Dual-Side Quad (LU/LD + RU/RD)',
    description: 'Visibility (LU) + Markups (LD) + Diffs (RU) + CAM (RD)',
  },
  {
    value: 'dock-bottom-console',
    label: 'Bottom Console (3-Side EDA)',
    description: 'Visibility (Left) + Diffs/CAM (Right) + Text/Markups (Bottom)',
  },
  {
    value: 'dock-floating',
    label: 'Separate Floating Windows',
    description: 'Detach Diffs, CAM/DFM & Visibility into independent movable windows',
  },
];

/**
 * The labels are the wording of the chips, whereas the row's status line prints the zone value
 * itself: a visible panel in 'right-up' reads RIGHT-UP beside a lit Right Dock chip.
 */
const ZONE_CHIPS: readonly Option<Zone>[] = [
  { value: 'right-up', label: 'Right Dock' },
  { value: 'left-up', label: 'Left-Up' },
  { value: 'left-down', label: 'Left-Down' },
  { value: 'right-down', label: 'Right-Down' },
  { value: 'bottom', label: 'Bottom' },
  { value: 'float', label: 'Float Window' },
];

const presetSection = () =>
  section(
    {
      icon: 'layoutDock',
      title: 'Panels & Workspace Layout Manager',
      description:
        'Choose a 1-click panel layout or position individual panels. You can also drag any panel header or tab directly on screen; separated panels automatically disappear from their original dock tab bar.',
      action: button({
        id: 'set-reset-default-dock',
        label: '↺ Reset to Single Right Dock',
        // The same preset as the first card, so both controls lead to the same call.
        command: () => applyPreset('classic-tabbed'),
      }),
    },
    choiceGrid(
      PRESET_CARDS.map((preset) => ({
        ...preset,
        chosen: preset.value === OrvaneDockManager.activePreset,
        choose: () => applyPreset(preset.value),
      })),
    ),
  );

/**
 * A hidden panel still has a zone, but the row then prints HIDDEN and lights no chip. `live`
 * compares with the actual state of the checkbox, not with the last rendered value; without it a
 * box the user has just clicked could stay out of step when `visible` did not change.
 */
function panelRow({ id, title, icon: iconName, zone, visible }: DockPanel): TemplateResult {
  const zoneChip = ({ value, label }: Option<Zone>) =>
    button({
      label,
      className: 'chip',
      data: { panel: id, zone: value },
      lit: visible && zone === value,
      command: () => dockPanel(id, value),
    });
  // `fieldChecked` takes the state from the event, so the handler sets what the box now shows
  // instead of flipping `visible`, which dates from the last render.
  const onChange = (event: Event) => perform(() => setPanelVisibility(id, fieldChecked(event)), title);
  return html`<div class="settings-row settings-panel-row">
    <label class="row grow">
      <input type="checkbox" class="set-panel-vis" data-panel=${id} .checked=${live(visible)} @change=${onChange} />
      ${icon(iconName)}
      <span class="settings-text"><b>${title}</b><small>Currently in: ${visible ? zone.toUpperCase() : 'HIDDEN'}</small></span>
    </label>
    <div class="settings-zones" role="group" aria-label=${title}>${ZONE_CHIPS.map(zoneChip)}</div>
  </div>`;
}

const panelSection = () =>
  section(
    {
      title: 'Individual Panel Visibility & Dock Location',
      description: 'Show, hide, or move any inspector panel across Left, Right, Bottom, or Floating windows.',
    },
    card(allPanels(OrvaneDockManager).map(panelRow)),
  );

export const layoutTab = (): TemplateResult => html`${presetSection()}${panelSection()}`;
