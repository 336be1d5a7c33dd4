/**
 * The markups and measurements of the Compare view. Points are raster pixels at the record's own `dpi`; widths and
 * sizes are screen pixels. A record is never changed in place, since undo snapshots share it.
 */
import * as v from 'valibot';
import { DASHES } from '#core/dash';
import { type Box, boxOfPoints, type Point } from '#core/geometry';
import { determinant, type Matrix, scaling, transformPoint } from '#core/matrix';
import { STAMP_SIZE, STAMP_TEMPLATES } from '#engines/measure';
import { AnchorSchema } from '#features/compare';

const finite = v.pipe(v.number(), v.finite());
const positive = v.pipe(finite, v.gtValue(0));
const ordinal = v.pipe(v.number(), v.integer(), v.minValue(1));

/** A damaged detail costs the record that detail and no more. */
const lenient = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.optional(v.fallback(v.optional(schema), undefined));

/** Far beyond any raster. A cloud or a dashed line that reached much further would take for ever to draw. */
export const FARTHEST = 100_000;
const coordinate = v.pipe(finite, v.minValue(-FARTHEST), v.maxValue(FARTHEST));
const position = { x: coordinate, y: coordinate };
const points = (least: number) => v.pipe(v.array(v.object(position)), v.minLength(least));
const text = lenient(v.string());

const common = {
  /** Stays the same through edits and undo. */
  id: text,
  /** From 1. A record without a page is on every page. */
  page: v.nullish(ordinal),
  /** Without one the record is taken to be at the resolution of whatever raster shows it. */
  dpi: lenient(positive),
  /** On a CAD drawing, by which the record follows it onto another fit. */
  anchor: lenient(AnchorSchema),
  /** From placing until Done or Off. */
  _uncommitted: lenient(v.boolean()),
  label: text,
  color: lenient(v.pipe(v.string(), v.hexColor())),
  lineWidth: lenient(positive),
  opacity: lenient(v.pipe(positive, v.maxValue(1))),
  dash: lenient(v.picklist(DASHES)),
};

/** What a redaction hides of one slot's page: corners and page size in points, as the page's own viewer shows it. */
const PageArea = v.object({
  size: v.object({ width: positive, height: positive }),
  corners: points(4),
  /** Where the page is a fitted CAD drawing: the same corners in the drawing's own coordinates. */
  onDrawing: lenient(v.pipe(v.array(v.object({ x: finite, y: finite })), v.length(4))),
});

const kind = <const Kind extends string, Fields extends v.ObjectEntries>(name: Kind, fields: Fields) =>
  v.object({ kind: v.literal(name), ...common, ...fields });

export const AnnotationSchema = v.variant('kind', [
  kind('dist', { pts: points(2) }),
  kind('poly', { pts: points(2) }),
  kind('area', { pts: points(3) }),
  kind('cloud', { pts: points(2), revText: text }),
  kind('leader', { pts: points(2), note: text }),
  kind('pen', { pts: points(1) }),
  kind('pin', { ...position, size: lenient(positive), pinNum: lenient(ordinal), note: text }),
  kind('redact', { pts: points(2), covers: lenient(v.object({ A: v.optional(PageArea), B: v.optional(PageArea) })) }),
  kind('angle', { pts: points(2) }),
  kind('rad3', {
    pts: points(2),
    circle: lenient(v.object({ cx: finite, cy: finite, r: finite, diameter: finite, valid: v.boolean() })),
  }),
  kind('fai', { ...position, size: lenient(positive), charNo: lenient(ordinal), zone: text }),
  kind('stamp', {
    ...position,
    // An unknown stamp must not be drawn as an approval.
    stampType: v.picklist(Object.values(STAMP_TEMPLATES).map(({ title }) => title)),
    reviewer: text,
    docHash: text,
    /** In milliseconds since 1970. */
    placedAt: lenient(finite),
  }),
]);

export const TallyItemSchema = v.object({
  id: v.fallback(v.string(), () => crypto.randomUUID()),
  number: ordinal,
  ...position,
  page: v.fallback(ordinal, 1),
  label: v.fallback(v.string(), ''),
  timestamp: v.fallback(v.pipe(v.string(), v.isoTimestamp()), ''),
  dpi: lenient(positive),
  anchor: lenient(AnchorSchema),
});

export type CompareAnnotation = Readonly<v.InferOutput<typeof AnnotationSchema>>;
export type AnnotationKind = CompareAnnotation['kind'];
export type AnnotationOf<Kind extends AnnotationKind> = Extract<CompareAnnotation, { kind: Kind }>;

export const DEFAULT_PIN_SIZE = 24;
export const DEFAULT_REV_TEXT = 'Δ Rev 2';

export const isOnPage = (record: Pick<CompareAnnotation, 'page'>, page: number): boolean =>
  (record.page ?? page) === page;

export const isSameAnnotation = (a: CompareAnnotation, b: CompareAnnotation): boolean =>
  a === b || (a.id !== undefined && a.id === b.id);

/** Pixels of a raster of that resolution to one of the record's own. */
export const scaleTo = (annotation: CompareAnnotation, dpi: number): number => dpi / (annotation.dpi ?? dpi);

export const scalePoint = ({ x, y }: Point, scale: number): Point => ({ x: x * scale, y: y * scale });

/** The record after a move of its own pixels that keeps shapes as they are. */
export function movedAnnotation(annotation: CompareAnnotation, move: Matrix): CompareAnnotation {
  if (!('pts' in annotation)) return { ...annotation, ...transformPoint(move, annotation) };
  const pts = annotation.pts.map((point) => transformPoint(move, point));
  if (annotation.kind !== 'rad3' || !annotation.circle) return { ...annotation, pts };
  const { cx, cy, valid } = annotation.circle;
  const { x, y } = transformPoint(move, { x: cx, y: cy });
  const r = annotation.circle.r * Math.sqrt(Math.abs(determinant(move)));
  return { ...annotation, pts, circle: { cx: x, cy: y, r, diameter: 2 * r, valid } };
}

/** The record with its geometry on a raster of that resolution. */
export function annotationAt(annotation: CompareAnnotation, dpi: number): CompareAnnotation {
  const scale = scaleTo(annotation, dpi);
  return scale === 1 ? annotation : { ...movedAnnotation(annotation, scaling(scale)), dpi };
}

function extremesOf(annotation: CompareAnnotation): Point[] {
  if (annotation.kind === 'stamp') {
    return [annotation, { x: annotation.x + STAMP_SIZE.width, y: annotation.y + STAMP_SIZE.height }];
  }
  if (!('pts' in annotation)) return [annotation];
  if (annotation.kind !== 'rad3' || !annotation.circle) return annotation.pts;
  const { cx, cy, r } = annotation.circle;
  return [...annotation.pts, { x: cx - r, y: cy - r }, { x: cx + r, y: cy + r }];
}

const knownBounds = new WeakMap<CompareAnnotation, Box>();

/** The box round the geometry, without line widths and labels, in the record's own pixels. */
export function boundsOf(annotation: CompareAnnotation): Box {
  const bounds = knownBounds.get(annotation) ?? boxOfPoints(extremesOf(annotation));
  knownBounds.set(annotation, bounds);
  return bounds;
}

/** How far the geometry lies from the raster's corner at most, in the record's own pixels. */
export const reachOf = (annotation: CompareAnnotation): number =>
  Math.max(...Object.values(boundsOf(annotation)).map(Math.abs));
