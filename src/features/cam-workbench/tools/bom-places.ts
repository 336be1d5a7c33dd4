import { groupBy } from '#core/collections';
import { boxCentre, emptyBox, includePoint } from '#core/geometry';
import { MILS_PER_INCH, MM_PER_INCH, median } from '#core/numbers';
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

/**
 * A placement file is often exported from another origin, and on a small board millimetres pass for inches. One scale and
 * one move then lay most of its parts on their pins.
 */
function placer(items: readonly BOMItem[], middles: ReadonlyMap<BOMItem, Place>): (place: Place) => Place {
  for (const scale of [1, 1 / MM_PER_INCH]) {
    const moves = items.filter(isPlaced).flatMap((item) => {
      const middle = middles.get(item);
      return middle ? { x: middle.xMil - scale * item.xMil, y: middle.yMil - scale * item.yMil } : [];
    });
    const [x, y] = [median(moves.map((move) => move.x)), median(moves.map((move) => move.y))];
    const agreeing = moves.filter((move) => Math.hypot(move.x - x, move.y - y) < NEAR_MILS);
    if (2 * agreeing.length <= moves.length) continue;
    if (scale === 1 && Math.hypot(x, y) < NEAR_MILS) break;
    return ({ xMil, yMil }) => ({ xMil: scale * xMil + x, yMil: scale * yMil + y });
  }
  return (place) => place;
}

function placedByNetlist(items: readonly BOMItem[], records: readonly IPCTestRecord[]): BOMItem[] {
  const middles = middlesOf(items, records);
  const place = placer(items, middles);
  return items.map((item) => ({ ...item, ...(isPlaced(item) ? place(item) : middles.get(item)) }));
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
