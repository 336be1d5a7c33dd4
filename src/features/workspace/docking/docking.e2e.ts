/*
 * Drives the docking in a browser with a real mouse: panels are dragged, resized, shaded and
 * hidden, then the boxes, tabs and toasts that result are checked. The expected pixels follow from
 * the limits in the docking geometry, so changing a limit means changing numbers here. Steps build
 * on each other within a test, and their order matters. Where the control itself is not under
 * test, `window.ACT` or `window.OrvaneDockManager` is called directly.
 */
import type { Locator } from '@playwright/test';
import type { Point } from '#core/geometry';
import { type App, expect, test } from '#tests/driver';
import { settled } from '#tests/driver/compare';

/**
 * Playwright answers null for an element that is not visible. Throwing here names the cause and
 * spares the callers a null check.
 */
async function boxOf(target: Locator) {
  const box = await target.boundingBox();
  if (!box) throw new Error('The element is not on screen.');
  return box;
}

async function centreOf(target: Locator): Promise<Point> {
  const { x, y, width, height } = await boxOf(target);
  return { x: x + width / 2, y: y + height / 2 };
}

const dragTo = async (app: App, handle: Locator, to: Point): Promise<void> => app.drag([await centreOf(handle), to]);

/**
 * A strip may hold tabs that are hidden, so `:visible` keeps the expected texts to what a user
 * sees.
 */
const shownTabs = (app: App, strip: string): Locator => app.page.locator(`${strip} [role=tab]:visible`);

test('a tab is dragged to a dock, floated, resized, shaded, sent home and hidden', async ({ app, page }) => {
  const pane = page.locator('#odock-pane-diffs');
  const title = pane.locator('.odock-pane-header > b');
  const compass = page.locator('#odock-dock-compass');
  const sidebarTabs = shownTabs(app, '.odock-sidebar-tabs');
  await expect(sidebarTabs).toHaveText(['Diffs', 'Text', 'CAM/DFM', 'Markups', 'Vis']);

  const textTab = await centreOf(page.locator('[data-t=t]'));
  // Five pixels is under the drag threshold of 6, so this counts as a click: the panel comes to
  // the front of its zone and does not float.
  await app.drag([textTab, { x: textTab.x + 5, y: textTab.y }]);
  await expect(page.locator('#odock-zone-right-up #odock-pane-text')).toBeVisible();

  await page.locator('[data-t=d]').hover();
  await page.mouse.down();
  await page.mouse.move(700, 300, { steps: 3 });
  await expect(sidebarTabs).toHaveText(['Text', 'CAM/DFM', 'Markups', 'Vis']);
  // Diffs was behind the Text tab and had no size to measure, so it floats off at 330 by 380. Its
  // top is the pointer's 300 less the grip of 14, which gives 286.
  expect(await boxOf(pane)).toMatchObject({ y: 286, width: 330, height: 380 });
  // Measured in the middle of the drag, since the compass is hidden at other times.
  const target = await centreOf(compass.locator('[data-zone=right-down]'));
  await page.mouse.move(target.x, target.y);
  await expect(compass.locator('.active-drop')).toContainText('Right Down');
  await page.mouse.up();
  await expect(app.toast).toHaveText('Docked "Differences & DRC" → Right-Down Dock');
  await expect(page.locator('#odock-zone-right-down #sum')).toBeVisible();
  await expect(compass).toBeHidden();

  // Dropped in the window's top right corner, the pane is held at its margins: y at 36, and x at
  // no more than 1500 - 120 = 1380.
  await dragTo(app, title, { x: 1499, y: 0 });
  await expect(app.toast).toContainText('Detached "Differences & DRC" as a floating window');
  const corner = await boxOf(pane);
  expect(corner.y).toBe(36);
  expect(corner.x).toBeLessThanOrEqual(1380);
  await dragTo(app, title, { x: 500, y: 250 });
  // Pulling the corner to the window's origin asks for a negative size, which the float limits
  // raise to 250 by 180.
  await dragTo(app, pane.locator('.odock-resize.corner'), { x: 0, y: 0 });
  expect(await boxOf(pane)).toMatchObject({ width: 250, height: 180 });

  await title.dblclick();
  // `getByTitle` matches part of a title, so this finds the shade button by its first word.
  await expect(pane.getByTitle('Minimize')).toHaveText('□');
  expect((await boxOf(pane)).height).toBeLessThan(32);
  await app.showView('edit');
  await expect(pane).toBeHidden();
  await app.showView('compare');

  // The first close sends the separated panel home. The second finds it at home and hides it.
  await pane.getByTitle('Close / Return Panel').click();
  await expect(page.locator('#odock-zone-right-up #sum')).toBeVisible();
  await pane.getByTitle('Close / Return Panel').click();
  await expect(app.toast).toHaveText('Hidden "Differences & DRC" — Reopen anytime from Settings → Panels & Layout.');
  await expect(pane).toBeHidden();
});

test('the popover arranges the panels and the splitters size their zones', async ({ app, page }) => {
  const popover = page.locator('#odock-layout-popover');
  const zone = (code: string) => boxOf(page.locator(`#odock-zone-${code}`));
  await page.evaluate(() => window.ACT.toggleLayoutPopover());
  await popover.getByText('Dual-Side Quad').click();
  await expect(app.toast).toHaveText('Applied Workspace Layout Preset: DOCK QUAD');
  await expect(shownTabs(app, '#odock-zone-right-down')).toHaveText(['CAM', 'Text']);
  await popover.locator('[data-panel=text][data-zone=bottom]').click();
  await page.mouse.click(800, 200);
  await expect(popover).toBeHidden();

  // Pulled to the very top, the upper zone still keeps the least share, 0.18.
  await dragTo(app, page.locator('#odock-split-right-ud'), { x: 1300, y: 0 });
  const [upper, lower] = [(await zone('right-up')).height, (await zone('right-down')).height];
  expect(upper / (upper + lower)).toBeCloseTo(0.18, 2);
  await dragTo(app, page.locator('#odock-split-left'), { x: 1400, y: 300 });
  // The left dock stops at 0.42 of the window's width: 1500 × 0.42 = 630.
  expect((await boxOf(page.locator('#odock-dock-left'))).width).toBe(630);
  await dragTo(app, page.locator('#odock-split-bottom'), { x: 800, y: 0 });
  // The bottom dock stops at 0.48 of the window's height, here 441.6. A precision of 0 allows a
  // difference of under half a pixel.
  expect((await zone('bottom')).height).toBeCloseTo(920 * 0.48, 0);
  await page.locator('#odock-split-bottom').dblclick();
  expect((await zone('bottom')).height).toBe(220);

  await page.evaluate(() => window.ACT.toggleLayoutPopover());
  for (const box of await popover.getByRole('checkbox').all()) await box.uncheck();
  await expect(popover.locator('.chip.on')).toHaveCount(0);
  // With all panels hidden the docks take no room, and the viewport has the full width.
  expect((await boxOf(page.locator('#vp'))).width).toBe(1500);
  await popover.getByRole('checkbox', { name: 'Markups' }).check();
  // A zone that is alone in its column fills it, whatever the split ratio says.
  expect((await zone('left-down')).height).toBe((await boxOf(page.locator('#vp'))).height);
});

test('a panel that is asked for reopens the sidebar; docking alone does not', async ({ app, page }) => {
  const pane = page.locator('#odock-pane-cam');
  await app.press('.qv-sidebar-collapse-btn');
  await page.evaluate(() => window.OrvaneDockManager.dockPanel('cam', 'right-down'));
  await expect(pane).toBeHidden();
  // Unlike `dockPanel`, this opens a collapsed sidebar when the panel sits in one of the right
  // zones.
  await page.evaluate(() => window.OrvaneDockManager.activatePanel('cam'));
  await expect(pane).toBeVisible();
});

test('floating panes stay within reach when the window shrinks', async ({ app: { page } }) => {
  await page.evaluate(() => window.ACT.applyDockPreset('dock-floating'));
  await page.setViewportSize({ width: 980, height: 600 });
  // The CSS `min()` in the pane's position does this, as it follows the window by itself.
  await expect(page.locator('#odock-pane-diffs .odock-pane-header > b')).toBeInViewport();
});

test('every docked layout shows a difference in the smallest window', async ({ app, page }) => {
  await page.setViewportSize({ width: 980, height: 600 });
  await page.evaluate(() => window.ACT.sampleSchematic());
  await settled(app);
  for (const preset of ['dock-right-split', 'dock-quad', 'dock-left-split', 'dock-bottom-console']) {
    await page.evaluate((id) => window.ACT.applyDockPreset(id), preset);
    // The preset's id is passed as the message, so that a failure names the layout it happened in.
    await expect(page.locator('.defect-item').first(), preset).toBeInViewport({ ratio: 0.9 });
  }
});
