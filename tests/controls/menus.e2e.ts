import { test } from '#tests/driver';
import { SCENES } from './scenes';
import { Walker } from './walker';

/** In two shares of about equal work. */
const DROP_DOWNS = [
  ['File', 'Edit', 'Tools'],
  ['View', 'Help'],
];

interface Opener {
  selector: string;
  event: 'click' | 'contextmenu';
}

/** Runs in the page. Opens a menu, chooses along `path`, and answers the entries of the panel that is then on top. */
function follow({ selector, event, path }: Opener & { path: readonly number[] }) {
  const topEntries = () => [...([...document.querySelectorAll('.menu')].at(-1)?.querySelectorAll('button') ?? [])];
  window.dispatchEvent(new Event('blur'));
  const target = document.querySelector(selector);
  if (!target) throw new Error(`There is no ${selector}.`);
  const { x, y, width, height } = target.getBoundingClientRect();
  const centre = { clientX: x + width / 2, clientY: y + height / 2 };
  target.dispatchEvent(new MouseEvent(event, { ...centre, bubbles: true, cancelable: true }));
  for (const index of path) topEntries().at(index)?.click();
  return topEntries().map(({ textContent, disabled, ariaHasPopup }) => ({
    label: textContent,
    disabled,
    isSubmenu: ariaHasPopup !== null,
  }));
}

async function walkMenu(walker: Walker, opener: Opener, path: readonly number[] = []): Promise<void> {
  const { page } = walker.app;
  const entries = await page.evaluate(follow, { ...opener, path });
  for (const [index, { label, disabled, isSubmenu }] of entries.entries()) {
    if (disabled) continue;
    if (isSubmenu) await walkMenu(walker, opener, [...path, index]);
    else await walker.step(label, () => page.evaluate(follow, { ...opener, path: [...path, index] }));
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
      for (const name of names) await walkMenu(walker, { selector: `.mb[data-menu-key=${name}]`, event: 'click' });
      walker.expectSteps(25);
    });
  }

  test(`every entry of the context menus runs: ${scene.name}`, async ({ app }) => {
    const walker = await Walker.enter(app, scene);
    for (const selector of scene.surfaces) await walkMenu(walker, { selector, event: 'contextmenu' });
    walker.expectSteps(scene.open ? 10 : 0);
  });

  test(`every command of the palette runs: ${scene.name}`, async ({ app }) => {
    const walker = await Walker.enter(app, scene);
    await app.page.evaluate(() => window.ACT.commandPalette());
    for (const id of await app.page.locator('.qv-cmd-pal-row').evaluateAll((rows) => rows.map((row) => row.id))) {
      await walker.step(id, () => app.page.evaluate(runFromPalette, id));
    }
    walker.expectSteps(5);
  });
}
