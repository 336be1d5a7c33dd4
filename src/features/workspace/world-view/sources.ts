import type { Size } from '#core/geometry';
import { hasDocument, sheetElements, visibleParts } from '#features/compare';
import { canvasElements } from '#features/dxf-studio';
import { hasStudioDocument, pageCanvas, pageStage } from '#features/pdf-studio';
import type { CommandRef } from '#ui/commands';
import { currentView, type ViewName } from '#ui/views';

/** What a view gives the map. */
export interface MapSource {
  /** The drawing area, over which the map floats. */
  area(): HTMLElement;
  canvas(): HTMLCanvasElement;
  /** A copy of the canvas that shrinks better than the canvas itself, when there is one. */
  smallerCopy?(): HTMLCanvasElement | undefined;
  isOpen(): boolean;
  /** In a smaller area the map hides more than it shows, and comes up only when asked for. */
  leastArea: Size;
  fit: CommandRef;
}

/** In Compare the map also pans and shows the differences, which earns it a place in less room. */
const LEAST_COMPARE_AREA: Size = { width: 450, height: 300 };
const LEAST_STUDIO_AREA: Size = { width: 520, height: 360 };

const SOURCES: Record<ViewName, MapSource> = {
  compare: {
    area: () => sheetElements().vp,
    canvas: () => sheetElements().cv,
    smallerCopy: () => visibleParts().sheet.smallestCopy,
    isOpen: hasDocument,
    leastArea: LEAST_COMPARE_AREA,
    fit: 'cFit',
  },
  edit: { area: pageStage, canvas: pageCanvas, isOpen: hasStudioDocument, leastArea: LEAST_STUDIO_AREA, fit: 'eFit' },
  dxf: {
    area: () => canvasElements().wrap,
    canvas: () => canvasElements().canvas,
    isOpen: () => true,
    leastArea: LEAST_STUDIO_AREA,
    fit: 'dxfZoomExtents',
  },
};

export const shownSource = (): MapSource => SOURCES[currentView()];

export function hasDrawing(): boolean {
  const { canvas, isOpen } = shownSource();
  return isOpen() && canvas().width > 0 && canvas().height > 0;
}

export function hasRoomForMap(): boolean {
  const { area, leastArea } = shownSource();
  return area().clientWidth >= leastArea.width && area().clientHeight >= leastArea.height;
}
