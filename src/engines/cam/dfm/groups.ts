/** Things that belong together, however they were joined: a disjoint-set forest. */
export class Groups<Item> {
  /** Leads from each item towards the one that stands for its group. */
  private readonly towardsRoot = new Map<Item, Item>();

  join(item: Item, others: readonly Item[]): void {
    for (const other of others) {
      const [root, otherRoot] = [this.rootOf(item), this.rootOf(other)];
      if (root !== otherRoot) this.towardsRoot.set(root, otherRoot);
    }
  }

  rootOf(item: Item): Item {
    let root = item;
    for (let next = this.towardsRoot.get(root); next !== undefined; next = this.towardsRoot.get(root)) root = next;
    // The next search from here finds it at once.
    for (let step = item; step !== root; ) {
      const next = this.towardsRoot.get(step) ?? root;
      this.towardsRoot.set(step, root);
      step = next;
    }
    return root;
  }
}
