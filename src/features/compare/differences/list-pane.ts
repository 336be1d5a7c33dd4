import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type DiffKind, type DiffRegion, KIND_LABELS } from '#engines/raster';
import { button, fieldChecked } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { element, lazy, mount } from '#ui/mount';
import { unitSystemChanged } from '#ui/unit-system';
import { createWindowedList } from '#ui/windowed-list';
import { compareChanged, pageListed, regionSelected, scaleChanged } from '../events';
import { formatRegionBox } from '../sheet-scale';
import { CMP, hasPair, isReviewed } from '../state';
import { addComparePane } from '../view/side-panel';
import { countOfKind, describeResult, renderList, reviewedCount } from './listing';
import { differenceNavigator, focusRegion } from './navigation';
import { setReviewed } from './review-marks';
import './differences.css';

const ROW_HEIGHT = { plain: 46, withNote: 62 };

const KIND_TONES: Record<DiffKind, string> = { r: 'tone-removed', a: 'tone-added', c: 'tone-changed' };

const noteOf = (region: DiffRegion): string | undefined => region.note ?? region.dxfSummary;

function row(region: DiffRegion, index: number): TemplateResult {
  const reviewed = isReviewed(CMP.cur?.n ?? 0, index);
  const note = noteOf(region);
  return html`
    <div class="diff-row${index === CMP.sel ? ' on' : ''}${reviewed ? ' reviewed' : ''}">
      <button type="button" class="grow" aria-current=${index === CMP.sel} title=${note ?? nothing} @click=${() => focusRegion(index)}>
        <span class="row"><b>#${index + 1}</b><span class="badge ${KIND_TONES[region.kind]}">${t(KIND_LABELS[region.kind])}</span></span>
        ${note ? html`<span class="truncate">${note}</span>` : nothing}
        <span class="muted truncate">${formatRegionBox(region)}</span>
      </button>
      <input type="checkbox" title="Reviewed" aria-label="Difference ${index + 1} reviewed" .checked=${live(reviewed)}
        @change=${(event: Event) => setReviewed(index, fieldChecked(event))} />
    </div>
  `;
}

function emptyHint(): TemplateResult | typeof nothing {
  if (!hasPair()) return html`<p class="empty-hint">${t('Open Rev A and Rev B to list their differences.')}</p>`;
  return CMP.cur?.problem === null ? html`<p class="empty-hint">${t('No differences on this page.')}</p>` : nothing;
}

function summary(): TemplateResult {
  const result = CMP.cur ?? CMP.scans.get(CMP.n);
  if (!result) return html`<span class="muted">${t(hasPair() ? 'Comparing...' : 'Nothing compared yet')}</span>`;
  const { n, regions, problem } = result;
  const kinds = (['r', 'a', 'c'] as const).map(
    (kind) =>
      html`<span class="badge ${KIND_TONES[kind]}">${countOfKind(result, kind)} ${t(KIND_LABELS[kind])}</span> `,
  );
  return html`
    <b>${t('Page')} ${n}: ${describeResult(result)}</b>
    ${problem === null ? nothing : html`<p class="notice tone-danger selectable" role="alert">${problem}</p>`}
    ${regions.length === 0 ? nothing : html`<div class="diff-counts">${kinds}<span class="muted">${reviewedCount(result)}/${regions.length} ${t('reviewed')}</span></div>`}
  `;
}

function header(): TemplateResult {
  const className = 'btn small';
  return html`
    <div id="sum">${summary()}</div>
    <div class="navrow">
      ${button({ id: 'prevD', icon: 'prev', label: t('Previous', 'prevBtn'), title: 'Previous Difference (P / Shift+F3)', className, command: () => differenceNavigator().step(-1) })}
      ${button({ id: 'nextD', icon: 'next', label: t('Next', 'nextBtn'), title: 'Next Difference (N / F3)', className, command: () => differenceNavigator().step(1) })}
      ${button({ id: 'scanAllBtn', icon: 'reset', label: t('Scan All', 'scanAll'), title: 'Scan All Pages for Differences', className, command: 'rescan' })}
      ${button({ id: 'markAll', icon: 'checkAll', label: t('All', 'allBtn'), title: 'Approve Every Difference of This Page', className, command: 'markAll' })}
    </div>
  `;
}

const list = lazy(() =>
  createWindowedList<DiffRegion>({
    id: 'list',
    rowHeight: (region) => (noteOf(region) ? ROW_HEIGHT.withNote : ROW_HEIGHT.plain),
    row,
    empty: emptyHint,
  }),
);

/** Shows another list of the differences under the summary and the navigation row, in place of the plain one. */
export function replaceDifferenceList(replacement: HTMLElement): void {
  list().element.hidden = true;
  list().element.after(replacement);
}

export function addDifferencesPane(): void {
  const head = element('div', { className: 'diff-head' });
  const pane = element('div', { id: 'diffs-pane' });
  pane.append(head, list().element);
  addComparePane('diffs', pane);

  const headAndList = () => {
    list().show(CMP.cur?.regions ?? []);
    return header();
  };
  mount(head, headAndList, [compareChanged]);
  regionSelected.on(({ index }) => list().reveal(index));
  let listedPage = 0;
  pageListed.on(({ n }) => {
    if (n !== listedPage) list().element.scrollTop = 0;
    listedPage = n;
  });
  unitSystemChanged.on(renderList);
  scaleChanged.on(renderList);
}
