/** How a change of the drawings or the settings is made known, and what goes stale with it. */
import type { DXFParser } from '#engines/dxf';
import { recordOf } from './drawing-record';
import { type DXFChange, dxfChanged } from './events';
import { type DXFSettings, DXFState } from './state';

export interface ChangeEffect {
  /** Only the look changed, such as a layer's colour, so the last comparison still holds. */
  keepsDiff?: boolean;
}

const DISPLAY_SETTINGS: ReadonlySet<string> = new Set(['highlightBoxMils', 'background', 'lineWidth', 'showGrid']);

export function announceChange(change: DXFChange, { keepsDiff = false }: ChangeEffect = {}): void {
  DXFState._studioDirty = true;
  if (change !== 'settings') DXFState._pdfDirty = true;
  if (!keepsDiff) DXFState.keptDiff = null;
  dxfChanged.emit(change);
}

/** Marks the drawing unsaved and its text stale, without telling anybody yet. */
export function countEdit(drawing: DXFParser): void {
  const record = recordOf(drawing);
  record.revision++;
  record.text = null;
  // Whoever has worked on the sample would not expect the next file to sweep it away.
  DXFState._isSampleDXF = false;
}

/** To be called after every edit of a drawing's model, once its bounds are up to date. Costs nothing by itself. */
export function markDrawingEdited(drawing: DXFParser, effect?: ChangeEffect): void {
  countEdit(drawing);
  announceChange('edit', effect);
}

/** Call before writing a drawing out, and what it answers once the file is written. A later edit stays unsaved. */
export function beginSaving(drawing: DXFParser): () => void {
  const record = recordOf(drawing);
  const { revision } = record;
  return () => {
    record.savedRevision = revision;
    dxfChanged.emit('saved');
  };
}

export function setDXFSettings(settings: Partial<DXFSettings>): void {
  Object.assign(DXFState, settings);
  announceChange('settings', { keepsDiff: Object.keys(settings).every((key) => DISPLAY_SETTINGS.has(key)) });
}
