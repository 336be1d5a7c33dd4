import { beforeEach, describe, expect, it } from 'vitest';
import { block, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { applyLayerStateToParsers, currentEntityDiff, currentUnseenChanges } from '#features/dxf-workbench';
import { loadDrawing, resetEditor } from '../../document/fixtures/editor';
import { undo } from '../../document/history';
import { select } from '../../document/selection';
import { StudioState } from '../../document/state';
import { setText } from '../../tools/entity-edits';
import { canvasSize } from '../../view/canvas';
import { canvasPointOf } from '../../view/viewport';
import { countDifferences, firstDifferences, jumpTo } from './differences';
import { moveSelectionToLayer, setGeometryField, setVertex } from './edits';

beforeEach(resetEditor);

describe('inspector edits', () => {
  it('leaves the locked entities of a selection alone, and takes no undo step when all are locked', () => {
    const { entities } = loadDrawing('B', {
      entities: [record('POINT', '8=FREE 10=0 20=0'), record('POINT', '8=FIXED 10=1 20=1')],
    });
    applyLayerStateToParsers('FIXED', { locked: true });
    select(entities);
    moveSelectionToLayer('0');
    expect(entities.map(({ layer }) => layer)).toEqual(['0', 'FIXED']);
    expect(StudioState.cmdHistory.at(-1)).toBe('Moved 1 entity(s) to layer "0".');
    select([entities[1]]);
    moveSelectionToLayer('0');
    expect(StudioState.undoStack).toHaveLength(1);
  });

  it('keeps the turn and the other radius of an ellipse, however small the new one', () => {
    const { entities } = loadDrawing('B', { entities: [record('ELLIPSE', '10=0 20=0 11=0 21=0.08 40=0.25')] });
    const ellipse = firstOf('ELLIPSE', entities);
    setGeometryField(ellipse, 'rx', 0.05);
    const near = (value: number) => expect.closeTo(value, 9);
    expect(ellipse).toMatchObject({ mx: near(0), my: near(0.05), rx: near(0.05), ry: near(0.02) });
  });

  it('keeps a hatch closed when its first vertex moves', () => {
    const triangle = '91=1 92=2 72=0 73=1 93=3 10=0 20=0 10=9 20=0 10=0 20=9';
    const hatch = firstOf(
      'HATCH',
      loadDrawing('B', { entities: [record('HATCH', `2=SOLID 70=1 ${triangle}`)] }).entities,
    );
    setVertex(hatch, 0, 0, -3);
    expect([hatch.points[0][0], hatch.loops[0][0][0], hatch.loops[0].at(-1)?.[0]]).toEqual([-3, -3, -3]);
  });

  it('keeps a boundary of single edges closed too', () => {
    const edges = '72=1 10=0 20=0 11=9 21=0 72=1 10=9 20=0 11=0 21=9 72=1 10=0 20=9 11=0 21=0';
    const { entities } = loadDrawing('B', { entities: [record('HATCH', `2=SOLID 70=1 91=1 92=0 93=3 ${edges}`)] });
    const hatch = firstOf('HATCH', entities);
    setVertex(hatch, 1, 0, 12);
    expect([hatch.loops[0][1][0], hatch.loops[1][0][0]]).toEqual([12, 12]);
  });

  it('refuses a radius that a file could not hold', () => {
    const arc = firstOf('ARC', loadDrawing('B', { entities: [record('ARC', '10=0 20=0 40=5 50=0 51=90')] }).entities);
    for (const radius of [0, -5]) setGeometryField(arc, 'r', radius);
    expect([arc.r, StudioState.undoStack]).toEqual([5, []]);
  });

  it('moves and rewords the label that the block of a dimension shows', () => {
    const drawing = loadDrawing('B', {
      blocks: [block('*D1', record('TEXT', '10=10 20=7 40=2 1=20'))],
      entities: [record('DIMENSION', '2=*D1 11=10 21=7 13=0 23=0 14=20 24=0')],
    });
    const dimension = firstOf('DIMENSION', drawing.entities);
    setGeometryField(dimension, 'y', 12);
    setText(dimension, '20 h7');
    expect(drawing._getBlock(dimension.blockName)?.entities).toMatchObject([{ x: 10, y: 12, text: '20 h7' }]);
  });
});

it('keeps the pieces that a dimension is lettered in while only one of them changes, and gives them back on undo', () => {
  const pieces = ['%%c', '4', 'H7'].map((piece, i) => record('TEXT', `10=${i} 20=7 40=2 1=${piece}`));
  const drawing = loadDrawing('B', {
    blocks: [block('*D1', ...pieces)],
    entities: [record('DIMENSION', '2=*D1 11=1 21=7 13=0 23=0 14=4 24=0', [1, '%%c<> H7'])],
  });
  const labels = () => {
    const { blockName } = firstOf('DIMENSION', drawing.entities);
    return drawing._getBlock(blockName)?.entities.map((part) => part.type === 'TEXT' && part.text);
  };
  const retype = (text: string) => setText(firstOf('DIMENSION', drawing.entities), text);
  retype('⌀4 H7');
  expect(labels()).toEqual(['⌀', '4', 'H7']);
  retype('⌀4 H6');
  expect(labels()).toEqual(['⌀', '4', 'H6']);
  retype('⌀14 H6');
  expect(labels()).toEqual(['⌀', '14', 'H6']);
  retype('2× ⌀5 H6');
  expect(labels()).toEqual(['2× ⌀5 H6']);
  for (let step = 0; step < 3; step++) undo();
  expect(labels()).toEqual(['⌀', '4', 'H7']);
});

describe('difference list', () => {
  it('counts all, lists the first, and jumps to an entity in the drawing that has it', () => {
    const lines = Array.from({ length: 99 }, (_, y) => record('LINE', `10=0 20=${y} 11=5 21=${y}`));
    loadDrawing('A', { entities: [record('CIRCLE', '10=300 20=40 40=2')] });
    loadDrawing('B', { entities: lines });
    const diff = currentEntityDiff();
    if (!diff) throw new Error('Nothing was compared');
    expect([countDifferences(diff), firstDifferences(diff, 80).length]).toEqual([100, 80]);

    const removed = firstDifferences(diff, 100)[99];
    jumpTo(removed);
    expect(StudioState).toMatchObject({ activeSlot: 'A', zoom: 4, selectedIds: new Set([removed.entity._id]) });
    expect(canvasPointOf({ x: 300, y: 40 })).toEqual({ x: canvasSize().width / 2, y: canvasSize().height / 2 });
  });

  it('has a changed tolerance frame although no entity differs, for as long as that pair is open', () => {
    const withFrame = (value: string) => ({ entities: [record('CIRCLE', '40=2'), record('TOLERANCE', `1=${value}`)] });
    loadDrawing('A', withFrame('0.1'));
    expect(currentUnseenChanges()).toEqual([]);
    loadDrawing('B', withFrame('0.2'));
    expect(currentEntityDiff()).toMatchObject({ added: [], removed: [] });
    expect(currentUnseenChanges()).toMatchObject([{ kind: 'TOLERANCE', countA: 1, countB: 1 }]);
    loadDrawing('B', withFrame('0.1'));
    expect(currentUnseenChanges()).toEqual([]);
  });
});
