/** What is known about a drawing beyond its model: its text, and whether it still is what its file holds. */
import type { DXFLayer, DXFParser } from '#engines/dxf';

interface DrawingRecord {
  /** The DXF text of the model as it stands, with the layer switches it was read or written with. */
  text: { content: string; layerSwitches: string } | null;
  /** The number of the latest edit in it, or 0. No two edits share one, so the same number means the same content. */
  revision: number;
  savedRevision: number;
  /** The revision that the user has agreed to lose, or -1. */
  abandonedRevision: number;
}

const records = new WeakMap<DXFParser, DrawingRecord>();

export function recordOf(drawing: DXFParser): DrawingRecord {
  const record = records.get(drawing) ?? { text: null, revision: 0, savedRevision: 0, abandonedRevision: -1 };
  records.set(drawing, record);
  return record;
}

const layerSwitchesOf = (drawing: DXFParser): string =>
  JSON.stringify(
    [...drawing.layers.values()].map(({ name, visible, frozen, locked }) => [name, visible, frozen, locked]),
  );

export function rememberText(drawing: DXFParser, content: string): void {
  recordOf(drawing).text = { content, layerSwitches: layerSwitchesOf(drawing) };
}

function knownText(drawing: DXFParser): string | undefined {
  const { text } = recordOf(drawing);
  return text?.layerSwitches === layerSwitchesOf(drawing) ? text.content : undefined;
}

/** Writing measures the drawing anew, without the layers that are off; the sheet must not be fitted anew for that. */
export function writeDrawing(drawing: DXFParser, layers?: ReadonlyMap<string, DXFLayer>): string {
  const { bounds } = drawing;
  const written = drawing.toDXFString(layers);
  drawing.bounds = bounds;
  return written;
}

/** The file's own text while the drawing is unchanged; otherwise it is written from the model now. */
export function drawingText(drawing: DXFParser): string {
  const known = knownText(drawing);
  if (known !== undefined) return known;
  const written = writeDrawing(drawing);
  // The file's own text is kept through a mere layer switch: it is good again once that is switched back.
  if (!recordOf(drawing).text) rememberText(drawing, written);
  return written;
}

/** Whether reading `text` would give this very drawing again. */
export const isUneditedCopyOf = (drawing: DXFParser, text: string): boolean =>
  recordOf(drawing).revision === 0 && !isUnsaved(drawing) && knownText(drawing) === text;

export function isUnsaved(drawing: DXFParser | null): boolean {
  return drawing !== null && recordOf(drawing).revision !== recordOf(drawing).savedRevision;
}

/** For a drawing whose edits came along with its text. */
export function markUnsaved(drawing: DXFParser): void {
  recordOf(drawing).savedRevision = -1;
}

/** Whether neither was edited since it was read, both from the same text. */
export function isSameFile(a: DXFParser | null, b: DXFParser | null): boolean {
  const [fromA, fromB] = [a, b].map((drawing) => drawing && recordOf(drawing));
  return (
    fromA?.revision === 0 && fromB?.revision === 0 && fromA.text !== null && fromA.text.content === fromB.text?.content
  );
}

export const latestEditOf = (drawing: DXFParser): number => recordOf(drawing).revision;

/** For a drawing that has been put back to what it was at an earlier edit: if that was saved, so is this. */
export function markReturnedTo(drawing: DXFParser, edit: number): void {
  const record = recordOf(drawing);
  if (record.savedRevision === edit) record.savedRevision = record.revision;
}
