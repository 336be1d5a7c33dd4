import type { GerberLayer } from '../formats/gerber/types';
import type { IPCTestRecord, Netlist } from '../formats/netlist/records';

/** Over copper only the highlighted net is shown; a netlist by itself shows every node. */
export function visibleNodes(
  netlist?: Netlist | null,
  copper?: GerberLayer | null,
  highlightNet?: string | null,
): IPCTestRecord[] {
  const records = netlist?.records ?? [];
  return copper?.commands.length ? records.filter(({ net }) => net === highlightNet) : records;
}
