import type { Point } from '#core/geometry';
import { currentView } from '#ui/views';
import { addAnn } from '../../annotations/store';
import type { Ann, ImageAnn } from '../../annotations/types';
import { st } from '../../document/status';
import { prepareToInsert } from '../placing';
import { openInlineTableEditor } from './inline-editor';
import { createTableSpec, dimensionsOf, firstBodyRow, type TableOptions, tableFields } from './spec';

const TABLE_AT: Point = { x: 54, y: 90 };
/** The editor takes the focus only once the press that placed the table has run its course. */
const EDITOR_DELAY_MS = 25;

export interface TablePlacement extends TableOptions, Partial<Point> {
  /** False keeps the cell editor closed. */
  openInline?: boolean;
}

/** Answers the new record, or null when there is no document and none could be made. */
export async function placeTable(options: TablePlacement = {}): Promise<Ann | null> {
  if (!(await prepareToInsert())) return null;
  const { x = TABLE_AT.x, y = TABLE_AT.y, openInline = true } = options;
  const spec = createTableSpec(options);
  const table: ImageAnn = { t: 'image', x, y, ...tableFields(spec) };
  const added = addAnn(table);
  st(
    `Inserted ${dimensionsOf(spec)} editable table onto PDF page — click any cell to type or press Tab between cells.`,
  );
  if (openInline) {
    setTimeout(() => currentView() === 'edit' && openInlineTableEditor(table, firstBodyRow(spec), 0), EDITOR_DELAY_MS);
  }
  return added;
}
