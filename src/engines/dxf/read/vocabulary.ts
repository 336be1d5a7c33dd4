interface Word {
  written: string;
  meaning: string;
}

/** Hashes of this size are stored unboxed. */
const HASH_MASK = 0x3fffffff;

/** A slice keeps the whole text it was cut from alive; a copy lets a large file be freed once it is read. */
export const detached = (slice: string): string => ` ${slice}`.slice(1);

/** The few words that a text repeats in every record. Each is recognised where it stands, and interpreted only once. */
export class Vocabulary {
  private readonly words = new Map<number, Word>();

  constructor(
    private readonly text: string,
    private readonly interpret: (written: string) => string,
  ) {}

  meaningAt(start: number, end: number): string {
    let hash = 0;
    for (let index = start; index < end; index++) hash = (hash * 31 + this.text.charCodeAt(index)) & HASH_MASK;
    const known = this.words.get(hash);
    if (known && this.standsAt(known.written, start, end)) return known.meaning;
    const written = this.text.slice(start, end);
    const meaning = this.interpret(detached(written.trim()));
    this.words.set(hash, { written, meaning });
    return meaning;
  }

  private standsAt(word: string, start: number, end: number): boolean {
    if (word.length !== end - start) return false;
    for (let index = 0; index < word.length; index++) {
      if (word.charCodeAt(index) !== this.text.charCodeAt(start + index)) return false;
    }
    return true;
  }
}
