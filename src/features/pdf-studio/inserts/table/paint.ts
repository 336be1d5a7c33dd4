/*
 * Turns a table description into a drawing with a natural size, and renders it to a canvas on
 * request. The description is completed first, so the painters can rely on every field. Rows and
 * grid lines are painted inside a clip with rounded corners, and the outline goes on last, outside
 * that clip.
 */
import type { Context2D } from '#core/context-2d';
import { clamp, type Rect } from '#core/geometry';
import { cssFam } from '#platform/fonts/catalog';
import { setFont } from '#platform/fonts/metrics';
import type { TableSpec } from '../../annotations/types';
import { roundRectPath, strokePolylines, strokeRoundRect } from '../../paint/primitives';
import { type Drawing, type Rendering, renderDrawing } from '../drawing';
import { alignmentOf, columnEnds, createTableSpec, GRID_INSET, naturalSize, rowLook, type TableOptions } from './spec';

/** In points. */
export const CELL_PADDING = 8;
const MAX_CORNER = 16;
const OUTLINE_WIDTH = 1.35;

/** One line; what does not fit is cut off. */
function paintCellText(context: Context2D, text: string, { x, y, w, h }: Rect, spec: TableSpec): void {
  const align = alignmentOf(spec).value;
  const anchors = { left: x + CELL_PADDING, center: x + w / 2, right: x + w - CELL_PADDING };
  // Saved and restored for each cell, because a clip can only shrink and would otherwise hide the
  // text of the next cell.
  context.save();
  context.beginPath();
  context.rect(x + 2, y + 1, w - 4, h - 2);
  context.clip();
  context.textAlign = align;
  context.textBaseline = 'middle';
  context.fillText(text, anchors[align], y + h / 2 + 0.5);
  context.restore();
}

function paintRows(context: Context2D, spec: TableSpec, grid: Rect): void {
  // Holds the right end of each column, so a cell starts at its end less its width: with columns
  // of 55, column 1 ends at 110 and starts at 55.
  const ends = columnEnds(spec);
  for (const [row, texts] of spec.cells.entries()) {
    const { fill, ink, weight } = rowLook(spec, row);
    const y = grid.y + row * spec.rowHeight;
    context.fillStyle = fill;
    context.fillRect(grid.x, y, grid.w, spec.rowHeight);
    context.fillStyle = ink;
    setFont(context, `${weight} ${spec.fontSize}px ${cssFam(spec.fontFamily)}`);
    for (const [col, text] of texts.entries()) {
      const w = spec.colWidths[col];
      if (text) paintCellText(context, text, { x: grid.x + ends[col] - w, y, w, h: spec.rowHeight }, spec);
    }
  }
}

function paintGridLines(context: Context2D, spec: TableSpec, grid: Rect): void {
  const vertical = (x: number) => [grid.y, grid.y + grid.h].map((y) => ({ x, y }));
  const horizontal = (y: number) => [grid.x, grid.x + grid.w].map((x) => ({ x, y }));
  // The last end is the table's edge, which belongs to the outline. Rows are treated alike: 4 of
  // them have 3 lines between.
  const innerEnds = columnEnds(spec).slice(0, -1);
  const betweenColumns = innerEnds.map((end) => vertical(grid.x + end));
  const betweenRows = Array.from({ length: spec.rows - 1 }, (_, row) =>
    horizontal(grid.y + (row + 1) * spec.rowHeight),
  );
  context.lineWidth = 1;
  strokePolylines(context, ...betweenColumns, ...betweenRows);
}

export function tableDrawing(given: TableOptions): Drawing {
  const spec = createTableSpec(given);
  const { w, h } = naturalSize(spec);
  const grid = { x: GRID_INSET, y: GRID_INSET, w: w - 2 * GRID_INSET, h: h - 2 * GRID_INSET };
  // No more than a quarter of either side: a single row of 28 allows 7, while four rows, 112 high,
  // would allow 28 and are held to 16.
  const corner = clamp(spec.borderRadius, 0, Math.min(MAX_CORNER, grid.w / 4, grid.h / 4));
  return {
    w,
    h,
    paint(context) {
      // Set before the save, so that it still holds for the outline after the restore.
      context.strokeStyle = spec.borderColor;
      context.save();
      roundRectPath(context, grid, corner);
      context.clip();
      paintRows(context, spec, grid);
      paintGridLines(context, spec, grid);
      context.restore();
      // Painted after the clip is lifted, which would cut off the outer half of the line.
      context.lineWidth = OUTLINE_WIDTH;
      strokeRoundRect(context, grid, corner);
    },
  };
}

/**
 * Also returns the completed spec, so a caller that gave few options or none learns what was
 * painted.
 */
export function renderTableToCanvas(given?: TableOptions, scale = 4): Rendering & { spec: TableSpec } {
  const spec = createTableSpec(given);
  return { ...renderDrawing(tableDrawing(spec), scale), spec };
}
