/** The pairs of two stacks, worked out again only when these have changed. */
import { crossed, type Slot } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, type CAMLayerPair } from '#engines/cam';

type Stacks = Readonly<Record<Slot, readonly CAMLayerEntry[]>>;

/** Drill files are known by their holes, once they have been read. */
const basisOf = ({ A, B }: Stacks): string =>
  JSON.stringify(
    [A, B].map((stack) =>
      stack.map(({ id, enabled, layerMeta, _parseKey }) => [id, enabled, layerMeta.category === 'drill' && _parseKey]),
    ),
  );

let latest: { basis: string; pairs: CAMLayerPair[] } = { basis: '', pairs: [] };

export function pairsOf(stacks: Stacks): CAMLayerPair[] {
  const basis = basisOf(stacks);
  if (basis !== latest.basis) latest = { basis, pairs: CAMJobStack.pairLayerStacks(stacks.A, stacks.B) };
  return latest.pairs;
}

/** Pages go by the order of the pairs, which stays when the revisions change sides. */
export function crossPairs(before: Stacks): void {
  const pairs = pairsOf(before).map((pair) => ({
    ...pair,
    layerA: pair.layerB,
    layerB: pair.layerA,
    moreA: pair.moreB,
    moreB: pair.moreA,
  }));
  latest = { basis: basisOf(crossed(before)), pairs };
}
