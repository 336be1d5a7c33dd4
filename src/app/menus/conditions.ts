/** What the rows of the menus are disabled by. */
import { hasDocument as hasCompareDocument, hasPair } from '#features/compare';
import { loadedDrawings } from '#features/dxf-workbench';
import { hasDocument as hasStudioDocument } from '#features/pdf-studio';
import { currentView, type ViewName } from '#ui/views';

export const noSheet = (): boolean => !hasCompareDocument();
export const noPair = (): boolean => !hasPair();
export const noPdf = (): boolean => !hasStudioDocument();
export const noDrawing = (): boolean => loadedDrawings().length === 0;

const IS_EMPTY: Record<ViewName, () => boolean> = { compare: noSheet, edit: noPdf, dxf: noDrawing };

export const viewIsEmpty = (): boolean => IS_EMPTY[currentView()]();

/** For a row that PDF Studio runs itself and the other views leave to Compare. */
export const nothingToMarkUp = (): boolean => (currentView() === 'edit' ? noPdf() : noSheet());
