import { type Box, includeBox } from '#core/geometry';
import { type Matrix, rotation, transformBox } from '#core/matrix';
import type { InsertEntity } from '../model/entities';
import type { DXFBlock } from '../model/tables';

type BasePoint = Pick<DXFBlock, 'baseX' | 'baseY'>;

/** A damaged count must not stall whoever draws the array. */
const MAX_ARRAY_CELLS = 65_536;

/** From block coordinates to those the INSERT stands in, for one cell of its array. */
export function insertMatrix(insert: InsertEntity, block: BasePoint, column = 0, row = 0): Matrix {
  const [cos, sin] = rotation(insert.rotation || 0);
  const scaleX = insert.scaleX || 1;
  const scaleY = insert.scaleY || 1;
  const dx = column * (insert.array?.columnSpacing ?? 0) - block.baseX * scaleX;
  const dy = row * (insert.array?.rowSpacing ?? 0) - block.baseY * scaleY;
  return [
    cos * scaleX,
    sin * scaleX,
    -sin * scaleY,
    cos * scaleY,
    insert.x + dx * cos - dy * sin,
    insert.y + dx * sin + dy * cos,
  ];
}

/** Copies at no distance from each other count once. */
function gridOf({ array }: InsertEntity): [columns: number, rows: number] {
  return array ? [array.columnSpacing ? array.columns : 1, array.rowSpacing ? array.rows : 1] : [1, 1];
}

export function arrayCellCount(insert: InsertEntity): number {
  const [columns, rows] = gridOf(insert);
  return Math.min(columns * rows, MAX_ARRAY_CELLS);
}

export function isArrayCutShort(insert: InsertEntity): boolean {
  const [columns, rows] = gridOf(insert);
  return columns * rows > MAX_ARRAY_CELLS;
}

/** One matrix for each copy of the block that the INSERT places. */
export function insertPlacements(insert: InsertEntity, block: BasePoint): Matrix[] {
  if (!insert.array) return [insertMatrix(insert, block)];
  const [columns] = gridOf(insert);
  return Array.from({ length: arrayCellCount(insert) }, (_, cell) =>
    insertMatrix(insert, block, cell % columns, Math.floor(cell / columns)),
  );
}

/** Where a box in block coordinates ends up, over all cells of the array. */
export function placedBox(insert: InsertEntity, block: BasePoint, localBox: Box): Box {
  const box = transformBox(insertMatrix(insert, block), localBox);
  if (!insert.array) return box;
  const [columns, rows] = gridOf(insert);
  for (const column of [0, columns - 1]) {
    for (const row of [0, rows - 1]) includeBox(box, transformBox(insertMatrix(insert, block, column, row), localBox));
  }
  return box;
}
