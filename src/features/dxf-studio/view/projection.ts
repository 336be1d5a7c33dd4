/** The parallel projection of model space onto the canvas. */
import { type Point, toRadians } from '#core/geometry';
import { type Matrix, multiply, transformPoint } from '#core/matrix';
import type { ViewAngles } from '../document/state';

export interface Point3D extends Point {
  z: number;
}

export interface Camera extends ViewAngles {
  zoom: number;
  panX: number;
  panY: number;
}

export interface Projection {
  /** From the plane z = 0 to canvas pixels. */
  ground: Matrix;
  /** How far one unit of height moves a point on the canvas. */
  rise: Point;
}

/** Degrees. */
const PLAN_ANGLE = 1e-4;

export const isTurnedBy = ({ yaw, pitch, roll }: ViewAngles, degrees: number): boolean =>
  Math.max(Math.abs(yaw), Math.abs(pitch), Math.abs(roll)) > degrees;

function turn(u: number, v: number, degrees: number): [number, number] {
  const [cos, sin] = [Math.cos(toRadians(degrees)), Math.sin(toRadians(degrees))];
  return [u * cos - v * sin, u * sin + v * cos];
}

/** Yaw, then pitch, then roll. The z of the result is the depth toward the viewer. */
export function rotate3DDelta(offset: Point3D, { yaw, pitch, roll }: ViewAngles): Point3D {
  const [yawedX, yawedY] = turn(offset.x, offset.y, yaw);
  const [pitchedY, z] = turn(yawedY, offset.z, -pitch);
  const [x, y] = turn(yawedX, pitchedY, roll);
  return { x, y, z };
}

export function projectionOf(camera: Camera, pivot: Point, canvasHeight: number): Projection {
  const { zoom, panX, panY } = camera;
  const plan: Matrix = [zoom, 0, 0, -zoom, panX, canvasHeight - panY];
  if (!isTurnedBy(camera, PLAN_ANGLE)) return { ground: plan, rise: { x: 0, y: 0 } };
  const xAxis = rotate3DDelta({ x: 1, y: 0, z: 0 }, camera);
  const yAxis = rotate3DDelta({ x: 0, y: 1, z: 0 }, camera);
  const zAxis = rotate3DDelta({ x: 0, y: 0, z: 1 }, camera);
  const turned = rotate3DDelta({ x: pivot.x, y: pivot.y, z: 0 }, camera);
  return {
    ground: multiply(plan, [xAxis.x, xAxis.y, yAxis.x, yAxis.y, pivot.x - turned.x, pivot.y - turned.y]),
    rise: { x: zAxis.x * zoom, y: -zAxis.y * zoom },
  };
}

/** From the plane at height `z` to canvas pixels. */
export function planeAt({ ground, rise }: Projection, z: number): Matrix {
  if (z === 0) return ground;
  const [a, b, c, d, e, f] = ground;
  return [a, b, c, d, e + rise.x * z, f + rise.y * z];
}

export const project = (projection: Projection, point: Point, z = 0): Point =>
  transformPoint(planeAt(projection, z), point);
