import type { CAMLayerEntry } from '#engines/cam';

/** Keeps the last result worked out for a layer, for as long as everything it rests on stays the same. */
export function createLayerCache<Result>(): (layer: CAMLayerEntry, basis: unknown, compute: () => Result) => Result {
  const results = new WeakMap<CAMLayerEntry, { key: string; result: Result }>();
  return (layer, basis, compute) => {
    const key = JSON.stringify(basis);
    const kept = results.get(layer);
    if (kept?.key === key) return kept.result;
    const result = compute();
    results.set(layer, { key, result });
    return result;
  };
}

/** Stands for a layer as it was read. */
export const readingOf = ({ id, _parseKey }: CAMLayerEntry): string => `${id}|${_parseKey}`;
