/*
 * Matches the test points of two netlists by place and by net, and reports what differs between
 * them. Each revision is indexed once, by position and by net and pin, and both passes put their
 * questions to those indexes. The first pass takes whole nets and finds nodes that came, went or
 * moved; the second takes the points of the second netlist and finds places whose net is another
 * one now. A single point can therefore turn up in both. Places are compared in inches, while the
 * tolerance and the reported distances are in mils.
 */
import { groupBy } from '#core/collections';
import { squareAround } from '#core/geometry';
import { fixed, MILS_PER_INCH, roundTo } from '#core/numbers';
import { indexBoxes } from '../../geometry/box-index';
import { MM_PER_MIL } from '../../units';
import { type IPCTestRecord, type Netlist, NOT_CONNECTED } from './records';

export interface NetlistDiff {
  type: 'ADDED_NET' | 'REMOVED_NET' | 'MOVED_NODE' | 'REMOVED_NODE' | 'ADDED_NODE' | 'NET_CHANGE';
  net: string;
  node?: string;
  /**
   * The place in the second netlist, except for removed nets and nodes, which have one only in the
   * first. A whole net gives the place of its first record.
   */
  xIn: number;
  yIn: number;
  countA?: number;
  countB?: number;
  deltaMils?: number;
  desc: string;
}

const separation = (a: IPCTestRecord, b: IPCTestRecord): number => Math.hypot(a.xIn - b.xIn, a.yIn - b.yIn);
const placeOf = ({ net, xIn, yIn }: IPCTestRecord) => ({ net, xIn, yIn });
const nodeName = ({ refDes, pin }: IPCTestRecord): string => (refDes ? `${refDes}-${pin}` : '');
/**
 * The parser splits its text at line breaks, so no name it reads can hold one and two different
 * pins cannot run together into one key.
 */
const pinKey = ({ net, refDes, pin }: IPCTestRecord): string => `${net}\n${refDes}\n${pin}`;
const positionText = ({ xIn, yIn }: IPCTestRecord): string =>
  `(${fixed(xIn * MILS_PER_INCH, 1)}, ${fixed(yIn * MILS_PER_INCH, 1)}) mil`;

/** One revision, ready to be asked about the other's records. */
function indexRevision({ records }: Netlist, tolerance: number) {
  const search = indexBoxes(records, ({ xIn, yIn }) => squareAround(xIn, yIn));
  const byPin = groupBy(records, pinKey);
  // The square search also returns points near its corners. With 2 mil allowed, a point 1.5 mil
  // off in both directions lies 2.12 mil away, and the distance test drops it.
  const at = (record: IPCTestRecord): IPCTestRecord[] =>
    search(squareAround(record.xIn, record.yIn, 2 * tolerance))
      .map((index) => records[index])
      .filter((other) => separation(record, other) <= tolerance);
  return {
    at,
    holds: (record: IPCTestRecord): boolean => at(record).some((other) => other.net === record.net),
    // Points without a component or pin name would all share one key within their net, so they get
    // no partner and a shifted one counts as removed and added.
    samePin: (record: IPCTestRecord) => (record.refDes && record.pin ? byPin.get(pinKey(record))?.[0] : undefined),
  };
}

/**
 * The list must hold at least one record, since the first one supplies the name and place.
 */
function addedNet([first, ...others]: IPCTestRecord[]): NetlistDiff {
  const countB = others.length + 1;
  return { type: 'ADDED_NET', ...placeOf(first), countB, desc: `Net "${first.net}" added in Rev B (${countB} nodes)` };
}

function removedNet([first, ...others]: IPCTestRecord[]): NetlistDiff {
  const countA = others.length + 1;
  const desc = `Net "${first.net}" removed in Rev B (had ${countA} nodes)`;
  return { type: 'REMOVED_NET', ...placeOf(first), countA, desc };
}

const nodeDiff = (type: NetlistDiff['type'], record: IPCTestRecord, what: string): NetlistDiff => ({
  type,
  ...placeOf(record),
  node: nodeName(record) || 'Testpoint',
  desc: `Net "${record.net}" ${what}`,
});

function lostNode(before: IPCTestRecord, after?: IPCTestRecord): NetlistDiff {
  if (!after) return nodeDiff('REMOVED_NODE', before, `node ${nodeName(before)} missing at ${positionText(before)}`);
  const mils = separation(before, after) * MILS_PER_INCH;
  const what = `pin ${nodeName(after)} moved by ${fixed(mils, 1)} mil (${fixed(mils * MM_PER_MIL, 3)} mm)`;
  return { ...nodeDiff('MOVED_NODE', after, what), deltaMils: roundTo(mils, 2) };
}

const addedNode = (record: IPCTestRecord): NetlistDiff =>
  nodeDiff('ADDED_NODE', record, `added node ${nodeName(record)} at ${positionText(record)}`);

const netChange = (before: IPCTestRecord, after: IPCTestRecord): NetlistDiff => ({
  type: 'NET_CHANGE',
  ...placeOf(after),
  desc: `Net reassignment / potential short at ${positionText(after)}: "${before.net}" → "${after.net}"`,
});

/** The differences of each net in turn, then the points that changed their net. */
export function compareNetlists(netlistA: Netlist, netlistB: Netlist, toleranceMils = 2): NetlistDiff[] {
  const revA = indexRevision(netlistA, toleranceMils / MILS_PER_INCH);
  const revB = indexRevision(netlistB, toleranceMils / MILS_PER_INCH);

  function diffNet(net: string): NetlistDiff[] {
    const nodesA = netlistA.nets.get(net) ?? [];
    const nodesB = netlistB.nets.get(net) ?? [];
    if (nodesA.length === 0) return [addedNet(nodesB)];
    if (nodesB.length === 0) return [removedNet(nodesA)];
    // A moved pin is reported once, from the first netlist's side; the filter on the second side
    // leaves out pins that the first already had on this net.
    return [
      ...nodesA.filter((node) => !revB.holds(node)).map((node) => lostNode(node, revB.samePin(node))),
      ...nodesB.filter((node) => !revA.holds(node) && !revA.samePin(node)).map(addedNode),
    ];
  }

  function diffPoint(after: IPCTestRecord): NetlistDiff[] {
    if (after.net === NOT_CONNECTED) return [];
    const here = revA.at(after);
    // Pads on opposite faces of the board may share a place; another net there is news only if this one was not.
    if (here.some(({ net, access }) => net === after.net && access === after.access)) return [];
    // Gaining a net where there was none is no reassignment, so unconnected points are passed by.
    const before = here.find(({ net }) => net !== NOT_CONNECTED && net !== after.net);
    return before ? [netChange(before, after)] : [];
  }

  // Nets of the first netlist come in their own order, followed by those found only in the second.
  const nets = new Set([...netlistA.nets.keys(), ...netlistB.nets.keys()]);
  return [...[...nets].flatMap(diffNet), ...netlistB.records.flatMap(diffPoint)];
}
