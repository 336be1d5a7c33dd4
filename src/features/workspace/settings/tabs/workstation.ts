/*
 * Builds the workstation tab from rows whose values live in different places: the start view and
 * the save confirmation in `PREF`, the reviewer name with the PDF studio, the others in `stored`.
 * Changes are passed on as soon as a control reports them, with no common save step. A second card
 * holds the two commands that are not settings, the memory purge and the factory reset.
 */
import { html, type TemplateResult } from 'lit-html';
import { setAuthorName, storedAuthor } from '#features/pdf-studio';
import { PREF, savePrefs } from '#platform/preferences';
import { button, type Option } from '#ui/controls';
import { showToast } from '#ui/toast';
import type { ViewName } from '#ui/views';
import { smartPurgeMemory } from '../../smart/purge';
import { factoryReset } from '../factory-reset';
import { applyObjectSnapDefault } from '../object-snap';
import { card, checkRow, labelOf, row, section, selectRow, textRow } from '../rows';
import { stored } from '../stored-settings';

/**
 * Used for the options and again by `labelOf`, so the toast repeats the wording of the option.
 */
const START_VIEWS: readonly Option<ViewName>[] = [
  { value: 'compare', label: 'Compare & CAM Workbench' },
  { value: 'edit', label: 'PDF Markup Studio' },
  { value: 'dxf', label: 'DXF Studio' },
];

/**
 * Returns a plain array, which `workstationTab` spreads into one card with the other rows.
 * `setAuthorName` and `stored.organisation.set` are handed over as they are; the latter is a
 * closure that does not use `this`, so it works detached from its object.
 */
const profileRows = () => [
  selectRow({
    id: 'set-page-startview',
    label: 'Default Workspace on Startup',
    description: 'Choose which engineering module opens when Orvane Pro launches',
    options: START_VIEWS,
    value: PREF.startView,
    onChange(startView) {
      savePrefs({ startView });
      showToast(`Startup Workspace set to ${labelOf(START_VIEWS, startView)}`);
    },
  }),
  textRow({
    id: 'set-page-author',
    label: 'Default Reviewer / Engineer Name',
    description: 'Embedded automatically on PDF review comments, QA stamps, and Audit reports',
    placeholder: 'e.g. Sr. Lead Engineer',
    value: storedAuthor(),
    onChange: setAuthorName,
  }),
  textRow({
    id: 'set-page-org',
    label: 'Organization / QA Department Name',
    description: 'Printed on Executive Audit PDF Report headers and sign-off blocks',
    placeholder: 'e.g. Orvane Engineering QA',
    value: stored.organisation.get(),
    onChange: stored.organisation.set,
  }),
];

/**
 * '0' is the choice for no automatic checkpoints. It is an ordinary stored value, distinct from an
 * unset one, which reads as '5'.
 */
const autosaveRow = () =>
  selectRow({
    id: 'set-page-autosave',
    label: 'Auto-Save Workspace Checkpoint Interval',
    description: 'Automatically snapshots alignment, defect statuses, and markups into memory checkpoints',
    options: [
      { value: '0', label: 'Disabled (Manual Only)' },
      { value: '2', label: 'Every 2 Minutes' },
      { value: '5', label: 'Every 5 Minutes (Recommended)' },
      { value: '10', label: 'Every 10 Minutes' },
    ],
    value: stored.autosaveMinutes.get(),
    onChange(minutes) {
      stored.autosaveMinutes.set(minutes);
      showToast('Auto-Save Checkpoint Interval updated.');
    },
  });

const switchRows = () => [
  checkRow({
    id: 'set-page-osnap-chk',
    label: 'Enable Magnetic 8px Object Snap (OSNAP) by Default',
    description: 'Snaps measurement & CAD cursors to endpoints, midpoints, centers, and intersections',
    value: stored.objectSnap.get(),
    // `applyObjectSnapDefault` is not handed the new value, so storing comes first to let it find
    // that value in the store.
    onChange(on) {
      stored.objectSnap.set(on);
      applyObjectSnapDefault();
    },
  }),
  checkRow({
    id: 'set-page-aazoom-chk',
    label: 'High-Precision Sub-Pixel Anti-Aliased Zoom Sharpening',
    description: 'Re-rasterizes vector geometry at native display resolution after zooming',
    value: stored.zoomSharpening.get(),
    onChange: stored.zoomSharpening.set,
  }),
  checkRow({
    id: 'set-page-confirm-save',
    label: 'Confirm Before Saving Over Original File',
    description: 'Prompts for confirmation before overwriting an existing PDF or DXF on disk',
    value: PREF.confirmSave,
    // Saves this one preference without a toast, unlike the start view above.
    onChange: (confirmSave) => savePrefs({ confirmSave }),
  }),
];

function purge(): void {
  smartPurgeMemory();
  showToast('Purged unpinned tile caches and offscreen buffers.');
}

/**
 * `factoryReset` is handed over directly, while the purge goes through a local function that adds
 * a toast.
 */
const maintenanceRow = () =>
  row(
    {
      label: 'Workstation Memory & Factory Reset',
      description: 'Purge cached offscreen tile buffers or restore all settings to clean factory defaults',
    },
    html`<div class="row">
      ${button({ id: 'set-page-purge-mem', icon: 'zap', label: 'Smart Memory Purge', command: purge })}
      ${button({ id: 'set-page-factory-reset', icon: 'reset', label: 'Reset All Settings to Default', className: 'btn danger', command: factoryReset })}
    </div>`,
  );

export const workstationTab = (): TemplateResult =>
  section(
    {
      icon: 'gear',
      title: 'Workstation Profile, Safety & New Options',
      description:
        'Configure startup workspace, engineering sign-off identity, automatic checkpoints, OSNAP defaults, and memory hygiene.',
    },
    [card([...profileRows(), autosaveRow(), ...switchRows()]), card([maintenanceRow()])],
  );
