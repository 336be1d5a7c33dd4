import { html, nothing, render } from 'lit-html';
import { element } from '#ui/mount';

/** As in the style sheet. */
const ROW_HEIGHT = 32;
const WINDOW_ROWS = 120;

export interface Column<Row> {
  title: string;
  /** A CSS length; columns without one share the rest. */
  width?: string;
  numeric?: boolean;
  cell(row: Row): unknown;
}

/** Answers the table's scrolling element, showing these rows. */
export type LongTable<Row> = (rows: readonly Row[]) => HTMLElement;

/** A table of up to tens of thousands of rows, of which only those around the visible ones exist. */
export function createLongTable<Row>(columns: readonly Column<Row>[], emptyText: string): LongTable<Row> {
  const scroller = element('div', { className: 'cam-table-frame cam-long-table', tabIndex: 0 });
  let shown: readonly Row[] = [];
  const classOf = ({ numeric }: Column<Row>) => (numeric ? 'numeric' : nothing);
  const spacer = (rows: number) =>
    rows > 0 ? html`<tr aria-hidden="true" .style=${`height:${rows * ROW_HEIGHT}px`}></tr>` : nothing;
  const rowView = (row: Row) =>
    html`<tr>${columns.map((column) => html`<td class=${classOf(column)}>${column.cell(row)}</td>`)}</tr>`;

  function draw(): void {
    const wanted = Math.floor(scroller.scrollTop / ROW_HEIGHT - WINDOW_ROWS / 3);
    const first = Math.max(0, Math.min(wanted, shown.length - WINDOW_ROWS));
    const rows = shown.slice(first, first + WINDOW_ROWS);
    const table = html`<table class="table selectable">
      <thead><tr>${columns.map((column) => html`<th class=${classOf(column)} .style=${`width:${column.width ?? 'auto'}`}>${column.title}</th>`)}</tr></thead>
      <tbody>
        ${spacer(first)}${rows.map(rowView)}${spacer(shown.length - first - rows.length)}
        ${shown.length === 0 ? html`<tr><td class="cam-empty-row" colspan=${columns.length}>${emptyText}</td></tr>` : nothing}
      </tbody>
    </table>`;
    render(table, scroller);
  }

  scroller.addEventListener('scroll', draw, { passive: true });
  return (rows) => {
    shown = rows;
    draw();
    return scroller;
  };
}
