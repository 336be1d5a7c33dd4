/*
 * Draws the checklist pane: a head with the filter, notices and note card, and under it a windowed
 * list of the page's differences. One mounted view does both: on `checklistChanged` or
 * `compareChanged` it filters `DefectState.defects` into rows, hands them to the list and returns
 * the head. Those rows are kept between draws, because a row asked for through `rowWanted` comes
 * as a position in the whole list and has to be looked up among the rows shown.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { createRegistry } from '#core/events';
import { counted } from '#core/text';
import { addDifferenceList, CMP, compareChanged, hasPair } from '#features/compare';
import { button, selectField } from '#ui/controls';
import { currentLanguage, t, tOption } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import { createWindowedList } from '#ui/windowed-list';
import { describeFilter, passesFilter, setChecklistFilter } from './filter';
import { askToDismissHiddenFlags, hiddenFlags } from './many-at-once';
import { identityOf, STATUSES } from './record';
import { isOpenRow, noteCard, ROW_HEIGHT, type Row, rowView } from './rows';
import { describeSameSource } from './same-source';
import { type ChecklistFilter, checklistChanged, DefectState, hiddenNotesOn, rowWanted } from './state';
import './checklist.css';

/** Further rows of controls, between the checklist's header and its note card. */
export const checklistBars = createRegistry<() => unknown>();

/**
 * The badge counts the whole list, whatever the filter hides: with 12 records of which 3 pass, it
 * says 12.
 */
const header = (): TemplateResult => html`
  <div class="qv-checklist-header">
    <h4>${t('Defects', 'diffsTab')} <span id="qv-defect-count-badge" class="badge">${DefectState.defects.length}</span></h4>
    ${selectField<ChecklistFilter['filterStatus']>({
      id: 'qv-defect-filter',
      title: 'Filter Defects by Status',
      value: DefectState.filterStatus,
      options: [
        { value: 'ALL', label: tOption('All') },
        ...STATUSES.map((value) => ({ value, label: tOption(value) })),
      ],
      onChange: (filterStatus) => setChecklistFilter({ filterStatus }),
    })}
    <div class="checklist-exports">
      ${button({ id: 'qv-export-csv-btn', icon: 'csv', label: t('CSV', 'defectsCsv'), title: 'Export Defect Checklist to CSV (IPC English mils & Metric mm)', className: 'btn small', command: 'exportDefectsCsv' })}
      ${button({ id: 'qv-audit-btn', icon: 'auditPdf', label: t('Audit PDF', 'execAuditPdf'), title: 'Generate Multi-Page Executive Audit PDF', className: 'btn small', command: 'auditReport' })}
    </div>
  </div>
`;

function hiddenReviewNotice(): TemplateResult | typeof nothing {
  const [flags, notes] = [hiddenFlags(), hiddenNotesOn(DefectState._activePage)];
  // A record that is both flagged and noted comes in both lists. The set holds it once, so its
  // note is not repeated in the tooltip, though the counts below name it under each heading.
  const hidden = [...new Set([...flags, ...notes])];
  if (hidden.length === 0) return nothing;
  const counts = [
    ...(flags.length > 0 ? [counted(flags.length, 'flagged difference')] : []),
    ...(notes.length > 0 ? [counted(notes.length, 'note')] : []),
  ];
  // The button goes with flags only, since its command takes off flags and leaves notes alone.
  return html`
    <div class="notice tone-warning row" id="qv-hidden-flags" title=${hidden.map(({ note }) => note).join('\n')}>
      <span class="grow">The present settings hide ${counts.join(' and ')}.</span>
      ${flags.length > 0 ? button({ label: 'Unflag', className: 'btn small', command: askToDismissHiddenFlags }) : nothing}
    </div>
  `;
}

const head = (): TemplateResult => html`
  ${header()} ${checklistBars.all().map((bar) => bar())} ${hiddenReviewNotice()}
  ${describeSameSource().map((notice) => html`<p class="notice tone-warning" id="qv-same-source">${notice}</p>`)}
  <div id="qv-selected-diff-note-host">${noteCard()}</div>
`;

/**
 * Worded for a list without rows, which means either no records or none that pass the filter. The
 * order counts: each later check relies on the earlier ones having ruled out a missing pair and a
 * missing result.
 */
function emptyMessage(): string {
  const hasRecords = DefectState.defects.length > 0;
  // A page that could not be drawn is listed, but not on screen.
  const result = CMP.cur ?? CMP.scans.get(CMP.n);
  if (!hasRecords && !hasPair()) return t('Open Rev A and Rev B drawings to populate the defect checklist.');
  if (!hasRecords && !result) return t('Comparing...');
  // Without records a result is certain here, so only its `problem` decides. Without this check, a
  // sheet that failed part of the way would read as one without defects.
  if (!hasRecords && result?.problem !== null) return t('This sheet has not been compared whole.');
  // The sentences below exist in English only. Other languages get a bare count of the rows shown,
  // so it is 0 even where the filter hides records.
  if (currentLanguage() !== 'en') return `${t('Diffs', 'diffsTab')}: 0`;
  return hasRecords ? `No defects match filter [${describeFilter()}].` : 'No defects detected on this sheet.';
}

/** The row whose note is being typed stays, even when the new words no longer match the search. */
function shownRows(body: HTMLElement): Row[] {
  // Only a field inside the list counts. The note card's own input lies in the head, outside
  // `body`.
  const isTyping = document.activeElement instanceof HTMLInputElement && body.contains(document.activeElement);
  // Positions are taken before filtering, so they still index the whole list: if only the second
  // and fourth records pass, the rows carry 1 and 3.
  return DefectState.defects
    .map((record, position) => ({ record, position }))
    .filter(({ record, position }) => passesFilter(record) || (isTyping && position === DefectState.touchedIndex));
}

/**
 * To be called once, for each call adds another pane and subscribes again.
 */
export function buildChecklistPane(): void {
  const list = createWindowedList<Row>({
    id: 'defect-checklist-body',
    rowHeight: ROW_HEIGHT,
    isOpen: isOpenRow,
    row: rowView,
    // Goes by identity, not by `id` or position, as a new comparison may replace the record or
    // renumber it while it is the same difference.
    key: ({ record }) => identityOf(record),
    empty: () => html`<p class="empty-hint qv-empty-msg">${emptyMessage()}</p>`,
  });
  const top = element('div', { className: 'checklist-head' });
  const pane = element('div', { id: 'defect-checklist-pane', className: 'qv-checklist-pane' });
  // The list stands beside `top`, not in it, so drawing the head leaves the list's element and its
  // scroll position alone.
  pane.append(top, list.element);
  addDifferenceList(pane);

  let rows: Row[] = [];
  let listedPage = DefectState._activePage;
  const view = mount(top, () => {
    // Another page starts at its top; a redraw of the same page keeps the reviewer's place.
    if (listedPage !== DefectState._activePage) list.element.scrollTop = 0;
    listedPage = DefectState._activePage;
    rows = shownRows(list.element);
    list.show(rows);
    return head();
  }, [checklistChanged, compareChanged]);
  rowWanted.on((wanted) => {
    // Whoever asks for a row has often just changed the list or the open note. A draw still
    // pending must run first, or `rows` would be the old ones.
    view.flush();
    // Turns a position into an index among the shown rows: with positions 1 and 3 shown, 3 becomes
    // 1. A row that the filter hides gives -1.
    list.reveal(rows.findIndex(({ position }) => position === wanted));
  });
}
