/** Walks surfaces whose controls depend on what is selected, and on what the controls before them have done. */
import { type App, expect } from '#tests/driver';
import type { Scene } from './scenes';
import type { Control, Surface } from './surfaces';
import { Walker } from './walker';

interface Stop {
  surface: Surface;
  /** A control that shows the stop to have been reached. */
  offers: string;
  /** Makes or selects what the controls act on. Runs again whenever one of them has taken that away. */
  arrange?(app: App): Promise<unknown>;
}

export interface Tour {
  scene: Scene;
  stops: readonly Stop[];
}

const keyOf = ({ group, name }: Control): string => (group ? `${group}: ${name}` : name);

const enabled = (controls: readonly Control[]): Control[] => controls.filter(({ disabled }) => !disabled);

/** Tries something as things stand, then with the stop arranged again, and at last in a fresh scene. */
async function insist(walker: Walker, { arrange }: Stop, goal: string, attempt: () => Promise<boolean>): Promise<void> {
  if (await attempt()) return;
  await arrange?.(walker.app);
  if (await attempt()) return;
  await walker.restart();
  await arrange?.(walker.app);
  expect(await attempt(), `"${goal}" is on offer`).toBe(true);
}

/** Works every control of every stop once. Answers the names of those that were disabled wherever they were met. */
export async function walkTour(app: App, { scene, stops }: Tour): Promise<string[]> {
  const walker = await Walker.enter(app, scene);
  const met: Control[] = [];
  const worked = new Set<string>();
  for (const stop of stops) {
    const onOffer = async (wanted?: Control) => enabled(await stop.surface(app, wanted)).map(keyOf);
    await stop.arrange?.(app);
    await insist(walker, stop, stop.offers, async () => (await onOffer()).some((key) => key.includes(stop.offers)));
    const controls = await stop.surface(app);
    met.push(...controls);
    for (const control of enabled(controls)) {
      const key = keyOf(control);
      if (worked.has(key)) continue;
      worked.add(key);
      await walker.step(key, () => insist(walker, stop, key, async () => (await onOffer(control)).includes(key)));
    }
  }
  const everEnabled = new Set(enabled(met).map(({ name }) => name));
  return [...new Set(met.map(({ name }) => name))].filter((name) => !everEnabled.has(name));
}
