/** Layers that were read, but whose picture may be less than what was plotted. */
import { type CAMLayerEntry, CONTRADICTORY_UNITS } from '#engines/cam';

const MAX_QUOTED = 3;

/** Kept apart from the parses, which a large stack drops once it is drawn. */
const doubts = new WeakMap<CAMLayerEntry, { passedOver: string[]; mayBeCutOff: boolean; isGuessed: boolean }>();

export function notePassedOver(layer: CAMLayerEntry): void {
  const plot = layer.parsedGbr ?? layer.parsedDrl;
  const parse = plot ?? layer.parsedIPC;
  const isGuessed = layer.parsedDrl?.isFormatGuessed ?? false;
  if (parse)
    doubts.set(layer, { passedOver: [...(plot?.passedOver ?? [])], mayBeCutOff: !parse.hasEndMark, isGuessed });
}

const passedOverIn = (layer: CAMLayerEntry): string[] => doubts.get(layer)?.passedOver ?? [];

const mayBeCutOff = (layer: CAMLayerEntry): boolean => doubts.get(layer)?.mayBeCutOff ?? false;

const joined = (...sentences: (string | null)[]): string | null => sentences.filter(Boolean).join(' ') || null;

function describeStatements(layers: readonly CAMLayerEntry[]): string | null {
  const named = layers.flatMap((layer) => {
    const items = passedOverIn(layer);
    const more = items.length > MAX_QUOTED ? ` and ${items.length - MAX_QUOTED} more` : '';
    return items.length > 0 ? `${layer.name} (${items.slice(0, MAX_QUOTED).join(', ')}${more})` : [];
  });
  return named.length > 0 ? `Not drawn exactly as plotted: ${[...new Set(named)].join(', ')}.` : null;
}

function describeCutOff(layers: readonly CAMLayerEntry[]): string | null {
  const names = [...new Set(layers.filter(mayBeCutOff).map(({ name }) => name))];
  if (names.length === 0) return null;
  return `${names.join(', ')} ${names.length > 1 ? 'have' : 'has'} no end mark and may be cut off.`;
}

function describeGuessed(layers: readonly CAMLayerEntry[]): string | null {
  const names = [...new Set(layers.filter((layer) => doubts.get(layer)?.isGuessed).map(({ name }) => name))];
  if (names.length === 0) return null;
  return `The number format of ${names.join(', ')} is a guess that fits no pads: the holes may be out of scale.`;
}

/** Names those of the layers that may be cut off, may be out of scale or are not drawn as their files ask, if any. */
export const describePassedOver = (layers: readonly CAMLayerEntry[]): string | null =>
  joined(describeCutOff(layers), describeGuessed(layers), describeStatements(layers));

/** All block apertures are drawn as the same dot, and a change may be too small to see in the wrong unit. */
const hidesChanges = (statement: string): boolean => statement.startsWith('%AB') || statement === CONTRADICTORY_UNITS;

/**
 * What both revisions state alike mostly does the same to both, and hides no change. An end mark that both lack is taken for a habit of their writer.
 */
export function describeHiddenChange(a: readonly CAMLayerEntry[], b: readonly CAMLayerEntry[]): string | null {
  const both = [...a, ...b];
  if (a.length === 0 || b.length === 0 || both.every(({ text }) => text === both[0].text)) return null;
  const [inA, inB] = [a, b].map((layers) => layers.flatMap(passedOverIn));
  const mayHide = inA.join() !== inB.join() || inA.some(hidesChanges);
  return joined(
    a.some(mayBeCutOff) === b.some(mayBeCutOff) ? null : describeCutOff(both),
    describeGuessed(both),
    mayHide ? describeStatements(both) : null,
  );
}
