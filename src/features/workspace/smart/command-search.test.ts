/*
 * Checks search ranks against the real command table, so rewording a title or category can change
 * these scores.
 */
import { expect, test } from 'vitest';
import { searchCommands } from './command-search';

// The 120s for `smart` come from categories, the 60 from scattered letters.
test.each([
  ['purge', ['smart_purge 120']],
  ['  SWITCH ', ['view_compare 200', 'view_edit 200', 'view_dxf 200']],
  ['smart', ['smart_purge 200', 'dismiss_cosmetic 120', 'checkpoint 120', 'view_edit 60']],
  ['smp', ['smart_purge 60', 'view_compare 60', 'view_edit 60']],
  ['zzz', []],
])('the search "%s" ranks its matches', (query, ranking) => {
  expect(searchCommands(query).map(({ command, score }) => `${command.id.replace('cmd_', '')} ${score}`)).toEqual(
    ranking,
  );
});
