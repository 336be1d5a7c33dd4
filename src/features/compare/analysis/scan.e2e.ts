import { expect, test } from '#tests/driver';
import { openPair } from '#tests/driver/compare';
import { revision } from '../fixtures/revisions';

test('a scan draws two pages at once, and the page that the user turns to before the others', async ({ app, page }) => {
  await page.addInitScript(() => Object.defineProperty(navigator, 'hardwareConcurrency', { value: 8 }));
  await app.start();
  await page.evaluate(() => Object.assign(window.PREF, { scanMax: 1 }));
  await openPair(app, await revision('A', { pageCount: 6 }), await revision('B', { pageCount: 6 }));
  const held = await page.evaluateHandle(() => {
    const { postMessage } = Worker.prototype;
    const requests: { n: number; send(): void }[] = [];
    Worker.prototype.postMessage = new Proxy(postMessage, {
      apply(target, worker, [request, transfer]) {
        const send = () => Reflect.apply(target, worker, [request, transfer]);
        if (request.type === 'paint') requests.push({ n: request.job.n, send });
        else send();
      },
    });
    return requests;
  });
  const drawn = () => held.evaluate((requests) => requests.map(({ n }) => n));

  await app.press('#rib-scan-all');
  await expect.poll(drawn).toEqual([2, 2, 3, 3]);
  await page.locator('#pages [data-page="6"]').click();
  await expect.poll(() => page.evaluate(() => window.CMP.n)).toBe(6);
  await held.evaluate((requests) => {
    for (const { send } of requests.slice(2)) send();
  });
  await expect.poll(drawn).toEqual([2, 2, 3, 3, 6, 6]);
});
