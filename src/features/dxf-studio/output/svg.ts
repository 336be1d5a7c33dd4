import { type Box, clamp, padBox } from '#core/geometry';
import { multiply, scaling } from '#core/matrix';
import { BlockWalker, type DXFParser, type EntityStyle, type PlacedEntity, UNITS } from '#engines/dxf';
import { FONT_SIZE } from '#engines/dxf/text/lettering';
import { attributeList, decimal } from './svg-markup';
import { elementsOf } from './svg-shapes';

interface SVGLook {
  background: string;
  isLayerShown(layer: string): boolean;
  colorOf(style: EntityStyle): string;
}

/** In drawing units. */
const MARGIN = 10;
const EMPTY_FRAME: Box = { minX: -10, minY: -10, maxX: 210, maxY: 150 };
const STROKE_WIDTH = 0.6;
/** Shares of the drawing's longer side between which a line can be seen and does not blot out its neighbours. */
const STROKE_SHARE = { min: 1 / 2000, max: 1 / 500 };
/** Of a dimension's lettering, beside lines of the usual width. It grows and shrinks with them. */
const LABEL_HEIGHT = 2.8;
const Y_DOWN = scaling(1, -1);
/** Capitals keep their height in whichever font the viewer has. */
const LETTERING = `font-size-adjust:cap-height ${decimal(1 / FONT_SIZE)}`;

function viewBoxOf(bounds: Box): string {
  const { minX, minY, maxX, maxY } = Object.values(bounds).every(Number.isFinite)
    ? padBox(bounds, MARGIN)
    : EMPTY_FRAME;
  return [minX, -maxY, maxX - minX, maxY - minY].map((value) => decimal(value)).join(' ');
}

/** The usual width vanishes on a site plan, and covers a part that is drawn in inches or metres. */
function strokeWidthOf({ bounds, unitName }: DXFParser): number {
  const side = Math.max(bounds.maxX - bounds.minX, bounds.maxY - bounds.minY);
  if (!(side > 0 && Number.isFinite(side))) return STROKE_WIDTH;
  const widest = UNITS[unitName].toMM > 1 ? side * STROKE_SHARE.max : Infinity;
  return Number(clamp(STROKE_WIDTH, side * STROKE_SHARE.min, widest).toPrecision(2));
}

function entityElements(drawing: DXFParser, { isLayerShown, colorOf }: SVGLook): string[] {
  const elements: string[] = [];
  const labelHeight = LABEL_HEIGHT * (strokeWidthOf(drawing) / STROKE_WIDTH);
  const add = ({ entity, style, matrix }: PlacedEntity): void => {
    const toSheet = multiply(Y_DOWN, matrix);
    for (const element of elementsOf(entity, toSheet, colorOf(style), labelHeight)) elements.push(element);
  };
  const walker = new BlockWalker(drawing, { isLayerShown });
  for (const entity of drawing.entities) walker.walk(entity, add);
  return elements;
}

/** The model space in drawing units, framed by the drawing's bounds as they stand. */
export function drawingToSVG(drawing: DXFParser, look: SVGLook): string {
  const root = {
    xmlns: 'http://www.w3.org/2000/svg',
    viewBox: viewBoxOf(drawing.bounds),
    width: '100%',
    height: '100%',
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
