/** Searching the text of every page of the document on screen. */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { createEvent } from '#core/events';
import type { Rect } from '#core/geometry';
import { readItems } from '#engines/pdf/text-runs';
import { inStandardFace } from '#platform/fonts/standard-face';
import { contentOf } from '#platform/page-text';
import { whileBusy } from '#ui/progress';
import { listAt } from '../../annotations/page-records';
import { type AnnMap, standsForPageText } from '../../annotations/types';
import { whileAlive } from '../../document/renderer-life';
import { currentDocument, K } from '../../document/state';
import { overlay } from '../../paint/overlay';
import { goto } from '../../view/navigation';
import { pageView, pageWrap } from '../../view/page-layers';
import { fontFlagsOf } from '../page/page-text';
import { withEdits } from '../page/readable';
import { type SearchRun, searchPage, searchRunOf } from './search';

interface FindHit extends Rect {
  /** The page's index. */
  readonly p: number;
}

interface FindState {
  q: string;
  hits: FindHit[];
  /** The hit shown; -1 for none. */
  i: number;
  /** Raised by every new search and by closing, so that an older search stops. */
  run: number;
}

export const F: FindState = { q: '', hits: [], i: -1, run: 0 };

/** The hits, or the one shown, are others now. */
export const findChanged = createEvent();

/** By page, as far as the search has come. */
let pageHits: FindHit[][] = [];
let finished = false;
/** The markups that the hits were found with: an edit of the page's text is one. */
let searched: AnnMap = {};

/** By page. A renderer serves one version of the bytes, so its text never changes. */
const knownRuns = new WeakMap<PDFDocumentProxy, SearchRun[][]>();

export const hitsOnPage = (page: number): readonly FindHit[] => pageHits[page] ?? [];

export function countText(): string {
  if (F.i >= 0) return `${F.i + 1} of ${F.hits.length}`;
  return finished ? 'No matches' : '';
}

function showChange(): void {
  overlay();
  findChanged.emit();
}

export function forgetHits(): void {
  Object.assign(F, { q: '', hits: [], i: -1, run: F.run + 1 });
  pageHits = [];
  finished = false;
  showChange();
}

function scrollToCentre({ x, y }: Rect): void {
  const view = pageView().getBoundingClientRect();
  const page = pageWrap().getBoundingClientRect();
  pageView().scrollBy(
    page.left + x * K() - (view.left + view.width / 2),
    page.top + y * K() - (view.top + view.height / 2),
  );
}

async function showHit(index: number): Promise<void> {
  const hit = F.hits[index];
  F.i = index;
  showChange();
  if (hit.p !== currentDocument().cur) await goto(hit.p);
  if (F.hits[F.i] === hit) scrollToCentre(hit);
}

export async function stepFind(step: number): Promise<void> {
  followEdits(step);
  const count = F.hits.length;
  if (count > 0) return showHit((F.i + step + count) % count);
  F.i = -1;
  showChange();
}

/** The page is searched as it was edited, or a value that has been replaced would still be found. */
function hitsOn(p: number, known: readonly SearchRun[]): FindHit[] {
  const records = listAt({ document: currentDocument(), page: p }, 'ann');
  const runs = records.some(standsForPageText) ? withEdits(known, records).map(searchRunOf) : known;
  return searchPage(runs, F.q, inStandardFace).map((box) => ({ p, ...box }));
}

const placeOf = ({ p, x, y }: FindHit): string => [p, x, y].join();

/** Finds the hits anew, for a step that goes on from the one shown, or from where it was. */
function followEdits(step: number): void {
  const { ann, doc } = currentDocument();
  if (!finished || !doc || ann === searched) return;
  searched = ann;
  const upToShown = F.hits.slice(0, F.i + 1).map(placeOf);
  pageHits = (knownRuns.get(doc) ?? []).map((runs, p) => hitsOn(p, runs));
  F.hits = pageHits.flat();
  const places = new Map(F.hits.map((hit, i) => [placeOf(hit), i]));
  const last = upToShown.findLast((place) => places.has(place)) ?? '';
  const isShownGone = last !== upToShown.at(-1);
  F.i = (places.get(last) ?? -1) + (isShownGone && step < 0 ? 1 : 0);
}

async function readRuns(renderer: PDFDocumentProxy, index: number): Promise<SearchRun[]> {
  const page = await renderer.getPage(index + 1);
  const content = await contentOf(page, renderer);
  if (index !== currentDocument().cur) page.cleanup();
  const { transform } = page.getViewport({ scale: 1 });
  return withEdits(readItems(content, transform, (fontName) => fontFlagsOf(page, fontName))).map(searchRunOf);
}

/** The first hit from the page on screen onwards is shown as soon as it is found. */
async function scan(renderer: PDFDocumentProxy, known: SearchRun[][]): Promise<void> {
  const { run } = F;
  const { cur, ann } = currentDocument();
  searched = ann;
  for (let p = 0; p < renderer.numPages; p++) {
    known[p] ??= await whileAlive(renderer, readRuns(renderer, p));
    if (F.run !== run) return;
    const first = F.hits.length;
    pageHits[p] = hitsOn(p, known[p]);
    for (const hit of pageHits[p]) F.hits.push(hit);
    if (F.i < 0 && p >= cur && F.hits.length > first) void showHit(first);
  }
  finished = true;
  if (F.i < 0 && F.hits.length > 0) await showHit(0);
}

export async function runFind(q: string): Promise<void> {
  const renderer = currentDocument().doc;
  forgetHits();
  F.q = q;
  if (!q || !renderer) return;
  const known = knownRuns.get(renderer) ?? [];
  knownRuns.set(renderer, known);
  // A page that cannot be read ends the search with the hits found so far.
  const search = () => scan(renderer, known).catch(() => {});
  await (known.length < renderer.numPages ? whileBusy(search) : search());
  showChange();
}
