/** What a file states of itself that its shapes do not show, though it makes another board. */
import type { CAMLayerEntry } from './entries';
import { isGeneric } from './layer-meta';
import { detectLayerType, HEAD_LENGTH, statedFunction } from './layer-type';

export interface StatedChange {
  subject: string;
  a: string;
  b: string;
}

type Statement = (layer: CAMLayerEntry, partner: CAMLayerEntry) => string | undefined;

const FILE_POLARITY = /TF\.FilePolarity,(Positive|Negative)/i;
const PLATING = new Map([
  ['PLATED', 'plated'],
  ['NONPLATED', 'not plated'],
]);

/** Blind and buried holes are known by their layers. The others go through the board, however many it has. */
function drilledLayers({ text }: CAMLayerEntry): string | undefined {
  const [purpose, from, to, kind] = statedFunction(text);
  if (!PLATING.has(purpose)) return undefined;
  return kind === 'BLIND' || kind === 'BURIED' ? `L${from} to L${to}` : 'all';
}

/** Programs number the inner layers from one or from two, so their numbers compare only in names of one pattern. */
const isNumberedAlike = (a: string, b: string): boolean => a.replace(/\d+/g, '') === b.replace(/\d+/g, '');

/** Layers pair by what is in them, but who makes the board may go by the names, and get the top copper at the bottom. */
function layerByName({ name }: CAMLayerEntry, partner: CAMLayerEntry): string | undefined {
  const meta = detectLayerType(name);
  if (isGeneric(meta) || meta.isSideGuessed || meta.side === 'both') return undefined;
  if (meta.side !== 'inner') return `${meta.side} ${meta.category}`;
  // The last copper layer of a numbered stack may go by its number alone.
  if (detectLayerType(partner.name).side !== 'inner') return meta.mayBeOuter ? undefined : 'inner copper';
  return isNumberedAlike(name, partner.name) ? `copper layer ${meta.layerIndex}` : undefined;
}

const STATEMENTS: Record<string, Statement> = {
  'Copper layer': ({ text }) => {
    const [purpose, number, side] = statedFunction(text);
    return purpose === 'COPPER' && side === 'INR' ? number : undefined;
  },
  'Drilled layers': drilledLayers,
  'Layer in the file name': layerByName,
  // The holes of a drill file are compared with their plating one by one.
  Plating: ({ text, layerMeta }) =>
    layerMeta.category === 'drill' ? undefined : PLATING.get(statedFunction(text)[0] ?? ''),
  Polarity: ({ text }) => FILE_POLARITY.exec(text.slice(0, HEAD_LENGTH))?.[1].toLowerCase(),
};

/** A file that is silent contradicts none. */
export function statedChanges(layerA: CAMLayerEntry | null, layerB: CAMLayerEntry | null): StatedChange[] {
  if (!layerA || !layerB) return [];
  return Object.entries(STATEMENTS).flatMap(([subject, statement]) => {
    const [a, b] = [statement(layerA, layerB), statement(layerB, layerA)];
    return a && b && a !== b ? { subject, a, b } : [];
  });
}
