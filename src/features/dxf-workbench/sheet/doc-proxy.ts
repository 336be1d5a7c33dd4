import type { Slot } from '#bridge/native';
import type { Box } from '#core/geometry';
import { IDENTITY, type Matrix, scaling, sequence } from '#core/matrix';
import { type CanvasRenderOptions, type DXFParser, marginFor } from '#engines/dxf';
import { CMP, type CompareSlotDocument, type SlotPage, type SlotRenderRequest, slotPose } from '#features/compare';
import { DARK_BACKGROUND, DXFState } from '../state/state';
import { FLIP_SHEET, SHEET_SIZE, sheetViewport } from './page-geometry';
import type { SheetComparison } from './sheet-comparison';
import { textItemsOf } from './text-items';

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
      render: (request: SlotRenderRequest) => ({ promise: this.draw(request), cancel: () => undefined }),
      getTextContent: async () => ({ items: textItemsOf(this.dxfParser, this.sharedBounds, this.hiddenLayers) }),
      getOperatorList: async () => ({ fnArray: [], argsArray: [] }),
      cleanup: () => undefined,
    } satisfies SlotPage & Record<string, unknown>;
  }

  async destroy(): Promise<void> {}

  /** Changes stand out only while the two sides lie on each other; otherwise every entity keeps its own colour. */
  private highlighting(): CanvasRenderOptions {
    if (!this.comparison || !slotsAreTurnedAlike()) return {};
    this.comparison.withMarks();
    return { diffEntityIds: this.diffEntityIds, diffHighlightColor: CMP[`tint${this.slot}`], commonColor: CMP.tintC };
  }

  private async draw({ canvasContext, viewport, transform = IDENTITY }: SlotRenderRequest): Promise<void> {
    if (!canvasContext || !viewport) return;
    const [a, b, c, d, e, f] = viewport.transform;
    const pageToViewport: Matrix = [a, b, c, d, e, f];
    const pageWidth = SHEET_SIZE.width * viewport.scale;
    this.dxfParser.renderToCanvas(canvasContext.canvas, {
      background: this.background,
      lineWidth: DXFState.lineWidth,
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
