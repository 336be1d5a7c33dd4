/*
 * Runs one case against four shared holes, given in mils. The board files are staged first,
 * because both the netlist records and the alignment of placement files depend on them; then two
 * placement lists are compared with the same holes.
 */
import { expect, it } from 'vitest';
import { gerberText, testPoint } from '#engines/cam/fixtures/boards';
import { stageUploadedCAMFiles } from '../intake/staging';
import { inspected } from '../state/parsing';
import { CAMState } from '../state/state';
import { parseBOM } from './bom-csv';
import { placedBOM } from './bom-places';

it('lays a netlist on the drilled holes, and a placement file on its pins, whatever origins they have', async () => {
  const holes = [
    [1000, 1000],
    [1500, 1200],
    [1900, 2300],
    [2400, 1100],
  ];
  const drill = `M48\nINCH\nT01C0.030\n%\nT01\n${holes.map(([x, y]) => `X${x / 1000}Y${y / 1000}`).join('\n')}\nM30`;
  // The netlist lies 3000 mil to the right and 500 mil down, in tenths of a mil: the first hole
  // becomes 40000 and 5000.
  const pins = holes.map(([x, y], index) => testPoint('GND', `R${index}`, '1', 10 * (x + 3000), 10 * (y - 500)));
  await stageUploadedCAMFiles(
    [
      { name: 't.gtl', text: gerberText('') },
      { name: 't.drl', text: drill },
      { name: 't.ipc', text: [...pins, '999'].join('\n') },
    ],
    'B',
    true,
  );
  const places = inspected('netlist')?.records.map(({ xIn, yIn }) => [xIn * 1000, yIn * 1000].map(Math.round));
  expect(places).toEqual(holes);

  // Moved by -400 and +90 mil, so the first hole is listed at 600, 1090.
  const inMils = holes.map(([x, y], index) => `R${index},p,10k,0603,${x - 400},${y + 90}`);
  // The first hole becomes 0.254, 0.254: ten mils from the shifted origin, in millimetres.
  const inMillimetres = holes.map(([x, y], index) => `R${index},${(x - 990) * 0.0254},${(y - 990) * 0.0254}`);
  for (const list of [inMils, ['Ref,PosX,PosY', ...inMillimetres]]) {
    CAMState.bomItems = parseBOM(list.join('\n'));
    expect(placedBOM().map(({ xMil = 0, yMil = 0 }) => [xMil, yMil].map(Math.round))).toEqual(holes);
  }
});
