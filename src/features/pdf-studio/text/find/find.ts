/** Searching the text of every page of the document on screen. */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { createEvent } from '#core/events';
import type { Rect } from '#core/geometry';
import { whileBusy } from '#ui/progress';
import { whileAlive } from '../../document/renderer-life';
import { currentDocument, K } from '../../document/state';
import { overlay } from '../../paint/overlay';
import { goto } from '../../view/navigation';
import { pageView, pageWrap } from '../../view/page-layers';
import { inStandardFace } from '../page/measure';
import { fontFlagsOf } from '../page/page-text';
import { readItems } from '../page/runs';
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
  const count = F.hits.length;
  if (count > 0) await showHit((F.i + step + count) % count);
}

async function readRuns(renderer: PDFDocumentProxy, index: number): Promise<SearchRun[]> {
  const page = await renderer.getPage(index + 1);
  const content = await page.getTextContent();
  if (index !== currentDocument().cur) page.cleanup();
  const { transform } = page.getViewport({ scale: 1 });
  return readItems(content, transform, (fontName) => fontFlagsOf(page, fontName)).map(searchRunOf);
}

/** The first hit from the page on screen onwards is shown as soon as it is found. */
async function scan(renderer: PDFDocumentProxy, known: SearchRun[][]): Promise<void> {
  const { q, run } = F;
  const { cur } = currentDocument();
  for (let p = 0; p < renderer.numPages; p++) {
    known[p] ??= await whileAlive(renderer, readRuns(renderer, p));
    if (F.run !== run) return;
    const first = F.hits.length;
    pageHits[p] = searchPage(known[p], q, inStandardFace).map((box) => ({ p, ...box }));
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
