/** What the netlist comparison says of a test point that has changed. */
import { groupBy } from '#core/collections';
import { type CAMPrimitive, IPCD356Parser } from '#engines/cam';
import type { Offset } from '../sheets/sheets';

const placeKey = ({ net, xIn, yIn }: { net: string; xIn: number; yIn: number }): string =>
  [net, xIn.toFixed(4), yIn.toFixed(4)].join();

/** `offset` is that of Rev B, which its changed features have already. */
export function netWords(a: IPCD356Parser, b: IPCD356Parser, { dxIn, dyIn }: Offset, toleranceMils: number) {
  const records = b.records.map((record) => ({ ...record, xIn: record.xIn + dxIn, yIn: record.yIn + dyIn }));
  const moved = { records, nets: groupBy(records, ({ net }) => net) };
  const words = new Map<string, string>();
  for (const diff of IPCD356Parser.compareNetlists(a, moved, toleranceMils)) {
    words.set(diff.node ? `${diff.net},${diff.node}` : diff.net, diff.desc);
    words.set(placeKey(diff), diff.desc);
  }
  return (feature: CAMPrimitive): string | undefined => {
    if (feature.kind !== 'IPC_NODE') return undefined;
    const { net, refDes, pin } = feature;
    return words.get(placeKey(feature)) ?? words.get(`${net},${refDes}-${pin}`) ?? words.get(net);
  };
}
