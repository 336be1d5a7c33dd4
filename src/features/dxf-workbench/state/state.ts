import type { Box } from '#core/geometry';
import { SLOTS, type Slot } from '#core/slots';
import {
  comparisonUnit,
  DEFAULT_TOLERANCE,
  type DXFEntityDiff,
  type DXFLayer,
  type DXFParser,
  fromMillimetres,
  mayBeInInches,
  UNITS,
  type UnitKey,
} from '#engines/dxf';
import { drawingText } from './drawing-record';

export type AlignmentMode = 'origin' | 'center' | 'entities';

/** Both in Rev A's unit. */
export interface Offset {
  dx: number;
  dy: number;
}

/** How the drawings were fitted onto the Compare sheet. */
export interface DXFRenderMeta {
  /** The frame that both drawings are fitted to, in Rev A's coordinates. */
  sharedBoundsA: Box;
  /** The same frame in Rev B's coordinates. */
  sharedBoundsB: Box;
  sharedBounds: Box;
  /** A point of Rev B lies at its coordinates times `bToARatio`, plus `centerOffsetB`, in Rev A. */
  bToARatio: number;
  centerOffsetB: Offset;
  /** The layers that are not drawn. */
  effectiveHidden: ReadonlySet<string>;
}

export interface DXFSettings {
  /** In the unit of `toleranceUnit`. It keeps its length when that unit changes. */
  compareTol: number;
  alignmentMode: AlignmentMode;
  ignoreLockedLayers: boolean;
  ignoreText: boolean;
  ignoreDimensions: boolean;
  highlightBoxMils: number;
  background: string;
  lineWidth: number;
  showGrid: boolean;
}

interface DXFCompareState extends DXFSettings {
  parsedA: DXFParser | null;
  parsedB: DXFParser | null;
  /** Made when it is read, which is slow for a large drawing that was edited. */
  readonly rawA: string | null;
  readonly rawB: string | null;
  nameA: string;
  nameB: string;
  /** The tolerance that the user or a session has set, with the unit that it was meant in. */
  chosenTol: { length: number; unit: UnitKey } | null;
  /** Empty stands for the default choice. */
  comparedLayers: Set<string>;
  /** These follow from the drawings' layer tables. */
  readonly hiddenLayers: ReadonlySet<string>;
  readonly frozenLayers: ReadonlySet<string>;
  readonly lockedLayers: ReadonlySet<string>;
  layerMapping: Record<string, string> | Map<string, string>;
  /** Nothing after any change that could alter it; `currentEntityDiff` then compares again. */
  keptDiff: DXFEntityDiff | null;
  lastRenderMeta: DXFRenderMeta | null;
  _isActiveDXFSession: boolean;
  /** The slots hold the built-in sample, which the next file replaces whole. */
  _isSampleDXF: boolean;
  /** The copy in PDF Studio is older than the drawing. */
  _pdfDirty: boolean;
  _loadedInPdfStudio: boolean;
}

export const DARK_BACKGROUND = '#0c1017';

export const toleranceUnit = (): UnitKey => comparisonUnit(loadedDrawings());

export const defaultTolerance = (): number =>
  fromMillimetres(DEFAULT_TOLERANCE, mayBeInInches(loadedDrawings()) ? 'in' : toleranceUnit());

const layersThat = (test: (layer: DXFLayer) => boolean): Set<string> =>
  new Set(loadedDrawings().flatMap(({ layers }) => [...layers.values()].filter(test).map(({ name }) => name)));

/** A tolerance of zero stands for the default one, which depends on the drawings. */
export const INITIAL_DXF_SETTINGS: Readonly<DXFSettings> = {
  compareTol: 0,
  alignmentMode: 'origin',
  ignoreLockedLayers: false,
  ignoreText: false,
  ignoreDimensions: false,
  highlightBoxMils: 5,
  background: DARK_BACKGROUND,
  lineWidth: 1,
  showGrid: true,
};

export const DXFState: DXFCompareState = {
  ...INITIAL_DXF_SETTINGS,
  parsedA: null,
  parsedB: null,
  get rawA() {
    return this.parsedA && drawingText(this.parsedA);
  },
  get rawB() {
    return this.parsedB && drawingText(this.parsedB);
  },
  nameA: 'Drawing_RevA.dxf',
  nameB: 'Drawing_RevB.dxf',
  comparedLayers: new Set(),
  get hiddenLayers() {
    return layersThat(({ visible }) => !visible);
  },
  get frozenLayers() {
    return layersThat(({ frozen }) => frozen);
  },
  get lockedLayers() {
    return layersThat(({ locked }) => locked);
  },
  chosenTol: null,
  get compareTol() {
    if (!this.chosenTol) return defaultTolerance();
    return this.chosenTol.length * (UNITS[this.chosenTol.unit].toMM / UNITS[toleranceUnit()].toMM);
  },
  set compareTol(length) {
    this.chosenTol = Number.isFinite(length) && length > 0 ? { length, unit: toleranceUnit() } : null;
  },
  layerMapping: {},
  keptDiff: null,
  lastRenderMeta: null,
  _isActiveDXFSession: false,
  _isSampleDXF: false,
  _pdfDirty: false,
  _loadedInPdfStudio: false,
};

/** As it is shown: a length that was meant in millimetres is a long fraction of an inch. */
export const roundedTolerance = (tolerance: number): number => Number(tolerance.toPrecision(4));

export const drawingIn = (slot: Slot): DXFParser | null => DXFState[`parsed${slot}`];

export const drawingName = (slot: Slot): string => DXFState[`name${slot}`];

/** Rev A's first. */
export const loadedDrawings = (): DXFParser[] => SLOTS.flatMap((slot) => drawingIn(slot) ?? []);

export const hasDrawingPair = (): boolean => loadedDrawings().length === SLOTS.length;

/** The drawing that stands for both: the revised one, when it is loaded. */
export const activeDrawing = (): DXFParser | null => DXFState.parsedB ?? DXFState.parsedA;
