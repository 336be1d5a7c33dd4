/** The text of the page on screen: its runs and words for lookups, and the invisible spans that can be selected. */
import type { PDFDocumentProxy, PDFPageProxy, TextLayer } from 'pdfjs-dist';
import { createEvent } from '#core/events';
import { invert, toMatrix } from '#core/matrix';
import {
  asRendererText,
  beginsOn,
  type ContentItem,
  type FontFlags,
  intoRun,
  isPartOf,
  pointOnRun,
  type Run,
  readItems,
  wordsOf,
} from '#engines/pdf/text-runs';
import { withTextsApart } from '#engines/pdf/texts-apart';
import { withPiecesJoined } from '#engines/pdf/texts-joined';
import { UNSEEN_FONT } from '#engines/pdf/unseen-font';
import { inStandardFace } from '#platform/fonts/standard-face';
import { contentOf } from '#platform/page-text';
import { loadPdfRenderer } from '#platform/pdf-renderer';
import type { TextAnn } from '../../annotations/types';
import { documentSwitched, pageRendered, type RenderedPage } from '../../document/events';
import { whileAlive } from '../../document/renderer-life';
import { currentDocument, K } from '../../document/state';
import { overlayCanvas, textLayer } from '../../view/page-layers';
import { isRendering, pageDrawn } from '../../view/page-renderer';
import { withTextsOnLetters } from './plotted-text';
import type { TextItem } from './runs';
import { readsAlike } from './runs';
import { familyOf } from './typeface';
import './text-layer.css';

interface PageText {
  readonly doc: PDFDocumentProxy | null;
  readonly cur: number;
  page?: PDFPageProxy;
  /** Also when it cannot be read. */
  isRead?: boolean;
  titems: ContentItem[];
  wordItems: TextItem[];
  /** The run or word under the pointer, for the tools that take one. */
  hov: TextItem | null;
  spans?: TextLayer;
  /** The spans of what pending edits have placed. */
  readonly placedSpans: Map<TextAnn, HTMLElement>;
  /** By the index of their text: the spans of the pieces that edits have left of it, after the first. */
  readonly pieceSpans: Map<number, HTMLElement[]>;
}

const textOf = (doc: PDFDocumentProxy | null, cur: number): PageText => ({
  doc,
  cur,
  titems: [],
  wordItems: [],
  hov: null,
  placedSpans: new Map(),
  pieceSpans: new Map(),
});

let built = textOf(null, -1);
let reading: Promise<void> = Promise.resolve();

/** The text of the page on screen can be selected. */
export const textArrived = createEvent();

/** Empty from the moment another page is asked for until its text has arrived. */
export function pageText(): PageText {
  const { doc, cur } = currentDocument();
  return built.doc === doc && built.cur === cur ? built : textOf(doc, cur);
}

/** Whether the page is shown, or about to be, while nothing is known of its text yet. */
export const isTextOnItsWay = (): boolean => !pageText().isRead && (isRendering() || pageText() === built);

/** Settles once the text of the page on screen is known, or cannot be read. */
export async function pageTextRead(): Promise<void> {
  while (isTextOnItsWay()) await (isRendering() ? pageDrawn() : reading);
}

export function spanOf({ placed, index = -1, piece = 0 }: TextItem): HTMLElement | undefined {
  const { spans, placedSpans, pieceSpans } = pageText();
  if (placed) return placedSpans.get(placed);
  return piece > 0 ? pieceSpans.get(index)?.[piece - 1] : spans?.textDivs[index];
}

/** Where the file has what a run reads. A mark over covered text tells that place, for whoever reads the page later. */
export function asWritten(run: Run): Run {
  const { titems } = pageText();
  const own = titems.findLast((item) => isPartOf(item, run));
  // A saved edit stands where it is written, over the text that it has replaced.
  if (own && !own.written) return run;
  const words = titems.flatMap((item) => {
    const isNear = item.written && readsAlike(run, item) && (beginsOn(run, item) || beginsOn(item, run));
    const written = isNear ? wordsOf(item.written, inStandardFace, 0) : [];
    const drawn = isNear ? wordsOf(item, inStandardFace, 0) : [];
    return drawn.flatMap((word, i) => (isPartOf(run, word) ? written[i] : []));
  });
  if (words.length === 0) return run;
  const places = words.map(({ x, base }) => intoRun(run, { x, y: base }));
  const start = Math.min(...places.map((at) => at.x));
  const end = Math.max(...places.map((at, i) => at.x + words[i].w));
  const { x, y } = pointOnRun(run, start, places[0].y);
  return { ...run, x, base: y, w: end - start };
}

/** Known only once the page has been drawn. */
export function fontFlagsOf({ commonObjs }: PDFPageProxy, fontName: string): FontFlags & { name?: string } {
  const font: FontFlags & { name?: string } = (commonObjs.has(fontName) && commonObjs.get(fontName)) || {};
  return {
    name: font.name,
    bold: font.bold === true || /bold|black|heavy/i.test(font.name ?? ''),
    isPicture: font.name === UNSEEN_FONT,
    italic: font.italic === true || /italic|oblique/i.test(font.name ?? ''),
  };
}

function startAfresh(doc: PDFDocumentProxy | null, cur: number): PageText {
  built.spans?.cancel();
  textLayer().replaceChildren();
  built = textOf(doc, cur);
  return built;
}

/** Some fonts state such a height that a selection would reach over the rows around it. */
const FACE_HEIGHT = { ascentOverride: '90%', descentOverride: '21%', lineGapOverride: '0%' };

/** Lays each text out in its own font, where the page has loaded it, so that a selection lies on the letters it takes. */
function inOwnFaces<Style extends { fontFamily: string }>(styles: Readonly<Record<string, Style>>) {
  const faces = new Map([...document.fonts].map((face) => [face.family, face]));
  return Object.fromEntries(
    Object.entries(styles).map(([fontName, style]) => {
      const face = faces.get(fontName);
      if (!face) return [fontName, style];
      Object.assign(face, FACE_HEIGHT);
      return [fontName, { ...style, fontFamily: `"${fontName}", ${style.fontFamily}` }];
    }),
  );
}

/** Each span is measured on a canvas in the document, which would have the spans before it styled first, one by one. */
async function renderApart(spans: TextLayer): Promise<void> {
  textLayer().remove();
  try {
    await spans.render();
  } finally {
    overlayCanvas().after(textLayer());
  }
}

async function buildTextLayer(text: PageText, { page, viewport }: RenderedPage): Promise<void> {
  const { doc } = text;
  const [read, { TextLayer }] = await Promise.all([contentOf(page, doc ?? undefined), loadPdfRenderer()]);
  if (text !== built) return;
  text.page = page;
  const flags = new Map(
    Object.keys(read.styles).map((fontName) => {
      const { name = '', ...own } = fontFlagsOf(page, fontName);
      const fam = familyOf(fontName, name, read.items);
      return [fontName, { ...own, ...(fam && { fam }) }];
    }),
  );
  const flagsOf = (fontName: string): FontFlags => flags.get(fontName) ?? {};
  const content = withPiecesJoined(withTextsApart(read));
  const toPage = toMatrix(viewport.transform);
  const items = await withTextsOnLetters(readItems(content, toPage, flagsOf), page, doc, toPage, () => text === built);
  if (text !== built) return;
  text.titems = items;
  text.wordItems = text.titems.flatMap((item) => wordsOf(item, inStandardFace));
  text.isRead = true;
  textLayer().style.setProperty('--user-unit', String(page.userUnit));
  const onLetters = new Map(items.flatMap((item) => (item.written ? [[item.index, item]] : [])));
  const texts = content.items.map((item, index) => {
    const placed = onLetters.get(index);
    if (!placed) return item;
    const { transform, width } = asRendererText(placed, invert(toPage));
    return { ...item, transform: [...transform], width };
  });
  text.spans = new TextLayer({
    textContentSource: { ...content, items: texts, styles: inOwnFaces(content.styles) },
    container: textLayer(),
    viewport: viewport.clone({ scale: K() }),
  });
  await renderApart(text.spans);
  if (text === built) textArrived.emit();
}

export function initPageText(): void {
  documentSwitched.on(() => startAfresh(null, -1));
  pageRendered.on((rendered) => {
    // The spans follow the zoom by style. A page whose text cannot be read is still there to be seen and marked up.
    const { doc, cur } = currentDocument();
    if (!doc || pageText() === built) return;
    const text = startAfresh(doc, cur);
    reading = whileAlive(doc, buildTextLayer(text, rendered)).catch(() => {
      text.isRead = true;
    });
  });
}
