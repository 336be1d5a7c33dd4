import type { Box } from '#core/geometry';
import { type CAMLayerEntry, defaultBoardBox } from '../stack/entries';
import type { RenderMode } from './outlines';
import { CAM_PAGE } from './page-fit';

/** A layer entry, or a plain record with as much of one as the caller has. */
export type DrawableLayer = Partial<CAMLayerEntry>;

/** One page. */
export interface CAMLayerSlide {
  title?: string;
  /** In drawing order. With more than one, each is drawn in its own colour. */
  entries?: readonly (DrawableLayer | null | undefined)[];
  entry?: DrawableLayer | null;
}

export interface CAMPdfOptions {
  pcbTheme?: string;
  renderMode?: RenderMode;
  mirrorX?: boolean;
  autoMirrorBottom?: boolean;
  invertPolarity?: boolean;
  /** The box round the board area; on by default. */
  showOrigin?: boolean;
  /** On by default. */
  showDrillRings?: boolean;
  highlightNet?: string | null;
  /** Writes each slide's title in the margin. */
  drawLayerHeader?: boolean;
  sharedBoundsInches?: Box | null;
  offsetInches?: { dxIn?: number; dyIn?: number };
  pageW?: number;
  pageH?: number;
  padding?: number;
}

export interface PageRequest {
  /** Empty when no title is to be drawn. */
  title: string;
  layers: DrawableLayer[];
}

export type PdfSettings = ReturnType<typeof settingsOf>;

/** The options with every default filled in, so that requests that mean the same look the same. */
export function settingsOf(options: CAMPdfOptions) {
  const { minX, minY, maxX, maxY } = options.sharedBoundsInches ?? defaultBoardBox();
  return {
    theme: options.pcbTheme || 'standard',
    mode: options.renderMode || 'fill',
    mirrorX: Boolean(options.mirrorX),
    mirrorBottom: Boolean(options.autoMirrorBottom),
    inverted: Boolean(options.invertPolarity),
    showExtents: options.showOrigin !== false,
    showRings: options.showDrillRings !== false,
    highlightNet: options.highlightNet || null,
    bounds: { minX, minY, maxX, maxY },
    offsetInches: { dxIn: options.offsetInches?.dxIn ?? 0, dyIn: options.offsetInches?.dyIn ?? 0 },
    sheet: {
      width: options.pageW || CAM_PAGE.width,
      height: options.pageH || CAM_PAGE.height,
      margin: options.padding ?? CAM_PAGE.margin,
    },
  };
}

export function pagesOf(slides: readonly CAMLayerSlide[], { drawLayerHeader }: CAMPdfOptions): PageRequest[] {
  const wanted: readonly CAMLayerSlide[] = slides.length > 0 ? slides : [{ title: 'Empty CAM Layer' }];
  return wanted.map(({ title, entries, entry }, index) => ({
    title: drawLayerHeader ? title || `Layer ${index + 1}` : '',
    // Copies, because the caller may drop or replace an entry's parse while the PDF writer is still loading.
    layers: (entries ?? [entry]).flatMap((layer) => (layer ? [{ ...layer }] : [])),
  }));
}
