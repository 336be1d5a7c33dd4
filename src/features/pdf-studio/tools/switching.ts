import { createEvent } from '#core/events';
import { refresh } from '../annotations/store';
import { standsForPageText } from '../annotations/types';
import { commitInlineEditor } from '../document/inline-editor';
import { currentDocument, hasDocument } from '../document/state';
import { reportError, st, statusLine } from '../document/status';
import { createBlankDocument } from '../pages/arranging';
import { givePointerTo, overlayCanvas, textLayer } from '../view/page-layers';
import { cursorOf, ERASER_MODES, isTextTool, type ToolId, traitsOf } from './catalog';
import { updateContextualToolDock } from './dock';
import {
  activeTool,
  dropPendingShapes,
  leavePendingShape,
  pointerState,
  saveToolSettings,
  styleFields,
  toolSettings,
  toolState,
} from './state';
import { syncRibbonFromSelectedAnn } from './styling';

/** The user has picked a tool, be it the one in hand: pickers open, hover boxes and the selection bar go. */
export const toolChosen = createEvent<ToolId>();

let lastHint: string | undefined;

function storeSettings(tool: ToolId): void {
  const { size, color, op, dash } = styleFields;
  if (!isTextTool(tool) && tool !== 'select' && tool !== 'hand') saveToolSettings(tool, { size });
  if (tool !== 'eraser') saveToolSettings(tool, { color, op, dash });
}

function loadSettings(tool: ToolId): void {
  const { size, color = styleFields.color, op = 100, dash = 'solid' } = { ...traitsOf(tool), ...toolSettings[tool] };
  styleFields.color = color;
  if (!isTextTool(tool)) styleFields.size = size;
  if (tool !== 'eraser') Object.assign(styleFields, { op, dash });
}

/** With the select tool the page's text takes the pointer, except over a markup; with every other, the overlay. */
export function routePointer(): void {
  overlayCanvas().style.cursor = cursorOf(activeTool());
  givePointerTo(activeTool() === 'select' ? textLayer() : overlayCanvas());
}

/** Brings the style fields, the dock and the pointer from the tool `left` over to the active one. */
export function followActiveTool(left: ToolId): void {
  storeSettings(left);
  loadSettings(activeTool());
  updateContextualToolDock(activeTool());
  routePointer();
}

async function startTypingOnBlankPage(): Promise<void> {
  await createBlankDocument();
  if (hasDocument()) st('Created blank A4 PDF — click anywhere on the page to start typing!');
}

/** A tool without a hint leaves the status line alone, unless that still says how another tool is used. */
function showHint(tool: ToolId): void {
  const hint = traitsOf(tool).hint?.(styleFields.size, ERASER_MODES[styleFields.eraserMode]);
  if (hint) st(hint);
  else if (statusLine.text() === lastHint) st('Ready');
  lastHint = hint;
}

export function setTool(tool: ToolId): void {
  commitInlineEditor();
  const left = activeTool();
  leavePendingShape();
  dropPendingShapes();
  Object.assign(toolState(), { tool, img: null, stamp: null });
  pointerState.eraserCur = null;
  const { sel } = currentDocument();
  if (sel && standsForPageText(sel)) currentDocument().sel = null;
  if (tool !== 'select') {
    Object.assign(currentDocument(), { sel: null, selC: null });
    getSelection()?.removeAllRanges();
  }
  followActiveTool(left);
  syncRibbonFromSelectedAnn(currentDocument().sel);
  toolChosen.emit(tool);
  refresh();

  if (tool === 'text' && !hasDocument()) startTypingOnBlankPage().catch(reportError);
  else showHint(tool);
}
