/*
 * Runs the enabled entries of the listed drop-down menus and of the command palette in each scene.
 * The entries are read from the page at run time, so a new one is covered without a change here. A
 * Walker takes them as steps, lets the page come to rest after each and restores a spoilt scene.
 */
import { test } from '#tests/driver';
import { SCENES } from './scenes';
import { dropDown, type Surface } from './surfaces';
import { Walker } from './walker';

/** In two shares of about equal work. */
const DROP_DOWNS = [
  ['File', 'Edit', 'Tools'],
  ['View', 'Help'],
];

async function walkMenu(walker: Walker, menu: Surface): Promise<void> {
  // Read once, before the first step: an entry that a later step enables is not visited, and one
  // that has gone by its turn is passed over silently.
  for (const entry of await menu(walker.app)) {
    if (!entry.disabled) await walker.step(entry.name, () => menu(walker.app, entry));
  }
}

/** Runs in the page. */
function runFromPalette(rowId: string): void {
  window.ACT.commandPalette();
  document.getElementById(rowId)?.click();
}

test.slow();

for (const scene of SCENES) {
  for (const names of DROP_DOWNS) {
    test(`every entry of ${names.join(', ')} runs: ${scene.name}`, async ({ app }) => {
      const walker = await Walker.enter(app, scene);
      for (const name of names) await walkMenu(walker, dropDown(name));
      walker.expectSteps(25);
    });
  }

  test(`every command of the palette runs: ${scene.name}`, async ({ app }) => {
    const walker = await Walker.enter(app, scene);
    await app.page.evaluate(() => window.ACT.commandPalette());
    for (const id of await app.page.locator('.qv-cmd-pal-row').evaluateAll((rows) => rows.map((row) => row.id))) {
      await walker.step(id, () => app.page.evaluate(runFromPalette, id));
    }
    walker.expectSteps(5);
  });
}
