import { loneSide } from '../sheet-layout';
import type { Finder } from './finder';
import { wholeSheetRegion } from './rows';

/** A page that only one side has is one difference, even when it is blank. */
export const findLonePage: Finder = ({ layout }) => {
  const side = loneSide(layout);
  if (!side) return undefined;
  const pixels = layout.W * layout.H;
  const change =
    side === 'A'
      ? ({ kind: 'r', onlyA: pixels, note: 'Page removed: only Rev A has it' } as const)
      : ({ kind: 'a', onlyB: pixels, note: 'Page added: only Rev B has it' } as const);
  return { rows: [{ ...wholeSheetRegion(change.note, layout), ...change, fingerprint: 'page' }] };
};
