import { multiply } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import {
  type DiffOptions,
  type DiffRegion,
  ignoredAreas,
  matchPageText,
  ONLY_A,
  ONLY_B,
  type PixelDiff,
  type PlacedWord,
  placeWords,
  type RasterImage,
  sortRegions,
  wordChanges,
} from '#engines/raster';
import { runPixelDiff } from '#platform/pixel-diff';
import { userToPage } from '../slots/document';
import { type AnalysisJob, presentJob } from './job';
import { providedProblems, type RegionRequest } from './providers';
import { blankLike, rasterisePage } from './render-page';
import type { PageAnalysis, PageResult, SlotPreview } from './results';
import { layOutSheet, type PlacedPage, type SheetLayout } from './sheet-layout';

/** Only a damaged page size drives the raster below this, where a whole drawing vanishes into one pixel. */
const LEAST_USEFUL_DPI = 1;

interface DrawnSide {
  image: RasterImage;
  words: PlacedWord[];
  omission: string | null;
}

async function wordsOn({ page, toSheet }: PlacedPage): Promise<PlacedWord[]> {
  // Text only adds notes to what the pixels show, so a page whose text cannot be read is still compared.
  const { items } = await page.getTextContent().catch(() => ({ items: [] }));
  return placeWords(items, multiply(toSheet, userToPage(page)));
}

/** A copy of the picture that an earlier analysis has of this side, when it would be drawn just the same. */
function reusedImage(slot: Slot, layout: SheetLayout, earlier: PageAnalysis | null): RasterImage | null {
  const [now, then] = [layout[slot], earlier?.layout[slot]];
  if (!earlier || !now || !then || now.document !== then.document) return null;
  const samePlace = now.toSheet.every((value, i) => value === then.toSheet[i]);
  if (!samePlace || earlier.W !== layout.W || earlier.H !== layout.H) return null;
  return { width: earlier.W, height: earlier.H, data: earlier[slot].data.slice() };
}

async function drawSide(
  slot: Slot,
  layout: SheetLayout,
  earlier: PageAnalysis | null,
  signal: AbortSignal,
): Promise<DrawnSide | null> {
  const placed = layout[slot];
  if (!placed) return null;
  try {
    const reused = reusedImage(slot, layout, earlier);
    const [image, words] = await Promise.all([reused ?? rasterisePage(placed, layout, signal), wordsOn(placed)]);
    const omission = reused ? earlier?.omissions[slot] : await placed.page.omission?.();
    return { image, words, omission: omission ?? null };
  } finally {
    placed.page.cleanup();
  }
}

function imagesOf(a: DrawnSide | null, b: DrawnSide | null): [RasterImage, RasterImage] {
  if (a) return [a.image, b?.image ?? blankLike(a.image)];
  if (b) return [blankLike(b.image), b.image];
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
    note: removed ? 'Page removed: only Rev A has it' : 'Page added: only Rev B has it',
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

function describeProblems(n: number, dpi: number, omissions: Record<Slot, string | null>): string | null {
  const lines = SLOTS.flatMap((slot) => (omissions[slot] ? `Rev ${slot} ${omissions[slot]}.` : []));
  if (dpi < LEAST_USEFUL_DPI) lines.push('The page is too large to be drawn in any detail.');
  return [...lines, ...providedProblems(n)].join(' ') || null;
}

/** Compares one page pair. `earlier` is an analysis of the same page whose pictures may be taken over. */
export async function runAnalysis(
  job: AnalysisJob,
  earlier: PageAnalysis | null,
  signal: AbortSignal,
): Promise<PageAnalysis> {
  const layout = await layOutSheet(job);
  signal.throwIfAborted();
  const [a, b] = await Promise.all(SLOTS.map((slot) => drawSide(slot, layout, earlier, signal)));
  signal.throwIfAborted();

  const request = regionRequest(job, layout);
  const { n, dpi, W, H, ignore } = request;
  const isNativeDXF = SLOTS.some((slot) => job.documents[slot]?.isNativeDXF === true);
  const subBoxes = isNativeDXF || job.providers.length > 0;
  const options: DiffOptions = { dpi, tol: job.tol, edge: job.edge, minpx: job.minpx, ignore, subBoxes };
  const diff = await runPixelDiff(...imagesOf(a, b), options);
  signal.throwIfAborted();

  const [wordsA, wordsB] = [a?.words ?? [], b?.words ?? []];
  const onlyIn = sideWithPage(layout);
  let regions = onlyIn ? [wholePageRegion(onlyIn, layout, diff)] : diff.regions;
  if (!onlyIn && !job.providers.some(({ coversText }) => coversText))
    regions = matchPageText(diff, wordsA, wordsB, options);
  for (const provider of job.providers) regions = sortRegions(provider.refine(regions, request));

  const omissions = { A: a?.omission ?? null, B: b?.omission ?? null };
  const problem = describeProblems(n, dpi, omissions);
  return {
    ...diff,
    n,
    dpi,
    W,
    H,
    regions,
    onlyIn,
    problem,
    omissions,
    layout,
    isNativeDXF,
    words: wordChanges(wordsA, wordsB),
  };
}

/** A page's result from a provider that can give it without the page being drawn. */
export async function resultWithoutPixels(n: number): Promise<PageResult | undefined> {
  const job = presentJob(n);
  const provider = job.providers.find(({ withoutPixels }) => withoutPixels);
  if (!provider || providedProblems(n).length > 0) return undefined;
  const layout = await layOutSheet(job);
  const regions = sideWithPage(layout) ? undefined : provider.withoutPixels?.(regionRequest(job, layout));
  const { dpi, W, H } = layout;
  return regions && { n, dpi, W, H, regions: sortRegions(regions), onlyIn: null, problem: null };
}

export async function previewPage(slot: Slot, n: number, signal: AbortSignal): Promise<SlotPreview> {
  const job = presentJob(n);
  const layout = await layOutSheet({ ...job, documents: { A: null, B: null, [slot]: job.documents[slot] } });
  const placed = layout[slot];
  if (!placed) throw new Error(`Rev ${slot} has no such page`);
  try {
    const image = await rasterisePage(placed, layout, signal);
    const problem = describeProblems(n, layout.dpi, { A: null, B: null, [slot]: await placed.page.omission?.() });
    return { slot, n, dpi: layout.dpi, W: layout.W, H: layout.H, image, problem, layout };
  } finally {
    placed.page.cleanup();
  }
}
