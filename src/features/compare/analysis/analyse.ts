import type { Rect } from '#core/geometry';
import { multiply } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import {
  type DiffOptions,
  type DiffRegion,
  ignoredAreas,
  isOneSided,
  leaveOutDifferences,
  matchPageText,
  ONLY_A,
  ONLY_B,
  type PixelDiff,
  type PlacedWord,
  pageWordChanges,
  parseHexColor,
  placeWords,
  type RasterImage,
  type Rgb,
  shareOfInkIn,
  sortRegions,
  strengthOfInk,
} from '#engines/raster';
import { runPixelDiff } from '#platform/pixel-diff';
import { isScan, lieApart, lieAskew } from '../alignment/scanned-pages';
import { noHiddenLayers, userToPage } from '../slots/document';
import { annotationsOf, withAnnotationChanges } from './annotation-changes';
import { drawSides, type Pictures } from './draw-sides';
import { type AnalysisJob, presentJob } from './job';
import { layerChanges } from './layer-changes';
import { changesOffSheet } from './off-sheet';
import { describeSizeChange, wholeSheetRegion } from './page-sizes';
import { describePassedOver, trustedThresholds } from './passed-over';
import { providedProblems, type RegionRequest } from './providers';
import { blankLike, describeOtherGrounds, noisyAreas, sheetSubstrate } from './render-page';
import { type DrawnPair, describeUnshown, type PageAnalysis, type PageResult, type SlotPreview } from './results';
import { layOutSheet, type PlacedPage, type SheetLayout } from './sheet-layout';

const MISPLACED = 'The two scans do not lie on each other. Align them, or approve this row by itself.';
/** A scan's lines are softer and paler than drawn ones: much hangs together in one row, and fine lines can be missed. */
const ONE_SCAN = 'Only one revision is a scan, which can hide small changes.';
const OUT_OF_ORDER =
  'These two pages hardly match, and one revision has more of them. Put them in one order in PDF Studio, or approve this row by itself.';
/** Of the ink: the edges of a frame or a board that lies a little askew hang together. */
const ASKEW_SHARE = 0.25;

/** Papers of scans are brought to one shade before they are compared, but no blueprint to that of a white print. */
const MOST_TONE = 128;

/** Only a damaged page size drives the raster below this, where a whole drawing vanishes into one pixel. */
const LEAST_USEFUL_DPI = 1;

async function wordsOn(placed: PlacedPage | null): Promise<PlacedWord[]> {
  if (!placed) return [];
  // Text only adds notes to what the pixels show, so a page whose text cannot be read is still compared.
  const { items } = await placed.page.getTextContent().catch(() => ({ items: [] }));
  return placeWords(items, multiply(placed.toSheet, userToPage(placed.page)));
}

function cleanUpPages(layout: SheetLayout): void {
  for (const slot of SLOTS) layout[slot]?.page.cleanup();
}

function inksOf(layout: SheetLayout): DiffOptions['inks'] {
  const [A, B] = SLOTS.map((slot) => (layout[slot]?.page.inks ?? layout[slot]?.document.inks)?.map(parseHexColor));
  return A && B && { A: [A[0], A[1]], B: [B[0], B[1]] };
}

const imageAreasOf = ({ A, B }: Pictures): Record<Slot, readonly Rect[]> => ({
  A: A?.imageAreas ?? [],
  B: B?.imageAreas ?? [],
});

function imagesOf({ A, B }: Pictures, background: Rgb): [RasterImage, RasterImage] {
  if (A) return [A.image, B?.image ?? blankLike(A.image, background)];
  if (B) return [blankLike(B.image, background), B.image];
  throw new Error('neither drawing has this page');
}

/** A page that only one side has is one difference, even when it is blank. */
function wholePageRegion(onlyIn: Slot, { W, H, dpi }: SheetLayout, { classes }: PixelDiff): DiffRegion {
  const counts = [0, 0, 0];
  for (let i = 0; i < classes.length; i++) counts[classes[i]]++;
  const removed = onlyIn === 'A';
  return {
    x: 0,
    y: 0,
    w: W,
    h: H,
    dpi,
    kind: removed ? 'r' : 'a',
    subBoxes: [],
    onlyA: counts[ONLY_A],
    onlyB: counts[ONLY_B],
    pixels: W * H,
    fingerprint: 'page',
    isWholeSheet: true,
    note: removed ? 'Page removed: only Rev A has it' : 'Page added: only Rev B has it',
    quoted: [],
  };
}

function sideWithPage({ A, B }: SheetLayout): Slot | null {
  if (A && B) return null;
  return A ? 'A' : 'B';
}

const regionRequest = ({ n, ignore }: AnalysisJob, layout: SheetLayout): RegionRequest => ({
  n,
  dpi: layout.dpi,
  W: layout.W,
  H: layout.H,
  layout,
  ignore: ignoredAreas(ignore, n, layout.dpi),
});

function describeProblems(
  n: number,
  dpi: number,
  omissions: Record<Slot, string | null>,
  ...more: (string | undefined)[]
): string | null {
  const lines = SLOTS.flatMap((slot) => (omissions[slot] ? `Rev ${slot} ${omissions[slot]}.` : []));
  if (dpi < LEAST_USEFUL_DPI) lines.push('The page is too large to be drawn in any detail.');
  return [...lines, ...more, ...providedProblems(n)].filter(Boolean).join(' ') || null;
}

/** Why the rows of a page are not to be trusted. */
function doubtOnRows(page: Pick<PageAnalysis, 'imageAreas' | 'layout' | 'dpi'>, diff: PixelDiff): string | undefined {
  const { A, B } = page.layout;
  if (!A || !B) return undefined;
  const scans = SLOTS.filter((slot) => isScan(page, slot));
  // A sheet that came or went in between has all behind it compared with their neighbours.
  if (scans.length === 0)
    return A.document.numPages !== B.document.numPages && lieApart(diff) ? OUT_OF_ORDER : undefined;
  const remedy = `${B.pose.onto ? 'Look' : 'Align it, look'} over the sheet, and approve this row by itself.`;
  if (scans.length === 1) return `${ONE_SCAN} ${remedy}`;
  const [largest] = diff.regions.toSorted((p, q) => q.w * q.h - p.w * p.h);
  const isAskew = !B.pose.onto && largest !== undefined && shareOfInkIn(diff, largest) > ASKEW_SHARE;
  return isAskew || lieAskew(diff) ? MISPLACED : undefined;
}

/** A page pair as it lies now, for those who need no more than its pictures. */
export async function drawPair(n: number, signal: AbortSignal): Promise<DrawnPair> {
  const layout = await layOutSheet(presentJob(n));
  signal.throwIfAborted();
  const pictures = await drawSides(n, layout, null, signal).finally(() => cleanUpPages(layout));
  const { background } = sheetSubstrate(layout, { A: pictures.A?.image, B: pictures.B?.image });
  const [A, B] = imagesOf(pictures, background);
  return { n, dpi: layout.dpi, W: layout.W, H: layout.H, A, B, background, layout, imageAreas: imageAreasOf(pictures) };
}

/** Compares one page pair. `earlier` is an analysis of the same page whose pictures may be taken over. */
export async function runAnalysis(
  job: AnalysisJob,
  earlier: PageAnalysis | null,
  signal: AbortSignal,
): Promise<PageAnalysis> {
  const layout = await layOutSheet(job);
  signal.throwIfAborted();
  const drawing = drawSides(job.n, layout, earlier, signal);
  const reading = Promise.all([drawing, wordsOn(layout.A), wordsOn(layout.B), annotationsOf(layout)]);
  const [pictures, wordsA, wordsB, annotations] = await reading.finally(() => cleanUpPages(layout));
  signal.throwIfAborted();

  const request = regionRequest(job, layout);
  const { n, dpi, W, H, ignore } = request;
  const isNativeDXF = SLOTS.some((slot) => job.documents[slot]?.isNativeDXF === true);
  const subBoxes = isNativeDXF || job.providers.length > 0;
  const images = { A: pictures.A?.image, B: pictures.B?.image };
  const { background } = sheetSubstrate(layout, images);
  const imageAreas = imageAreasOf(pictures);
  const softens = layout.B?.pose.onto !== undefined;
  const otherGrounds = describeOtherGrounds(layout, images, softens ? MOST_TONE : job.tol);
  const options: DiffOptions = {
    dpi,
    background,
    inks: inksOf(layout),
    tol: job.tol,
    edge: job.edge,
    minpx: job.minpx,
    ignore,
    subBoxes,
    images: noisyAreas(layout, imageAreas),
    softens,
  };
  const [imageA, imageB] = imagesOf(pictures, background);
  const areScans = SLOTS.every((slot) => isScan({ imageAreas, layout, dpi }, slot));
  const ink = areScans ? Math.max(strengthOfInk(imageA), strengthOfInk(imageB)) : 0;
  const trusted = job.providers.length === 0 ? trustedThresholds(job, softens, ink) : undefined;
  const closer = trusted && (await runPixelDiff(imageA, imageB, { ...options, ...trusted }));
  const diff = await runPixelDiff(closer?.A ?? imageA, closer?.B ?? imageB, options);
  signal.throwIfAborted();

  const onlyIn = sideWithPage(layout);
  const isByPixels = !job.providers.some(({ coversText }) => coversText);
  let regions = onlyIn ? [wholePageRegion(onlyIn, layout, diff)] : diff.regions;
  if (!onlyIn && isByPixels) regions = matchPageText(diff, wordsA, wordsB, options);
  for (const provider of job.providers) regions = sortRegions(provider.refine(regions, request, diff));

  const hiddenLayers = {
    A: pictures.A?.hiddenLayers ?? noHiddenLayers(),
    B: pictures.B?.hiddenLayers ?? noHiddenLayers(),
  };
  const sizeChange = describeSizeChange(layout);
  const doubt = isByPixels ? doubtOnRows({ imageAreas, layout, dpi }, diff) : undefined;
  if (!onlyIn) {
    const onLayers = await layerChanges(layout, hiddenLayers, async (turnedOn) => {
      const drawn = await drawSides(n, turnedOn, null, signal).finally(() => cleanUpPages(layout));
      const images = imagesOf(drawn, background);
      leaveOutDifferences(images, diff, job.tol);
      const withLayers = { ...options, images: noisyAreas(layout, imageAreasOf(drawn)) };
      return matchPageText(await runPixelDiff(...images, withLayers), wordsA, wordsB, withLayers);
    });
    // A comparison of entities knows them wherever they lie.
    const offSheet = await changesOffSheet(isByPixels ? layout : null, async ({ layout: wider, sheet }) => {
      const drawn = await drawSides(n, wider, null, signal).finally(() => cleanUpPages(layout));
      const images = imagesOf(drawn, background);
      const onWider = { ...options, dpi: wider.dpi, ignore: [sheet], images: noisyAreas(layout, imageAreasOf(drawn)) };
      return (await runPixelDiff(...images, onWider)).regions;
    });
    const resized = sizeChange ? [wholeSheetRegion(sizeChange, layout)] : [];
    regions = sortRegions([
      ...resized,
      ...(doubt ? [{ ...wholeSheetRegion(doubt, layout), standsAlone: true }] : []),
      ...withAnnotationChanges(regions, annotations, request),
      ...onLayers,
      ...offSheet,
    ]);
    signal.throwIfAborted();
  }

  const passedOver = closer && describePassedOver(closer.regions, regions);
  const omissions = { A: pictures.A?.omission ?? null, B: pictures.B?.omission ?? null };
  const problem = describeProblems(n, dpi, omissions, annotations.problem, otherGrounds, passedOver);
  return {
    ...diff,
    n,
    basis: job.key,
    dpi,
    W,
    H,
    regions: regions.map((region) => ({ ...region, isOneSided: isOneSided(region, diff, job.tol) })),
    onlyIn,
    problem,
    notice: doubt ?? sizeChange ?? describeUnshown(regions),
    omissions,
    hiddenLayers,
    imageAreas,
    layout,
    isNativeDXF,
    words: pageWordChanges(diff, wordsA, wordsB, options),
  };
}

/** The result of a page that need not be drawn, for a provider knows it to be the same in both revisions. */
export async function resultIfEqual(n: number): Promise<PageResult | undefined> {
  const job = presentJob(n);
  if (!job.providers.some((provider) => provider.isKnownEqual?.(n)) || providedProblems(n).length > 0) return undefined;
  const { dpi, W, H } = await layOutSheet(job);
  return { n, basis: job.key, dpi, W, H, regions: [], onlyIn: null, problem: null };
}

export async function previewPage(slot: Slot, n: number, signal: AbortSignal): Promise<SlotPreview> {
  const job = presentJob(n);
  const layout = await layOutSheet({ ...job, documents: { A: null, B: null, [slot]: job.documents[slot] } });
  const { [slot]: picture } = await drawSides(n, layout, null, signal).finally(() => cleanUpPages(layout));
  if (!picture) throw new Error(`Rev ${slot} has no such page`);
  const problem = describeProblems(n, layout.dpi, { A: null, B: null, [slot]: picture.omission });
  return { slot, n, dpi: layout.dpi, W: layout.W, H: layout.H, image: picture.image, problem, layout };
}
