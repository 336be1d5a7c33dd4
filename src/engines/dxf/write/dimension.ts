import { axisOf, DIMENSION_DECIMALS, definitionOf, endsOf, radialSpan } from '../geometry/dimension';
import { type Arrow, arrowhead, dimensionPicture } from '../geometry/dimension-picture';
import { gapBetween } from '../geometry/vertices';
import type { DimensionEntity } from '../model/entities';
import { COMMENT, type DimensionKind, dimensionKind, STAND_IN } from '../model/format';
import { ACI } from '../model/palettes';
import type { LeafEntity } from '../render/walk';
import { type Destination, startEntity } from './entity-start';
import type { PairWriter } from './pair-writer';
import { formattedValue } from './texts';

/** An arrow head is as long as the lettering is high, where the line has room for that. */
const ARROW = { halfAngle: 0.165, maxShareOfLine: 1 / 3 };

const SUBCLASSES: Record<DimensionKind, string> = {
  rotated: 'AcDbAlignedDimension',
  aligned: 'AcDbAlignedDimension',
  angular: 'AcDb2LineAngularDimension',
  diameter: 'AcDbDiametricDimension',
  radius: 'AcDbRadialDimension',
  angular3Point: 'AcDb3PointAngularDimension',
  ordinate: 'AcDbOrdinateDimension',
};

function arrowSolid([tip, tail]: Arrow, height: number): LeafEntity {
  const size = Math.min(height, gapBetween(tip, tail) * ARROW.maxShareOfLine);
  const corners = arrowhead({ x: tip[0], y: tip[1] }, { x: tail[0], y: tail[1] }, size, ARROW.halfAngle);
  return { type: 'SOLID', layer: '0', points: corners.map(({ x, y }) => [x, y]) };
}

/** What other programs show for a dimension that has no block. */
export function standInPicture(dimension: DimensionEntity, height: number): LeafEntity[] {
  const { strokes, arrows, label } = dimensionPicture(dimension);
  const parts = [...strokes, ...arrows.map((arrow) => arrowSolid(arrow, height)), { ...label, height }];
  return parts.map((part) => ({ ...part, color: ACI.BYBLOCK }));
}

/** The settings with which a CAD program redraws such a picture much as it was. */
export function writeDrawnStyle(out: PairWriter, height: number, decimals: number): void {
  // The size of the arrows, and extension lines with neither gap nor overshoot.
  out.real(41, height).real(42, 0).real(44, 0);
  // The text lies along its line, and above it.
  out.whole(73, false).whole(74, false).whole(77, true).real(140, height);
  out.whole(179, DIMENSION_DECIMALS.angle).whole(271, decimals).whole(278, '.'.charCodeAt(0));
}

export function writeDimension(to: Destination, dimension: DimensionEntity): void {
  const { flags, styleName, linePoint, curvePoint, arcPoint, measurement, rawText, shownText } = definitionOf(
    dimension,
    to.dimensionDecimals,
  );
  const kind = dimensionKind(flags);
  const isRadial = kind === 'radius' || kind === 'diameter';
  const [first, second] = endsOf(dimension);
  const standIn = to.standIns.get(dimension);
  const value = dimension.text === shownText ? rawText : formattedValue(dimension.text);

  const out = startEntity(to, 'DIMENSION', dimension).subclass('AcDbDimension');
  if (standIn) out.text(COMMENT, STAND_IN);
  out.text(2, standIn ?? dimension.blockName ?? '');
  out
    .point(10, isRadial ? radialSpan(dimension)[0] : linePoint)
    .point(11, [dimension.textX, dimension.textY])
    .whole(70, flags);
  if (value) out.text(1, value);
  if (measurement > 0) out.real(42, measurement);
  if (kind === 'ordinate' && dimension.rotation) out.angle(51, -dimension.rotation);
  out.text(3, styleName).subclass(SUBCLASSES[kind]);

  if (!isRadial) out.point(13, first).point(14, second);
  if (isRadial || kind === 'angular' || kind === 'angular3Point') out.point(15, curvePoint);
  if (kind === 'angular') out.point(16, arcPoint);
  // Some readers measure an aligned dimension along this angle too.
  if (kind === 'aligned' && !dimension.definition) out.angle(50, axisOf(dimension));
  if (kind === 'rotated') out.angle(50, dimension.rotation ?? 0).subclass('AcDbRotatedDimension');
}
