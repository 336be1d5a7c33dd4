import { FIRST_PREFS } from '#platform/preferences';
import { setPalette } from '#ui/theme';
import { showToast } from '#ui/toast';
import { setUnitSystem } from '#ui/unit-system';
import { applyPreset } from '../docking/operations';
import { applyWorkspaceLanguage } from '../languages/apply-language';
import { setUiScale } from './appearance';
import { saveEnginePrefs } from './engine-prefs';

/** What is the user's own stays: rebound keys, their name and their organisation's. */
export function factoryReset(): void {
  // These two are deliberately not those of a first run.
  saveEnginePrefs({ ...FIRST_PREFS, scanMax: 50, confirmSave: false });
  setUiScale('100');
  applyWorkspaceLanguage('en', true);
  setPalette('orvane');
  setUnitSystem('english', true);
  applyPreset('classic-tabbed', true);
  showToast('All Workstation Settings restored to Factory Defaults.');
}
