/*
 * Builds a blank sheet as DXF text, parses it, adds the built-in blocks and puts the result into
 * the active slot. Unsaved work in that slot delays the placing until the user has answered, while
 * the text is returned straight away.
 */
import { ACI, DXFParser, DXFWriter } from '#engines/dxf';
import {
  DXFState,
  drawingIn,
  hasWorkToLose,
  mayReplaceDXFSlots,
  placeDrawings,
  slotsReplacedBy,
} from '#features/dxf-workbench';
import { unitSystem } from '#ui/unit-system';
import { BLANK_SHEET } from '../view/viewport';
import { zoomExtents } from '../view/zoom';
import { ensureActiveParser } from './active-drawing';
import { ensureStandardBlocksOnParser } from './builtin-blocks';
import { announce } from './command-log';
import { refreshAllUI } from './events';
import { StudioState } from './state';

const FRAME_LAYER = 'BOARD_OUTLINE';

const LAYERS: [name: string, color: number, linetype?: string][] = [
  [FRAME_LAYER, ACI.WHITE],
  ['MOUNTING_HOLES', ACI.GREEN],
  ['CONNECTOR_CUTOUTS', ACI.RED],
  ['DIMENSIONS', ACI.MAGENTA],
  ['CENTERLINES', ACI.CYAN, 'CENTER'],
];

function blankSheetText(unit: string): string {
  const writer = new DXFWriter({ unit, scale: 1 });
  for (const layer of LAYERS) writer.addLayer(...layer);
  // Dividing by the writer's scale factor makes the frame 200 by 140 in the drawing's own unit, so
  // a sheet in mils is 200 mils wide, not 200 mm.
  writer.addRect(0, 0, BLANK_SHEET.width / writer.scaleFactor, BLANK_SHEET.height / writer.scaleFactor, FRAME_LAYER);
  return writer.toDXFString();
}

/** Puts a new sheet into the active slot and answers its text. Over unsaved work it comes only once the user agrees. */
export function createNewBlankDXF(unit = 'mm'): string {
  const text = blankSheetText(unit);
  const drawing = new DXFParser(text).parse();
  ensureStandardBlocksOnParser(drawing);
  // Read once, so the sheet goes to this slot even if another becomes active while the user is
  // being asked.
  const slot = StudioState.activeSlot;
  const contents = { [slot]: { drawing, name: `Blank_Drawing_Rev${slot}_${unit}.dxf` } };
  const place = (): void => {
    DXFState._isActiveDXFSession = true;
    placeDrawings(contents);
    StudioState.currentLayer = FRAME_LAYER;
    refreshAllUI();
    zoomExtents();
    const units = unit.toUpperCase();
    announce(
      `Initialized new AutoCAD DXF drawing in ${units} units.`,
      `Created new AutoCAD DXF sheet (${units}). Its frame is a polyline on ${FRAME_LAYER}: erase it to save only your part.`,
    );
  };
  const replaced = drawingIn(slot);
  if (!replaced || !hasWorkToLose(replaced)) place();
  else void mayReplaceDXFSlots(slotsReplacedBy(contents)).then((agreed) => agreed && place());
  // Returned even when the user has yet to answer or refuses, and written before the library
  // blocks were added.
  return text;
}

/** The active drawing, or a new sheet in the workstation's unit system when there is none. */
export function activeOrBlankDrawing(): DXFParser | null {
  // Reached only with both slots empty, so the sheet is placed without a question and the next
  // call finds it.
  if (!ensureActiveParser()) createNewBlankDXF(unitSystem() === 'english' ? 'mils' : 'mm');
  return ensureActiveParser();
}
