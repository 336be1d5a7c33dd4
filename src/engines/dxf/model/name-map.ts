const WHOLE_NUMBER = /^(?:0|[1-9]\d*)$/;

/**
 * A table keyed by names from a file. Names that are whole numbers come first, rising, so layer "0" leads every
 * list; the others follow in the order they were entered.
 */
export class NameMap<Value> extends Map<string, Value> {
  private unordered = false;

  // Entries cannot be handed to `Map`'s constructor: it would call `set` before the field above exists.
  constructor(entries: Iterable<readonly [string, Value]> = []) {
    super();
    for (const [name, value] of entries) this.set(name, value);
  }

  override set(name: string, value: Value): this {
    if (this.size > 0 && !this.has(name) && WHOLE_NUMBER.test(name)) this.unordered = true;
    return super.set(name, value);
  }

  override keys(): MapIterator<string> {
    this.order();
    return super.keys();
  }

  override values(): MapIterator<Value> {
    this.order();
    return super.values();
  }

  override entries(): MapIterator<[string, Value]> {
    this.order();
    return super.entries();
  }

  override [Symbol.iterator](): MapIterator<[string, Value]> {
    return this.entries();
  }

  override forEach(visit: (value: Value, name: string, map: Map<string, Value>) => void): void {
    this.order();
    super.forEach(visit);
  }

  private order(): void {
    if (!this.unordered) return;
    this.unordered = false;
    const entries = [...super.entries()];
    const numbered = entries.filter(([name]) => WHOLE_NUMBER.test(name)).sort(([a], [b]) => Number(a) - Number(b));
    const named = entries.filter(([name]) => !WHOLE_NUMBER.test(name));
    this.clear();
    for (const [name, value] of numbered.concat(named)) super.set(name, value);
  }
}
