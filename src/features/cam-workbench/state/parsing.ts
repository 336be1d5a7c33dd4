import { messageOf } from '#core/errors';
import { SLOTS, type Slot } from '#core/slots';
import {
  CAMJobStack,
  type CAMLayerEntry,
  type CAMParseOptions,
  type ExcellonParser,
  type GerberParser,
} from '#engines/cam';
import { activePair, kindOf, type LayerKind, looseLayers, stackOf } from './layers';
import { layOnHoles } from './netlist-origin';
import { notePassedOver } from './passed-over';
import { markUnreadable, problemOf } from './readability';
import { CAMState } from './state';

const FORCED_UNITS = { METRIC: 'MM', ENGLISH: 'IN' };

/** Stands for everything that decides how a revision's files are read. */
export function getParseKey(slot: Slot = 'A'): string {
  const { unitSystem, zeroSuppression, coordFormat, coordMode } = CAMState;
  return [unitSystem, CAMState[`unitsOverride${slot}`], zeroSuppression, coordFormat, coordMode].join('|');
}

function digitOptions(format: string): CAMParseOptions {
  const [int, dec] = format.split('.').map(Number);
  return { xInt: int, yInt: int, intDigits: int, xDec: dec, yDec: dec, decDigits: dec };
}

/** Only the settings that are not on Auto overrule what a file says about itself. */
export function getParseOptions(slot: Slot = 'A'): CAMParseOptions {
  const { unitSystem, zeroSuppression, coordFormat, coordMode } = CAMState;
  const override = CAMState[`unitsOverride${slot}`];
  const forceFormat = {
    zeroSuppression: zeroSuppression !== 'AUTO',
    coordType: coordMode !== 'AUTO',
    digits: coordFormat !== 'AUTO',
  };
  return {
    defaultUnits: unitSystem === 'metric' ? 'MM' : 'IN',
    ...(override !== 'AUTO' && { units: FORCED_UNITS[override], forceUnits: true }),
    ...(zeroSuppression !== 'AUTO' && { zeroSuppression }),
    ...(coordMode !== 'AUTO' && { coordType: coordMode }),
    ...(forceFormat.digits && digitOptions(coordFormat)),
    ...(Object.values(forceFormat).includes(true) && { forceFormat }),
  };
}

/** A hole without copper still has its opening in the mask. */
const plotsWithPads = (slot: Slot): GerberParser[] =>
  stackOf(slot)
    .filter(({ layerMeta: { category } }) => category === 'mask' || category === 'copper')
    .flatMap((layer) => parsed(layer, slot).parsedGbr ?? []);

const otherDrills = (layer: CAMLayerEntry, slot: Slot): CAMLayerEntry[] =>
  stackOf(slot).filter((other) => other !== layer && kindOf(other) === 'drill');

/** The shorter drill files through the same layers; of two alike, the first. */
function partsOf(layer: CAMLayerEntry, slot: Slot): ExcellonParser[] {
  const span = JSON.stringify(layer.layerMeta.drillSpan);
  const isAfter = (other: CAMLayerEntry): boolean =>
    layer.text.length - other.text.length > 0 ||
    (layer.text.length === other.text.length && stackOf(slot).indexOf(layer) > stackOf(slot).indexOf(other));
  return otherDrills(layer, slot)
    .filter((other) => other.enabled && JSON.stringify(other.layerMeta.drillSpan) === span && isAfter(other))
    .flatMap((other) => parsed(other, slot).parsedDrl ?? []);
}

const drillsBeside = (slot: Slot): ExcellonParser[] =>
  stackOf(slot).flatMap((layer) => (kindOf(layer) === 'drill' && parsed(layer, slot).parsedDrl) || []);

/** What a layer holds. It outlasts the parses, which a large stack drops once it is drawn. */
const NO_FIGURES = { apertures: 0, features: 0, hits: 0, slots: 0, nets: 0 };
const figures = new WeakMap<CAMLayerEntry, typeof NO_FIGURES>();

function figuresOf({ parsedGbr, parsedDrl, parsedIPC }: CAMLayerEntry): typeof NO_FIGURES {
  return {
    apertures: parsedGbr?.apertures.size ?? 0,
    features: parsedGbr?.commands.length ?? 0,
    hits: parsedDrl?.hits.length ?? 0,
    slots: parsedDrl?.slots.length ?? 0,
    nets: parsedIPC?.nets.size ?? 0,
  };
}

/** Drill files and netlists are read by the layers beside them, so they are read anew when others join these. */
function parseKeyOf(layer: CAMLayerEntry, slot: Slot): string {
  const ids = kindOf(layer) === 'gerber' ? [] : stackOf(slot).map(({ id, enabled }) => (enabled ? id : `-${id}`));
  return [getParseKey(slot), ...ids].join('|');
}

/** Parses a layer unless it is parsed under the present settings. One that cannot be read is left without a parse. */
export function parsed(layer: CAMLayerEntry, slot: Slot): CAMLayerEntry {
  if (problemOf(layer)) return layer;
  const known = layer.parsedIPC;
  try {
    CAMJobStack.parseLayerEntry(layer, getParseOptions(slot), parseKeyOf(layer, slot), {
      plots: () => plotsWithPads(slot),
      drills: () => otherDrills(layer, slot).map(({ text }) => text),
      parts: () => partsOf(layer, slot),
    });
    if (layer.parsedIPC && layer.parsedIPC !== known) layOnHoles(layer.parsedIPC, drillsBeside(slot));
    notePassedOver(layer);
    figures.set(layer, figuresOf(layer));
  } catch (error) {
    markUnreadable(layer, messageOf(error));
  }
  return layer;
}

const layersOfKind = (slot: Slot, kind: LayerKind): CAMLayerEntry[] =>
  [activePair()?.[`layer${slot}`], ...stackOf(slot), looseLayers[slot][kind]]
    .filter((layer) => layer !== null && layer !== undefined)
    .filter((layer) => kindOf(layer) === kind && !problemOf(layer));

/** The active pair's layer if it is of this kind, else the revision's first that is. Many boards have an empty drill file. */
function activeLayer(slot: Slot, kind: LayerKind): CAMLayerEntry | undefined {
  const candidates = layersOfKind(slot, kind);
  const hasHoles = (layer: CAMLayerEntry): boolean => {
    const { hits, slots } = figures.get(layer) ?? figuresOf(parsed(layer, slot));
    return hits + slots > 0;
  };
  const layer = candidates.find((candidate) => kind !== 'drill' || hasHoles(candidate)) ?? candidates[0];
  return layer && parsed(layer, slot);
}

const PARSES = { gerber: 'parsedGbr', drill: 'parsedDrl', netlist: 'parsedIPC' } as const;

type Parse<Kind extends LayerKind> = CAMLayerEntry[(typeof PARSES)[Kind]] | undefined;

/** Reads the revision's active layer of a kind, unless it has been read. */
export const activeParse = <Kind extends LayerKind>(slot: Slot, kind: Kind): Parse<Kind> =>
  activeLayer(slot, kind)?.[PARSES[kind]];

/** What tables describe: Rev B's layer of the kind, else Rev A's. */
export const inspected = <Kind extends LayerKind>(kind: Kind): Parse<Kind> =>
  activeParse('B', kind) ?? activeParse('A', kind);

/** The counts of what tables describe, as far as the files have been read. */
export function inspectedFigures(): typeof NO_FIGURES {
  const read = (kind: LayerKind): (typeof NO_FIGURES)[] => {
    const layers = SLOTS.toReversed().map((slot) => [...new Set(layersOfKind(slot, kind))]);
    return (layers.find(({ length }) => length > 0) ?? []).map((layer) => figures.get(layer) ?? NO_FIGURES);
  };
  const [{ apertures, features }, { nets }] = [read('gerber')[0] ?? NO_FIGURES, read('netlist')[0] ?? NO_FIGURES];
  const [hits, slots] = (['hits', 'slots'] as const).map((name) =>
    read('drill').reduce((sum, one) => sum + one[name], 0),
  );
  return { apertures, features, hits, slots, nets };
}

/** Reads everything, and answers the active layers. */
export function ensureParsed() {
  for (const slot of SLOTS) for (const layer of stackOf(slot)) parsed(layer, slot);
  return {
    gA: activeParse('A', 'gerber'),
    gB: activeParse('B', 'gerber'),
    drlA: activeParse('A', 'drill'),
    drlB: activeParse('B', 'drill'),
    ipcA: activeParse('A', 'netlist'),
    ipcB: activeParse('B', 'netlist'),
  };
}

/** Names the file that a table describes: a board may have several of its kind, plated and unplated holes for one. */
export function describeInspected(kind: LayerKind): string | undefined {
  for (const slot of SLOTS.toReversed()) {
    const layer = activeLayer(slot, kind);
    if (!layer) continue;
    const count = stackOf(slot).filter((other) => kindOf(other) === kind).length;
    const others = count > 1 ? ` (one of ${count}; the table follows the Active Layer of the CAM/DFM pane)` : '';
    return `Rev ${slot}: ${layer.name}${others}`;
  }
  return undefined;
}
