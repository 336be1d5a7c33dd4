/*
 * Drives the studio in a real browser and judges the drawing by the pixels on its canvas. The
 * helpers build DXF files around a common frame and name the colour found near a world point. The
 * tests use them to check blocks, layers, selection and comparison, then the handling of unsaved
 * work, and finally whether partial repainting leaves anything behind. Expected colours follow
 * from the coordinates in the records, so both must be changed together.
 */
import type { Point } from '#core/geometry';
import type { Slot } from '#core/slots';
import { crowdedDrawing } from '#engines/dxf/compare/fixtures/crowded-drawing';
import { block, dxfFile, type FileParts, record } from '#engines/dxf/fixtures/dxf-text';
import { expect, test } from '#tests/driver';
import { DxfStudio, dxfFileOf } from '#tests/driver/dxf-studio';

/**
 * A closed rectangle of 200 by 100 that `drawing` puts first in its files; it counts as an entity
 * in the log line checked below.
 */
const FRAME = record('LWPOLYLINE', '70=1 10=0 20=0 10=200 20=0 10=200 20=100 10=0 20=100');

/**
 * `parts` is spread after the default header, so a test can replace the units, but `entities` is
 * taken out beforehand so that the frame cannot be overwritten.
 */
const drawing = (name: string, { entities = [], ...parts }: FileParts) =>
  dxfFileOf(name, dxfFile({ header: '9=$INSUNITS 70=4', ...parts, entities: [FRAME, ...entities] }));

/** The hue of the brightest pixel close to a world point. */
async function inkAt(studio: DxfStudio, point: Point, half?: Slot): Promise<string> {
  // Lets pending changes reach the canvas before its pixels are read.
  await studio.nextFrame();
  const position = await studio.toWindow(point, half);
  const [red, green, blue] = await studio.canvas.evaluate((canvas: HTMLCanvasElement, { x, y }) => {
    const { left, top } = canvas.getBoundingClientRect();
    // Reads a square of 5 by 5 pixels centred on the position, so a thin line is still found if
    // rounding puts it a pixel or two aside.
    const data = canvas.getContext('2d')?.getImageData(x - left - 2, y - top - 2, 5, 5).data ?? [];
    const pixels = Array.from({ length: data.length / 4 }, (_, i) => [...data.slice(4 * i, 4 * i + 3)]);
    return pixels.sort((a, b) => Math.max(...b) - Math.max(...a))[0];
  }, position);
  if (Math.max(red, green, blue) < 55) return 'none';
  // Must come before the hues: in a nearly neutral pixel such as (200, 190, 195) the largest
  // channel says nothing. A pixel of (220, 40, 40) has a spread of 180 and goes on to be called
  // red.
  if (Math.max(red, green, blue) - Math.min(red, green, blue) < 45) return 'grey';
  if (blue > red && blue > green) return 'blue';
  return red > green ? 'red' : 'green';
}

test('draws nested blocks where they belong, and follows layers, selection and the view', async ({ app }) => {
  const studio = new DxfStudio(app);
  await studio.open(
    drawing('blocks.dxf', {
      tables: [record('LAYER', '2=PART 62=3')],
      blocks: [
        block('ARM', record('LINE', '8=0 10=0 20=0 11=40 21=0')),
        block('TURNED', record('INSERT', '8=0 2=ARM 10=0 20=0 50=45')),
        block('LOOP', ...Array.from({ length: 10 }, () => record('INSERT', '2=LOOP 10=0 20=0'))),
      ],
      entities: [record('INSERT', '8=PART 2=TURNED 10=103 20=23 41=-1'), record('INSERT', '2=LOOP 10=50 20=50')],
    }),
  );
  // The arm is turned by 45° and then mirrored in x, so it runs up and to the left from (103,23);
  // this point lies 20 along both axes. The point (83,3), checked for emptiness, is where it would
  // pass if it ran downwards instead.
  const onArm = { x: 83, y: 43 };
  expect(await studio.lastLogLine()).toBe('Opened AutoCAD DXF "blocks.dxf" (3 entities, 2 layers, units: MM).');
  expect([await inkAt(studio, onArm), await inkAt(studio, { x: 83, y: 3 })]).toEqual(['green', 'none']);

  await studio.click(onArm);
  expect(await inkAt(studio, onArm)).toBe('blue');
  // An empty spot inside the frame. The click clears the selection, which is why the arm is
  // expected to be green again after the change of view.
  await studio.click({ x: 150, y: 50 });
  await app.page.evaluate(() => window.DXFStudio.setViewPreset('se_iso'));
  expect(await inkAt(studio, onArm)).toBe('green');
  // The line itself is on layer 0 and only the outer insert is on PART, so hiding PART shows that
  // the content follows the layer of its insert.
  await app.page.evaluate(() => {
    window.DXFStudio.setViewPreset('top');
    window.DXFState.applyLayerStateToParsers('PART', { visible: false });
  });
  expect(await inkAt(studio, onArm)).toBe('none');
});

test('shows what differs between two drawings in different units, overlaid and side by side', async ({ app }) => {
  const studio = new DxfStudio(app);
  // The second file is written in inches but describes the same frame in real size, so the frames
  // coincide only if the units are converted.
  const inches = (millimetres: number): number => millimetres / 25.4;
  const [width, height] = [inches(200), inches(100)];
  const revB = dxfFile({
    header: '9=$INSUNITS 70=1',
    entities: [
      record('LWPOLYLINE', `70=1 10=0 20=0 10=${width} 20=0 10=${width} 20=${height} 10=0 20=${height}`),
      record('LINE', `10=${inches(63)} 20=${inches(53)} 11=${inches(183)} 21=${inches(53)}`),
    ],
  });
  await studio.open(
    drawing('a.dxf', { entities: [record('LINE', '10=13 20=53 11=133 21=53')] }),
    dxfFileOf('b.dxf', revB),
  );
  // At y = 53 the first drawing has a line from x = 13 to 133 and the second from 63 to 183. So 33
  // meets just the first, 103 both and 163 just the second.
  const inksAlong = (half?: Slot) => Promise.all([33, 103, 163].map((x) => inkAt(studio, { x, y: 53 }, half)));
  expect(await inksAlong()).toEqual(['red', 'grey', 'green']);

  await app.page.evaluate(() => {
    window.DXFStudio.StudioState.viewMode = 'side';
    window.DXFStudio.zoomExtents();
  });
  expect(await inksAlong('A')).toEqual(['red', 'red', 'none']);
  expect(await inksAlong('B')).toEqual(['none', 'green', 'green']);
});

test('keeps an edited drawing through an unreadable file, and asks before replacing it', async ({ app }) => {
  const studio = new DxfStudio(app);
  await studio.open(drawing('plate.dxf', { entities: [record('CIRCLE', '10=50 20=50 40=10')] }));
  // Clicks the rim of the circle, 10 to the right of its centre, since the inside is empty.
  await studio.click({ x: 60, y: 50 });
  await app.page.keyboard.press('Delete');
  await expect(app.page).toHaveTitle(/^plate\.dxf \*/);

  // The text is no DXF, so opening fails with a message; the drawing and its unsaved mark have to
  // survive that, as the later title check shows.
  await app.drop([dxfFileOf('notes.dxf', 'Dear Sam')], '#view-dxf');
  await expect(app.toast).toContainText('Could not open DXF file: Invalid or binary DXF format.');
  await app.drop([drawing('other.dxf', {})], '#view-dxf');
  await expect(app.dialog).toContainText('You have unsaved changes.');
  await app.page.click('#dC');
  await expect(app.page).toHaveTitle(/^plate\.dxf \*/);

  await app.page.evaluate(() => window.DXFStudio.createNewBlankDXF());
  await app.answer();
  await expect(app.page).toHaveTitle(/^Blank_Drawing_RevB_mm\.dxf - /);
  // The history of the replaced drawing must not reach into the new one, so there is nothing to
  // undo.
  expect(await app.page.evaluate(() => window.DXFStudio.undo())).toBe(false);
});

test('after an edit, a large drawing looks as if it had been drawn afresh', async ({ app }) => {
  const studio = new DxfStudio(app);
  await studio.open(dxfFileOf('crowded.dxf', crowdedDrawing(4000)));
  // Anti-aliasing differs a little with the way strokes are batched.
  const stalePixels = (): Promise<number> =>
    studio.canvas.evaluate(async (canvas: HTMLCanvasElement) => {
      const pixels = () => canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height).data ?? [];
      // Waits for the page's own repaint. Those pixels have to be copied before renderCanvas draws
      // over them, or the canvas would be compared with itself.
      await new Promise(requestAnimationFrame);
      const shown = pixels();
      window.DXFStudio.renderCanvas();
      // Counts colour channels, not whole pixels, that differ by more than 100 out of 255.
      return [...pixels()].filter((value, i) => Math.abs(value - shown[i]) > 100).length;
    });

  for (const change of ['remove', 'move', 'add'] as const) {
    await app.page.evaluate((kind) => {
      const { DXFState, DXFStudio, DXFEngine } = window;
      const entities = DXFState.parsedB?.entities ?? [];
      // Searches afresh in each round: once the first circle is removed, the next one found is
      // moved, and that one is then copied with a radius of 90.
      const circle = entities.find((entity, index) => index > 2000 && entity.type === 'CIRCLE');
      if (circle?.type !== 'CIRCLE') throw new Error('There is no circle.');
      if (kind === 'remove') entities.splice(entities.indexOf(circle), 1);
      else if (kind === 'move') DXFEngine.syncEntityRenderGeometry(Object.assign(circle, { cx: circle.cx + 54 }));
      else entities.push(DXFEngine.syncEntityRenderGeometry({ ...circle, r: 90 }));
      // The array was edited directly, so bounds and counts have to be brought up to date before
      // the interface is refreshed from them.
      DXFState.parsedB?.recomputeBoundsAndCounts();
      DXFStudio.refreshAllUI();
    }, change);
    expect(await stalePixels(), change).toBe(0);
  }

  // Lettering overruns its box: wide glyphs do, and so does the label of a small dimension.
  await app.page.evaluate(() => {
    const { DXFState, DXFStudio } = window;
    const text = 'W'.repeat(12);
    // The dimension spans just 2 units but carries twelve letters, so its label reaches far beyond
    // the measured points.
    DXFState.parsedB?.entities.push(
      { _id: 'wide', type: 'TEXT', layer: '0', text, x: 50, y: 50, height: 40 },
      {
        _id: 'small',
        type: 'DIMENSION',
        layer: '0',
        text,
        x: 9,
        y: 9,
        textX: 9,
        textY: 9,
        x1: 8,
        y1: 8,
        x2: 10,
        y2: 8,
      },
    );
    DXFState.parsedB?.recomputeBoundsAndCounts();
    DXFStudio.renderCanvas();
  });
  // Deletes one record at a time. If only its box were repainted, the overhanging letters would
  // remain and be counted.
  for (const id of ['wide', 'small']) {
    await app.page.evaluate((selected) => {
      window.DXFStudio.StudioState.selectedIds.add(selected);
      window.DXFStudio.deleteSelectedEntities();
    }, id);
    expect(await stalePixels(), id).toBe(0);
  }
  // Takes back the latest deletion, so the label must also reappear in full, beyond its box.
  await app.page.evaluate(() => window.DXFStudio.undo());
  expect(await stalePixels(), 'undo').toBe(0);
});
