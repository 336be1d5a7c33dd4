/*
 * Builds the entries of the drawing canvas's context menu from the studio's current state. The
 * list runs from the tool in progress, through the selection if there is one, to fixed drawing and
 * document commands. Most entries carry an action by name, or a name with its argument in an
 * array; the layer lock carries a function instead. Because `canvasMenu` reads the state on each
 * call, labels and disabled flags hold for the moment the menu is built.
 */
import { applyLayerStateToParsers, isLayerLocked } from '#features/dxf-workbench';
import type { MenuEntry } from '#ui/menu';
import { getActiveParser } from '../document/active-drawing';
import { selectedEntities } from '../document/selection';
import { StudioState } from '../document/state';
import { activeTool } from '../tools/catalog';
import { canRewind, hasPendingWork } from '../tools/save-points';

function toolEntries(): MenuEntry[] {
  const { activeTool: id, lastTool, tempPoints } = StudioState;
  const isSelecting = id === 'select';
  // The select tool alone does not mean idle: pending work keeps Done and Cancel enabled even
  // then.
  const isIdle = isSelecting && !hasPendingWork();
  // Offered only when the active tool has a `finish` and at least two points are down. The `true`
  // is what sets it apart from the plain Done entry.
  const closeLoop: MenuEntry[] = [{ l: 'Done (Close Loop)', ic: 'box', a: ['dxfToolDone', true] }];
  return [
    { h: isSelecting ? 'CAD Options' : `Active Tool: ${id.toUpperCase()}` },
    { l: 'Done', ic: 'check', a: 'dxfToolDone', dis: isIdle },
    ...(activeTool().finish && tempPoints.length >= 2 ? closeLoop : []),
    { l: 'Rewind', ic: 'undo', a: 'dxfToolRewind', dis: !canRewind() },
    { l: 'Cancel', ic: 'x', a: 'dxfToolCancel', dis: isIdle },
    isSelecting
      ? { l: `Repeat ${lastTool.toUpperCase()}`, ic: 'cadDxf', a: ['dxfTool', lastTool] }
      : { l: 'Turn Off Tool', ic: 'select', a: 'dxfToolOff' },
    '-',
  ];
}

function selectionEntries(): MenuEntry[] {
  const drawing = getActiveParser();
  const selection = selectedEntities();
  if (!drawing || selection.length === 0) return [];
  // The first selected entity stands for the whole selection: its layer gives both the lock state
  // and the name on the lock entry. Copy and Duplicate stay enabled on a locked layer, since they
  // leave the originals as they are.
  const [{ layer }] = selection;
  const locked = isLayerLocked(layer);
  return [
    { h: `Selected (${selection.length} CAD ${selection.length === 1 ? 'Entity' : 'Entities'})` },
    { l: 'Move Selected', ic: 'move', a: ['dxfTool', 'move'], dis: locked },
    { l: 'Copy Selected', ic: 'copy', a: ['dxfTool', 'copy'] },
    { l: 'Duplicate (+10, +10)', ic: 'copy', a: 'dxfDuplicate' },
    { l: 'Rotate 90° CCW', ic: 'rotL', a: 'dxfRotate90', dis: locked },
    { l: 'Mirror Horizontal', ic: 'mirror', a: 'dxfMirrorHorizontal', dis: locked },
    { l: 'Explode into Primitives', ic: 'explode', a: 'dxfExplode', dis: locked },
    {
      l: `${locked ? 'Unlock' : 'Lock'} Layer "${layer}"`,
      ic: locked ? 'unlock' : 'lock',
      // The closure keeps the layer and lock state read when the menu was built, so the click does
      // what the label says.
      a: () => applyLayerStateToParsers(layer, { locked: !locked }),
    },
    { l: 'Erase / Delete Selected', ic: 'trash', a: 'dxfErase', dis: locked },
    '-',
  ];
}

const DRAWING_ENTRIES: readonly MenuEntry[] = [
  { h: 'Draw & Modify' },
  { l: 'Draw Line', ic: 'line', a: ['dxfTool', 'line'] },
  { l: 'Draw Polyline', ic: 'polyline', a: ['dxfTool', 'polyline'] },
  { l: 'Draw Circle', ic: 'circle', a: ['dxfTool', 'circle'] },
  { l: 'Offset Entity', ic: 'offset', a: ['dxfTool', 'offset'] },
  { l: 'Trim Entity', ic: 'trim', a: ['dxfTool', 'trim'] },
  { l: 'Fillet Corner', ic: 'fillet', a: ['dxfTool', 'fillet'] },
  '-',
];

const DOCUMENT_ENTRIES: readonly MenuEntry[] = [
  { h: 'Layers, Compare & Export' },
  { l: 'Pre-Compare DXF Layer Selector...', ic: 'tabCompare', a: 'showDXFPreCompareModal' },
  { l: 'World View', ic: 'globe', a: 'toggleWorldView' },
  { l: 'Zoom Extents', ic: 'fit', a: 'dxfZoomExtents' },
  { l: 'Save Modified AutoCAD .dxf', ic: 'save', a: 'dxfSave' },
  { l: 'Export Vector SVG (.svg)', ic: 'dxfOut', a: 'dxfExportSVG' },
  { l: 'Send to PDF Studio', ic: 'pdfStudio', a: 'dxfSendToPDFStudio' },
];

export const canvasMenu = (): MenuEntry[] => [
  ...toolEntries(),
  ...selectionEntries(),
  ...DRAWING_ENTRIES,
  ...DOCUMENT_ENTRIES,
];
