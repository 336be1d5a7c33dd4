/*
 * Draws the differences pane of the side panel: a summary of the page, a row of buttons and, under
 * them, the lists that other modules append. All of it shares one pane element.
 * `addDifferencesPane` has to run before `addDifferenceList`, since both append to the pane and
 * the head would otherwise end up below the list. The head is drawn anew on `compareChanged` and
 * `viewShown` and reads its values from `CMP` each time.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { lazy } from '#core/lazy';
import { type DiffKind, KIND_LABELS } from '#engines/raster';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import { unitSystemChanged } from '#ui/unit-system';
import { viewShown } from '#ui/views';
import { compareChanged, scaleChanged } from '../events';
import { describeCoarseness, describePageCounts, describeShift } from '../exports/conditions';
import { describeExclusions } from '../exports/exclusions';
import { describeUnsavedSources } from '../slots/unsaved-sources';
import { CMP, hasPair } from '../state';
import { addComparePane } from '../view/side-panel';
import { countOfKind, describeResult, renderList, reviewedCount } from './listing';
import { differenceNavigator } from './navigation';
import './differences.css';

const KIND_TONES: Record<DiffKind, string> = { r: 'tone-removed', a: 'tone-added', c: 'tone-changed' };

const ORDER_ADVICE = 'If a sheet came or went in between, first move it to the end in PDF Studio.';

/** The page on screen stays there, and its differences with it, while it is compared again. */
const isOutdated = (): boolean => CMP.cur !== null && !CMP.scans.has(CMP.cur.n);

function summary(): TemplateResult {
  // With no page on screen, a stored scan of the current page number serves instead. If there is
  // neither, the text depends on whether both revisions are open.
  const result = CMP.cur ?? CMP.scans.get(CMP.n);
  if (!result) return html`<span class="muted">${t(hasPair() ? 'Comparing...' : 'Nothing compared yet')}</span>`;
  const { n, regions, problem } = result;
  // No exclusions join to an empty string, which is falsy and so drops the paragraph below.
  const [coarseness, shift, leftOut] = [describeCoarseness(), describeShift(n), describeExclusions().join('; ')];
  // The order is fixed, and a kind with no regions still gets its badge, with 0.
  const kinds = (['r', 'a', 'c'] as const).map(
    (kind) =>
      html`<span class="badge ${KIND_TONES[kind]}">${countOfKind(result, kind)} ${t(KIND_LABELS[kind])}</span> `,
  );
  // While the page is outdated only the heading changes; the problem and the counts still come
  // from the earlier result.
  return html`
    <b>${isOutdated() ? t('Comparing...') : `${t('Page')} ${n}: ${describeResult(result)}`}</b>
    ${describePageCounts().map((counts) => html`<p class="muted selectable" id="page-counts">${counts}. ${ORDER_ADVICE}</p>`)}
    ${describeUnsavedSources().map((unsaved) => html`<p class="muted selectable">${unsaved}</p>`)}
    ${shift ? html`<p class="muted selectable" id="shift-of-b">${shift}.</p>` : nothing}
    ${coarseness ? html`<p class="muted selectable" id="passed-over">${coarseness}</p>` : nothing}
    ${leftOut ? html`<p class="muted truncate" id="left-out" title=${leftOut}>${t('Not compared')}: ${leftOut}</p>` : nothing}
    ${problem === null ? nothing : html`<p class="notice tone-danger selectable" role="alert">${problem}</p>`}
    ${regions.length === 0 ? nothing : html`<div class="diff-counts">${kinds}<span class="muted">${reviewedCount(result)}/${regions.length} ${t('reviewed')}</span></div>`}
  `;
}

/**
 * Previous and Next ask for the navigator when pressed, not when drawn, so a checklist that takes
 * over later is obeyed without a redraw.
 */
function header(): TemplateResult {
  const className = 'btn small';
  return html`
    <div id="sum">${summary()}</div>
    <div class="navrow">
      ${button({ id: 'prevD', icon: 'prev', label: t('Previous', 'prevBtn'), title: 'Previous Difference (P / Shift+F3)', className, command: () => differenceNavigator().step(-1) })}
      ${button({ id: 'nextD', icon: 'next', label: t('Next', 'nextBtn'), title: 'Next Difference (N / F3)', className, command: () => differenceNavigator().step(1) })}
      ${button({ id: 'scanAllBtn', icon: 'reset', label: t('Scan All', 'scanAll'), title: 'Scan All Pages for Differences', className, command: 'rescan' })}
      ${button({ id: 'markAll', icon: 'checkAll', label: t('All', 'allBtn'), title: 'Approve Every Listed Difference of This Page', className, command: 'markAllAsked' })}
    </div>
  `;
}

const pane = lazy(() => element('div', { id: 'diffs-pane' }));

/** Puts a list of the differences under the summary and the navigation row. */
export function addDifferenceList(list: HTMLElement): void {
  pane().append(list);
}

export function addDifferencesPane(): void {
  const head = element('div', { className: 'diff-head' });
  pane().append(head);
  addComparePane('diffs', pane());
  mount(head, () => {
    // Set along with each drawing of the head, so the busy state and the heading agree.
    pane().ariaBusy = String(isOutdated());
    return header();
  }, [compareChanged, viewShown]);
  // `renderList` also emits `compareChanged`, so a change of units or scale refreshes the list and
  // the head together.
  unitSystemChanged.on(renderList);
  scaleChanged.on(renderList);
}
