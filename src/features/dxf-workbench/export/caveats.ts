/** What the user has to know of a file that is written from the drawings themselves, not from the Compare sheet. */
import type { DXFParser } from '#engines/dxf';
import { hasNativeDXF } from '#features/compare';
import { hasRedactions, NOT_REDACTED } from '#features/markup';
import { notSavedNotice } from '../state/left-out';

/** Empty unless something of the drawings is blacked out in Compare. */
export const redactionCaveat = (): string => (hasNativeDXF() && hasRedactions() ? NOT_REDACTED : '');

export const savedDrawingCaveat = (drawing: DXFParser): string =>
  [redactionCaveat(), notSavedNotice(drawing)].filter(Boolean).join(' ');
