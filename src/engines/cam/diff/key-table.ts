import { fnv1a } from '#core/hash';

const HASH_SEED = 0x811c9dc5;
const HASH_FACTOR = 0x9e3779b1;
const EMPTY = -1;

function mix(hash: number, value: number): number {
  const mixed = Math.imul(hash ^ value, HASH_FACTOR);
  return mixed ^ (mixed >>> 15);
}

/** Takes a feature's key value by value, and answers a number for it. */
export interface KeyWriter {
  add(value: number): void;
  /** A number that stands for a text in keys. */
  word(text: string): number;
  finish(): number;
}

/** Answers the same number for a key in every comparison. */
export class KeyHash implements KeyWriter {
  private hash = HASH_SEED;

  add(value: number): void {
    this.hash = mix(this.hash, value);
  }

  word(text: string): number {
    return fnv1a(text);
  }

  finish(): number {
    const { hash } = this;
    this.hash = HASH_SEED;
    return hash;
  }
}

/**
 * Numbers the distinct sequences of whole numbers that it is shown: 0, 1, 2 … Sequences are found by their hash and
 * confirmed value by value, so neither a track nor a pour of 100,000 points is ever turned into text.
 */
export class KeyTable implements KeyWriter {
  /** How many distinct keys there are. */
  size = 0;
  private values = new Float64Array(1024);
  private length = 0;
  private hash = HASH_SEED;
  /** Key k is `values[starts[k]]` up to `values[starts[k + 1]]`; the last start is that of the key being written. */
  private readonly starts: Int32Array;
  private readonly hashes: Int32Array;
  private readonly slots: Int32Array;
  private readonly words = new Map<string, number>();

  constructor(maxKeys: number) {
    this.starts = new Int32Array(maxKeys + 1);
    this.hashes = new Int32Array(maxKeys);
    this.slots = new Int32Array(2 ** Math.ceil(Math.log2(2 * maxKeys + 1))).fill(EMPTY);
  }

  add(value: number): void {
    if (this.length === this.values.length) {
      const larger = new Float64Array(2 * this.length);
      larger.set(this.values);
      this.values = larger;
    }
    this.values[this.length++] = value;
    this.hash = mix(this.hash, value);
  }

  word(text: string): number {
    if (!this.words.has(text)) this.words.set(text, this.words.size);
    return this.words.get(text) ?? EMPTY;
  }

  /** Ends the sequence that was being added and answers its number. */
  finish(): number {
    const { slots, hash } = this;
    const mask = slots.length - 1;
    this.hash = HASH_SEED;
    let slot = hash & mask;
    for (; slots[slot] !== EMPTY; slot = (slot + 1) & mask) {
      const key = slots[slot];
      if (this.hashes[key] !== hash || !this.isBeingWritten(key)) continue;
      this.length = this.starts[this.size];
      return key;
    }
    slots[slot] = this.size;
    this.hashes[this.size] = hash;
    this.starts[this.size + 1] = this.length;
    return this.size++;
  }

  private isBeingWritten(key: number): boolean {
    const { values, starts } = this;
    const known = starts[key];
    const written = starts[this.size];
    const count = this.length - written;
    if (starts[key + 1] - known !== count) return false;
    for (let at = 0; at < count; at++) if (values[known + at] !== values[written + at]) return false;
    return true;
  }
}
