/**
 * Editing a dimension together with the block that draws it. A block in the table is never changed, since copies and
 * undo steps may share it: the dimension gets a new one.
 */
import type { Point } from '#core/geometry';
import {
  cloneEntity,
  type DimensionEntity,
  type DXFBlock,
  type DXFEntity,
  type DXFParser,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { isReference } from '#engines/dxf/compare/normalize';
import { measurementOf } from '#engines/dxf/geometry/dimension';
import { freeDimensionBlockName } from '#engines/dxf/model/tables';
import { formattedValue } from '#engines/dxf/write/texts';
import { isAutomatic, readingsOf, revaluedText, withMeasuredValue } from './dimension-value';

/** The share by which a reading may drift through rounding and still be the same. */
const READING_SLACK = 1e-9;

const editorBlocks = new WeakSet<DXFBlock>();

export const isEditorBlock = (block: DXFBlock): boolean => editorBlocks.has(block);

export function addDimensionBlock(drawing: DXFParser, entities: DXFEntity[]): string {
  const block = { name: freeDimensionBlockName(drawing.blocks), baseX: 0, baseY: 0, entities };
  editorBlocks.add(block);
  drawing.addBlock(block);
  return block.name;
}

/** Takes out the blocks that earlier edits made for dimensions which have moved on since. */
export function dropSupersededBlocks(drawing: DXFParser): void {
  const unused = new Set([...drawing.blockDefinitions()].filter(isEditorBlock));
  if (unused.size === 0) return;
  for (const { entities } of [drawing, ...drawing.blockDefinitions()]) {
    for (const entity of entities) {
      const block = isReference(entity) && drawing._getBlock(entity.blockName);
      if (block) unused.delete(block);
    }
  }
  for (const { name } of unused) drawing.blocks.delete(name);
}

export function redrawDimension(
  dimension: DimensionEntity,
  drawing: DXFParser,
  change: (part: DXFEntity, parts: readonly DXFEntity[]) => void,
): void {
  const parts = drawing._getBlock(dimension.blockName)?.entities.map(cloneEntity);
  if (!parts?.length) return;
  for (const part of parts) change(part, parts);
  dimension.blockName = addDimensionBlock(drawing, parts);
}

/** From here on the dimension is drawn from its points, and saved with its text spelt out. */
export function dropPicture(dimension: DimensionEntity): void {
  dimension.blockName = '';
  if (dimension.definition) dimension.definition = { ...dimension.definition, rawText: '', shownText: '' };
}

const isText = (entity: DXFEntity): boolean => entity.type === 'TEXT';

/** A text that leaves a place for the measured value goes on following it; no text at all is the value alone. */
export function setDimensionText(dimension: DimensionEntity, typed: string, drawing?: DXFParser): void {
  const { definition } = dimension;
  const text = definition ? withMeasuredValue(dimension, typed) : typed;
  if (text !== typed)
    dimension.definition &&= { ...dimension.definition, rawText: formattedValue(typed), shownText: text };
  dimension.text = text;
  const block = drawing?._getBlock(dimension.blockName);
  if (!drawing || !block) return;
  if (!block.entities.some(isText)) {
    dropPicture(dimension);
    return;
  }
  redrawDimension(dimension, drawing, (part, parts) => {
    if (part.type === 'TEXT' && part === parts.find(isText)) syncEntityRenderGeometry(Object.assign(part, { text }));
  });
}

/** Runs a change to the dimension's points and brings its value up to date. */
export function remeasuring(dimension: DimensionEntity, drawing: DXFParser | undefined, change: () => void): void {
  const before = readingsOf(dimension);
  change();
  const after = readingsOf(dimension);
  if (after.every((reading, i) => Math.abs(reading - before[i]) <= READING_SLACK * Math.max(1, reading))) return;
  const text = revaluedText(dimension, before, after);
  const { definition } = dimension;
  if (definition) {
    const shownText = isAutomatic(dimension) ? text : definition.shownText;
    dimension.definition = { ...definition, measurement: measurementOf(dimension), shownText };
  }
  if (text !== dimension.text) setDimensionText(dimension, text, drawing);
}

export function placeLabel(dimension: DimensionEntity, { x, y }: Point): void {
  Object.assign(dimension, { x, y, textX: x, textY: y });
}
