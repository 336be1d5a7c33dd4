/** Picks from lists at random, the same way for the same seed, and logs each choice. */
export type Chooser = <T>(choices: readonly T[]) => T;

export function chooser(seed: number, log: string[]): Chooser {
  let state = Math.imul(seed, 0x9e3779b1) >>> 1 || 1;
  return (choices) => {
    state = (state * 48271) % 0x7fffffff;
    const choice = choices[state % choices.length];
    log.push(JSON.stringify(choice));
    return choice;
  };
}

const WALK_MS = 100_000;

/** Counts the steps of a random walk. It ends by time, so that a busy machine only makes it shorter. */
export function* stepsInTime(most: number): Generator<number> {
  const end = Date.now() + WALK_MS;
  for (let step = 0; step < most && Date.now() < end; step++) yield step;
}
