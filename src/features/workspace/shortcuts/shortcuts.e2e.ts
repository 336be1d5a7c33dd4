/*
 * Drives the shortcuts through the running app with real key presses and pointer clicks. The tests
 * follow a key from its recording through a restart to the reset, then check what one key means in
 * each view, in a field and behind a modal. The last two cover compare's fixed keys and which keys
 * a focused control keeps. Steps build on each other within a test, so the order of the presses
 * matters.
 */
import { type App, expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { drawing } from '../../compare/fixtures/drawings';

const editorOf = ({ page }: App) => page.locator('#qv-keyboard-hud-modal');

async function loadSamplePair(app: App): Promise<void> {
  await app.page.evaluate(() => window.ACT.sampleSchematic());
  await settled(app);
}

test('a key recorded in the editor outlives a restart, until all are reset', async ({ app, page }) => {
  const editor = editorOf(app);
  // Counts rows per visible section, so cards hidden by the category drop out of the list, while
  // cards without a match stay in as 0.
  const rowCounts = () =>
    editor.locator('section:visible').evaluateAll((all) => all.map((one) => one.querySelectorAll('.qv-sc-row').length));
  const stored = () => page.evaluate(() => localStorage.getItem('qv_custom_shortcuts'));
  await app.pressKeys('F1');
  await expect(editor).toContainText('HUD · F1 / ? (Defaults)');
  expect(await rowCounts()).toEqual([26, 21, 33, 47, 20]);

  await editor.locator('#qv-hud-search-in').pressSequentially('net tracer');
  expect(await rowCounts()).toEqual([0, 0, 1, 0, 0]);
  await expect(editor).toContainText('No shortcuts in this section match "net tracer".');
  // The first Escape clears the query and leaves the editor open, which the click on the next line
  // depends on.
  await app.pressKeys('Escape');
  await editor.locator('[data-sccat=cam]').click();
  expect(await rowCounts()).toEqual([33]);

  const edit = editor.locator('[data-sc-id=cmp_net_tracer]');
  await edit.click();
  // A modifier alone must not end the recording.
  await app.pressKeys('Shift');
  await expect(edit).toHaveText('Press key combo...');
  // Here Escape cancels the recording and the dispatcher takes it, so the modal stays open.
  await app.pressKeys('Escape');
  await expect(edit).toHaveText('Unbound ✎ Edit');
  await expect(editor.locator('[data-sc-row=cmp_net_tracer]')).toContainText('Alt+N runs another command in Compare.');
  // A cancelled recording writes nothing, so the storage has no entry yet.
  expect(await stored()).toBeNull();
  await edit.click();
  await app.pressKeys('Control+Alt+n');
  await expect(app.toast).toHaveText('Bound "Open Net Tracer & Pin Cross-Probe" to Ctrl+Alt+N');
  await expect(editor).toContainText('(1 Custom)');
  // No other row held this combination, so nothing is exchanged and a single entry is stored.
  expect(await stored()).toBe('{"cmp_net_tracer":"ctrl+alt+n"}');

  await app.start();
  await app.pressKeys('Control+Alt+n');
  await expect(page.locator('.qv-modal')).toContainText('Netlist & Pin Cross-Probe');
  await app.pressKeys('Escape', '?');
  await editor.locator('#qv-hud-reset-all-btn').click();
  await expect(app.toast).toHaveText('Restored all keyboard shortcuts to factory defaults.');
  // A reset stores an empty map; it does not remove the entry.
  expect(await stored()).toBe('{}');
});

test('one key does what each view means by it, and nothing in a field or behind a modal', async ({ app, page }) => {
  const revA = () => page.evaluate(() => window.CMP.names.A);
  const draftingTool = () => page.evaluate(() => window.DXFStudio.StudioState.activeTool);
  const entityCount = () => page.evaluate(() => (window.DXFState.parsedA ?? window.DXFState.parsedB)?.entities.length);
  await loadSamplePair(app);
  const first = await revA();
  // The letter lands in the search box, which has the focus when the editor opens.
  await app.pressKeys('F1', 's');
  await expect(page.locator('#qv-hud-search-in')).toHaveValue('s');
  // In the box Alt+S swaps nothing. Of the two Escapes, the first clears the "s" and the second
  // closes the modal.
  await app.pressKeys('Alt+s', 'Escape', 'Escape');
  expect(await revA()).toBe(first);
  await app.pressKeys('Alt+s');
  await expect.poll(revA).not.toBe(first);
  await app.idle();

  // The same Alt+S now opens a modal about symbols in the edit view, and further down it picks the
  // spline tool in the dxf view.
  await app.pressKeys('Control+2', 'Alt+s');
  await expect(page.locator('.qv-modal')).toContainText('Symbol');
  await app.pressKeys('Escape', 'Control+3');
  await page.evaluate(() => window.ACT.dxfNew());
  await page.locator('#dxf-cmd-input').press('Alt+s');
  // The command line is a field, so the key leaves the tool as it was until the focus is gone.
  expect(await draftingTool()).toBe('select');
  await page.locator('#dxf-cmd-input').blur();
  await app.pressKeys('Alt+s');
  expect(await draftingTool()).toBe('spline');

  // Everything is selected before the editor opens, so a Delete that got past the modal would
  // remove the entity. The "e" goes into the search box, which is why two Escapes follow.
  await app.pressKeys('Escape', 'Control+a', 'F1', 'Backspace', 'Delete', 'e', 'Escape', 'Escape');
  expect(await entityCount()).toBe(1);
  // The same key deletes once the modal is gone, which proves that the selection had lasted.
  await app.pressKeys('Delete');
  expect(await entityCount()).toBe(0);
  await app.pressKeys('Control+z');
  expect(await entityCount()).toBe(1);
});

test("Compare's keys blink, nudge, filter and pick ribbon tabs", async ({ app, page }) => {
  const mode = () => page.evaluate(() => window.CMP.mode);
  await loadSamplePair(app);
  // What Space does depends on the mode set before it: after 6 it shows B, after 1 it blinks.
  await app.pressKeys('6', 'Space');
  expect(await mode()).toBe('B');
  await app.pressKeys('1', 'Space');
  expect(await mode()).toBe('blink');

  // Two nudges of x1 add up to 2, and one with Shift moves y by -0.1. Alt+2 opens the second
  // ribbon tab, and Shift+Digit2 turns on the enhancing filter.
  await app.pressKeys('1', 'Alt+2', 'Alt+ArrowRight', 'Alt+ArrowRight', 'Alt+Shift+ArrowUp', 'Shift+Digit2');
  await settled(app);
  await expect(page.locator('#view-compare .qv-tab-btn.active')).toHaveText('Layers & Align');
  await expect(page.locator('#dx')).toHaveValue('2');
  await expect(page.locator('#dy')).toHaveValue('-0.1');
  await expect(page.locator('#rib-enh-boost')).toHaveAttribute('aria-pressed', 'true');

  // Enter finishes the tool while its clicked button has the focus, but presses a button reached by Tab.
  await app.press('#rib-dist');
  await app.pressKeys('Enter');
  await expect(page.locator('#rib-dist')).toHaveAttribute('aria-pressed', 'true');
  await app.pressKeys('Tab', 'Enter');
  await expect(page.locator('#rib-poly')).toHaveAttribute('aria-pressed', 'true');
  await app.pressKeys('Escape');
  await expect(app.toast).toHaveText('Exited active tool.');
});

test('a list, slider or check box gives the keys back after the pointer, and keeps them after Tab', async ({
  app,
  page,
}) => {
  // Both pages differ, so there are two differences to step between.
  const changed = { squares: [{ x: 100, y: 100 }] };
  await openPair(app, await drawing('a.pdf', [{}, {}]), await drawing('b.pdf', [changed, changed]));
  const status = page.getByLabel('Status of difference 1');
  // Presses the keys, waits for the view to settle and checks which difference is current; the
  // joined keys name the step in a failure.
  const turnsTo = async (number: number, ...keys: string[]) => {
    await app.pressKeys(...keys);
    await settled(app);
    expect(await page.evaluate(() => window.CMP.n), keys.join()).toBe(number);
  };

  // The open list is the browser's own window, which only keys can reach from here.
  await status.click();
  await app.pressKeys('End', 'ArrowUp', 'Enter');
  await expect(status).toHaveValue('Flagged');
  // Two keys in a row end on the second and last difference. The status read afterwards shows that
  // the arrows did not change the list.
  await turnsTo(2, 'ArrowDown', 'PageDown');
  await turnsTo(1, 'ArrowLeft');
  await expect(status).toHaveValue('Flagged');

  await page.locator('[data-t=vis]').click();
  const [slider, tick] = [page.locator('#alg-tol-rng'), page.locator('#alg-chk-grid')];
  await slider.click();
  const tolerance = await slider.inputValue();
  // After a click the arrow and End go to the view, so the slider keeps its value.
  await turnsTo(2, 'ArrowUp', 'End');
  await expect(slider).toHaveValue(tolerance);
  // Tab and back puts the focus on the same slider by keyboard. Now the left arrow moves the
  // slider, and the difference stays at 2.
  await turnsTo(2, 'Tab', 'Shift+Tab', 'ArrowLeft');
  await expect(slider).not.toHaveValue(tolerance);

  // Clicking the label's text ticks the box by pointer, so the Space after it must not untick it,
  // and Home still goes to the first difference.
  await page.locator('label', { has: tick }).locator('span').click();
  await turnsTo(1, 'Space', 'Home');
  await expect(tick).toBeChecked();
  await app.pressKeys('Tab', 'Shift+Tab', 'Space');
  await expect(tick).not.toBeChecked();
});
