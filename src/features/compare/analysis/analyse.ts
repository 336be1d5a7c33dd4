import { multiply } from '#core/matrix';
import type { Slot } from '#core/slots';
import { type PlacedWord, pageWordChanges, placeWords } from '#engines/raster';
import { userToPage } from '../slots/document';
import { comparePair } from './compare-pair';
import { drawPair } from './draw-pair';
import { drawSides } from './draw-sides';
import { askFinders } from './finders';
import { annotationsOf } from './finders/annotations';
import { describeMissing } from './finders/missing-parts';
import { type AnalysisJob, presentJob } from './job';
import { providedProblems } from './providers';
import type { PageAnalysis, PageResult, SlotPreview } from './results';
import { layOutSheet, loneSide, type PlacedPage } from './sheet-layout';

async function wordsOn(placed: PlacedPage | null): Promise<PlacedWord[]> {
  if (!placed) return [];
  // Text only adds notes to what the pixels show, so a page whose text cannot be read is still compared.
  const { items } = await placed.page.getTextContent().catch(() => ({ items: [] }));
  return placeWords(items, multiply(placed.toSheet, userToPage(placed.page)));
}

/** Compares one page pair. `earlier` is an analysis of the same page whose pictures may be taken over. */
export async function runAnalysis(
  job: AnalysisJob,
  earlier: PageAnalysis | null,
  signal: AbortSignal,
): Promise<PageAnalysis> {
  const layout = await layOutSheet(job);
  signal.throwIfAborted();
  const drawing = drawPair(job.n, layout, signal, earlier);
  const reading = Promise.all([wordsOn(layout.A), wordsOn(layout.B), annotationsOf(layout)]);
  const [drawn, [A, B, annotations]] = await Promise.all([drawing, reading]);
  signal.throwIfAborted();
  const compared = await comparePair(drawn, job);
  signal.throwIfAborted();
  return {
    ...compared,
    ...(await askFinders({ ...compared, job, words: { A, B }, annotations }, signal)),
    basis: job.key,
    onlyIn: loneSide(layout) ?? null,
    words: pageWordChanges(compared, A, B, compared.options),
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
  const { [slot]: picture } = await drawSides(n, layout, null, signal);
  if (!picture) throw new Error(`Rev ${slot} has no such page`);
  const { dpi, W, H } = layout;
  const problem = describeMissing({ n, dpi, omissions: { A: null, B: null, [slot]: picture.omission } }) || null;
  return { slot, n, dpi, W, H, image: picture.image, problem, layout };
}
