import type { PDFDocumentProxy } from 'pdfjs-dist';
import type { Box } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import type { PagePicture } from '#platform/image-pdf';

export interface SlotViewport {
  width: number;
  height: number;
  /** Pixels per point. */
  scale: number;
  /** Clockwise quarter turns in degrees, the page's own rotation included. */
  rotation: number;
  /** From the page's own space to viewport pixels, as a 2x3 matrix. */
  transform: readonly number[];
}

/** The page with these hidden layers turned on, or as it prints. */
export type LayerView = readonly string[] | 'printed';

/** The layers of a page that hold something and are not on screen. */
export interface HiddenLayers {
  names: string[];
  /** Something on screen does not print, or something hidden does. */
  printsOtherwise: boolean;
}

export const noHiddenLayers = (): HiddenLayers => ({ names: [], printsOtherwise: false });

export interface SlotAnnotation {
  subtype: string;
  /** In the page's own space. */
  box: Box;
  text: string;
  /** A render shows it as any viewer does. */
  isDrawn: boolean;
  /** Equal for two annotations that agree in all that a render does not show, their place aside. */
  content: string;
}

export interface SlotRenderRequest {
  canvasContext: CanvasRenderingContext2D;
  viewport: SlotViewport;
  /** From viewport pixels to canvas pixels: quarter turns, mirror, skew, nudge and the corner of a crop. */
  transform?: Matrix;
  background?: string;
  layers?: LayerView;
}

export interface SlotRenderTask {
  promise: Promise<void>;
  cancel(): void;
}

export interface SlotTextItem {
  str: string;
  /** From text space to the page's own space, as a 2x3 matrix. */
  transform: readonly number[];
  width: number;
  height: number;
  /** How far its further lines reach below the baseline. */
  depth?: number;
  hasEOL?: boolean;
}

/** Two hex colours in which one and the same ink is drawn, so that a change from one to the other is no difference. */
export type PageInks = readonly [plain: string, tint: string];

/** Where a page is found as a page of a PDF. */
export interface PdfPageSource {
  readonly n: number;
  /** Answers the file, from which a worker can draw the page too. */
  read(): Promise<Uint8Array>;
  /** Answers the renderer's own document. */
  open(): Promise<PDFDocumentProxy>;
}

export interface SlotPage {
  readonly rotate: number;
  /** When it is drawn from a PDF. */
  readonly source?: PdfPageSource;
  /** In place of its document's. */
  readonly inks?: PageInks;
  /** Tells apart the pictures of a page that is not always drawn the same. */
  readonly look?: string;
  getViewport(options: { scale: number }): SlotViewport;
  render(request: SlotRenderRequest): SlotRenderTask;
  getTextContent(): Promise<{ items: SlotTextItem[] }>;
  /** Asked after a render: what is missing from the picture, worded to follow "Rev A". */
  omission?(): Promise<string | null>;
  /** Asked after a render. */
  hiddenLayers?(): HiddenLayers;
  annotations?(): Promise<SlotAnnotation[]>;
  cleanup(): void;
}

/** From a page's own space to points of the page as it is shown, y down. */
export function userToPage(page: SlotPage): Matrix {
  const [a, b, c, d, e, f] = page.getViewport({ scale: 1 }).transform;
  return [a, b, c, d, e, f];
}

/** What a document knows of its pages' colours, in hex. Where it does not, they are guessed from the picture. */
export interface PageGround {
  /** The colour under and around the drawing. */
  readonly background?: string;
  /** The colour that stands for no ink, where that is not the background: a board's negative is drawn on copper. */
  readonly substrate?: string;
  readonly inks?: PageInks;
}

/** What a compare slot holds. */
export interface CompareSlotDocument extends PageGround {
  readonly numPages: number;
  readonly isNativeDXF?: boolean;
  /** When its one page is a picture's. */
  readonly picture?: PagePicture;
  /** Equal for two documents of our own drawing that look the same. */
  readonly drawingKey?: string;
  /** Stands for all that is drawn. Only a drawing that can be edited while it is compared has it. */
  contentKey?(): number;
  getPage(pageNumber: number): Promise<SlotPage>;
  destroy(): Promise<void>;
}

/** Of those that can be edited while they are compared, whichever way round they lie. */
export const editableContent = (documents: readonly (CompareSlotDocument | null | undefined)[]): string =>
  documents
    .flatMap((document) => document?.contentKey?.() ?? [])
    .sort()
    .join();
