import { SLOTS } from '#core/slots';
import { type UnitSystem, unitSystem } from '#ui/unit-system';
import { stackOf } from '../state/layers';

/** How many of the staged files state millimetres, state inches or mils, and state nothing. */
export interface HeaderUnits {
  metric: number;
  english: number;
  bare: number;
}

export function headerUnits(): HeaderUnits {
  const stated = SLOTS.flatMap(stackOf).map(({ explicitUnits }) => explicitUnits);
  const metric = stated.filter((units) => units === 'MM').length;
  const bare = stated.filter((units) => !units).length;
  return { metric, english: stated.length - metric - bare, bare };
}

/** What the headers agree on, else the system in use. */
export function suggestedUnitSystem({ metric, english }: HeaderUnits): UnitSystem {
  if (metric > 0 === english > 0) return unitSystem();
  return metric > 0 ? 'metric' : 'english';
}
