/** Annotations hold more than the sheet shows: a comment's text, and all of one that has no picture or is hidden. */
import { groupBy } from '#core/collections';
import { type Box, boxEncloses, boxesOverlap, padBox, rectToBox } from '#core/geometry';
import { fnv1a } from '#core/hash';
import { multiply, transformBox } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import type { Slot } from '#core/slots';
import { type DiffKind, type DiffRegion, quote } from '#engines/raster';
import { type SlotAnnotation, userToPage } from '../../slots/document';
import { type PlacedPage, type SheetLayout, showsOneFileTwice } from '../sheet-layout';
import type { Finder } from './finder';
import { rectOnSheet, unshown } from './rows';

/** In points. */
const SAME_PLACE = 0.25;

interface PlacedAnnotation extends SlotAnnotation {
  onSheet: Box;
}

export interface PageAnnotations extends Record<Slot, PlacedAnnotation[]> {
  problem?: string;
}

/** One side is missing where an annotation was removed or added. */
type Change = { before: PlacedAnnotation; after?: PlacedAnnotation } | { before?: undefined; after: PlacedAnnotation };

async function annotationsOn(placed: PlacedPage | null): Promise<PlacedAnnotation[]> {
  if (!placed?.page.annotations) return [];
  const toSheet = multiply(placed.toSheet, userToPage(placed.page));
  const annotations = await placed.page.annotations();
  return annotations.map((annotation) => ({ ...annotation, onSheet: transformBox(toSheet, annotation.box) }));
}

export async function annotationsOf(layout: SheetLayout): Promise<PageAnnotations> {
  try {
    const [A, B] = await Promise.all([annotationsOn(layout.A), annotationsOn(layout.B)]);
    return { A, B };
  } catch {
    return {
      A: [],
      B: [],
      problem: (await showsOneFileTwice(layout)) ? undefined : 'Its annotations could not be read.',
    };
  }
}

const coincide = (a: Box, b: Box, slack: number): boolean =>
  boxEncloses(padBox(a, slack), b) && boxEncloses(padBox(b, slack), a);

function take<Item>(items: Item[] | undefined, fits: (item: Item) => boolean): Item | undefined {
  const index = items?.findIndex(fits) ?? -1;
  return index < 0 ? undefined : items?.splice(index, 1)[0];
}

/** An annotation has stayed if it has its place in the file or, where a side was aligned, on the sheet. */
function changesBetween({ A, B }: PageAnnotations, dpi: number): Change[] {
  const samePlace = (a: PlacedAnnotation, b: PlacedAnnotation) =>
    coincide(a.box, b.box, SAME_PLACE) || coincide(a.onSheet, b.onSheet, (SAME_PLACE * dpi) / POINTS_PER_INCH);
  const free = groupBy(B, ({ content }) => content);
  const gone = A.filter((a) => !take(free.get(a.content), (b) => samePlace(a, b)));
  const come = [...free.values()].flat();
  const changes = gone.map((before) => ({
    before,
    after: take(come, ({ subtype, onSheet }) => subtype === before.subtype && boxesOverlap(onSheet, before.onSheet)),
  }));
  return [...changes, ...come.map((after) => ({ after }))];
}

function describe({ before, after }: Change): { kind: DiffKind; note: string } {
  const sides = [before ?? [], after ?? []].flat();
  const texts = [...new Set(sides.map(({ text }) => text.replace(/\s+/g, ' ')))];
  const wording = texts.some(Boolean) ? `: ${texts.map((text) => quote([text])).join(' → ')}` : '';
  const said = (verb: string) => `${sides[0].subtype} annotation ${verb}${wording}`;
  if (!before) return { kind: 'a', note: said('added') };
  return after ? { kind: 'c', note: said('changed') } : { kind: 'r', note: said('removed') };
}

/** Replies to one comment share its box, so what they say tells them apart. */
const fingerprintOf = ({ before, after }: Change): string =>
  [before ?? [], after ?? []]
    .flat()
    .map(({ content, box }) => [fnv1a(content), ...Object.values(box).map(Math.round)].join(' '))
    .sort()
    .join();

/** A circle is drawn around other changes, so of the regions that an annotation touches its own is the most like it. */
function regionOf({ onSheet }: PlacedAnnotation, found: readonly DiffRegion[]): number {
  const unlikeness = (region: DiffRegion): number => {
    const box = rectToBox(region);
    if (!boxesOverlap(onSheet, box)) return Number.POSITIVE_INFINITY;
    return (['minX', 'minY', 'maxX', 'maxY'] as const).reduce(
      (sum, side) => sum + Math.abs(onSheet[side] - box[side]),
      0,
    );
  };
  const figures = found.map(unlikeness);
  const least = Math.min(...figures);
  return least < Number.POSITIVE_INFINITY ? figures.indexOf(least) : -1;
}

/** A change of a drawn annotation is noted on the region that shows it; any other gets a row of its own. */
export const findAnnotationChanges: Finder = ({ annotations, layout, dpi, options: { ignore = [] } }, found) => {
  if (annotations.problem || !layout.A || !layout.B) return { reservation: annotations.problem };
  const shown = [...found];
  const hidden: DiffRegion[] = [];
  for (const change of changesBetween(annotations, dpi)) {
    const sides = [change.after ?? [], change.before ?? []].flat();
    if (sides.every(({ onSheet }) => ignore.some((zone) => boxEncloses(rectToBox(zone), onSheet)))) continue;
    const { kind, note } = describe(change);
    const isDrawn = sides.every((side) => side.isDrawn);
    const at = isDrawn ? (sides.map((side) => regionOf(side, shown)).find((index) => index >= 0) ?? -1) : -1;
    const quoted = sides.map(({ onSheet }) => rectOnSheet(onSheet, layout));
    if (at < 0) {
      const row = { ...quoted[0], dpi, kind, subBoxes: [], onlyA: 0, onlyB: 0, quoted };
      hidden.push({ ...row, ...unshown(note), fingerprint: fingerprintOf(change) });
      continue;
    }
    const { note: earlier, quoted: alsoQuoted = [] } = shown[at];
    shown[at] = { ...shown[at], note: earlier ? `${earlier}; ${note}` : note, quoted: [...alsoQuoted, ...quoted] };
  }
  return { rows: [...shown, ...hidden] };
};
