/*
 * Checks in the running app how a scan of all pages orders its drawing and reuses memory. Both
 * tests set `scanMax` to 1 before opening a pair of six pages, so the scan starts only when its
 * button is pressed. The first holds back messages to the workers to see the order of drawing; the
 * second lets the scan finish and reads the pixels of a blank page.
 */
import { PDFDocument } from '@cantoo/pdf-lib';
import { expect, test } from '#tests/driver';
import { openPair, settled } from '#tests/driver/compare';
import { revision } from '../fixtures/revisions';

test('a page that the user turns to during a scan is drawn before the others', async ({ app, page }) => {
  await app.start();
  await page.evaluate(() => Object.assign(window.PREF, { scanMax: 1 }));
  await openPair(app, await revision('A', { pageCount: 6 }), await revision('B', { pageCount: 6 }));
  const held = await page.evaluateHandle(() => {
    const { postMessage } = Worker.prototype;
    const requests: { n: number; send(): void }[] = [];
    Worker.prototype.postMessage = new Proxy(postMessage, {
      apply(target, worker, [request, transfer]) {
        // Goes to the original function directly; through the prototype the request would be
        // caught again.
        const send = () => Reflect.apply(target, worker, [request, transfer]);
        if (request.type === 'paint') requests.push({ n: request.job.n, send });
        else send();
      },
    });
    return requests;
  });
  const drawn = () => held.evaluate((requests) => requests.map(({ n }) => n));

  await app.press('#rib-scan-all');
  await expect.poll(drawn).toEqual([2, 2]);
  await page.locator('#pages [data-page="6"]').click();
  await expect.poll(() => page.evaluate(() => window.CMP.n)).toBe(6);
  // By then it waits in line.
  await page.evaluate(() => Promise.all([window.CMP.A, window.CMP.B].map((document) => document?.getPage(6))));
  // Letting page 2 go makes room for the next in line. The proxy stays in place, so page 6 is held
  // as well and page 3 cannot follow it into the list.
  await held.evaluate((requests) => {
    for (const { send } of requests) send();
  });
  await expect.poll(drawn).toEqual([2, 2, 6, 6]);
});

test('pages that take over the memory of earlier ones show nothing of them, and no page button moves', async ({
  app,
  page,
}) => {
  // So small a machine keeps the pixels of two pages.
  await page.addInitScript(() => Object.defineProperty(navigator, 'deviceMemory', { value: 4 }));
  await app.start();
  const inkedPages = async (name: string, inked: number) => {
    const document = await PDFDocument.create();
    // With `inked` 5, pages 1 to 5 carry a rectangle and page 6 is blank in both files, so any ink
    // found there comes from an earlier page.
    for (let n = 1; n <= 6; n++) {
      const sheet = document.addPage([792, 612]);
      if (n <= inked) sheet.drawRectangle({ x: 50, y: 50, width: 600, height: 500 });
    }
    return { name, bytes: await document.save() };
  };
  const places = () =>
    page.locator('#pages button').evaluateAll((buttons) => buttons.map((one) => one.getBoundingClientRect().left));
  await page.evaluate(() => Object.assign(window.PREF, { scanMax: 1 }));
  await openPair(app, await inkedPages('a.pdf', 0), await inkedPages('b.pdf', 5));
  const placesAtFirst = await places();
  await app.press('#rib-scan-all');
  await settled(app);
  expect(await places()).toEqual(placesAtFirst);
  await page.evaluate(() => window.ACT.cGoto(6));
  await settled(app);
  const left = await page.evaluate(() => {
    const { cur, scans } = window.CMP;
    // White, opaque pixels leave 255 as the one byte value.
    const pixels = cur && [...new Set([cur.A, cur.B].flatMap(({ data }) => [...new Set(data)]))];
    return { n: cur?.n, pixels, classes: cur && [...new Set(cur.classes)], listed: scans.get(6)?.regions };
  });
  expect(left).toEqual({ n: 6, pixels: [255], classes: [0], listed: [] });
});
