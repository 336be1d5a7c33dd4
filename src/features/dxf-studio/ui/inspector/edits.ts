/** The changes that the inspector's fields make, each as one undo step. */
import { positiveOr } from '#core/numbers';
import type { DXFEntity, EllipseEntity, HatchEntity, PolylineEntity } from '#engines/dxf';
import { sectionPattern } from '#engines/dxf/geometry/hatch-pattern';
import { SOLID_PATTERN } from '#engines/dxf/model/format';
import { moveDimensionPoint } from '../../geometry/dimension-points';
import { ownVertices, setPathClosed, type VertexEntity } from '../../geometry/path-vertices';
import { setTextHeight } from '../../geometry/transform-text';
import { moveVertex } from '../../query/grips';
import { editEntity } from '../../tools/entity-edits';
import { changeSelection } from '../selection-style';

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

/** Where a line's ends have heights of their own, those are what is saved, so they rise with it. */
function raiseTo(entity: DXFEntity, elevation: number): void {
  if (entity.type === 'LINE' && (entity.z1 || entity.z2)) {
    Object.assign(entity, { z1: elevation, z2: elevation + (entity.z2 ?? 0) - (entity.z1 ?? 0) });
  }
  Object.assign(entity, { elevation, z: elevation });
}

export const setSelectionElevation = (elevation: number): void =>
  changeSelection('Change Z Elevation', (entity) => raiseTo(entity, elevation));

export const setSelectionThickness = (thickness: number): void =>
  changeSelection('Change 3D Extrusion Thickness', (entity) => Object.assign(entity, { thickness }));

/** The axis vector and the ratio define an ellipse; its radii only follow from them. */
function rebuildAxis(ellipse: EllipseEntity): void {
  const rx = positiveOr(ellipse.rx, FALLBACK_RADII.rx);
  ellipse.mx = rx * Math.cos(ellipse.rotation);
  ellipse.my = rx * Math.sin(ellipse.rotation);
  ellipse.ratio = positiveOr(ellipse.ry, FALLBACK_RADII.ry) / rx;
}

/** A file cannot hold a size of zero or less, nor a scale of zero: it would be saved as something else than is shown. */
function isStorable(field: string, value: number): boolean {
  if (field === 'r' || field === 'height') return value > 0;
  return value !== 0 || !field.startsWith('scale');
}

export function setGeometryField(entity: DXFEntity, field: string, value: number): void {
  if (!isStorable(field, value)) return;
  editEntity(entity, `Edit ${entity.type} ${field}`, (drawing) => {
    if (entity.type === 'DIMENSION') {
      moveDimensionPoint(entity, 'text', { x: entity.textX, y: entity.textY, [field]: value }, drawing);
      return;
    }
    if (entity.type === 'TEXT' && field === 'height') setTextHeight(entity, value);
    else Object.assign(entity, { [field]: value });
    if (entity.type === 'ELLIPSE' && field in FALLBACK_RADII) rebuildAxis(entity);
  });
}

/** A solid fill, or the lines of a section. */
export const setHatchPattern = (hatch: HatchEntity, patternName: string): void =>
  editEntity(hatch, 'Change Hatch Pattern', ({ unitName }) => {
    const solid = patternName === SOLID_PATTERN;
    Object.assign(hatch, { solid, patternName, patternGroups: solid ? undefined : sectionPattern(unitName) });
  });

export const setClosed = (polyline: PolylineEntity, closed: boolean): void =>
  editEntity(polyline, 'Toggle Polyline Closed', () => setPathClosed(polyline, closed));

export function setVertex(entity: VertexEntity, index: number, axis: VertexAxis, value: number): void {
  const vertex = ownVertices(entity)[index];
  if (!vertex) return;
  const [x, y] = vertex;
  const to = axis === 0 ? { x: value, y } : { x, y: value };
  editEntity(entity, 'Edit Polyline Vertex', () => moveVertex(entity, index, to));
}
