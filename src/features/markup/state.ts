import type { Dash } from '#core/dash';
import { createEvent } from '#core/events';
import type { Point } from '#core/geometry';
import {
  CalibrationManager,
  FAIManager,
  type SnapResult,
  type StampType,
  type TallyItem,
  TallyManager,
} from '#engines/measure';
import type { IgnoreZone } from '#engines/raster';
import { safeGet, safeSet } from '#platform/storage';
import { type AnnotationKind, type CompareAnnotation, DEFAULT_PIN_SIZE, DEFAULT_REV_TEXT } from './records/annotation';

export type ToolName = AnnotationKind | 'calibrate' | 'tally' | 'eraser';

export type EraserMode = 'object' | 'brush';

interface CompareToolStyle {
  /** In screen pixels: the eraser's radius, the pin's height, else the stroke width. */
  size?: number;
  color?: string;
  dash?: Dash;
  /** In percent. */
  opacity?: number;
}

/** Parts of every kind, in the lists that hold them. */
export interface PlacedWork {
  anns: CompareAnnotation[];
  tallies: TallyItem[];
  ignores: IgnoreZone[];
}

/** What Cancel or Rewind took back at once. It can come back on `page`, where that was, until another part is placed there. */
export interface CompareRewindEntry extends PlacedWork {
  page: number;
  points: Point[];
  /** The resolution of `points`. */
  dpi: number;
  tool: ToolName | 'ignore' | null;
  /** The newest undo step there was before. */
  lastStep: unknown;
}

interface MarkupState {
  activeTool: ToolName | null;
  osnapEnabled: boolean;
  loupeEnabled: boolean;
  gridEnabled: boolean;
  crosshairEnabled: boolean;
  stampType: StampType;
  /** The page fingerprint computed last; empty until there is one. */
  docHash: string;
  /** The style in force, which the next markup takes. */
  strokeWidth: number;
  strokeColor: string;
  opacity: number;
  dash: Dash;
  cloudRevText: string;
  pinSize: number;
  nextPinNum: number;
  eraserRadius: number;
  eraserMode: EraserMode;
  toolSettings: Partial<Record<ToolName, CompareToolStyle>>;
  /** The points placed so far of the part being drawn, on the raster on screen. */
  points: Point[];
  readonly uncommittedAnns: CompareAnnotation[];
  uncommittedTallies: TallyItem['id'][];
  uncommittedIgnores: IgnoreZone['id'][];
  /** Newest last. */
  rewindBuffer: CompareRewindEntry[];
  /** On the raster on screen, after the object snap. */
  cursorImg: Point;
  /** In viewport pixels; negative while the pointer is elsewhere. */
  cursorScreen: Point;
  currentSnap: SnapResult | null;
  /** The area tool's first press is being dragged into a box. */
  _areaDragging: boolean;
  /** Of all pages, in placing order: the last lies on top. */
  annotations: CompareAnnotation[];
  readonly calibrator: CalibrationManager;
  readonly tally: TallyManager;
  readonly faiManager: FAIManager;
}

export const OUTSIDE_VIEWPORT: Readonly<Point> = { x: -1, y: -1 };

export const settingsStore = { getItem: safeGet, setItem: safeSet };

const solid = (size: number, color: string): CompareToolStyle => ({ size, color, dash: 'solid', opacity: 100 });

export const QV_MEASURE: MarkupState = {
  activeTool: null,
  osnapEnabled: true,
  loupeEnabled: false,
  gridEnabled: false,
  crosshairEnabled: false,
  stampType: 'APPROVED',
  docHash: '',
  strokeWidth: 3,
  strokeColor: '#e11d48',
  opacity: 1,
  dash: 'solid',
  cloudRevText: DEFAULT_REV_TEXT,
  pinSize: DEFAULT_PIN_SIZE,
  nextPinNum: 1,
  eraserRadius: 20,
  eraserMode: 'object',
  toolSettings: {
    pen: solid(3, '#e11d48'),
    cloud: solid(2.5, '#ef4444'),
    leader: solid(2, '#ef4444'),
    pin: solid(DEFAULT_PIN_SIZE, '#f59e0b'),
    eraser: { size: 20 },
    dist: solid(2, '#06b6d4'),
    poly: solid(2.2, '#3b82f6'),
    area: solid(2, '#10b981'),
  },
  points: [],
  get uncommittedAnns() {
    return this.annotations.filter((annotation) => annotation._uncommitted);
  },
  uncommittedTallies: [],
  uncommittedIgnores: [],
  rewindBuffer: [],
  cursorImg: { x: 0, y: 0 },
  cursorScreen: OUTSIDE_VIEWPORT,
  currentSnap: null,
  _areaDragging: false,
  annotations: [],
  calibrator: new CalibrationManager(settingsStore),
  tally: new TallyManager(),
  faiManager: new FAIManager(),
};

/** The markups or the tally badges have changed. */
export const markupsChanged = createEvent();

/** The tool, its style, its pending points or one of the viewing aids has changed. */
export const toolChanged = createEvent();

export const isCursorInViewport = (): boolean => QV_MEASURE.cursorScreen.x >= 0 && QV_MEASURE.cursorScreen.y >= 0;
