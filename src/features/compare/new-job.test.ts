import { expect, it } from 'vitest';
import { JobWatch } from './new-job';

/** Each letter is a drawing, Rev A's first, and "-" an empty slot. The last column is what a new job begins with. */
it.each([
  ['the first drawings', 'a- ab', ''],
  ['a later Rev B', 'ab ac ad', ''],
  ['another Rev A', 'ab cb', ''],
  ['both at once', 'ab cd', 'cd'],
  ['one after the other', 'ab cb cd', 'cd'],
  ['one after the other, Rev B first', 'ab ad cd', 'cd'],
  ['one after the other, each closed first', 'ab -b cb c- cd', 'c-'],
  ['a swap', 'ab ba bc', ''],
  ['another single drawing', 'a- c-', 'c-'],
  ['all closed, and others opened', 'ab a- -- c- cd', '--'],
])('%s: %s', (_, revisions, first) => {
  const drawings = new Map([...'abcd'].map((name) => [name, [{ name }]]));
  const job = new JobWatch();
  const begun = revisions.split(' ').filter((held) => job.follow([...held].map((name) => drawings.get(name) ?? [])));
  expect(begun.join()).toBe(first);
});
