/** The words by which the user is told that a drawing is less than its file. */
import { type DXFParser, describeLeftOut } from '#engines/dxf';

function noticeOf(drawing: DXFParser | null, lead: string): string {
  const leftOut = drawing && describeLeftOut(drawing.leftOut);
  return leftOut ? `${lead}: ${leftOut}.` : '';
}

/** Empty when the whole file is shown. */
export const notShownNotice = (drawing: DXFParser | null): string => noticeOf(drawing, 'Not shown');

export const notSavedNotice = (drawing: DXFParser): string => noticeOf(drawing, 'Only in the original file');
