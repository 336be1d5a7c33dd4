/** The on-page editor's elements: a bar, and a grid of fields laid over the table. */
import { html, render, type TemplateResult } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import type { Point } from '#core/geometry';
import { cssFam } from '#platform/fonts/catalog';
import { button, colorField } from '#ui/controls';
import { trackDrag } from '#ui/drag';
import { keyOf } from '#ui/keys';
import { element } from '#ui/mount';
import { K } from '../../document/state';
import { st } from '../../document/status';
import { pageWrap } from '../../view/page-layers';
import { cellField, focusActiveCell, stepRowByKey } from './cell-fields';
import {
  cycleAlignment,
  insertColumn,
  insertRow,
  type Refusal,
  removeColumn,
  removeRow,
  revise,
  rowInHand,
  type TableDraft,
} from './edits';
import { CELL_PADDING } from './paint';
import { alignmentOf, dimensionsOf, rowLook } from './spec';
import './editor-box.css';

/** In screen pixels. The least sizes keep the fields usable at a low zoom. */
const ROOM_FOR_BAR = 42;
/**
 * At a K() of 0.5 a row of 28 points would be 14 pixels high and is shown at 20, so the grid can
 * be larger than the table painted under it.
 */
const LEAST = { corner: 4, rowHeight: 20, columnWidth: 36, fontSize: 9.5 };

/**
 * What the box asks of its owner. The box changes the draft itself, but leaves the table's place
 * and the end of the editing to these.
 */
interface EditorActions {
  /** The top left of the table, in page points. */
  corner(): Point;
  moveTo(corner: Point): void;
  commit(): unknown;
  cancel(): unknown;
  openStudio(): unknown;
}

/**
 * With row 2 active the new row is row 3. With the header active, the last row stands in for it,
 * so in a table of 4 rows the new one goes in at 4, the end. The active row moves only when the
 * insertion was made.
 */
function addRowBelow(draft: TableDraft): Refusal {
  const at = rowInHand(draft) + 1;
  const refusal = insertRow(draft, at);
  if (!refusal) draft.activeRow = at;
  return refusal;
}

function addColumnAtRight(draft: TableDraft): Refusal {
  const refusal = insertColumn(draft, draft.activeCol + 1);
  if (!refusal) draft.activeCol += 1;
  return refusal;
}

/**
 * A refused row leaves the active cell where it was.
 */
function beginNextRow(draft: TableDraft): Refusal {
  const refusal = addRowBelow(draft);
  if (!refusal) draft.activeCol = 0;
  return refusal;
}

const RESHAPING = [
  { act: 'add-row', label: '+Row', title: 'Add Row Below', change: addRowBelow },
  { act: 'del-row', label: '−Row', title: 'Delete Active or Last Row', change: removeRow },
  { act: 'add-col', label: '+Col', title: 'Add Column Right', change: addColumnAtRight },
  { act: 'del-col', label: '−Col', title: 'Delete Active or Last Column', change: removeColumn },
];

/** A page shown small is narrower than the bar, which then stands out on both sides. */
function keepBarOverPage(bar: HTMLElement, boxLeft: number): void {
  // The result is relative to the box, hence the subtraction at the end. On a page of 600 a bar of
  // 500 has a slack of 100, so a box at 150 gets −50. On a page of 400 the slack is −100, and the
  // bar stands out by 50 on each side.
  const slack = pageWrap().clientWidth - bar.offsetWidth;
  bar.style.left = `${(slack < 0 ? slack / 2 : Math.min(boxLeft, slack)) - boxLeft}px`;
}

/**
 * Lives from construction until remove(). It shares the draft with its owner: fields and buttons
 * change it, and the box is rendered again from it when the structure, look or place changes.
 */
export class EditorBox {
  private readonly box = element('div', { id: 'qv-inline-table-box', className: 'qv-inline-table-box' });

  constructor(
    private readonly draft: TableDraft,
    private readonly actions: EditorActions,
  ) {
    // The box has to be in the page before it is built, as an element outside it can neither be
    // measured nor take the focus.
    pageWrap().append(this.box);
    this.rebuild();
  }

  /** Places and styles the box from the working copy, at the present zoom. */
  restyle(): void {
    const { x, y } = this.actions.corner();
    const [left, top] = [Math.round(x * K()), Math.round(y * K())];
    Object.assign(this.box.style, { left: `${left}px`, top: `${top}px` });
    // Too near the top of the page, the bar has no room above the table and goes below it.
    this.box.classList.toggle('flip-bar-below', top < ROOM_FOR_BAR);
    render([this.barView(), this.gridView()], this.box);
    // Only after the render does the bar have the width that this measures.
    const bar = this.box.querySelector<HTMLElement>('.qv-inline-table-bar');
    if (bar) keepBarOverPage(bar, left);
  }

  remove(): void {
    this.box.remove();
  }

  /**
   * Renders and refocuses even after a refusal, since the click on the button may have taken the
   * focus from the cell. The focus comes last because a new cell exists only once it is rendered.
   */
  private rebuild(refusal?: Refusal): void {
    if (refusal) st(refusal);
    this.restyle();
    focusActiveCell(this.draft, this.box);
  }

  private barView(): TemplateResult {
    // Handlers hold the draft and not its spec, which every change replaces.
    const { draft, actions } = this;
    const className = 'btn quiet small';
    const tool = (act: string, label: string, title: string, command: () => unknown) =>
      button({ label, title, className, command, data: { 'tbl-act': act } });
    const realign = (): void => {
      cycleAlignment(draft);
      this.rebuild();
    };
    const recolour = (headerColor: string): void => {
      revise(draft, { headerColor });
      // No rebuild here: that would move the focus from the colour field to a cell.
      this.restyle();
    };
    return html`<div id="qv-inline-table-drag" class="floating-bar qv-inline-table-bar" @pointerdown=${(press: PointerEvent) => this.drag(press)}>
      <span class="muted" title="Drag to reposition table on PDF page">⠿ Table (${dimensionsOf(draft.spec)})</span>
      ${RESHAPING.map(({ act, label, title, change }) => tool(act, label, title, () => this.rebuild(change(draft))))}
      ${colorField({ id: 'qv-inline-tbl-hdr-col', title: 'Header Fill Colour', value: draft.spec.headerColor, onChange: recolour })}
      ${tool('align', `⇄ ${alignmentOf(draft.spec).label}`, 'Cycle Cell Text Alignment (Left / Center / Right)', realign)}
      ${tool('studio', '⊞ Studio', 'Open Full Table Studio Modal', actions.openStudio)}
      ${button({
        id: 'qv-inline-tbl-ok',
        label: '✓ Done',
        title: 'Apply Table Changes to PDF Page (Ctrl+Enter)',
        className: 'btn primary small',
        command: actions.commit,
      })}
      ${button({ id: 'qv-inline-tbl-cancel', label: '✕', title: 'Cancel Edits (Esc)', className, command: actions.cancel })}
    </div>`;
  }

  private gridView(): TemplateResult {
    const { spec } = this.draft;
    // Table measures are in points and K() turns them into screen pixels, with a floor for each
    // kind.
    const pixels = (points: number, least: number) => `${Math.max(least, Math.round(points * K()))}px`;
    const fieldAt = (row: number, col: number) => {
      const { fill, ink, weight } = rowLook(spec, row);
      const size = {
        width: pixels(spec.colWidths[col], LEAST.columnWidth),
        height: pixels(spec.rowHeight, LEAST.rowHeight),
      };
      const style = { ...size, backgroundColor: fill, color: ink, fontWeight: weight };
      return cellField(
        this.draft,
        { row, col },
        { className: 'qv-inline-cell-input', placeholder: 'Type value...', style },
      );
    };
    const style = {
      gridTemplateColumns: `repeat(${spec.cols}, auto)`,
      borderRadius: pixels(spec.borderRadius, LEAST.corner),
      fontFamily: cssFam(spec.fontFamily),
      fontSize: `${Math.max(LEAST.fontSize, spec.fontSize * K())}px`,
      '--cell-padding': pixels(CELL_PADDING, 0),
      '--cell-border': spec.borderColor,
    };
    return html`<div class="qv-inline-table-grid" style=${styleMap(style)} @keydown=${(event: KeyboardEvent) => this.onKey(event)}>
      ${spec.cells.flatMap((texts, row) => texts.map((_, col) => fieldAt(row, col)))}
    </div>`;
  }

  /**
   * Tab is taken over only in the last cell, where it starts a new row. Elsewhere it gives
   * undefined, and the browser moves to the next field.
   */
  private actionFor(key: string): (() => unknown) | undefined {
    const { spec, activeRow, activeCol } = this.draft;
    if (key === 'escape') return this.actions.cancel;
    if (key === 'ctrl+enter') return this.actions.commit;
    const inLastCell = activeRow === spec.rows - 1 && activeCol === spec.cols - 1;
    return key === 'tab' && inLastCell ? () => this.rebuild(beginNextRow(this.draft)) : undefined;
  }

  private onKey(event: KeyboardEvent): void {
    // While an input method is composing, Enter and Escape belong to it, so no action is looked
    // up; stepRowByKey lets such keys pass too.
    const action = event.isComposing ? undefined : this.actionFor(keyOf(event));
    if (action) {
      event.preventDefault();
      event.stopPropagation();
      action();
    } else {
      stepRowByKey(event, this.draft, this.box);
    }
  }

  private drag(press: PointerEvent): void {
    // Buttons and the colour field sit in the bar and must keep their own clicks.
    if (press.target instanceof Element && press.target.closest('button, input')) return;
    // The cell being typed in keeps the focus.
    press.preventDefault();
    // The corner is read once, at the press, and each move is added to that. Pixels are divided by
    // K() to give points: 30 pixels at 1.5 are 20 points.
    const { x, y } = this.actions.corner();
    trackDrag(press, {
      move: (delta) => {
        this.actions.moveTo({ x: x + delta.x / K(), y: y + delta.y / K() });
        this.restyle();
      },
    });
  }
}
