/*
 * Writes the active drawing to a file as DXF or SVG, or the canvas as PNG. The DXF and SVG ways
 * first finish a part that is still open, then produce the whole text, and only then ask for a
 * place to save it. All three go through `write`, where a null path means that no file was
 * written, and success is announced only for a real path. The DXF and SVG functions return their
 * text in either case.
 */
import type { SaveFileRequest } from '#bridge/native';
import { baseName } from '#core/file-names';
import { encodeUtf8 } from '#core/text';
import {
  beginSaving,
  isLayerVisible,
  redactionCaveat,
  savedDrawingCaveat,
  writeDrawing,
} from '#features/dxf-workbench';
import { encodeCanvas } from '#platform/canvas';
import { addRecent } from '#platform/recent-files';
import { saveFile } from '#ui/save-file';
import { showToastWithCaveat } from '#ui/toast';
import { ensureActiveParser } from '../document/active-drawing';
import { announce, logCommand } from '../document/command-log';
import { StudioState } from '../document/state';
import { renderCanvas } from '../render/frame';
import { getEntityStrokeColor } from '../render/style';
import { finishOpenPart } from '../tools/dispatch';
import { canvasElements } from '../view/canvas';
import { suggestedName } from './names';
import { drawingToSVG } from './svg';

export const DXF_FILES = { name: 'AutoCAD DXF (.dxf)', extensions: ['dxf'] };
const SVG_FILES = { name: 'Scalable Vector Graphics (.svg)', extensions: ['svg'] };
const PNG_FILES = { name: 'PNG Image (.png)', extensions: ['png'] };

/** A failure goes into the command log as well as a notice. */
const write = (file: SaveFileRequest): Promise<string | null> => saveFile(file, { report: logCommand });

/** A path that is still being drawn is finished and saved too. Answers the DXF text, whether or not it was written. */
export async function saveModifiedDXFFile(): Promise<string | undefined> {
  const drawing = ensureActiveParser();
  if (!drawing) return undefined;
  // Comes before `beginSaving` and `writeDrawing`, so that the finished part is in the text and
  // belongs to the state being saved.
  finishOpenPart();
  // Taken before the text is made and before the wait for the dialog. The function it returns is
  // called only with a real path, so a cancelled save does not mark the drawing as saved.
  const markSaved = beginSaving(drawing);
  const text = writeDrawing(drawing);
  const path = await write({ name: suggestedName('_Edited.dxf'), bytes: encodeUtf8(text), filters: [DXF_FILES] });
  if (path !== null) {
    markSaved(path);
    // The path is remembered together with the slot that is active once the save has ended.
    addRecent(baseName(path), path, StudioState.activeSlot);
    const saved = `Saved AutoCAD DXF: ${path}`;
    announce(saved, saved, savedDrawingCaveat(drawing));
  }
  return text;
}

/** The whole model, whatever part of it is on screen. */
export async function exportDXFStudioSVG(): Promise<string> {
  const drawing = ensureActiveParser();
  if (!drawing) return '';
  finishOpenPart();
  // Has to follow `finishOpenPart`, or the bounds would not take in the part that was just added.
  drawing.recomputeBoundsAndCounts({ keepBoxes: true });
  // Background, visible layers, lineweights and colours come from the current settings of the
  // editor, so the export follows what the user has chosen to see.
  const svg = drawingToSVG(drawing, {
    background: StudioState.background,
    isLayerShown: isLayerVisible,
    showsLineweights: StudioState.showLineweights,
    colorOf: (style) => getEntityStrokeColor(style, drawing),
  });
  const path = await write({ name: suggestedName('.svg'), bytes: encodeUtf8(svg), filters: [SVG_FILES] });
  if (path !== null) showToastWithCaveat(`Exported CAD SVG: ${path}`, redactionCaveat());
  // Also returned when saving was cancelled; an empty string means that there was no drawing.
  return svg;
}

/** The canvas as it is shown. */
export async function exportDXFStudioPNG(): Promise<void> {
  // Draws at once instead of asking for a later frame, because `encodeCanvas` reads the pixels
  // right after this. No open part is finished here, so a path in progress stays in progress.
  renderCanvas();
  const name = suggestedName('_Modelspace.png');
  const path = await write({ name, bytes: await encodeCanvas(canvasElements().canvas), filters: [PNG_FILES] });
  if (path !== null) showToastWithCaveat(`Exported Modelspace PNG: ${path}`, redactionCaveat());
}
