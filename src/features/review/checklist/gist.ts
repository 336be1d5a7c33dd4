import { differingWords } from '#core/text';

/** Both states of an edited text. */
const EDIT = /"(.+)" → "(.+)"/;

/** What the comparison found, for a row that has room for a few words only: of an edited text, those that differ. */
export function gistOf(found: string): string {
  const [, before, after] = EDIT.exec(found) ?? [];
  if (before && after) return differingWords(before.split(/\s+/), after.split(/\s+/));
  return found.replace(/^Text (?:added|removed): /, '');
}
