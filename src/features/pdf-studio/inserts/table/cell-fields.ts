/** The text fields of a table's cells, on the page and in Table Studio. */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type StyleInfo, styleMap } from 'lit-html/directives/style-map.js';
import { clamp } from '#core/geometry';
import { fieldValue } from '#ui/controls';
import { keyOf } from '#ui/keys';
import { setCell, type TableDraft } from './edits';
import { alignmentOf, type Cell, headerName } from './spec';

/**
 * Tab is left out on purpose of the steps here, so the browser moves it from field to field.
 */
const ROW_STEPS = new Map([
  ['enter', 1],
  ['shift+enter', -1],
  ['down', 1],
  ['up', -1],
]);

interface CellLook {
  className: string;
  /** Of the cells below the header. */
  placeholder: string;
  style: StyleInfo;
}

/**
 * Typing changes the draft without a new render, so the field can differ from what was last
 * rendered. The live directive compares with the field itself, and a later render then puts in the
 * right text. Focus is what keeps the draft's active cell up to date.
 */
export function cellField(draft: TableDraft, cell: Cell, { className, placeholder, style }: CellLook): TemplateResult {
  const { row, col } = cell;
  return html`<input
    type="text"
    class="${className}${row === 0 ? ' is-header' : ''}"
    data-r=${row}
    data-c=${col}
    aria-label=${row === 0 ? headerName(col) : `Row ${row}, column ${col + 1}`}
    placeholder=${row === 0 ? headerName(col) : placeholder}
    spellcheck="false"
    autocomplete="off"
    style=${styleMap({ ...style, textAlign: alignmentOf(draft.spec).value })}
    .value=${live(draft.spec.cells[row][col])}
    @focus=${() => Object.assign(draft, { activeRow: row, activeCol: col })}
    @input=${(event: Event) => setCell(draft, cell, fieldValue(event))}
  />`;
}

/**
 * Selects the text as well, so that typing replaces it. Does nothing when the cell is not
 * rendered.
 */
export function focusActiveCell({ activeRow, activeCol }: TableDraft, within: Element): void {
  const field = within.querySelector<HTMLInputElement>(`[data-r="${activeRow}"][data-c="${activeCol}"]`);
  field?.focus();
  field?.select();
}

/** Enter and the vertical arrows move along the column. */
export function stepRowByKey(event: KeyboardEvent, draft: TableDraft, within: Element): void {
  const step = ROW_STEPS.get(keyOf(event));
  if (!step || event.isComposing) return;
  event.preventDefault();
  event.stopPropagation();
  // Stops at both ends: with 4 rows, Down in row 3 gives 4, clamped back to 3. Up from row 1
  // reaches the header.
  draft.activeRow = clamp(draft.activeRow + step, 0, draft.spec.rows - 1);
  focusActiveCell(draft, within);
}
