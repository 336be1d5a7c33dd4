/*
 * Defines a small library of symbols in millimetres and copies it into a drawing, scaled to that
 * drawing's unit. The shared definitions serve as templates for every drawing and must stay
 * unchanged.
 */
import { cloneEntity, type DXFBlock, type DXFEntity, type DXFParser, fromMillimetres, type Vertex } from '#engines/dxf';
import { scaleAbout } from '../geometry/motion';
import { ORIGIN } from '../geometry/points';
import { transformEntity } from '../geometry/transform';

/**
 * In DXF, block contents on layer 0 take on the layer of the insert that places them.
 */
const layer = '0';

const line = (x1: number, y1: number, x2: number, y2: number): DXFEntity => ({ type: 'LINE', layer, x1, y1, x2, y2 });

const circle = (cx: number, cy: number, r: number): DXFEntity => ({ type: 'CIRCLE', layer, cx, cy, r });

const label = (text: string, x: number, y: number, height: number): DXFEntity => ({
  type: 'TEXT',
  layer,
  text,
  x,
  y,
  height,
});

const polygon = (...corners: Vertex[]): DXFEntity => ({
  type: 'LWPOLYLINE',
  layer,
  closed: true,
  points: corners.map(([x, y]) => [x, y, 0]),
});

/**
 * `reach` is half the length of each arm: `cross(7)` runs from -7 to 7 on both axes.
 */
const cross = (reach: number): DXFEntity[] => [line(-reach, 0, reach, 0), line(0, -reach, 0, reach)];

/**
 * Heights of the leads on either side of the package, three a side, each running 2.5 from the
 * body's edge at 7 out to 9.5.
 */
const PIN_ROWS = [-4, 0, 4];

/** In millimetres. */
const CONTENTS: Record<string, DXFEntity[]> = {
  FIDUCIAL_TARGET: [circle(0, 0, 2.5), circle(0, 0, 5), ...cross(7)],
  M3_MOUNTING_HOLE: [
    circle(0, 0, 1.6),
    { ...circle(0, 0, 3.2), linetype: 'DASHED' },
    ...cross(4.2).map((arm) => ({ ...arm, linetype: 'CENTER' })),
  ],
  GND_EARTH_SYMBOL: [line(0, 0, 0, -4), line(-4, -4, 4, -4), line(-2.6, -5.8, 2.6, -5.8), line(-1.2, -7.6, 1.2, -7.6)],
  REV_DELTA_TAG: [polygon([0, 4.5], [-4, -2.5], [4, -2.5]), label('B', -1.2, -1.5, 2.5)],
  M4_TAPPED_HOLE: [
    { ...circle(0, 0, 2), thickness: 8 },
    { type: 'ARC', layer, cx: 0, cy: 0, r: 2.45, startAngle: 0, endAngle: 270 },
    ...cross(3.2),
  ],
  GDT_DATUM_A: [
    polygon([-3, 0], [3, 0], [0, 5]),
    line(0, 5, 0, 11),
    polygon([-4, 11], [4, 11], [4, 19], [-4, 19]),
    label('A', -1.8, 12.8, 4.2),
  ],
  IC_QFP_FOOTPRINT: [
    { ...polygon([-7, -7], [7, -7], [7, 7], [-7, 7]), thickness: 3.5 },
    circle(-4.8, 4.8, 0.8),
    ...PIN_ROWS.map((y) => line(-9.5, y, -7, y)),
    ...PIN_ROWS.map((y) => line(7, y, 9.5, y)),
  ],
};

export const BUILTIN_CAD_BLOCKS: Record<string, DXFBlock> = Object.fromEntries(
  Object.entries(CONTENTS).map(([name, entities]) => [name, { name, baseX: 0, baseY: 0, entities }]),
);

/** At their true size in the drawing's unit. A block of the same name that the drawing brings with it is left alone. */
export function ensureStandardBlocksOnParser(drawing: DXFParser): void {
  // For a drawing in inches the factor is 1 / 25.4, so the 1.6 radius of the M3 hole becomes about
  // 0.063.
  const toUnit = scaleAbout(ORIGIN, fromMillimetres(1, drawing.unitName));
  for (const block of Object.values(BUILTIN_CAD_BLOCKS)) {
    // This also makes repeated calls harmless, which matters because `ensureActiveParser` calls
    // here each time: blocks added earlier are not scaled again.
    if (drawing.blocks.has(block.name)) continue;
    // `transformEntity` works in place, so without clones each drawing would rescale the templates
    // for the next one.
    const entities = block.entities.map(cloneEntity);
    for (const entity of entities) transformEntity(entity, toUnit);
    // The spread gives each drawing a block object of its own. The undo copies keep their records
    // by block object and replace its `entities` on a restore, so a shared one would mix up two
    // drawings.
    drawing.addBlock({ ...block, entities });
  }
}
