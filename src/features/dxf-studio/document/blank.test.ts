/*
 * Checks new sheets and the preparation of a drawing for editing against the real parser and the
 * shared editor state, which is reset before each case.
 */
import { beforeEach, expect, it } from 'vitest';
import { DXFParser } from '#engines/dxf';
import { block, firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { DXFState, isUnsaved } from '#features/dxf-workbench';
import { ensureActiveParser } from './active-drawing';
import { createNewBlankDXF } from './blank';
import { loadDrawing, resetEditor } from './fixtures/editor';
import { StudioState } from './state';

beforeEach(resetEditor);

it.each([
  ['mm', 4],
  ['mils', 9],
])('makes a 200 by 140 sheet in %s with its layers and the built-in blocks', (unit, insunitsCode) => {
  createNewBlankDXF(unit);
  // Parsing the stored text again shows what a save would hold. The seven blocks are the library,
  // which is added only after the writer's own text has been parsed.
  const saved = new DXFParser(DXFState.rawB).parse();
  expect(saved).toMatchObject({ insunitsCode, bounds: { minX: 0, minY: 0, maxX: 200, maxY: 140 } });
  const namedBlocks = [...saved.blockDefinitions()].filter(({ name }) => !name.startsWith('*'));
  expect([saved.entities.length, saved.layers.size, namedBlocks.length]).toEqual([1, 13, 7]);
  expect(DXFState.nameB).toBe(`Blank_Drawing_RevB_${unit}.dxf`);
  expect(StudioState.currentLayer).toBe('BOARD_OUTLINE');
  expect(isUnsaved(DXFState.parsedB)).toBe(false);
});

it('gives the library its true size in the unit of the drawing', () => {
  const holes = ['mm', 'in'].map((unit) => {
    createNewBlankDXF(unit);
    // The second sheet must replace the first at once: if the user were asked, `parsedB` would
    // still hold the millimetre one here.
    return firstOf('CIRCLE', DXFState.parsedB?._getBlock('M3_MOUNTING_HOLE')?.entities ?? []).r;
  });
  expect(holes).toEqual([1.6, expect.closeTo(1.6 / 25.4, 9)]);
});

it('turns to the slot that holds a drawing, keeps its own blocks, and picks a layer that is in use and on', () => {
  const drawing = loadDrawing('A', {
    tables: [record('LAYER', '2=DIM 62=-1'), record('LAYER', '2=PART')],
    blocks: [block('FIDUCIAL_TARGET', record('POINT', '10=0 20=0'))],
    entities: [record('POINT', '8=DIM 10=0 20=0'), record('POINT', '8=PART 10=0 20=0')],
  });
  // Slot B is empty, so A becomes active. `GONE` is no layer of it and neither outline layer
  // exists; the negative colour switches DIM off, which leaves PART.
  StudioState.currentLayer = 'GONE';
  expect(ensureActiveParser()).toBe(drawing);
  expect(StudioState).toMatchObject({ activeSlot: 'A', currentLayer: 'PART' });
  expect(drawing._getBlock('FIDUCIAL_TARGET')?.entities).toHaveLength(1);
  // Its own fiducial plus the six library blocks it lacked.
  expect(drawing.blockDefinitions().size).toBe(7);
});
