import type { Box } from '#core/geometry';
import { IDENTITY, type Matrix, scaling, sequence } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import { type CanvasRenderOptions, type DXFParser, marginFor, renderInSteps } from '#engines/dxf';
import {
  CMP,
  type CompareSlotDocument,
  hasDocument,
  hasNativeDXF,
  type SlotPage,
  type SlotRenderRequest,
  type SlotRenderTask,
  slotPose,
} from '#features/compare';
import { yieldToEventLoop } from '#platform/scheduling';
import { recordOf } from '../state/drawing-record';
import { DARK_BACKGROUND, DXFState } from '../state/state';
import { FLIP_SHEET, SHEET_SIZE, sheetViewport } from './page-geometry';
import type { SheetComparison } from './sheet-comparison';
import { textItemsOf } from './text-items';

/** In points. A line of one raster pixel all but vanishes while the whole sheet is in view. */
const SHEET_STROKE = 0.8;
/** Pixels per point of the finest raster; anything finer is a magnified crop, seen pixel for pixel. */
const FINEST_RASTER_SCALE = 4.2;
const CROP_STROKE_SCALE = 1.5;

/** Milliseconds of drawing after which input gets its turn. */
const TIME_SLICE = 80;

const strokeScaleAt = (scale: number): number =>
  scale > FINEST_RASTER_SCALE ? CROP_STROKE_SCALE : Math.max(1, SHEET_STROKE * scale);

/** Compare shows PDFs or boards, whatever drawing the editor has open. */
export const showsOtherDocuments = (): boolean => hasDocument() && !hasNativeDXF();

/** How often the drawings on the sheet have been edited; 0 for any other kind of document. */
export const editsOfShownDrawings = (): number =>
  SLOTS.flatMap((slot) => proxyIn(slot) ?? []).reduce((sum, { dxfParser }) => sum + recordOf(dxfParser).revision, 0);

export function slotsAreTurnedAlike(): boolean {
  const [a, b] = [slotPose('A'), slotPose('B')];
  return a.deg === b.deg && a.mirrorX === b.mirrorX && a.mirrorY === b.mirrorY;
}

/** A compare slot's document that draws its drawing straight onto the raster, with no PDF in between. */
export class NativeDXFDocProxy implements CompareSlotDocument {
  readonly isNativeDXF = true;
  readonly numPages = 1;

  /** `sharedBounds` is the frame in the drawing's own coordinates. The drawing belongs to `DXFState`. */
  constructor(
    readonly slot: Slot,
    readonly dxfParser: DXFParser,
    readonly sharedBounds: Box,
    readonly hiddenLayers: ReadonlySet<string>,
    readonly comparison: SheetComparison | null,
  ) {}

  get background(): string {
    return DXFState.background || DARK_BACKGROUND;
  }

  get diffEntityIds(): ReadonlySet<string> | null {
    return this.comparison?.changedIds[this.slot] ?? null;
  }

  async getPage(pageNumber = 1) {
    return {
      pageNumber,
      rotate: 0,
      isNativeDXFPage: true,
      getViewport: sheetViewport,
      render: (request: SlotRenderRequest) => this.render(request),
      getTextContent: async () => ({ items: textItemsOf(this.dxfParser, this.sharedBounds, this.hiddenLayers) }),
      getOperatorList: async () => ({ fnArray: [], argsArray: [] }),
      cleanup: () => undefined,
    } satisfies SlotPage & Record<string, unknown>;
  }

  async destroy(): Promise<void> {}

  /** Changes stand out only while both sides are there and lie on each other; else entities keep their own colours. */
  private highlighting(): CanvasRenderOptions {
    const { comparison } = this;
    if (!comparison || comparison !== shownComparison() || !slotsAreTurnedAlike()) return {};
    const { added, removed } = comparison.withMarks();
    return {
      diffEntityIds: this.diffEntityIds,
      diffHighlightColor: CMP[`tint${this.slot}`],
      commonColor: CMP.tintC,
      // One side in its own colours against the other in grey would differ in every pixel.
      alwaysCommon: added.length + removed.length > 0,
    };
  }

  private render(request: SlotRenderRequest): SlotRenderTask {
    let isCancelled = false;
    const drawInSlices = async (): Promise<void> => {
      const steps = this.draw(request);
      for (let isDone = false; !isDone; ) {
        await yieldToEventLoop();
        if (isCancelled) return;
        const sliceEnd = performance.now() + TIME_SLICE;
        do isDone = steps.next().done === true;
        while (!isDone && performance.now() < sliceEnd);
      }
    };
    return {
      promise: drawInSlices(),
      cancel() {
        isCancelled = true;
      },
    };
  }

  private *draw({ canvasContext, viewport, transform = IDENTITY }: SlotRenderRequest): Generator<void> {
    if (!canvasContext || !viewport) return;
    const [a, b, c, d, e, f] = viewport.transform;
    const pageToViewport: Matrix = [a, b, c, d, e, f];
    const pageWidth = SHEET_SIZE.width * viewport.scale;
    yield* renderInSteps(this.dxfParser, canvasContext.canvas, {
      background: this.background,
      lineWidth: DXFState.lineWidth,
      strokeScale: strokeScaleAt(viewport.scale),
      hiddenLayers: this.hiddenLayers,
      sharedBounds: this.sharedBounds,
      pageWidth,
      pageHeight: SHEET_SIZE.height * viewport.scale,
      padding: marginFor(pageWidth),
      transform: sequence(scaling(1 / viewport.scale), FLIP_SHEET, pageToViewport, transform),
      ...this.highlighting(),
    });
  }
}

export function proxyIn(slot: Slot): NativeDXFDocProxy | null {
  const document = CMP[slot];
  return document instanceof NativeDXFDocProxy ? document : null;
}

/** The comparison that both slots show a side of. */
export function shownComparison(): SheetComparison | null {
  const comparison = proxyIn('A')?.comparison ?? null;
  return comparison === proxyIn('B')?.comparison ? comparison : null;
}
