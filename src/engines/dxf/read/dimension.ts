import { toDegrees } from '#core/geometry';
import { roundTo } from '#core/numbers';
import { scaleAndOffsetEnt } from '../compare/normalize';
import { dimensionDecimals, isAngular, joinedLabel, kindOf, labelOf } from '../geometry/dimension';
import type { DXFParser } from '../model/drawing';
import { cloneEntity, type DimensionDefinition, type DimensionEntity } from '../model/entities';
import { DRAWN_DIMENSION_STYLE, dimensionKind, MEASUREMENT_MARK } from '../model/format';
import { type BlockSource, freeDimensionBlockName, STANDARD_STYLE } from '../model/tables';
import { UNITS } from '../model/units';
import { cleanDXFText } from '../text/clean';
import { isStandIn, layerOf, planarPoint, styled } from './common';
import type { RecordCursor } from './records';

function labelInBlock({ blockName, text }: DimensionEntity, source: BlockSource): string {
  const texts = source._getBlock(blockName)?.entities.filter((entity) => entity.type === 'TEXT') ?? [];
  return joinedLabel(
    texts.map((entity) => entity.text),
    text,
  );
}

/** A dimension that was drawn here is again what the editor made, and goes on following its points. */
function takeBack(dimension: DimensionEntity, definition: DimensionDefinition, label: string): void {
  const kind = kindOf(dimension);
  dimension.blockName = '';
  dimension.text = label;
  definition.shownText = label;
  if (kind === 'radius' || kind === 'diameter') {
    dimension.radialKind = kind;
    [dimension.x2, dimension.y2] = definition.curvePoint;
  }
  if (kind === 'diameter')
    [dimension.x1, dimension.y1] = [(dimension.x1 + dimension.x2) / 2, (dimension.y1 + dimension.y2) / 2];
  if (!isAngular(dimension)) Object.assign(dimension, { definition: undefined, rotation: undefined });
}

/** Its text and its picture are only settled by `settleDimension`, once every block has been read. */
export function readDimension(record: RecordCursor): DimensionEntity {
  const flags = record.flags();
  // Radial dimensions have no groups 13 and 14, though some programs write zeros there.
  const isRadial = dimensionKind(flags) === 'radius' || dimensionKind(flags) === 'diameter';
  const firstPoint = (...codes: number[]) => record.point(codes.find((code) => record.hasPoint(code)) ?? 10);
  const [x1, y1] = isRadial ? firstPoint() : firstPoint(13);
  const [x2, y2] = isRadial ? firstPoint(11) : firstPoint(14, 11);
  const [x, y] = record.hasPoint(11) ? record.point(11) : [(x1 + x2) / 2, (y1 + y2) / 2];
  const rawText = record.text(1);
  const text = cleanDXFText(rawText);
  const shift = planarPoint(record, 12);
  return styled<DimensionEntity>(record, {
    type: 'DIMENSION',
    layer: layerOf(record),
    blockName: isStandIn(record) ? '' : record.name(2),
    ...(shift.some(Boolean) && { _pictureShift: shift }),
    x,
    y,
    x1,
    y1,
    x2,
    y2,
    textX: x,
    textY: y,
    // Group 51 counts clockwise.
    rotation: dimensionKind(flags) === 'ordinate' ? 0 - record.number(51) : record.number(50),
    text,
    definition: {
      flags,
      styleName: record.name(3) || STANDARD_STYLE,
      linePoint: isRadial || record.hasPoint(10) ? record.point(10) : [x, y],
      curvePoint: record.point(15),
      arcPoint: record.point(16),
      measurement: record.number(42),
      rawText,
      shownText: text,
    },
  });
}

function measuredText({ flags, measurement }: DimensionDefinition): string | undefined {
  if (!(measurement > 0)) return undefined;
  return dimensionKind(flags).startsWith('angular')
    ? `${roundTo(toDegrees(measurement), 3)}°`
    : String(roundTo(measurement, 3));
}

/** The block holds the value as the drawing shows it: scaled, rounded and with its prefix. Group 42 is only the bare measurement. */
function resolveText(dimension: DimensionEntity, source: BlockSource): void {
  const { definition, text } = dimension;
  if (!definition || (text && !text.includes(MEASUREMENT_MARK))) return;
  const drawn = labelInBlock(dimension, source);
  const measured = measuredText(definition);
  if (drawn) dimension.text = drawn;
  else if (measured) dimension.text = (text || MEASUREMENT_MARK).replaceAll(MEASUREMENT_MARK, measured);
  definition.shownText = dimension.text;
}

/** A dimension that was moved or copied keeps the block it had, perhaps shared with others, and states the shift. */
function placePicture(dimension: DimensionEntity, drawing: DXFParser): void {
  if (!dimension._pictureShift) return;
  const [dx, dy] = dimension._pictureShift;
  delete dimension._pictureShift;
  const picture = drawing._getBlock(dimension.blockName);
  if (!picture) return;
  const entities = picture.entities.map((part) => cloneEntity(scaleAndOffsetEnt(part, { ratio: 1, dx, dy })));
  dimension.blockName = freeDimensionBlockName(drawing.blocks);
  drawing.addBlock({ name: dimension.blockName, baseX: 0, baseY: 0, entities });
}

export function settleDimension(dimension: DimensionEntity, drawing: DXFParser): void {
  const { blockName, definition } = dimension;
  const label = labelOf(dimension, dimensionDecimals(UNITS[drawing.unitName].toMM));
  // Another program that saves it makes the stand-in for its picture a real one.
  const showsItsValue = !blockName || labelInBlock(dimension, drawing) === label;
  if (definition?.styleName === DRAWN_DIMENSION_STYLE && showsItsValue) takeBack(dimension, definition, label);
  else resolveText(dimension, drawing);
  placePicture(dimension, drawing);
}
