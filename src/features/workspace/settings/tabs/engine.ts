/*
 * Builds the card of comparison settings from the current `PREF` and `CAMState` values. Changes to
 * the preferences end in `save`, which passes a partial object to `saveEnginePrefs` and then shows
 * one common toast. The number fields go through `readEngineNumber` first, since they deliver
 * text. The rule class takes a separate path through `chooseIPCClass` and has a toast of its own.
 */
import type { TemplateResult } from 'lit-html';
import { CAMState, chooseIPCClass, classOptions } from '#features/cam-workbench';
import { PREF, type Preferences } from '#platform/preferences';
import { numeralField } from '#ui/controls';
import { showToast } from '#ui/toast';
import { ENGINE_RANGES, type EngineNumber, readEngineNumber, saveEnginePrefs } from '../engine-prefs';
import { card, labelOf, row, section, selectRow } from '../rows';

interface NumberRow {
  name: EngineNumber;
  id: string;
  label: string;
  description: string;
}

/**
 * The ranges in these labels are plain text, while the limits given to the fields come from
 * `ENGINE_RANGES`, so a new limit has to be entered in both places.
 */
const NUMBER_ROWS: readonly NumberRow[] = [
  {
    name: 'tol',
    id: 'set-page-tol',
    label: 'Compare Luminance / Color Tolerance (0–150)',
    description: 'Lower values detect subtle shade changes; higher values ignore minor scan contrast',
  },
  {
    name: 'edge',
    id: 'set-page-edge',
    label: 'Edge Anti-Aliasing Tolerance (0–4 px)',
    description: 'Keep at 0 px to detect 1-pixel alignment shifts; increase for noisy scans',
  },
  {
    name: 'minpx',
    id: 'set-page-minpx',
    label: 'Minimum Defect Region Size (1–50 px)',
    description: 'Filters out isolated dust specks smaller than this pixel size',
  },
  {
    name: 'scanMax',
    id: 'set-page-scanmax',
    label: 'Auto-Scan Page Limit (1–500 pages)',
    description: 'Automatically scans all pages on load up to this page count',
  },
];

/**
 * Built once when the module loads, and used both for the options and for finding the label in the
 * toast.
 */
const RULE_CLASSES = classOptions('settings');

/**
 * `changes` holds just the edited field, for example `dpi` with the value 150.
 */
function save(changes: Partial<Preferences>): void {
  saveEnginePrefs(changes);
  showToast('Saved Compare Engine preference.');
}

const resolutionRow = () =>
  selectRow({
    id: 'set-page-dpi',
    label: 'Default Compare Resolution (DPI)',
    description: 'Higher DPI resolves ultra-fine PCB traces and micro-text',
    options: [
      { value: 150, label: '150 DPI (Fast Overview)' },
      { value: 200, label: '200 DPI (Standard)' },
      { value: 300, label: '300 DPI (Sharp — Default)' },
      { value: 400, label: '400 DPI (Fine Pitch CAD)' },
      { value: 600, label: '600 DPI (Ultra Micro-Lithography)' },
    ],
    value: PREF.dpi,
    onChange: (dpi) => save({ dpi }),
  });

const ceilingRow = () =>
  selectRow({
    id: 'set-page-perf',
    label: 'Hardware Raster Memory Ceiling',
    description: 'Controls maximum canvas pixel dimensions per sheet',
    options: [
      { value: 'auto', label: 'Auto-Detect Hardware (RAM / GPU)' },
      { value: 'detail', label: 'Maximum Detail (9000 px / 45 MP)' },
      { value: 'perf', label: 'High Performance (6144 px / 25 MP Low-Spec)' },
    ],
    value: PREF.perfMode,
    onChange: (perfMode) => save({ perfMode }),
  });

/**
 * `name` ties the row together: it picks the limits, the shown preference and the key that is
 * saved. Typing 200 into the tolerance field calls `readEngineNumber('tol', '200')`, which yields
 * 150, and that number is saved under `tol`.
 */
function numberRow({ name, id, label, description }: NumberRow): TemplateResult {
  const { min, max } = ENGINE_RANGES[name];
  const onChange = (text: string) => save({ [name]: readEngineNumber(name, text) });
  return row({ label, description }, numeralField({ id, title: label, min, max, value: String(PREF[name]), onChange }));
}

const ruleClassRow = () =>
  selectRow({
    id: 'set-page-ipc-class',
    label: 'Default PCB CAM IPC-2221 / IPC-6012 DFM Rule Class',
    description: 'Default clearance and annular ring rule preset for Gerber/Drill DFM scans',
    options: RULE_CLASSES,
    value: CAMState.ipcClass,
    onChange(ipcClass) {
      // Kept so that it can be returned after the toast; the toast itself does not depend on this
      // result.
      const checked = chooseIPCClass(ipcClass);
      showToast(`Default IPC DFM Class set to ${labelOf(RULE_CLASSES, ipcClass)}`);
      return checked;
    },
  });

export const engineTab = (): TemplateResult =>
  section(
    {
      icon: 'tabCompare',
      title: 'Compare Engine, Detection Sensitivity & Hardware Ceiling',
      description:
        'Configure default rasterization DPI, pixel/vector diff sensitivity, noise filtering, and IPC DFM rules.',
    },
    card([resolutionRow(), ceilingRow(), ...NUMBER_ROWS.map(numberRow), ruleClassRow()]),
  );
