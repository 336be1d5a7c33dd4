/** The words by which the user is told that a drawing is less than its file. */
import {
  type DXFParser,
  describeLeftOut,
  describeNotSaved,
  INVISIBLE_ATTRIBUTE,
  type UnseenChange,
} from '#engines/dxf';

function noticeOf(leftOut: DXFParser['leftOut'] | undefined, lead: string): string {
  const description = leftOut && describeLeftOut(leftOut);
  return description ? `${lead}: ${description}.` : '';
}

/** Empty when the whole file is shown. */
export const notShownNotice = (drawing: DXFParser | null): string => noticeOf(drawing?.leftOut, 'Not shown');

export function notSavedNotice({ leftOut }: DXFParser): string {
  const description = describeNotSaved(leftOut);
  return description ? `Not in the saved file: ${description}.` : '';
}

/** Of two drawings, what is not shown is compared all the same. Against a PDF it is not, and counts if it would print. */
export function notComparedNotice({ leftOut }: DXFParser, isAgainstDrawing: boolean): string {
  const uncompared = isAgainstDrawing
    ? { unread: [], otherLayouts: [] }
    : { unread: leftOut.unread.filter(({ kind }) => kind !== INVISIBLE_ATTRIBUTE) };
  return noticeOf({ ...leftOut, ...uncompared }, 'Not shown');
}

export function describeUnseenChange({ kind, layers, units, countA, countB }: UnseenChange): string {
  if (units) {
    const stated = `${units[0]} in Rev A, ${units[1]} in Rev B`;
    return `${kind} changed: ${stated}. The numbers were not converted, so equal ones may be another size.`;
  }
  const counts = `${countA} in Rev A, ${countB} in Rev B`;
  return layers
    ? `${kind}: ${layers.join(', ')} (entities: ${counts}). Check with these layers switched on.`
    : `${kind} changed, but cannot be shown (${counts}). Check it in the CAD program.`;
}
