import { expect, it } from 'vitest';
import { withoutDeeperCopies } from './pickers';

it.each([
  ['drill files in a folder of their own', 'r/a.gtl r/Drill/a.drl', 'r/a.gtl r/Drill/a.drl'],
  ['an older copy', 'r/a.gtl r/a.drl r/old/a.gtl r/old/a.drl', 'r/a.gtl r/a.drl'],
  ['layers of one name side by side', 'r/top/cu.gbr r/bottom/cu.gbr', 'r/top/cu.gbr r/bottom/cu.gbr'],
  ['an archive of which a part is unpacked', 'r/a.zip:a.gtl r/a.zip:a.drl r/a/a.gtl', 'r/a.zip:a.gtl r/a.zip:a.drl'],
  ['an archive beside its layers', 'r/a.gtl r/a.zip:a.gtl r/a.zip:a.drl', 'r/a.gtl r/a.zip:a.drl'],
])('takes each file of a folder once: %s', (_, given, taken) => {
  const files = given.split(' ').map((place) => {
    const [path, member] = place.split(':');
    const name = path.split('/').at(-1) ?? '';
    return member ? { name: member, path: member, archive: { name, path }, place } : { name, path, place };
  });
  expect(
    withoutDeeperCopies(files)
      .map((file) => Object(file).place)
      .join(' '),
  ).toBe(taken);
});
