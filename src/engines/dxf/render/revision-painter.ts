import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import type { ComparisonDrawingOptions } from './comparison-options';
import type { Easel } from './easel';
import { paintEntity } from './paint';
import { isLayerOn, type PenSet, penFor } from './style';
import { BlockWalker, isChangedPart, type Placement } from './walk';

/** Without a colour, an entity is drawn in its own. */
export interface Ink {
  color?: string;
  opacity: number;
}

const DEFAULT_LINE_WIDTH = 1.1;
const MIN_LINE_WIDTH = 0.55;
const DIMENSION_STROKE_SCALE = 0.75;
const LOCKED_OPACITY = 0.55;

/** Draws the entities of one revision into a comparison. */
export class RevisionPainter {
  private readonly walker: BlockWalker;
  private readonly pens: PenSet;

  constructor(
    readonly drawing: DXFParser,
    private readonly easel: Easel,
    { hiddenLayers, comparedLayers, lineWidth }: ComparisonDrawingOptions,
    isLightBackground: boolean,
  ) {
    const [hidden, compared] = [new Set(hiddenLayers), new Set(comparedLayers)];
    const isChosen = (layer: string) =>
      comparedLayers ? compared.size === 0 || compared.has(layer) : isLayerOn(drawing, layer);
    this.walker = new BlockWalker(drawing, { isLayerShown: (layer) => !hidden.has(layer) && isChosen(layer) });
    this.pens = {
      isLightBackground,
      baseWidth: lineWidth || DEFAULT_LINE_WIDTH,
      dimensionScale: DIMENSION_STROKE_SCALE,
    };
  }

  draw(entities: readonly DXFEntity[], ink: Ink): void {
    for (const entity of entities) this.drawEntity(entity, () => ink);
  }

  /** Only what changed of the entity takes `ink`; the rest takes `commonInk`, or is left out without one. */
  drawChanged(entity: DXFEntity, ink: Ink, commonInk: Ink | undefined): void {
    const { _commonSubSegments: common, _diffSubSegments: changed } = entity;
    if (common?.length && changed?.length) {
      if (commonInk) this.draw(common, commonInk);
      this.draw(changed, ink);
    } else {
      this.drawEntity(entity, (placement) => (isChangedPart(entity, placement) ? ink : commonInk));
    }
  }

  private drawEntity(entity: DXFEntity, inkOf: (placement: Placement) => Ink | undefined): void {
    this.walker.walk(entity, (placed) => {
      const ink = inkOf(placed);
      if (!ink) return;
      const layer = this.drawing.layers.get(placed.style.layer);
      const pen = penFor(this.drawing, placed, this.pens, ink.color);
      pen.width = Math.max(MIN_LINE_WIDTH, pen.width);
      pen.opacity = ink.opacity * ((layer?.opacity ?? 100) / 100) * (layer?.locked ? LOCKED_OPACITY : 1);
      paintEntity(this.easel, placed, pen);
    });
  }
}
