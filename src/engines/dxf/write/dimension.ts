import type { DimensionDefinition, DimensionEntity, DXFEntity, Vertex } from '../model/entities';
import { COMMENT, type DimensionKind, dimensionKind, STAND_IN } from '../model/format';
import { ACI } from '../model/palettes';
import { STANDARD_STYLE } from '../model/tables';
import { type Destination, startEntity } from './entity-start';
import { singleLineValue } from './texts';

/** Aligned, with a block of its own and a text placed by hand. */
const DRAWN_DIMENSION_FLAGS = 1 | 32 | 128;

const SUBCLASSES: Record<DimensionKind, string> = {
  rotated: 'AcDbAlignedDimension',
  aligned: 'AcDbAlignedDimension',
  angular: 'AcDb2LineAngularDimension',
  diameter: 'AcDbDiametricDimension',
  radius: 'AcDbRadialDimension',
  angular3Point: 'AcDb3PointAngularDimension',
  ordinate: 'AcDbOrdinateDimension',
};

/** A dimension drawn here is the distance between its two points, labelled with its own text. */
function definitionOf(dimension: DimensionEntity): DimensionDefinition {
  const end: Vertex = [dimension.x2, dimension.y2];
  return (
    dimension.definition ?? {
      flags: DRAWN_DIMENSION_FLAGS,
      styleName: STANDARD_STYLE,
      linePoint: end,
      curvePoint: end,
      arcPoint: end,
      measurement: 0,
      rawText: '',
      shownText: '',
    }
  );
}

export const dimensionStyleOf = (dimension: DimensionEntity): string => definitionOf(dimension).styleName;

/** What other programs show for a dimension that has no block: its line and its text. */
export function standInPicture({ x1, y1, x2, y2, textX, textY, text }: DimensionEntity, height: number): DXFEntity[] {
  const style = { layer: '0', color: ACI.BYBLOCK };
  const line: DXFEntity = { type: 'LINE', ...style, x1, y1, x2, y2 };
  return text
    ? [line, { type: 'TEXT', ...style, text, x: textX, y: textY, height, hMode: 'center', vMode: 'bottom' }]
    : [line];
}

export function writeDimension(to: Destination, dimension: DimensionEntity): void {
  const { flags, styleName, linePoint, curvePoint, arcPoint, measurement, rawText, shownText } =
    definitionOf(dimension);
  const kind = dimensionKind(flags);
  const isRadial = kind === 'radius' || kind === 'diameter';
  const first: Vertex = [dimension.x1, dimension.y1];
  const standIn = to.standIns.get(dimension);
  const value = dimension.text === shownText ? rawText : singleLineValue(dimension.text);

  const out = startEntity(to, 'DIMENSION', dimension).subclass('AcDbDimension');
  if (standIn) out.text(COMMENT, STAND_IN);
  out.text(2, standIn ?? dimension.blockName ?? '');
  out
    .point(10, isRadial ? first : linePoint)
    .point(11, [dimension.textX, dimension.textY])
    .whole(70, flags);
  if (value) out.text(1, value);
  if (measurement > 0) out.real(42, measurement);
  out.text(3, styleName).subclass(SUBCLASSES[kind]);

  if (!isRadial) out.point(13, first).point(14, [dimension.x2, dimension.y2]);
  if (isRadial || kind === 'angular' || kind === 'angular3Point') out.point(15, curvePoint);
  if (kind === 'angular') out.point(16, arcPoint);
  if (kind === 'rotated') out.angle(50, dimension.rotation ?? 0).subclass('AcDbRotatedDimension');
}
