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

/** What the comparison found, for a row that has room for a few words only: of an edit, those that differ. */
export function gistOf(found: string): string {
  const [, oldText, newText, before, after] = EDIT.exec(found) ?? [];
  if (oldText && newText) return differingWords(oldText.split(/\s+/), newText.split(/\s+/));
  if (before && after) return differingWords(before.split(/[\s(),]+/), after.split(/[\s(),]+/));
  return found.replace(/^Text \w+: /, '');
}
