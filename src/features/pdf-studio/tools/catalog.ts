/*
 * Holds the starting size, colour, cursor and hint of the tools in one table. `ToolId` is derived
 * from its keys, so a new entry there also extends the type. Readers go through `traitsOf` and
 * `cursorOf`, which supply what an entry leaves out.
 */
import type { Dash } from '#core/dash';

interface ToolTraits {
  /** What the size field starts at; for the eraser, its radius in screen pixels. */
  readonly size: number;
  /** Without one, the colour field keeps its value. */
  readonly color?: string;
  /**
   * Left out, it becomes a crosshair in `cursorOf`.
   */
  readonly cursor?: string;
  /** For the status line. */
  hint?(size: number, eraserMode: string): string;
}

/**
 * Also compared against when a pin is placed, where it counts as a colour not chosen for the pin.
 */
export const CRIMSON = '#e11d48';

/**
 * Takes the mark when the table is built and the size when the hint is shown: a cross at 22 reads
 * "place a Cross (✗) (22px)".
 */
const markHint = (mark: string) => (size: number) => `Click on the page to place a ${mark} (${size}px).`;

const TOOLS = {
  select: {
    size: 14,
    cursor: 'default',
    hint: () => 'Select tool — click an annotation to move/resize/style it, or double-click any text to edit inline.',
  },
  multisel: {
    size: 3,
    hint: () =>
      'Ordered Multi-Select (1·2·3·4) active — click Word 1, Word 2, Word 3, Word 4 in any sequence. Your exact selection order is locked and never re-sorted!',
  },
  hand: { size: 14, cursor: 'grab', hint: () => 'Hand tool active — drag anywhere on the page to pan.' },
  text: {
    size: 14,
    color: CRIMSON,
    cursor: 'text',
    hint: () => 'Type Text active — click anywhere on the PDF page to start typing directly on the page!',
  },
  edittext: {
    size: 14,
    cursor: 'text',
    hint: () => 'Edit PDF Text active — click on any text on the PDF page to edit it in-place right on the page!',
  },
  cnote: { size: 14, color: '#ffc400' },
  draw: {
    size: 3,
    color: CRIMSON,
    // Uses the size passed in and not the 3 above, so the hint follows the field when the user
    // changes it.
    hint: (size) => `Freehand Pen active (${size}px) — drag on the page to draw, or adjust Pen Width in the ribbon.`,
  },
  eraser: {
    size: 18,
    // The one hint that uses the second argument.
    hint: (size, mode) => `Eraser active (${mode}, ${size}px) — click or drag over any markup to erase.`,
  },
  rect: { size: 2, color: CRIMSON },
  circle: { size: 2, color: CRIMSON },
  line: { size: 2, color: CRIMSON },
  arrow: { size: 2, color: CRIMSON },
  poly: {
    size: 2,
    color: CRIMSON,
    hint: () => 'Polygon/Polyline tool — click points on the page, double-click or press Enter to finish.',
  },
  cloud: { size: 2, color: CRIMSON },
  leader: { size: 2, color: CRIMSON },
  pin: {
    size: 24,
    color: '#f59e0b',
    hint: (size) => `Pin Marker active (${size}px) — click on the page to place a numbered inspection pin.`,
  },
  checkmk: { size: 22, color: '#059669', hint: markHint('Checkmark (✓)') },
  crossmk: { size: 22, color: CRIMSON, hint: markHint('Cross (✗)') },
  image: { size: 14 },
  sign: { size: 14 },
  stamp: { size: 18 },
  whiteout: { size: 14 },
  redact: { size: 14 },
  highlight: { size: 14, color: '#ffe600' },
  chl: { size: 14, color: '#ffe600' },
  cul: { size: 14, color: CRIMSON },
  cst: { size: 14, color: CRIMSON },
  calibrate: { size: 3 },
  measure: { size: 2, color: '#0066ff' },
  area: {
    size: 2,
    color: '#10b981',
    hint: () => 'Area Measurement tool — drag a rectangle or click polygon vertices (double-click or Enter to finish).',
  },
  angle: { size: 2 },
  rad3: { size: 2 },
  fai: { size: 24 },
} satisfies Record<string, ToolTraits>;

/**
 * Follows the table, as `satisfies` checks the entries without widening the keys to `string`.
 */
export type ToolId = keyof typeof TOOLS;

/** A script may name a tool that does not exist; it gets a plain one that does nothing. */
export const traitsOf = (tool: ToolId): ToolTraits => TOOLS[tool] ?? { size: 3 };

/**
 * Select, hand and the two typing tools name their own; the rest, and a name not in the table, get
 * the crosshair.
 */
export const cursorOf = (tool: ToolId): string => traitsOf(tool).cursor ?? 'crosshair';

/**
 * The ordered multi-select is not counted, although it picks text as well.
 */
export const isTextTool = (tool: ToolId): boolean => tool === 'text' || tool === 'edittext';

/**
 * The keys are the modes themselves, the values their labels; `EraserMode` follows the keys.
 */
export const ERASER_MODES = { object: 'Whole Markup', brush: 'Brush Radius' };
export type EraserMode = keyof typeof ERASER_MODES;

/**
 * Every field may be missing, so whoever reads one has to allow for undefined.
 */
export interface ToolSettings {
  size?: number;
  color?: string;
  /** In percent. */
  op?: number;
  dash?: Dash;
}
