import type { Preferences } from '#platform/preferences';
import { setPalette } from '#ui/theme';
import { showToast } from '#ui/toast';
import { setUnitSystem } from '#ui/unit-system';
import { applyPreset } from '../docking/operations';
import { applyWorkspaceLanguage } from '../languages/apply-language';
import { setUiScale } from './appearance';
import { saveEnginePrefs } from './engine-prefs';

/** `scanMax` and `confirmSave` are deliberately not those of a first run. */
const FACTORY_PREFS: Preferences = {
  dpi: 300,
  perfMode: 'auto',
  tol: 40,
  edge: 0,
  minpx: 2,
  scanMax: 50,
  startView: 'compare',
  confirmSave: false,
};

/** What is the user's own stays: rebound keys, their name and their organisation's. */
export function factoryReset(): void {
  saveEnginePrefs(FACTORY_PREFS);
  setUiScale('100');
  applyWorkspaceLanguage('en', true);
  setPalette('orvane');
  setUnitSystem('english', true);
  applyPreset('classic-tabbed', true);
  showToast('All Workstation Settings restored to Factory Defaults.');
}
