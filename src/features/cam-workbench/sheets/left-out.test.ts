import { parse } from 'valibot';
import { expect, it } from 'vitest';
import { SLOTS } from '#core/slots';
import { encodeUtf8 } from '#core/text';
import { buildZipArchive } from '#core/zip/write';
import { gerberText } from '#engines/cam/fixtures/boards';
import { CAMSessionSchema, captureCAMSession } from '../intake/session';
import { addToRevision, stageUploadedCAMFiles } from '../intake/staging';
import { planStackCompare } from '../stack/plan';
import { setAside, setStacks, stackOf } from '../state/layers';
import { type CAMSettings, CAMState } from '../state/state';
import { changesBeside, describeChangesLeftOut, describeLeftOut } from './left-out';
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

const NOT_THE_SAME = 'Not compared, and not the same: ';

it.each<[string, Release, Release, string]>([
  ['changed', { 'notes.txt': '1.6 mm', 'bom.csv': 'R1' }, { 'notes.txt': '0.8 mm', 'bom.csv': 'R1' }, 'notes.txt'],
  ['only in one', {}, { 'old.txt': 'x' }, 'old.txt'],
  ['changed under other names', { 'F-BOM.xls': '1' }, { 'G_BOM.xlsx': '2' }, 'F-BOM.xls, G_BOM.xlsx'],
  ['the same under other names', { 'F-BOM.xls': '1' }, { 'G_BOM.xlsx': '1' }, ''],
  ['written again', { 'b.pos': 'R1 at 10:10:10' }, { 'b.pos': 'R1 at 11:00:00' }, 'b.pos'],
])('tells by their content alone whether the files beside the layers are %s', async (_, a, b, names) => {
  await compare(a, b);
  const changes = changesBeside();
  expect(changes.map(({ note }) => note)).toEqual(names ? [NOT_THE_SAME + names] : []);
  await compare(b, a);
  expect(changesBeside(), 'the same from the other side').toEqual(changes);
  expect(describeLeftOut()).toEqual([]);
});

it('makes another difference of every further change', async () => {
  const fingerprintOf = async (...[a, b]: Release[]) => {
    await compare(a, b);
    return changesBeside().at(0)?.fingerprint;
  };
  const fingerprints = [
    await fingerprintOf({ 'bom.csv': '1', 'notes.txt': '1' }, { 'bom.csv': '2', 'notes.txt': '1' }),
    await fingerprintOf({ 'bom.csv': '1', 'notes.txt': '1' }, { 'bom.csv': '3', 'notes.txt': '1' }),
    await fingerprintOf({ 'bom.csv': '1', 'notes.txt': '1' }, { 'bom.csv': '2', 'notes.txt': '2' }),
    await fingerprintOf({ 'bom.csv': '1', 'notes.txt': '1' }, { 'bom.csv': '2' }),
  ];
  expect(new Set(fingerprints).size).toBe(fingerprints.length);
});

const copper = (name: string) => ({ name, bytes: encodeUtf8(top['top.gtl']) });
const bom = (name: string, text: string) => ({ name, bytes: encodeUtf8(text) });
const zipped = (name: string) => ({ name, bytes: buildZipArchive([copper('top.gtl')]) });

it.each([
  ['among loose layers', [copper('Rev_K.gtl'), copper('Rev_L.gtl')]],
  ['beside archives', [zipped('1.zip'), zipped('2.zip')]],
])('holds bills of materials against each other that lie %s', async (_, boards) => {
  const changesWith = async (...texts: string[]) => {
    setStacks({ A: [], B: [] });
    await stageUploadedCAMFiles([...boards, ...texts.map((text, index) => bom(`bom ${index}.csv`, text))]);
    await present();
    return changesBeside().map(({ note }) => note);
  };
  expect(await changesWith('1', '1')).toEqual([]);
  expect(await changesWith('1', '2')).toEqual([`${NOT_THE_SAME}bom 0.csv, bom 1.csv`]);
});

it('counts a bill of materials that comes by itself, and one that could not be opened', async () => {
  await compare({ 'bom.csv': '1' }, { 'bom.csv': '1' });
  await stageUploadedCAMFiles([bom('bom.csv', '2')]);
  expect(changesBeside()).toHaveLength(1);
  addToRevision([bom('bom.csv', '1')], 'B');
  expect(changesBeside()).toEqual([]);
  for (const slot of SLOTS) addToRevision([{ name: 'bom.csv' }], slot);
  expect(changesBeside()).toHaveLength(1);
});

it('keeps them in a session, and takes none of an earlier one, which did not know every byte, for the same', async () => {
  await compare({ 'bom.csv': '1' }, { 'bom.csv': '1' });
  const saved = JSON.stringify(captureCAMSession());
  expect(parse(CAMSessionSchema, JSON.parse(saved)).setAside).toEqual(setAside);
  const earlier = parse(CAMSessionSchema, JSON.parse(saved.replaceAll('"crc32"', '"checksum"')));
  Object.assign(setAside, earlier.setAside);
  expect(changesBeside()).toHaveLength(1);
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
