import { layerColour } from '../themes';

export type LayerCategory = 'netlist' | 'drill' | 'copper' | 'mask' | 'silk' | 'paste' | 'mech';
export type Face = 'top' | 'bottom';

/** What a CAM file is. */
export interface LayerMeta {
  code: string;
  name: string;
  /** Chooses the reader: everything but `netlist` and `drill` is Gerber. */
  category: LayerCategory;
  side: Face | 'inner' | 'both';
  /** The place in the physical stack. */
  layerIndex: number;
  sortOrder: number;
  /** The role under which the layer pairs with one of the other revision. */
  pairKey: string;
  color?: string;
  /** The name numbers the copper layer and does not tell its side, which only the rest of the stack does. */
  mayBeOuter?: boolean;
  /** The name only tells the role: "soldermask.gbr". */
  isSideGuessed?: boolean;
  /** The copper layers that a drill file passes through, where its name or its attributes limit them. */
  drillSpan?: { from: number; to: number };
}

export type FacedRole = 'copper' | 'mask' | 'silk' | 'paste';

type Row = [code: string, name: string, index: number, pairKey: string, color: string | undefined];

function layer(category: LayerCategory, side: LayerMeta['side'], [code, name, index, pairKey, color]: Row): LayerMeta {
  return { code, name, category, side, layerIndex: index, sortOrder: index, pairKey, color };
}

export const GENERIC_ORDER = 400;
/** Stands for the last layer, whatever its number. */
export const BOTTOM_COPPER_ORDER = 500;
const GENERIC_KEY = 'GBR_';

const FACED_LAYERS: Record<FacedRole, Record<Face, Row>> = {
  copper: {
    top: ['GTL', 'Layer 1 — Top Copper (Signal)', 1, 'COPPER_TOP', '#ef4444'],
    bottom: ['GBL', 'Bottom Copper (Signal)', BOTTOM_COPPER_ORDER, 'COPPER_BOT', '#3b82f6'],
  },
  mask: {
    top: ['GTS', 'Top Soldermask', 810, 'MASK_TOP', '#10b981'],
    bottom: ['GBS', 'Bottom Soldermask', 811, 'MASK_BOT', '#059669'],
  },
  silk: {
    top: ['GTO', 'Top Silkscreen (Legend)', 820, 'SILK_TOP', '#f8fafc'],
    bottom: ['GBO', 'Bottom Silkscreen (Legend)', 821, 'SILK_BOT', '#cbd5e1'],
  },
  paste: {
    top: ['GTP', 'Top Solder Paste', 830, 'PASTE_TOP', '#94a3b8'],
    bottom: ['GBP', 'Bottom Solder Paste', 831, 'PASTE_BOT', '#64748b'],
  },
};

export const facedLayer = (role: FacedRole, face: Face): LayerMeta => layer(role, face, FACED_LAYERS[role][face]);

export const netlistLayer = (): LayerMeta =>
  layer('netlist', 'both', ['IPC', 'IPC-D-356 Netlist', 950, 'NETLIST_IPC', '#38bdf8']);

export function drillLayer(span?: readonly [from: number, to: number]): LayerMeta {
  const through = layer('drill', 'both', ['DRL', 'NC Drill / Rout (Excellon)', 900, 'DRILL_MAIN', '#eab308']);
  if (!span) return through;
  const [from, to] = span;
  const end = to === BOTTOM_COPPER_ORDER ? 'Bottom' : `L${to}`;
  return {
    ...through,
    name: `NC Drill L${from}-${end} (Excellon)`,
    pairKey: `DRILL_${from}_${to}`,
    drillSpan: { from, to },
  };
}

export function outlineLayer(mechanicalNumber?: number): LayerMeta {
  const name =
    mechanicalNumber === undefined ? 'Board Outline / Mechanical' : `Mechanical / Outline GM${mechanicalNumber}`;
  const number = mechanicalNumber ?? 1;
  return layer('mech', 'both', ['GKO', name, 850 + number, `MECH_${number}`, '#f59e0b']);
}

/** Assembly and fabrication drawings, drill maps, courtyards, notes: plotted like a layer, but no part of the board. */
export const drawingLayer = (fileName: string, subject: string, face?: Face): LayerMeta =>
  layer('mech', face ?? 'both', [
    'GBR',
    `Drawing Layer (${fileName})`,
    890,
    `DRAWING_${subject.toUpperCase()}`,
    '#a8a29e',
  ]);

/** Copper whose number and side are both stated. */
export function statedCopper(number: number, side: Face | 'inner'): LayerMeta {
  const [code, position] = { top: ['GTL', 'Top'], bottom: ['GBL', 'Bottom'], inner: [`L${number}`, 'Inner'] }[side];
  const name = `Layer ${number} — ${position} Copper`;
  const meta = layer('copper', side, [code, name, number, `COPPER_L${number}`, layerColour(number)]);
  return side === 'bottom' ? { ...meta, sortOrder: Math.max(number, BOTTOM_COPPER_ORDER) } : meta;
}

export const firstCopper = (): LayerMeta => ({ ...statedCopper(1, 'top'), name: 'Layer 1 — Top Copper (L1)' });

export const numberedCopper = (number: number): LayerMeta => ({
  ...statedCopper(number, 'inner'),
  name: `Layer ${number} Copper (L${number})`,
  mayBeOuter: true,
});

/** The extensions g1, g2 … count the inner layers only. */
export const innerCopper = (number: number): LayerMeta => ({
  ...statedCopper(number + 1, 'inner'),
  code: 'GIN',
  name: `Inner Copper G${number} (Layer ${number + 1})`,
  pairKey: `INNER_G${number}`,
});

export const innerPlane = (): LayerMeta =>
  layer('copper', 'inner', ['GIN', 'Inner Copper / Plane', 2, 'COPPER_INNER', '#a855f7']);

export const genericLayer = (fileName: string, key: string): LayerMeta =>
  layer('copper', 'top', [
    'GBR',
    `Gerber Layer (${fileName || 'Copper'})`,
    GENERIC_ORDER,
    GENERIC_KEY + key,
    '#c87533',
  ]);

/** Nothing told what the file is: its category and side are mere defaults. */
export const isGeneric = (meta: LayerMeta): boolean => meta.pairKey.startsWith(GENERIC_KEY);
