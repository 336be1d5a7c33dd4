import type { DXFEntity } from '../model/entities';
import { type DXFLayer, isDefpointsLayer } from '../model/tables';

export type LayerNames = ReadonlySet<string> | readonly string[] | null;

export interface DXFCompareOptions {
  /** In Rev A's unit. It holds for radii too. */
  tol?: number;
  /** When it names any, only these take part. Even when empty, it overrules layers being switched off. */
  comparedLayers?: LayerNames;
  hiddenLayers?: LayerNames;
  frozenLayers?: LayerNames;
  /** Only counts with `ignoreLockedLayers`. */
  lockedLayers?: LayerNames;
  ignoreLockedLayers?: boolean;
  ignoreText?: boolean;
  ignoreDimensions?: boolean;
  /** From a layer of Rev A to the layer it is matched under. */
  layerMapping?: ReadonlyMap<string, string> | Readonly<Record<string, string>> | null;
  /** Shifts Rev B after its unit has been converted; in Rev A's unit. */
  offsetB?: { dx: number; dy: number } | null;
  ignoreLayerNames?: boolean;
  respectLayerVisibility?: boolean;
}

/**
 * In millimetres, and in the units of a drawing that states none. Wide enough for what other programs round off on
 * saving, and below any fit: wider than this, a hole that grew would pass as unchanged.
 */
export const DEFAULT_TOLERANCE = 0.002;
const ANY_LAYER = '*';

export function toleranceOf({ tol }: DXFCompareOptions): number {
  const tolerance = Number(tol ?? DEFAULT_TOLERANCE);
  return Number.isFinite(tolerance) ? tolerance : DEFAULT_TOLERANCE;
}

/** Equal for options that give the same result, the layer mapping aside. */
export function optionsKey(options: DXFCompareOptions): string {
  const sorted = (names?: LayerNames) => [...(names ?? [])].sort();
  return JSON.stringify([
    toleranceOf(options),
    options.comparedLayers && sorted(options.comparedLayers),
    sorted(options.hiddenLayers),
    sorted(options.frozenLayers),
    options.ignoreLockedLayers ? sorted(options.lockedLayers) : null,
    [options.ignoreText, options.ignoreDimensions, options.ignoreLayerNames].map(Boolean),
    options.respectLayerVisibility !== false,
    [options.offsetB?.dx || 0, options.offsetB?.dy || 0],
  ]);
}

export const isIgnoredType = ({ type }: DXFEntity, { ignoreText, ignoreDimensions }: DXFCompareOptions): boolean =>
  Boolean((ignoreText && type === 'TEXT') || (ignoreDimensions && type === 'DIMENSION'));

/** Which entities of a drawing with these layers take part. */
export function entityFilter(
  layers: ReadonlyMap<string, DXFLayer>,
  options: DXFCompareOptions,
): (entity: DXFEntity) => boolean {
  const { ignoreLockedLayers } = options;
  const compared = new Set(options.comparedLayers);
  const locked = ignoreLockedLayers ? options.lockedLayers : null;
  const excluded = new Set([...(options.hiddenLayers ?? []), ...(options.frozenLayers ?? []), ...(locked ?? [])]);
  const skipsInvisible = options.respectLayerVisibility !== false && !options.comparedLayers;

  const isLayerAllowed = (name: string): boolean => {
    if (isDefpointsLayer(name) || excluded.has(name) || (compared.size > 0 && !compared.has(name))) return false;
    const layer = layers.get(name);
    return !layer || !(layer.frozen || (skipsInvisible && !layer.visible) || (ignoreLockedLayers && layer.locked));
  };

  const verdicts = new Map<string, boolean>();
  return (entity) => {
    if (isIgnoredType(entity, options)) return false;
    const name = entity.layer || '0';
    if (!verdicts.has(name)) verdicts.set(name, isLayerAllowed(name));
    return verdicts.get(name) === true;
  };
}

/** The key under which the entities of a layer are matched. Names that differ only in case are one layer. */
export function layerKeys({ layerMapping, ignoreLayerNames }: DXFCompareOptions): (layer: string) => string {
  // A mapped name would meet nothing in Rev B while all of Rev B stands under one key.
  if (ignoreLayerNames) return () => ANY_LAYER;
  const mapping = layerMapping instanceof Map ? layerMapping : new Map(Object.entries(layerMapping ?? {}));
  return (layer) => (mapping.get(layer || '0') || layer || '0').toUpperCase();
}
