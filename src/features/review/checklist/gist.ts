/** Both states of an edit: the texts between the quotes, or two descriptions of an entity. */
const EDIT = /"(.+)" → "(.+)"|: (.+) {2}→ {2}(.+)/;

/** Two wordings without the words that they begin and end with alike. One word is always left of each. */
function differingWords(was: readonly string[], is: readonly string[]): string {
  const spare = Math.min(was.length, is.length) - 1;
  let head = 0;
  while (head < spare && was[head] === is[head]) head++;
  let tail = 0;
  while (tail < spare - head && was.at(-1 - tail) === is.at(-1 - tail)) tail++;
  return [was, is].map((words) => words.slice(head, words.length - tail).join(' ')).join(' → ');
}

/** Of two descriptions with as many values, those that differ. A moved line has the same change at both ends. */
function differingValues(was: readonly string[], is: readonly string[]): string {
  if (was.length !== is.length) return differingWords(was, is);
  const changes = new Map(was.map((value, i) => [`${value} ${is[i]}`, { old: value, now: is[i] }]));
  const differing = [...changes.values()].filter(({ old, now }) => old !== now);
  return [differing.map(({ old }) => old), differing.map(({ now }) => now)].map((side) => side.join(' ')).join(' → ');
}

/** What the comparison found, for a row that has room for a few words only: of an edit, those that differ. */
export function gistOf(found: string): string {
  const [, oldText, newText, before, after] = EDIT.exec(found) ?? [];
  if (oldText && newText) return differingWords(oldText.split(/\s+/), newText.split(/\s+/));
  if (before && after) return differingValues(before.split(/[\s(),]+/), after.split(/[\s(),]+/));
  return found.replace(/^Text \w+: /, '');
}
