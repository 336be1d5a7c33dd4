/*
 * Stages two small releases and checks which differences that no drawn page shows are still
 * reported. The shared helper zips each release into its slot, sets ticks and compare mode, then
 * plans the sheets and makes them current; after that the functions under test read everything
 * from module state. That state outlives a test, so each one stages its own files before it
 * asserts. Files beside the layers are judged by checksum, and layers by their text without
 * remarks.
 */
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

/**
 * Both releases carry this identical copper layer, so there is a pair to draw and it adds no
 * difference of its own.
 */
const top = { 'top.gtl': gerberText('%ADD10C,0.06*%D10*X100Y100D03*') };

/**
 * Must run after staging and ticking, because the plan is handed nothing but a step callback.
 * Without a plan the sheets become null, and the functions under test then answer an empty list.
 */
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
  // Goes by name in both revisions, so the layer is taken off the sheets on either side, and all
  // others are ticked again.
  for (const layer of SLOTS.flatMap(stackOf)) layer.enabled = layer.name !== unticked;
  CAMState.stackCompareMode = mode;
  await present();
}

const NOT_THE_SAME = 'Not compared, and not the same: ';

// In the first row `bom.csv` has the same checksum on both sides and drops out, while `notes.txt`
// is unmatched on both and still named once. In the last row only a time of day differs, and the
// file is listed.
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
  // Compares the fingerprint as well as the note, which holds because checksums are sorted within
  // each side and the sides are sorted before joining.
  expect(changesBeside(), 'the same from the other side').toEqual(changes);
  expect(describeLeftOut()).toEqual([]);
});

/**
 * The date belongs to the writing of the file, the hole count to its content; the two tables below
 * vary them separately.
 */
const report = (date: string, holes = 12) =>
  `Drill report for board.kicad_pcb\nCreated on ${date}\nT1  0.80mm  (${holes} holes)\n`;
const job = (version: string, date: string, revision = 'B') =>
  JSON.stringify({
    Header: { GenerationSoftware: { Vendor: 'KiCad', Version: version }, CreationDate: date },
    GeneralSpecs: { ProjectId: { Revision: revision } },
  });

// Each pair differs in nothing but its date, time or program version, so no difference may be
// raised.
it.each([
  [report('Tue 23 Jun 2020 10:57:13 AM CEST'), report('Mon 11 Jan 2021 09:05:44 AM CET')],
  [report('2024-01-02T10:11:12+0100'), report('2024-06-02T11:12:13+0200')],
  [job('7.0.1', '2023-05-01T10:11:12+02:00'), job('8.0.4', '2024-05-01T10:11:12+02:00')],
  ['(  Date/Time : Sat Sep 12 02:02:52 2020  )', '(  Date/Time : Fri May 02 13:59:48 2014  )'],
  ['Date:   20/10/21\r\nTime:   10:57\r\nC1 top', 'Date:   02/11/21\r\nTime:   8:01\r\nC1 top'],
  ['Partlist exported from b.sch at 26/07/2016 10:13', 'Partlist exported from b.sch at 27/07/2016 11:13'],
  ['### Printed by KiCad version 7.0.1-3b839~ubuntu22.04.1', '### Printed by KiCad version 8.0.4'],
  ['Drill File Report For: b.PcbDoc   18.04.2005  21:37:32', 'Drill File Report For: b.PcbDoc   19.04.2005  21:37:32'],
])('passes over a file that was only written again: %j', async (before, after) => {
  await compare({ 'board.rpt': before }, { 'board.rpt': after });
  expect(changesBeside()).toEqual([]);
});

// The counterpart: 12 holes become 13, or 5 boards become 50, while the date changes too. Dates in
// a table row and part numbers such as 2.4.1 count as content. In the last row only µ and Ω
// differ, so characters beyond ASCII must count.
it.each([
  [report('2024-01-02T10:11:12'), report('2024-01-03T10:11:12', 13)],
  [job('7.0.1', '2023-05-01T10:11:12'), job('7.0.1', '2023-06-01T10:11:12', 'C')],
  ['Exported 2024-01-02 10:11 for 5 boards', 'Exported 2024-01-03 10:11 for 50 boards'],
  ['Date,2024-01-02', 'Date,2024-02-02'],
  ['Date: 1/2/2024 12:00:00 AM', 'Date: 2/2/2024 12:00:00 AM'],
  ['PRINTED CIRCUIT BOARDS DUE 2024-01-02 17:00', 'PRINTED CIRCUIT BOARDS DUE 2024-02-02 17:00'],
  ['VIAS CREATED WITH DRILL 0.2 MM', 'VIAS CREATED WITH DRILL 0.3 MM'],
  ['J1,Connector,2.4.1,12-24', 'J1,Connector,2.4.2,12-24'],
  ['C1 10\u00b5F, created 2024-01-02 10:11', 'C1 10\u03a9F, created 2024-01-02 10:11'],
])('lists a file whose content changed beside a date, or whose date is content: %j', async (before, after) => {
  await compare({ 'bom.csv': before }, { 'bom.csv': after });
  expect(changesBeside()).toHaveLength(1);
});

it('makes another difference of every further change', async () => {
  const fingerprintOf = async (...[a, b]: Release[]) => {
    await compare(a, b);
    return changesBeside().at(0)?.fingerprint;
  };
  // Matching ignores names. In the first case A's '1' files are both matched by B's `notes.txt`,
  // which leaves only B's '2'; the second leaves only '3'. The third leaves two files on each
  // side, the fourth two against one.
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
    // No slot is given, so staging has to allot the files. Two equal bills on one side would still
    // be listed, as the other side would hold no match.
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
  // Takes the place of the '2' staged before under the same name, so both sides match again.
  addToRevision([bom('bom.csv', '1')], 'B');
  expect(changesBeside()).toEqual([]);
  // Without bytes there is no content to compare, so two such files must not pass for equal even
  // though their names agree.
  for (const slot of SLOTS) addToRevision([{ name: 'bom.csv' }], slot);
  expect(changesBeside()).toHaveLength(1);
});

it('keeps them in a session, and takes none of an earlier one, which did not know every byte, for the same', async () => {
  await compare({ 'bom.csv': '1' }, { 'bom.csv': '1' });
  const saved = JSON.stringify(captureCAMSession());
  expect(parse(CAMSessionSchema, JSON.parse(saved)).setAside).toEqual(setAside);
  // Renaming the key imitates a session without `crc32`: it must still parse, but its files may
  // match nothing.
  const earlier = parse(CAMSessionSchema, JSON.parse(saved.replaceAll('"crc32"', '"checksum"')));
  // Fills the shared object in place, since the code under test holds that same object. The sheets
  // from `compare` are still shown.
  Object.assign(setAside, earlier.setAside);
  expect(changesBeside()).toHaveLength(1);
});

it.each([
  ['unticked', 'low.gbl', 'multipage'],
  ['not the active pair', '', 'single'],
] as const)('holds a layer against the release that is %s and differs', async (_, unticked, mode) => {
  // The date stands in a comment and in an attribute, both of which `contentOf` strips; `x` moves
  // a flash and so is real content.
  const low = (date: string, x: number) => ({
    'low.gbl': gerberText(`G04 Created ${date}*\n%TF.CreationDate,${date}*%\n%ADD10C,0.06*%D10*X${x}Y100D03*`),
  });
  await compare(low('2020-01-01', 100), low('2021-02-02', 100), unticked, mode);
  expect(describeChangesLeftOut()).toEqual([]);
  // X100 against X200 leaves the layer unmatched on both sides, yet its name appears once.
  await compare(low('2020-01-01', 100), low('2020-01-01', 200), unticked, mode);
  expect(describeChangesLeftOut()).toEqual(['Left out, though they differ: low.gbl.']);
});
