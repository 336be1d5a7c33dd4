/*
 * Builds two sections, one for the interface language and one for units and decimals. The language
 * can be picked from the full select or from a short row of chips, which call
 * `applyWorkspaceLanguage`. Language and unit system are read from their own modules, whereas the
 * decimals live in `stored`. These values are read as the templates are built, so a chip is lit
 * according to the state at that moment.
 */
import { html, type TemplateResult } from 'lit-html';
import { button } from '#ui/controls';
import { showToast } from '#ui/toast';
import { setUnitSystem, unitSystem } from '#ui/unit-system';
import { applyWorkspaceLanguage, chosenLanguage } from '../../languages/apply-language';
import { languageSelect } from '../../languages/language-select';
import { card, row, section, selectRow } from '../rows';
import { stored } from '../stored-settings';

/**
 * The keys are the codes handed to `applyWorkspaceLanguage`, and their order here is the order of
 * the chips, since `Object.entries` keeps insertion order for such names.
 */
const QUICK_LANGUAGES = {
  en: 'English (International)',
  ta: 'Tamil (தமிழ்)',
  hi: 'Hindi (हिन्दी)',
  te: 'Telugu (తెలుగు)',
  kn: 'Kannada (ಕನ್ನಡ)',
  ml: 'Malayalam (മലയാളം)',
  ja: 'Japanese (日本語)',
  de: 'German (Deutsch)',
  fr: 'French (Français)',
  es: 'Spanish (Español)',
  'zh-CN': 'Chinese (中文简体)',
  ar: 'Arabic (العربية)',
};

/**
 * Takes one pair from `Object.entries`: 'de' with 'German (Deutsch)' gives a chip with `data-lang`
 * de that is lit if de is the chosen language.
 */
const quickChip = ([code, label]: [string, string]) =>
  button({
    label,
    className: 'chip',
    data: { lang: code },
    lit: code === chosenLanguage(),
    command: () => applyWorkspaceLanguage(code),
  });

const languageSection = () =>
  section(
    {
      icon: 'globe',
      title: 'Workspace Language (46 International & Indian Languages)',
      description:
        'Select your preferred application interface language. All menus, ribbons, tooltips, and dialogs update immediately.',
    },
    card([
      row(
        { label: 'Application Language', description: '32 International Languages (A–Z) & 14 Indian Languages (A–Z)' },
        languageSelect('set-page-lang-sel'),
      ),
      html`<div class="settings-row settings-quick-languages">
        <span class="muted">Quick Language Switch:</span>
        <div class="row wrap">${Object.entries(QUICK_LANGUAGES).map(quickChip)}</div>
      </div>`,
    ]),
  );

const unitRow = () =>
  selectRow({
    id: 'set-page-unit-sel',
    label: 'Default IPC / CAD Unit System',
    description: 'Switch between Imperial (mils / inches) and Metric (mm / microns)',
    options: [
      { value: 'english', label: 'IPC English (mils / inches)' },
      { value: 'metric', label: 'IPC Metric (mm / microns)' },
    ],
    value: unitSystem(),
    onChange: setUnitSystem,
  });

/**
 * The values are texts, not numbers, as `stored.decimals` accepts '2', '3' and '4' and reads
 * anything else as '3'.
 */
const precisionRow = () =>
  selectRow({
    id: 'set-page-prec-sel',
    label: 'Coordinate & Measurement Decimal Precision',
    description: 'Number of decimal places shown in status bar X/Y coordinates and callout labels',
    options: [
      { value: '2', label: '2 Decimal Places (0.00)' },
      { value: '3', label: '3 Decimal Places (0.000 — Standard CAD)' },
      { value: '4', label: '4 Decimal Places (0.0000 — Ultra-Fine CAM)' },
    ],
    value: stored.decimals.get(),
    onChange(decimals) {
      stored.decimals.set(decimals);
      showToast(`Coordinate Precision set to ${decimals} decimals.`);
    },
  });

const unitSection = () =>
  section(
    {
      icon: 'ruler',
      title: 'Engineering & IPC Measurement Unit System',
      description:
        'Controls physical dimension readouts across Compare, PCB CAM Gerber/Drill tables, and Metrology takeoffs.',
    },
    card([unitRow(), precisionRow()]),
  );

export const languageTab = (): TemplateResult => html`${languageSection()}${unitSection()}`;
