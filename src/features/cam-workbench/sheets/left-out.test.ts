import { expect, it } from 'vitest';
import { SLOTS } from '#core/slots';
import { encodeUtf8 } from '#core/text';
import { buildZipArchive } from '#core/zip/write';
import { gerberText } from '#engines/cam/fixtures/boards';
import { addToRevision, stageUploadedCAMFiles } from '../intake/staging';
import { planStackCompare } from '../stack/plan';
import { setStacks, stackOf } from '../state/layers';
import { type CAMSettings, CAMState } from '../state/state';
import { changedFiles, describeChangesLeftOut, describeLeftOut } from './left-out';
import { setShownSheets } from './sheets';

type Release = Record<string, string>;

const top = { 'top.gtl': gerberText('%ADD10C,0.06*%D10*X100Y100D03*') };

async function present() {
  const plan = await planStackCompare({ step: async () => undefined });
  setShownSheets(plan?.sheets ?? null);
}

async function compare(a: Release, b: Release, unticked = '', mode: CAMSettings['stackCompareMode'] = 'multipage') {
  const releases = { A: { ...top, ...a }, B: { ...top, ...b } };
  for (const slot of SLOTS) {
    const members = Object.entries(releases[slot]).map(([name, text]) => ({ name, bytes: encodeUtf8(text) }));
    await stageUploadedCAMFiles([{ name: `${slot}.zip`, bytes: buildZipArchive(members) }], slot, true);
  }
  for (const layer of SLOTS.flatMap(stackOf)) layer.enabled = layer.name !== unticked;
  CAMState.stackCompareMode = mode;
  await present();
}

const POSITIONS = (time: string, version: string, x: number) =>
  `### Module positions - created on Thu 02 Jan 2020 ${time} ###\n### Printed by KiCad version ${version}\nR1 10k ${x}`;

it.each([
  ['fabrication notes', 'FAB_NOTES.txt', '1.6 mm, ENIG', '0.8 mm, HASL', true],
  ['a connector that is numbered like a date', 'bom.csv', 'J1,22-01-2021', 'J1,22-01-2031', true],
  ['a part in a dated placement file', 'b.pos', POSITIONS('10:10:10', '5.1.5', 1), POSITIONS('11:00:00', '6', 2), true],
  [
    'a placement file that was written again',
    'b.pos',
    POSITIONS('9:01:02', '(5.1.5)-1', 1),
    POSITIONS('10:10:10', '7.0', 1),
    false,
  ],
  ['a placement report', 'place.rpt', 'R1 TOP', 'R1 BOTTOM', true],
  ['the report of the drill files', 'board-drl.rpt', '12 holes', '13 holes', false],
  ['the log of an export', 'ncdrill.log', '12 holes', '13 holes', false],
  ['nothing', 'readme.txt', 'same', 'same', false],
])('asks for a decision on a file beside the layers: %s', async (_, name, a, b, isAsked) => {
  await compare({ [name]: a }, { [name]: b });
  expect(changedFiles().map((file) => file.name)).toEqual(isAsked ? [name] : []);
  expect(describeLeftOut()).toEqual([]);
});

it('knows a file again under the name of the next revision, and mentions one that only one revision has', async () => {
  await compare({ 'bom-revA.xls': '1', 'old.txt': 'x' }, { 'bom-revB.xls': '2' });
  expect(changedFiles()).toMatchObject([{ name: 'bom-revB.xls' }]);
  expect(describeLeftOut()).toEqual(['Files of Rev A that are no CAM layers and have no equal in Rev B (1): old.txt']);
});

const copper = (name: string) => ({ name, bytes: encodeUtf8(top['top.gtl']) });
const bom = (name: string, text: string) => ({ name, bytes: encodeUtf8(text) });
const zipped = (name: string) => ({ name, bytes: buildZipArchive([copper('top.gtl')]) });

it.each([
  [
    'among loose layers',
    [copper('Rev_K.gtl'), copper('Rev_L.gtl'), bom('Rev_K-bom.csv', '1'), bom('Rev_L-bom.csv', '2')],
  ],
  [
    'beside archives',
    [zipped('1.zip'), zipped('2.zip'), bom('bom_2023-05-01.csv', '1'), bom('bom_2023-11-30.csv', '2')],
  ],
])('tells whose a changed bill of materials is that lies %s', async (_, files) => {
  setStacks({ A: [], B: [] });
  await stageUploadedCAMFiles(files);
  await present();
  expect(changedFiles()).toMatchObject([{ name: files.at(-1)?.name }]);
});

it('counts a bill of materials that is added to a revision by itself', async () => {
  await compare({ 'bom.csv': '1' }, {});
  addToRevision([bom('bom.csv', '2')], 'B');
  expect(changedFiles()).toMatchObject([{ name: 'bom.csv' }]);
});

it.each([
  ['unticked', 'low.gbl', 'multipage'],
  ['not the active pair', '', 'single'],
] as const)('holds a layer against the release that is %s and differs', async (_, unticked, mode) => {
  const low = (date: string, x: number) => ({
    'low.gbl': gerberText(`G04 Created ${date}*\n%TF.CreationDate,${date}*%\n%ADD10C,0.06*%D10*X${x}Y100D03*`),
  });
  await compare(low('2020-01-01', 100), low('2021-02-02', 100), unticked, mode);
  expect(describeChangesLeftOut()).toEqual([]);
  await compare(low('2020-01-01', 100), low('2020-01-01', 200), unticked, mode);
  expect(describeChangesLeftOut()).toEqual(['Left out, though they differ: low.gbl.']);
});
