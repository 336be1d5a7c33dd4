import { type CAMLayerEntry, isCAMText } from '#engines/cam';

/** A drill header or a Gerber end mark with nothing to plot: a board without such holes, or an unused layer. */
const EMPTY_LAYER = /^(M48\s*$|M0?2\*)/m;

const problems = new WeakMap<CAMLayerEntry, string>();

/** Photoplotter tapes are padded with NULs at both ends; a NUL anywhere else means a binary file. */
export function holdsCAMData(text: string): boolean {
  const [content = '', ...more] = text.split(/\0+/, 4).filter((part) => part.trim() !== '');
  return more.length === 0 && (isCAMText(content) || EMPTY_LAYER.test(content));
}

export const markUnreadable = (layer: CAMLayerEntry, reason: string): void => void problems.set(layer, reason);

/** Why a staged file cannot be read; nothing for one that can. */
export const problemOf = (layer: CAMLayerEntry): string | undefined => problems.get(layer);

/** A sentence that names those of the layers that cannot be read, if any. */
export function describeUnreadable(layers: readonly (CAMLayerEntry | null)[]): string | null {
  const named = layers.flatMap((layer) => (layer && problemOf(layer) ? `${layer.name} (${problemOf(layer)})` : []));
  return named.length > 0 ? `Could not read ${[...new Set(named)].join(', ')}.` : null;
}
