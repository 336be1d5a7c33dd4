/*
 * Checks the cache's eviction order, wiping, byte counts and pinning. Each test builds its own
 * budget, so the shared one stays out of the figures.
 */
import { expect, test } from 'vitest';
import { MemoryBudgetManager } from './budget';
import { BoundedLruCache } from './lru-cache';
import { secureZeroSlice } from './secure-zero';

const page = (n: number, bytes = 10) => ({ n, data: new Uint8Array(bytes).fill(7) });

function createCache() {
  const budget = new MemoryBudgetManager('standard');
  const cache = new BoundedLruCache<ReturnType<typeof page>>({
    maxEntries: 3,
    maxBytes: 100,
    sizeOf: ({ data }) => data.length,
    onEvict: secureZeroSlice,
    budget,
  });
  // `has` leaves the order of use alone, so looking does not change what goes next.
  return { cache, budget, kept: (...keys: string[]) => keys.filter((key) => cache.has(key)) };
}

test('the least recently used entry goes first, zeroed and off the books', () => {
  const { cache, budget, kept } = createCache();
  const second = page(2);
  cache.set('a', page(1));
  cache.set('b', second);
  cache.set('c', page(3));
  // Moves 'a' behind 'c', which leaves 'b' as the oldest. Storing 'd' books its 10 bytes before
  // 'b' goes, hence the peak of 40.
  cache.get('a');
  cache.set('d', page(4));
  expect(kept('a', 'b', 'c', 'd')).toEqual(['a', 'c', 'd']);
  expect(second.data).toEqual(new Uint8Array(10));
  expect(budget.allocatedBytes).toBe(30);
  cache.clear();
  expect(budget.diagnostics()).toMatchObject({ allocatedBytes: 0, peakBytes: 40, pressure: 'Optimal' });
});

// '10|300' does not begin with "1|", so it goes; 'vast' stays at 520 bytes in all until the purge.
test('pinned entries and the newest one outlast the byte cap; only the pinned outlast a purge', () => {
  const { cache, kept } = createCache();
  cache.setPinnedKey(1);
  cache.set('1|300', page(0));
  cache.set('of page 1', page(1));
  cache.set('10|300', page(10));
  cache.set('vast', page(2, 500));
  expect(kept('1|300', 'of page 1', '10|300', 'vast')).toEqual(['1|300', 'of page 1', 'vast']);
  expect(cache.purgeUnpinned()).toBe(1);
  expect(cache.bytes).toBe(20);
});
