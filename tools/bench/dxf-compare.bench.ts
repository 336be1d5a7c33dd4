/*
 * Times the comparison of two generated drawings in two ways: against reading both of them, and at
 * 100,000 entities against 10,000. The parsing of compared drawings stays outside their timing,
 * and each timed comparison must find the expected number of added entities, or the benchmark
 * throws.
 */
import { clearDXFCaches, compareDXFEntities, DXFParser } from '#engines/dxf';
import { crowdedDrawing } from '#engines/dxf/compare/fixtures/crowded-drawing';
import { type Benchmark, bestTime } from './benchmark';

const ENTITIES = 100_000;
const SHIFT = 1.5;

const read = (texts: string[]): DXFParser[] => texts.map((text) => new DXFParser(text).parse());

/** Per comparison, over `repeats` of them in a row. */
async function timeComparing([revA, revB]: DXFParser[], changes: number, repeats = 1): Promise<number> {
  const total = await bestTime(() => {
    for (let run = 0; run < repeats; run++) {
      // Cleared within the timed loop, since every run compares the same two parsers again.
      clearDXFCaches();
      const { added } = compareDXFEntities(revA, revB);
      if (added.length !== changes) throw new Error(`Found ${added.length} changes instead of ${changes}.`);
    }
  });
  // For 10,000 entities the loop runs ten times, so a total of 50 ms stands for 5 ms.
  return total / repeats;
}

/** A small drawing is compared repeatedly: one short run can slip between two garbage collections, a long one cannot. */
const timeAllShifted = (count: number): Promise<number> =>
  timeComparing(read([crowdedDrawing(count), crowdedDrawing(count, () => SHIFT)]), count, ENTITIES / count);

const benchmark: Benchmark = async () => {
  // Indexes 0, 100, up to 99,900 are shifted: 1,000 entities, the `ENTITIES / 100` expected below.
  const revisions = [crowdedDrawing(ENTITIES), crowdedDrawing(ENTITIES, (index) => (index % 100 === 0 ? SHIFT : 0))];
  return [
    {
      name: 'DXF: comparing 100,000 entities, 1 % changed / reading both',
      reference: await bestTime(() => read(revisions)),
      measured: await timeComparing(read(revisions), ENTITIES / 100),
      limit: 1,
    },
    {
      name: 'DXF: comparing 100,000 entities, all shifted / 10,000',
      measured: await timeAllShifted(ENTITIES),
      reference: await timeAllShifted(ENTITIES / 10),
      limit: 15,
    },
  ];
};

export default benchmark;
