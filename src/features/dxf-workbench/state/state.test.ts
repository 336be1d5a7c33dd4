/*
 * Runs small DXF texts through the workbench state and checks what the user would be told: which
 * layers count as changed, whether a drawing is unsaved, and how two drawings share a frame. Texts
 * become drawings in the two slots, an operation changes a layer, a setting or the model, and the
 * comparison, the text or the save state is read back from `DXFState`. That state is shared by all
 * the tests, so it is emptied before each one, and loading has to come first.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { DXFParser } from '#engines/dxf';
import { block, dxfFile, record } from '#engines/dxf/fixtures/dxf-text';
import { layerStatus, previewLayerStats } from '../dialogs/layer-preview';
import { plateText } from '../fixtures/plates';
import { captureDXFSession } from '../intake/session';
import { presentBasis } from './basis';
import { beginSaving, markDrawingEdited, setDXFSettings } from './changes';
import { isUnsaved } from './drawing-record';
import { currentEntityDiff } from './entity-diff';
import { sharedFrame } from './frame';
import { applyLayerStateToParsers, deleteLayerFromParsers, syncLayerSetsFromParsers } from './layers';
import { noteDrawings } from './restore-point';
import { exchangeDrawings, placeDrawings, readDXFFile } from './slots';
import { DXFState, loadedDrawings } from './state';

/**
 * Both files are read before either slot changes. A text equal to that of an untouched drawing
 * already in its slot gives that same drawing back, not a new one.
 */
function load(a: string, b: string): DXFParser[] {
  placeDrawings({ A: readDXFFile({ text: a }, 'A'), B: readDXFFile({ text: b }, 'B') });
  return loadedDrawings();
}

/**
 * The rows are gathered anew on each call, so a status can be asked for before and after a change.
 * A name that neither drawing has gives undefined.
 */
const statusOf = (name: string) => {
  const layer = syncLayerSetsFromParsers().find((row) => row.name === name);
  return layer && layerStatus(layer, previewLayerStats()).kind;
};

// `null` empties a slot, whereas leaving it out would keep its drawing. The settings outlive the
// drawings, so those that the tests change are put back by hand.
beforeEach(() => {
  placeDrawings({ A: null, B: null });
  setDXFSettings({ compareTol: 0, alignmentMode: 'origin', ignoreText: false, ignoreLockedLayers: false });
});

describe('layers', () => {
  // The INSERT lies on PARTS, so the circle that moves from 5 to 8 inside the block makes PARTS
  // the changed layer. HOLES has nothing outside the block and must not pass for identical.
  it('does not call a layer identical that changed inside a block', () => {
    const withHoleAt = (x: number) =>
      dxfFile({
        blocks: [block('PART', record('CIRCLE', `8=HOLES 10=${x} 40=1`), record('LINE', '8=EDGE 11=20'))],
        entities: [record('INSERT', '8=PARTS 2=PART')],
      });
    load(withHoleAt(5), withHoleAt(8));
    expect(['PARTS', 'HOLES', 'EDGE'].map(statusOf)).toEqual(['changed', 'notCompared', 'identical']);
  });

  it("keeps the user's switches out of an edited drawing that a session stores", () => {
    const [, revB] = load(plateText(), plateText({ holesLayer: '70=1' }));
    applyLayerStateToParsers('NOTES', { visible: false });
    applyLayerStateToParsers('HOLES', { visible: true, frozen: false });
    // Layer switches are no edit and would leave the kept text in place. This drops it, so that
    // the text has to be written from the model.
    markDrawingEdited(revB);
    const { layers } = new DXFParser(captureDXFSession()?.rawB).parse();
    expect(['NOTES', 'HOLES'].map((name) => layers.get(name)?.visible)).toEqual([true, false]);
  });

  // A negative colour number switches a layer off. HOLES is off in Rev B alone, which is enough to
  // keep it out of the default choice.
  it('merges both tables and chooses every layer that is on, but DEFPOINTS', () => {
    const more = [record('CIRCLE', '8=Defpoints 10=1 20=1 40=1'), record('POINT', '8=NEW 10=2 20=2')];
    load(plateText(), plateText({ more, holesLayer: '62=-3' }));
    const rows = syncLayerSetsFromParsers().filter(({ count }) => count > 0);
    expect(rows.map(({ name, countA, countB }) => `${name} ${countA} ${countB}`)).toEqual([
      'OUTLINE 1 1',
      'HOLES 1 1',
      'NOTES 1 1',
      'Defpoints 0 1',
      'NEW 0 1',
    ]);
    expect(rows.filter(({ name }) => !DXFState.comparedLayers.has(name)).map(({ name }) => name)).toEqual([
      'HOLES',
      'Defpoints',
    ]);
  });

  // Switching a layer off leaves it among the compared layers, while freezing takes it out. Either
  // way the status has to end as not compared.
  it.each([
    ['off', 'HOLES', () => applyLayerStateToParsers('HOLES', { visible: false })],
    ['frozen', 'HOLES', () => applyLayerStateToParsers('HOLES', { frozen: true })],
    ['off in Rev B alone', 'HOLES', () => load(plateText(), plateText({ holesLayer: '62=-3' }))],
    ['all ignored text', 'NOTES', () => setDXFSettings({ ignoreText: true })],
  ])('never calls a layer identical that is %s', (_, layer, leaveOut) => {
    load(plateText(), plateText());
    expect(statusOf(layer)).toBe('identical');
    leaveOut();
    expect(statusOf(layer)).toBe('notCompared');
  });

  it('keeps a switch with the drawing that stays, and not for a new pair loaded file by file', () => {
    load(plateText(), plateText());
    applyLayerStateToParsers('HOLES', { visible: false, compared: false });
    // The switched-off HOLES no longer matches the remembered switches, so the same text is parsed
    // into a new Rev A with HOLES on. Rev B still has it off, which hides it for both.
    placeDrawings({ A: readDXFFile({ text: plateText() }, 'A') });
    expect(DXFState.hiddenLayers.has('HOLES')).toBe(true);
    placeDrawings({ B: readDXFFile({ text: plateText({ holeX: 60 }) }, 'B') });
    expect(currentEntityDiff()?.modifiedPairs).toHaveLength(1);
  });

  it.each([
    ['keeps Rev A of the sample when its Rev B is closed', null, true],
    ['replaces the whole sample with a drawing', plateText({ holeX: 60 }), false],
  ])('%s', (_, text, isKept) => {
    load(plateText(), plateText());
    // Set after loading, because `placeDrawings` clears the flag each time.
    DXFState._isSampleDXF = true;
    placeDrawings({ B: text === null ? null : readDXFFile({ text }, 'B') });
    expect(DXFState.parsedA !== null).toBe(isKept);
  });

  it('widens the bounds for a layer that is switched on, and keeps them when it goes off again', () => {
    const [revA] = load(plateText({ holeX: 300, holesLayer: '62=-3' }), plateText());
    applyLayerStateToParsers('HOLES', { visible: true });
    // Locking as well makes the switches differ from those the file was read with, so its own text
    // no longer serves. Writing measures the drawing without HOLES, and `writeDrawing` then puts
    // back the bounds that reach 305.
    applyLayerStateToParsers('HOLES', { visible: false, locked: true });
    expect(DXFState.rawA).not.toBeNull();
    expect(revA.bounds.maxX).toBe(305);
  });

  it('refuses to remove a locked layer, and leaves a drawing without the layer untouched', () => {
    const [revA, revB] = load(plateText(), plateText({ more: [record('POINT', '8=NEW 10=2 20=2')] }));
    applyLayerStateToParsers('NEW', { locked: true });
    expect(deleteLayerFromParsers('NEW')).toMatchObject({ ok: false });
    applyLayerStateToParsers('NEW', { locked: false });
    expect(deleteLayerFromParsers('NEW')).toEqual({ ok: true, removedCount: 1 });
    expect([isUnsaved(revA), isUnsaved(revB)]).toEqual([false, true]);
    expect(DXFState.rawA).toBe(plateText());
    expect(DXFState.rawB).not.toContain('NEW');
  });
});

describe('an edited drawing', () => {
  // The bounds come before the notice, since listeners are told at once and may read them.
  function dropHole(drawing: DXFParser): void {
    drawing.entities = drawing.entities.filter(({ type }) => type !== 'CIRCLE');
    drawing.recomputeBoundsAndCounts();
    markDrawingEdited(drawing);
  }

  it('shows in the text and the comparison, and is not taken for its file', () => {
    const [, revB] = load(plateText(), plateText());
    expect(readDXFFile({ text: plateText() }, 'B').drawing).toBe(revB);
    expect(currentEntityDiff()?.removed).toHaveLength(0);
    dropHole(revB);
    expect(currentEntityDiff()?.removed).toHaveLength(1);
    expect(new DXFParser(DXFState.rawB ?? '').parse().entities).toHaveLength(2);
    expect(readDXFFile({ text: plateText() }, 'B').drawing.entities).toHaveLength(3);
  });

  // The revision is noted when saving begins. Recolouring NOTES is an edit and raises it, so the
  // first file holds an older state. The third save finds nothing unsaved and counts as a copy,
  // which leaves the name alone.
  it('stays unsaved when it is edited again while the file is being written', () => {
    const [revA] = load(plateText(), plateText());
    dropHole(revA);
    const firstWritten = beginSaving(revA);
    applyLayerStateToParsers('NOTES', { customHex: '#123456' });
    firstWritten('/plans/first.dxf');
    expect(isUnsaved(revA)).toBe(true);
    beginSaving(revA)('/plans/second.dxf');
    expect([isUnsaved(revA), DXFState.nameA]).toEqual([false, 'second.dxf']);
    beginSaving(revA)('/elsewhere/copy.dxf');
    expect(DXFState.nameA).toBe('second.dxf');
  });

  // Rev A is edited beforehand, so the state to return to is itself unsaved. Taking back must
  // restore that revision, not the one of the file.
  it('is what it was once the dialog that edited it is called off', () => {
    const drawings = load(plateText(), plateText({ holeX: 60 }));
    dropHole(drawings[0]);
    const noted = () => drawings.map((drawing) => [presentBasis(drawing), isUnsaved(drawing), drawing.toDXFString()]);
    const before = noted();
    const takeBack = noteDrawings();
    deleteLayerFromParsers('HOLES');
    applyLayerStateToParsers('NOTES', { customHex: '#123456' });
    expect(noted()).not.toEqual(before);
    takeBack();
    expect(noted()).toEqual(before);
    expect(DXFState.rawB).toBe(plateText({ holeX: 60 }));
  });
});

describe('units and registration', () => {
  it('sees a hole moved by 0.04 inches, until a tolerance is chosen', () => {
    load(plateText({ unit: 1 }), plateText({ unit: 1, holeX: 50.04 }));
    expect(currentEntityDiff()?.added).toHaveLength(1);
    // Changing the tolerance discards the kept comparison, so the next one runs with 0.05, which
    // covers the move of 0.04.
    setDXFSettings({ compareTol: 0.05 });
    expect(currentEntityDiff()?.added).toHaveLength(0);
  });

  // The chosen tolerance is 0 here, so the unit and the size decide. A move of 0.0015 is 1.5 mm in
  // metres and about 0.038 mm in inches, but negligible in millimetres.
  it.each([
    ['a small part, which may be in inches', 4, null, 1],
    ['a larger one', 100, null, 0],
    ['a small part in millimetres', 4, 4, 0],
    ['a site in metres', 100, 6, 1],
  ])('judges a move of 0.0015 on %s', (_, side, unit, listed) => {
    const withHoleAt = (x: number) =>
      dxfFile({
        header: unit === null ? undefined : `9=$INSUNITS 70=${unit}`,
        entities: [record('LINE', `11=${side}`), record('CIRCLE', `10=${x} 20=1 40=0.2`)],
      });
    load(withHoleAt(1), withHoleAt(1.0015));
    expect(currentEntityDiff()?.added).toHaveLength(listed);
  });

  // The tolerance is a number in Rev A's unit: 0.254 mm has to become 0.254 / 25.4 = 0.01 once
  // that unit is inches.
  it.each<[string, () => unknown]>([
    ['a swap', exchangeDrawings],
    ['another pair', () => load(plateText({ unit: 1 }), plateText({ unit: 1 }))],
    ['a Rev A that declares none', () => load(plateText({ unit: null }), plateText({ unit: 1 }))],
    ['declaring another', () => DXFState.parsedA?.setUnit('in')],
  ])('keeps the length of a chosen tolerance when the unit changes by %s', (_, changeUnit) => {
    load(plateText(), plateText({ unit: 1 }));
    setDXFSettings({ compareTol: 0.254 });
    changeUnit();
    expect(DXFState.compareTol).toBeCloseTo(0.01, 9);
  });

  // Rev A spans 0 to 100 inches. In millimetres, 5080 / 25.4 gives 200; without a unit the numbers
  // are taken as they are. Centred, Rev B moves by 50 - 1100 = -1050, so 1000 to 1200 lands on -50
  // to 150.
  it.each([
    { unitB: 4, from: 0, to: 5080, alignment: 'origin', frame: [0, 200] },
    { unitB: null, from: 0, to: 300, alignment: 'origin', frame: [0, 300] },
    { unitB: 1, from: 1000, to: 1200, alignment: 'center', frame: [-50, 150] },
  ] as const)('frames both drawings: $alignment, Rev B in unit $unitB', ({ unitB, from, to, alignment, frame }) => {
    const line = (unit: number | null, x1: number, x2: number) =>
      dxfFile({
        header: unit === null ? undefined : `9=$INSUNITS 70=${unit}`,
        entities: [record('LINE', `10=${x1} 20=0 11=${x2} 21=10`)],
      });
    const [revA, revB] = load(line(1, 0, 100), line(unitB, from, to));
    const { sharedBoundsA, sharedBoundsB } = sharedFrame(revA, revB, alignment);
    expect([sharedBoundsA.minX, sharedBoundsA.maxX].map(Math.round)).toEqual(frame);
    // Rounding can give -0, which `toEqual` tells apart from 0; adding 0 removes the sign.
    expect([sharedBoundsB.minX, sharedBoundsB.maxX].map((x) => Math.round(x) + 0)).toEqual([from, to]);
  });
});
