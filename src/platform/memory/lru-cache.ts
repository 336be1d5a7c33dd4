import { globalMemoryBudget, type MemoryBudgetManager } from './budget';

export interface LruOptions<V> {
  maxEntries: number;
  maxBytes: number;
  sizeOf(value: V): number;
  /** Entries that must stay, besides those of the pinned key. */
  isPinned?(value: V, key: string): boolean;
  /** Runs for every value that leaves, whichever way it does. */
  onEvict?(value: V, key: string): void;
  budget?: MemoryBudgetManager;
}

/**
 * A cache with a cap on entries and on bytes, charged to the memory budget. The least recently used entry goes
 * first; pinned entries and the one just stored stay even when that breaks a cap.
 */
export class BoundedLruCache<V extends object> {
  bytes = 0;
  /** In order of use, oldest first. */
  private readonly entries = new Map<string, { value: V; bytes: number }>();
  private readonly budget: MemoryBudgetManager;
  private pinnedKey: string | undefined;

  constructor(private readonly options: LruOptions<V>) {
    this.budget = options.budget ?? globalMemoryBudget;
  }

  get size(): number {
    return this.entries.size;
  }

  has(key: string): boolean {
    return this.entries.has(key);
  }

  get(key: string): V | undefined {
    const entry = this.entries.get(key);
    if (!entry) return undefined;
    this.entries.delete(key);
    this.entries.set(key, entry);
    return entry.value;
  }

  set(key: string, value: V): void {
    if (this.get(key) === value) return;
    this.delete(key);
    const bytes = this.options.sizeOf(value);
    this.entries.set(key, { value, bytes });
    this.bytes += bytes;
    this.budget.recordAlloc(bytes);
    for (const oldest of this.unpinnedKeys()) {
      if (this.size <= this.options.maxEntries && this.bytes <= this.options.maxBytes) break;
      if (oldest !== key) this.delete(oldest);
    }
  }

  delete(key: string): boolean {
    const entry = this.entries.get(key);
    if (!entry) return false;
    this.entries.delete(key);
    this.bytes -= entry.bytes;
    this.budget.recordDealloc(entry.bytes);
    this.options.onEvict?.(entry.value, key);
    return true;
  }

  clear(): void {
    for (const key of [...this.entries.keys()]) this.delete(key);
    this.pinnedKey = undefined;
  }

  /** Pins that key, every key that begins with it and "|", and every value whose page number `n` it is. */
  setPinnedKey(key: string | number | undefined): void {
    this.pinnedKey = key?.toString();
  }

  /** Answers how many entries went. */
  purgeUnpinned(): number {
    const keys = this.unpinnedKeys();
    for (const key of keys) this.delete(key);
    return keys.length;
  }

  private unpinnedKeys(): string[] {
    return [...this.entries].filter(([key, { value }]) => !this.isPinned(key, value)).map(([key]) => key);
  }

  private isPinned(key: string, value: V): boolean {
    if (this.options.isPinned?.(value, key)) return true;
    const pin = this.pinnedKey;
    return pin !== undefined && (key === pin || key.startsWith(`${pin}|`) || ('n' in value && String(value.n) === pin));
  }
}
