/*
 * Describes the ribbon groups for moving, copying and reshaping entities. The choice between tool
 * and action decides how an entry behaves: a tool becomes the active mode, stays lit and is turned
 * off by a second press, while an action fires its command once. No geometry is handled here; each
 * entry only names a tool id or a command, so a button and its behaviour are linked by that name
 * alone.
 */
import type { RibbonGroup } from '#ui/ribbon';
import { action, tool } from './buttons';

/**
 * The two arrays differ in kind: the polar one is a tool, the rectangular one a command that takes
 * its rows and columns from the fields on the annotate tab. Ids given to action get the prefix
 * dxf-st-, so 'array-rect' is found in the page as dxf-st-array-rect.
 */
export const modifyGroups = (): RibbonGroup[] => [
  {
    caption: 'Transform',
    items: [
      tool('move', 'move', 'Move', 'Move Selected Entities (M)', 'moveTool'),
      tool('copy', 'copy', 'Copy', 'Copy Selected Entities (CO)', 'copyTool'),
      tool('rotate', 'rotR', 'Rotate', 'Rotate Selected Entities (RO)', 'rotateTool'),
      tool('scale', 'scale', 'Scale', 'Scale Selected Entities (SC)', 'scaleTool'),
      tool('mirror', 'mirror', 'Mirror', 'Mirror Selected Entities Across Axis (MI)', 'mirrorTool'),
    ],
  },
  {
    caption: 'Modify & Construct',
    items: [
      tool('offset', 'offset', 'Offset', 'Offset Line, Polyline, Circle or Arc (O)', 'offsetTool'),
      tool('trim', 'trim', 'Trim', 'Trim Line or Polyline at Cutting Edges (TR)', 'trimTool'),
      tool('extend', 'extend', 'Extend', 'Extend Line to Boundary (EX)', 'extendTool'),
      tool('fillet', 'fillet', 'Fillet', 'Tangent-Arc Fillet Two Lines (F)', 'filletTool'),
      tool('chamfer', 'chamfer', 'Chamf', 'Bevel Chamfer Corner Between Two Lines (CHA)'),
      tool('break', 'breakLine', 'Break', 'Break / Split Line at Point (BR)'),
      action('join', 'dxfJoin', 'join', 'Join', 'Join Contiguous Lines & Polylines (J)'),
      action(
        'array-rect',
        'dxfArrayRect',
        'arrayRect',
        'Rect Array',
        'Create Rectangular Array of Selected Entities (AR)',
      ),
      tool('arraypolar', 'arrayPolar', 'Polar Array', 'Create Polar Circular Array Around Center Point (AP)'),
      action('overkill', 'dxfOverkill', 'overkill', 'Overkill', 'Remove Duplicate Overlapping Entities (OVERKILL)'),
      action(
        'explode',
        'dxfExplode',
        'explode',
        'Explode',
        'Explode Polyline or Block into Primitives (X)',
        'explodeTool',
      ),
      tool('break', 'trim', 'Break', 'Break / Split Line, Arc, or Circle at Clicked Point (BR)'),
      action('lengthen', 'dxfLengthen', 'extend', 'Lengthen', 'Lengthen Selected Lines or Arcs by Delta (LEN)'),
      action(
        'origin',
        'dxfOrigin',
        'fit',
        'To (0,0)',
        'Move Selection or Drawing Extents to CAD Origin (0,0) (ORIGIN)',
      ),
      action('area', 'dxfArea', 'measure', 'Area', 'Calculate Total Path Length, Enclosed Area & Span (AREA)'),
      tool('matchprop', 'matchProp', 'Match', 'Match Properties Across Entities (MA)', 'matchTool'),
      action('erase', 'dxfErase', 'trash', 'Erase', 'Erase / Delete Selected Entities (Del / E)', 'eraseTool'),
    ],
  },
];
