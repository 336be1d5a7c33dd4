import { withEnding } from '#core/file-names';
import { drawingName } from '#features/dxf-workbench';
import { StudioState } from '../document/state';

const DXF_ENDING = /\.dxf$/i;

export const activeFileName = (): string => drawingName(StudioState.activeSlot) || 'Drawing.dxf';

/** The active drawing's file name with another ending, such as "_Edited.dxf". */
export const suggestedName = (ending: string): string => withEnding(activeFileName().replace(DXF_ENDING, ''), ending);

export const pdfName = (): string => activeFileName().replace(DXF_ENDING, '.pdf');
