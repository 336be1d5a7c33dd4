/** Speed is only ever stated as a ratio of two things measured in the same run. */
export interface Ratio {
  name: string;
  measured: number;
  reference: number;
  /** The most that `measured / reference` may be. */
  limit: number;
  unit?: 'ms' | 'MB';
}

/** The default export of every `*.bench.ts` in this folder. */
export type Benchmark = () => Promise<Ratio[]>;

/** The fastest of a few runs, in milliseconds: the one least disturbed by the rest of the machine. */
export async function bestTime(work: () => unknown, runs = 3): Promise<number> {
  let best = Infinity;
  for (let run = 0; run < runs; run++) {
    const start = performance.now();
    await work();
    best = Math.min(best, performance.now() - start);
  }
  return best;
}
