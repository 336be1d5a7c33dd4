import { beforeEach, describe, expect, it } from 'vitest';
import { encodeUtf8 } from '#core/text';
import { buildZipArchive } from '#core/zip/write';
import { generateSampleExcellonDrill, generateSampleGerberCopper, generateSampleIPCD356Netlist } from '../sample/board';
import { createDraft } from '../setup/draft';
import { setShownSheets } from '../sheets/sheets';
import { planStackCompare } from '../stack/plan';
import { setStacks, stackOf } from '../state/layers';
import { describeUnreadable } from '../state/readability';
import { CAMState, perSlot } from '../state/state';
import { splitByRole } from './revisions';
import { addToRevision, stageNetlists, stageUploadedCAMFiles } from './staging';

const file = (name: string, text = generateSampleGerberCopper()) => ({ name, bytes: encodeUtf8(text) });
const plots = (names: string) => names.split(' ').map((name) => file(name));
const zip = (name: string, members = plots('top.gtl bottom.gbl')) => ({ name, bytes: buildZipArchive(members) });
const cut = { name: 'cut.zip', bytes: zip('').bytes.slice(0, 300) };
const lost = { name: 'lost.zip', bytes: cut.bytes.slice(0, 20) };
const tape = { name: 'Ctl.DRL', bytes: Uint8Array.of(0x23, 0x01, 0x80, 0x37, 0x02, 0x20, 0x80) };
const holes = file('Ctl-RoundHoles.TXT', generateSampleExcellonDrill());
const COPPER = generateSampleGerberCopper(true);
const K = 'x_Rev_K-F_Cu.gbr x_Rev_K-Cuts.gbr';
const staged = () =>
  perSlot((slot) =>
    stackOf(slot)
      .map(({ name }) => name)
      .join(' '),
  );

beforeEach(() => setStacks({ A: [], B: [] }));

describe('telling the revisions apart', () => {
  it.each([
    ['revision words', plots('top_revB.gtl bot_revA.gbl top_revA.gtl'), 'top_revA.gtl bot_revA.gbl', 'top_revB.gtl'],
    ['a name with both words', plots('old_new.gtl x_revA.gbl x_revB.gbl'), 'old_new.gtl x_revA.gbl x_revB.gbl', ''],
    ['letters', plots('x_Rev_L-F_Cu.gbr x_Rev_K-F_Cu.gbr x_Rev_K-Cuts.gbr'), K, 'x_Rev_L-F_Cu.gbr'],
    ['numbers', plots('v1.10-F_Cu.gbr v1.9-F_Cu.gbr'), 'v1.9-F_Cu.gbr', 'v1.10-F_Cu.gbr'],
    [
      'a layer that kept its earlier letter',
      plots('x_revD.gtl x_revC.gbl x_revD.gts'),
      'x_revD.gtl x_revC.gbl x_revD.gts',
      '',
    ],
    ['two files of a kind', plots('one.gtl two.gtl'), 'one.gtl', 'two.gtl'],
    ['two files of no known kind', plots('one.gbr two.gbr'), 'one.gbr', 'two.gbr'],
    ['the top and the bottom of one board', plots('one.gtl one.gbl'), 'one.gtl one.gbl', ''],
    ['the same by their letters', plots('mask_t.gbr mask_b.gbr'), 'mask_t.gbr mask_b.gbr', ''],
    ['one layer by the letters of its revisions', plots('mask_a.gbr mask_b.gbr'), 'mask_a.gbr', 'mask_b.gbr'],
    ['the words of archives', [zip('revB.zip', plots('base.gtl')), zip('revA.zip')], 'top.gtl bottom.gbl', 'base.gtl'],
    ['two archives of one board', [zip('1.0.zip'), zip('1.1.bin')], 'top.gtl bottom.gbl', 'top.gtl bottom.gbl'],
    ['two archives, one of them damaged', [zip('1.0.zip'), cut], 'top.gtl bottom.gbl', 'top.gtl cut.zip'],
    ['two archives, one of them lost', [zip('1.0.zip'), lost], 'top.gtl bottom.gbl', 'lost.zip'],
    ['one archive of one job', [zip('job.zip')], 'top.gtl bottom.gbl', ''],
    ['two halves of one job', [zip('copper.zip'), zip('mask.zip', plots('top.gts'))], 'top.gtl bottom.gbl top.gts', ''],
  ])('goes by %s', async (_, files, A, B) => {
    await stageUploadedCAMFiles(files);
    expect(staged()).toEqual({ A, B });
  });

  it('adds to the revision that was named, replacing a file of the same name', () => {
    addToRevision(plots('top.gtl bottom.gbl'), 'A');
    addToRevision([file('top.gtl', generateSampleGerberCopper(true))], 'A');
    expect(staged()).toEqual({ A: 'top.gtl bottom.gbl', B: '' });
    expect(CAMState.layersA[0].text).toBe(generateSampleGerberCopper(true));
  });

  it.each([
    ['a corrected board, though it lacks the drill file', 'top.gtl bottom.gbl top.gts', 'top.gtl bottom.gbl top.gts'],
    ['the same under names of its own', 'C-top.gtl C-bot.gbl C.drl', 'C-top.gtl C-bot.gbl C.drl'],
    ['a single layer', 'bottom.gbl', 'top.gtl bottom.gbl holes.drl'],
    ['layers that were not there', 'in1.g1 top.gts', 'top.gtl in1.g1 bottom.gbl top.gts holes.drl'],
  ])('a revision that is open takes in or gives way to %s', async (_, names, B) => {
    await stageUploadedCAMFiles(plots('top.gtl bottom.gbl holes.drl'), 'B', true);
    await stageUploadedCAMFiles(plots(names), 'B');
    expect(staged()).toEqual({ A: '', B });
  });

  const SIX = 'x.gtl x.g1 x.g2 x.g3 x.g4 x.gbl';
  const REV_E = 'Rev_E-F_Cu.gbr Rev_E-B_Cu.gbr Rev_E-PTH.drl Rev_E-NPTH.drl';

  it.each([
    ['a board of fewer layers', SIX, plots('x.gtl x.gbl x.drl'), 'x.gtl x.gbl x.drl'],
    ['corrected outer layers', SIX, plots('x.gtl x.gbl'), SIX],
    ['an archive of other names', 'x.gtl x.g1 x.gbl', [zip('C.zip', plots('art1.pho art2.pho'))], 'art1.pho art2.pho'],
    ['a corrected layer', REV_E, plots('Rev_F-B_Cu.gbr'), 'Rev_E-F_Cu.gbr Rev_F-B_Cu.gbr Rev_E-NPTH.drl Rev_E-PTH.drl'],
    ['a drill file', REV_E, plots('Rev_F-PTH.drl'), 'Rev_E-F_Cu.gbr Rev_E-B_Cu.gbr Rev_E-NPTH.drl Rev_F-PTH.drl'],
    ['a file that was downloaded again', 'x.gtl x.drl', [file('x-fixed (1).drl')], 'x.gtl x-fixed (1).drl'],
    ['another layer of no known role', 'one.gbr', plots('two.gbr'), 'two.gbr'],
  ])('no layer stays beside its successor when a full comparison is given %s', async (_, held, files, B) => {
    for (const slot of ['A', 'B'] as const) await stageUploadedCAMFiles(plots(held), slot, true);
    const { A } = staged();
    await stageUploadedCAMFiles(files);
    expect(staged()).toEqual({ A, B });
  });

  it('adds layers to the board on screen, but leaves its Rev B to no other board', async () => {
    const named = (board: string) => plots(`${board}.gtl ${board}.gbl`);
    for (const slot of ['A', 'B'] as const) await stageUploadedCAMFiles(named('x'), slot, true);
    const plan = await planStackCompare({ step: async () => undefined });
    setShownSheets(plan?.sheets ?? null);
    addToRevision(plots('x.gts'), 'B');
    expect(staged().B).toBe('x.gtl x.gbl x.gts');
    await stageUploadedCAMFiles(named('next'), 'A');
    addToRevision(named('next'), 'B');
    expect(staged()).toEqual({ A: 'next.gtl next.gbl', B: 'next.gtl next.gbl' });
  });

  it('takes no earlier board for one that cannot be read', async () => {
    for (const slot of ['A', 'B'] as const) await stageUploadedCAMFiles([zip(`old_${slot}.zip`)], slot, true);
    await stageUploadedCAMFiles([zip('C.zip'), lost], 'A');
    expect(staged().B).toBe('lost.zip');
  });

  it('opens a corrected board anew as it was, from its archive and the layer beside it', async () => {
    await stageUploadedCAMFiles([file('top.gtl', COPPER), zip('revB.zip')], 'B', true);
    expect([staged().B, CAMState.layersB[0].text]).toEqual(['top.gtl bottom.gbl', COPPER]);
  });

  it('compares a layer that was left out again once the other revision has a new one', async () => {
    for (const slot of ['A', 'B'] as const) await stageUploadedCAMFiles(plots('top.gtl bottom.gbl'), slot, true);
    for (const { layerA, layerB } of CAMState.pairedLayers)
      for (const layer of [layerA, layerB]) if (layer) layer.enabled = false;
    await stageUploadedCAMFiles(plots('top.gtl'), 'B');
    expect(createDraft().rows.map(({ ticked }) => ticked)).toEqual([true, false]);
  });

  it('merges a netlist into a stack', async () => {
    await stageUploadedCAMFiles(plots('a_revA.gtl a_revB.gtl'));
    for (const name of ['first.ipc', 'second.ipc', 'nets_revB.ipc'])
      stageNetlists([file(name, generateSampleIPCD356Netlist())]);
    expect(staged()).toEqual({ A: 'a_revA.gtl second.ipc', B: 'a_revB.gtl nets_revB.ipc' });
  });

  it.each([
    ['top.gtl top.gtl bot.gbl bot.gbl', 'top.gtl bot.gbl', 'top.gtl bot.gbl'],
    ['C.gtl D.gtl C.gbl D.gbl C.gko', 'C.gtl C.gbl C.gko', 'D.gtl D.gbl'],
    ['x_new.gtl x_old.gtl', 'x_old.gtl', 'x_new.gtl'],
  ])('splits %s by role', async (names, A, B) => {
    await stageUploadedCAMFiles(plots(names), 'A', true);
    setStacks(splitByRole(stackOf('A'), 'A'));
    expect(staged()).toEqual({ A, B });
  });
});

describe('telling CAM data from the rest', () => {
  it('keeps drills and layers under any name, and names what it leaves out', async () => {
    const members = [
      file('Ctl.TXT', generateSampleExcellonDrill()),
      file('Top.gdo'),
      file('amp.txt', 'R1 10k'),
      file('NPTH.drl', 'M48\nMETRIC\n%\nM30'),
    ];
    const result = await stageUploadedCAMFiles([zip('job.zip', members)]);
    expect(staged().A).toBe('Top.gdo Ctl.TXT NPTH.drl');
    expect(result?.leftOut).toEqual(['amp.txt']);
    expect(describeUnreadable(stackOf('A'))).toBeNull();
  });

  it('leaves out the tape of a drill file that came as text too, and other known companions', async () => {
    const companions = [tape, file('._top.gtl', '\0\x05\x16\x07'), file('Ctl.net', '(export (version D)')];
    const result = await stageUploadedCAMFiles([holes, ...companions]);
    expect([staged().A, result?.leftOut]).toEqual([holes.name, companions.map(({ name }) => name)]);
  });

  it.each([
    [zip('job.zip', [file('Ctl.GTL'), tape]), 'Ctl.DRL'],
    [zip('job.zip', [holes, file('Ctl.DRL', '\0\x01damaged\0\x03')]), 'Ctl.DRL'],
    [file('top.gtl', '<html>Not found</html>'), 'top.gtl'],
    [file('top.gtl', ''), 'top.gtl'],
    [zip('job.zip', [file('README.md', 'Hello')]), 'job.zip'],
    [zip('job.zip', [file('top.gtl'), zip('inner.zip')]), 'inner.zip'],
    [cut, 'cut.zip'],
  ])('stages what it cannot read, by name (%#)', async (broken, name) => {
    await stageUploadedCAMFiles([broken], 'A', true);
    expect(describeUnreadable(stackOf('A'))).toContain(name);
  });
});
