import { squareAround } from '#core/geometry';

import { type Copper, endsOf, endsOn, type Pad, type Pour, type Trace } from './copper';

type Piece = Trace | Pad | Pour;

/**
 * Which pieces of a layer were joined on purpose, as far as the artwork tells: a trace that ends on a pad, on a trace or in
 * a pour, and a pad whose centre lies in a pour. Running over something joins nothing, for that is what a short looks like.
 */
export class Conductors {
  /** Leads from each piece towards the one that stands for its conductor. */
  private readonly towardsRoot = new Map<Piece, Piece>();
  private isTraced = false;

  constructor(private readonly copper: Copper) {}

  /** The first question traces the whole layer; many layers never ask one. */
  areJoined(a: Piece, b: Piece): boolean {
    if (!this.isTraced) this.traceLayer();
    return this.rootOf(a) === this.rootOf(b);
  }

  private traceLayer(): void {
    const { copper } = this;
    for (const pad of copper.pads) this.join(pad, copper.poursAt(pad));
    for (const trace of copper.traces) {
      for (const end of endsOf(trace)) {
        const pads = copper.padsIn(squareAround(end.x, end.y, trace.width / 2)).filter((pad) => endsOn(trace, pad));
        this.join(trace, [...pads, ...copper.tracesAt(end), ...copper.poursAt(end)]);
      }
    }
    this.isTraced = true;
  }

  private join(piece: Piece, others: Piece[]): void {
    for (const other of others) {
      const [root, otherRoot] = [this.rootOf(piece), this.rootOf(other)];
      if (root !== otherRoot) this.towardsRoot.set(root, otherRoot);
    }
  }

  private rootOf(piece: Piece): Piece {
    const passed: Piece[] = [];
    let root = piece;
    for (let next = this.towardsRoot.get(root); next; next = this.towardsRoot.get(root)) {
      passed.push(root);
      root = next;
    }
    for (const step of passed) this.towardsRoot.set(step, root);
    return root;
  }
}
