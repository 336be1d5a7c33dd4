import type { Point } from '#core/geometry';
import type { Slot } from '#core/slots';
import type { DXFEntity, DXFParser } from '#engines/dxf';
import type { CarriedBlocks } from '../geometry/carried-blocks';
import type { EntityGrip } from '../query/grips';
import type { SnapPoint } from '../query/snap';
import type { StudioUndoSnapshot } from './snapshot';
import type { ViewPresetKey } from './tables';

export type ToolId =
  | ('select' | 'pan' | 'orbit' | 'measure' | 'id')
  | ('line' | 'polyline' | 'rect' | 'polygon' | 'circle' | 'arc' | 'ellipse' | 'spline')
  | ('donut' | 'revcloud' | 'xline' | 'box3d' | 'hatch' | 'point' | 'insert')
  | ('text' | 'dim' | 'dimang' | 'dimrad' | 'dimdia' | 'leader')
  | ('move' | 'copy' | 'rotate' | 'scale' | 'mirror' | 'offset' | 'arraypolar')
  | ('trim' | 'extend' | 'fillet' | 'chamfer' | 'break' | 'matchprop');

export type ViewMode = 'single' | 'overlay' | 'side';
export type VisualStyle = '2d' | '3d_wire' | '3d_shaded' | '3d_hidden';
export type RibbonTab = 'home' | 'modify' | 'annotate' | 'layers' | 'view3d' | 'compare';

/** Work taken back by Cancel or Rewind. It returns only to the drawing it came from. */
export interface RewindEntry {
  drawing: DXFParser | null;
  entities: DXFEntity[];
  blocks: CarriedBlocks;
  tempPoints: Point[];
  tool: ToolId;
  /** The newest undo step there was before. */
  lastStep: StudioUndoSnapshot | undefined;
  /** A path that was left unfinished, which undo alone brings back. */
  isLeft?: boolean;
}

/** In canvas pixels. */
export interface SelectionBox {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
  /** Dragged from right to left: it takes whatever it touches. */
  crossing: boolean;
}

export interface ViewAngles {
  /** Degrees about z. */
  yaw: number;
  /** Degrees about x: 0 looks down on the XY plane, 90 at the XZ plane. */
  pitch: number;
  /** Degrees in the screen plane. */
  roll: number;
}

interface ViewState extends ViewAngles {
  viewMode: ViewMode;
  /** Pixels per drawing unit. */
  zoom: number;
  /** Where the origin lies: from the canvas's left edge, and above its bottom edge. */
  panX: number;
  panY: number;
  viewPreset: ViewPresetKey | 'custom' | 'orbit';
  visualStyle: VisualStyle;
  /** In a 3D style, entities without a thickness rise by `auto3DDepth`. */
  auto3DExtrude: boolean;
  auto3DDepth: number;
  background: string;
  gridEnabled: boolean;
  showLineweights: boolean;
  showDiffBoxes: boolean;
  /** The zoom of the last fit, which the status bar calls 100 %. */
  baseFitZoom?: number;
  _fittedParserRef?: DXFParser | null;
  _needsZoomExtents?: boolean;
}

/** What new entities take, and the sizes the tools work with, in drawing units. */
interface ToolSettings {
  currentLayer: string;
  /** "BYLAYER", "CUSTOM" or an ACI number. */
  activeColor: string;
  activeCustomHex: string;
  activeLinetype: string;
  /** Hundredths of a millimetre; -1 is by layer. */
  activeLineweight: number;
  activeBlockName: string;
  orthoEnabled: boolean;
  polarEnabled: boolean;
  osnapEnabled: boolean;
  dynInputEnabled: boolean;
  lengthenDelta: number;
  offsetDistance: number;
  filletRadius: number;
  chamferDist1: number;
  chamferDist2: number;
  polygonSides: number;
  donutInnerR: number;
  donutOuterR: number;
  box3dHeight: number;
  arrayRows: number;
  arrayCols: number;
  arrayRowSpacing: number;
  arrayColSpacing: number;
  arrayPolarItems: number;
  textHeight: number;
  dimOffset: number;
  defaultElevation: number;
  defaultThickness: number;
}

/** What the user is in the middle of. Ids and points are those of the active drawing. */
interface Interaction {
  activeTool: ToolId;
  lastTool: ToolId;
  selectedIds: Set<string>;
  hoveredId: string | null;
  clipboardEntities: DXFEntity[];
  activeGrip: EntityGrip | null;
  dragBox: SelectionBox | null;
  panDrag: { startX: number; startY: number; origPanX: number; origPanY: number } | null;
  orbitDrag: { startX: number; startY: number; origYaw: number; origPitch: number } | null;
  tempPoints: Point[];
  /** Entities drawn since the last Done; Cancel takes them out again. */
  uncommittedEntityIds: Set<string>;
  rewindBuffer: RewindEntry[];
  cursorWorld: Point;
  snapPoint: SnapPoint | null;
  /** The first pick of a tool that takes two. */
  matchSourceEnt: DXFEntity | null;
  /** Where it was clicked. */
  matchSourceAt: Point;
}

export interface EditorState extends ViewState, ToolSettings, Interaction {
  initialized: boolean;
  /** Change it through `setActiveSlot`. */
  activeSlot: Slot;
  activeRibbonTab: RibbonTab;
  layerSearch: string;
  /** All three oldest first. */
  cmdHistory: string[];
  undoStack: StudioUndoSnapshot[];
  redoStack: StudioUndoSnapshot[];
}

const READY_LINE =
  'Ready. Pick a draw or modify tool above the canvas, or type a command: ' +
  'LINE, PLINE, CIRCLE, MOVE, OFFSET, TRIM, FILLET, EXPLODE, LAYER, COMPARE.';

export const initialStudioState = (): EditorState => ({
  initialized: false,
  activeSlot: 'B',
  activeRibbonTab: 'home',
  layerSearch: '',
  cmdHistory: [READY_LINE],
  undoStack: [],
  redoStack: [],

  viewMode: 'single',
  zoom: 4,
  panX: 120,
  panY: 100,
  viewPreset: 'top',
  yaw: 0,
  pitch: 0,
  roll: 0,
  visualStyle: '2d',
  auto3DExtrude: true,
  auto3DDepth: 12,
  background: '#0c1017',
  gridEnabled: true,
  showLineweights: true,
  showDiffBoxes: true,

  currentLayer: '0',
  activeColor: 'BYLAYER',
  activeCustomHex: '#38bdf8',
  activeLinetype: 'BYLAYER',
  activeLineweight: -1,
  activeBlockName: 'FIDUCIAL_TARGET',
  orthoEnabled: false,
  polarEnabled: true,
  osnapEnabled: true,
  dynInputEnabled: true,
  lengthenDelta: 5,
  offsetDistance: 5,
  filletRadius: 2,
  chamferDist1: 5,
  chamferDist2: 5,
  polygonSides: 6,
  donutInnerR: 3,
  donutOuterR: 8,
  box3dHeight: 18,
  arrayRows: 3,
  arrayCols: 3,
  arrayRowSpacing: 20,
  arrayColSpacing: 20,
  arrayPolarItems: 6,
  textHeight: 3.5,
  dimOffset: 8,
  defaultElevation: 0,
  defaultThickness: 0,

  activeTool: 'select',
  lastTool: 'line',
  selectedIds: new Set(),
  hoveredId: null,
  clipboardEntities: [],
  activeGrip: null,
  dragBox: null,
  panDrag: null,
  orbitDrag: null,
  tempPoints: [],
  uncommittedEntityIds: new Set(),
  rewindBuffer: [],
  cursorWorld: { x: 0, y: 0 },
  snapPoint: null,
  matchSourceEnt: null,
  matchSourceAt: { x: 0, y: 0 },
});

/** The editor's state. The drawings themselves are in `DXFState`. */
export const StudioState = initialStudioState();
