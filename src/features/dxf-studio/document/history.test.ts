/*
 * Exercises undo and redo on whole drawings loaded into the two slots: a change goes in through
 * `edit`, a layer action or `pushUndoSnapshot`, and the DXF text, the comparison, the display copy
 * and the unsaved marks are checked afterwards. Two property tests run generated sequences of
 * changes, while the others pin single rules such as locks, step limits and replaced drawings. The
 * drawings, the stacks and the memory budget are shared module state, so each test starts from
 * `resetEditor`.
 */
import fc from 'fast-check';
import { beforeEach, describe, expect, it } from 'vitest';
import { cloneEntity, type DXFEntity, DXFParser, likenessOf, syncEntityRenderGeometry } from '#engines/dxf';
import { AWKWARD_PART } from '#engines/dxf/fixtures/awkward-part';
import { block, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import {
  applyLayerStateToParsers,
  currentEntityDiff,
  DXFState,
  deleteLayerFromParsers,
  isUnsaved,
  loadedDrawings,
  syncLayerSetsFromParsers,
} from '#features/dxf-workbench';
import { globalMemoryBudget } from '#platform/memory';
import { setActiveSlot } from './active-drawing';
import { copyForDisplay } from './drawing-copy';
import { edit } from './edit';
import { loadDrawing, resetEditor } from './fixtures/editor';
import { forgetStepsOf, pushUndoSnapshot, redo, trimMemory, undo } from './history';
import { StudioState } from './state';

/**
 * Tests count on three entities here, four after `drawLine`. One circle on HOLES is in the drawing
 * and another inside BOLT, so removing that layer has to reach into blocks as well.
 */
const PLATE = {
  tables: [record('LAYER', '2=HOLES 62=3'), record('LAYER', '2=NOTES 62=2')],
  blocks: [block('BOLT', record('CIRCLE', '8=HOLES 10=0 20=0 40=1'), record('LINE', '8=0 10=-2 20=0 11=2 21=0'))],
  entities: [
    record('LINE', '8=0 10=0 20=0 11=100 21=0'),
    record('CIRCLE', '8=HOLES 10=20 20=20 40=3'),
    record('INSERT', '8=0 2=BOLT 10=50 20=20'),
  ],
};

const lineAt = (y: number, layer = '0'): DXFEntity => ({ type: 'LINE', layer, x1: 0, y1: y, x2: 10, y2: y });

const drawLine = (y = 50, layer = '0') =>
  edit({ label: 'Draw Line', change: ({ entities }) => entities.push(syncEntityRenderGeometry(lineAt(y, layer))) });

/**
 * The deletion reaches both loaded drawings, so the step must hold a copy of each. With one copy,
 * undo would bring the layer back in one drawing only.
 */
const removeLayer = (name: string) =>
  edit({ label: `Remove Layer ${name}`, bothDrawings: true, change: () => deleteLayerFromParsers(name) });

const savedTexts = (): string[] => loadedDrawings().map((drawing) => drawing.toDXFString());

beforeEach(resetEditor);

describe('an edit', () => {
  it('reaches the slot text and the comparison, also on a new layer, and marks only its own drawing unsaved', () => {
    const [revA, revB] = [loadDrawing('A', PLATE), loadDrawing('B', PLATE)];
    // Both slots hold the same plate, so whatever counts as added later comes from the drawn line.
    expect(currentEntityDiff()?.added).toEqual([]);
    drawLine(50, 'NEW');
    expect(currentEntityDiff()?.added).toMatchObject([{ layer: 'NEW' }]);
    expect(new DXFParser(DXFState.rawB).parse().entities).toHaveLength(4);
    expect(revB.bounds.maxY).toBe(50);
    expect([isUnsaved(revA), isUnsaved(revB)]).toEqual([false, true]);
    undo();
    expect(isUnsaved(revB)).toBe(false);
    redo();
    expect(isUnsaved(revB)).toBe(true);
  });

  it('leaves no trace when a lock forbids it, when it is withdrawn, or when it fails halfway', () => {
    const drawing = loadDrawing('B', PLATE);
    applyLayerStateToParsers('HOLES', { locked: true });
    drawLine();
    // Leaves one step on the redo stack as a witness: recording any new step empties that stack,
    // so the final count of one shows that none of the three attempts was recorded.
    undo();
    const before = savedTexts();
    const clear = ({ entities }: DXFParser) => entities.splice(0);

    expect(
      edit({ label: 'Erase', lock: { layers: ['0', 'HOLES'], notice: 'Locked.' }, change: clear }),
    ).toBeUndefined();
    edit({ label: 'Explode', change: () => false, succeeded: Boolean });
    // Empties the drawing before it throws, so `edit` has to put the entities back as well as pass
    // the error on.
    const failing = (): never => {
      clear(drawing);
      throw new Error('Out of memory');
    };
    expect(() => edit({ label: 'Array', change: failing })).toThrow('Out of memory');

    expect(savedTexts()).toEqual(before);
    expect([StudioState.undoStack.length, StudioState.redoStack.length]).toEqual([0, 1]);
  });
});

describe('undo', () => {
  // Each change takes a number that picks its target. Some combinations change nothing: with three
  // entities, pick 7 gives index 7 % 4 = 3, the end of the list, where an insertion appends but a
  // removal finds nothing.
  const CHANGES: ((drawing: DXFParser, pick: number) => unknown)[] = [
    ({ entities }, pick) => entities.splice(pick % (entities.length + 1), 0, lineAt(pick)),
    ({ entities }, pick) => entities.splice(pick % (entities.length + 1), 2),
    ({ entities }) => entities.reverse(),
    ({ entities }, pick) => {
      // Takes every third entity, so pick 4 changes those at 1, 4, 7 and so on. They are changed
      // in place, which a snapshot that shares records between steps must still notice.
      for (const entity of entities.filter((_, i) => i % 3 === pick % 3)) {
        if ('points' in entity) entity.points[0][0] += pick;
        else if ('cx' in entity) entity.cx += pick;
        else if (entity.color) delete entity.color;
        else entity.color = 1 + pick;
        syncEntityRenderGeometry(entity);
      }
    },
    (drawing, pick) => drawing.addBlock({ name: `*D${pick}`, baseX: 0, baseY: 0, entities: [lineAt(pick)] }),
    (drawing, pick) => drawing._getBlock('Bolt')?.entities.push(lineAt(pick)),
    (drawing, pick) => drawing.renameLayer([...drawing.layers.keys()][pick % drawing.layers.size], `L${pick}`),
  ];

  it('retraces any sequence of edits in two drawings, and redo walks it again', () => {
    const step = fc.tuple(fc.constantFrom('A', 'B'), fc.constantFrom(...CHANGES), fc.nat(20));
    const retrace = fc.property(fc.array(step, { minLength: 1, maxLength: 12 }), (steps) => {
      // `beforeEach` runs once for the whole property, not for each generated sequence, so the
      // reset is repeated here.
      resetEditor();
      loadDrawing('A', PLATE);
      loadDrawing('B', AWKWARD_PART);
      const states = [savedTexts()];
      for (const [slot, change, pick] of steps) {
        setActiveSlot(slot);
        // Read before the edit, because a change without effect takes no step. Twelve edits stay
        // far below the limit of 50, so a longer stack means that a step was recorded.
        const steps = StudioState.undoStack.length;
        edit({ label: 'Change', change: (drawing) => change(drawing, pick) });
        if (StudioState.undoStack.length > steps) states.push(savedTexts());
        else expect(savedTexts()).toEqual(states.at(-1));
      }
      // With states s0, s1 and s2, undo must give s1 and then s0, and redo s1 and then s2. A
      // missing step answers false, which equals no state.
      for (const state of states.slice(0, -1).reverse()) expect(undo() && savedTexts()).toEqual(state);
      for (const state of states.slice(1)) expect(redo() && savedTexts()).toEqual(state);
    });
    fc.assert(retrace, { seed: 11, numRuns: 40 });
  });

  it('leaves the picture the same copy as comparing everything would, whatever is done before the next frame', () => {
    const likenessesIn = (lists: (readonly DXFEntity[])[]) => lists.map((list) => list.map(likenessOf));
    // Listing undo twice makes it two of six choices, so sequences go back more often.
    const action = fc.constantFrom('edit', 'preview', 'script', 'undo', 'undo', 'redo');
    const step = fc.tuple(action, fc.constantFrom(...CHANGES), fc.nat(20), fc.boolean());
    const agrees = fc.property(fc.array(step, { minLength: 1, maxLength: 16 }), (steps) => {
      resetEditor();
      const drawing = loadDrawing('B', AWKWARD_PART);
      for (const [kind, change, pick, isFrameDue] of steps) {
        if (kind === 'undo') undo();
        else if (kind === 'redo') redo();
        else if (kind === 'edit') edit({ label: 'Change', change: () => change(drawing, pick) });
        else {
          // Begins a change as a grip drag does, without the sync that `edit` would run. A
          // following undo or redo ends the drag first.
          if (kind === 'preview') pushUndoSnapshot();
          change(drawing, pick);
          if (kind === 'script') drawing.recomputeBoundsAndCounts();
        }
        // Without a frame, several actions pile up before the next copy is taken, and that copy
        // must account for all of them.
        if (!isFrameDue) continue;
        const { entitiesClone, blockContents } = copyForDisplay(drawing);
        const present = [drawing, ...drawing.blockDefinitions()].map(({ entities }) => entities);
        expect(likenessesIn([entitiesClone, ...blockContents.values()])).toEqual(likenessesIn(present));
      }
    });
    fc.assert(agrees, { seed: 12, numRuns: 100 });
  });

  it('brings a removed layer back in both drawings and inside their blocks', () => {
    const drawings = [loadDrawing('A', PLATE), loadDrawing('B', PLATE)];
    const before = savedTexts();
    removeLayer('HOLES');
    // Only the line on layer 0 is left in each block.
    expect(drawings.map((drawing) => drawing._getBlock('BOLT')?.entities.length)).toEqual([1, 1]);
    undo();
    expect(savedTexts()).toEqual(before);
    expect(DXFState.comparedLayers).toContain('HOLES');
  });

  it("takes a layer action back before the edit that it followed, and keeps each drawing's own switches", () => {
    const revA = loadDrawing('A', { ...PLATE, tables: [record('LAYER', '2=NOTES 70=1')] });
    const revB = loadDrawing('B', PLATE);
    drawLine();
    // The history already has a step, so this action becomes one of its own, covering both
    // drawings. The single undo takes back the hiding and leaves the drawn line.
    applyLayerStateToParsers('HOLES', { visible: false });
    undo();
    syncLayerSetsFromParsers();
    expect([revA, revB].map(({ layers }) => layers.get('NOTES')?.frozen)).toEqual([true, false]);
    expect(DXFState.hiddenLayers).not.toContain('HOLES');
    expect(revB.entities).toHaveLength(4);
    expect(isUnsaved(revA)).toBe(false);
  });

  it("forgets a replaced drawing, keeps the other's share of a step, and still compares the newcomer's layers", () => {
    const [revA, revB] = [loadDrawing('A', PLATE), loadDrawing('B', PLATE)];
    removeLayer('HOLES');
    drawLine();
    loadDrawing('B', { entities: [record('POINT', '8=SURVEY 10=1 20=1')] });
    // The line's step belonged to the replaced drawing alone and goes. The layer removal also
    // holds a copy of A, which stays as a step, so exactly one undo succeeds. As the pair is no
    // longer the same, that undo does not bring back the old choice of compared layers, which
    // would leave out SURVEY.
    forgetStepsOf(revB);
    expect([undo(), undo()]).toEqual([true, false]);
    expect(revA.entities).toHaveLength(3);
    expect(currentEntityDiff()?.added).toMatchObject([{ layer: 'SURVEY' }]);
  });

  it('drops the selection and the first pick, and names the step', () => {
    const drawing = loadDrawing('B', PLATE);
    drawLine();
    // The first pick is the very line that undo is about to take out, so keeping it would point at
    // an entity no longer in the drawing.
    Object.assign(StudioState, { matchSourceEnt: drawing.entities[3], selectedIds: new Set(['dxf_ent_1']) });
    undo();
    expect(StudioState).toMatchObject({ matchSourceEnt: null, selectedIds: new Set() });
    redo();
    redo();
    expect(StudioState.cmdHistory.slice(-3)).toEqual(['Undone: Draw Line', 'Redone: Draw Line', 'Nothing to redo.']);
  });
});

describe('the history', () => {
  it('shares the records of unchanged entities between steps', () => {
    const drawing = loadDrawing('B', PLATE);
    edit({ label: 'Grow', change: () => firstOf('CIRCLE', drawing.entities).r++ });
    pushUndoSnapshot();
    const [first, second] = StudioState.undoStack.map(({ entitiesClone }) => entitiesClone);
    // The first snapshot dates from before the circle grew, the second from after. Identity is
    // compared, not content: only the circle at index 1 has a new record.
    expect(first.map((kept, i) => kept === second[i])).toEqual([true, false, true]);
    expect(second).toEqual(drawing.entities.map(cloneEntity));
  });

  // A step is charged 8 bytes per entity and 192 per replaced one, plus small fixed amounts. The
  // first row meets the limit of 50 steps. In the second a step costs about 0.4 MB, so ten fit
  // within 32 MB; without sharing it would be about 10 MB, and three would fit. In the third a
  // step costs about 22 MB, so two already exceed the limit, but two are always kept.
  it.each([
    { entities: 1, changed: 1, edits: 51, kept: 50 },
    { entities: 50_000, changed: 1, edits: 10, kept: 10 },
    { entities: 110_000, changed: 110_000, edits: 3, kept: 2 },
  ])('keeps $kept of $edits steps that change $changed of $entities entities, and gives every byte back', (size) => {
    const drawing = loadDrawing('B', PLATE);
    drawing.entities = Array.from({ length: size.entities }, (_, y) => syncEntityRenderGeometry(lineAt(y)));
    // Each round uses a new colour, since recolouring to the same value would record no step.
    for (let color = 1; color <= size.edits; color++) {
      const recolor = () => drawing.entities.slice(0, size.changed).map((line) => Object.assign(line, { color }));
      edit({ label: 'Recolour', change: recolor });
    }
    expect(StudioState.undoStack).toHaveLength(size.kept);
    // Undo gives back the charge of each step it takes, and the redo steps it leaves behind carry
    // none, so the total returns to zero.
    while (undo());
    expect(globalMemoryBudget.allocatedBytes).toBe(0);
  });

  it('gives up the oldest steps when the page is over its memory budget, and nothing before', () => {
    loadDrawing('B', PLATE);
    for (const y of [1, 2, 3, 4]) drawLine(y);
    undo();
    trimMemory();
    expect([StudioState.undoStack.length, StudioState.redoStack.length]).toEqual([3, 1]);
    // Fills the whole budget, so the charges of the remaining steps put the page over it. Trimming
    // then stops at two undo steps, though still over budget, and leaves redo alone.
    globalMemoryBudget.recordAlloc(globalMemoryBudget.budgetBytes);
    trimMemory();
    // Takes the artificial charge out of the shared budget again.
    globalMemoryBudget.recordDealloc(globalMemoryBudget.budgetBytes);
    expect([StudioState.undoStack.length, StudioState.redoStack.length]).toEqual([2, 1]);
  });
});
