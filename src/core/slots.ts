/** Where a revision is loaded: A holds the base, B the revised one. */
export type Slot = 'A' | 'B';

export const SLOTS: readonly Slot[] = ['A', 'B'];

export const otherSlot = (slot: Slot): Slot => (slot === 'A' ? 'B' : 'A');

export const crossed = <T>({ A, B }: Readonly<Record<Slot, T>>): Record<Slot, T> => ({ A: B, B: A });
