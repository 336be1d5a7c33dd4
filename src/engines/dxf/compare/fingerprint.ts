/** Knows an entity again in a later comparison, where the ids of a signature table mean nothing. */
import type { DXFEntity } from '../model/entities';
import type { BlockSource } from '../model/tables';
import { UNITS, type UnitKey } from '../model/units';
import { SAME_FRAME } from './normalize';
import { BlockDigests, SignatureWriter } from './signature';
import type { SignatureSink } from './signature-table';

/**
 * In the drawing's unit: below any tolerance, and above what writing and reading a file does to a number. No decimal
 * lies half-way between two multiples of it, where its last digit would decide.
 */
const STEP = 3e-6 * Math.PI;

const WORD = 2 ** 32;
const HIGH_BITS = 2 ** 21;

/** Gives 53 bits: an approval follows a fingerprint, and among thousands of changes two of 32 bits may well agree. */
function createHashingSink(): SignatureSink {
  const enclosing: [number, number][] = [];
  let [low, high] = [0, 0];
  const add = (value: number): void => {
    const whole = value || 0;
    for (const word of [whole | 0, Math.floor(whole / WORD) | 0]) {
      low = Math.imul(low ^ word, 0x9e3779b1) + 1;
      low ^= low >>> 15;
      high = Math.imul(high ^ word, 0x85ebca6b) + 1;
      high ^= high >>> 13;
    }
  };
  return {
    add,
    addText(text) {
      add(text.length);
      for (let i = 0; i < text.length; i++) add(text.charCodeAt(i));
    },
    open() {
      const mark = enclosing.push([low, high]) - 1;
      [low, high] = [0, 0];
      return mark;
    },
    close(mark) {
      const whole = ((high >>> 0) % HIGH_BITS) * WORD + (low >>> 0);
      [[low, high]] = enclosing.splice(mark);
      return whole;
    },
  };
}

/**
 * Hashes all that a comparison looks at in an entity, its block and its unit included. Good until the drawing is edited.
 */
export function entityFingerprints(drawing: BlockSource & { unitName: UnitKey }): (entity: DXFEntity) => number {
  const sink = createHashingSink();
  const writer = new SignatureWriter(sink, new BlockDigests(STEP, sink));
  const scope = { blocks: drawing, frame: SAME_FRAME, layerKeyOf: (layer: string) => layer };
  const { toMM } = UNITS[drawing.unitName];
  return (entity) => {
    const mark = sink.open();
    // Millimetres go without saying, as they always did in saved sessions.
    sink.addText(toMM === 1 ? entity.layer : `${entity.layer} ${toMM}`);
    writer.write(entity, scope);
    return sink.close(mark);
  };
}

/** Of a set of texts and numbers, in any order. */
export function fingerprintOfAll(parts: readonly (string | number)[]): number {
  const sink = createHashingSink();
  const mark = sink.open();
  for (const part of parts.map(String).sort()) sink.addText(part);
  return sink.close(mark);
}
