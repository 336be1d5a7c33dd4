import { groupBy } from '#core/collections';
import { boxCentre, emptyBox, includePoint } from '#core/geometry';
import { MILS_PER_INCH } from '#core/numbers';
import type { IPCTestRecord } from '#engines/cam';
import { inspected } from '../state/parsing';
import { type BOMItem, CAMState } from '../state/state';

/** A netlist has room for so much of a designator. */
const NAME_LENGTH = 6;

const nameInNetlist = (refDes: string): string => refDes.slice(0, NAME_LENGTH).toUpperCase();

/** Gives the parts that lack a place the middle of their pins. Where several share a shortened name, none gets one. */
function placedByNetlist(items: readonly BOMItem[], records: readonly IPCTestRecord[]): BOMItem[] {
  const pins = groupBy(records, ({ refDes }) => nameInNetlist(refDes));
  const namesakes = groupBy(items, ({ refDes }) => nameInNetlist(refDes));
  return items.map((item) => {
    const name = nameInNetlist(item.refDes);
    const own = pins.get(name);
    if (item.xMil !== undefined || !own || namesakes.get(name)?.length !== 1) return item;
    const box = emptyBox();
    for (const { xIn, yIn } of own) includePoint(box, xIn, yIn);
    const { x, y } = boxCentre(box);
    return { ...item, xMil: x * MILS_PER_INCH, yMil: y * MILS_PER_INCH };
  });
}

let latest: { items?: readonly BOMItem[]; records?: readonly IPCTestRecord[]; placed: BOMItem[] } = { placed: [] };

/** The parts with the places that are known. Every redraw of the pins asks for them. */
export function placedBOM(): BOMItem[] {
  const { bomItems: items } = CAMState;
  const records = inspected('netlist')?.records;
  if (items !== latest.items || records !== latest.records)
    latest = { items, records, placed: placedByNetlist(items, records ?? []) };
  return latest.placed;
}
