import { expect, test } from 'vitest';
import { followImages, imageAreasOn } from './image-areas';

function followedCanvas(): CanvasRenderingContext2D {
  const context = Object.assign(Object.create(null), {
    canvas: { width: 100, height: 100 },
    drawImage: () => {},
    getTransform: () => ({ a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 }),
  });
  followImages(context);
  return context;
}

test('an image on canvases that are drawn on each other over and over is known once', () => {
  const [layer, sheet] = [followedCanvas(), followedCanvas()];
  layer.drawImage(Object.assign(Object.create(null), { displayWidth: 20, displayHeight: 20 }), 60, 60);
  for (let round = 0; round < 9; round++) {
    sheet.drawImage(layer.canvas, 0, 0);
    layer.drawImage(sheet.canvas, 0, 0);
  }
  expect(imageAreasOn(sheet.canvas)).toEqual([{ x: 60, y: 60, w: 20, h: 20 }]);
});
