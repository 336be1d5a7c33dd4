/*
 * Types commands into the studio editor as a user would, and checks the drawing, the command
 * history and the undo steps that result. loadDrawing fills slot A or B, `type` feeds
 * executeCommandLine word by word, and `entities` and `lastLine` read back what came of it. Editor
 * state lives in the shared StudioState, so resetEditor runs before each test, and `play` calls it
 * again for each random sequence. Several tests also parse the saved text anew, to compare the
 * file with the drawing in memory.
 */
import fc from 'fast-check';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DXFParser } from '#engines/dxf';
import { AWKWARD_PART } from '#engines/dxf/fixtures/awkward-part';
import { block, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { applyLayerStateToParsers } from '#features/dxf-workbench';
import { readWithEzdxf } from '#tests/readers/ezdxf';
import type { DialogField } from '#ui/dialog/fields';
import { showToastWithCaveat } from '#ui/toast';
import { getActiveParser, setActiveSlot } from '../document/active-drawing';
import { loadDrawing, resetEditor } from '../document/fixtures/editor';
import { redo, undo } from '../document/history';
import { select } from '../document/selection';
import { StudioState } from '../document/state';
import { drawnShape, shapeGap } from '../geometry/fixtures/drawn-shape';
import { wordsOf } from '../geometry/fixtures/records';
import { ownVertices } from '../geometry/path-vertices';
import { dragGrip, getEntityGrips } from '../query/grips';
import { setClosed } from '../ui/inspector/edits';
import { declareUnit } from '../ui/ribbon/layers-tab';
import { setActiveTool } from './activate';
import { copySelection, pasteClipboard } from './clipboard';
import { executeCommandLine } from './command-line';
import { applyOrthoAndSnap } from './cursor-point';
import { finishMultiVertexTool } from './dispatch';
import { PRACTICE_SHEET, TOOL_WALKS } from './fixtures/tool-walks';
import { applyGripDrag } from './grip-edit';
import { toolCancel, toolDone, toolRewind, undoWithTool } from './save-points';
import { duplicateSelectedEntities, selectAll } from './selection-edits';

/** Every dialog is confirmed as it opens. */
vi.mock('#ui/dialog/dialog', () => ({
  // Answers with the value that each field was offered with, keyed by its id. Fields without a
  // value are left out of the answer.
  dialog: async (_title: string, fields: DialogField[]) =>
    Object.fromEntries(fields.flatMap((field) => ('value' in field ? [[field.id, field.value]] : []))),
}));

// The real toasts still run; spying only records their calls, which the paste test reads.
vi.mock('#ui/toast', { spy: true });

// A command that throws is otherwise only reported.
vi.stubGlobal('reportError', (error: unknown) => {
  throw error;
});

/**
 * Each word is entered as a line of its own, so "RO -90" is the command and then its number. A
 * line that must hold a word and its value together goes to executeCommandLine directly.
 */
function type(inputs: string): void {
  for (const input of inputs.split(' ')) executeCommandLine(input);
}

const lastLine = () => StudioState.cmdHistory.at(-1);
/**
 * Looks the drawing up at every call, because edits replace the entities array and setActiveSlot
 * changes which drawing is meant.
 */
const entities = () => getActiveParser()?.entities ?? [];

beforeEach(resetEditor);

describe('from the command line', () => {
  // A walk gives the word that starts a tool, the points to type and how it ends. Its key must be
  // the id that the tool has in activeTool.
  it.each(Object.entries(TOOL_WALKS))('%s works, and is undone', async (id, { word, points, endsBy, log, makes }) => {
    const drawing = loadDrawing('B', PRACTICE_SHEET);
    const before = drawing.toDXFString();
    type(word);
    expect(StudioState.activeTool).toBe(id);
    type(points);
    if (endsBy === 'done') toolDone();
    // A tool that ends in a dialog goes on after `type` has returned, so the checks wait until the
    // editor is back at Select.
    if (endsBy === 'dialog') await vi.waitUntil(() => StudioState.activeTool === 'select');

    if (log) expect(StudioState.cmdHistory).toContain(log);
    if (makes) expect(drawing.entities).toContainEqual(expect.objectContaining(makes));
    // Runs until the history is used up. The comparison of the whole text then also catches a
    // change that was made outside an undo step.
    while (undo());
    expect(drawing.toDXFString()).toBe(before);
  });

  it('undoes the points of an unfinished part before the part drawn earlier', () => {
    const drawing = loadDrawing('B', PRACTICE_SHEET);
    const count = drawing.entities.length;
    // The three U take the three points of the path one by one, which leaves the circle as the one
    // entity added.
    type('C 0,0 5,0 PL 0,0 9,0 9,9 U U U');
    expect([StudioState.tempPoints.length, drawing.entities.length]).toEqual([0, count + 1]);
    // The second 10,10 makes no segment and no step of its own: one U removes the line up to
    // 10,10, and the next line starts at 10,0. After U and REDO the chain goes on from 20,0.
    type('L 0,0 10,0 10,10 10,10 U 20,0 U REDO 30,0');
    expect(drawing.entities.slice(count + 1)).toMatchObject([
      { x1: 0, x2: 10 },
      { x1: 10, y1: 0, x2: 20, y2: 0 },
      { x1: 20, x2: 30 },
    ]);
    type('U U U U U');
    expect(drawing.entities).toHaveLength(count);
  });

  it('draws, cancels, rewinds, fillets, measures, explodes, joins and arrays', () => {
    type('NEW L 10,10 @50,0 @0,30');
    expect(lastLine()).toBe('LINE segment (60.00, 10.00) → (60.00, 40.00). Click next point or press Esc.');
    // The new drawing holds one entity before the two lines. Cancel takes both away, leaving 1,
    // and the rewind after it brings them back, making 3. Done then reports the two that it
    // settles.
    expect([toolCancel, toolRewind].map((step) => step() && entities().length)).toEqual([1, 3]);
    expect(toolDone()).toBe(2);

    // The lines meet at 60,10. A radius of 2 shortens the first to x = 58, starts the second at y
    // = 12 and puts the centre of the arc at 58,12.
    type('F 2 30,10 60,30');
    expect(lastLine()).toBe('Applied Fillet (R=2) between two intersecting lines.');
    expect(entities().slice(1)).toMatchObject([
      { x2: 58 },
      { y1: 12 },
      { cx: expect.closeTo(58), cy: expect.closeTo(12) },
    ]);
    type('U');
    expect(lastLine()).toBe('Undone: Fillet Lines');
    type('200 30,10 60,30');
    expect(lastLine()).toContain('Radius 200 does not fit');

    // Order matters, as each entry works on what the one before left selected. The 10 × 20
    // rectangle falls into 4 lines, is joined again, becomes 9 with its 8 copies, and all 9 are
    // turned. The last number meets no tool that wants it and is read as a command.
    const reports = ['REC 20,20 30,40 AREA', 'X', 'J', 'AR', 'RO -90', 'foo', '25'].map((inputs) => {
      type(inputs);
      return lastLine();
    });
    expect(reports).toEqual([
      'AREA / MEASUREGEOM (1 ent): Length = 60 mm | Area = 200 mm² | Span = 10 × 20 mm',
      'Exploded 1 compound entity(s) into 4 primitive segments.',
      'JOIN: Merged 4 segments into a closed LWPOLYLINE (4 vertices).',
      'ARRAYRECT: Created 8 arrayed copies (3 rows × 3 cols, ΔX=20, ΔY=20).',
      'Rotated 9 entity(s) by -90°.',
      expect.stringMatching(/^Unknown command "foo"\. Supported: LINE, .* ZOOM\.$/),
      expect.stringContaining('Unknown command "25"'),
    ]);
  });

  it('letters a dimension in the unit of the drawing, if it states one, and again when that changes', () => {
    // No header, a header that states no unit, and millimetres: only the last adds a unit to the
    // text.
    const texts = [undefined, '9=$INSUNITS 70=0', '9=$INSUNITS 70=4'].map((header) => {
      loadDrawing('B', { header, entities: [record('LINE', '11=12')] });
      type('DLI 0,0 12,0');
      return firstOf('DIMENSION', entities().slice(-1)).text;
    });
    expect(texts).toEqual(['12.00', '12.00', '12.00 mm']);
    declareUnit('mils');
    expect(firstOf('DIMENSION', entities()).text).toBe('12.00 mils');

    // Once inches are declared, the same drawing is lettered with four decimals, without which
    // 0.125 would be rounded.
    loadDrawing('B', { entities: [record('LINE', '11=12')] });
    type('DLI 0,0 0.125,0');
    declareUnit('in');
    expect(firstOf('DIMENSION', entities()).text).toBe('0.1250 in');
  });

  it('letters an eighth of an inch as such, also in the saved file and once a grip has moved', () => {
    const hole = record('CIRCLE', '10=9 20=9 40=0.0625');
    const drawing = loadDrawing('B', { header: '9=$INSUNITS 70=1', entities: [hole] });
    // The second dimension goes to a point on the rim of the hole, 0.0625 from its centre, so the
    // diameter is also 0.125.
    type('DLI 0,0 0.125,0 DDI 9.0625,9');
    const texts = (parts = entities()) => parts.flatMap((part) => (part.type === 'DIMENSION' ? [part.text] : []));
    expect(texts()).toEqual(['0.1250 in', '⌀0.1250']);

    const saved = drawing.toDXFString();
    // In DXF `<>` stands for the measured value, so the file keeps the text tied to the geometry
    // instead of fixing the number.
    expect(readWithEzdxf(saved).entities[1]).toMatchObject({ text: '<> in' });
    expect(saved, 'the decimals with which a CAD program measures it anew').toMatch(/\s271\r?\n *4\r?\n/);
    expect(texts(new DXFParser(saved).parse().entities)).toEqual(texts());
    // Moving the second grip halves the measured distance, and the text has to follow.
    dragGrip(entities()[1], getEntityGrips(entities()[1])[1], { x: 0.0625, y: 0 }, drawing);
    expect(texts()[0]).toBe('0.0625 in');
  });

  it('reads a decimal comma after a word, and takes no part of what is no number', () => {
    loadDrawing('B', { entities: [record('LINE', '10=0 20=0 11=100 21=0')] });
    selectAll();
    // These lines contain a comma or an en dash that must be read as part of the number. 1/2 is
    // turned down whole, where a lenient parser would take the 1.
    for (const [input, line] of Object.entries({
      'LENGTHEN 12,5': 'LENGTHEN adjusted 1 entity(s) by +12.5 mm.',
      'LENGTHEN –2.5mm': 'LENGTHEN adjusted 1 entity(s) by -2.5 mm.',
      'BOXSIZE 1/2': '1/2 is not a number.',
    })) {
      executeCommandLine(input);
      expect(lastLine()).toBe(line);
    }
  });

  it('finishes a path on Enter alone', () => {
    type('NEW PL 10,10 50,10 50,40');
    executeCommandLine('');
    expect(lastLine()).toContain('Done');
    expect(wordsOf(firstOf('LWPOLYLINE', entities().slice(-1)))).toBe('10,10 50,10 50,40');
  });

  it.each([
    ['JOIN', 'inches', 1, ['10=0 20=0 11=4 21=0', '10=0 20=0.4 11=4 21=0.4'], 2],
    ['JOIN', 'microns', 13, ['10=0 20=0 11=4000 21=0', '10=4400 20=0 11=9000 21=0'], 1],
    ['OVERKILL', 'metres', 6, ['10=0 20=0 11=1 21=0', '10=0 20=0.002 11=1 21=0.002', '10=1 20=0 11=0 21=0'], 2],
    ['PURGE', 'metres', 6, ['10=0 20=0 11=0.000005 21=0'], 1],
  ])('%s keeps its tolerance in a drawing in %s', (word, _unit, code, lines, left) => {
    const drawing = loadDrawing('B', {
      header: `9=$INSUNITS 70=${code}`,
      entities: lines.map((groups) => record('LINE', groups)),
    });
    selectAll();
    type(word);
    expect(drawing.entities).toHaveLength(left);
  });

  it('leaves locked layers alone', () => {
    const drawing = loadDrawing('B', PRACTICE_SHEET);
    applyLayerStateToParsers('0', { locked: true });
    // Grips serve as the fingerprint of the locked geometry. It is a function so that it reads the
    // drawing afresh after the commands.
    const locked = () => JSON.stringify(drawing.entities.filter(({ layer }) => layer === '0').map(getEntityGrips));
    const before = locked();
    type('C 0,0');
    expect(lastLine()).toBe('Blocked: Layer "0" is locked.');
    for (const inputs of [
      'TR 80,20',
      'BR 35,20',
      'F 110,70 35,20',
      'MA 110,70 35,20',
      'M 0,0 5,5',
      'LEN',
      'ORIGIN',
      'E',
    ]) {
      // Everything is selected again before each command, since the one before may have changed
      // the selection.
      select(drawing.entities);
      type(inputs);
    }
    // Erase comes last on purpose: of the 12 entities only the one on an unlocked layer may go.
    expect(lastLine()).toBe('Deleted 1 entity(s) (11 on locked layer protected)');
    expect(locked()).toBe(before);
  });
});

it.each([
  ['frozen', { frozen: true }],
  ['off', { visible: false }],
])('draws nothing on a layer that is %s, and says so', (state, change) => {
  const drawing = loadDrawing('B', PRACTICE_SHEET);
  applyLayerStateToParsers('0', change);
  // PO would add a point at once, so an unchanged count of 12 shows that the tool was stopped
  // before its click did anything.
  type('PO 1,1');
  expect(lastLine()).toBe(`Blocked: Layer "0" is ${state}.`);
  expect(drawing.entities).toHaveLength(12);
});

it('edits an old-style polyline by its own vertices, and saves its arcs', () => {
  // Group 42 is the bulge, the tangent of a quarter of the arc's angle, so 1 is a half circle. The
  // arcs leave the second and the fourth vertex.
  const vertices = ['10=0 20=0', '10=100 20=0 42=1', '10=100 20=40', '10=0 20=40 42=1'].map((groups) =>
    record('VERTEX', groups),
  );
  const drawing = loadDrawing('B', { entities: [record('POLYLINE', '66=1 70=1'), ...vertices, record('SEQEND', '')] });
  const path = firstOf('LWPOLYLINE', drawing.entities);
  const grips = getEntityGrips(path);
  expect(grips).toHaveLength(4);
  applyGripDrag(grips[2], 100, 60);
  setClosed(path, false);
  const saved = firstOf('LWPOLYLINE', new DXFParser(drawing.toDXFString()).parse().entities);
  // Dragging the third grip moves just that vertex, from 100,40 to 100,60. The bulge of the last
  // vertex is saved although the path is now open and no segment leaves it.
  expect(wordsOf({ points: ownVertices(saved), closed: saved.closed })).toBe('0,0 100,0,1 100,60 0,40,1');
});

describe('save points', () => {
  it('never cancels what took the place of the file’s own geometry', () => {
    const drawing = loadDrawing('B', PRACTICE_SHEET);
    // The chamfer adds a line between two lines of the file, and the join merges all three into
    // one path of 4 points. Cancelling that path would lose the file's own lines, so Cancel has to
    // decline.
    type('CHA 35,20 65,45');
    select(drawing.entities.filter(({ type, layer }) => type === 'LINE' && layer === '0'));
    type('J');
    expect(toolCancel()).toBe(false);
    expect(firstOf('LWPOLYLINE', drawing.entities).points).toHaveLength(4);
  });

  it('steps back what was drawn last, whatever was cancelled before', () => {
    const drawing = loadDrawing('B', {});
    type('C 0,0 5,0');
    toolCancel();
    type('PL 0,0 9,0 9,9');
    // The rewind takes one point off the unfinished path, leaving 2, and does not bring back the
    // cancelled circle.
    expect([toolRewind(), StudioState.tempPoints.length, drawing.entities]).toEqual([true, 2, []]);
    toolDone();
    type('C 0,0 6,0 C 0,0 7,0');
    expect(toolRewind()).toBe(true);
    expect(drawing.entities).toMatchObject([{ type: 'LWPOLYLINE' }, { type: 'CIRCLE', r: 6 }]);
  });

  it('counts as drawn since the last Done what an undo brings back after Cancel', () => {
    const drawing = loadDrawing('B', {});
    type('C 0,0 5,0');
    // Each round cancels the circle, undoes that, and takes the circle back once more; the closing
    // undo restores it for the next round. After Done it is settled, so Cancel finds nothing.
    for (const takeBack of [toolCancel, toolRewind]) {
      toolCancel();
      undo();
      expect([takeBack(), drawing.entities]).toEqual([true, []]);
      undo();
    }
    expect([toolDone(), toolCancel(), drawing.entities.length]).toEqual([1, false, 1]);
  });

  it('gives an unfinished path back with undo, and not the entity before it', () => {
    const drawing = loadDrawing('B', {});
    type('C 0,0 5,0 PL 0,0 9,0 9,9');
    for (const leave of [() => setActiveTool('select'), toolCancel, toolRewind]) {
      leave();
      // Coming back from Cancel takes one undo more than from the other two ways of leaving.
      if (leave === toolCancel) undoWithTool();
      expect([undoWithTool(), StudioState.activeTool, StudioState.tempPoints.length]).toEqual([true, 'polyline', 3]);
    }
    toolDone();
    expect(drawing.entities.map(({ type: kind }) => kind)).toEqual(['CIRCLE', 'LWPOLYLINE']);
  });

  it('rewinds work only into its own drawing, and only once', () => {
    const [a, b] = [loadDrawing('A', {}), loadDrawing('B', {})];
    type('L 0,0 5,0 5,5');
    toolCancel();
    setActiveSlot('A');
    // The cancelled lines belong to B, so with A active there is nothing to bring back.
    expect(toolRewind()).toBe(false);
    setActiveSlot('B');
    // The undo has already returned both lines to B. A rewind that inserted them as well would
    // make 4.
    undo();
    toolRewind();
    expect([a.entities.length, b.entities.length]).toEqual([0, 2]);
  });
});

describe('with two drawings', () => {
  // The blocks are nested, MARK holding a reference to DOT. Both drawings use the same names with
  // another radius, so a paste that went by name alone would draw the wrong circle.
  const withMark = (radius: number, ...entities: string[]) => ({
    blocks: [
      block('DOT', record('CIRCLE', `10=0 20=0 40=${radius}`)),
      block('MARK', record('INSERT', '2=DOT 10=0 20=0')),
    ],
    entities,
  });

  it('pastes a reference with its blocks, beside other blocks of the same names', () => {
    const a = loadDrawing('A', withMark(9));
    const b = loadDrawing('B', withMark(2, record('INSERT', '2=MARK 10=5 20=5')));
    selectAll();
    copySelection();
    setActiveSlot('A');
    pasteClipboard();
    pasteClipboard();
    // The matrix shifts B's shape by 12,12, where the pastes are expected. The radius of 2 must
    // have come along, although A has a DOT of 9.
    expect(shapeGap(drawnShape(a.entities, a), drawnShape(b.entities, b, [1, 0, 0, 1, 12, 12]))).toBeLessThan(1e-9);
    // Two pastes add the two blocks once: the second paste reuses what the first brought in.
    expect(a.blockDefinitions().size).toBe(b.blockDefinitions().size + 2);
  });

  it.each([
    ['another unit', 1, 'They were drawn in mm: scale them by 0.03937 to keep their size.'],
    ['the same unit', 4, ''],
  ])('says what a paste into %s does to the size', (_, code, caveat) => {
    loadDrawing('A', { header: `9=$INSUNITS 70=${code}`, entities: [] });
    loadDrawing('B', { header: '9=$INSUNITS 70=4', entities: [record('LINE', '11=10')] });
    selectAll();
    copySelection();
    setActiveSlot('A');
    pasteClipboard();
    expect(showToastWithCaveat).toHaveBeenLastCalledWith('Pasted 1 CAD entity(s).', caveat);
  });

  it('does not fillet a line of one to a line of the other', () => {
    loadDrawing('A', { entities: [record('LINE', '10=0 20=0 11=0 21=50')] });
    loadDrawing('B', { entities: [record('LINE', '10=0 20=0 11=50 21=0')] });
    // In the overlay view the picks can reach both drawings: 30,0 lies on the line of B and 0,30
    // on that of A. The empty undo stack shows that neither was edited.
    StudioState.viewMode = 'overlay';
    type('F 30,0 0,30');
    expect([StudioState.activeSlot, StudioState.undoStack]).toEqual(['A', []]);
  });
});

it('gives a dimension back unharmed when its grip is dragged about and home again', () => {
  const drawing = loadDrawing('B', {
    blocks: [block('*D1', record('LINE', '10=0 20=9 11=25 21=9'), record('TEXT', '10=12 20=10 40=2 1=2.5'))],
    entities: [record('DIMENSION', '2=*D1 70=32 10=25 20=9 11=12 21=10 13=0 23=0 14=25 24=0')],
  });
  const before = drawnShape(drawing.entities, drawing);
  const [, grip] = getEntityGrips(drawing.entities[0]);
  StudioState.activeGrip = grip;
  // The grip passes 0, where the measured points coincide, and then the far side, before it
  // returns to 25. Whatever was lost on the way would show in the exact comparison, as would a new
  // text in place of "2.5".
  for (const x of [3.3, 0, -7, 25]) applyGripDrag(grip, x, 0);
  expect(drawnShape(drawing.entities, drawing)).toEqual(before);
  expect(drawing.entities[0]).toMatchObject({ text: '2.5' });
});

it('lets a snap win over ortho, and ortho over polar tracking', () => {
  loadDrawing('B', PRACTICE_SHEET);
  type('L 0,50');
  // The line starts at 0,50, so 40,51 is under 2° from horizontal and is pulled level. 40,60 is
  // about 14° off and stays as it is until ortho is on.
  expect(applyOrthoAndSnap({ x: 40, y: 51 })).toEqual({ x: 40, y: 50 });
  expect(applyOrthoAndSnap({ x: 40, y: 60 })).toEqual({ x: 40, y: 60 });
  StudioState.orthoEnabled = true;
  expect(applyOrthoAndSnap({ x: 40, y: 60 })).toEqual({ x: 40, y: 50 });
  // Ortho alone would keep the point level with or straight above the start. The nearby snap point
  // at 20,100 wins.
  expect(applyOrthoAndSnap({ x: 21, y: 101 })).toEqual({ x: 20, y: 100 });
});

describe('any sequence of edits', () => {
  // The small grid makes points coincide often, which brings up zero lengths and shared ends.
  // String turns a pair such as [3, 4] into "3,4", as typed.
  const point = fc.tuple(fc.integer({ min: -2, max: 12 }), fc.integer({ min: -2, max: 12 })).map(String);
  // Tools that end in a dialog are left out, because `play` does not wait for one.
  const toolWord = fc.constantFrom(
    ...Object.values(TOOL_WALKS).flatMap(({ word, endsBy }) => (endsBy === 'dialog' ? [] : word)),
  );
  const step = fc.record({
    picks: fc.array(fc.nat(), { maxLength: 6 }),
    inputs: fc.oneof(
      { weight: 3, arbitrary: fc.tuple(toolWord, point, point, point).map((words) => words.join(' ')) },
      fc.constantFrom('X', 'J', 'E', 'AR', 'OV', 'PURGE', 'ORIGIN', 'LEN', 'SC 0.5', 'RO 33', 'paste', 'duplicate'),
    ),
  });
  const steps = fc.array(step, { minLength: 5, maxLength: 15 });

  function play(sequence: { picks: number[]; inputs: string }[]) {
    resetEditor();
    const drawing = loadDrawing('B', AWKWARD_PART);
    const first = drawing.toDXFString();
    for (const { picks, inputs } of sequence) {
      // Picks are arbitrary numbers, brought into range by the remainder. In an empty drawing that
      // is NaN, the lookup gives undefined, and the pick is dropped.
      select(picks.flatMap((pick) => drawing.entities[pick % drawing.entities.length] ?? []));
      copySelection();
      if (inputs === 'paste') pasteClipboard();
      else if (inputs === 'duplicate') duplicateSelectedEntities();
      else type(inputs);
      // Settles the step, so that an unfinished tool does not take the input of the next one.
      toolDone();
    }
    return { drawing, first, last: drawing.toDXFString() };
  }

  it('is undone to the first drawing, and redone to the last', () => {
    const holds = fc.property(steps, (sequence) => {
      const { drawing, first, last } = play(sequence);
      expect(last).not.toMatch(/NaN|Infinity/);
      // Copies, pastes and pieces must get ids of their own, or a selection by id would catch
      // several entities.
      expect(new Set(drawing.entities.map(({ _id }) => _id)).size).toBe(drawing.entities.length);
      while (undo());
      expect(drawing.toDXFString()).toBe(first);
      while (redo());
      expect(drawing.toDXFString()).toBe(last);
    });
    // The fixed seed tries the same 150 sequences on every run, so a failure can be repeated.
    fc.assert(holds, { seed: 11, numRuns: 150 });
  });

  it('is saved as a sound file with the geometry on screen', () => {
    for (const sequence of fc.sample(steps, { seed: 11, numRuns: 4 })) {
      const { drawing, last } = play(sequence);
      const saved = new DXFParser(last).parse();
      // A reader that shares no code with DXFParser must find no problems and the same number of
      // entities.
      expect(readWithEzdxf(last)).toMatchObject({ problems: [], entities: { length: drawing.entities.length } });
      expect(shapeGap(drawnShape(saved.entities, saved), drawnShape(drawing.entities, drawing))).toBeLessThan(0.001);
    }
  });
});

describe('with two drawings', () => {
  beforeEach(() => {
    for (const slot of ['A', 'B'] as const)
      loadDrawing(slot, { entities: [record('LINE', '8=PART 10=0 20=0 11=50 21=0')] });
  });

  it('rounds and bevels the corners of a rectangle, and says why nothing has changed', () => {
    loadDrawing('B', { header: '9=$INSUNITS 70=4' });
    // The corner at 40,0 becomes an arc from 35,0 to 40,5, whose bulge is tan(22.5°) = 0.4142. The
    // chamfer cuts the corner at 40,20 between 40,15 and 35,20.
    type('REC 0,0 40,20 F 5 20,0 40,10 CHA 40,10 20,20');
    const [plate] = entities();
    expect(plate.type === 'LWPOLYLINE' && wordsOf(plate)).toBe('0,0 35,0,0.4142 40,5 40,15 35,20 0,20 close');
    // Picks the left edge and the middle of the new bevel, which share no corner.
    type('0,10 37.5,17.5');
    expect(lastLine()).toContain('Nothing was changed');
    type('TR 0,10');
    expect(lastLine()).toBe('TRIM: Nothing was removed. No edge cuts this LWPOLYLINE there.');
    // The undo reaches the successful chamfer at once, so neither the refused chamfer nor the
    // refused trim left a step behind.
    type('U');
    expect(lastLine()).toBe('Undone: Chamfer Lines');
  });

  it('lays a hatch behind what it surrounds, also when it comes back, and rewinds it as the newest', () => {
    loadDrawing('B', {
      entities: [record('LINE', '10=500 20=0 11=600 21=0'), record('TEXT', '10=20 20=20 40=3 1=NOTE')],
    });
    const types = () => entities().map((entity) => entity.type);
    // The triangle covers the text and the circle but not the line at x = 500, so the hatch goes
    // in after the line and before the text.
    type('C 30,30 35,30 H 0,0 100,0 0,100');
    toolDone();
    expect(types()).toEqual(['LINE', 'HATCH', 'TEXT', 'CIRCLE']);
    type('U C 60,60 65,60 H 0,0 100,0 0,100');
    finishMultiVertexTool(true);
    // Takes the hatch although it is not last in the list: what counts is when it was drawn. The
    // next rewind brings it back to its place behind the text.
    toolRewind();
    expect(types()).toEqual(['LINE', 'TEXT', 'CIRCLE', 'CIRCLE']);
    toolRewind();
    expect(types()).toEqual(['LINE', 'HATCH', 'TEXT', 'CIRCLE', 'CIRCLE']);
  });

  it('rewinds what was drawn since the last Done, and never the geometry of the file', () => {
    type('C 0,0 5,0 C 0,0 6,0');
    // With the line from the file the counts go 3, 2, 1 and then 2: once both circles are gone,
    // the third rewind returns one instead of touching the line.
    expect([toolRewind(), toolRewind(), toolRewind()]).toEqual([true, true, true]);
    expect(entities()).toHaveLength(2);
    toolDone();
    // With the buffer emptied and the circle settled by Done, nothing is left to rewind.
    StudioState.rewindBuffer = [];
    expect(toolRewind()).toBe(false);
    expect(entities()).toHaveLength(2);
  });

  it('picks nothing that a compare view leaves out', () => {
    applyLayerStateToParsers('PART', { compared: false });
    applyLayerStateToParsers('0', { compared: true });
    // The overlay would otherwise show the PART lines of both drawings, and the trim is aimed
    // straight at them.
    StudioState.viewMode = 'overlay';
    selectAll();
    type('TR 10,0');
    expect([StudioState.selectedIds.size, lastLine()]).toEqual([0, 'TRIM: No entity found at cursor.']);
  });
});
