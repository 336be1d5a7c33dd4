/*
 * Drives the studio in a real browser through pointer, keyboard and command line, and checks the
 * outcome in the drawing's records, the studio state, the window title or the saved file. Each
 * test opens its own small drawing, so its expected numbers can be worked out from the records at
 * its top. Points passed to the studio driver are drawing coordinates; tests that use the mouse
 * directly convert to window pixels first. Saved files are read back with ezdxf, so a file is
 * judged by a reader other than the studio's own.
 */
import type { Locator } from '@playwright/test';
import type { Point } from '#core/geometry';
import { dxfFile, record } from '#engines/dxf/fixtures/dxf-text';
import { expect, test } from '#tests/driver';
import { DxfStudio, dxfFileOf } from '#tests/driver/dxf-studio';
import { readWithEzdxf } from '#tests/readers/ezdxf';
import { PRACTICE_SHEET, TOOL_WALKS } from '../tools/fixtures/tool-walks';

const at = (x: number, y: number): Point => ({ x, y });

/**
 * Returns a copy taken at the moment of the call, so it has to be called again after each action.
 * The selection is reduced to its size, a plain number that passes easily from the page to the
 * test.
 */
const stateOf = ({ app }: DxfStudio) =>
  app.page.evaluate(() => {
    const { activeTool, activeSlot, selectedIds, cmdHistory, zoom, panX, yaw } = window.DXFStudio.StudioState;
    return { activeTool, activeSlot, selected: selectedIds.size, cmdHistory, zoom, panX, yaw };
  });

/**
 * Fills the command input directly, which replaces whatever it held. Tests about typing over the
 * canvas use `keyboard.type` instead, since this helper would bypass that route.
 */
async function type({ app }: DxfStudio, input: string): Promise<void> {
  const prompt = app.page.locator('#dxf-cmd-input');
  await prompt.fill(input);
  await prompt.press('Enter');
}

test('every tool works with the pointer', async ({ app }) => {
  // Triples the time limit, because one test walks through every tool in the table.
  test.slow();
  const studio = new DxfStudio(app);
  const { keyboard } = app.page;
  await studio.open(dxfFileOf('practice.dxf', PRACTICE_SHEET));

  for (const [id, { word, points, endsBy, log, makes }] of Object.entries(TOOL_WALKS)) {
    await test.step(id, async () => {
      // This one tool is started by its command word; the rest are started from their buttons.
      if (id === 'id') await type(studio, word);
      else await app.press(`[data-dxf-tool=${id}]`);
      for (const [x, y] of points.split(' ').map((pair) => pair.split(',').map(Number))) await studio.click(at(x, y));
      if (endsBy === 'done') await keyboard.press('Enter');
      if (endsBy === 'dialog') await app.answer();

      if (log) expect((await stateOf(studio)).cmdHistory).toContain(log);
      // Polled, because a result may reach the drawing a little after the last input.
      if (makes) await expect.poll(() => studio.entities()).toContainEqual(expect.objectContaining(makes));
      await keyboard.press('Escape');
      // Undoes everything the walk did, so that the next tool starts from the same sheet. The copy
      // fixes the number of calls: mapping over the live stack would skip entries as undo shortens
      // it.
      await app.page.evaluate(() => window.DXFStudio.StudioState.undoStack.slice().map(window.DXFStudio.undo));
    });
  }

  const before = await stateOf(studio);
  // The same drag is made twice, first with the orbit tool and then after pressing `h`, so the
  // first accounts for the changed yaw and the second for the changed pan.
  await app.press('[data-dxf-tool=orbit]');
  await studio.drag(at(60, 60), at(120, 60));
  await keyboard.press('h');
  await studio.drag(at(60, 60), at(120, 60));
  await app.page.mouse.wheel(0, -100);
  // One wheel step forward zooms by 1.18. Comparing with the earlier zoom keeps the check
  // independent of how the sheet was fitted.
  await expect.poll(async () => (await stateOf(studio)).zoom / before.zoom).toBeCloseTo(1.18);
  const after = await stateOf(studio);
  expect(after.yaw).not.toBe(before.yaw);
  expect(after.panX).not.toBe(before.panX);
});

test('selects, drags grips, edits text and saves the result', async ({ app }) => {
  const studio = new DxfStudio(app);
  const { keyboard } = app.page;
  const selected = async () => (await stateOf(studio)).selected;
  await studio.open(dxfFileOf('practice.dxf', PRACTICE_SHEET));

  // A box drawn to the right selects one entity; the leftward box below is a crossing one and adds
  // a second to it.
  await studio.drag(at(120, 75), at(185, 125));
  expect(await selected()).toBe(1);
  await studio.drag(at(120, 70), at(55, 60));
  expect(await selected()).toBe(2);
  // A Shift-click on an entity that is already selected takes it out, so the count falls from 2 to
  // 1.
  await keyboard.down('Shift');
  await studio.click(at(110, 60));
  await keyboard.up('Shift');
  expect(await selected()).toBe(1);

  // The drag starts on a grip of the entity still selected. Only the second end moves, to 50,100,
  // while `x1` stays 65.
  await studio.drag(at(65, 80), at(50, 100));
  expect((await studio.entities())[1]).toMatchObject({ x1: 65, x2: 50, y2: 100 });
  await keyboard.press('Control+c');
  await keyboard.press('Control+v');
  await studio.click(at(62, 112), { button: 'right' });
  await app.page.getByRole('menuitem', { name: 'Mirror Horizontal' }).click();
  // The pasted copy lies 12 to the right and 12 up, so its ends are at x 77 and 62. Mirroring
  // about its own middle, 69.5, swaps them to 62 and 77 and leaves the heights at 22 and 112.
  expect((await studio.entities()).at(-1)).toMatchObject({ x1: 62, y1: 22, x2: 77, y2: 112 });

  await keyboard.press('p');
  await studio.click(at(20, 130));
  // The double click places the second point and ends the polyline. A length of 2 shows that its
  // second press adds no extra vertex.
  await studio.click(at(50, 130), { clickCount: 2 });
  expect((await studio.entities()).at(-1)).toMatchObject({ points: { length: 2 } });
  await keyboard.press('t');
  await studio.click(at(120, 110));
  await keyboard.type('DRAFT');
  await keyboard.press('Enter');
  // Clicking twice on placed text opens its dialog, which must hold the current wording before it
  // is replaced.
  await studio.click(at(123, 111), { clickCount: 2 });
  await expect(app.dialog.locator('[name=text]')).toHaveValue('DRAFT');
  await app.answer({ text: 'FINAL' });

  const file = await app.saved(() => type(studio, 'save'));
  const { problems, entities } = readWithEzdxf(file.text);
  expect(problems).toEqual([]);
  // The last three records are the mirrored copy, the polyline and the edited text, in the order
  // they were made.
  expect(entities.slice(-3)).toMatchObject([{ end: [77, 112, 0] }, { type: 'LWPOLYLINE' }, { text: 'FINAL' }]);
});

test('picks what is under the pointer beside a crossing, and snaps only a break point', async ({ app }) => {
  const studio = new DxfStudio(app);
  // The lines cross at 30,40, and the upright one sticks out 6 units above the crossing. That stub
  // is what the trim should remove.
  const entities = [record('LINE', '10=0 20=40 11=100 21=40'), record('LINE', '10=30 20=0 11=30 21=46')];
  await studio.open(dxfFileOf('cross.dxf', dxfFile({ entities })));
  const crossing = await studio.toWindow(at(30, 40));

  await type(studio, 'TR');
  // Six pixels above the crossing lies the stub. Were the pick snapped to the crossing, it could
  // no longer tell which of the lines was meant; as it is, the upright line ends at 40 and the
  // level one stays whole.
  await app.page.mouse.click(crossing.x, crossing.y - 6);
  expect(await studio.entities()).toMatchObject([
    { x1: 0, x2: 100 },
    { y1: 0, y2: 40 },
  ]);

  await type(studio, 'BR');
  // A break does snap: the click is 6 pixels to the right, yet the level line parts at exactly x
  // 30.
  await app.page.mouse.click(crossing.x + 6, crossing.y);
  expect(await studio.entities()).toMatchObject([{ x1: 0, x2: 30 }, { x1: 30, x2: 100 }, { y2: 40 }]);
});

test('acts on the drawing that was clicked, not the one passed over', async ({ app }) => {
  const studio = new DxfStudio(app);
  const revision = (name: string, y: number) => {
    const entities = [record('LINE', `10=0 20=${y} 11=100 21=${y}`), record('CIRCLE', '10=50 20=50 40=50')];
    return dxfFileOf(name, dxfFile({ entities }));
  };
  const counts = async () => [(await studio.entities('A')).length, (await studio.entities('B')).length];
  // Both revisions hold the same circle and differ in the height of their line, 30 in A and 70 in
  // B, so a point tells which drawing was hit.
  await studio.open(revision('a.dxf', 30), revision('b.dxf', 70));

  await studio.click(at(30, 70));
  // Passing over A's line after clicking B's must not redirect the Delete: A keeps both entities
  // and B drops to one.
  await studio.hover(at(30, 30));
  await app.page.keyboard.press('Delete');
  expect(await counts()).toEqual([2, 1]);

  await (await app.reach('#dxf-st-slot-sel')).selectOption('side');
  await type(studio, 'Z');
  // With the drawings side by side, the same coordinates exist in both halves, so the click has to
  // name the half.
  await studio.click(at(30, 30), { half: 'A' });
  await app.page.keyboard.press('Delete');
  expect(await counts()).toEqual([1, 1]);
});

test('Backspace deletes what is selected and nothing else, and steps back while a tool takes points', async ({
  app,
}) => {
  const studio = new DxfStudio(app);
  await studio.open(dxfFileOf('practice.dxf', PRACTICE_SHEET));
  const count = async () => (await studio.entities()).length;
  const before = await count();
  // With nothing selected and no tool at work the key can only report that there is nothing to
  // rewind.
  await app.pressKeys('Backspace');
  await expect(app.toast).toHaveText('Nothing to rewind.');
  expect(await count()).toBe(before);

  await studio.click(at(110, 60));
  await app.pressKeys('Backspace');
  expect(await count()).toBe(before - 1);
  expect((await studio.entities()).filter(({ layer }) => layer === 'RED')).toEqual([]);
  await app.pressKeys('Control+z');
  expect(await count()).toBe(before);

  await app.press('[data-dxf-tool=line]');
  // Three clicks make two joined lines, from 20 to 50 and from 50 to 80. Backspace takes back the
  // last, leaving one more entity than before.
  for (const x of [20, 50, 80]) await studio.click(at(x, 100));
  await app.pressKeys('Backspace');
  expect(await count()).toBe(before + 1);
});

test('Ctrl+Z takes back a command that was just typed, and a word that is being typed', async ({ app }) => {
  const studio = new DxfStudio(app);
  const { keyboard } = app.page;
  await studio.open(dxfFileOf('line.dxf', dxfFile({ entities: [record('LINE', '10=0 20=0 11=100 21=0')] })));
  const count = async () => (await studio.entities()).length;
  // Centre 10,10 and a point at 15,10 make a circle, the second entity.
  for (const input of ['C', '10,10', '15,10']) await type(studio, input);
  expect(await count()).toBe(2);
  await keyboard.press('Control+z');
  expect(await count()).toBe(1);
  await keyboard.press('Control+y');
  await keyboard.type('MOVE');
  // While a word is being typed, Ctrl+Z acts on the word. The redone circle therefore stays and
  // the count is still 2.
  await keyboard.press('Control+z');
  expect(await count()).toBe(2);
});

test('a word typed over the canvas goes to the command line, and a single key keeps its meaning', async ({ app }) => {
  const studio = new DxfStudio(app);
  const { keyboard } = app.page;
  const outline = record('LWPOLYLINE', '70=1 10=0 20=0 10=100 20=0 10=100 20=60 10=0 20=60');
  await studio.open(dxfFileOf('plate.dxf', dxfFile({ entities: [outline] })));
  const types = async () => (await studio.entities()).map((entity) => entity.type);

  await studio.click(at(50, 0));
  // The outline is selected and `x` alone explodes it, as the end of this test shows, so the X
  // inside the word must not act as a shortcut. The delay spaces the keys like real typing.
  await keyboard.type('EXTEND', { delay: 60 });
  await expect(app.page.locator('#dxf-cmd-input')).toHaveValue('EXTEND');
  await keyboard.press('Enter');
  expect((await stateOf(studio)).activeTool).toBe('extend');
  expect(await types()).toEqual(['LWPOLYLINE']);
  await keyboard.type('MOV');
  // Escape drops the unfinished word; otherwise the `c` that follows would be added to it.
  await keyboard.press('Escape');
  for (const input of ['c', '10,20', '@5,0']) {
    await keyboard.type(input);
    await keyboard.press('Enter');
  }
  expect((await studio.entities())[1]).toMatchObject({ type: 'CIRCLE', cx: 10, cy: 20, r: 5 });

  // Types each input followed by Enter, takes the newest entity and undoes it, so every call
  // starts from the same drawing. An empty input is Enter alone, which ends the command.
  const drawn = async (...inputs: string[]) => {
    for (const input of inputs) await keyboard.type(`${input}\n`);
    const [last] = (await studio.entities()).slice(-1);
    await keyboard.press('Control+z');
    return last;
  };
  expect(await drawn('l10,10', '@30,0', '')).toMatchObject({ x1: 10, y1: 10, x2: 40, y2: 10 });
  expect(await drawn('p-5,0', '5,0', '')).toMatchObject({ points: { length: 2 } });
  expect(await drawn('rec0,0', '30,20')).toMatchObject({ type: 'LWPOLYLINE', closed: true });

  await studio.click(at(50, 0));
  await keyboard.press('x');
  // The four sides take the outline's place ahead of the circle. The check polls, so the single
  // key may take effect after a short wait.
  await expect.poll(types).toEqual(['LINE', 'LINE', 'LINE', 'LINE', 'CIRCLE']);
});

test('after a number is entered the keys belong to the drawing, and the wheel leaves it alone', async ({ app }) => {
  const studio = new DxfStudio(app);
  const { keyboard, mouse } = app.page;
  await studio.open(dxfFileOf('hole.dxf', dxfFile({ entities: [record('CIRCLE', '10=40 20=40 40=5')] })));
  const tool = async () => (await stateOf(studio)).activeTool;
  const fillet = await app.reach('#dxf-st-fillet-val');
  // The triple click selects the old value so that typing replaces it. The wheel turns while the
  // field has focus, and the value must come through unchanged before the closing key is pressed.
  const enter = async (field: Locator, value: string, key = 'Enter'): Promise<void> => {
    await field.click({ clickCount: 3 });
    await keyboard.type(value);
    await mouse.wheel(0, -100);
    await expect(field).toHaveValue(value);
    await keyboard.press(key);
  };

  await enter(fillet, '6');
  await keyboard.press('f');
  await expect.poll(tool).toBe('fillet');
  await keyboard.press('Escape');
  const radius = app.page.locator('#dxf-props-dock [data-field=r]');
  await studio.click(at(45, 40));
  // Escape must drop the 9 without applying it. If it had been applied, the single undo after
  // entering 2.1 would lead back to 9 and not to 5.
  await enter(radius, '9', 'Escape');
  await enter(radius, '2.1');
  await keyboard.press('Control+z');
  expect(await studio.entities()).toMatchObject([{ r: 5 }]);
  await studio.click(at(45, 40));
  await enter(radius, '2.1');
  // Moving from 40,40 to 52,40 shifts the centre by 12 and must leave the radius just entered
  // alone. The words are typed with no click on the canvas, so they show where the keys go after
  // Enter.
  for (const word of ['M', '40,40', '52,40']) {
    await keyboard.type(word);
    await keyboard.press('Enter');
  }
  expect(await studio.entities()).toMatchObject([{ cx: 52, cy: 40, r: 2.1 }]);
  await keyboard.press('Delete');
  expect(await studio.entities()).toEqual([]);
});

test('in a 3D view an entity is met at its own height, and so are its grips', async ({ app }) => {
  const studio = new DxfStudio(app);
  const raised = record('CIRCLE', '10=40 20=40 30=25 40=10');
  await studio.open(dxfFileOf('raised.dxf', dxfFile({ entities: [record('LINE', '10=0 20=0 11=100 21=0'), raised] })));
  await app.page.evaluate(() => window.DXFStudio.setViewPreset('sw_iso'));
  await studio.nextFrame();
  // Projects a point in space to canvas pixels and adds the canvas's place in the window, since
  // the mouse works in window coordinates.
  const shownAt = async (x: number, y: number, z: number): Promise<Point> => {
    const { left, top } = await studio.canvas.evaluate((canvas) => canvas.getBoundingClientRect());
    const at = await app.page.evaluate(([x, y, z]) => window.DXFStudio.project3DPoint(x, y, z), [x, y, z]);
    return { x: left + at.x, y: top + at.y };
  };
  const { mouse } = app.page;
  const rim = await shownAt(50, 40, 25);
  // The rim and its foot share a plan position but differ in height by 25. Clicking the foot must
  // miss, which shows that the circle is not picked as if it lay on the ground.
  const foot = await shownAt(50, 40, 0);
  await mouse.click(foot.x, foot.y);
  expect((await stateOf(studio)).selected).toBe(0);
  await mouse.click(rim.x, rim.y);
  expect((await stateOf(studio)).selected).toBe(1);

  const target = await shownAt(60, 40, 25);
  await mouse.move(rim.x, rim.y);
  await mouse.down();
  await mouse.move(target.x, target.y, { steps: 3 });
  await mouse.up();
  // Dragging the rim from x 50 to x 60, with the centre at 40, makes the radius 20. The tolerance
  // of half a unit allows for pointer positions in pixels.
  expect((await studio.entities())[1]).toMatchObject({ cx: 40, r: expect.closeTo(20, 0) });
});

test('a grip that is still held is let go by a save and by Ctrl+Z, and Escape takes it back', async ({ app }) => {
  const studio = new DxfStudio(app);
  const { page } = app;
  const { keyboard, mouse } = page;
  await studio.open(dxfFileOf('line.dxf', dxfFile({ entities: [record('LINE', '10=0 20=0 11=100 21=0')] })));
  const end = async () => (await studio.entities()).map((line) => line.type === 'LINE' && [line.x2, line.y2])[0];
  // Selects the line to show its grips and presses on the one at its far end without moving yet;
  // `hold` goes on to drag it to 80,20.
  const grab = async (): Promise<void> => {
    await studio.click(at(50, 0));
    await studio.hover(at(100, 0));
    await mouse.down();
  };
  const hold = async (): Promise<void> => {
    await grab();
    await studio.hover(at(80, 20));
  };

  await hold();
  // The move after Escape must have no effect, though the button is still down. The title without
  // an asterisk shows that the drawing counts as unchanged.
  await keyboard.press('Escape');
  await studio.hover(at(80, 40));
  await mouse.up();
  expect(await end()).toEqual([100, 0]);
  await expect(page).toHaveTitle(/^line\.dxf - /);

  await hold();
  await keyboard.press('Control+z');
  await mouse.up();
  expect(await end()).toEqual([100, 0]);
  await expect(page).toHaveTitle(/^line\.dxf - /);

  // The line is deleted with its grip pressed but not yet moved. The later move must neither
  // change it nor add an undo step, so a single undo brings it back with its old end.
  await grab();
  await keyboard.press('Delete');
  await studio.hover(at(80, 20));
  await mouse.up();
  await keyboard.press('Control+z');
  expect(await end(), 'a line that is gone cannot be dragged').toEqual([100, 0]);

  await hold();
  const file = await app.saved(() => keyboard.press('Control+s'));
  // The drag goes on after the save. The saved end must still equal the one in the drawing, so
  // this move cannot have changed the line.
  await studio.hover(at(80, 40));
  await mouse.up();
  expect(readWithEzdxf(file.text).entities).toMatchObject([{ end: [...((await end()) || []), 0] }]);
  await keyboard.press('Control+z');
  expect(await end()).toEqual([100, 0]);
  // Undoing past the save leaves the drawing different from its file, so the title gains its
  // asterisk.
  await expect(page).toHaveTitle(/ \* - /);
});
