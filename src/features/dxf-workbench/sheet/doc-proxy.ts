import type { Box, Point } from '#core/geometry';
import { lazy } from '#core/lazy';
import { IDENTITY, type Matrix, scaling, sequence, translation } from '#core/matrix';
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import {
  type CanvasRenderOptions,
  type DXFEntityDiff,
  type DXFParser,
  entityFingerprints,
  fingerprintOfAll,
  marginFor,
  renderInSteps,
} from '#engines/dxf';
import {
  CMP,
  type CompareSlotDocument,
  hasDocument,
  hasNativeDXF,
  type PageInks,
  type SheetLayout,
  type SlotPage,
  type SlotRenderRequest,
  type SlotRenderTask,
} from '#features/compare';
import { yieldToEventLoop } from '#platform/scheduling';
import { presentBasis } from '../state/basis';
import { currentEntityDiff } from '../state/entity-diff';
import { DARK_BACKGROUND, DXFState, drawingIn } from '../state/state';
import { FLIP_SHEET, SHEET_SIZE, sheetViewport } from './page-geometry';
import { presentRegistration, type Registration, slotsAreTurnedAlike } from './registration';
import type { SheetComparison } from './sheet-comparison';
import { textItemsOf } from './text-items';

/** In points. A line of one raster pixel all but vanishes while the whole sheet is in view. */
const SHEET_STROKE = 0.8;
/** Pixels per point of the finest raster; anything finer is a magnified crop, seen pixel for pixel. */
const FINEST_RASTER_SCALE = 4.2;
const CROP_STROKE_SCALE = 1.5;

const PAPER = '#ffffff';

const BREAKS_OFF = 'is cut off in the file, and drawn only as far as it goes';

/** Milliseconds of drawing after which input gets its turn. */
const TIME_SLICE = 80;

const strokeScaleAt = (scale: number): number =>
  scale > FINEST_RASTER_SCALE ? CROP_STROKE_SCALE : Math.max(1, SHEET_STROKE * scale);

/** Compare shows PDFs or boards, whatever drawing the editor has open. */
export const showsOtherDocuments = (): boolean => hasDocument() && !hasNativeDXF();

/** What a page shows of the comparison. It is fixed when the page is asked for, so that its crops match its raster. */
interface Look {
  /** Nothing while entities keep their own colours. */
  marking: { comparison: SheetComparison; inks: PageInks } | null;
  /** In points. */
  shift: Point;
}

const registrations = new WeakMap<SlotPage, Registration | null>();

/** The comparison that held when this page was asked for. */
export const registrationOf = (page: SlotPage): Registration | null => registrations.get(page) ?? null;

/** A compare slot's document that draws its drawing straight onto the raster, with no PDF in between. */
export class NativeDXFDocProxy implements CompareSlotDocument {
  readonly isNativeDXF = true;
  readonly numPages = 1;
  readonly contentKey = lazy(() => fingerprintOfAll(this.dxfParser.entities.map(entityFingerprints(this.dxfParser))));
  private readonly basis: string;

  /** `sharedBounds` is the frame in the drawing's own coordinates. The drawing belongs to `DXFState`. */
  constructor(
    readonly slot: Slot,
    readonly dxfParser: DXFParser,
    readonly sharedBounds: Box,
    readonly hiddenLayers: ReadonlySet<string>,
    readonly comparison: SheetComparison | null,
  ) {
    this.basis = presentBasis(dxfParser);
  }

  /** Whether the drawing of the slot is still this one, as it was when the sheet was made. */
  showsDrawingOf(slot: Slot): boolean {
    return slot === this.slot && drawingIn(slot) === this.dxfParser && this.basis === presentBasis(this.dxfParser);
  }

  /** Beside a document of another kind it is drawn on the ground of that one: else the two would differ all over. */
  get background(): string {
    const other = CMP[otherSlot(this.slot)];
    if (other && !other.isNativeDXF) return other.background ?? PAPER;
    return DXFState.background || DARK_BACKGROUND;
  }

  get diffEntityIds(): ReadonlySet<string> | null {
    return this.comparison?.changedIds[this.slot] ?? null;
  }

  async getPage(pageNumber = 1) {
    const registration = this.comparison === shownComparison() ? registrationOnSheet() : null;
    const marking = this.markingFor(registration);
    const shift = (this.slot === 'B' && registration?.remainder) || { x: 0, y: 0 };
    const page = {
      pageNumber,
      rotate: 0,
      isNativeDXFPage: true,
      inks: marking?.inks,
      look: JSON.stringify([this.background, marking?.inks, marking?.comparison.options.offsetB, shift]),
      getViewport: sheetViewport,
      render: (request: SlotRenderRequest) => this.render(request, { marking, shift }),
      getTextContent: async () => ({ items: textItemsOf(this.dxfParser, this.sharedBounds, this.hiddenLayers) }),
      omission: async () => (this.dxfParser.leftOut.breaksOff ? BREAKS_OFF : null),
      getOperatorList: async () => ({ fnArray: [], argsArray: [] }),
      cleanup: () => undefined,
    } satisfies SlotPage & Record<string, unknown>;
    registrations.set(page, registration);
    return page;
  }

  async destroy(): Promise<void> {}

  /** Changes stand out only while both sides are there and lie on each other; else entities keep their own colours. */
  private markingFor(registration: Registration | null): Look['marking'] {
    if (!registration || !slotsAreTurnedAlike()) return null;
    const { added, removed } = registration.comparison.withMarks();
    if (added.length + removed.length === 0) return null;
    return { comparison: registration.comparison, inks: [CMP.tintC, CMP[`tint${this.slot}`]] };
  }

  private highlighting(marking: Look['marking']): CanvasRenderOptions {
    if (!marking) return {};
    const { comparison, inks } = marking;
    const [commonColor, diffHighlightColor] = inks;
    comparison.withMarks();
    // One side in its own colours against the other in grey would differ in every pixel.
    return { diffEntityIds: comparison.changedIds[this.slot], diffHighlightColor, commonColor, alwaysCommon: true };
  }

  private render(request: SlotRenderRequest, look: Look): SlotRenderTask {
    let isCancelled = false;
    const drawInSlices = async (): Promise<void> => {
      const steps = this.draw(request, look);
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

  private *draw(
    { canvasContext, viewport, transform = IDENTITY }: SlotRenderRequest,
    { marking, shift }: Look,
  ): Generator<void> {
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
      transform: sequence(
        scaling(1 / viewport.scale),
        translation(shift.x, shift.y),
        FLIP_SHEET,
        pageToViewport,
        transform,
      ),
      ...this.highlighting(marking),
    });
  }
}

export function proxyIn(slot: Slot): NativeDXFDocProxy | null {
  const document = CMP[slot];
  return document instanceof NativeDXFDocProxy ? document : null;
}

/** The sheet is older than the drawings or the settings it was made from, or lacks one of the drawings. */
export const isSheetOutdated = (): boolean =>
  hasNativeDXF() && SLOTS.some((slot) => !(proxyIn(slot)?.showsDrawingOf(slot) ?? drawingIn(slot) === null));

/** The comparison that both slots show a side of. */
export function shownComparison(): SheetComparison | null {
  const comparison = proxyIn('A')?.comparison ?? null;
  return comparison === proxyIn('B')?.comparison ? comparison : null;
}

/** The comparison that a sheet was drawn with, which is another where Rev B was nudged onto Rev A. */
export const comparisonOn = (layout: SheetLayout | undefined): SheetComparison | null =>
  (layout?.A && registrationOf(layout.A.page)?.comparison) ?? shownComparison();

/** The differences as the sheet lists them, unless the drawings or the settings have changed since it was drawn. */
export const listedEntityDiff = (): DXFEntityDiff | null =>
  (isSheetOutdated() ? null : comparisonOn(CMP.cur?.layout)?.withMarks()) ?? currentEntityDiff();

function registrationOnSheet(): Registration | null {
  const [proxy, comparison] = [proxyIn('A'), shownComparison()];
  return proxy?.slot === 'A' && comparison ? presentRegistration(comparison, proxy.sharedBounds) : null;
}
