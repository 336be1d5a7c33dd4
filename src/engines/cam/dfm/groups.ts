/** Numbered things that belong together, however they were joined: a disjoint-set forest. */
export class Groups {
  /** Leads from each item towards the one that stands for its group. */
  private readonly towardsRoot: Int32Array;

  constructor(count: number) {
    this.towardsRoot = Int32Array.from({ length: count }, (_, item) => item);
  }

  join(item: number, other: number): void {
    this.towardsRoot[this.rootOf(item)] = this.rootOf(other);
  }

  rootOf(item: number): number {
    const { towardsRoot } = this;
    let root = item;
    // Each step shortens the way for the next search.
    while (towardsRoot[root] !== root) root = towardsRoot[root] = towardsRoot[towardsRoot[root]];
    return root;
  }
}
