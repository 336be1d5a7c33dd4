/*
 * Adds a search field, severity pills and a triage button to the defect checklist. The filter
 * itself lives in DefectState: the controls show what stands there and send changes through
 * setChecklistFilter, so redrawing the bar loses nothing.
 */
import { html, type TemplateResult } from 'lit-html';
import {
  autoDismissCosmeticNoise,
  checklistBars,
  checklistChanged,
  DefectState,
  mayDismissNoise,
  setChecklistFilter,
} from '#features/review';
import { button, textField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { showToast } from '#ui/toast';

const SEVERITY_PILLS = [
  { severity: 'ALL', label: 'All' },
  { severity: 'CRITICAL', label: 'Critical' },
  { severity: 'MAJOR', label: 'Major' },
  { severity: 'MINOR', label: 'Minor' },
] as const;

const PILL = 'chip odock-sev-pill';

const severityPill = ({ severity, label }: (typeof SEVERITY_PILLS)[number]): TemplateResult =>
  button({
    label: t(label),
    className: PILL,
    lit: DefectState.filterSeverity === severity,
    data: { sev: severity },
    // Only the severity is passed, so a text typed in the search field is not part of the change.
    command: () => setChecklistFilter({ filterSeverity: severity }),
  });

/**
 * The dismissal runs while the message is being built, since the message shows its return value.
 * Without consent nothing is dismissed and no toast appears; a count of 0 is still reported.
 */
async function triage(): Promise<void> {
  if (await mayDismissNoise()) showToast(`Auto-Triaged ${autoDismissCosmeticNoise()} cosmetic noise item(s).`);
}

const filterBar = (): TemplateResult => html`<div class="odock-defect-filter" role="search">
  ${textField({
    id: 'odock-defect-search',
    title: 'Search defects',
    placeholder: t('Search defects by layer, coord, category or note...'),
    value: DefectState.filterText,
    continuous: true,
    onChange: (filterText) => setChecklistFilter({ filterText }),
  })}
  <div class="odock-sev-pills">
    ${SEVERITY_PILLS.map(severityPill)}
    ${button({ id: 'odock-triage-btn', label: t('Auto-Triage'), title: 'Auto-dismiss tiny cosmetic noise pixels (<25px)', className: PILL, command: triage })}
  </div>
</div>`;

export function initSmartDefectFilterBar(): void {
  // Added before the signal, so that a redraw it causes already finds the bar.
  checklistBars.add(filterBar);
  checklistChanged.emit();
}
