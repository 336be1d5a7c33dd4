/** The rows of the difference list: one for each changed entity, or each pair of them that is one edit. */
import {
  type Box,
  boxEncloses,
  boxesOverlap,
  boxOfPoints,
  boxToRect,
  clamp,
  includeBox,
  padBox,
  type Rect,
  rectToBox,
} from '#core/geometry';
import { type Matrix, transformBox, transformPoint } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import { computeSteppedDiffBoxes, type DXFEntity, type DXFEntityDiff, describeDXFEntity } from '#engines/dxf';
import { gistOfEntity } from '#engines/dxf/compare/gist';
import { type DiffKind, type DiffRegion, type DiffSubBox, isCentredIn, type SheetRaster } from '#engines/raster';

export interface RegionPlacement extends SheetRaster {
  /** From Rev A's coordinates to raster pixels, for the entities of each side. */
  toRaster: Record<Slot, Matrix>;
  /** Mils per unit of Rev A. */
  toMils: number;
  boxMils: number;
  ignore: readonly Rect[];
  fingerprints: Record<Slot, (entity: DXFEntity) => number>;
}

interface Change {
  kind: DiffKind;
  before?: DXFEntity;
  after?: DXFEntity;
  type: string;
  layer: string;
  summary: string;
  gist: string;
  /** In Rev A's coordinates. */
  box?: Box;
}

/** Raster pixels. */
const MARGIN = 3;
/** Beyond this many changes the chains of small boxes would bury the drawing, and take seconds to lay. */
const MAX_STEPPED_CHANGES = 4000;

/** The boxes of these are stepped along their middle, for they have no outline of their own. */
const WORDED_TYPES: ReadonlySet<DXFEntity['type']> = new Set(['TEXT', 'DIMENSION', 'INSERT']);
/** Of a letter's height: what the box of a text leaves free above and below its letters. */
const BLANK_SHARE = 0.4;

/** Of the length of a text. */
const ESTIMATE_ERROR = 0.2;

const TYPE_WORDS = { r: 'removed', a: 'added', c: undefined } as const;

function changesOf({ modifiedPairs, removed, added, tolerance }: DXFEntityDiff): Change[] {
  const paired = new Set(modifiedPairs.flatMap(({ before, after }) => [before, after]));
  const single = (entity: DXFEntity) => ({
    type: entity.type,
    layer: entity.layer,
    summary: entity._summary ?? describeDXFEntity(entity),
    gist: gistOfEntity(entity._normEnt ?? entity, tolerance),
    box: entity._diffBBox ?? entity._bbox,
  });
  const unpaired = (entities: readonly DXFEntity[]) => entities.filter((entity) => !paired.has(entity));
  return [
    ...modifiedPairs.map((pair): Change => ({ ...pair, kind: 'c', box: pair.bbox })),
    ...unpaired(removed).map((before): Change => ({ ...single(before), kind: 'r', before })),
    ...unpaired(added).map((after): Change => ({ ...single(after), kind: 'a', after })),
  ];
}

const sideOf = (kind: DiffKind): Slot => (kind === 'a' ? 'B' : 'A');

function steppedBoxes(entity: DXFEntity | undefined, kind: DiffKind, placement: RegionPlacement): DiffSubBox[] {
  const { toMils, boxMils, W, H } = placement;
  const toRaster = placement.toRaster[sideOf(kind)];
  const scale = Math.hypot(toRaster[0], toRaster[1]);
  const options = { boxSizeMils: boxMils, toMils, scale, canvasW: W, canvasH: H };
  const boxes = computeSteppedDiffBoxes(entity, (x, y) => transformPoint(toRaster, { x, y }), options);
  return boxes.map((box) => ({ ...box, kind }));
}

/** A point's own box is a unit wide, which in inches or metres may be the whole sheet. */
const boxOfPointChange = ({ before, after }: Change): Box =>
  boxOfPoints([before, after?._normEnt ?? after].filter((entity) => entity?.type === 'POINT'));

/** A change that lies beside the sheet, or has no extent that could be measured, is still listed: at the edge. */
function rectOnRaster(change: Change, subBoxes: readonly Rect[], { toRaster, W, H }: RegionPlacement): Rect {
  const box = change.type === 'POINT' ? boxOfPointChange(change) : change.box;
  const mapped = box && padBox(transformBox(toRaster[sideOf(change.kind)], box), MARGIN);
  const whole = mapped && Number.isFinite(mapped.minX) ? mapped : { minX: 0, minY: 0, maxX: 0, maxY: 0 };
  for (const subBox of subBoxes) includeBox(whole, rectToBox(subBox));
  const least = 2 * MARGIN;
  const [minX, minY] = [clamp(Math.floor(whole.minX), 0, W - least), clamp(Math.floor(whole.minY), 0, H - least)];
  const [maxX, maxY] = [clamp(Math.ceil(whole.maxX), minX + least, W), clamp(Math.ceil(whole.maxY), minY + least, H)];
  return boxToRect({ minX, minY, maxX, maxY });
}

const isWorded = (entity?: DXFEntity): boolean => entity !== undefined && WORDED_TYPES.has(entity.type);

function blankAround({ kind, before, after }: Change, { toRaster }: RegionPlacement): number {
  const text = before ?? after?._normEnt ?? after;
  const [a, b] = toRaster[sideOf(kind)];
  return text?.type === 'TEXT' ? BLANK_SHARE * text.height * Math.hypot(a, b) : 0;
}

/** A summary quotes the words of a text, a dimension or a block, wherever in it the change lies. */
const quotedRects = ({ before, after }: Change, toRaster: Record<Slot, Matrix>): Rect[] =>
  SLOTS.flatMap((slot) => {
    const entity = slot === 'A' ? before : after;
    return entity?._bbox && isWorded(entity) ? boxToRect(transformBox(toRaster[slot], entity._bbox)) : [];
  });

const areaOf = (boxes: readonly DiffSubBox[], kind: DiffKind): number =>
  boxes.reduce((area, box) => area + (box.kind === kind ? box.w * box.h : 0), 0);

function regionOf(change: Change, placement: RegionPlacement, stepped: boolean): DiffRegion | null {
  const { kind, before, after, type, layer, summary, gist } = change;
  const { ignore, dpi, fingerprints } = placement;
  const chain = stepped ? [...steppedBoxes(before, 'r', placement), ...steppedBoxes(after, 'a', placement)] : [];
  const rect = rectOnRaster(change, chain, placement);
  // An outline is ignored when all of it is, not when an ignored area happens to lie in its middle.
  const followsOutline = chain.length > 0 && !isWorded(before ?? after);
  const subBoxes = followsOutline ? chain.filter((box) => !isCentredIn(ignore, box)) : chain;
  const ink = padBox(rectToBox(rect), -MARGIN - blankAround(change, placement));
  const isIgnored = followsOutline ? subBoxes.length === 0 : ignore.some((area) => boxEncloses(rectToBox(area), ink));
  if (isIgnored) return null;
  return {
    ...rect,
    dpi,
    kind,
    type: TYPE_WORDS[kind],
    subBoxes,
    onlyA: areaOf(subBoxes, 'r'),
    onlyB: areaOf(subBoxes, 'a'),
    dxfLayer: layer,
    dxfType: type,
    dxfSummary: summary,
    gist,
    quoted: [rect, ...quotedRects(change, placement.toRaster)],
    fingerprint: [before && fingerprints.A(before), after && fingerprints.B(after)].sort().join(),
    // A pair's summary names its layer itself.
    note: kind === 'c' ? summary : `[${layer}] ${summary}`,
  };
}

export function entityRegions(diff: DXFEntityDiff, placement: RegionPlacement): DiffRegion[] {
  const changes = changesOf(diff);
  return changes.flatMap((change) => regionOf(change, placement, changes.length <= MAX_STEPPED_CHANGES) ?? []);
}

/** The length of a text is an estimate, so its last word can lie outside an ignored area that takes in its box. */
export function pixelsBesideIgnored(
  pixelRegions: readonly DiffRegion[],
  listed: readonly DiffRegion[],
  all: readonly DiffRegion[],
): DiffRegion[] {
  const touches = (region: Rect, pixels: Rect, reach = 0): boolean =>
    boxesOverlap(padBox(rectToBox(region), reach), rectToBox(pixels));
  return pixelRegions.filter(
    (pixels) =>
      !listed.some((region) => touches(region, pixels)) &&
      all.some((region) => touches(region, pixels, ESTIMATE_ERROR * Math.max(region.w, region.h))),
  );
}
