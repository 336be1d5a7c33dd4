/*
 * Paints one markup record on a canvas, whatever its kind. `paintAnnotation` turns away malformed
 * records, paints redactions directly in raster pixels, and for the rest converts the brush to the
 * record's own units, skips what is out of sight and calls the painter for the kind.
 */
import { boxesOverlap, padBox } from '#core/geometry';
import { scaling, transformBox } from '#core/matrix';
import {
  type AnnotationKind,
  type AnnotationOf,
  boundsOf,
  type CompareAnnotation,
  FARTHEST,
  reachOf,
  scaleTo,
} from '../records/annotation';
import { type PosedRaster, redactedAreas } from '../records/redaction';
import type { Brush } from './brush';
import {
  paintBalloon,
  paintCloud,
  paintLeader,
  paintPenStroke,
  paintPin,
  paintRedactedAreas,
  paintStamp,
} from './markups';
import { paintAngle, paintArea, paintCircle, paintDistance, paintRun } from './measurements';

type DrawnKind = Exclude<AnnotationKind, 'redact'>;

/**
 * The mapped type makes the compiler ask for a painter whenever a drawn kind is added.
 */
const PAINTERS: { [Kind in DrawnKind]: (brush: Brush, record: AnnotationOf<Kind>) => void } = {
  dist: paintDistance,
  poly: paintRun,
  area: paintArea,
  angle: paintAngle,
  rad3: paintCircle,
  cloud: paintCloud,
  leader: paintLeader,
  pen: paintPenStroke,
  pin: paintPin,
  fai: paintBalloon,
  stamp: paintStamp,
};

/** How far a record may reach beyond its geometry, in screen pixels: the largest pin, and each letter of its label. */
const OVERHANG = { marker: 200, perLetter: 13 };

/**
 * The type parameter ties the record to its painter. Indexing the table with a plain union of
 * kinds would lose that link and not compile.
 */
function paintKind<Kind extends DrawnKind>(kind: Kind, brush: Brush, record: AnnotationOf<Kind>): void {
  PAINTERS[kind](brush, record);
}

/** A script can hand over a record of any shape. */
function isDrawable(record: CompareAnnotation): boolean {
  // One test covers both coordinates, since a missing or NaN one makes the sum NaN.
  if (record.kind === 'pin' || record.kind === 'fai' || record.kind === 'stamp')
    return Number.isFinite(record.x + record.y);
  // `hasOwn` keeps inherited names such as "toString" from passing as a kind.
  const isKnown = record.kind === 'redact' || Object.hasOwn(PAINTERS, record.kind);
  // Without `pts` the comparison is with undefined and therefore false. A pen stroke may be a
  // single point.
  return isKnown && record.pts?.length >= (record.kind === 'pen' ? 1 : 2);
}

function mayShow(record: CompareAnnotation, { zoom, visible }: Brush): boolean {
  // A label of 10 letters gives 200 + 130 = 330 screen pixels, which at zoom 2 is 165 units of
  // padding.
  const overhang = OVERHANG.marker + OVERHANG.perLetter * (record.label?.length ?? 0);
  return reachOf(record) <= FARTHEST && boxesOverlap(padBox(boundsOf(record), overhang / zoom), visible);
}

/** Draws one record with a brush that works in pixels of `raster`. */
export function paintAnnotation(brush: Brush, record: CompareAnnotation, raster: PosedRaster): void {
  const { context } = brush;
  if (!isDrawable(record)) return;
  if (record.kind === 'redact') {
    paintRedactedAreas(brush, redactedAreas(record, raster));
    return;
  }
  const scale = scaleTo(record, raster.dpi);
  const toOwn = scaling(1 / scale);
  const [visible, sheet, ...keepClear] = [brush.visible, brush.sheet, ...brush.keepClear].map((box) =>
    transformBox(toOwn, box),
  );
  // The zoom grows by the factor that the boxes shrink by, so sizes on screen hold. At scale 2 and
  // brush zoom 0.5 the own zoom is 1: a 3 pixel line is 3 units, 6 raster pixels and 3 on screen
  // again.
  const own = { context, zoom: brush.zoom * scale, visible, sheet, keepClear };
  // Leaving here is safe for the context only because nothing has been saved or scaled yet.
  if (!mayShow(record, own)) return;
  context.save();
  context.scale(scale, scale);
  context.globalAlpha = record.opacity ?? 1;
  paintKind(record.kind, own, record);
  context.restore();
}
