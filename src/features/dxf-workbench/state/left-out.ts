/** The words by which the user is told that a drawing is less than its file. */
import { type DXFParser, describeLeftOut, type UnseenChange } from '#engines/dxf';

function noticeOf(leftOut: DXFParser['leftOut'] | undefined, lead: string): string {
  const description = leftOut && describeLeftOut(leftOut);
  return description ? `${lead}: ${description}.` : '';
}

/** Empty when the whole file is shown. */
export const notShownNotice = (drawing: DXFParser | null): string => noticeOf(drawing?.leftOut, 'Not shown');

/** What was cut off is not in the original either, and blocks are saved whole even when they are not drawn so. */
export const notSavedNotice = ({ leftOut }: DXFParser): string =>
  noticeOf({ ...leftOut, breaksOff: false, blocksCutShort: false }, 'Only in the original file');

export const describeUnseenChange = ({ kind, countA, countB }: UnseenChange): string =>
  `${kind} changed, but cannot be shown (${countA} in Rev A, ${countB} in Rev B). Check it in the CAD program.`;
