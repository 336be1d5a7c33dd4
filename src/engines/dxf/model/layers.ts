import { clamp } from '#core/geometry';
import { parseWhole } from '#core/numbers';
import { aciToHex, hexToTrueColor, trueColorToHex } from './colors';
import type { DXFParser } from './drawing';
import type { DXFEntity } from './entities';
import { ACI } from './palettes';
import { CONTINUOUS, DEFAULT_LINEWEIGHT, type DXFLayer, isDefpointsLayer, LAYER_FROZEN, LAYER_LOCKED } from './tables';

/** Numbers may come straight from an input, as text. */
export interface LayerPatch {
  visible?: boolean;
  frozen?: boolean;
  locked?: boolean;
  color?: number | string;
  customHex?: string | null;
  linetype?: string | null;
  lineweight?: number | string;
  opacity?: number | string;
}

export interface NewLayer extends Pick<LayerPatch, 'visible' | 'frozen' | 'locked' | 'customHex'> {
  color?: number;
  linetype?: string;
  lineweight?: number;
}

export type LayerDeletionMode = 'delete_entities' | 'move_to_0';

export interface LayerDeletion {
  ok: boolean;
  /** Top-level entities removed or moved. */
  removedEntities: number;
  reason?: string;
}

export interface LayerSummary extends Omit<DXFLayer, 'trueColor' | 'flags' | 'noPlot' | 'offInFile'> {
  hexDark: string;
  hexLight: string;
}

const MIN_OPACITY = 5;
const FULL_OPACITY = 100;
const LAST_ACI = 255;

/** The arguments are those of a LAYER table entry, where a negative colour means "off". */
export function createLayer(
  name: string,
  color: number = ACI.WHITE,
  linetype = CONTINUOUS,
  visible = true,
  lineweight = DEFAULT_LINEWEIGHT,
  flags = 0,
  trueColor: number | null = null,
): DXFLayer {
  const frozen = (flags & LAYER_FROZEN) !== 0;
  return {
    name,
    color: Math.abs(color) || ACI.WHITE,
    trueColor: trueColor || null,
    customHex: trueColorToHex(trueColor),
    linetype: linetype || CONTINUOUS,
    lineweight,
    visible: visible && color >= 0 && !frozen && !isDefpointsLayer(name),
    frozen,
    locked: (flags & LAYER_LOCKED) !== 0,
    flags,
    opacity: FULL_OPACITY,
    count: 0,
  };
}

export function isNonPlottingLayer(layers: ReadonlyMap<string, DXFLayer>, layerName: string): boolean {
  const name = layerName.trim();
  if (/^(?:defpoints|viewport|ashade)$/i.test(name)) return true;
  const layer = layers.get(name);
  return layer !== undefined && (!layer.visible || layer.frozen);
}

const withBit = (flags: number, bit: number, on: boolean): number => (on ? flags | bit : flags & ~bit);

export function patchLayer(layer: DXFLayer, patch: LayerPatch): void {
  const { visible, frozen, locked, color, customHex, linetype, lineweight, opacity } = patch;
  if (frozen !== undefined && Boolean(frozen) !== layer.frozen) layer.offOnceThawed = Boolean(frozen) && !layer.visible;
  if (visible !== undefined) layer.visible = Boolean(visible);
  if (frozen !== undefined) {
    layer.frozen = Boolean(frozen);
    layer.flags = withBit(layer.flags, LAYER_FROZEN, layer.frozen);
  }
  if (locked !== undefined) {
    layer.locked = Boolean(locked);
    layer.flags = withBit(layer.flags, LAYER_LOCKED, layer.locked);
  }
  if (color !== undefined) layer.color = clamp(parseWhole(String(color)) || ACI.WHITE, 1, LAST_ACI);
  if (customHex !== undefined) {
    layer.customHex = customHex;
    if (!customHex) layer.trueColor = null;
    else if (/^#[\da-f]{6}$/i.test(customHex)) layer.trueColor = hexToTrueColor(customHex);
  }
  if (linetype !== undefined) layer.linetype = (linetype || CONTINUOUS).toUpperCase();
  if (lineweight !== undefined) layer.lineweight = parseWhole(String(lineweight)) ?? DEFAULT_LINEWEIGHT;
  if (opacity !== undefined) layer.opacity = clamp(Number(opacity) || FULL_OPACITY, MIN_OPACITY, FULL_OPACITY);
}

export function addLayer(drawing: DXFParser, layerName: string, props: NewLayer): DXFLayer {
  const name = layerName.trim() || `LAYER_${drawing.layers.size + 1}`;
  const layer = drawing._ensureLayer(name, props.color, props.linetype, props.visible, props.lineweight);
  const states = { customHex: props.customHex || undefined, locked: props.locked, frozen: props.frozen };
  if (Object.values(states).some((state) => state !== undefined)) drawing.setLayerState(name, states);
  return layer;
}

/** Top-level entities, then those of every block. */
function* everyEntity(drawing: DXFParser): Generator<DXFEntity> {
  yield* drawing.entities;
  for (const block of drawing.blockDefinitions()) yield* block.entities;
}

function moveEntities(drawing: DXFParser, from: string, to: string): void {
  for (const entity of everyEntity(drawing)) if (entity.layer === from) entity.layer = to;
}

/** Gives every entity the spelling under which its layer came first, so that one name is one layer. */
export function uniteSpellings(drawing: DXFParser, lists: readonly (readonly DXFEntity[])[]): void {
  const firstSpellings = new Map<string, string>();
  const spellings = new Map<string, string>();
  for (const name of drawing.layers.keys()) {
    const first = firstSpellings.get(name.toUpperCase());
    if (first === undefined) firstSpellings.set(name.toUpperCase(), name);
    else spellings.set(name, first);
  }
  if (spellings.size === 0) return;
  for (const name of spellings.keys()) drawing.layers.delete(name);
  for (const entities of lists)
    for (const entity of entities) entity.layer = spellings.get(entity.layer) ?? entity.layer;
}

function removeEntities(drawing: DXFParser, layerName: string): void {
  const stays = (entity: DXFEntity): boolean => entity.layer !== layerName;
  drawing.entities = drawing.entities.filter(stays);
  for (const block of drawing.blockDefinitions()) {
    block.entities = block.entities.filter(stays);
    // A block that lost nothing itself may still hold one that did.
    block._localBBoxCount = undefined;
  }
}

export function renameLayer(drawing: DXFParser, oldName: string, newName: string): boolean {
  const from = oldName.trim();
  const to = newName.trim();
  const layer = drawing.layers.get(from);
  if (!layer || !to || from === to || from === '0') return false;
  if (!drawing.layers.has(to)) drawing.layers.set(to, { ...layer, name: to });
  drawing.layers.delete(from);
  moveEntities(drawing, from, to);
  drawing.recomputeBoundsAndCounts();
  return true;
}

export function deleteLayer(
  drawing: DXFParser,
  layerName: string,
  mode: LayerDeletionMode,
  force: boolean,
): LayerDeletion {
  const name = layerName.trim();
  if (!name) return { ok: false, removedEntities: 0 };
  if (drawing.layers.get(name)?.locked && !force) {
    return { ok: false, removedEntities: 0, reason: `Layer "${name}" is locked. Unlock it first before removing.` };
  }
  const removedEntities = drawing.entities.filter((entity) => entity.layer === name).length;
  if (mode === 'move_to_0' && name !== '0') {
    drawing._ensureLayer('0');
    moveEntities(drawing, name, '0');
  } else {
    removeEntities(drawing, name);
  }
  if (name !== '0') drawing.layers.delete(name);
  drawing.recomputeBoundsAndCounts();
  return { ok: true, removedEntities };
}

/** A layer that only block contents use is in use: purging it would lose its colour and uncover what it hides. */
export function purgeUnusedLayers(drawing: DXFParser): string[] {
  drawing.recomputeBoundsAndCounts();
  const used = new Set(['0']);
  for (const entity of everyEntity(drawing)) used.add(entity.layer);
  const unused = [...drawing.layers.keys()].filter((name) => !used.has(name));
  for (const name of unused) drawing.layers.delete(name);
  return unused;
}

export function summarizeLayer(layer: DXFLayer): LayerSummary {
  const { name, color, customHex, linetype, lineweight, visible, frozen, locked, opacity, count } = layer;
  return {
    name,
    color,
    customHex: customHex || null,
    hexDark: customHex || aciToHex(color, true),
    hexLight: customHex || aciToHex(color, false),
    linetype,
    lineweight,
    visible: visible && !frozen,
    frozen,
    locked,
    opacity,
    count,
  };
}
