/** Layers that were read, but hold something that their picture does not show. */
import type { CAMLayerEntry } from '#engines/cam';

const MAX_QUOTED = 3;

/** Kept apart from the parses, which a large stack drops once it is drawn. */
const passedOver = new WeakMap<CAMLayerEntry, ReadonlySet<string>>();

export function notePassedOver(layer: CAMLayerEntry): void {
  const parse = layer.parsedGbr ?? layer.parsedDrl;
  if (parse) passedOver.set(layer, parse.passedOver);
}

const passedOverIn = (layer: CAMLayerEntry): string[] => [...(passedOver.get(layer) ?? [])];

/** A sentence that names those of the layers that are not drawn as their files ask, if any. */
export function describePassedOver(layers: readonly CAMLayerEntry[]): string | null {
  const named = layers.flatMap((layer) => {
    const items = passedOverIn(layer);
    const more = items.length > MAX_QUOTED ? ` and ${items.length - MAX_QUOTED} more` : '';
    return items.length > 0 ? `${layer.name} (${items.slice(0, MAX_QUOTED).join(', ')}${more})` : [];
  });
  return named.length > 0 ? `Not drawn exactly as plotted: ${[...new Set(named)].join(', ')}.` : null;
}

/**
 * What both revisions state alike does the same to both, and hides no change. Block apertures may, for all of them are
 * drawn as the same dot.
 */
export function describeHiddenChange(a: CAMLayerEntry | null, b: CAMLayerEntry | null): string | null {
  if (!a || !b || a.text === b.text) return null;
  const [inA, inB] = [a, b].map(passedOverIn);
  const mayHide = inA.join() !== inB.join() || inA.some((statement) => statement.startsWith('%AB'));
  return mayHide ? describePassedOver([a, b]) : null;
}
