/** Knows an entity again in a later comparison, where the ids of a signature table mean nothing. */
import { fnv1a } from '#core/hash';
import type { DXFEntity } from '../model/entities';
import type { BlockSource } from '../model/tables';
import { SAME_FRAME } from './normalize';
import { BlockDigests, SignatureWriter } from './signature';
import type { SignatureSink } from './signature-table';

/** In the drawing's unit: below any edit, and above what writing and reading a file does to a number. */
const STEP = 1e-6;

function createHashingSink(): SignatureSink {
  const number = new Float64Array(1);
  const bytes = new Uint8Array(number.buffer);
  const enclosing: number[] = [];
  let hash = 0;
  const add = (value: number): void => {
    number[0] = value || 0;
    hash = fnv1a(bytes, hash);
  };
  return {
    add,
    addText: (text) => add(fnv1a(text)),
    open() {
      const mark = enclosing.push(hash) - 1;
      hash = fnv1a('');
      return mark;
    },
    close(mark) {
      const whole = hash;
      [hash] = enclosing.splice(mark);
      return whole;
    },
  };
}

/** Hashes all that a comparison looks at in an entity, its block included. Good until the drawing is edited. */
export function entityFingerprints(drawing: BlockSource): (entity: DXFEntity) => number {
  const sink = createHashingSink();
  const writer = new SignatureWriter(sink, new BlockDigests(STEP, sink));
  const scope = { blocks: drawing, frame: SAME_FRAME, layerKeyOf: (layer: string) => layer };
  return (entity) => {
    const mark = sink.open();
    sink.addText(entity.layer);
    writer.write(entity, scope);
    return sink.close(mark);
  };
}
