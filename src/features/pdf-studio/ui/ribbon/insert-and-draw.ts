/*
 * Declares the Insert & Draw tab, a single group in which each entry is a toolButton, so a click
 * here concerns the tool in hand and not an immediate change to the document. Colour, width and
 * dash are not part of this data: the shared style group is appended to whichever tab is active.
 */
import { type StudioTab, toolButton } from './buttons';

/**
 * The key draw is used twice with different meanings, as the key of this tab and as the key of the
 * pen tool in the first entry. Renaming one does not call for renaming the other.
 */
export const insertAndDrawTab: StudioTab = {
  key: 'draw',
  label: 'Insert & Draw',
  phrase: 'eribInsert',
  icon: 'tabMarkup',
  title: 'Freehand Pen, Eraser, Boxes, Circles, Lines, Arrows, Polygons, Revision Clouds & Leader Callouts',
  groups: [
    {
      caption: 'Pen & Shapes',
      items: [
        toolButton('draw', { icon: 'pen', label: 'Pen', phrase: 'freehandPen', title: 'Freehand Pen (P)' }),
        toolButton('eraser', { icon: 'eraser', label: 'Eraser', phrase: 'eraser', title: 'Erase Markups (Z)' }),
        toolButton('rect', { icon: 'rect', label: 'Box', phrase: 'boxTool', title: 'Box (B)' }),
        toolButton('circle', { icon: 'circle', label: 'Circle', phrase: 'circleTool', title: 'Circle or Ellipse (O)' }),
        toolButton('line', { icon: 'line', label: 'Line', phrase: 'lineTool', title: 'Line (L)' }),
        toolButton('arrow', { icon: 'arrow', label: 'Arrow', phrase: 'arrowTool', title: 'Arrow (A)' }),
        toolButton('poly', {
          icon: 'polygon',
          label: 'Polygon',
          phrase: 'polygonTool',
          title: 'Polygon or Polyline (Y)',
        }),
        toolButton('cloud', { icon: 'revCloud', label: 'Cloud', phrase: 'revCloud', title: 'Revision Cloud (C)' }),
        toolButton('leader', {
          icon: 'leader',
          label: 'Callout',
          phrase: 'leaderCallout',
          title: 'Leader Callout (D)',
        }),
      ],
    },
  ],
};
