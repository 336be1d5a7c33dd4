/*
 * Checks the chip's text at its unit and pressure changes: 1024 KiB is the first value in MB, and
 * 512 of 768 MB, two thirds, already reads Moderate.
 */
import { expect, test } from 'vitest';
import { MemoryBudgetManager } from '#platform/memory';
import { indicatorText, KIB } from './memory-figures';

test.each([
  [900, 'Memory: 900 KB / 768 MB (Optimal)'],
  [1024, 'Memory: 1.0 MB / 768 MB (Optimal)'],
  [512 * 1024, 'Memory: 512.0 MB / 768 MB (Moderate)'],
  [700 * 1024, 'Memory: 700.0 MB / 768 MB (High Load)'],
])('%i KiB in use', (kibibytes, text) => {
  const budget = new MemoryBudgetManager('standard');
  budget.recordAlloc(kibibytes * KIB);
  expect(indicatorText(budget.diagnostics())).toBe(text);
});
