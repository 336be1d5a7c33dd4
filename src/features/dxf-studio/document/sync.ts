import type { DXFParser } from '#engines/dxf';
import { markDrawingEdited } from '#features/dxf-workbench';
import { getActiveParser } from './active-drawing';

/**
 * Ends every change of a drawing: brings bounds and counts up to date and marks it unsaved. Its DXF text and the
 * comparison are made again only when somebody asks. Each changed entity must have had `syncEntityRenderGeometry`.
 */
export function syncParserMutation(drawing: DXFParser | null = getActiveParser()): void {
  if (!drawing) return;
  drawing.recomputeBoundsAndCounts({ keepBoxes: true });
  markDrawingEdited(drawing);
}
