/*
 * Builds the rows that apply while DXF Studio is shown. The tool rows share one command, dxfTool,
 * and pass it the tool's name; the drafting aids share dxfToggleAid in the same way. Scope is
 * matched against the shown view, so a letter may repeat one from Compare: `a` draws an arc here
 * and aligns drawings there. A press ends in the row's `run`, which hands the command and the
 * description to `perform`.
 */
import { inDxfStudio, type ShortcutSpecItem } from './row';

/**
 * Order decides between rows with the same default: dxf_dim and dxf_dup both hold alt+d, and
 * dxf_dim answers because it stands first, while dxf_dup keeps ctrl+d as its alias. Aliases last
 * only until a row is rebound, so a new key for dxf_dup also ends ctrl+d.
 */
export const dxfStudioTools: readonly ShortcutSpecItem[] = [
  inDxfStudio('dxf_select', ['alt+v', 'v'], 'DXF Studio: Select / Vertex Grips Tool', ['dxfTool', 'select']),
  inDxfStudio('dxf_line', ['alt+l', 'l'], 'DXF Studio: Draw Line (LINE)', ['dxfTool', 'line']),
  inDxfStudio('dxf_polyline', ['alt+p', 'p'], 'DXF Studio: Draw Polyline (LWPOLYLINE)', ['dxfTool', 'polyline']),
  inDxfStudio('dxf_rect', ['alt+r', 'r'], 'DXF Studio: Draw Rectangle (RECT)', ['dxfTool', 'rect']),
  inDxfStudio('dxf_circle', ['alt+c', 'c'], 'DXF Studio: Draw Circle (CIRCLE)', ['dxfTool', 'circle']),
  inDxfStudio('dxf_arc', ['alt+a', 'a'], 'DXF Studio: Draw 3-Point Arc (ARC)', ['dxfTool', 'arc']),
  inDxfStudio('dxf_ellipse', ['alt+e', 'e'], 'DXF Studio: Draw Ellipse (ELLIPSE)', ['dxfTool', 'ellipse']),
  inDxfStudio('dxf_spline', ['alt+s', 's'], 'DXF Studio: Draw Smooth Spline (SPLINE)', ['dxfTool', 'spline']),
  inDxfStudio('dxf_text', ['alt+t', 't'], 'DXF Studio: Insert Text / MText (TEXT)', ['dxfTool', 'text']),
  inDxfStudio('dxf_dim', ['alt+d', 'd'], 'DXF Studio: Place Linear Dimension (DIM)', ['dxfTool', 'dim']),
  inDxfStudio('dxf_insert', ['alt+i', 'i'], 'DXF Studio: Insert Block Reference (INSERT)', ['dxfTool', 'insert']),
  inDxfStudio('dxf_move', ['alt+m', 'm'], 'DXF Studio: Move Selected Entities', ['dxfTool', 'move']),
  inDxfStudio('dxf_offset', ['alt+o', 'o'], 'DXF Studio: Offset Parallel Entity', ['dxfTool', 'offset']),
  inDxfStudio('dxf_fillet', ['alt+f', 'f'], 'DXF Studio: Fillet Corner / Arc', ['dxfTool', 'fillet']),
  inDxfStudio('dxf_explode', ['alt+x', 'x'], 'DXF Studio: Explode Polyline / Block', 'dxfExplode'),
  inDxfStudio('dxf_dup', ['alt+d', 'ctrl+d'], 'DXF Studio: Duplicate Selected Entities (+10, +10)', 'dxfDuplicate'),
  inDxfStudio('dxf_del', ['alt+delete', 'delete'], 'DXF Studio: Erase / Delete Selected Entities', 'dxfErase'),
  inDxfStudio('dxf_osnap', ['alt+f3', 'f3'], 'DXF Studio: Toggle Magnetic OSNAP', ['dxfToggleAid', 'osnap']),
  inDxfStudio('dxf_grid', ['alt+f7', 'f7'], 'DXF Studio: Toggle CAD Reference Grid', ['dxfToggleAid', 'grid']),
  inDxfStudio('dxf_ortho', ['alt+f8', 'f8'], 'DXF Studio: Toggle Ortho Lock (0°/90°)', ['dxfToggleAid', 'ortho']),
];
