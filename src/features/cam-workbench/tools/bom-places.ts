import { groupBy } from '#core/collections';
import { boxCentre, emptyBox, includePoint } from '#core/geometry';
import { MILS_PER_INCH } from '#core/numbers';
import type { IPCTestRecord } from '#engines/cam';
import { inspected } from '../state/parsing';
import { type BOMItem, CAMState } from '../state/state';

/** A netlist has room for so much of a designator. */
const NAME_LENGTH = 6;
/** The middle of a part's pins need not be that of its body. */
const NEAR_MILS = 10;

const nameInNetlist = (refDes: string): string => refDes.slice(0, NAME_LENGTH).toUpperCase();

interface Place {
  xMil: number;
  yMil: number;
}

const isPlaced = (item: BOMItem): item is BOMItem & Place => item.xMil !== undefined && item.yMil !== undefined;

/** The middle of each part's pins. Where several share a shortened name, none has one. */
function middlesOf(items: readonly BOMItem[], records: readonly IPCTestRecord[]): Map<BOMItem, Place> {
  const pins = groupBy(records, ({ refDes }) => nameInNetlist(refDes));
  const middles = new Map<BOMItem, Place>();
  for (const [name, [item, ...others]] of groupBy(items, ({ refDes }) => nameInNetlist(refDes))) {
    const own = pins.get(name);
    if (!own || others.length > 0) continue;
    const box = emptyBox();
    for (const { xIn, yIn } of own) includePoint(box, xIn, yIn);
    const { x, y } = boxCentre(box);
    middles.set(item, { xMil: x * MILS_PER_INCH, yMil: y * MILS_PER_INCH });
  }
  return middles;
}

/** A placement file is often exported from another origin. One move then lays most of its parts on their pins. */
function originOf(items: readonly BOMItem[], middles: ReadonlyMap<BOMItem, Place>): Place {
  const moves = items.filter(isPlaced).flatMap((item) => {
    const middle = middles.get(item);
    return middle ? { xMil: middle.xMil - item.xMil, yMil: middle.yMil - item.yMil } : [];
  });
  const median = (name: keyof Place) => moves.map((move) => move[name]).sort((a, b) => a - b)[moves.length >> 1] ?? 0;
  const [xMil, yMil] = [median('xMil'), median('yMil')];
  const agreeing = moves.filter((move) => Math.hypot(move.xMil - xMil, move.yMil - yMil) < NEAR_MILS);
  const isOther = Math.hypot(xMil, yMil) > NEAR_MILS && 2 * agreeing.length > moves.length;
  return isOther ? { xMil, yMil } : { xMil: 0, yMil: 0 };
}

function placedByNetlist(items: readonly BOMItem[], records: readonly IPCTestRecord[]): BOMItem[] {
  const middles = middlesOf(items, records);
  const origin = originOf(items, middles);
  return items.map((item) =>
    isPlaced(item)
      ? { ...item, xMil: item.xMil + origin.xMil, yMil: item.yMil + origin.yMil }
      : { ...item, ...middles.get(item) },
  );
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
