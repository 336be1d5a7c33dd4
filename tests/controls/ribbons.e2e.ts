import { expect, test } from '#tests/driver';
import { BOARD_SCENE, SCENES } from './scenes';
import { Walker } from './walker';

/** Runs in the page. Presses a button, or gives a field another value as a user would. */
function operate({ selector, index }: { selector: string; index: number }): void {
  const control = document.querySelectorAll(selector)[index];
  if (control instanceof HTMLSelectElement) {
    control.selectedIndex = control.selectedIndex > 0 ? 0 : 1;
  } else if (control instanceof HTMLInputElement && control.type !== 'checkbox') {
    if (control.type === 'color') control.value = '#336699';
    else control.value = String(Number(control.value) + 1);
  } else {
    if (control instanceof HTMLElement) control.click();
    return;
  }
  if (control.disabled) return;
  for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }));
}

async function walkControls(walker: Walker, container: string): Promise<void> {
  const { page } = walker.app;
  const selector = `${container} :is(button, select, input)`;
  const names = await page
    .locator(selector)
    .evaluateAll((all) => all.map((control) => control.id || control.getAttribute('title') || control.textContent));
  for (const [index, name] of names.entries())
    await walker.step(name, () => page.evaluate(operate, { selector, index }));
}

test.slow();

for (const scene of SCENES) {
  test(`every control of the ribbon works: ${scene.name}`, async ({ app }) => {
    const walker = await Walker.enter(app, scene);
    await walkControls(walker, `#view-${scene.view} .qv-ribbon-container`);
    walker.expectSteps(80);
  });
}

test('every control of the CAD & CAM tab works with a board', async ({ app }) => {
  const walker = await Walker.enter(app, BOARD_SCENE);
  await walkControls(walker, '#view-compare .qv-ribbon-panel.active');
  walker.expectSteps(10);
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
        return width + height === 0;
      });
  });
  expect(blank).toEqual([]);
});
