import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CAMCompare, GerberParser } from '#engines/cam';
import { type Benchmark, bestTime, type Ratio } from './benchmark';
import { generateLayer } from './fixtures/board-layer';

const OPERATIONS = 200_000;
/** In the file's ten-thousandths of an inch. */
const ONE_MILLIMETRE = 394;
const RUNS = 5;

const read = (text: string): GerberParser => new GerberParser(text).parse();

/** Nothing when gerbv is not installed. */
async function gerbvExportTime(text: string): Promise<number | undefined> {
  if (spawnSync('gerbv', ['--version']).error) return undefined;
  const folder = mkdtempSync(join(tmpdir(), 'cam-bench-'));
  try {
    writeFileSync(join(folder, 'layer.gbr'), text);
    const command = ['-x', 'png', '-D', '300', '-o', 'layer.png', 'layer.gbr'];
    const time = await bestTime(() => spawnSync('gerbv', command, { cwd: folder }));
    // gerbv exits with 0 also when it wrote nothing.
    if (!existsSync(join(folder, 'layer.png'))) throw new Error('gerbv exported no picture.');
    return time;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/**
 * The small board is run ten times over, so that both sides pay their share of garbage collection. Now and then one side
 * pays hardly any, so the middle one of several rounds counts.
 */
async function growth(name: string, prepare: (operations: number) => () => unknown): Promise<Ratio> {
  const [small, large] = [prepare(OPERATIONS / 10), prepare(OPERATIONS)];
  const rounds: Pick<Ratio, 'measured' | 'reference'>[] = [];
  for (let round = 0; round < RUNS; round++) {
    const reference = (await bestTime(() => Array.from({ length: 10 }, small), 1)) / 10;
    rounds.push({ measured: await bestTime(large, 1), reference });
  }
  rounds.sort((a, b) => a.measured / a.reference - b.measured / b.reference);
  return { name: `CAM: ${name}, ten times the features`, ...rounds[RUNS >> 1], limit: 15 };
}

const benchmark: Benchmark = async () => {
  const compare = new CAMCompare();
  const texts = [generateLayer(OPERATIONS), generateLayer(OPERATIONS, { revised: true })];
  const ratios: Ratio[] = [];

  const gerbv = await gerbvExportTime(texts[0]);
  if (gerbv === undefined) console.error('gerbv is not installed; reading is not measured against it.');
  else {
    const measured = await bestTime(() => read(texts[0]), RUNS);
    ratios.push({ name: "CAM: reading / gerbv's PNG export", measured, reference: gerbv, limit: 0.25 });
  }

  const [revA, revB] = texts.map(read);
  return [
    ...ratios,
    {
      name: 'CAM: comparing / reading both',
      measured: await bestTime(() => compare.comparePrimitives(revA, revB), RUNS),
      reference: await bestTime(() => texts.map(read), RUNS),
      limit: 3,
    },
    await growth('shifted board', (operations) => {
      const [before, after] = [0, ONE_MILLIMETRE].map((shift) => read(generateLayer(operations, { shift })));
      return () => compare.comparePrimitives(before, after);
    }),
    await growth('DFM check', (operations) => {
      const layer = read(generateLayer(operations));
      return () => compare.runDFMChecks(layer);
    }),
  ];
};

export default benchmark;
