import type { Context2D } from '#core/context-2d';
import { type Box, boxIntersection, padBox } from '#core/geometry';
import {
  IDENTITY,
  invert,
  type Matrix,
  multiply,
  scaling,
  sequence,
  transformBox,
  transformPoint,
  translation,
} from '#core/matrix';
import { positiveOr } from '#core/numbers';
import type { Slot } from '#core/slots';
import {
  BlockWalker,
  DEFAULT_TEXT_HEIGHT,
  type DXFEntity,
  type DXFParser,
  type EntityStyle,
  type LeafEntity,
  type PlacedEntity,
  type TextEntity,
  UNITS,
} from '#engines/dxf';
import { DIMENSION_LABEL_MM, dimensionPicture } from '#engines/dxf/geometry/dimension-picture';
import { CanvasSurface } from '#engines/dxf/render/canvas-surface';
import { CANVAS_RULES, type Easel, type PaintRules } from '#engines/dxf/render/easel';
import { paintDimensionLines, paintEntity } from '#engines/dxf/render/paint';
import { type Pen, solidPen } from '#engines/dxf/render/surface';
import { layOutText } from '#engines/dxf/render/text-block';
import { isLayerLocked, isLayerVisible } from '#features/dxf-workbench';
import { StudioState } from '../document/state';
import { shownHeightOf } from '../geometry/heights';
import { canvasSize } from '../view/canvas';
import { type Projection, planeAt } from '../view/projection';
import { is3DViewActive, paneOf, pixelsPerUnit, slotProjection } from '../view/viewport';
import { drawDimensionLabel } from './bare-dimension';
import { closeUpOutlines, isPlainOutline } from './close-up';
import { drawExtrusion } from './extrusion';
import { clipTo, drawShape, traceCircle, traceCross } from './marks';
import { dashPatternOf, getEntityStrokeColor, isDarkBackground, strokeWidthOf } from './style';

/** Stands in for an entity's own colour. */
export interface Ink {
  color: string;
  /** Pixels added to the width of its lines. */
  extraWidth?: number;
}

/** The ink for each part of a block reference; nothing leaves the part out. */
export type InkChooser = (part: PlacedEntity) => Ink | undefined;

export interface PainterOptions {
  /** Shows the entities as they would be after this map. */
  moved?: Matrix;
  /** Entities away from these canvas pixels are passed over. */
  area?: Box;
}

const RULES: PaintRules = {
  ...CANVAS_RULES,
  minCircleRadius: 0.5,
  leaderArrow: { ...CANVAS_RULES.leaderArrow, min: 7, max: 7 },
  minTextHeight: 1.1,
};

/** In pixels. Lower text is painted this high. */
export const LEAST_TEXT_HEIGHT = RULES.minTextHeight;

const LOCKED_OPACITY = 0.55;
const SOLID_OPACITY = { plain: 0.25, arrowhead: 0.85 };
const DIMENSION_WIDTH_SHARE = 0.78;
/** Pixels. */
const POINT_MARK = { radius: 3, reach: 5 };
const CULLING_MARGIN = 24;
const CLOSE_UP_SPAN = 400;
/** A large drawing is thinned out to about this many entities while it is being turned. */
const ORBIT_DRAFT = 5000;
/** This many vertices of a path cost about as much as a whole entity. */
const VERTICES_PER_ENTITY = 8;

const followsItsLayer = ({ color, trueColor, customHex, linetype, lineweight }: EntityStyle): boolean =>
  !color && !trueColor && !customHex && !linetype && !lineweight;

const effortFor = (entity: LeafEntity): number =>
  1 + ('points' in entity ? entity.points.length / VERTICES_PER_ENTITY : 0);

/** Paints entities of one drawing where its slot is shown. It serves for one picture, which `finish` ends. */
export class EntityPainter {
  private readonly surface: CanvasSurface;
  private readonly projection: Projection;
  private readonly easel: Easel;
  private readonly walker: BlockWalker;
  private readonly scale: number;
  /** The canvas pixels worth painting. */
  private readonly view: Box;
  /** One part in so many is painted. */
  private readonly thinning: number;
  private readonly is3D = is3DViewActive();
  private readonly isDark = isDarkBackground();
  private readonly layerPens = new Map<string, Pen>();
  private partsMet = 0;
  private effort = 0;

  constructor(
    private readonly ctx: Context2D,
    private readonly drawing: DXFParser,
    slot: Slot,
    { moved = IDENTITY, area }: PainterOptions = {},
  ) {
    const { ground, rise } = slotProjection(slot);
    const pane = paneOf(slot);
    this.projection = { ground: multiply(ground, moved), rise };
    this.scale = pixelsPerUnit(slot);
    this.view = padBox(pane, CULLING_MARGIN);
    this.thinning = StudioState.orbitDrag ? Math.ceil(drawing.getTotalPrimitiveCount() / ORBIT_DRAFT) : 1;
    ctx.save();
    clipTo(ctx, pane);
    this.surface = new CanvasSurface(ctx);
    this.easel = {
      surface: this.surface,
      rules: RULES,
      matrix: this.projection.ground,
      sheetWidth: canvasSize().width,
    };
    this.walker = new BlockWalker(drawing, {
      isLayerShown: isLayerVisible,
      // In a 3D view anything may rise into sight.
      window: this.is3D
        ? undefined
        : transformBox(invert(this.projection.ground), boxIntersection(this.view, area ?? this.view)),
    });
  }

  /** Without an ink, in its own colours. */
  paint(entity: DXFEntity, ink?: Ink): void {
    this.walker.walk(entity, (part) => this.paintPart(part, ink));
  }

  paintParts(entity: DXFEntity, inkFor: InkChooser): void {
    this.walker.walk(entity, (part) => {
      const ink = inkFor(part);
      if (ink) this.paintPart(part, ink);
    });
  }

  /** Answers about how many plain entities the picture has cost. */
  finish(): number {
    this.surface.finish();
    this.ctx.restore();
    return this.effort;
  }

  /** About how many pixels across a part is. */
  private spanOf({ entity, matrix }: PlacedEntity): number {
    const { minX, minY, maxX, maxY } = this.drawing.getEntityBBox(entity);
    const stretch = Math.max(Math.abs(matrix[0]) + Math.abs(matrix[1]), Math.abs(matrix[2]) + Math.abs(matrix[3]));
    return Math.max(maxX - minX, maxY - minY) * stretch * this.scale;
  }

  private penOf(style: EntityStyle): Pen {
    const { drawing, layerPens } = this;
    const isShared = followsItsLayer(style);
    const known = isShared ? layerPens.get(style.layer) : undefined;
    if (known) return known;
    const layer = drawing.layers.get(style.layer);
    const pen: Pen = {
      ...solidPen(getEntityStrokeColor(style, drawing, this.isDark), strokeWidthOf(style, layer)),
      pattern: dashPatternOf(style, layer),
      opacity: isLayerLocked(style.layer) ? LOCKED_OPACITY : 1,
    };
    if (isShared) layerPens.set(style.layer, pen);
    return pen;
  }

  private paintPart(part: PlacedEntity, ink?: Ink): void {
    if (this.partsMet++ % this.thinning !== 0) return;
    const own = this.penOf(part.style);
    const color = ink?.color ?? own.color;
    const width = own.width * (part.inDimension ? DIMENSION_WIDTH_SHARE : 1) + (ink?.extraWidth ?? 0);
    const pattern = part.entity.type === 'HATCH' ? undefined : own.pattern;
    const height = this.is3D ? shownHeightOf(part.entity) : 0;
    const easel = height === 0 ? this.easel : { ...this.easel, matrix: planeAt(this.projection, height) };
    this.paintGeometry(easel, part, { color, width, pattern, dash: 'solid', opacity: own.opacity });
    this.effort += effortFor(part.entity);
    if (!this.is3D) return;
    const { surface, projection, view } = this;
    const box = this.drawing.getEntityBBox(part.entity);
    this.effort += drawExtrusion({ surface, projection, view }, part, box, solidPen(color, own.width));
  }

  private paintGeometry(easel: Easel, part: PlacedEntity, pen: Pen): void {
    const { ctx, surface } = this;
    const { entity } = part;
    const toCanvas = (): Matrix => multiply(easel.matrix, part.matrix);
    switch (entity.type) {
      case 'TEXT':
        this.paintText(entity, part.matrix, toCanvas(), pen);
        break;
      case 'SOLID': {
        const matrix = toCanvas();
        const corners = entity.points.map(([x, y]) => transformPoint(matrix, { x, y }));
        surface.fill([corners], { ...pen, opacity: part.inDimension ? SOLID_OPACITY.arrowhead : SOLID_OPACITY.plain });
        surface.stroke({ points: entity.points, closed: true }, matrix, pen);
        break;
      }
      case 'POINT':
        this.paintDirectly(pen, () =>
          drawShape(ctx, { stroke: pen.color, width: pen.width }, () => {
            const centre = transformPoint(toCanvas(), entity);
            traceCircle(ctx, centre, POINT_MARK.radius);
            traceCross(ctx, centre, POINT_MARK.reach);
          }),
        );
        break;
      case 'DIMENSION': {
        const picture = dimensionPicture(entity);
        const height = (DIMENSION_LABEL_MM / UNITS[this.drawing.unitName].toMM) * this.scale;
        paintDimensionLines(easel, picture, toCanvas(), { ...pen, pattern: undefined });
        this.paintDirectly(pen, () => drawDimensionLabel(ctx, picture.label, toCanvas(), height, pen));
        break;
      }
      default:
        if (!isPlainOutline(entity) || this.spanOf(part) < CLOSE_UP_SPAN) paintEntity(easel, part, pen);
        else {
          for (const points of closeUpOutlines(entity, toCanvas(), this.view))
            surface.stroke({ points, closed: false }, IDENTITY, pen);
        }
    }
  }

  /** In a 3D view only the anchor is projected, so that the text stays legible. */
  private paintText(text: TextEntity, toDrawing: Matrix, toCanvas: Matrix, pen: Pen): void {
    let matrix = toCanvas;
    if (this.is3D) {
      const [placed, shown] = [transformPoint(toDrawing, text), transformPoint(toCanvas, text)];
      const upright = scaling(this.scale, -this.scale);
      matrix = sequence(toDrawing, translation(-placed.x, -placed.y), upright, translation(shown.x, shown.y));
    }
    const sized = { ...text, height: positiveOr(text.height, DEFAULT_TEXT_HEIGHT) };
    this.surface.text(layOutText(sized, matrix, this.easel), pen);
  }

  /** For marks that the surface has no word for. What it still holds back goes first. */
  private paintDirectly(pen: Pen, draw: () => void): void {
    this.surface.finish();
    this.ctx.globalAlpha = pen.opacity;
    draw();
  }
}
