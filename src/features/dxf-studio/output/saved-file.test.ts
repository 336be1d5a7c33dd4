/** Another program must find in the saved file what the canvas drew. Our own reader would forgive our writer. */
import { beforeEach, expect, it, vi } from 'vitest';
import { boxOfPoints } from '#core/geometry';
import { compareDXFEntities, DXFParser } from '#engines/dxf';
import { firstOf, record } from '#engines/dxf/fixtures/dxf-text';
import { gapBetween } from '#engines/dxf/geometry/vertices';
import { drawnLines } from '#engines/dxf/render/outlines';
import { type EzdxfReport, flattenWithEzdxf, readWithEzdxf } from '#tests/readers/ezdxf';
import type { DialogField } from '#ui/dialog/fields';
import { loadDrawing, resetEditor } from '../document/fixtures/editor';
import { StudioState } from '../document/state';
import { drawnShape, shapeGap } from '../geometry/fixtures/drawn-shape';
import { turnAbout } from '../geometry/motion';
import { ORIGIN } from '../geometry/points';
import { transformEntity } from '../geometry/transform';
import { dragGrip, getEntityGrips } from '../query/grips';
import { executeCommandLine } from '../tools/command-line';
import { toolDone } from '../tools/save-points';
import { selectAll } from '../tools/selection-edits';
import { setHatchPattern, setSelectionElevation } from '../ui/inspector/edits';

/** Every dialog is confirmed as it opens. */
vi.mock('#ui/dialog/dialog', () => ({
  dialog: async (_title: string, fields: DialogField[]) =>
    Object.fromEntries(fields.flatMap((field) => ('value' in field ? [[field.id, field.value]] : []))),
}));

/** As a share of the diagonal of what was drawn. */
const TOLERANCE = 0.001;
/**
 * DRA and DDI need a circle to pick: (148, 84) lies 12 across and 16 down from the centre, so
 * exactly 20 away and on the line.
 */
const HOLE = record('CIRCLE', '10=160 20=100 40=20');

/** Answers the saved entities. */
function expectSavedAsShown(drawing: DXFParser): EzdxfReport['entities'] {
  const saved = drawing.toDXFString();
  const shown = drawnShape(drawing.entities, drawing);
  const { minX, minY, maxX, maxY } = boxOfPoints(shown.flat());
  // A lone point has a diagonal of 0, and no gap can be less than a tolerance of 0, so its size
  // counts as 1.
  const size = Math.hypot(maxX - minX, maxY - minY) || 1;
  const { problems, entities, shape } = flattenWithEzdxf(saved);
  expect(problems).toEqual([]);
  expect(shapeGap(shape, shown)).toBeLessThan(TOLERANCE * size);
  // An outline does not show all that an entity holds, so the records are compared too; one joint
  // list makes a failure print both sides.
  const { added, removed } = compareDXFEntities(drawing, new DXFParser(saved).parse(), { tol: 1e-9 });
  expect([...removed, ...added]).toEqual([]);
  return entities;
}

/** Group 70 of a dimension with a block of its own and a text placed by hand. */
const dimension = (kind: number, measurement: number, text = '<>') => ({
  type: 'DIMENSION',
  dimtype: 160 + kind,
  actual_measurement: expect.closeTo(measurement),
  text,
});

beforeEach(resetEditor);

// The first word is the command and the others are points, each typed as an entry of its own. The
// measurements follow from the points: 50,60 to 20,20 goes 30 across and 40 down, hence 50 long at
// -126.87°.
it.each<[inputs: string, saved: object]>([
  ['L 20,20 95,60', { type: 'LINE' }],
  ['XL 20,20 95,60', { type: 'LINE', linetype: 'DASHED' }],
  ['PL 20,20 70,120 120,20', { type: 'LWPOLYLINE' }],
  ['REC 20,20 95,60', { type: 'LWPOLYLINE' }],
  ['POL 20,20 95,60', { type: 'LWPOLYLINE' }],
  ['RC 20,20 95,60', { type: 'LWPOLYLINE' }],
  ['BOX 20,20 95,60', { type: 'LWPOLYLINE', thickness: 18 }],
  ['DO 20,20', { type: 'LWPOLYLINE' }],
  ['C 20,20 95,60', { type: 'CIRCLE' }],
  ['A 20,20 95,60 0,-10', { type: 'ARC' }],
  ['EL 20,20 95,60', { type: 'ELLIPSE' }],
  ['SPL 20,20 120,60', { type: 'SPLINE' }],
  ['SPL 20,20 70,120 120,20', { type: 'SPLINE' }],
  ['SPL 20,20 30,90 80,-40 90,70 10,60 120,20', { type: 'SPLINE' }],
  ['H 20,20 70,120 120,20', { type: 'HATCH' }],
  ['PO 20,20', { type: 'POINT' }],
  ['I 20,20', { type: 'INSERT' }],
  ['T 20,20', expect.not.objectContaining({ width: expect.anything() })],
  ['LE 20,20 95,60', { type: 'LEADER' }],
  ['DLI 20,20 95,20', dimension(1, 75, '<> mm')],
  ['DLI 50,60 20,20', { ...dimension(1, 50, '<> mm'), angle: expect.closeTo(-126.87) }],
  ['DAN 20,20 20,80 95,20', dimension(5, Math.PI / 2)],
  ['DRA 148,84', { ...dimension(4, 20), defpoint: [160, 100, 0] }],
  ['DDI 180,100', { ...dimension(3, 40), defpoint: [140, 100, 0], defpoint4: [180, 100, 0] }],
])('saves what %s draws', async (inputs, expected) => {
  const drawing = loadDrawing('B', { header: '9=$INSUNITS 70=4', entities: [HOLE] });
  for (const input of inputs.split(' ')) executeCommandLine(input);
  // Tools that take any number of points, such as PL, still hold theirs and must be told that the
  // last one was given.
  if (StudioState.tempPoints.length > 0) toolDone();
  // A command that opens a dialog goes on only once the answer has been awaited, so its entity may
  // not be there yet.
  await vi.waitUntil(() => drawing.entities.length > 1);
  // The hole can go only now that DRA and DDI have found it; what was drawn is then first in the
  // drawing and in the report.
  drawing.entities.shift();

  expect({ text: '<>', ...expectSavedAsShown(drawing)[0] }).toMatchObject(expected);
});

it('draws and saves the section lines of a hatch', () => {
  const drawing = loadDrawing('B', { header: '9=$INSUNITS 70=4', entities: [] });
  for (const input of 'H 0,0 60,0 60,40 0,40'.split(' ')) executeCommandLine(input);
  toolDone();
  const hatch = firstOf('HATCH', drawing.entities);
  setHatchPattern(hatch, 'ANSI31');
  expect(expectSavedAsShown(drawing)).toMatchObject([{ pattern_name: 'ANSI31', solid_fill: 0 }]);
  const lengths = drawnLines(hatch).map(({ points: [start, end] }) => gapBetween(start, end));
  // Parallel lines at one spacing fill an area with a total length of about area / spacing, here
  // 2400 / 3.175 ≈ 756, and a precision of -1 allows a difference of 5. Without a start value,
  // reduce throws if there are no lines.
  expect(lengths.reduce((sum, length) => sum + length)).toBeCloseTo((60 * 40) / 3.175, -1);
});

const level = (z: number) => record('LINE', `10=0 20=0 30=${z} 11=50 21=0 31=${z}`);
/**
 * Meets the level line at (50, 0) in plan; two different heights make it a slope.
 */
const upright = (z1: number, z2: number) => record('LINE', `10=50 20=0 30=${z1} 11=50 21=40 31=${z2}`);
const typing = (inputs: string) => () => inputs.split(' ').forEach(executeCommandLine);
const atZ = (z: number) => [expect.any(Number), expect.any(Number), z];
const lineAt = (z1: number, z2 = z1) => ({ start: atZ(z1), end: atZ(z2) });

// Arrays must match in length, so a row also fixes how many entities remain. A new elevation moves
// a line as a whole: the slope from 5 to 9 drops by 3 at both ends and becomes 2 to 6.
it.each<[name: string, entities: string[], change: () => void, saved: object[]]>([
  ['a join', [level(5), upright(5, 5)], typing('J'), [{ type: 'LWPOLYLINE', elevation: 5 }]],
  ['no join across heights', [level(5), upright(7, 7)], typing('J'), [lineAt(5), lineAt(7)]],
  ['no join of a slope', [level(5), upright(5, 9)], typing('J'), [lineAt(5), lineAt(5, 9)]],
  ['a fillet', [level(5), upright(5, 5)], typing('F 25,0 50,20'), [lineAt(5), lineAt(5), { center: atZ(5) }]],
  ['a chamfer', [level(5), upright(5, 5)], typing('CHA 25,0 50,20'), [lineAt(5), lineAt(5), lineAt(5)]],
  ['an explosion', [record('LWPOLYLINE', '38=5 10=0 20=0 10=9 20=0')], typing('X'), [lineAt(5)]],
  ['a new elevation', [level(5), upright(5, 9)], () => setSelectionElevation(2), [lineAt(2), lineAt(2, 6)]],
])('saves the heights after %s', (_name, entities, change, saved) => {
  const drawing = loadDrawing('B', { header: '9=$INSUNITS 70=4', entities });
  // Comes before the change, because the elevation is set on whatever is selected.
  selectAll();
  change();
  expect(readWithEzdxf(drawing.toDXFString()).entities).toMatchObject(saved);
});

it.each(['70=0', '70=1'])('saves a fitted spline with %s as it was reshaped', (flags) => {
  const drawing = loadDrawing('B', {
    entities: [record('SPLINE', flags, '11=0 21=0 11=10 21=30 11=60 21=30 11=70 21=0 11=35 21=-20')],
  });
  const [spline] = drawing.entities;
  // The spline is given by fit points alone. Moving a grip must change the curve that is written,
  // or the other reader would still find the old one.
  dragGrip(spline, getEntityGrips(spline)[1], { x: 15, y: 40 }, drawing);
  expectSavedAsShown(drawing);
});

// The values follow from the points: (0, 0) to (30, 40) measures 30 along x, and 40 once group 50
// turns the dimension by 90°. For the angles, the place of the arc decides which one is meant:
// between the same two arms, (-5, -5) lies outside the right angle and gives 270°.
it.each([
  ['70=3 10=-20 20=0 15=20 25=0 11=0 21=2', '%%c40.00', 1],
  ['70=4 1=2x_R<> 10=0 20=0 15=3 25=4 11=6 21=8', '2x_R5.00', 1],
  ['70=0 10=30 20=50 11=15 21=52 13=0 23=0 14=30 24=40', '30.00', 3],
  ['70=0 50=90 10=45 20=40 11=43 21=20 13=0 23=0 14=30 24=40', '40.00', 3],
  ['70=2 13=0 23=0 14=9 24=0 15=0 25=0 10=9 20=9 16=-5 26=5 11=-5 21=6', '135.0%%d', 2],
  ['70=5 13=9 23=0 14=0 24=9 15=0 25=0 10=-5 20=-5 11=-6 21=-6', '270.0%%d', 3],
  ['70=70 10=0 20=0 13=100 23=20 14=100 24=40 11=100 21=45', '100.00', 1],
])('gives the dimension %s, which has no block, the value %s however it is turned', (groups, label, strokes) => {
  const drawing = loadDrawing('B', { entities: [record('DIMENSION', groups)] });
  transformEntity(firstOf('DIMENSION', drawing.entities), turnAbout(ORIGIN, 90), drawing);
  // Runs of a single point are no strokes and are left out of the count.
  expect(drawnShape(drawing.entities, drawing).filter((run) => run.length > 1)).toHaveLength(strokes);
  expectSavedAsShown(drawing);
  // Reads the file back and writes it once more, so the value has to survive a round trip; group 1
  // holds the text.
  expect(new DXFParser(drawing.toDXFString()).parse().toDXFString()).toContain(`\n1\r\n${label}\r\n`);
});
