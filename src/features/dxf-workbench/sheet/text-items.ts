import type { Box } from '#core/geometry';
import { multiply, transformBox } from '#core/matrix';
import type { DimensionEntity, DXFParser, TextEntity } from '#engines/dxf';
import type { SlotTextItem } from '#features/compare';
import { FLIP_SHEET, fitToSheet } from './page-geometry';

/** A dimension's record does not say how large its text is drawn. In points. */
const DIMENSION_TEXT_SIZE = 6;
/** The width of an average character, in text heights. */
const CHARACTER_WIDTH = 0.62;

/** With the tolerance, which some programs draw as texts of their own. */
function drawnText({ blockName = '', text }: DimensionEntity, drawing: DXFParser): string {
  const picture = drawing._getBlock(blockName)?.entities ?? [];
  return picture.flatMap((part) => (part.type === 'TEXT' ? part.text : [])).join(' ') || text;
}

/** The texts of a drawing as a PDF page would list them, at their places on the sheet. */
export function textItemsOf(drawing: DXFParser, frame: Box, hiddenLayers: ReadonlySet<string>): SlotTextItem[] {
  const fit = fitToSheet(frame);
  const toPage = multiply(FLIP_SHEET, fit.matrix);

  const run = (str: string, size: number, x: number, y: number, width: number): SlotTextItem => ({
    str,
    transform: [size, 0, 0, size, x, y],
    width,
    height: size,
    hasEOL: true,
  });
  const textRun = (text: TextEntity): SlotTextItem => {
    const { minX, minY, maxX, maxY } = transformBox(toPage, drawing.getEntityBBox(text));
    const size = text.height * fit.scale;
    return { ...run(text.text, size, minX, maxY - size, maxX - minX), depth: Math.max(0, maxY - size - minY) };
  };
  const dimensionRun = (dimension: DimensionEntity): SlotTextItem => {
    const { textX, textY } = dimension;
    const text = drawnText(dimension, drawing);
    const { minX, minY } = transformBox(toPage, { minX: textX, minY: textY, maxX: textX, maxY: textY });
    const width = text.length * DIMENSION_TEXT_SIZE * CHARACTER_WIDTH;
    return run(text, DIMENSION_TEXT_SIZE, minX - width / 2, minY - DIMENSION_TEXT_SIZE / 2, width);
  };

  return drawing.entities.flatMap((entity) => {
    if (entity.invisible || hiddenLayers.has(entity.layer)) return [];
    if (entity.type === 'TEXT' && entity.text) return textRun(entity);
    return entity.type === 'DIMENSION' && entity.text ? dimensionRun(entity) : [];
  });
}
