/*
 * Checks the layer actions against drawings loaded into both slots, with the editor's own undo and
 * command line. Before each test the editor is reset and the same plate goes into A and B; tests
 * that need the drawings to differ load another into B. Results are read from the drawings and
 * from the shared layer sets, since an action has to keep the two in step.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { block, record } from '#engines/dxf/fixtures/dxf-text';
import {
  applyLayerStateToParsers,
  DXFState,
  isUnsaved,
  loadedDrawings,
  syncLayerSetsFromParsers,
} from '#features/dxf-workbench';
import { loadDrawing, resetEditor } from '../../document/fixtures/editor';
import { undo } from '../../document/history';
import { StudioState } from '../../document/state';
import { executeCommandLine } from '../../tools/command-line';
import { finishColorPick } from '../color-pick';
import { makeLayerCurrent, previewLayerColor, removeLayer, renameLayer, setLayerCompared, soloLayer } from './actions';

/**
 * HOLES is used twice, by a circle in the drawing and by one inside the block BOLT, so that a
 * rename that misses blocks shows up. The insert itself lies on layer 0.
 */
const PLATE = {
  tables: [record('LAYER', '2=HOLES 62=3'), record('LAYER', '2=NOTES 62=2')],
  blocks: [block('BOLT', record('CIRCLE', '8=HOLES 10=0 20=0 40=1'))],
  entities: [record('CIRCLE', '8=HOLES 10=5 20=5 40=2'), record('INSERT', '8=0 2=BOLT 10=9 20=9')],
};

/**
 * Syncs first, so the answer reflects the drawings as they are now.
 */
const layerNamed = (wanted: string) => syncLayerSetsFromParsers().find(({ name }) => name === wanted);

/**
 * An empty array from `flatMap` drops the layer, which leaves the names of visible ones in their
 * order.
 */
const layersOn = (): string[] => syncLayerSetsFromParsers().flatMap(({ name, visible }) => (visible ? name : []));

beforeEach(() => {
  resetEditor();
  loadDrawing('A', PLATE);
  loadDrawing('B', PLATE);
  // Brings the shared layer sets in line with the two drawings before a test changes them.
  syncLayerSetsFromParsers();
});

describe('layer actions', () => {
  it('draws on a layer made current that only the other drawing had', () => {
    // This drawing lacks HOLES, so its layer and colour 3 can only come from slot A.
    const revB = loadDrawing('B', { entities: [record('POINT', '8=0 10=0 20=0')] });
    makeLayerCurrent('HOLES');
    // The first input starts the point command and the second gives its position.
    for (const input of ['PO', '1,1']) executeCommandLine(input);
    expect([revB.entities.at(-1)?.layer, revB.layers.get('HOLES')?.color]).toEqual(['HOLES', 3]);
  });

  it('isolates a layer, and on the second press brings all back thawed, without editing the drawings', () => {
    // Gives the second press something to thaw.
    applyLayerStateToParsers('NOTES', { frozen: true });
    soloLayer('HOLES');
    expect(layersOn()).toEqual(['HOLES']);
    expect([...DXFState.comparedLayers]).toEqual(['HOLES']);
    soloLayer('HOLES');
    expect(layersOn()).toEqual(['0', 'HOLES', 'NOTES']);
    expect(DXFState.frozenLayers.size).toBe(0);
    expect(loadedDrawings().some(isUnsaved)).toBe(false);
  });

  it('renames a layer in both drawings and their blocks, and it stays off and out of the comparison', () => {
    StudioState.currentLayer = 'HOLES';
    // Taking a layer out of the comparison also turns it off, which is why it is expected to be
    // invisible below.
    setLayerCompared('HOLES', false);
    renameLayer('HOLES', 'DRILL');
    // The count is 1 for each drawing although two circles are on the layer: the one inside the
    // block is not counted.
    expect(layerNamed('DRILL')).toMatchObject({ visible: false, countA: 1, countB: 1 });
    expect([...DXFState.hiddenLayers]).toEqual(['DRILL']);
    expect(DXFState.comparedLayers.has('DRILL')).toBe(false);
    expect(StudioState.currentLayer).toBe('DRILL');
    undo();
    expect(layerNamed('DRILL')).toBeUndefined();
    expect(loadedDrawings().map((drawing) => drawing._getBlock('BOLT')?.entities[0].layer)).toEqual(['HOLES', 'HOLES']);
  });

  it('makes one undo step of a colour pick, which gives both drawings their colour back', () => {
    // Three previews stand for one drag through the colour picker; the last one must win.
    for (const hex of ['#111111', '#222222', '#333333']) previewLayerColor('HOLES', hex);
    finishColorPick();
    // Finishing again with no pick under way must not add an undo step.
    finishColorPick();
    const colors = () => loadedDrawings().map((drawing) => drawing.layers.get('HOLES')?.customHex ?? null);
    expect(colors()).toEqual(['#333333', '#333333']);
    expect(StudioState.undoStack.map(({ label }) => label)).toEqual(['Change Layer HOLES Color']);
    undo();
    expect(colors()).toEqual([null, null]);
  });

  it('leaves a drawing that lacks the removed layer saved', () => {
    // Only B has EXTRA, so A must still count as saved after the removal.
    const revB = loadDrawing('B', { entities: [record('LINE', '8=EXTRA 10=0 20=0 11=1 21=1')] });
    removeLayer('EXTRA');
    expect(revB.entities).toEqual([]);
    expect(loadedDrawings().map(isUnsaved)).toEqual([false, true]);
  });
});
