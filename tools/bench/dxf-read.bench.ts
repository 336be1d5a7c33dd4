/*
 * Times the parsing of 100,000 generated entities from bytes, and sets it against the time that
 * `timeEzdxf` gives for the same text. A wrong entity count throws, so skipped entities cannot
 * pass for speed.
 */
import { DXFParser } from '#engines/dxf';
import { crowdedDrawing } from '#engines/dxf/compare/fixtures/crowded-drawing';
import { timeEzdxf } from '#tests/readers/ezdxf';
import { type Benchmark, bestTime } from './benchmark';

const ENTITIES = 100_000;

const benchmark: Benchmark = async () => {
  const text = crowdedDrawing(ENTITIES);
  const bytes = Buffer.from(text);
  const measured = await bestTime(() => {
    const { entities } = new DXFParser(bytes).parse();
    if (entities.length !== ENTITIES) throw new Error(`Read ${entities.length} entities instead of ${ENTITIES}.`);
  }, 12);
  return [{ name: 'DXF: reading 100,000 entities / ezdxf', measured, reference: timeEzdxf(text), limit: 0.1 }];
};

export default benchmark;
