/*
 * Checks undo and redo by running random sequences of editing actions on two loaded drawings. Each
 * step selects some entities, runs one action, perhaps does something that is no edit, then undoes
 * and redoes exactly the steps the action added and compares the drawings each time. Steps build
 * on one another, and at the end everything is undone back to the start. Actions derive their
 * arguments from a single random number, so a sequence can be repeated from its generated values.
 */
import fc from 'fast-check';
import { expect, it, vi } from 'vitest';
import { AWKWARD_PART } from '#engines/dxf/fixtures/awkward-part';
import { block, record } from '#engines/dxf/fixtures/dxf-text';
import {
  beginSaving,
  captureDXFSession,
  currentEntityDiff,
  DXFState,
  loadedDrawings,
  syncLayerSetsFromParsers,
} from '#features/dxf-workbench';
import type { DialogField } from '#ui/dialog/fields';
import { getActiveParser, setActiveSlot } from './document/active-drawing';
import { copyForDisplay } from './document/drawing-copy';
import { loadDrawing, resetEditor } from './document/fixtures/editor';
import { pushUndoSnapshot, redo, trimMemory, undo } from './document/history';
import { select, selectedEntities } from './document/selection';
import { StudioState } from './document/state';
import { syncParserMutation } from './document/sync';
import { ownVertices } from './geometry/path-vertices';
import { getEntityGrips } from './query/grips';
import { copySelection, pasteClipboard } from './tools/clipboard';
import { executeCommandLine } from './tools/command-line';
import { editEntityText } from './tools/dialog-tools';
import { TOOL_WALKS } from './tools/fixtures/tool-walks';
import { applyGripDrag } from './tools/grip-edit';
import { toolCancel, toolDone, toolOff, toolRewind } from './tools/save-points';
import { duplicateSelectedEntities, mirrorSelectionHorizontally, rotateSelection90 } from './tools/selection-edits';
import { finishColorPick } from './ui/color-pick';
import {
  moveSelectionToLayer,
  setClosed,
  setGeometryField,
  setSelectionElevation,
  setSelectionThickness,
  setVertex,
} from './ui/inspector/edits';
import * as layers from './ui/layers/actions';
import { declareUnit } from './ui/ribbon/layers-tab';
import { previewSelectionColor, restyleSelection, setSelectionLinetype } from './ui/selection-style';

/** Every dialog is confirmed as it opens. */
vi.mock('#ui/dialog/dialog', () => ({
  // Answers with the value each field opened with, keyed by its id; fields without a value are
  // left out. The answer comes as a promise, as from a real dialog, so the code that asked goes on
  // later.
  dialog: async (_title: string, fields: DialogField[]) =>
    Object.fromEntries(fields.flatMap((field) => ('value' in field ? [[field.id, field.value]] : []))),
}));

// A command that throws is otherwise only reported.
vi.stubGlobal('reportError', (error: unknown) => {
  throw error;
});

/**
 * HOLES is used both by a circle in the drawing and by one inside the block BOLT, so layer actions
 * meet content in both places. No entity here lies on NOTES.
 */
const PLATE = {
  header: '9=$INSUNITS 70=4',
  tables: [record('LAYER', '2=HOLES 62=3'), record('LAYER', '2=NOTES 62=2 70=1')],
  blocks: [block('BOLT', record('CIRCLE', '8=HOLES 10=0 20=0 40=1'))],
  entities: [
    record('LINE', '8=0 10=0 20=0 11=10 21=0'),
    record('CIRCLE', '8=HOLES 10=5 20=5 40=2'),
    record('INSERT', '8=0 2=BOLT 10=9 20=9'),
  ],
};

/**
 * The index wraps round, so pick 7 of 3 items gives item 1. An empty list gives undefined despite
 * the return type, which dragGrip checks for.
 */
const pickFrom = <Item>(items: readonly Item[], pick: number): Item => items[pick % items.length];

/** A layer of either drawing, as the dock lists them. */
const layerFrom = (pick: number) => pickFrom(syncLayerSetsFromParsers(), pick);

function dragGrip(pick: number): void {
  const [entity] = selectedEntities();
  const grip = entity && pickFrom(getEntityGrips(entity), pick);
  if (!grip) return;
  // The snapshot has to come before the drag, since it keeps what undo returns to; the sync
  // follows once the entity has changed.
  pushUndoSnapshot('Grip Edit');
  applyGripDrag(grip, pick % 7, pick % 5);
  syncParserMutation();
}

/**
 * Pick 9 on a path of 4 vertices edits vertex 1. Without a polyline in the selection nothing
 * happens; the step then counts no undo, and the state must simply be unchanged.
 */
function editVertex(pick: number): void {
  const path = selectedEntities().find((entity) => entity.type === 'LWPOLYLINE');
  if (path) setVertex(path, pick % ownVertices(path).length, 0, pick);
}

function toggleClosed(): void {
  const path = selectedEntities().find((entity) => entity.type === 'LWPOLYLINE');
  if (path) setClosed(path, !path.closed);
}

async function editText(): Promise<void> {
  const text = selectedEntities().find((entity) => entity.type === 'TEXT' || entity.type === 'DIMENSION');
  if (text) await editEntityText(text);
}

function editField(pick: number): void {
  const [entity] = selectedEntities();
  const field = pickFrom(['x1', 'cx', 'r', 'x', 'rotation', 'scaleX', 'ratio'], pick);
  // Entities differ in their fields, so one that lacks the picked name is left alone: pick 9 means
  // r, which a circle has and a line has not.
  if (entity && field in entity) setGeometryField(entity, field, pick);
}

/**
 * Each entry gets the step's pick and may ignore it. Command strings are split at spaces and
 * entered word by word, so "SC 2" enters SC and then 2.
 */
const ACTIONS: readonly ((pick: number) => unknown)[] = [
  ...['X', 'J', 'E', 'AR', 'OV', 'PURGE', 'ORIGIN', 'CENTERORIGIN', 'LEN', 'SC 2', 'RO 33'].map(
    (word) => () => word.split(' ').forEach(executeCommandLine),
  ),
  ...[pasteClipboard, () => duplicateSelectedEntities(), rotateSelection90, mirrorSelectionHorizontally],
  ...[dragGrip, editVertex, toggleClosed, editText, editField],
  (pick) => moveSelectionToLayer(layerFrom(pick).name),
  setSelectionElevation,
  setSelectionThickness,
  (pick) => setSelectionLinetype(pickFrom(['DASHED', 'BYLAYER'], pick)),
  (lineweight) => restyleSelection('Change Entity Lineweight', { lineweight }),
  () => {
    // Two previews before the pick is finished, as when someone drags through a colour picker;
    // undo must bring back the colour from before the first.
    for (const hex of ['#123456', '#654321']) previewSelectionColor(hex);
    finishColorPick();
  },
  (pick) => {
    for (const hex of ['#123456', '#654321']) layers.previewLayerColor(layerFrom(pick).name, hex);
    finishColorPick();
  },
  (pick) => layers.setLayerCompared(layerFrom(pick).name, pick % 2 === 0),
  (pick) => layers.toggleLayerOn(layerFrom(pick)),
  (pick) => layers.toggleLayerFrozen(layerFrom(pick)),
  (pick) => layers.toggleLayerLocked(layerFrom(pick)),
  (pick) => layers.setAllLayersVis(pick % 2 === 0),
  (pick) => layers.soloLayer(layerFrom(pick).name),
  layers.unlockAll,
  layers.purgeUnused,
  layers.addNewLayerPrompt,
  (pick) => layers.setCurrentLayer(layerFrom(pick).name),
  (pick) => layers.renameLayer(layerFrom(pick).name, pickFrom(['HOLES', 'NEW', 'holes'], pick)),
  (pick) => layers.removeLayer(layerFrom(pick).name),
  (pick) => declareUnit(pickFrom(['mm', 'in'], pick)),
  ...[toolCancel, toolRewind, toolRewind, () => toolDone(), toolOff],
];

/** What people do between two edits. None of it may cost a step. */
const INTERLUDES: readonly ((pick: number) => unknown)[] = [
  () => loadedDrawings().map((drawing) => beginSaving(drawing)('plate.dxf')),
  () => loadedDrawings().map(copyForDisplay),
  (pick) => setActiveSlot(pick % 2 === 0 ? 'A' : 'B'),
  captureDXFSession,
  currentEntityDiff,
  trimMemory,
  copySelection,
];

const SETS = ['comparedLayers', 'hiddenLayers', 'frozenLayers', 'lockedLayers'] as const;

/**
 * The layer sets are brought in line with the drawings before they are read. Sorting keeps the
 * order in which layers were added out of the comparison, and the DXF text covers whatever the
 * drawings write out.
 */
function state() {
  syncLayerSetsFromParsers();
  return { sets: SETS.map((set) => [...DXFState[set]].sort()), texts: loadedDrawings().map((d) => d.toDXFString()) };
}

/**
 * Gives text as typed on the command line, such as "3,-1", in and just around the plate's 0 to 10.
 */
const point = fc.tuple(fc.integer({ min: -2, max: 12 }), fc.integer({ min: -2, max: 12 })).map(String);
/**
 * Mapped to a function so that the commands run when the step does, not while the values are
 * generated.
 */
const toolUse = fc
  .tuple(fc.constantFrom(...Object.values(TOOL_WALKS).map(({ word }) => word)), point, point, point)
  .map((inputs) => () => inputs.forEach(executeCommandLine));
/**
 * The tools have the default weight of 1, so about three steps in four come from ACTIONS.
 */
const action = fc.oneof(toolUse, { weight: 3, arbitrary: fc.constantFrom(...ACTIONS) });
const step = fc.record({
  picks: fc.array(fc.nat(), { maxLength: 5 }),
  pick: fc.nat(40),
  action,
  interlude: fc.option(fc.constantFrom(...INTERLUDES)),
});

it('takes every action back to exactly what was there before, whatever lies between, and all of them to the start', async () => {
  const holds = fc.asyncProperty(fc.array(step, { minLength: 5, maxLength: 12 }), async (steps) => {
    resetEditor();
    loadDrawing('A', PLATE);
    loadDrawing('B', AWKWARD_PART);
    // Taken before the first command below, so the final run of undos has to take that one back
    // too.
    const start = state();
    // With the editor out of sight, layer actions are steps only once there is something to retrace.
    for (const input of ['PO', '1,1']) executeCommandLine(input);
    for (const { picks, pick, action: act, interlude } of steps) {
      const entities = getActiveParser()?.entities ?? [];
      // Indexes wrap round as in pickFrom; in an empty drawing the lookup gives undefined, which
      // becomes an empty list and drops out.
      select(picks.flatMap((at) => entities[at % entities.length] ?? []));
      const before = state();
      const { undoStack } = StudioState;
      const depth = undoStack.length;
      await act(pick);
      // A tool that asks something goes on when the dialog has closed.
      await new Promise((resolve) => setTimeout(resolve));
      // Taken before the interlude, so the redo below also shows that the interlude changed
      // nothing in the drawings.
      const after = state();
      interlude?.(pick);
      // An action may add no step, one or several. The stack is read after the interlude: had that
      // dropped a step, too few undos would run and the comparison with the earlier state would
      // fail.
      const taken = undoStack.length - depth;
      for (let i = 0; i < taken; i++) undo();
      expect(state()).toEqual(before);
      for (let i = 0; i < taken; i++) redo();
      expect(state()).toEqual(after);
    }
    while (undo());
    expect(state()).toEqual(start);
  });
  // The fixed seed gives the same sequences on each run, so a failure can be repeated. Twelve runs
  // of 5 to 12 steps make 60 to 144 steps.
  await fc.assert(holds, { seed: 25, numRuns: 12 });
});
