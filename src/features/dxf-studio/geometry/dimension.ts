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
  type TextEntity,
} from '#engines/dxf';
import { isReference } from '#engines/dxf/compare/normalize';
import { isAngular, joinedLabel, measurementOf, valueWithin } from '#engines/dxf/geometry/dimension';
import { MEASUREMENT_MARK } from '#engines/dxf/model/format';
import { freeDimensionBlockName } from '#engines/dxf/model/tables';
import { formattedValue } from '#engines/dxf/write/texts';
import { isAutomatic, readingsOf, revaluedTexts, templateOf, withMeasuredValue } from './dimension-value';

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

const isText = (entity: DXFEntity): entity is TextEntity => entity.type === 'TEXT';

export function redrawDimension(
  dimension: DimensionEntity,
  drawing: DXFParser,
  change: (part: DXFEntity, parts: readonly DXFEntity[]) => void,
): void {
  const parts = drawing._getBlock(dimension.blockName)?.entities.map(cloneEntity);
  if (!parts?.length) return;
  for (const part of parts) change(part, parts);
  const isLeft = (part: DXFEntity): boolean => !isText(part) || part.text !== '';
  dimension.blockName = addDimensionBlock(drawing, parts.filter(isLeft));
}

/** From here on the dimension is drawn from its points, and saved with its text spelt out. */
export function dropPicture(dimension: DimensionEntity): void {
  dimension.blockName = '';
  if (dimension.definition) dimension.definition = { ...dimension.definition, rawText: '', shownText: '' };
}

const labelsOf = ({ blockName }: DimensionEntity, drawing?: DXFParser): string[] =>
  (drawing?._getBlock(blockName)?.entities ?? []).filter(isText).map((label) => label.text);

/** Whether one number stands on both sides of this place. */
const isInNumber = (text: string, at: number): boolean => at > 0 && /^[\d.,]{2}/.test(text.slice(at - 1));

/**
 * The texts of the picture when only one of them was typed over: a digit before the 4 of "⌀" and "4" belongs to the 4.
 * They show all of it but the signs that are drawn as lines.
 */
function retyped(pieces: readonly string[], before: string, typed: string): string[] | undefined {
  let end = 0;
  let labels: string[] | undefined;
  for (const [index, piece] of pieces.entries()) {
    const start = before.indexOf(piece, end);
    if (start < 0 || /\w/.test(before.slice(end, start))) return undefined;
    end = start + piece.length;
    const now = valueWithin(typed, before.slice(0, start) + MEASUREMENT_MARK + before.slice(end));
    const isWhole = !isInNumber(typed, start) && !isInNumber(typed, typed.length - before.length + end);
    if (now && isWhole) labels ??= pieces.with(index, now);
  }
  return /\w/.test(before.slice(end)) ? undefined : labels;
}

/**
 * A text that leaves a place for the measured value goes on following it; no text at all is the value alone. `pieces`
 * are the texts that show it in the picture. Without them, a piece that was typed over changes alone, or else the first is
 * to show all of it.
 */
export function setDimensionText(
  dimension: DimensionEntity,
  typed: string,
  drawing?: DXFParser,
  pieces?: readonly string[],
): void {
  const { definition } = dimension;
  const text = definition ? withMeasuredValue(dimension, typed) : typed;
  const labels = pieces ?? retyped(labelsOf(dimension, drawing), dimension.text, text) ?? [text];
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
    if (!isText(part)) return;
    const label = labels[parts.filter(isText).indexOf(part)] ?? '';
    syncEntityRenderGeometry(Object.assign(part, { text: label }));
  });
}

/** Runs a change to the dimension's points and brings its value up to date. */
export function remeasuring(dimension: DimensionEntity, drawing: DXFParser | undefined, change: () => void): void {
  const before = readingsOf(dimension);
  change();
  const after = readingsOf(dimension);
  if (after.every((reading, i) => Math.abs(reading - before[i]) <= READING_SLACK * Math.max(1, reading))) return;
  const { definition } = dimension;
  // Drawn to a scale, a dimension shows the length that its file states, and not the one between its points.
  const stated = isAngular(dimension) ? 0 : (definition?.measurement ?? 0);
  const growth = after[0] / before[0];
  if (stated > 0 && growth > 0 && Number.isFinite(growth)) {
    before.unshift(stated);
    after.unshift(stated * growth);
  }
  const template = templateOf(dimension);
  const labels = labelsOf(dimension, drawing);
  const isInPieces = labels.length > 1 && joinedLabel(labels, template) === dimension.text;
  const pieces = revaluedTexts(dimension, isInPieces ? labels : [dimension.text], before, after);
  const text = joinedLabel(pieces, template);
  if (definition) {
    const shownText = isAutomatic(dimension) ? text : definition.shownText;
    const measurement = isAngular(dimension) ? measurementOf(dimension) : after[0];
    dimension.definition = { ...definition, measurement, shownText };
  }
  if (isInPieces || text !== dimension.text) setDimensionText(dimension, text, drawing, pieces);
}

export function placeLabel(dimension: DimensionEntity, { x, y }: Point): void {
  Object.assign(dimension, { x, y, textX: x, textY: y });
}
