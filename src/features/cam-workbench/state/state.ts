import { createEvent } from '#core/events';
import type { Box, Rect } from '#core/geometry';
import type { Slot } from '#core/slots';
import {
  type CAMLayerEntry,
  type CAMLayerPair,
  type CAMPrimitive,
  type CoordType,
  type DFMRuleSet,
  type DFMViolation,
  IPC_DFM_RULES,
  type IPCClass,
  type LayerMeta,
  type PCBThemeName,
  type RenderMode,
  type StatedChange,
  type ZeroMode,
} from '#engines/cam';
import { type UnitSystem, unitSystem } from '#ui/unit-system';
import { pairsOf } from './pairs';

export type UnitsOverride = 'AUTO' | 'ENGLISH' | 'METRIC';

/** Digits before and after the decimal point. */
export type CoordFormat = 'AUTO' | `${number}.${number}`;

export type RuleName =
  'minClearanceMils' | 'minTraceWidthMils' | 'minAnnularRingMils' | 'minDrillDiaMils' | 'compareTolMils';

export type CustomRules = Pick<DFMRuleSet, RuleName> & Partial<DFMRuleSet>;

export interface CAMSettings {
  unitsOverrideA: UnitsOverride;
  unitsOverrideB: UnitsOverride;
  renderMode: RenderMode;
  mirrorX: boolean;
  autoMirrorBottom: boolean;
  invertPolarity: boolean;
  showOrigin: boolean;
  showDrillRings: boolean;
  pcbTheme: PCBThemeName;
  ipcClass: IPCClass;
  zeroSuppression: 'AUTO' | ZeroMode;
  coordFormat: CoordFormat;
  coordMode: 'AUTO' | CoordType;
  stackCompareMode: 'multipage' | 'composite' | 'single';
  alignmentMode: 'origin' | 'center' | 'autoalign';
  runDFMOnCompare: boolean;
  /** Laid over the preset of `ipcClass`. */
  customRules: CustomRules;
}

/** What has become of a test point and its net, and what is said of it once the revisions have changed sides. */
export type NetWords = Partial<Record<'shown' | 'swapped', string>>;

/** A feature that the other revision lacks, with its box in pixels of its page, as a region's is, and in inches. */
export interface ChangedFeature extends Pick<CAMPrimitive, 'kind' | 'xIn' | 'yIn'> {
  box: Box;
  boxIn: Box;
  /** It takes copper away, as a clear feature does, or a dark one of a negative. */
  cuts: boolean;
  /** The width in inches of a drilled hole or slot. */
  dIn?: number;
  words?: NetWords;
  /** Of the feature, as its own file has it, and of the role of its layer. */
  fingerprint: number;
}

/** Changed features of one layer that lie together, in pixels of its page at `dpi`. */
export interface CAMRegion extends Rect {
  kind: 'r' | 'a';
  /** Nominal pixel counts of what only Rev A and only Rev B have. */
  sa: number;
  sb: number;
  dpi: number;
  dxfLayer: string;
  dxfType: string;
  dxfSummary: string;
  note: string;
  metricNote: string;
  measured: Rect;
  fingerprint: string;
  features: ChangedFeature[];
}

export interface CAMLayerCompareStat {
  pairIndex: number;
  code: string;
  label: string;
  nameA: string;
  nameB: string;
  addedCount: number;
  removedCount: number;
  unchangedCount: number;
  dfmCount: number;
  regions: CAMRegion[];
  statedChanges: StatedChange[];
  /** Names the files of the pair that could not be read, or not whole. Such a pair never counts as equal. */
  problem: string | null;
}

export interface CAMStackPageLabel {
  short: string;
  full: string;
}

export interface DFMAlert extends DFMViolation {
  layerLabel?: string;
  /** The number of its layer pair. */
  page?: number;
  /** The revision that was checked, and the face of the board that the layer is on. */
  slot?: Slot;
  side?: LayerMeta['side'];
}

/** A test point of a netlist, in inches. */
export interface NetNode {
  net: string;
  netName: string;
  refDes: string;
  pin: string;
  xIn: number;
  yIn: number;
}

export interface BOMItem {
  refDes: string;
  partNumber: string;
  value: string;
  pkg: string;
  /** Missing in a list that gives no places. */
  xMil?: number;
  yMil?: number;
  status: string;
}

interface CAMWorkbenchState extends CAMSettings {
  readonly unitSystem: UnitSystem;
  /** Into `pairedLayers`; clamped wherever it is used. */
  activeLayerIndex: number;
  layersA: CAMLayerEntry[];
  layersB: CAMLayerEntry[];
  readonly pairedLayers: CAMLayerPair[];
  activeStackPageLabels: CAMStackPageLabel[];
  perLayerCompareStats: CAMLayerCompareStat[];
  lastDFMViolations: DFMAlert[];
  /** The board area that the pages on screen are fitted to. */
  activeSharedBoundsInches: Box | null;
  /** The Compare slots hold pages drawn here. */
  _isActiveCAMSession: boolean;
  highlightNet: string | null;
  highlightedNodes: NetNode[];
  bomItems: BOMItem[];
  showBOMOverlay: boolean;
}

export const perSlot = <T>(make: (slot: Slot) => T): Record<Slot, T> => ({ A: make('A'), B: make('B') });

/** Custom rules win over the chosen class, which is to keep its own name. */
const { id, name, minSolderMaskDamMils, ...CLASS_2_RULES } = IPC_DFM_RULES.class2;

export const INITIAL_CAM_SETTINGS: Readonly<CAMSettings> = {
  unitsOverrideA: 'AUTO',
  unitsOverrideB: 'AUTO',
  renderMode: 'fill',
  mirrorX: false,
  autoMirrorBottom: true,
  invertPolarity: false,
  showOrigin: true,
  showDrillRings: true,
  pcbTheme: 'standard',
  ipcClass: 'class2',
  zeroSuppression: 'AUTO',
  coordFormat: 'AUTO',
  coordMode: 'AUTO',
  stackCompareMode: 'multipage',
  alignmentMode: 'origin',
  runDFMOnCompare: true,
  customRules: CLASS_2_RULES,
};

type Lookups = Pick<
  CAMWorkbenchState,
  'activeLayerIndex' | 'highlightNet' | 'highlightedNodes' | 'bomItems' | 'showBOMOverlay'
>;

/** What is chosen and looked up on one board says nothing about the next. */
export const NO_LOOKUPS: Readonly<Lookups> = {
  activeLayerIndex: 0,
  highlightNet: null,
  highlightedNodes: [],
  bomItems: [],
  showBOMOverlay: false,
};

export function presentLookups(): Lookups {
  const { activeLayerIndex, highlightNet, highlightedNodes, bomItems, showBOMOverlay } = CAMState;
  return { activeLayerIndex, highlightNet, highlightedNodes, bomItems, showBOMOverlay };
}

export const CAMState: CAMWorkbenchState = {
  get unitSystem() {
    return unitSystem();
  },
  ...structuredClone(INITIAL_CAM_SETTINGS),
  ...NO_LOOKUPS,
  layersA: [],
  layersB: [],
  get pairedLayers() {
    return pairsOf({ A: CAMState.layersA, B: CAMState.layersB });
  },
  activeStackPageLabels: [],
  perLayerCompareStats: [],
  lastDFMViolations: [],
  activeSharedBoundsInches: null,
  _isActiveCAMSession: false,
};

/** Settings, layers or results have changed; the ribbon and the pane render again. */
export const camChanged = createEvent();

export function setCAMSettings(settings: Partial<CAMSettings>): void {
  Object.assign(CAMState, settings);
  camChanged.emit();
}

/** A copy for a dialog to edit, and to hand to `setCAMSettings` or drop. */
export function copySettings<Name extends keyof CAMSettings>(names: readonly Name[]): Pick<CAMSettings, Name> {
  const copy: Pick<CAMSettings, Name> = Object.create(null);
  for (const name of names) copy[name] = structuredClone(CAMState[name]);
  return copy;
}
