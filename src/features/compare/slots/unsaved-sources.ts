/** A slot can show more than the file that it is named after: a drawing that was edited since, or pages not yet saved. */
import { createRegistry } from '#core/events';
import { SLOTS, type Slot } from '#core/slots';
import { compareChanged } from '../events';
import { CMP } from '../state';

/** Whoever lets the user compare what they are editing joins here. */
export const unsavedSourceTests = createRegistry<(slot: Slot) => boolean>();

const isUnsavedSource = (slot: Slot): boolean =>
  CMP[slot] !== null && unsavedSourceTests.all().some((test) => test(slot));

/** For every report: it speaks for files, and these are not what was compared. */
export const describeUnsavedSources = (): string[] =>
  SLOTS.filter(isUnsavedSource).map((slot) => `Rev ${slot} is not what is saved in ${CMP.names[slot]}.`);

/** What the slot shows has been written to this file, which is what a report now has to name. */
export function nameSourceFile(slot: Slot, name: string, path: string): void {
  CMP.names[slot] = name;
  CMP.paths[slot] = path;
  compareChanged.emit();
}
