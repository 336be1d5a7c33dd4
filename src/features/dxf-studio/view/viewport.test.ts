/*
 * Checks that points keep their place between drawing and canvas in plan, turned and side-by-side
 * views, and that fitting, zooming and the view settings agree with that projection. A test loads
 * one or two single-line drawings, or keeps the blank sheet, sets the view, and compares the
 * result with values worked out by hand for a canvas of 900 by 600 pixels. The view lives in the
 * shared StudioState, so it is reset before each test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { Point } from '#core/geometry';
import { record } from '#engines/dxf/fixtures/dxf-text';
import { loadDrawing, resetEditor } from '../document/fixtures/editor';
import { StudioState } from '../document/state';
import { setViewAngles, setViewPreset, setVisualStyle } from './orientation';
import {
  canvasPointOf,
  pickPoint,
  pixelsPerUnit,
  project3DPoint,
  screenToWorld,
  slotAt,
  worldToScreen,
} from './viewport';
import { zoomBy, zoomExtents } from './zoom';

const near = ({ x, y }: Point) => ({ x: expect.closeTo(x, 6), y: expect.closeTo(y, 6) });

/**
 * The line joins opposite corners, so the drawing's bounds are exactly width by height. Unit code
 * 4 means millimetres and 1 means inches.
 */
const diagonal = (width: number, height: number, unitCode = 4) => ({
  header: `9=$INSUNITS 70=${unitCode}`,
  entities: [record('LINE', `10=0 20=0 11=${width} 21=${height}`)],
});

beforeEach(resetEditor);

describe('the projection', () => {
  it('maps the plan both ways', () => {
    Object.assign(StudioState, { zoom: 2, panX: 100, panY: 50 });
    expect(worldToScreen(10, 20, 600)).toEqual({ x: 120, y: 510 });
    expect(screenToWorld(120, 510, 600)).toEqual({ x: 10, y: 20 });
  });

  it('shows height as up and y as depth from the front, where a pick lands abreast of the pivot', () => {
    setViewPreset('front');
    expect(project3DPoint(100, 70, 1)).toMatchObject(near({ x: 450, y: 296 }));
    expect(project3DPoint(100, 71).depth).toBeCloseTo(-1);
    // The ground is edge-on here, so the pixel's height has no say and y stays at the pivot's 70.
    // At 4 pixels per unit, 40 pixels right of the centre make x 100 + 10.
    expect(pickPoint({ x: 490, y: 100 })).toEqual(near({ x: 110, y: 70 }));
  });

  it.each(['top', 'bottom', 'sw_iso', 'trimetric'])('picks the point that is shown in the view %s', (preset) => {
    setViewPreset(preset);
    expect(pickPoint(canvasPointOf({ x: 30, y: -12 }))).toEqual(near({ x: 30, y: -12 }));
  });

  it('picks in the half, and in the unit, of the drawing under the pointer', () => {
    loadDrawing('A', diagonal(254, 127));
    loadDrawing('B', diagonal(10, 5, 1));
    StudioState.viewMode = 'side';
    zoomExtents();
    const left = canvasPointOf({ x: 254, y: 127 }, 'A');
    // 10 by 5 inches equal 254 by 127 mm, so B's corner is shown exactly one half-width to the
    // right of A's.
    const right = { x: left.x + 450, y: left.y };
    expect([slotAt(left), slotAt(right)]).toEqual(['A', 'B']);
    expect(pickPoint(right, 'B')).toEqual(near({ x: 10, y: 5 }));
    expect(pixelsPerUnit('B') * 10).toBeCloseTo(450 - 2 * 48);
    zoomBy(3, right);
    expect(pickPoint(right, 'B')).toEqual(near({ x: 10, y: 5 }));
  });
});

// Height limits the first fit, since 504 / 140 is less than 804 / 200. The other two would give
// 5.04e6 and 8.04e-7, and are clamped to the zoom limits.
it.each([
  { width: 200, height: 140, zoom: (600 - 2 * 48) / 140 },
  { width: 1e-8, height: 1e-8, zoom: 1e6 },
  { width: 1e9, height: 1, zoom: 1e-6 },
])('fits and centres a drawing of $width by $height', ({ width, height, zoom }) => {
  loadDrawing('B', diagonal(width, height));
  zoomExtents();
  expect(StudioState).toMatchObject({ zoom, baseFitZoom: zoom });
  expect(worldToScreen(width / 2, height / 2)).toEqual(near({ x: 450, y: 300 }));
});

it('fits what only the other drawing has into a compare view', () => {
  loadDrawing('A', diagonal(400, 10));
  loadDrawing('B', diagonal(100, 10));
  StudioState.viewMode = 'overlay';
  zoomExtents();
  // The shared width of 400 gives a zoom of 804 / 400 = 2.01, which puts x = 400 at 450 + 200 *
  // 2.01 = 852.
  expect(worldToScreen(400, 5)).toEqual(near({ x: 900 - 48, y: 300 }));
});

it('lets the visual style follow the angles, and the angles the style', () => {
  expect(setViewPreset('iso')).toBe(false);
  setViewPreset('SW_ISO');
  expect(StudioState.visualStyle).toBe('3d_shaded');
  expect(StudioState.cmdHistory.at(-1)).toBe('View preset set to SW Isometric (3D) (Yaw=-45°, Pitch=54.7°).');
  setViewPreset('top');
  expect(StudioState.visualStyle).toBe('2d');
  setVisualStyle('3d_wire');
  expect(StudioState.viewPreset).toBe('sw_iso');
  setViewPreset('top');
  // A style chosen by name outlasts the return to plan, unlike the shading above that came with
  // the angles.
  expect(StudioState.visualStyle).toBe('3d_wire');
  // Yaw wraps by whole turns (-450 + 360), pitch stops at 180, and an angle that is not a number
  // becomes 0.
  expect(setViewAngles(-450, 200, Number.NaN)).toEqual({ yaw: -90, pitch: 180, roll: 0 });
  expect(setVisualStyle('solid')).toBe('2d');
});
