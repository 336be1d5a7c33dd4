import type { PDFPage } from '@cantoo/pdf-lib';
import { type Box, boxIntersection, normalizeDegrees, rectToBox } from '#core/geometry';
import { invert, type Matrix, multiply, scaling, transformPoint } from '#core/matrix';
import { numberOf } from './objects';

/**
 * A page as shown: its visible box turned by its Rotate, in points, origin top left, y down.
 * It is the renderer's viewport at scale 1, worked out from the writer's page.
 */
export interface PageFrame {
  /** Width and height as shown. */
  vw: number;
  vh: number;
  /** 0, 90, 180 or 270. Whatever is drawn turned by this angle in user space stands upright on screen. */
  R: number;
  /** Points per unit of user space: 1 except on oversize sheets. */
  userUnit: number;
  /** The visible part of the page, in user space. */
  box: Box;
  toUser: Matrix;
  toShown: Matrix;
  /** A point as shown, in user space. */
  f(vx: number, vy: number): [x: number, y: number];
}

/** What the renderer assumes for a page without a usable media box. */
const LETTER: Box = { minX: 0, minY: 0, maxX: 612, maxY: 792 };

const hasArea = (box: Box): boolean => box.maxX > box.minX && box.maxY > box.minY;

function usableBox(read: () => { x: number; y: number; width: number; height: number }): Box | undefined {
  try {
    const { x, y, width, height } = read();
    const box = rectToBox({ x, y, w: width, h: height });
    return hasArea(box) ? box : undefined;
  } catch {
    return undefined;
  }
}

function visibleBox(page: PDFPage): Box {
  const media = usableBox(() => page.getMediaBox()) ?? LETTER;
  const crop = usableBox(() => page.getCropBox()) ?? media;
  const common = boxIntersection(media, crop);
  return hasArea(common) ? common : media;
}

function quarterTurnOf({ node, doc: { context } }: PDFPage): number {
  const angle = numberOf(context.lookup(node.getInheritableAttribute(context.obj('Rotate'))));
  return angle % 90 === 0 ? normalizeDegrees(angle) : 0;
}

function userUnitOf(page: PDFPage): number {
  const unit = Number(page.node.lookup(page.doc.context.obj('UserUnit'))?.toString());
  return unit > 0 ? unit : 1;
}

function cornerMatrix({ minX, minY, maxX, maxY }: Box, rotation: number): Matrix {
  if (rotation === 90) return [0, 1, 1, 0, minX, minY];
  if (rotation === 180) return [-1, 0, 0, 1, maxX, minY];
  if (rotation === 270) return [0, -1, -1, 0, maxX, maxY];
  return [1, 0, 0, -1, minX, maxY];
}

export function v2u(page: PDFPage): PageFrame {
  const box = visibleBox(page);
  const R = quarterTurnOf(page);
  const userUnit = userUnitOf(page);
  const width = (box.maxX - box.minX) * userUnit;
  const height = (box.maxY - box.minY) * userUnit;
  const sideways = R % 180 !== 0;
  const toUser = multiply(cornerMatrix(box, R), scaling(1 / userUnit));
  return {
    vw: sideways ? height : width,
    vh: sideways ? width : height,
    R,
    userUnit,
    box,
    toUser,
    toShown: invert(toUser),
    f(vx, vy) {
      const { x, y } = transformPoint(toUser, { x: vx, y: vy });
      return [x, y];
    },
  };
}
