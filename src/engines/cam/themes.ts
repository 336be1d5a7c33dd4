export interface PCBTheme {
  substrate: string;
  trace: string;
  pad: string;
  region: string;
  hole: string;
  slot: string;
  silkscreen: string;
  netHighlight: string;
}

export type PCBThemeName = 'standard' | 'camDark' | 'blueCAD' | 'matteBlack';

export const PCB_THEMES: Readonly<Record<PCBThemeName, Readonly<PCBTheme>>> = {
  standard: {
    substrate: '#0a2312',
    trace: '#c87533',
    pad: '#facc15',
    region: '#a35822',
    hole: '#050a06',
    slot: '#020617',
    silkscreen: '#f8fafc',
    netHighlight: '#38bdf8',
  },
  camDark: {
    substrate: '#06080c',
    trace: '#ef4444',
    pad: '#22c55e',
    region: '#b91c1c',
    hole: '#eab308',
    slot: '#f97316',
    silkscreen: '#f8fafc',
    netHighlight: '#00ffff',
  },
  blueCAD: {
    substrate: '#08182b',
    trace: '#38bdf8',
    pad: '#f59e0b',
    region: '#0284c7',
    hole: '#020617',
    slot: '#020617',
    silkscreen: '#ffffff',
    netHighlight: '#4ade80',
  },
  matteBlack: {
    substrate: '#121214',
    trace: '#b45309',
    pad: '#fbbf24',
    region: '#92400e',
    hole: '#000000',
    slot: '#000000',
    silkscreen: '#e2e8f0',
    netHighlight: '#38bdf8',
  },
};

export const themeNamed = (name?: string): PCBTheme =>
  Object.entries(PCB_THEMES).find(([key]) => key === name)?.[1] ?? PCB_THEMES.standard;

/** The colour of a page before anything is drawn on it: a negative begins as copper. */
export const backdropOf = (theme: PCBTheme, inverted = false): string => (inverted ? theme.trace : theme.substrate);

const LAYER_PALETTE = [
  '#ef4444',
  '#3b82f6',
  '#a855f7',
  '#10b981',
  '#f59e0b',
  '#06b6d4',
  '#ec4899',
  '#84cc16',
  '#f97316',
  '#6366f1',
  '#14b8a6',
  '#eab308',
  '#d946ef',
  '#22c55e',
  '#38bdf8',
  '#fb7185',
];

/** Layers count from 1; a layer 0 has no colour. */
export const layerColour = (layer: number): string | undefined => LAYER_PALETTE[(layer - 1) % LAYER_PALETTE.length];
