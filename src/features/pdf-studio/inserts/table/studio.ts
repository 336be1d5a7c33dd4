import { html, type TemplateResult } from 'lit-html';
import { clamp } from '#core/geometry';
import { parseDecimal } from '#core/numbers';
import { button, checkField, colorField, numeralField, selectField } from '#ui/controls';
import type { Modal } from '#ui/modal';
import { showToast } from '#ui/toast';
import { currentVersionOf } from '../../annotations/page-records';
import { select, updateAnn } from '../../annotations/store';
import type { ImageAnn, TableSpec } from '../../annotations/types';
import { currentDocument } from '../../document/state';
import { st } from '../../document/status';
import { cancelOrConfirm, openInsertModal } from '../insert-modal';
import { cellField, focusActiveCell, stepRowByKey } from './cell-fields';
import { clearBody, insertColumn, insertRow, removeColumn, removeRow, revise, type TableDraft } from './edits';
import { commitInlineTableEditor } from './inline-editor';
import { placeTable } from './place';
import {
  ALIGNMENTS,
  alignmentOf,
  createTableSpec,
  DEFAULT_TABLE_FONT_SIZE,
  dimensionsOf,
  firstBodyRow,
  MIN_TABLE_FONT_SIZE,
  rowLook,
  tableFields,
} from './spec';
import './studio.css';

const MAX_FONT_SIZE = 24;
const GRID_CAPTION =
  'Click any cell below to edit headers or values (press Tab / Enter to move between cells — you can also edit directly on the PDF page after placing):';
const TIP = 'Tip: Double-click or click any placed table on the PDF page anytime to edit cells in-place.';

interface StudioDraft extends TableDraft {
  /** As it is typed, for "1" is on the way to "12". */
  fontSizeText: string;
}

async function updateTable(table: ImageAnn, spec: TableSpec): Promise<void> {
  updateAnn(table, tableFields(spec), 'Update table');
  select(currentVersionOf(table) ?? null);
  st(`Updated ${dimensionsOf(spec)} table on PDF page — click any cell on the page to edit inline.`);
}

function appendRow(draft: TableDraft, modal: Modal): void {
  const refusal = insertRow(draft, draft.spec.rows);
  if (refusal) showToast(refusal);
  modal.flush();
  modal.element.querySelector('tr:last-child')?.scrollIntoView({ block: 'nearest' });
}

function setFontSize(draft: StudioDraft, text: string): void {
  draft.fontSizeText = text;
  revise(draft, { fontSize: clamp(parseDecimal(text) || DEFAULT_TABLE_FONT_SIZE, MIN_TABLE_FONT_SIZE, MAX_FONT_SIZE) });
}

const shapeControls = (draft: TableDraft, modal: Modal): TemplateResult => html`<div class="row wrap">
  ${button({ id: 'tbl-add-row', label: '+ Add Row', command: () => appendRow(draft, modal) })}
  ${button({ id: 'tbl-del-row', label: '− Remove Row', command: () => removeRow(draft) })}
  ${button({ id: 'tbl-add-col', label: '+ Add Column', command: () => insertColumn(draft, draft.spec.cols) })}
  ${button({ id: 'tbl-del-col', label: '− Remove Column', command: () => removeColumn(draft) })}
  ${button({ id: 'tbl-clear-cells', label: 'Clear Cells', title: 'Clear all body cell text', command: () => clearBody(draft) })}
</div>`;

const styleControls = (draft: StudioDraft): TemplateResult => html`<div class="row wrap table-style">
  ${colorField({
    id: 'tbl-hdr-col',
    label: 'Header Fill',
    value: draft.spec.headerColor,
    onChange: (headerColor) => revise(draft, { headerColor }),
  })}
  ${numeralField({
    id: 'tbl-fs',
    label: 'Font Size',
    min: MIN_TABLE_FONT_SIZE,
    max: MAX_FONT_SIZE,
    continuous: true,
    value: draft.fontSizeText,
    onChange: (text) => setFontSize(draft, text),
  })}
  ${selectField({
    id: 'tbl-align',
    label: 'Align',
    options: ALIGNMENTS,
    value: alignmentOf(draft.spec).value,
    onChange: (align) => revise(draft, { align }),
  })}
  ${checkField({
    id: 'tbl-zebra',
    label: 'Zebra Rows',
    value: draft.spec.zebra,
    onChange: (zebra) => revise(draft, { zebra }),
  })}
</div>`;

function gridView(draft: TableDraft, modal: Modal): TemplateResult {
  const { cells, headerColor, zebra } = draft.spec;
  // Apart from its header fill the grid has the standard colours, which are always legible.
  const colours = createTableSpec({ headerColor, zebra });
  const rowView = (texts: readonly string[], row: number) => {
    const { fill, ink, weight } = rowLook(colours, row);
    const style = { backgroundColor: fill, color: ink, fontWeight: weight, borderColor: colours.borderColor };
    const look = { className: 'qv-modal-tbl-cell', placeholder: '', style };
    return html`<tr>
      <th scope="row">${row === 0 ? 'HDR' : row}</th>
      ${texts.map((_, col) => html`<td>${cellField(draft, { row, col }, look)}</td>`)}
    </tr>`;
  };
  return html`
    <p class="muted">${GRID_CAPTION}</p>
    <div id="tbl-studio-grid-wrap" @keydown=${(event: KeyboardEvent) => stepRowByKey(event, draft, modal.element)}>
      <table><tbody>${cells.map(rowView)}</tbody></table>
    </div>
  `;
}

export function openTableStudio(existing?: ImageAnn | null): void {
  commitInlineTableEditor();
  const current = existing && currentVersionOf(existing);
  const table = current?.t === 'image' && current.tableSpec ? current : undefined;
  const spec = createTableSpec(table?.tableSpec);
  const draft: StudioDraft = { spec, activeRow: firstBodyRow(spec), activeCol: 0, fontSizeText: String(spec.fontSize) };
  const studio = openInsertModal({
    id: 'qv-table-modal',
    icon: 'table',
    badge: 'TABLE STUDIO',
    title: table ? 'Edit Table Cells, Rows, Columns & Style' : 'Insert & Edit Interactive Table on PDF Page',
    closeId: 'tbl-close-top',
    width: 900,
    entry: () => draft.spec,
    body: (modal) => [shapeControls(draft, modal), styleControls(draft), gridView(draft, modal)],
    footer: (modal) => html`
      <span class="grow muted">${TIP}</span>
      ${cancelOrConfirm(modal, {
        cancelId: 'tbl-cancel-btn',
        id: 'tbl-insert-btn',
        label: table ? '✓ Update Table on PDF Page' : '✓ Insert Editable Table on PDF',
        work: () => (table ? updateTable(table, draft.spec) : placeTable(draft.spec)),
      })}
    `,
  });
  focusActiveCell(draft, studio.element);
}

/** For the selected table, else for a new one. */
export function openTableStudioOnSelection(): void {
  const { sel } = currentDocument();
  openTableStudio(sel?.t === 'image' ? sel : null);
}
