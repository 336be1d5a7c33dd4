/** How a change of the drawings or the settings is made known, and what goes stale with it. */
import { baseName } from '#core/file-names';
import { SLOTS } from '#core/slots';
import type { DXFParser } from '#engines/dxf';
import { isUnsaved, recordOf } from './drawing-record';
import { type DXFChange, dxfChanged } from './events';
import { type DXFSettings, DXFState, drawingIn } from './state';

export interface ChangeEffect {
  /** Only the look changed, such as a layer's colour, so the last comparison still holds. */
  keepsDiff?: boolean;
}

const DISPLAY_SETTINGS: ReadonlySet<string> = new Set(['highlightBoxMils', 'background', 'lineWidth', 'showGrid']);

export function announceChange(change: DXFChange, { keepsDiff = false }: ChangeEffect = {}): void {
  if (change !== 'settings') DXFState._pdfDirty = true;
  if (!keepsDiff) DXFState.keptDiff = null;
  dxfChanged.emit(change);
}

let latestEdit = 0;

/** Marks the drawing unsaved and its text stale, without telling anybody yet. */
export function countEdit(drawing: DXFParser): void {
  const record = recordOf(drawing);
  record.revision = ++latestEdit;
  record.text = null;
  // Whoever has worked on the sample would not expect the next file to sweep it away.
  DXFState._isSampleDXF = false;
}

/** To be called after every edit of a drawing's model, once its bounds are up to date. Costs nothing by itself. */
export function markDrawingEdited(drawing: DXFParser, effect?: ChangeEffect): void {
  countEdit(drawing);
  announceChange('edit', effect);
}

/**
 * Call before writing a drawing out, and what it answers once the file is written. A later edit stays unsaved. An edited
 * drawing goes by the name of the file that holds it; a copy of one that was not changes nothing.
 */
export function beginSaving(drawing: DXFParser): (path: string) => void {
  const record = recordOf(drawing);
  const { revision } = record;
  return (path) => {
    if (isUnsaved(drawing)) {
      for (const slot of SLOTS) if (drawingIn(slot) === drawing) DXFState[`name${slot}`] = baseName(path);
    }
    record.savedRevision = revision;
    dxfChanged.emit('saved');
  };
}

export function setDXFSettings(settings: Partial<DXFSettings>): void {
  Object.assign(DXFState, settings);
  announceChange('settings', { keepsDiff: Object.keys(settings).every((key) => DISPLAY_SETTINGS.has(key)) });
}
