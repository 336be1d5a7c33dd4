/*
 * The help guide's text on the DXF view, held as plain data in two sections: one on opening,
 * saving and viewing drawings, one on drawing and editing them. A topic pairs a name and a text
 * with an optional command, given either as a bare name or as a tuple of name and argument, the
 * two forms the key table uses as well. Nothing is computed: the array is built once when the
 * module loads.
 */
import type { GuideSection } from '../section';

/**
 * Both sections have the same tab and view, so only the title tells them apart. Layers, Inspector
 * and Command line have no command, so whatever reads the topics must cope without one. Draw,
 * Select and Modify share dxfTool and differ just in its argument: 'line', 'select' and 'move'.
 */
export const DXF_STUDIO_SECTIONS: readonly GuideSection[] = [
  {
    tab: 'dxf',
    view: 'dxf',
    title: 'DXF Studio: drawings',
    topics: [
      {
        name: 'Open or start',
        text: 'Open one drawing to edit it or two to compare them, or start a blank sheet. Compare shows the same two drawings, with your edits.',
        command: 'dxfOpen',
      },
      {
        name: 'Save and export',
        text: 'Save writes DXF. The drawing also exports as SVG or PNG, and goes to PDF Studio as a vector PDF.',
        command: 'dxfSave',
      },
      {
        name: 'Zoom and orbit',
        text: 'The wheel zooms about the pointer and Extents fits the drawing. 2D / 3D Views & Orbit has the standard views.',
        command: 'dxfZoomExtents',
      },
      {
        name: 'Layers',
        text: 'The left dock switches layers on and off, freezes, locks and colours them. Nothing on a locked layer can be edited.',
      },
      {
        name: 'Inspector',
        text: 'The right dock edits the properties of the selection and lists the differences between the two drawings.',
      },
    ],
  },
  {
    tab: 'dxf',
    view: 'dxf',
    title: 'DXF Studio: drawing and editing',
    topics: [
      {
        name: 'Draw',
        text: 'Lines, polylines, rectangles, circles, arcs, ellipses, splines, hatches, text, dimensions and blocks. The prompt says which point is wanted next.',
        command: ['dxfTool', 'line'],
      },
      {
        name: 'Select and grips',
        text: 'Click an entity or drag a box round several. Drag a grip to move that one point.',
        command: ['dxfTool', 'select'],
      },
      {
        name: 'Modify',
        text: 'Move, copy, rotate, scale, mirror, offset, trim, extend, fillet, chamfer, array, join, break and explode.',
        command: ['dxfTool', 'move'],
      },
      {
        name: 'Object snap',
        text: 'Points snap to ends, middles, centres and crossings. Ortho and polar tracking hold the direction.',
        command: ['dxfToggleAid', 'osnap'],
      },
      {
        name: 'Command line',
        text: 'Type a command such as LINE, OFFSET or ZOOM EXTENTS, or the coordinates of the next point, and press Enter.',
      },
      { name: 'Undo', text: 'Takes back edits of entities and layers, step by step.', command: 'dxfUndo' },
    ],
  },
];
