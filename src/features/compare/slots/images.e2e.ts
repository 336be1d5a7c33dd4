import type { NamedBytes } from '#bridge/native';
import { type App, expect, test } from '#tests/driver';
import { compareFiles } from '#tests/driver/compare';

/** A white image of 96 by 48 pixels, with or without a black square, as the browser encodes it. */
async function encoded(app: App, extension: string, marked: boolean): Promise<NamedBytes> {
  const url = await app.page.evaluate(
    ({ type, withSquare }) => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 96, height: 48 });
      const context = canvas.getContext('2d');
      if (!context) throw new Error('No canvas');
      context.fillStyle = 'white';
      context.fillRect(0, 0, 96, 48);
      context.fillStyle = 'black';
      if (withSquare) context.fillRect(48, 16, 16, 16);
      return canvas.toDataURL(type, 1);
    },
    { type: `image/${extension}`, withSquare: marked },
  );
  return { name: `photo.${extension}`, bytes: Buffer.from(url.split(',')[1], 'base64') };
}

const ONE_PIXEL_GIF = 'R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAkQBADs=';
const ONE_PIXEL_BMP = 'Qk0eAAAAAAAAABoAAAAMAAAAAQABAAEAGAAAAAAA';

test('images of every format are compared at one point to the pixel', async ({ app }) => {
  for (const format of ['png', 'jpeg', 'webp']) {
    const { pages } = await compareFiles(app.page, await encoded(app, 'png', false), await encoded(app, format, true));
    expect(pages, format).toMatchObject([{ W: 400, H: 200, regions: [{ kind: 'a', x: expect.closeTo(200, -1.5) }] }]);
  }
  const dot = (name: string, base64: string): NamedBytes => ({ name, bytes: Buffer.from(base64, 'base64') });
  const { pages } = await compareFiles(app.page, dot('dot.gif', ONE_PIXEL_GIF), dot('dot.bmp', ONE_PIXEL_BMP));
  expect(pages).toMatchObject([{ W: 5, H: 5, problem: null, regions: [] }]);

  const unreadable = app.page.evaluate(() => window.imageBytesToPDF(Uint8Array.of(0x89, 0x50, 0x4e, 0x47), 'cut.png'));
  await expect(unreadable).rejects.toThrow('Unsupported image format');
});
