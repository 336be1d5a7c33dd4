import { createRegistry } from '#core/events';
import type { Slot } from '#core/slots';

/** Whoever keeps unsaved work in a slot joins here, to ask the user before another document takes its place. */
export const slotGuards = createRegistry<(slots: readonly Slot[]) => Promise<boolean>>();

export async function mayReplaceSlots(slots: readonly Slot[]): Promise<boolean> {
  for (const guard of slotGuards.all()) if (!(await guard(slots))) return false;
  return true;
}
