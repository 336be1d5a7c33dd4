/*
 * Composes the status bar's two texts from StudioState and the active drawing, without changing
 * either.
 */
import { fixed } from '#core/numbers';
import { getActiveParser } from '../document/active-drawing';
import { initialStudioState, StudioState } from '../document/state';

const STARTING_ZOOM = initialStudioState().zoom;
const MODE_LABELS = { overlay: 'Vector Overlay A↔B', side: 'Side-by-Side A|B' };

/**
 * In single view the slot is named, as in "Slot B"; the other modes take their text from
 * MODE_LABELS.
 */
export function drawingReadout(): string {
  const drawing = getActiveParser();
  if (!drawing) return 'Ready — Open or Create an AutoCAD DXF Drawing';
  const { viewMode, activeSlot, currentLayer, selectedIds } = StudioState;
  const mode = viewMode === 'single' ? `Slot ${activeSlot}` : MODE_LABELS[viewMode];
  return `${mode} · Layer: ${currentLayer} · Entities: ${drawing.entities.length} · Selected: ${selectedIds.size}`;
}

export function cursorReadout(): string {
  const { cursorWorld, snapPoint, zoom, baseFitZoom = STARTING_ZOOM } = StudioState;
  const unit = getActiveParser()?.unitName ?? 'mm';
  const position = `X: ${fixed(cursorWorld.x, 3)} ${unit}   Y: ${fixed(cursorWorld.y, 3)} ${unit}`;
  // Zoom is relative to the fitted one: 3 against a fit of 2 reads 150%. Tiny ratios still show
  // 1%, never 0%.
  const percent = Math.max(1, Math.round((zoom / baseFitZoom) * 100));
  return `${position}   Zoom: ${percent}%${snapPoint ? ` [OSNAP: ${snapPoint.type}]` : ''}`;
}
