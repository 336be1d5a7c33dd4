/*
 * Holds back the drawing of pages so that long jobs can be called off midway, then checks that the
 * page on screen and the list of compared pages are as before and that no file was written. Once
 * the held requests are let go, a report has to compare the remaining pages itself.
 */
import { type App, expect, test } from '#tests/driver';
import { auditText, openPair, settled } from '#tests/driver/compare';
import { revision } from '../fixtures/revisions';

/** Opens four pages of which one is compared, and keeps the others from being drawn until the answer is called. */
async function openSlowPages(app: App): Promise<() => Promise<void>> {
  // Set before the pair is opened, or the opening scan could take in more than page 1.
  await app.page.evaluate(() => Object.assign(window.PREF, { scanMax: 1 }));
  const [a, b] = [await revision('A', { pageCount: 4 }), await revision('B', { pageCount: 4 })];
  await openPair(app, a, b);
  const held = await app.page.evaluateHandle(() => {
    const { postMessage } = Worker.prototype;
    const requests: (() => void)[] = [];
    // Replacing the method on the prototype also catches workers that are already running.
    // Requests other than painting pass at once.
    Worker.prototype.postMessage = new Proxy(postMessage, {
      apply(target, worker, request) {
        const send = () => Reflect.apply(target, worker, request);
        if (request[0].type === 'paint') requests.push(send);
        else send();
      },
    });
    return { postMessage, requests };
  });
  return () =>
    held.evaluate(({ postMessage, requests }) => {
      Worker.prototype.postMessage = postMessage;
      for (const send of requests) send();
    });
}

test('Cancel ends a page turn or a report and Stop a scan, and what they have left is compared for the next report', async ({
  app,
  page,
}) => {
  const drawAgain = await openSlowPages(app);
  const written: string[] = [];
  page.on('download', (download) => written.push(download.suggestedFilename()));

  for (const longJob of ['#pages [data-page="3"]', '#rib-export-audit']) {
    await app.press(longJob);
    await page.locator('#qv-lc').click();
    await app.idle();
    expect(await settled(app)).toMatchObject({ compared: [1], failed: [] });
    // Both the chosen page and the analysis on screen must be back at page 1.
    expect(await page.evaluate(() => [window.CMP.n, window.CMP.cur?.n])).toEqual([1, 1]);
  }

  await app.press('#rib-scan-all');
  await page.locator('#stopScanBtn').click();
  expect(await settled(app)).toMatchObject({ compared: [1], failed: [] });
  expect(written).toEqual([]);
  await expect(page.locator('#st')).toHaveText('Stopped. 1 of 4 pages compared.');

  // The report needs pages 2 to 4 drawn, so it would wait forever if painting were still held.
  await drawAgain();
  expect(await auditText(app)).not.toContain('not compared whole');
  expect(await settled(app)).toMatchObject({ compared: [1, 2, 3, 4], failed: [] });
  await expect(page.locator('#st')).toContainText('4 pages');
});
