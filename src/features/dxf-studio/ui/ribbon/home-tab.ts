/*
 * Describes the ribbon groups for file commands, for cursor and zoom, and for drawing. Entries
 * made with tool toggle a mode and light up while it is active; entries made with action run a
 * command and carry no lit state. The list holds descriptions, and the state is read later through
 * the functions inside them, so the groups needn't be rebuilt when the drawing changes.
 */
import type { RibbonGroup } from '#ui/ribbon';
import { StudioState } from '../../document/state';
import { action, iconOnly, tool } from './buttons';

export const homeGroups = (): RibbonGroup[] => [
  {
    caption: 'File',
    lines: 2,
    items: [
      action('blank', 'dxfNew', 'blank', 'New', 'Create New Blank AutoCAD DXF Sheet', 'newDxf'),
      action('open', 'dxfOpen', 'dxfIn', 'Open', 'Open AutoCAD .dxf File(s)', 'openDxf'),
      action('save', 'dxfSave', 'save', 'Save', 'Save Modified Drawing as Native AutoCAD .dxf (Ctrl+S)', 'saveDxf'),
      {
        ...iconOnly(action('undo', 'dxfUndo', 'undo', 'Undo', 'Undo Last CAD Action (Ctrl+Z)', 'undo')),
        // A function rather than a value, so the button follows the stack's current length. It is
        // added outside iconOnly, which copies the button and sets only its size and class.
        disabled: () => StudioState.undoStack.length === 0,
      },
      {
        ...iconOnly(action('redo', 'dxfRedo', 'redo', 'Redo', 'Redo CAD Action (Ctrl+Y)', 'redo')),
        // Checked apart from undo, since either stack can be empty while the other is not.
        disabled: () => StudioState.redoStack.length === 0,
      },
    ],
  },
  {
    caption: 'Cursor & Zoom',
    lines: 2,
    items: [
      tool('select', 'select', 'Select', 'Select Entities / Window / Crossing / Vertex Grips (V / Esc)', 'selectTool'),
      tool('pan', 'hand', 'Pan', 'Pan Modelspace (H)', 'panTool'),
      iconOnly(action('zi', 'dxfZoomIn', 'zoomin', 'Zoom In', 'Zoom In')),
      iconOnly(action('zo', 'dxfZoomOut', 'zoomout', 'Zoom Out', 'Zoom Out')),
      action('ze', 'dxfZoomExtents', 'fit', 'Extents', 'Zoom Extents (Fit Drawing)', 'extentsBtn'),
    ],
  },
  {
    caption: 'Draw 2D & 3D',
    items: [
      tool('line', 'line', 'Line', 'Draw Line Segment (L)', 'lineTool'),
      tool('polyline', 'polyline', 'Pline', 'Draw Multi-Vertex Polyline (PL)', 'polylineRun'),
      tool('rect', 'box', 'Rect', 'Draw Closed Rectangle (REC)', 'boxTool'),
      tool('polygon', 'polygon', 'Poly', 'Draw Regular N-Sided Polygon (POL)'),
      tool('circle', 'circle', 'Circle', 'Draw Center-Radius Circle (C)', 'circleTool'),
      tool('arc', 'arc', 'Arc', 'Draw 3-Point Arc (A)', 'arcTool'),
      tool('ellipse', 'ellipse', 'Ellipse', 'Draw Ellipse (EL)', 'ellipseTool'),
      tool('spline', 'spline', 'Spline', 'Draw Smooth Spline Curve (SPL)', 'splineTool'),
      tool('donut', 'donut', 'Donut', 'Draw Concentric Ring / Donut Pad (DO)'),
      tool('revcloud', 'cloud', 'Cloud', 'Draw Scalloped Revision Cloud (REVCLOUD)'),
      tool('xline', 'xline', 'XLine', 'Draw Construction XLine (XL)'),
      tool('box3d', 'cube3d', '3D Box', 'Draw 3D Extruded Box Solid (BOX)'),
    ],
  },
];
