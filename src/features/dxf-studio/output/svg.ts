import { type Box, boxSpan, clamp, padBox } from '#core/geometry';
import { multiply, scaling } from '#core/matrix';
import { parseDecimal, positiveOr } from '#core/numbers';
import { BlockWalker, type DXFParser, type EntityStyle, fromMillimetres, type PlacedEntity, UNITS } from '#engines/dxf';
import { effectiveLinetype, plottedWidth } from '#engines/dxf/render/style';
import { FONT_SIZE } from '#engines/dxf/text/lettering';
import { linetypeNamed } from '#engines/dxf/write/tables';
import { attributeList, decimal } from './svg-markup';
import { elementsOf } from './svg-shapes';

interface SVGLook {
  background: string;
  isLayerShown(layer: string): boolean;
  colorOf(style: EntityStyle): string;
  /** Otherwise all lines are of the usual width. */
  showsLineweights: boolean;
}

/** As a share of the drawing's longer side. */
const MARGIN = 0.05;
const EMPTY_FRAME: Box = { minX: -10, minY: -10, maxX: 210, maxY: 150 };
/** Millimetres. */
const USUAL_WIDTH = 0.25;
/** Shares of the drawing's longer side between which a usual line can be seen and does not blot out its neighbours. */
const STROKE_SHARE = { min: 1 / 2000, max: 1 / 500 };
/** Of a dimension's lettering, in millimetres and as shares of the longer side. */
const LABEL_HEIGHT = 2.8;
const LABEL_SHARE = { min: 1 / 430, max: 1 / 30 };
/** Millimetres. Larger drawings fill the window instead, since no viewer could show them at their true size. */
const LARGEST_SHEET = 10_000;
const Y_DOWN = scaling(1, -1);
/** Capitals keep their height in whichever font the viewer has. */
const LETTERING = `font-size-adjust:cap-height ${decimal(1 / FONT_SIZE)}`;

function frameOf({ bounds, unitName }: DXFParser) {
  const { minX, minY, maxX, maxY } = Object.values(bounds).every(Number.isFinite)
    ? padBox(bounds, MARGIN * boxSpan(bounds))
    : EMPTY_FRAME;
  const size = [maxX - minX, maxY - minY];
  const [width, height] = size.map((side) => side * UNITS[unitName].toMM);
  const isShowable = Math.max(width, height) <= LARGEST_SHEET;
  return {
    viewBox: [minX, -maxY, ...size].map((value) => decimal(value)).join(' '),
    width: isShowable ? `${decimal(width)}mm` : '100%',
    height: isShowable ? `${decimal(height)}mm` : '100%',
  };
}

/** In drawing units: so many millimetres where that suits the drawing, else the nearest of these shares of its longer side. */
function suited(millimetres: number, { bounds, unitName }: DXFParser, { min, max }: typeof STROKE_SHARE): number {
  const side = boxSpan(bounds);
  const length = fromMillimetres(millimetres, unitName);
  return side > 0 && Number.isFinite(side) ? clamp(length, side * min, side * max) : length;
}

/** In drawing units. */
const strokeWidthOf = (drawing: DXFParser, millimetres = USUAL_WIDTH): number => {
  const usual = suited(USUAL_WIDTH, drawing, STROKE_SHARE);
  return Number(((usual * millimetres) / USUAL_WIDTH).toPrecision(2));
};

/** In drawing units; nothing for a solid line. */
function dashesOf(style: EntityStyle, drawing: DXFParser): string | undefined {
  const { header, linetypes, unitName } = drawing;
  const name = effectiveLinetype(style, drawing.layers.get(style.layer));
  const { pattern } = linetypeNamed(name, { header, linetypes, unitCode: UNITS[unitName].code });
  const scale = positiveOr(parseDecimal(header.get('$LTSCALE') ?? ''), 1) * (style.linetypeScale ?? 1);
  return pattern.length > 0 ? pattern.map((length) => decimal(Math.abs(length) * scale)).join(' ') : undefined;
}

function entityElements(drawing: DXFParser, { isLayerShown, colorOf, showsLineweights }: SVGLook): string[] {
  const elements: string[] = [];
  const labelHeight = suited(LABEL_HEIGHT, drawing, LABEL_SHARE);
  const usualWidth = strokeWidthOf(drawing);
  const add = ({ entity, style, matrix }: PlacedEntity): void => {
    const toSheet = multiply(Y_DOWN, matrix);
    const width = showsLineweights
      ? strokeWidthOf(drawing, plottedWidth(style, drawing.layers.get(style.layer)))
      : usualWidth;
    const dashes = entity.type === 'HATCH' ? undefined : dashesOf(style, drawing);
    const pen = attributeList({
      'stroke-width': width === usualWidth ? undefined : String(width),
      'stroke-dasharray': dashes,
    });
    const drawn = elementsOf(entity, toSheet, colorOf(style), labelHeight);
    if (pen && drawn.length > 0) elements.push(`<g ${pen}>${drawn.join('')}</g>`);
    else for (const element of drawn) elements.push(element);
  };
  const walker = new BlockWalker(drawing, { isLayerShown });
  for (const entity of drawing.entities) walker.walk(entity, add);
  return elements;
}

/** The model space at its true size, framed by the drawing's bounds as they stand. */
export function drawingToSVG(drawing: DXFParser, look: SVGLook): string {
  const root = {
    xmlns: 'http://www.w3.org/2000/svg',
    ...frameOf(drawing),
    style: `background:${look.background};${LETTERING}`,
  };
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<svg ${attributeList(root)}>`,
    `  <g fill="none" stroke-width="${strokeWidthOf(drawing)}" stroke-linecap="round" stroke-linejoin="round">`,
    ...entityElements(drawing, look).map((element) => `    ${element}`),
    '  </g>',
    '</svg>',
  ].join('\n');
}
