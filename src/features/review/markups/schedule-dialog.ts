/*
 * Opens the schedule of annotations and tally badges as a dialog with two tables and a footer. The
 * tables are built from QV_MEASURE whenever the body function is called, with markupsChanged
 * handed to the dialog as its signal, so deleting a row needs no update of the table here.
 * Wording, positions and the badge input come from the helpers shared with the pane.
 */
import { html, type TemplateResult } from 'lit-html';
import type { TallyItem } from '#engines/measure';
import { type CompareAnnotation, clearMarkups, deleteAnnotation, markupsChanged, QV_MEASURE } from '#features/markup';
import { button } from '#ui/controls';
import { type Modal, openModal } from '#ui/modal';
import { showToast } from '#ui/toast';
import { badgeField, CLEAR_STEP, positionOnSheet, textOfMarkup } from './fields';
import { exportTallyCsv, hasBadges } from './tally-csv';
import './markups.css';

/**
 * Headings and cells are matched by order alone: five here for annotationRow, four below for
 * badgeRow. A new column needs a change in both places.
 */
const ANNOTATION_COLUMNS = ['#', 'Type', 'Readout / Label', 'Position', 'Action'];
const BADGE_COLUMNS = ['Badge', 'Page', 'Coordinates', 'Component / BOM Description'];

/**
 * An annotation with pts is placed by its first point, any other by its own coordinates. The
 * annotation's dpi is added because a bare point may lack it; a dpi on the point itself would win,
 * as it is spread later. Without a page number the cell shows the position alone.
 */
const annotationRow = (annotation: CompareAnnotation, index: number): TemplateResult => html`
  <tr>
    <td>${index + 1}</td>
    <td><b>${annotation.kind.toUpperCase()}</b></td>
    <td class="wide selectable">${textOfMarkup(annotation) || '—'}</td>
    <td>${annotation.page ? `Page ${annotation.page}, ` : ''}${positionOnSheet({ dpi: annotation.dpi, ...('pts' in annotation ? annotation.pts[0] : annotation) })}</td>
    <td>${button({ label: 'Delete', className: 'btn small danger qv-del-ann', data: { idx: String(index) }, command: () => deleteAnnotation(annotation) })}</td>
  </tr>
`;

const badgeRow = (badge: TallyItem): TemplateResult => html`
  <tr>
    <td><b>#${badge.number}</b></td>
    <td>Page ${badge.page}</td>
    <td>${positionOnSheet(badge)}</td>
    <td class="wide">${badgeField(badge, 'qv-tally-lbl-in')}</td>
  </tr>
`;

/**
 * The count in the heading comes from the rows. With none, a single cell spans the full width, so
 * the column headings stay.
 */
const table = (heading: string, columns: readonly string[], rows: TemplateResult[], emptyHint: string) => html`
  <h3>${heading} (${rows.length})</h3>
  <table class="table">
    <thead><tr>${columns.map((column) => html`<th>${column}</th>`)}</tr></thead>
    <tbody>${rows.length > 0 ? rows : html`<tr><td class="muted" colspan=${columns.length}>${emptyHint}</td></tr>`}</tbody>
  </table>
`;

const tables = (): TemplateResult => html`
  <div class="markup-schedule">
    ${table('Placed Measurements & Markups', ANNOTATION_COLUMNS, QV_MEASURE.annotations.map(annotationRow), 'No measurements or markups placed yet.')}
    ${table('Tally / BOM Inspection Counter', BADGE_COLUMNS, QV_MEASURE.tally.items.map(badgeRow), 'No Tally / BOM inspection badges placed yet.')}
  </div>
`;

function clearAll(modal: Modal): void {
  clearMarkups(CLEAR_STEP);
  modal.close();
  showToast('Cleared all measurements, markups, and tally badges.');
}

export function showBOMAndMeasurementsModal(): void {
  openModal({
    id: 'qv-bom-meas-modal',
    title: 'Engineering Measurements & BOM Tally Schedule',
    subtitle: 'Manage all placed dimensions, areas, revision clouds, stamps, and BOM inspection counters.',
    icon: 'bomTable',
    width: 760,
    signals: [markupsChanged],
    body: tables,
    // The footer is a function because two of its buttons need the modal that openModal creates.
    footer: (modal) => html`
      ${button({ id: 'qv-bom-clear', label: 'Clear All Markups', className: 'btn danger', command: () => clearAll(modal) })}
      <span class="grow"></span>
      ${button({ id: 'qv-bom-csv', icon: 'csv', label: 'Export Tally CSV', disabled: !hasBadges(), command: exportTallyCsv })}
      ${button({ id: 'qv-bom-close', label: 'Close', className: 'btn primary', command: modal.close })}
    `,
  });
}
