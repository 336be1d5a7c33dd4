import { type Box, padBox } from '#core/geometry';
import { multiply, scaling } from '#core/matrix';
import { roundTo } from '#core/numbers';
import { BlockWalker, type DXFParser, type EntityStyle, type PlacedEntity, UNITS } from '#engines/dxf';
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
/** In drawing units or millimetres, whichever is finer: lines 0.6 inches wide would blot out a part. */
const STROKE_WIDTH = 0.6;
const Y_DOWN = scaling(1, -1);

function viewBoxOf(bounds: Box): string {
  const { minX, minY, maxX, maxY } = Object.values(bounds).every(Number.isFinite)
    ? padBox(bounds, MARGIN)
    : EMPTY_FRAME;
  return [minX, -maxY, maxX - minX, maxY - minY].map((value) => decimal(value)).join(' ');
}

function entityElements(drawing: DXFParser, { isLayerShown, colorOf }: SVGLook): string[] {
  const elements: string[] = [];
  const add = ({ entity, style }: Pick<PlacedEntity, 'entity' | 'style'>, toSheet = Y_DOWN): void => {
    for (const element of elementsOf(entity, toSheet, colorOf(style))) elements.push(element);
  };
  const walker = new BlockWalker(drawing, { isLayerShown, inheritLayerZero: true });
  for (const entity of drawing.entities) {
    if (entity.type === 'INSERT' || entity.type === 'DIMENSION') {
      walker.walk(entity, (part) => add(part, multiply(Y_DOWN, part.matrix)));
    } else if (isLayerShown(entity.layer)) {
      add({ entity, style: entity });
    }
  }
  return elements;
}

/** The model space in drawing units, framed by the drawing's bounds as they stand. */
export function drawingToSVG(drawing: DXFParser, look: SVGLook): string {
  const root = {
    xmlns: 'http://www.w3.org/2000/svg',
    viewBox: viewBoxOf(drawing.bounds),
    width: '100%',
    height: '100%',
    style: `background:${look.background}`,
  };
  const strokeWidth = roundTo(STROKE_WIDTH / Math.max(1, UNITS[drawing.unitName].toMM), 4);
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<svg ${attributeList(root)}>`,
    `  <g fill="none" stroke-width="${strokeWidth}" stroke-linecap="round" stroke-linejoin="round">`,
    ...entityElements(drawing, look).map((element) => `    ${element}`),
    '  </g>',
    '</svg>',
  ].join('\n');
}
