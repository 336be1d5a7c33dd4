import { type Box, boxOfPoints, clamp, toRadians } from '#core/geometry';
import { rotation, scaling, sequence } from '#core/matrix';
import type { ApertureDef, ApertureUse, DrawCommand, FlashCommand, GerberCommand } from '../formats/gerber/types';
import { arcBox, arcOf } from './arc';
import { shiftBox } from './bounds';
import { macroShape } from './macro-shape';
import {
  disc,
  MAX_POLYGON_SIDES,
  ORIGIN,
  polygon,
  rectangleCorners,
  regularCorners,
  type Shape,
  type ShapePart,
  shapeOf,
  sweepPart,
  transformShape,
} from './shape';

const DEFAULT_POLYGON_SIDES = 6;

const isStandard = (aperture: ApertureDef, type: ApertureDef['type']): boolean =>
  aperture.type === type && aperture.macroName === null;

export const isRound = (aperture: ApertureDef): boolean => isStandard(aperture, 'C');

/** The second parameter of a standard circle or polygon is a hole or a vertex count, not a size. */
export const secondSize = (aperture: ApertureDef): number | undefined =>
  isRound(aperture) || isStandard(aperture, 'P') ? undefined : aperture.params[1];

export const sideCount = (stated: number): number =>
  clamp(Math.trunc(stated) || DEFAULT_POLYGON_SIDES, 3, MAX_POLYGON_SIDES);

/** 0 for anything but a standard polygon. */
export const polygonSides = (aperture: ApertureDef): number =>
  isStandard(aperture, 'P') ? sideCount(aperture.params[1]) : 0;

function obround(width: number, height: number): ShapePart {
  const radius = Math.min(width, height) / 2;
  const end = { x: width / 2 - radius, y: height / 2 - radius };
  if (width === height) return disc(ORIGIN, radius);
  return { exposure: true, points: [{ x: -end.x, y: -end.y }, end], radius };
}

/** Also stands in for a macro that the file never defined, by its guessed type. */
function standardBody(aperture: ApertureDef): ShapePart {
  const width = Math.abs(aperture.params[0]);
  const height = Math.abs(secondSize(aperture) ?? width);
  const sides = polygonSides(aperture);
  if (sides > 0) return polygon(regularCorners(ORIGIN, width / 2, sides, toRadians(aperture.rotDeg)));
  if (aperture.type === 'R') return polygon(rectangleCorners(ORIGIN, width, height));
  return aperture.type === 'O' ? obround(width, height) : disc(ORIGIN, width / 2);
}

const ownShapes = new WeakMap<ApertureDef, Shape>();
const loadedShapes = new WeakMap<ApertureDef, Map<string, Shape>>();

/** In file units, as defined. */
export function apertureShape(aperture: ApertureDef): Shape {
  let shape = ownShapes.get(aperture);
  if (!shape) {
    shape = aperture.macroPrimitives
      ? macroShape(aperture.macroPrimitives)
      : shapeOf([standardBody(aperture), disc(ORIGIN, aperture.holeDia / 2, false)]);
    ownShapes.set(aperture, shape);
  }
  return shape;
}

/**
 * The aperture as a command uses it: mirrored, then turned and scaled. Equal uses get the same object, so callers may
 * key their own work on it.
 */
export function loadedShape({ apertureDef, scale, rotDeg, mirror }: ApertureUse): Shape {
  if (scale === 1 && rotDeg === 0 && mirror === 'N') return apertureShape(apertureDef);
  const byLoad = loadedShapes.get(apertureDef) ?? new Map<string, Shape>();
  const load = `${scale} ${rotDeg} ${mirror}`;
  let shape = byLoad.get(load);
  if (!shape) {
    const flip = scaling(mirror.includes('X') ? -1 : 1, mirror.includes('Y') ? -1 : 1);
    shape = transformShape(apertureShape(apertureDef), sequence(flip, rotation(rotDeg), scaling(scale)));
    loadedShapes.set(apertureDef, byLoad.set(load, shape));
  }
  return shape;
}

/** The width of the round pen that stands for a draw's aperture. */
export function penWidth({ apertureDef, scale }: ApertureUse): number {
  const [width] = apertureDef.params;
  return scale * (apertureDef.type === 'R' ? Math.min(width, apertureDef.params[1] ?? width) : width);
}

/** The area of a straight draw with a rectangle or the like; nothing when a round pen draws it. */
export function sweptArea(draw: DrawCommand): ShapePart | undefined {
  if (isRound(draw.apertureDef) || arcOf(draw)) return undefined;
  const exposed = loadedShape(draw).parts.filter((part) => part.exposure);
  if (exposed.length !== 1) return undefined;
  return sweepPart(exposed[0], { x: draw.x1, y: draw.y1 }, { x: draw.x2, y: draw.y2 });
}

const flashBox = (flash: FlashCommand): Box => shiftBox(loadedShape(flash).box, flash.x, flash.y);

function drawBox(draw: DrawCommand): Box {
  const arc = arcOf(draw);
  const path = arc && arcBox(arc);
  const pen = loadedShape(draw).box;
  return {
    minX: pen.minX + (path?.minX ?? Math.min(draw.x1, draw.x2)),
    minY: pen.minY + (path?.minY ?? Math.min(draw.y1, draw.y2)),
    maxX: pen.maxX + (path?.maxX ?? Math.max(draw.x1, draw.x2)),
    maxY: pen.maxY + (path?.maxY ?? Math.max(draw.y1, draw.y2)),
  };
}

/** Exactly what a command covers, in file units. */
export function commandBox(command: GerberCommand): Box {
  if (command.op === 'REGION') return boxOfPoints(command.contours.flat());
  return command.op === 'FLASH' ? flashBox(command) : drawBox(command);
}
