const INITIAL_SLOTS = 1024;
const EMPTY = -1;
const WORD = 2 ** 32;
const MIX = 0x9e3779b1;

/** Turns a sequence of whole numbers and texts, written between `open` and `close`, into one number. */
export type SignatureSink = Pick<SignatureTable, 'open' | 'add' | 'addText' | 'close'>;

/**
 * Gives every distinct sequence of whole numbers and texts a small id, counted from 0. Equal ids mean equal
 * sequences, not just equal hashes, and no string is built: a large drawing has hundreds of thousands of them.
 *
 * A sequence may be opened while another is being written, which is how a block's id gets into a reference's.
 */
export class SignatureTable {
  private readonly textIds = new Map<string, number>();
  /** The finished sequences end to end; sequence `id` runs from `starts[id]` to `starts[id + 1]`. */
  private values = new Float64Array(INITIAL_SLOTS);
  private readonly starts = [0];
  private readonly hashes: number[] = [];
  private slots = new Int32Array(INITIAL_SLOTS).fill(EMPTY);
  private readonly pending: number[] = [];
  private pendingLength = 0;

  get size(): number {
    return this.hashes.length;
  }

  /** Starts a sequence; hand the mark to `close`. */
  open(): number {
    return this.pendingLength;
  }

  /** Anything that is not a number counts as 0. */
  add(wholeNumber: number): void {
    this.pending[this.pendingLength++] = wholeNumber || 0;
  }

  addText(text: string): void {
    let id = this.textIds.get(text);
    if (id === undefined) {
      id = this.textIds.size;
      this.textIds.set(text, id);
    }
    this.add(id);
  }

  close(mark: number): number {
    const hash = this.hashPending(mark);
    const mask = this.slots.length - 1;
    let slot = hash & mask;
    while (this.slots[slot] !== EMPTY && !this.isPending(this.slots[slot], hash, mark)) slot = (slot + 1) & mask;
    const id = this.slots[slot] === EMPTY ? this.store(slot, hash, mark) : this.slots[slot];
    this.pendingLength = mark;
    return id;
  }

  private hashPending(mark: number): number {
    let hash = 0;
    for (let i = mark; i < this.pendingLength; i++) {
      const value = this.pending[i];
      hash = Math.imul(hash ^ value, MIX) + ((value / WORD) | 0) + 1;
      hash ^= hash >>> 15;
    }
    return hash;
  }

  private isPending(id: number, hash: number, mark: number): boolean {
    const start = this.starts[id];
    const length = this.pendingLength - mark;
    if (this.hashes[id] !== hash || this.starts[id + 1] - start !== length) return false;
    for (let i = 0; i < length; i++) if (this.values[start + i] !== this.pending[mark + i]) return false;
    return true;
  }

  private store(slot: number, hash: number, mark: number): number {
    const id = this.size;
    const start = this.starts[id];
    const end = start + this.pendingLength - mark;
    if (end > this.values.length) {
      const larger = new Float64Array(2 * end);
      larger.set(this.values);
      this.values = larger;
    }
    for (let i = start; i < end; i++) this.values[i] = this.pending[mark + i - start];
    this.starts.push(end);
    this.hashes.push(hash);
    this.slots[slot] = id;
    if (2 * this.size > this.slots.length) this.spreadSlots();
    return id;
  }

  private spreadSlots(): void {
    this.slots = new Int32Array(4 * this.slots.length).fill(EMPTY);
    const mask = this.slots.length - 1;
    this.hashes.forEach((hash, id) => {
      let slot = hash & mask;
      while (this.slots[slot] !== EMPTY) slot = (slot + 1) & mask;
      this.slots[slot] = id;
    });
  }
}
