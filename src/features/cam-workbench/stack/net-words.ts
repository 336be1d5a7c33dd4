/** What the netlist comparison says of a test point that has changed. */
import { groupBy } from '#core/collections';
import { type CAMPrimitive, IPCD356Parser } from '#engines/cam';
import type { Offset } from '../sheets/sheets';
import type { NetWords } from '../state/state';

type Netlist = Pick<IPCD356Parser, 'records' | 'nets'>;

/**
 * Four decimals of an inch, or 0.1 mil, absorb the rounding left by adding an offset: 3 and
 * 3.00000001 both give 3.0000.
 */
const placeKey = ({ net, xIn, yIn }: { net: string; xIn: number; yIn: number }): string =>
  [net, xIn.toFixed(4), yIn.toFixed(4)].join();

function wordsBetween(before: Netlist, after: Netlist, toleranceMils: number) {
  const words = new Map<string, string>();
  for (const diff of IPCD356Parser.compareNetlists(before, after, toleranceMils)) {
    words.set(diff.node ? `${diff.net},${diff.node}` : diff.net, diff.desc);
    // Filed by place as well as by pin or net, so that a lookup can try the exact spot first. A
    // later diff under the same key overwrites.
    words.set(placeKey(diff), diff.desc);
  }
  return (keys: readonly string[]): string | undefined => keys.map((key) => words.get(key)).find(Boolean);
}

/** `offset` is that of Rev B, which its changed features have already. */
export function netWords(a: Netlist, b: Netlist, { dxIn, dyIn }: Offset, toleranceMils: number) {
  // Copies, since the records belong to Rev B's parse. The nets are grouped anew so that they hold
  // the moved records too.
  const records = b.records.map((record) => ({ ...record, xIn: record.xIn + dxIn, yIn: record.yIn + dyIn }));
  const moved = { records, nets: groupBy(records, ({ net }) => net) };
  // Both directions are worked out at once, so the words for exchanged sides are ready without the
  // netlists.
  const [shown, swapped] = [wordsBetween(a, moved, toleranceMils), wordsBetween(moved, a, toleranceMils)];
  return (feature: CAMPrimitive): NetWords | undefined => {
    if (feature.kind !== 'IPC_NODE') return undefined;
    const { net, refDes, pin } = feature;
    // From narrow to broad: the first key with words wins, so the bare net answers last.
    const keys = [placeKey(feature), `${net},${refDes}-${pin}`, net];
    const words = { shown: shown(keys), swapped: swapped(keys) };
    return words.shown || words.swapped ? words : undefined;
  };
}
