/** The changes that the inspector's fields make, each as one undo step. */
import { positiveOr } from '#core/numbers';
import {
  type DXFEntity,
  type DXFParser,
  type EllipseEntity,
  type EntityOf,
  type HatchEntity,
  type PolylineEntity,
  syncEntityRenderGeometry,
} from '#engines/dxf';
import { edit } from '../../document/edit';
import { dropSupersededBlocks, setDimensionText } from '../../geometry/dimension';
import { moveDimensionPoint } from '../../geometry/dimension-points';
import { changeSelection } from '../selection-style';

export type VertexEntity = EntityOf<'LWPOLYLINE' | 'SPLINE' | 'HATCH' | 'SOLID'>;

/** 0 is x, 1 is y. */
export type VertexAxis = 0 | 1;

/** Stand in for an ellipse radius that is zero or negative. */
const FALLBACK_RADII = { rx: 0.1, ry: 0.05 };

export const moveSelectionToLayer = (layer: string): void =>
  changeSelection(
    'Change Entity Layer',
    (entity) => Object.assign(entity, { layer }),
    (count) => `Moved ${count} entity(s) to layer "${layer}".`,
  );

export const setSelectionElevation = (elevation: number): void =>
  changeSelection('Change Z Elevation', (entity) => Object.assign(entity, { elevation, z: elevation }));

export const setSelectionThickness = (thickness: number): void =>
  changeSelection('Change 3D Extrusion Thickness', (entity) => Object.assign(entity, { thickness }));

function reshape(entity: DXFEntity, label: string, change: (drawing: DXFParser) => void): void {
  edit({
    label,
    change(drawing) {
      change(drawing);
      syncEntityRenderGeometry(entity);
      dropSupersededBlocks(drawing);
    },
  });
}

/** The axis vector and the ratio define an ellipse; its radii only follow from them. */
function rebuildAxis(ellipse: EllipseEntity): void {
  const rx = positiveOr(ellipse.rx, FALLBACK_RADII.rx);
  ellipse.mx = rx * Math.cos(ellipse.rotation);
  ellipse.my = rx * Math.sin(ellipse.rotation);
  ellipse.ratio = positiveOr(ellipse.ry, FALLBACK_RADII.ry) / rx;
}

export function setGeometryField(entity: DXFEntity, field: string, value: number): void {
  reshape(entity, `Edit ${entity.type} ${field}`, (drawing) => {
    if (entity.type === 'DIMENSION') {
      moveDimensionPoint(entity, 'text', { x: entity.textX, y: entity.textY, [field]: value }, drawing);
      return;
    }
    Object.assign(entity, { [field]: value });
    if (entity.type === 'ELLIPSE' && field in FALLBACK_RADII) rebuildAxis(entity);
  });
}

export function setText(entity: EntityOf<'TEXT' | 'DIMENSION'>, text: string): void {
  reshape(entity, `Edit ${entity.type} Text`, (drawing) => {
    if (entity.type === 'DIMENSION') setDimensionText(entity, text, drawing);
    else entity.text = text;
  });
}

export const setClosed = (polyline: PolylineEntity, closed: boolean): void =>
  reshape(polyline, 'Toggle Polyline Closed', () => Object.assign(polyline, { closed }));

/** A loop that ends where it began stays closed. */
function setHatchVertex(
  { loops: [loop = []], points }: HatchEntity,
  index: number,
  axis: VertexAxis,
  value: number,
): void {
  const last = loop.length - 1;
  const isClosed = last > 0 && loop[0][0] === loop[last][0] && loop[0][1] === loop[last][1];
  for (const moved of isClosed && (index === 0 || index === last) ? [0, last] : [index]) {
    for (const vertices of [loop, points]) if (vertices[moved]) vertices[moved][axis] = value;
  }
}

export function setVertex(entity: VertexEntity, index: number, axis: VertexAxis, value: number): void {
  if (!entity.points[index]) return;
  reshape(entity, 'Edit Polyline Vertex', () => {
    if (entity.type === 'HATCH') setHatchVertex(entity, index, axis, value);
    else entity.points[index][axis] = value;
    if (entity.type === 'LWPOLYLINE' && entity.points3D?.[index]) entity.points3D[index][axis] = value;
  });
}
