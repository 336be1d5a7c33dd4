/*
 * Works the ribbon of each scene's view as a tour of one stop, then the tab that a board brings
 * forward, and checks that no icon comes out empty.
 */
import { expect, test } from '#tests/driver';
import type { ViewName } from '#ui/views';
import { BOARD, SCENES } from './scenes';
import { panel } from './surfaces';
import { walkTour } from './tour';

const LANDMARKS: Record<ViewName, string> = { compare: 'rib-openA', edit: 'eOpen', dxf: 'dxf-st-blank' };

test.slow();

for (const scene of SCENES) {
  test(`every control of the ribbon works: ${scene.name}`, async ({ app }) => {
    // Panels of tabs that are not in front count too: controls are found and worked in the page,
    // where visibility does not matter.
    const surface = panel(`#view-${scene.view} .qv-ribbon-container`);
    await walkTour(app, { scene, stops: [{ surface, offers: LANDMARKS[scene.view] }] });
  });
}

test('every control of the CAD & CAM tab works with a board', async ({ app }) => {
  const surface = panel('#view-compare .qv-ribbon-panel.active');
  await walkTour(app, { scene: BOARD, stops: [{ surface, offers: 'rib-cam-compare' }] });
});

test('every icon has a drawing', async ({ app }) => {
  const blank = await app.page.evaluate(() => {
    const canvas = document.body.appendChild(document.createElementNS('http://www.w3.org/2000/svg', 'svg'));
    const isIcon = (name: string): name is keyof typeof window.IC => name in window.IC;
    return Object.keys(window.IC)
      .filter(isIcon)
      .filter((name) => {
        canvas.innerHTML = window.ic(name);
        const { width, height } = canvas.getBBox();
        // The sum, because a level line has no height and is still a drawing: 12 + 0 passes, 0 + 0
        // is blank.
        return width + height === 0;
      });
  });
  expect(blank).toEqual([]);
});
