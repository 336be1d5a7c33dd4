/*
 * Fills the first tab of the ribbon with the controls for opening, comparing, filtering and paging
 * through drawings. Plain objects are buttons that run a command by name; functions are controls
 * whose value has to be read from the live settings at each drawing. The lists are constants, and
 * fillReviewTab hands them to the layout, which decides where the groups stand.
 */
import { html } from 'lit-html';
import { checkField, selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { RibbonItem } from '#ui/ribbon';
import { compareParams, DPI_CHOICES } from '../params';
import { setAnalysisSettings, setIgnoreAllPages } from '../settings';
import { compareMode, MODE_LABELS, setCompareMode } from '../sheet/mode';
import { CMP } from '../state';
import { opacityField, tintField, translated } from './fields';
import { addToCompareRibbon } from './layout';

/**
 * Added to the label of some resolutions: 150 becomes "150 dpi (Fast)", while 200 has no entry and
 * stays "200 dpi".
 */
const DPI_REMARKS: Record<number, string> = { 150: ' (Fast)', 300: ' (Sharp)', 600: ' (Ultra)' };

/**
 * Undo and redo are marked small and carry no label, so their title is the only text that explains
 * them.
 */
const files: RibbonItem[] = [
  {
    id: 'rib-openA',
    icon: 'openA',
    label: 'Open A',
    phrase: 'openA',
    className: 'slot-a',
    command: 'openA',
    title: 'Open Original / Base Drawing or Gerber Layer (Revision A)',
  },
  {
    id: 'rib-openB',
    icon: 'openB',
    label: 'Open B',
    phrase: 'openB',
    className: 'slot-b',
    command: 'openB',
    title: 'Open Revised / New Drawing or Gerber Layer (Revision B)',
  },
  {
    id: 'rib-swap',
    icon: 'swap',
    label: 'Swap',
    phrase: 'swap',
    command: 'swap',
    title: 'Swap Revision A and Revision B Sheets (Shortcut: S)',
  },
  { id: 'rib-c-undo', icon: 'undo', small: true, command: 'cUndo', title: 'Undo Last Action in Compare (Ctrl+Z)' },
  { id: 'rib-c-redo', icon: 'redo', small: true, command: 'cRedo', title: 'Redo Action in Compare (Ctrl+Y)' },
];

/**
 * The modes are listed in the order of MODE_LABELS. Both lists go through translated, which swaps
 * the label and leaves the value alone, so the DPI handler still receives a number. The remark is
 * part of the text that is looked up, as in "300 dpi (Sharp)".
 */
const modeAndDpi: RibbonItem[] = [
  () =>
    selectField({
      id: 'rib-mode',
      label: t('Mode'),
      title: 'Select Visual Comparison Mode',
      value: compareMode(),
      options: translated(Object.entries(MODE_LABELS).map(([value, label]) => ({ value, label }))),
      onChange: setCompareMode,
    }),
  () =>
    selectField({
      id: 'rib-dpi',
      label: t('DPI'),
      title: 'Rasterization & Analysis Resolution',
      value: compareParams.dpi,
      options: translated(DPI_CHOICES.map((value) => ({ value, label: `${value} dpi${DPI_REMARKS[value] ?? ''}` }))),
      onChange: (dpi) => setAnalysisSettings({ dpi }),
    }),
];

/**
 * These fields show the same CMP colors as the rows of the align tab. Their ids begin with "rib-"
 * there "qv-", so the two sets don't clash. Opacity is offered here for the common ink only.
 */
const colors: RibbonItem[] = [
  () => html`
    <b class="toned slot-a">Rev A</b>${tintField('A', 'rib-tint-a', 'Rev A (Old Drawing) Default Color: Red')}
    <b class="toned slot-b">Rev B</b>${tintField('B', 'rib-tint-b', 'Rev B (New Drawing) Default Color: Green')}
  `,
  () => html`
    <b>C</b>${tintField('C', 'rib-tint-c', 'Pick Any Custom Color for Unchanged Common Geometry')}
    ${opacityField('C', 'rib-op-c', 'Common Geometry Opacity (Default 42%)')}
  `,
];

const alignment: RibbonItem[] = [
  {
    id: 'rib-autoalign',
    icon: 'align',
    label: 'Auto-Align',
    phrase: 'autoAlign',
    command: 'align',
    title: 'Automated Sub-Pixel Feature Registration (Shortcut: A)',
  },
];

/**
 * The check box decides how far newly drawn areas reach.
 */
const filter: RibbonItem[] = [
  {
    id: 'rib-ignore',
    icon: 'ignore',
    label: 'Ignore',
    phrase: 'ignoreArea',
    command: 'ignoreWithNotice',
    // A function, because CMP.ignMode changes while the program runs; a plain value would be fixed
    // at module load and the button would never light up.
    lit: () => CMP.ignMode,
    title: 'Draw Exclusion Mask to Ignore Title Block / Date Stamp Changes (Shortcut: I)',
  },
  () =>
    checkField({
      id: 'rib-ign-all',
      label: t('All'),
      title: 'Apply newly drawn Ignore Areas across all pages',
      value: compareParams.ignAll,
      onChange: setIgnoreAllPages,
    }),
  {
    id: 'rib-ign-clear',
    label: 'Clear',
    small: true,
    command: 'clearIgnore',
    title: 'Clear Ignore Areas on All Pages',
  },
];

/**
 * A command given as an array is a name followed by its argument: both page buttons run cPage,
 * with -1 to go back and 1 to go on.
 */
const navigation: RibbonItem[] = [
  {
    id: 'rib-prev-page',
    icon: 'prev',
    label: 'Prev Page',
    phrase: 'prevPage',
    command: ['cPage', -1],
    title: 'Previous Page or CAM Layer (Shortcut: Left Arrow or PageUp)',
  },
  {
    id: 'rib-next-page',
    icon: 'next',
    label: 'Next Page',
    phrase: 'nextPage',
    command: ['cPage', 1],
    title: 'Next Page or CAM Layer (Shortcut: Right Arrow or PageDown)',
  },
  {
    id: 'rib-scan-all',
    icon: 'reset',
    label: 'Scan All Pages',
    phrase: 'scanAll',
    command: 'rescan',
    title: 'Scan All Pages for Differences (Shortcut: R)',
  },
];

/**
 * Each group named here must belong to the review tab in the layout for its controls to appear on
 * it. Every call announces a change, so a ribbon already drawn can take up the controls.
 */
export function fillReviewTab(): void {
  addToCompareRibbon('files', 1, files);
  addToCompareRibbon('mode', 1, modeAndDpi);
  addToCompareRibbon('colors', 1, colors);
  addToCompareRibbon('alignment', 1, alignment);
  addToCompareRibbon('filter', 1, filter);
  addToCompareRibbon('navigation', 1, navigation);
}
